/*
 * Keeps the fuel widgets in step with the fuel service and the inventory, and asks before a can is
 * spent. The timer and the can card each draw themselves once and then again at every event they
 * subscribe to. The subscriptions end when the widget is disabled. The spending dialog is put up
 * after the service has agreed that a refuel is possible, and the refuel itself waits for the
 * player's yes.
 */
#include "economy/screens/fuel/FuelWidgets.h"
#include "audio/Audio.h"
#include "core/Service.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "store/StoreEvents.h"

DESCRIBE(FuelTimer, STORED_AS("FuelTimer"));
TEMPLATE_COMPONENT(FuelTimer);
DESCRIBE(ShopFuelFromInventory, STORED_AS("ShopFuelFromInventory"));
TEMPLATE_COMPONENT(ShopFuelFromInventory);

void FuelTimer::OnEnable()
{
    FuelService& fuel = Service<FuelService>();
    m_countChanged = fuel.CountChangedEvent.Subscribe([this](int, int) { ShowCount(); });
    m_timeLeftChanged = fuel.NextTimeLeftChangedEvent.Subscribe([this](int64_t seconds) { ShowTimeLeft(seconds); });
    m_subscribed = GlobalEventSystem<SubscribeChangeEvent>::Subscribe([this](auto&) { ShowCount(); });
    // Events tell of changes alone, so the present state has to be drawn once here.
    ShowCount();
}

// The handlers hold this timer, so they must end with it; OnEnable subscribes afresh.
void FuelTimer::OnDisable()
{
    m_countChanged.End();
    m_timeLeftChanged.End();
    m_subscribed.End();
}

void FuelTimer::ShowCount()
{
    const FuelService& fuel = Service<FuelService>();
    // Only the visibility depends on the tank. The text is set either way, so it is up to date
    // when it appears.
    m_timerText->object().SetActive(!fuel.isFuelFull() && !fuel.isFreeFuel());
    ShowTimeLeft(fuel.remainingTimeToRestoreNextFuel());
}

void FuelTimer::ShowTimeLeft(int64_t seconds)
{
    UIUtils::SetTimerText(*m_timerText, float(seconds), false);
}

// The owner is stored before ShowCans, which hands it to the card. After a disable the card
// follows the inventory again only once this has been called anew.
void ShopFuelFromInventory::Link(ContextOwner& owner)
{
    m_owner = &owner;
    m_inventoryChanged = Service<Inventory>().InventoryChangedEvent.Subscribe([this] { ShowCans(); });
    ShowCans();
}

void ShopFuelFromInventory::ShowCans()
{
    const InventoryItemPtr cans = Service<Inventory>().GetItem(InventoryIDs::FUEL);
    // Without an item the card keeps its old content and is merely hidden; a stack that is used up
    // hides it too.
    if (cans)
        m_card->Set(cans, m_owner);
    m_card->object().SetActive(cans && !cans->IsOver());
}

static void ShakeFuelIcon(SceneObject& icon, Vector3 strength, float seconds, SoundFxType sound)
{
    CompleteTweens(icon);                              // or it would shake about a place that it only passed through
    TweenPunchPosition(icon, strength, seconds, 6).Unscaled();
    SoundFxManager::PlayUI(sound);
}

void FuelScreens::PlayFuelIncrementEffect(SceneObject& icon)
{
    ShakeFuelIcon(icon, {0, 12, 0}, 2, SoundFxType::FuelAdded);
}

void FuelScreens::PlayFuelDecrementEffect(SceneObject& icon)
{
    ShakeFuelIcon(icon, {8, 0, 0}, 1, SoundFxType::FuelDec);
}

bool FuelScreens::TryRestoreFuelFromInventoryWithSpendDialog(ContextOwner* owner, std::function<void()> onCancel,
                                                             bool showDialogIsFull)
{
    const RefuelRefusal refusal = Service<FuelService>().CheckRestoreFuelFromInventory();
    if (refusal == RefuelRefusal::Full && showDialogIsFull)
        UIModalWindowContext::Show("#ui_fuel_full_caption", "#ui_fuel_full_description", "#ui_ok", owner);
    // The other refusals give no message, nor does a full tank unless it was asked for. On this
    // way out onCancel is not called, so the caller must go by the result.
    if (refusal != RefuelRefusal::None)
        return false;
    UIModalWindowContext::Show("#ui_fuel_spend_caption", "#ui_fuel_spend_description", "#ui_ok", "#ui_cancel",
                               [] { Service<FuelService>().RestoreFuelFromInventory(); }, std::move(onCancel), owner);
    return true;
}
