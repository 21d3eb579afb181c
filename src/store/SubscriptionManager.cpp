// The subscription: whether it runs, what it brings, and its daily reward.
#include "account/Account.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"
#include "engine/DateTime.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "flow/Flow.h"
#include "flow/GameUI.h"
#include "flow/UIUtils.h"
#include "guidance/Guidance.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"
#include "services/PlatformServices.h"
#include "services/UserProfileSaveData.h"
#include "store/RestPurchase.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "store/StoreNotifications.h"

static int64_t CalendarSeconds()
{
    return Time::UtcTicks() / DateTime::TicksPerSecond;
}

SubscriptionInfo SubscriptionInfo::Ending(int64_t secondsLeft)
{
    return {.isActive = secondsLeft > 0, .isExpired = secondsLeft <= 0, .remainingSeconds = std::max<int64_t>(secondsLeft, 0)};
}

// What the player has

bool SubscriptionManager::IsSubscribed()
{
    const SubscriptionManager* self = DependencyInjector::Resolve<SubscriptionManager>();
    return self && self->m_isSubscribed;
}

static SubscriptionAdvantages AdvantagesOfSubscribers()
{
    const auto& tuning = GlobalParams::instance().subscription;
    return {.freeFuel = tuning.advantageFuel,
            .freeBoosters = tuning.advantageBoosters,
            .isFreeMechanics = tuning.advantageMechanics > 0,
            .noAds = tuning.advantageNoAds,
            .advantageFreeRideTrackSettings = tuning.advantageFreeRideTrackSettings,
            .upgradesTimeMultiplier = tuning.advantageUpgradesTimeMultiplier,
            .soft = tuning.advantageSoft,
            .hard = tuning.advantageHard};
}

SubscriptionAdvantages SubscriptionManager::advantages()
{
    return IsSubscribed() ? AdvantagesOfSubscribers() : SubscriptionAdvantages();
}

SubscriptionInfo SubscriptionManager::info()
{
    return Service<SubscriptionManager>().m_info;
}

const StoreItemMetaVask* SubscriptionManager::GetWeeklyStoreItem() { return BaseModel::GetById<StoreItemMetaVask>(STORE_ITEM_ID_WEEKLY); }
const StoreItemMetaVask* SubscriptionManager::GetMonthlyStoreItem() { return BaseModel::GetById<StoreItemMetaVask>(STORE_ITEM_ID_MONTHLY); }
const StoreItemMetaVask* SubscriptionManager::GetAnnualStoreItem() { return BaseModel::GetById<StoreItemMetaVask>(STORE_ITEM_ID_ANNUAL); }

int SubscriptionManager::GetSubscriptionDays(const StoreItemMetaVask& item)
{
    return item.id() == STORE_ITEM_ID_WEEKLY ? 7 : item.id() == STORE_ITEM_ID_MONTHLY ? 30 : item.id() == STORE_ITEM_ID_ANNUAL ? 365 : 0;
}

const std::string& SubscriptionManager::GetStoreName()
{
    return GlobalParams::instance().subscription.storeAndroid;
}

// Following the platform's store and the server

static std::string UserId()
{
    return Record<UserProfileSaveData>().svUserId.value_or("");
}

static bool IsServerShared()
{
    return Protocol::GetProtocol().HasServer() && !Protocol::GetProtocol().isOwnServer;
}

Task SubscriptionManager::StartUp()
{
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    Refresh();
    AskServer();
    OfferAtFirstLaunch();
    m_signedIn = GlobalEventSystem<SyncStateChanged>::Subscribe([this](const SyncStateChanged& change)
    {
        if (change.state != SyncState::Offline && (!m_hasServerAnswered || m_askedFor != UserId()))    // linked, he is another player
            AskServer();
    });

    // What is reported as failed may have been paid all the same.
    m_purchaseFailed = GlobalEventSystem<PurchaseFailedEvent>::Subscribe([this](const PurchaseFailedEvent& purchase)
    {
        if (purchase.info.storeItem->IsSubscription())
            Refresh();
    });
    co_await Seconds(3);
    for (;;)
    {
        CountDown();
        if (m_isSubscribed && m_info.remainingSeconds > 0 && IsEnabled())
            TryGiveReward();
        co_await RealSeconds(1);
    }
}

// Before the store has answered it would seem that there is no subscription, and the wait for the next reward would be forgotten.
void SubscriptionManager::OnApplicationFocus(bool hasFocus)
{
    if (hasFocus && m_purchaseFailed)
    {
        Refresh();
        AskServer();
    }
}

Task SubscriptionManager::AskServer()
{
    if (!IsServerShared() || ProfileSync::currentSyncState() == SyncState::Offline)
        co_return;
    m_askedFor = UserId();
    const std::optional<SubscriptionInfo> here = PurchaseService::GetSubscriptionInfo();
    const int secondsLeft = here ? ClampAmount(here->remainingSeconds) : 0;
    const AwaitedAnswer answer;
    Protocol::GetProtocol().Send(Requests::PURCHASES_SUBSCRIPTION, {FormField("transactionId", PlatformServices::Get().store->SubscriptionTransaction()),
                                 FormField("secondsLeft", secondsLeft)}, answer.Receiver(), answer.Receiver());
    co_await answer.Arrival();
    const std::optional<RestSubscription> known = GameErrors::ReadResult<RestSubscription>(answer->body);
    if (known && known->isKnown)
        m_endByServer = CalendarSeconds() + ClampAmount(known->secondsLeft);        // whatever a stranger says
    m_hasServerAnswered |= known.has_value();
    Refresh();
}

// Whatever the plan is called: another server's tables may not know the one that was bought at home.
void SubscriptionManager::Refresh()
{
    std::optional<SubscriptionInfo> reported = PurchaseService::GetSubscriptionInfo();
    if (const int64_t left = m_endByServer.value_or(0) - CalendarSeconds();
        m_endByServer && (!reported || left > reported->remainingSeconds))
        reported = SubscriptionInfo::Ending(left);
    if (reported)
        TakeInfo(*reported);

    // The wait for the next reward is in the profile, which he shares with his other computers. So it ends only when theirs are over too.
    const bool isActive = reported && reported->isActive, isOver = !isActive && (reported || m_isSubscribed);
    if (TimeTracker& timers = Service<TimeTracker>();
        isOver && (m_hasServerAnswered || !IsServerShared()) && timers.HasTimer(TimerNames::SUBSCRIPTION_REWARD))
        timers.RemoveTimer(TimerNames::SUBSCRIPTION_REWARD);
    SetSubscription(isActive);
}

void SubscriptionManager::TakeInfo(const SubscriptionInfo& reported)
{
    const int64_t shown = std::exchange(m_info, reported).remainingSeconds;
    m_info.remainingSeconds = shown;
    m_end = CalendarSeconds() + reported.remainingSeconds;
    CountDown();
}

// By the calendar, which goes on while the computer sleeps.
void SubscriptionManager::CountDown()
{
    const int64_t left = std::max<int64_t>(m_end - CalendarSeconds(), 0);
    if (left == 0 && m_isSubscribed && !m_delayedRefresh.IsRunning())
        m_delayedRefresh = RefreshSoon();
    if (std::exchange(m_info.remainingSeconds, left) != left)
        GlobalEventSystem<SubscriptionTimeChangeEvent>::Raise({left, UIUtils::FormatTimeWithLetters(left)});
}

Task SubscriptionManager::RefreshSoon()
{
    co_await Seconds(5);                               // in which a store may renew it, here or on his other computer
    const Task asked = AskServer();
    co_await asked;
    Refresh();
}

void SubscriptionManager::SetSubscription(bool value)
{
    if (std::exchange(m_isSubscribed, value) == value)
        return;
    const SubscriptionAdvantages inForce = advantages();
    GlobalEventSystem<SubscribeChangeEvent>::Raise({value, &inForce});
}

bool SubscriptionManager::Subscribe(const StoreItemMetaVask& item)
{
    if (!item.IsSubscription())
        return false;
    SubscriptionManager& self = Service<SubscriptionManager>();
    self.m_poll.Stop();
    self.m_poll = self.PollPurchase(&item);
    return true;
}

Task SubscriptionManager::PollPurchase(const StoreItemMetaVask* plan)
{
    constexpr int longestPoll = 60;                    // seconds
    co_await EndOfFrame();
    std::optional<InterfaceLock> lock;
    if (IsEnabled())
        lock = GameUI::LockWithUI();
    for (int waited = 0; waited < longestPoll; ++waited)
    {
        const std::optional<SubscriptionInfo> reported = PurchaseService::GetSubscriptionInfo(plan->storeItemId);
        if (reported && !reported->isActive)
            co_return;                                 // delivered so late that it is over
        if (reported)
        {
            if (const int days = GetSubscriptionDays(*plan); days > 0 && !Career::IsAway())
                SettingsStore().SetInt(KEY_SECONDS_IN_ONE_DAY, ClampAmount(reported->remainingSeconds / days));
            SettingsStore().Flush();
            TakeInfo(*reported);
            if (!m_isSubscribed && Service<TimeTracker>().HasTimer(TimerNames::SUBSCRIPTION_REWARD))
                Service<TimeTracker>().RemoveTimer(TimerNames::SUBSCRIPTION_REWARD);   // of an earlier one
            SetSubscription(true);
            co_return;
        }
        co_await RealSeconds(1);
    }
}

// The offer

bool SubscriptionManager::IsFirstBannerDue()
{
    return GlobalParams::instance().subscription.showBannerOnFirstLaunch && !SettingsStore().Has(PREFS_KEY_WAS_FIRST_BANNER_SHOWING);
}

int SubscriptionManager::GetEventPriority()
{
    return IsFirstBannerDue() ? EventPriority::StoryHint + 1 : EventPriority::Subscription;
}

// It waits for the shop to open, and for the map: the queue would forget it with the run, or with the profile. Where nothing is sold
// for money, it waits for him at home.
Task SubscriptionManager::OfferAtFirstLaunch()
{
    if (!IsFirstBannerDue() || Career::IsAway())
        co_return;
    co_await Until([this] { return IsAvailable() && IsOnWorldMap() && (m_hasServerAnswered || !IsServerShared()); });
    if (const StoreItemMetaVask* weekly = m_isSubscribed ? nullptr : GetWeeklyStoreItem())
        GameNotifyManager::Add<GameEvent_Subscription>(weekly);
    SettingsStore().SetText(PREFS_KEY_WAS_FIRST_BANNER_SHOWING, "True");
    SettingsStore().Flush();
}

// The daily reward

int SubscriptionManager::secondsInOneDay()
{
    const int stored = SettingsStore().GetInt(KEY_SECONDS_IN_ONE_DAY);
    return stored < 1 ? SECONDS_IN_ONE_DAY : stored;
}

// For each day since the last one, if he is back before the timer has run out, else for one.
void SubscriptionManager::TryGiveReward()
{
    TimeTracker& timers = Service<TimeTracker>();
    const std::string timer = TimerNames::SUBSCRIPTION_REWARD;
    const SubscriptionAdvantages daily = AdvantagesOfSubscribers();
    const int64_t day = secondsInOneDay(), longest = GlobalParams::instance().subscription.rewardMaxDays * day;
    const int64_t days = timers.GetTimeLeft(timer) < 1 ? 1 : timers.GetElapsedTime(timer) / day;
    if (days < 1 || !daily.hasDailyReward())
        return;
    const int soft = ClampAmount(days * daily.soft), hard = ClampAmount(days * daily.hard);
    auto* shown = dynamic_cast<GameEvent_SubscriptionReward*>(GameNotifyManager::currentEvent());
    if (auto* earlier = shown ? shown : GameNotifyManager::Find<GameEvent_SubscriptionReward>())
        earlier->Add(soft, hard);
    else
        GameNotifyManager::Add<GameEvent_SubscriptionReward>(soft, hard);
    timers.SetupTimer(timer, longest);
}
