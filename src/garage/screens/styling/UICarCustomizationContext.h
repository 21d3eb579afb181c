#pragma once
// Body kits on the left; for the one that is installed its slots below, and over them the parts or rims of the chosen slot.
// The car wears whatever is selected, and its saved look again when the screen closes.
#include "flow/ContextOwner.h"
#include "garage/screens/styling/CarPointViewer.h"
#include "garage/screens/styling/CustomizationWidgets.h"

class UICarCustomizationContext : public BaseContext, public IPageTurner
{
public:
    void OnBodyKitButton(int index);
    void OnSelectPartType(BodyPartType type);
    void OnPartButton(int index);

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    void TurnPage(int step) override;                  // to the next slot
    bool HasPages() const override { return m_slotList->object().activeSelf(); }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;

    void FillBodyKits();
    void FillSlots(const CarBodyKitItem& kit);
    void FillParts();
    void Select(const CustomizationItem& item);
    void ShowSelection();
    void ShowKeyHints();
    void ResetVisuals();
    bool IsSelected(const CustomizationItem& item) const;

    void OnSlotButton(int index);
    void OnPartFocused(int index);
    void OnItemUpdated();

    Ref<ScreenHeading> m_heading{this, "heading"};
    Ref<ItemList> m_kitList{this, "kits"}, m_slotList{this, "slots"}, m_partList{this, "parts"};
    Ref<SceneObject> m_kitFirstNote{this, "kitFirst"};
    Ref<CustomizationBuyButton> m_buyButton{this, "offer"};
    Ref<CarPointViewer> m_carPointViewer{this, "points"};
    Ref<KeyHints> m_keyHints{this, "keyHints"};

    int m_carId = -1;
    std::shared_ptr<const CarSharedConfig> m_config;
    std::vector<CarBodyKitItem> m_kits;                // these three as their lists show them
    std::vector<BodyPartType> m_slots;
    std::vector<CustomizationItem> m_parts;
    int m_currentBodyKitId = 0;
    std::optional<BodyPartType> m_slot;
    std::optional<CustomizationItem> m_selected;
    Subscriptions m_subscriptions;
};
