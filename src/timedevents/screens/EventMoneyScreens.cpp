/*
 * Lets the player refill tickets, change event gold into coins and buy more gold. The ticket
 * screen follows the signals of the ticket service and redraws only the part that changed. The
 * exchange keeps a chosen amount of gold, limits it to what is held and sends it to the server. A
 * lack of gold, found here or reported by the server, leads to the shop. The gold held is read
 * from the manager each time, since it can change while a screen is open.
 */
#include "timedevents/screens/EventMoneyScreens.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "services/AdsManager.h"
#include "store/StoreEvents.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/ServerWait.h"

HANDLERS(UITimedEventTicketsContext, HANDLER(OnRepairToFullButton), HANDLER(OnReduceTimeLeftButton), HANDLER(OnSubscriptionButton));
HANDLERS(UITimedEventExchangeContext, HANDLER(OnPlusButton), HANDLER(OnMinusButton), HANDLER(OnExchangeButton), HANDLER(OnCancelButton));

static int EventGoldHeld()
{
    return Service<TimedEventManager>().moneyManager.totalHard();
}

// Tickets

void UITimedEventTicketsContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    TimedEventTicketsService& tickets = Service<TimedEventTicketsService>();
    // Keep holds the subscriptions for the screen. The handlers capture this and must not outlast
    // it.
    Keep(tickets.CountChangedEvent.Subscribe([this](int current, int max) { UpdateTickets(current, max); }));
    Keep(tickets.NextTimeLeftChangedEvent.Subscribe([this](int64_t seconds) { SetTicketsTimeLeft(seconds); }));
    Keep(GlobalEventSystem<SubscribeChangeEvent>::Subscribe([this](auto&) { UpdateSubscriptionButtonState(); }));
    UpdateLink();
}

void UITimedEventTicketsContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    SetTitle(LocDB::Get("#te_tickets"));
    UpdateSubscriptionButtonState();
    // Title and subscription button need no event and are already set; the tickets below do.
    if (!m_timedEvent)
        return;
    UpdateTickets(m_timedEvent->resources.tickets, m_timedEvent->resources.ticketsMax);
    SetTicketsTimeLeft(Service<TimedEventTicketsService>().remainingTimeToRestoreNextFuel());
}

void UITimedEventTicketsContext::UpdateTickets(int current, int max)
{
    if (!m_timedEvent)
        return;
    const TimedEventResources& resources = m_timedEvent->resources;
    const TimedEventTicketsMeta& rules = m_timedEvent->meta->tickets;
    m_currentTicketsBadge->Set(FormatText(LocDB::Get("#te_tickets_title"), current, max));
    // Full tickets, say 5 of 5, need neither a countdown nor a price for a refill. At 4 of 5 both
    // appear.
    m_ticketsTimeLeftBadge->SetActive(current < max);
    m_repairToFullCostBadge->object().SetActive(current < max);
    m_repairToFullCostBadge->SetPrice(EventPrice::Gold(rules.fullRecoveryCostInHard));

    m_reduceTimeLeftButton->SetActive(resources.IsReduceTimeLeftEnabled());
    m_reduceTimeLeftAttemptsBadge->Set(FormatText(LocDB::Get("#te_tickets_time_left_attempts_format"),
                                                  resources.ticketNextTimeLeftReduceAttempts));
    m_reduceTimeLeftValueBadge->Set(fmt::format("−{}%", rules.GetTimeLeftReducePercent()), false);
}

void UITimedEventTicketsContext::SetTicketsTimeLeft(int64_t seconds)
{
    m_ticketsTimeLeftBadge->Set(UIUtils::FormatTimeWithLetters(std::max<int64_t>(seconds, 0)), false);
    // This is tested again on each tick, so the badge goes away while the player watches. With a
    // minimum of 600 seconds it shows at 601 and is hidden at 600. Without an event it stays
    // hidden.
    m_reduceTimeLeftValueBadge->SetActive(m_timedEvent && seconds > m_timedEvent->meta->tickets.timeLeftReduceMinTimeSeconds);
}

void UITimedEventTicketsContext::UpdateSubscriptionButtonState()
{
    // The button is offered only to those who can subscribe and have not done so; a change of
    // subscription runs this again.
    m_subscriptionButton->SetActive(SubscriptionManager::IsAvailable() && !SubscriptionManager::IsSubscribed());
    m_subscriptionDescription->SetText(FormatText(LocDB::Get("#te_tickets_subscription_description"),
                                                  GlobalParams::instance().subscription.advantageTimedEventTicketsCount));
}

void UITimedEventTicketsContext::OnRepairToFullButton()
{
    const ServerWait wait(*this);
    Service<TimedEventManager>().TicketsRepairToFull(wait.Then(), wait.Then(UITimedEventShopContext::ExplainRefusal));
}

void UITimedEventTicketsContext::OnReduceTimeLeftButton()
{
    // The advertisement can outlast the screen, so the callback holds a Ref and tests it. Any
    // result other than Shown earns nothing.
    AdsManager::ShowRewardedVideoAd([self = Ref<UITimedEventTicketsContext>(*this)](CustomShowAdResult result)
    {
        if (self && result == CustomShowAdResult::Shown)
            self->ReduceTimeLeft();
    }, true);
}

void UITimedEventTicketsContext::ReduceTimeLeft()
{
    const ServerWait wait(*this);
    Service<TimedEventManager>().TicketsNextTimeLeftReduce(wait.Then(),
                                                           wait.Then([this](auto& error) { GameErrors::ShowWindow(owner, error, "TE"); }));
}

void UITimedEventTicketsContext::OnSubscriptionButton()
{
    SubscriptionManager::Show();
}

// The exchange

UITimedEventExchangeContext* UITimedEventExchangeContext::Open(const TimedEventPtr& timedEvent, int hard)
{
    // The rate is read from meta below, so without an event or its meta no screen is pushed and
    // the caller gets null.
    if (!timedEvent || !timedEvent->meta)
        return nullptr;
    UITimedEventExchangeContext& screen = ContextOwner::current()->Push<UITimedEventExchangeContext>();
    screen.Link(timedEvent, hard, timedEvent->meta->money.exchangeRateHardToSoft, {});
    return &screen;
}

void UITimedEventExchangeContext::Link(TimedEventPtr timedEvent, int hard, int exchangeRate, std::function<void()> exchangeAction)
{
    // The amount is cut to the gold held: a wish for 4 with 3 in hand starts at 3. These fields
    // are set before the base is linked, because UpdateState reads them.
    m_hard = std::min(hard, EventGoldHeld());
    m_exchangeRate = exchangeRate;
    m_exchangeAction = std::move(exchangeAction);
    UITimedEventInfoContext::Link(std::move(timedEvent));
}

void UITimedEventExchangeContext::UpdateState()
{
    // The amount is raised to 1 as soon as any gold is held, and stays 0 when there is none.
    if (m_hard < 1)                                    // he may have come back from the shop with some
        m_hard = std::min(1, EventGoldHeld());
    m_hardCountText->SetText(FormatCash(m_hard));
    // The product is formed in 64 bits and then cut to the range of int. 100000 gold at a rate of
    // 50000 would be 5000000000, which an int of 32 bits cannot hold.
    m_softCountText->SetText(FormatCash(int(std::min<int64_t>(int64_t(m_hard) * m_exchangeRate, INT_MAX))));
}

void UITimedEventExchangeContext::ChangeHard(int amount)
{
    // With 5 gold held, asking for 6 leaves 5 and offers the shop. Asking for 0 sets 0, which
    // UpdateState raises to 1 again, so the amount cannot be lowered below 1 while gold is held.
    m_hard = std::min(amount, EventGoldHeld());
    UpdateState();
    if (m_hard < amount)
        UIModalWindowContext::Show({}, "#te_exchange_open_shop_message", "#ui_yes", "#ui_no",
                                   [this] { owner->Push<UITimedEventShopContext>(); })->SuggestOk();
}

void UITimedEventExchangeContext::OnExchangeButton()
{
    // The gold is counted again at the press, as it may have been spent since the amount was last
    // drawn.
    if (m_hard < 1 || EventGoldHeld() < m_hard)
        return void(owner->Push<UITimedEventShopContext>());
    const auto finish = [this](auto&)
    {
        // The action is optional; Open passes an empty one, and calling that would throw.
        if (m_exchangeAction)
            m_exchangeAction();
        OnCancelButton();
    };
    const auto fail = [this](const ServerError& refusal)
    {
        // This screen is dismissed before the refusal is explained, so the shop or the error
        // window does not come up over it.
        OnCancelButton();
        UITimedEventShopContext::ExplainRefusal(refusal);
    };
    const ServerWait wait(*this);
    Service<TimedEventManager>().HardExchange(m_hard, wait.Then(finish), wait.Then(fail));
}

// The shop

void UITimedEventShopContext::ExplainRefusal(const ServerError& refusal)
{
    // Too little gold is answered with the shop, where more can be had; other refusals get an
    // error window. The method is static and has no screen of its own, so it passes no owner.
    if (refusal.Is(GameErrors::TE_HARD_NOT_ENOUGH))
        ContextOwner::current()->Push<UITimedEventShopContext>();
    else
        GameErrors::ShowWindow(nullptr, refusal, "TE");
}

void UITimedEventShopContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    // The shop content is selected before UpdateLink, ahead of the items that UpdateState links to
    // it.
    m_shopContent->OnSelect();
    UpdateLink();
}

void UITimedEventShopContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    SetTitle(LocDB::Get("#te_gold"));
    m_currentHardBadge->Set(FormatText(LocDB::Get("#te_gold_held"), FormatCash(EventGoldHeld())));
    m_shopContent->LinkToRealStoreItems();
}
