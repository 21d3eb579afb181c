#pragma once
// A designer's screen, the layout of its name: a car, with the kits and parts of its config. What he changes shows on the car, and is
// not saved. `kit_editor` does the same line by line, writes files, and is what we use.
#include "carmodel/looks/CarSharedConfig.h"
#include "engine/render/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "flow/kit/ItemList.h"
#include "track/scenery/SceneParts.h"

class CustomizableCar;

namespace Customization
{
class CarCustomizationTool : public Component {};
}

class CCTCarManager : public Component                 // the car on show, and its config as it is edited
{
public:
    static inline Ref<CCTCarManager> instance;

    CarSharedConfig config;
    Signal<> CarChangedEvent;

    void Awake() override { instance = this; }
    void Start() override { SpawnCar(m_currentCarId); }
    void OnDestroy() override;

    void SpawnCar(int carId);                          // one without a config changes nothing
    int currentCarId() const { return m_currentCarId; }
    CustomizableCar& Car() const;
    void Wear(const CarBodyKitItem& kit);

private:
    int m_currentCarId = 36;
    Ref<SceneObject> m_car;
};

class CCTCarSelector : public Component
{
public:
    void Start() override;
    void SpawnCar();
    void Step(int by);                                 // along the list
    void ShowEnvironment();                            // or hide it, as the toggle says
    void OnDestroy() override;

private:
    Ref<Dropdown> m_carListDropdown{this, "carList"};
    Ref<Toggle> m_garageEnvironmentToogle{this, "garageEnvironment"};
    Ref<GarageEnvironment> m_garageEnvironmentObjects;
    std::vector<int> m_carIds;
};

class CCTCameraManager : public Component, public IDraggable           // on the picture of the car: a drag looks round it
{
public:
    float touchSensitivity_x = 10, touchSensitivity_y = 10;            // degrees for a twentieth of the screen's width

    void Start() override;
    void OnDrag(const Touch& touch) override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    Ref<Camera> m_camera;
    float m_direction = 30, m_elevation = 15;          // degrees
};

// Rows. Link shows an item, Apply writes back what the row says and shows it on the car.

class CCTItemTemplate : public Component
{
protected:
    void Exchange(bool isApplied, BaseBlockableItem& item, std::string& name, CustomizationManufacturers& maker);

private:
    Ref<InputField> m_name{this, "itemName"}, m_costInputField{this, "cost"}, m_blockerDataInputField{this, "blockerData"};
    Ref<Dropdown> m_manufacturer{this, "manufacturer"}, m_currencyType{this, "currencyType"}, m_blockerType{this, "blockerType"};
    Ref<Text> m_id{this, "id"};
};

class CCTBodykitTemplate : public CCTItemTemplate
{
public:
    Signal<CarBodyKitItem&> EditBodykitEvent;

    void Link(CarBodyKitItem& kit);
    void Apply();
    void Edit() { EditBodykitEvent.Raise(*m_kit); }

private:
    void ExchangeAll(bool isApplied);

    Ref<InputField> m_costCoefficient{this, "costCoefficient"}, m_frontAxle{this, "frontAxle"}, m_rearAxle{this, "rearAxle"}, m_baseY{this, "baseY"};
    Ref<Text> m_actualCostText{this, "actualCost"};
    CarBodyKitItem* m_kit = nullptr;
};

class CCTPartTemplate : public CCTItemTemplate
{
public:
    Color inBodyKitColor{0.2f, 0.5f, 0.3f, 1}, outBodykitColor{0.2f, 0.2f, 0.25f, 1};

    void Link(BodyPartItem& part, CarBodyKitItem* kit);                // null: of no kit in particular
    void Apply();
    void SetOffered(bool isOffered);                   // by the kit

private:
    void ExchangeAll(bool isApplied);

    Ref<Image> m_backgroundImage{this, "ground"};
    Ref<InputField> m_prefabInputField{this, "prefab"};
    Ref<Toggle> m_paintableToggle{this, "paintable"};
    Ref<SceneObject> m_addToBodykitButton{this, "addToBodykit"}, m_removeFromBodykitButton{this, "removeFromBodykit"};
    BodyPartItem* m_part = nullptr;
    CarBodyKitItem* m_kit = nullptr;
};

// Menus, one at a time. They begin anew with each car.

class CCTMenuBase : public Component
{
public:
    void OnEnable() override;

protected:
    virtual void Fill() {}

private:
    Subscription m_carChanged;
};

class CCTMainMenu : public CCTMenuBase {};             // its buttons open the others

class CCTPaintMenu : public CCTMenuBase
{
public:
    void Paint(int paintId);                           // of CarColorMetaVask
};

class CCTPartsMenu : public CCTMenuBase
{
public:
    BodyPartType currentPartType = BodyPartType::BumperFront;

    void ChoosePartType();

protected:
    void Fill() override { FillFor(nullptr, false); }
    void FillFor(CarBodyKitItem* kit, bool showsAll);

private:
    Ref<Dropdown> m_partTypeDropdown{this, "partType"};
    Ref<ItemList> m_partsScroll{this, "parts"};
};

class CCTBodykitEditorMenu : public CCTPartsMenu       // what one kit offers, or might
{
public:
    void Link(CarBodyKitItem& kit);
    void ShowCategories() { Fill(); }

private:
    void Fill() override;

    Ref<Toggle> m_showAllCategoriesToggle{this, "showAllCategories"};
    int m_kitId = 0;
};

class CCTBodykitMenu : public CCTMenuBase
{
public:
    void DisableCustomization();                       // or allow it, as the toggle says

private:
    void Fill() override;

    Ref<ItemList> m_partsScroll{this, "kits"};
    Ref<Toggle> m_disableCustomizationToggle{this, "disableCustomization"};
};

class CCTMenuManager : public Component
{
public:
    void Start() override { Open("mainMenu"); }
    void Open(const std::string& menu);                // by its name in the layout
    void EditBodykit(CarBodyKitItem& kit);

private:
    Ref<SceneObject> m_menus{this, "menus"};
    Ref<CCTBodykitEditorMenu> m_bodykitEditorMenu{this, "bodykitEditorMenu"};
};
