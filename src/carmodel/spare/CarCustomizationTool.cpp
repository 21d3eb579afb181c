/*
 * Lets a car's config be edited in widgets and shows the result on a spawned car. CCTCarManager
 * owns the car and a working copy of its config; the other classes reach both through its static
 * instance, so it has to be awake and have spawned a car before they ask for it. SpawnCar replaces
 * both and then raises CarChangedEvent, on which the menus fill their rows again. Rows keep plain
 * pointers into the working copy: Link puts an item's values in the widgets, and Apply reads them
 * back through the same Exchange functions and previews the item.
 */
#include "carmodel/spare/CarCustomizationTool.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "data/records/CarRecords.h"
#include "engine/Template.h"
#include "engine/device/Device.h"
#include "foundation/Lists.h"
#include "foundation/Texts.h"

using Customization::CarCustomizationTool;

DESCRIBE(CarCustomizationTool, BASE(Component));
TEMPLATE_COMPONENT(CarCustomizationTool);
DESCRIBE(CCTCarManager, BASE(Component));
TEMPLATE_COMPONENT(CCTCarManager);
DESCRIBE(CCTCarSelector, BASE(Component));
TEMPLATE_COMPONENT(CCTCarSelector);
DESCRIBE(CCTCameraManager, FIELD(touchSensitivity_x), FIELD(touchSensitivity_y));
TEMPLATE_COMPONENT(CCTCameraManager);
DESCRIBE(CCTMainMenu, BASE(Component));
TEMPLATE_COMPONENT(CCTMainMenu);
DESCRIBE(CCTPaintMenu, BASE(Component));
TEMPLATE_COMPONENT(CCTPaintMenu);
DESCRIBE(CCTPartsMenu, BASE(Component));
TEMPLATE_COMPONENT(CCTPartsMenu);
DESCRIBE(CCTBodykitEditorMenu, BASE(Component));
TEMPLATE_COMPONENT(CCTBodykitEditorMenu);
DESCRIBE(CCTBodykitMenu, BASE(Component));
TEMPLATE_COMPONENT(CCTBodykitMenu);
DESCRIBE(CCTMenuManager, BASE(Component));
TEMPLATE_COMPONENT(CCTMenuManager);
HANDLERS(CCTCarSelector, HANDLER(SpawnCar), HANDLER(Step), HANDLER(ShowEnvironment));
HANDLERS(CCTBodykitTemplate, HANDLER(Apply), HANDLER(Edit));
HANDLERS(CCTPartTemplate, HANDLER(Apply), HANDLER(SetOffered));
HANDLERS(CCTPaintMenu, HANDLER(Paint));
HANDLERS(CCTPartsMenu, HANDLER(ChoosePartType));
HANDLERS(CCTBodykitEditorMenu, HANDLER(ShowCategories));
HANDLERS(CCTBodykitMenu, HANDLER(DisableCustomization));
HANDLERS(CCTMenuManager, HANDLER(Open));

static CCTCarManager& Cars()
{
    return *CCTCarManager::instance;
}

// A widget and the value that it shows: one takes over the other. What can't be read leaves the value as it is.

static void Exchange(bool isApplied, InputField& field, std::string& value)
{
    // The cast to void gives both branches one type, since the assignment alone would yield a
    // string reference.
    isApplied ? void(value = field.text()) : field.SetText(value);
}

template<class Number>
static void Exchange(bool isApplied, InputField& field, Number& value)
{
    // A text that gives no number puts the old value back, and the field keeps the text until it
    // is next shown.
    if (isApplied)
        value = ParseNumber<Number>(field.text()).value_or(value);
    else
        field.SetText(fmt::format("{}", value));
}

template<class E>
static void Exchange(bool isApplied, Dropdown& dropdown, E& value)
{
    // Goes by the option's text and not its position, so the enum's values need not run from 0.
    // Without a chosen option, at() throws.
    if (isApplied)
        SetEnum(*TypeOf<E>(), dropdown.options.at(size_t(dropdown.value())), &value);
    else
    {
        dropdown.SetOptions(Split(TypeOf<E>()->names, ", "));
        dropdown.SetValueQuietly(int(std::ranges::find(dropdown.options, ToString(value)) - dropdown.options.begin()));
    }
}

// The car

void CCTCarManager::OnDestroy()
{
    if (m_car)
        Destroy(*m_car);
}

void CCTCarManager::SpawnCar(int carId)
{
    // The new car is made before the old one goes, so a missing config or a failed creation leaves
    // car, id and config as they were. The config is copied, which keeps edits out of the shared
    // one.
    const std::shared_ptr<const CarSharedConfig> ofCar = CarCustomization::GetConfig(carId);
    SceneObject* car = ofCar ? CarFactory::CreateShowCar(carId, nullptr) : nullptr;
    if (!car)
        return;
    if (m_car)
        DestroyNow(*m_car);
    m_car = car;
    m_currentCarId = carId;
    config = *ofCar;
    // Last, because the subscribers read the car and the config. Rows also have to be linked
    // again: their pointers go into the lists that the assignment has just replaced.
    CarChangedEvent.Raise();
}

CustomizableCar& CCTCarManager::Car() const
{
    // Needs a spawn that succeeded; until then there is no car to ask.
    return *m_car->Get<CustomizableCar>();
}

// With the parts as they are edited: the car only knows those of the game's config.
void CCTCarManager::Wear(const CarBodyKitItem& kit)
{
    for (const BodyPartItem* part : config.GetBodyParts(kit.defaultBodyParts))
        Car().PreviewBodyPart(part);
    // Takes the kit itself and not its id, so the axle widths and offset just edited are the ones
    // at hand.
    Car().SetWheelBaseFromBodyKit(&kit);
}

// Ids and names grow in step, so a position in the dropdown is also a position in m_carIds. Cars
// without a config are left out of both, as SpawnCar could not show them.
void CCTCarSelector::Start()
{
    std::vector<std::string> names;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (CarCustomization::GetConfig(car.id()))
        {
            m_carIds.push_back(car.id());
            names.push_back(fmt::format("{} {}", car.id(), car.name));
        }
    m_carListDropdown->SetOptions(std::move(names));
    m_carListDropdown->SetValueQuietly(int(std::ranges::find(m_carIds, Cars().currentCarId()) - m_carIds.begin()));
    m_garageEnvironmentObjects = GarageEnvironment::instance();
    ShowEnvironment();
}

void CCTCarSelector::ShowEnvironment()
{
    if (m_garageEnvironmentObjects)
        m_garageEnvironmentObjects->SetActive(m_garageEnvironmentToogle->isOn(), false);
}

// The environment does not belong to this screen, so it is hidden on leaving, whatever the toggle
// says.
void CCTCarSelector::OnDestroy()
{
    if (m_garageEnvironmentObjects)
        m_garageEnvironmentObjects->SetActive(false, false);
}

void CCTCarSelector::SpawnCar()
{
    Cars().SpawnCar(m_carIds.at(size_t(m_carListDropdown->value())));
}

void CCTCarSelector::Step(int by)
{
    // The sum may lie outside the list, such as 3 for a list of three or -1 before its start;
    // GetLoopedIndex brings it back in.
    m_carListDropdown->SetValueQuietly(GetLoopedIndex(m_carIds, m_carListDropdown->value() + by));
    SpawnCar();
}

void CCTCameraManager::Start()
{
    m_camera = NewObject("designer's camera").Add<Camera>();
    m_camera->clearMode = ClearMode::Color;
    m_camera->clearColor = {0.2f, 0.2f, 0.25f, 1};
    m_camera->depth = 1;                               // over the workshop's own
}

void CCTCameraManager::OnDrag(const Touch& touch)
{
    // Both directions are divided by the width, so equal ways turn by equal angles. On a screen
    // 1000 wide, a drag of 50 gives 0.05 * 20 = 1, which is 10 degrees at the default sensitivity.
    // From an elevation of 15, a way.y of 2 would lead to -5 and is held at 0.
    const Vector2 way = touch.delta / ScreenSize().x * 20.0f;
    m_direction += way.x * touchSensitivity_x;
    m_elevation = std::clamp(m_elevation - way.y * touchSensitivity_y, 0.0f, 80.0f);
}

void CCTCameraManager::LateUpdate()
{
    // The offset is turned along with the camera, so the car keeps its place in the picture from
    // every direction.
    const Vector3 besideMenus{2.4f, 0.6f, -7};         // metres, as the camera sees it
    const Quaternion rotation = Euler(m_elevation, m_direction, 0);
    m_camera->transform().SetPose(Cars().Car().transform().position() + rotation * besideMenus, rotation);
}

void CCTCameraManager::OnDestroy()
{
    // The camera stands on an object of its own, made in Start, which would otherwise outlive this
    // component.
    if (m_camera)
        Destroy(m_camera->object());
}

// Rows

void CCTItemTemplate::Exchange(bool isApplied, BaseBlockableItem& item, std::string& name, CustomizationManufacturers& maker)
{
    // Works on a copy, so that an item without a blocker can show default values. On the way back,
    // type None becomes no blocker at all, and its data is dropped. The id is only shown, never
    // read.
    Blocker blocker = item.blocker.value_or(Blocker());
    m_id->SetText(std::to_string(item.id));
    ::Exchange(isApplied, *m_name, name);
    ::Exchange(isApplied, *m_manufacturer, maker);
    ::Exchange(isApplied, *m_costInputField, item.cost);
    ::Exchange(isApplied, *m_currencyType, item.currencyType);
    ::Exchange(isApplied, *m_blockerType, blocker.blockType);
    ::Exchange(isApplied, *m_blockerDataInputField, blocker.data);
    // Comes after the type was exchanged, so applying a new type shows or hides the data field at
    // once.
    m_blockerDataInputField->object().SetActive(blocker.blockType != BlockType::None);
    item.blocker = blocker.blockType == BlockType::None ? std::nullopt : std::optional(blocker);
}

void CCTBodykitTemplate::Link(CarBodyKitItem& kit)
{
    // Points into the config's list of kits, so it holds only until the next car; Fill then links
    // the row anew.
    m_kit = &kit;
    ExchangeAll(false);
}

void CCTBodykitTemplate::Apply()
{
    ExchangeAll(true);
    Cars().Wear(*m_kit);
}

void CCTBodykitTemplate::ExchangeAll(bool isApplied)
{
    Exchange(isApplied, *m_kit, m_kit->name, m_kit->manufacturer);
    ::Exchange(isApplied, *m_costCoefficient, m_kit->costCoefficient);
    ::Exchange(isApplied, *m_frontAxle, m_kit->frontAxleWidth);
    ::Exchange(isApplied, *m_rearAxle, m_kit->rearAxleWidth);
    ::Exchange(isApplied, *m_baseY, m_kit->baseVerticalOffset);
    // Reckoned after the exchange, so it follows the edited values: a cost of 200 with a
    // coefficient of 1.5 shows 300.
    m_actualCostText->SetText(fmt::format("{:.0f}", float(m_kit->cost) * m_kit->costCoefficient));
}

void CCTPartTemplate::Link(BodyPartItem& part, CarBodyKitItem* kit)
{
    m_part = &part;
    m_kit = kit;
    ExchangeAll(false);
}

void CCTPartTemplate::Apply()
{
    ExchangeAll(true);
    Cars().Car().PreviewBodyPart(m_part);
}

void CCTPartTemplate::SetOffered(bool isOffered)
{
    // Needs a kit, which is why the buttons below are hidden without one. Erasing first keeps a
    // part from being offered twice. The exchange at the end updates colour and buttons, and also
    // puts texts not yet applied back to the item's values.
    std::erase_if(m_kit->bodyParts, [this](const BodyKitPartItem& offered) { return offered.id == m_part->id; });
    if (isOffered)
        m_kit->bodyParts.push_back({m_part->id});
    ExchangeAll(false);
}

void CCTPartTemplate::ExchangeAll(bool isApplied)
{
    Exchange(isApplied, *m_part, m_part->name, m_part->manufacturer);
    ::Exchange(isApplied, *m_prefabInputField, m_part->prefab);
    isApplied ? void(m_part->paintable = m_paintableToggle->isOn()) : m_paintableToggle->SetOnQuietly(m_part->paintable);
    const bool isInKit = m_kit && std::ranges::count(m_kit->bodyParts, m_part->id, &BodyKitPartItem::id) > 0;
    m_backgroundImage->SetColor(isInKit ? inBodyKitColor : outBodykitColor);
    m_addToBodykitButton->SetActive(m_kit && !isInKit);
    m_removeFromBodykitButton->SetActive(isInKit);
}

// Menus

void CCTMenuBase::OnEnable()
{
    m_carChanged = Cars().CarChangedEvent.Subscribe([this] { Fill(); });
    Fill();
}

void CCTPaintMenu::Paint(int paintId)
{
    Cars().Car().Get<CustomizeCar>()->SetCarColor(BaseModel::GetById<CarColorMetaVask>(paintId));
}

void CCTPartsMenu::ChoosePartType()
{
    // Must be read before Fill, which sets the dropdown from currentPartType and would undo the
    // choice.
    Exchange(true, *m_partTypeDropdown, currentPartType);
    Fill();
}

void CCTPartsMenu::FillFor(CarBodyKitItem* kit, bool showsAll)
{
    Exchange(false, *m_partTypeDropdown, currentPartType);
    // Pointers and not copies, so that the rows edit the config itself.
    std::vector<BodyPartItem*> parts;
    for (BodyPartItem& part : Cars().config.bodyParts)
        if (showsAll || part.partType == currentPartType)
            parts.push_back(&part);
    m_partsScroll->Fill<CCTPartTemplate>(parts, [kit](CCTPartTemplate& row, BodyPartItem* part) { row.Link(*part, kit); });
}

void CCTBodykitEditorMenu::Link(CarBodyKitItem& kit)
{
    // Keeps the id and not the pointer, because Fill also runs after a car change, when the old
    // kits are gone. If the new car has no kit of that id, the parts are listed without one.
    m_kitId = kit.id;
    Fill();
}

void CCTBodykitEditorMenu::Fill()
{
    std::vector<CarBodyKitItem>& kits = Cars().config.bodyKits;
    const auto kit = std::ranges::find(kits, m_kitId, &CarBodyKitItem::id);
    FillFor(kit == kits.end() ? nullptr : &*kit, m_showAllCategoriesToggle->isOn());
}

void CCTBodykitMenu::DisableCustomization()
{
    // The toggle says the opposite of the field: on means not enabled. Fill turns it round in the
    // same way.
    Cars().config.enabled = !m_disableCustomizationToggle->isOn();
}

void CCTBodykitMenu::Fill()
{
    m_disableCustomizationToggle->SetOnQuietly(!Cars().config.enabled);
    m_partsScroll->Fill<CCTBodykitTemplate>(Cars().config.bodyKits, [this](CCTBodykitTemplate& row, CarBodyKitItem& kit)
    {
        row.Link(kit);
        // A row that is filled again keeps its subscriber; a second one would open the editor
        // twice for one press. The kit comes with the event and is not captured, so it is right
        // after the row is linked to another.
        if (!row.EditBodykitEvent.HasSubscribers())
            row.EditBodykitEvent.Add([this](CarBodyKitItem& edited) { object().GetInParents<CCTMenuManager>()->EditBodykit(edited); });
    });
}

void CCTMenuManager::Open(const std::string& menu)
{
    // A name that no child bears hides them all.
    for (SceneObject* each : m_menus->children())
        each->SetActive(each->name == menu);
}

void CCTMenuManager::EditBodykit(CarBodyKitItem& kit)
{
    Open("bodykitEditorMenu");
    m_bodykitEditorMenu->Link(kit);
}
