/*
 * Runs the event's workshop, from the first look at the car to buying and installing its parts.
 * The entry screen redraws on changes of the car's specs and on the season clock, and its button
 * leads through the world map into the event. The upgrade panel picks its look by the price in
 * event coins. Its buttons either select the panel, send a request through RequestCarUpgrade, or
 * lead to a way of getting more coins.
 */
#include "timedevents/screens/EventGarageScreens.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/EventRewardScreens.h"
#include "timedevents/screens/ServerWait.h"
#include "timedevents/screens/TimedEventStates.h"
#include "timedevents/screens/UITimedEventNavigatorContext.h"

HANDLERS(UITimedEventEntryContext, HANDLER(OnStartEventButton));
DESCRIBE(TimedEventUpgradeStatePanel, BASE(Component));
TEMPLATE_COMPONENT(TimedEventUpgradeStatePanel);

// The first entry

void UITimedEventEntryContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    Keep(TimedEventTime::EventTimeLeftEvent.Subscribe([this](int64_t seconds) { OnSeasonTimeLeft(seconds); }));
    Keep(CarSelection::Get().CurrentCarSpecsChangedEvent.Subscribe([this] { UpdateCarSpecs(); }));
}

void UITimedEventEntryContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    // With no event the rules fall back to the text for events that bring their car.
    m_rules->SetText(LocDB::Get(!m_timedEvent || m_timedEvent->BringsItsCar() ? "#te_rules" : "#te_rules_owner"));
    UpdateCarSpecs();
    OnSeasonTimeLeft(int64_t(Service<TimedEventManager>().timeManager.eventTimeLeft()));
}

void UITimedEventEntryContext::UpdateCarSpecs()
{
    // When no specs can be read the panel keeps what it showed before.
    if (CarSpecs specs; m_timedEvent && CarSelection::Get().GetCurrentCarSpecs(specs))
        m_carSpecsPanel->Link(m_timedEvent->carId(), specs);
}

void UITimedEventEntryContext::OnSeasonTimeLeft(int64_t seconds)
{
    // A negative time means that there is no countdown to show, so the badge is emptied and
    // hidden. Zero still counts as a time and stays visible.
    m_timeLeftBadge->Set(seconds < 0 ? "" : UIUtils::FormatTimeWithLetters(seconds));
    m_timeLeftBadge->SetActive(seconds >= 0);
}

static void WelcomeToEvent()
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    ContextOwner& screens = *ContextOwner::current();
    screens.Push<UITimedEventRewardContext>().Link(event, true);
    // The id -1 stands for an event without a monologue. It is pushed after the reward screen and
    // so lies on top of it.
    if (event && event->meta->firstEntryMonologueId != -1)
        MonologueManager::ShowMonologue(screens, event->meta->firstEntryMonologueId, {}, MonologuePushMethodType::Push, true);
}

void UITimedEventEntryContext::OnStartEventButton()
{
    // The steps are nested as callbacks to keep their order: first the world map, then the event,
    // and only then the welcome, whose screens are pushed over the event.
    WorldMapRootState::OpenWorldMap([] { WorldMapRootState::OpenTimedEvent(WelcomeToEvent); });
}

// The parts

bool UITimedEventGarageContext::TryGoBack()
{
    if (!States::IsCurrent<TimedEventGarageState>())
        return false;
    States::State<TimedEventState>()->ExitFromGarage();
    return true;
}

void TimedEventUpgradeStatePanel::UpdateStateBuy()
{
    const ShownPrice price = EventPrice::Coins(m_cost);
    UpgradeButton& offer = price.affordable ? *m_stateBuy : *m_stateNoMoney;
    // A negative cost hides both looks, though the chosen button still receives its price and
    // timer below.
    SetVisualState(m_cost < 0 ? nullptr : &offer.object());            // such a level is not for sale
    offer.SetCost(price);
    offer.SetTimer(float(m_upgrade->actualSetupTime()));
}

void TimedEventUpgradeStatePanel::OnBuyClick()
{
    // A press that only selects the panel must not buy as well, so TrySelect ends it. The second
    // test keeps the player from paying again for a part of this kind that is already being set
    // up.
    if (TrySelect() || Service<UpgradeService>().HasUpgradeInProcess(carId, upgradeType))
        return;
    if (EventPrice::Coins(m_cost).affordable)
        RequestCarUpgrade(m_cost, [this] { SetUpgradeInProcess(); });
    else
        OpenMoneyExchange();
}

void TimedEventUpgradeStatePanel::OpenMoneyExchange()
{
    if (const TimedEventPtr event = TimedEventManager::currentEventData())
    {
        // The gold needed is rounded up. For a cost of 250 with 100 coins held and a rate of 40,
        // the shortfall is 150: 150 / 40 gives 3, the remainder of 30 adds 1, and 4 gold bring 160
        // coins. A shortfall of 120 needs exactly 3. The lower limit of 1 keeps a zero rate from
        // dividing by zero.
        const int rate = std::max(event->meta->money.exchangeRateHardToSoft, 1), shortfall = m_cost - event->resources.soft;
        UITimedEventExchangeContext::Open(event, shortfall / rate + (shortfall % rate > 0));
    }
}

void TimedEventUpgradeStatePanel::OnBuyNoMoneyClick()
{
    if (!TrySelect())
        m_owner->Push<UITimedEventNavigatorContext>().Link(TimedEventManager::currentEventData(), false, true,
                                                           LocDB::Get("#te_not_enough_cash"));
}

void TimedEventUpgradeStatePanel::OnInstallClick()
{
    // Only a part whose setup is done can be installed. The cost is 0 because the coins were asked
    // for in OnBuyClick.
    if (!TrySelect() && IsUpgradeState(CarUpgradeState::Processed))
        RequestCarUpgrade(0, [this] { Service<UpgradeService>().SetUpgradeInstalled(carId, upgradeType, upgradeLevel); });
}

void TimedEventUpgradeStatePanel::RequestCarUpgrade(int cost, const std::function<void()>& upgradeAction)
{
    const ServerWait wait(*this);
    // The change to the part is handed to the manager together with the cost and is not made here.
    // Both answers pass through the wait, and a refusal opens an error window.
    Service<TimedEventManager>().RequestCarUpgrade(cost, upgradeAction, wait.Then(),
                                                   wait.Then([this](auto& error) { GameErrors::ShowWindow(m_owner, error, "TE"); }));
}
