/*
 * The styling screen of the garage: it lists the kits of the current car, the slots of the kit
 * that is installed and the parts of the chosen slot, and tries the selected item on the car. A
 * press goes from kit to slot to part, and each step refills the lists below it before
 * ShowSelection redraws the screen from the members. Select puts the saved look back before it
 * previews an item, and leaving the screen does the same, so nothing on trial stays on the car.
 * When the buy panel reports a purchase or an install, OnItemUpdated builds the lists again.
 */
#include "garage/screens/styling/UICarCustomizationContext.h"
#include "carmodel/CustomizableCar.h"
#include "data/texts/LocDB.h"
#include "driving/PlayerCar.h"
#include "economy/money/MoneyManager.h"
#include "foundation/Lists.h"
#include "foundation/Texts.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/GarageViews.h"
#include "services/Statistics.h"

HANDLERS(UICarCustomizationContext, HANDLER(OnBodyKitButton), HANDLER(OnSlotButton), HANDLER(OnPartButton), HANDLER(OnPartFocused));

namespace
{
// One entry in the list of slots. ShowSelection writes its title and turns on the mark of the
// chosen slot.
class CustomizationSlotChip : public Component
{
public:
    Ref<Text> title{this, "name"};
    Ref<SceneObject> mark{this, "mark"};
};

// A car whose saved kit its config no longer has goes back to stock.
void EnsureStockKit(const CarSharedConfig& config)
{
    // The default kit is granted whenever it is not owned yet, whatever the car wears now.
    const CarBodyKitItem* usual = config.GetBodyKitItem(config.defaultVisual.bodyKitId);
    if (usual && !CarCustomization::IsItemOwned(config.id, *usual))
        CarCustomization::AddOwnedBodyKit(*usual);
    // The saved kit is still in the config, so the look stays as it is.
    if (config.GetBodyKitItem(CarCustomization::GetCustomizationCarPrefs(config.id).currentVisualSetup.bodyKitId))
        return;
    // Takes the first kit in config order that has the id 1 or has "stock" in its name in any case
    // of letters. If none fits, the saved look is left alone.
    const auto stock = std::ranges::find_if(config.bodyKits, [](const CarBodyKitItem& kit)
    {
        return kit.id == 1 || ToLower(kit.name).find("stock") != std::string::npos;
    });
    if (stock == config.bodyKits.end())
        return;
    CarCustomization::AddOwnedBodyKit(*stock);
    CarCustomization::TryInstall(config.id, *stock);
}

// The slots in which a kit leaves no choice. Rims fit every kit.
std::vector<BodyPartType> GetEmptyPartTypes(const CarSharedConfig& config, const CarBodyKitItem& kit)
{
    CarSharedConfig::PartsBySlot parts = config.GetBodyPartsByCategories(kit.id);
    std::vector<BodyPartType> empty;
    // One part or none is no choice: with three spoilers and one front bumper, BumperFront is
    // returned and Spoiler is not.
    for (int i = 0; i < EnumCount<BodyPartType>; ++i)
        if (const auto slot = BodyPartType(i); slot != BodyPartType::Rim && parts[slot].size() < 2)
            empty.push_back(slot);
    return empty;
}
}

bool CustomizationScreens::IsCustomizationEnabledForCar(int carId)
{
    return CarCustomization::IsCustomizationEnabledForCar(carId);
}

void CustomizationScreens::ShowCustomization(ContextOwner& screens, const std::vector<const ScreenClass*>& inPlaceOf)
{
    screens.SubstituteMultipleAndPush<UICarCustomizationContext>(inPlaceOf);
}

void UICarCustomizationContext::OnActivate()
{
    const auto redraw = [this](int) { ShowSelection(); };
    // Cleared first, so that a second activation does not leave two subscriptions to the same
    // event.
    m_subscriptions.clear();
    m_subscriptions += m_buyButton->ItemUpdatedEvent.Subscribe([this] { OnItemUpdated(); });
    m_subscriptions += m_carPointViewer->SelectTypeEvent.Subscribe([this](BodyPartType type) { OnSelectPartType(type); });
    m_subscriptions += MoneyManager::main().SoftChangedEvent.Subscribe(redraw);
    m_subscriptions += MoneyManager::main().HardChangedEvent.Subscribe(redraw);
    m_subscriptions += CarSelection::Get().CurrentCarSpecsChangedEvent.Subscribe([this]
    {
        if (m_selected)                                // a new car, or one that has got an upgrade, wears its saved look
            Select(*m_selected);
    });
    GlobalEventSystem<CarStylingEvent>::Raise({true});

    m_carId = CarSelection::Get().GetCurrentCarId();
    const PlayerCarMetaVask* car = CarSelection::GetCarMeta(m_carId);
    if (car)
        m_heading->Set(FormatText(LocDB::Get("#upgrades_caption"), car->name, int(car->carClass)), LocDB::Get("#garage_body_kits"));
    m_config = CarCustomization::GetConfig(m_carId);
    // This has to come before FillBodyKits, which looks for the installed kit and opens it.
    // Without a config the list of kits stays empty.
    if (m_config)
        EnsureStockKit(*m_config);
    else
        LogError(fmt::format("[CarCustomization] - Config id null! Non-customizable car! - {}", car ? car->name : ""));
    FillBodyKits();
}

void UICarCustomizationContext::OnDeactivate()
{
    // The subscriptions go first, so that no event set off by the reset can bring the preview back
    // through Select.
    m_subscriptions.clear();
    ResetVisuals();
    GlobalEventSystem<CarStylingEvent>::Raise({false});
}

// Takes off whatever is being previewed by applying the saved look to the visible car. It does
// nothing when there is no garage or no visible car.
void UICarCustomizationContext::ResetVisuals()
{
    CarSelection* garage = DynamicModelManager::Get<CarSelection>();           // gone when the game ends
    CustomizableCar* car = garage && garage->visibleCar ? garage->visibleCar->Get<CustomizableCar>() : nullptr;
    if (!car)
        return;
    CarCustomization::ApplyCurrentVisual(*car);
    garage->MarkSpecsAsDirty();                        // a kit moves the wheels
}

// Kits

void UICarCustomizationContext::FillBodyKits()
{
    m_kits.clear();
    m_slots.clear();
    m_parts.clear();
    m_slot.reset();
    m_selected.reset();
    // Kits with a Manual block are left out, so a row's index belongs to m_kits and not to the
    // config's list.
    for (const CarBodyKitItem* kit : m_config ? m_config->GetSortedBodyKits() : std::vector<const CarBodyKitItem*>())
        if (kit->GetBlockType() != BlockType::Manual)
            m_kits.push_back(*kit);
    // Draws the rows before one of them gets the focus, and also serves when none of the shown
    // kits is installed.
    ShowSelection();
    for (int i = 0; i < int(m_kits.size()); ++i)
        if (CarCustomization::IsItemInstaled(m_carId, m_kits[size_t(i)]))
        {
            OnBodyKitButton(i);
            m_kitList->FocusRow(i);
        }
}

// The ring passes over the other kits on its way to the slots, so only a press selects one. Keys buy by a second press.
void UICarCustomizationContext::OnBodyKitButton(int index)
{
    const CarBodyKitItem& kit = m_kits.at(size_t(index));
    // While a part is selected, a press on its kit does not count as the second one: it closes the
    // slot and selects the kit again.
    if (IsSelected(kit))
        return Focus::LastDevice() == MenuDevice::Mouse ? void() : m_buyButton->Confirm();
    // Set before Select, whose redraw marks the kit's tile by this id. FillParts also takes its
    // parts from this kit.
    m_currentBodyKitId = kit.id;
    m_slot.reset();
    m_parts.clear();
    FillSlots(kit);
    Select(kit);
}

// Slots

void UICarCustomizationContext::FillSlots(const CarBodyKitItem& kit)
{
    m_slots.clear();
    // Only the installed kit offers slots, since the parts are put on over it. For a kit on trial
    // the list stays empty.
    if (!CarCustomization::IsItemInstaled(m_carId, kit))
        return;
    const std::vector<BodyPartType> empty = GetEmptyPartTypes(*m_config, kit);
    for (int i = 0; i < EnumCount<BodyPartType>; ++i)
        if (std::ranges::count(empty, BodyPartType(i)) == 0)
            m_slots.push_back(BodyPartType(i));
    m_carPointViewer->Link(empty);
}

void UICarCustomizationContext::OnSlotButton(int index)
{
    OnSelectPartType(m_slots.at(size_t(index)));
}

void UICarCustomizationContext::TurnPage(int step)
{
    // With no slot chosen, a step forward starts from -1 and lands on the first slot, and a step
    // back starts from 0 and loops to the last: of five slots, 0 - 1 becomes 4.
    const int now = m_slot ? int(std::ranges::find(m_slots, *m_slot) - m_slots.begin()) : step > 0 ? -1 : 0;
    OnSlotButton(GetLoopedIndex(m_slots, now + step));
}

void UICarCustomizationContext::OnSelectPartType(BodyPartType type)
{
    m_slot = type;
    m_selected.reset();
    ResetVisuals();
    FillParts();
    // The new rows have to be there before one gets the focus. If the slot has no parts this is
    // also the last draw, and the buy panel is hidden because nothing is selected.
    ShowSelection();
    m_carPointViewer->TurnCameraTo(type);
    if (m_parts.empty())
        return;
    const auto worn = std::ranges::find_if(m_parts, [this](const auto& part) { return CarCustomization::IsItemInstaled(m_carId, part); });
    // Starts at the part the car wears, or at the first tile if it wears none of them.
    const int index = worn == m_parts.end() ? 0 : int(worn - m_parts.begin());
    m_partList->FocusRow(index);
    // Focus alone does not select when the mouse was used last, so the selection is made here in
    // any case.
    Select(m_parts[size_t(index)]);
}

// Parts and rims

void UICarCustomizationContext::FillParts()
{
    m_parts.clear();
    // Rims come from a config that is asked for no car or kit, so the same ones are offered with
    // any kit.
    if (m_slot == BodyPartType::Rim)
    {
        const auto rims = CarCustomization::rimConfig();
        m_parts.assign(rims->wheelParts.begin(), rims->wheelParts.end());
    }
    const std::vector<BodyPartHolder> worn = CarCustomization::GetCurrentCarParts(m_carId);
    for (const BodyPartItem* part : m_config->GetBodyParts(m_currentBodyKitId, *m_slot))
        if (part->IsSuitableForCurrentType(*m_slot, worn))
            m_parts.emplace_back(*part);
    // What is not locked moves to the front and both groups keep their order: A, locked B, C
    // becomes A, C, B. An index into m_parts therefore holds only until the next fill.
    std::ranges::stable_partition(m_parts, [this](const auto& part) { return !CustomizationLocks::IsLocked(m_carId, part); });
    // A single part is no choice and is shown as none, by the same limit of two as in
    // GetEmptyPartTypes.
    if (m_parts.size() < 2)
        m_parts.clear();
}

// The mouse passes over other tiles on its way to the button, so it selects by a click, and never buys from a tile.
void UICarCustomizationContext::OnPartFocused(int index)
{
    // With keys the focus is enough to select, so moving along the row tries one part after
    // another on the car.
    if (Focus::LastDevice() != MenuDevice::Mouse && !IsSelected(m_parts.at(size_t(index))))
        Select(m_parts[size_t(index)]);
}

void UICarCustomizationContext::OnPartButton(int index)
{
    // The first press selects and the second confirms. With keys the focus has normally selected
    // the tile already, so one press will do.
    if (!IsSelected(m_parts.at(size_t(index))))
        Select(m_parts[size_t(index)]);
    else if (Focus::LastDevice() != MenuDevice::Mouse)
        m_buyButton->Confirm();
}

// The selection

bool UICarCustomizationContext::IsSelected(const CustomizationItem& item) const
{
    // Ids are compared only within one kind, as a kit and a rim may both have the id 3.
    return m_selected && m_selected->index() == item.index() && BaseOf(*m_selected).id == BaseOf(item).id;
}

// It starts from the saved look, or what the last part brought along would stay on the car.
void UICarCustomizationContext::Select(const CustomizationItem& item)
{
    // The event for changed specs passes *m_selected itself, so item may be the very object that
    // is assigned here; it is copied to a temporary first.
    m_selected = CustomizationItem(item);
    ResetVisuals();
    ShowSelection();
    // An installed item belongs to the saved look that ResetVisuals has just put on, so it needs
    // no preview.
    if (!CarCustomization::IsItemInstaled(m_carId, item))
        CarCustomization::PreviewItem(CarSelection::Get().visibleCar.get(), item);
}

// Redraws from the members and changes no choice and nothing on the car, so a mere change of money
// can call it too.
void UICarCustomizationContext::ShowSelection()
{
    m_slotList->object().SetActive(!m_slots.empty());
    m_carPointViewer->object().SetActive(!m_slots.empty());
    // Rim is not counted among the empty slots, so an installed kit has at least that one. A
    // selection without slots is thus a kit that is not installed, and the note is for it.
    m_kitFirstNote->SetActive(m_slots.empty() && m_selected);
    m_partList->object().SetActive(!m_parts.empty());

    m_kitList->Fill<CustomizationTile>(m_kits, [this](CustomizationTile& tile, const CarBodyKitItem& kit)
    {
        tile.Link(m_carId, kit);
        // Marked by the id and not by IsSelected, so the kit keeps its mark while one of its parts
        // is selected.
        tile.SetSelected(kit.id == m_currentBodyKitId);
    });
    m_slotList->Fill<CustomizationSlotChip>(m_slots, [this](CustomizationSlotChip& chip, BodyPartType slot)
    {
        chip.object().name = "slot-" + ToString(slot);
        chip.title->SetText(SlotTitle(slot));
        chip.mark->SetActive(slot == m_slot);
    });
    m_partList->Fill<CustomizationTile>(m_parts, [this](CustomizationTile& tile, const CustomizationItem& part)
    {
        tile.Link(m_carId, part);
        tile.SetSelected(IsSelected(part));
    });
    m_carPointViewer->SetChosen(m_slot);
    if (m_selected)
        m_buyButton->Link(m_carId, *m_selected);
    else
        m_buyButton->ResetState();
    // Comes last, because the hints read the state that the buy panel has just been given.
    ShowKeyHints();
}

void UICarCustomizationContext::ShowKeyHints()
{
    using enum CustomizationBuyButtonState;
    const auto state = m_buyButton->state();
    // Confirm has a text only for an item to buy or to install; when it is installed, locked or
    // missing the text stays empty.
    std::vector<KeyHint> hints{{MenuKey::Choose},
                               {MenuKey::Confirm, state == NotBought ? "#ui_buy" : state == Available ? "#upgrades_fit" : ""}};
    if (!m_slots.empty())
        hints.insert(hints.end(), {{MenuKey::PreviousPage, "#styling_previous_slot"}, {MenuKey::NextPage, "#styling_next_slot"}});
    hints.push_back({MenuKey::Back});
    m_keyHints->Set(std::move(hints));
}

// The button that was pressed has gone, so the ring goes to the item's tile.
void UICarCustomizationContext::OnItemUpdated()
{
    // With no slot chosen it was a kit that changed, so the screen starts over and opens the slots
    // of the kit that is now installed.
    if (!m_slot || !m_selected)
        return FillBodyKits();
    const CustomizationItem item = *m_selected;
    // A new part can change which others fit and which are locked, so the list is built again and
    // the item's row is looked up anew.
    FillParts();
    Select(item);
    m_partList->FocusRow(int(std::ranges::find_if(m_parts, [this](const auto& part) { return IsSelected(part); }) - m_parts.begin()));
}

// Samples

static Task OpenCustomizationSample(ScreenSample& sample, int kit, std::optional<BodyPartType> slot = {}, int part = 0)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    CustomizationScreens::ShowCustomization(sample.Screens(), CarViewPanels());
    UICarCustomizationContext& screen = *sample.Screens().Get<UICarCustomizationContext>();
    screen.OnBodyKitButton(kit);
    // The direct call above moves no focus, so the ring is put on the row that a press would have
    // left it on.
    screen.object().Find("kits")->Get<ItemList>()->FocusRow(kit);
    if (!slot)
        co_return;
    screen.OnSelectPartType(*slot);
    // If OnSelectPartType has already selected this part, the call counts as a second press and
    // confirms it, unless the mouse was used last.
    screen.OnPartButton(part);
    screen.object().Find("parts")->Get<ItemList>()->FocusRow(part);
}

SCREEN_SAMPLE_TASK(UICarCustomizationContext, Stock) { return OpenCustomizationSample(sample, 0); }
SCREEN_SAMPLE_TASK(UICarCustomizationContext, KitOnTrial) { return OpenCustomizationSample(sample, 1); }
SCREEN_SAMPLE_TASK(UICarCustomizationContext, KitOnSale)
{
    co_await OpenCustomizationSample(sample, 1);
    // Goes one step further than KitOnTrial and presses the panel's button, so the sample shows
    // what follows for that kit.
    sample.Screens().Get<UICarCustomizationContext>()->object().GetInChildren<CustomizationBuyButton>()->Confirm();
}

SCREEN_SAMPLE_TASK(UICarCustomizationContext, RaceKit) { return OpenCustomizationSample(sample, 2); }
SCREEN_SAMPLE_TASK(UICarCustomizationContext, Spoilers) { return OpenCustomizationSample(sample, 0, BodyPartType::Spoiler, 1); }
SCREEN_SAMPLE_TASK(UICarCustomizationContext, LockedPart) { return OpenCustomizationSample(sample, 0, BodyPartType::BumperFront, 2); }
SCREEN_SAMPLE_TASK(UICarCustomizationContext, Rims) { return OpenCustomizationSample(sample, 0, BodyPartType::Rim, 3); }

SCREEN_SAMPLE_TASK(UICarCustomizationContext, LinkedPart)
{
    // Done before the screen opens, because FillParts sorts by the locks it finds at that moment.
    Statistics::stageSaves().SetFinishRankOnStage(500104, 1);          // unlocks the race bumper, which needs other skirts
    return OpenCustomizationSample(sample, 0, BodyPartType::BumperFront, 2);
}
