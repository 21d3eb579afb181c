/*
 * Decides when interstitials come and plays rewarded videos on request. A race win goes through
 * ConditionalAdsFSM, and when an interstitial is due it is loaded; entering the world map then
 * queues a GameEvent_Interstitial, which starts once the network has the advert ready. Rewarded
 * videos run as one coroutine at a time, which loads if need be, shows the video and reports the
 * result. A real-money purchase starts a timer that, like a subscription or VIP level, holds back
 * interstitials but not rewarded videos.
 */
#include "services/AdsManager.h"
#include "audio/Audio.h"
#include "campaign/CampaignEvents.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "flow/GameUI.h"
#include "guidance/Guidance.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"
#include "services/UserPolicyService.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

// It waits for its turn among all that is put before the player, since it would lie over his rewards.
class GameEvent_Interstitial : public GameNotifyEvent
{
    int GetPriority() const override { return EventPriority::RankUp + 1; }
    bool IsNeedAddToQueue(const Queue& queue, Queue&) const override { return NeedOnlyOneInstance(queue); }
    bool IsShowDone() const override { return *m_isOver; }

    bool IsCanShowNow(const Place& place) override
    {
        return place.state == State::WorldMap && PlatformServices::Get().ads->IsReady(AdKind::Interstitial);
    }

    bool StartShow(ContextOwner&) override
    {
        if (AdsManager::IsAdsAutoShowDisabled())       // he has bought something while it waited
            return false;
        // The wish is dropped before the network is asked, so a show that it refuses is not queued
        // again at the next entry to the map.
        Service<AdsManager>().OnInterstitialEnded();
        return PlatformServices::Get().ads->Show(AdKind::Interstitial, [isOver = m_isOver](AdResult) { *isOver = true; });
    }

    // Shared with the callback, which can still write to it after this event is gone.
    std::shared_ptr<bool> m_isOver = std::make_shared<bool>(false);
};

// The first two adverts come at a fixed count, which then starts from 0; afterwards the count runs
// on and its multiples of C are due. With A = 3, B = 5 and C = 4 that is wins 3, 8, 12 and 16.
// Each win sets m_showAd afresh, so one that is not due also drops an advert still waiting.
void ConditionalAdsFSM::ProcessRaceWin(const ServicesTuning::AdsParams& ads)
{
    using enum AdShowingCondition;
    ++m_winsCounter;
    if (m_adCondition == EveryCthWin)
    {
        // Zero switches the repeats off, and has to be tested before the remainder, which would
        // divide by it.
        m_showAd = ads.admobCthWin != 0 && m_winsCounter % ads.admobCthWin == 0;
        return;
    }
    m_showAd = m_winsCounter == (m_adCondition == AthWin ? ads.admobAthWin : ads.admobBthWin);
    if (m_showAd)
    {
        m_winsCounter = 0;
        m_adCondition = m_adCondition == AthWin ? BthWin : EveryCthWin;
    }
}

void AdsManager::Awake()
{
    m_subscriptions += GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe([this](const PurchaseSuccessfulEvent& purchase)
    {
        if (purchase.info.storeItem && purchase.info.storeItem->costType == CostType::RealMoney)
            StartNoAdsTimer();
    });
    m_subscriptions += GlobalEventSystem<EnterToWorldMapRootEvent>::Subscribe([this](auto&)
    {
        TryCacheRewardedVideo();
        if (m_fsm.IsDesiredToShowAd() && !IsAdsAutoShowDisabled())
            ShowInterstitialWhenReady();
    });
    // The wish in m_fsm outlives the dropped event, so the next entry to the map can queue it
    // again.
    m_subscriptions += GlobalEventSystem<ExitFromWorldMapEvent>::Subscribe([](auto&)
    {
        if (!PlatformServices::Get().ads->IsReady(AdKind::Interstitial))               // one that is loaded comes when he is back
            GameNotifyManager::ClearAllEvents(typeid(GameEvent_Interstitial));
    });

    if (!Service<TimeTracker>().HasTimer(TimerNames::NO_ADS) && GetRealMoneyPurchasesCount() > 0)
        StartNoAdsTimer();
}

void AdsManager::Load(AdKind kind, std::function<void(bool)> done)
{
    IAds& network = *PlatformServices::Get().ads;
    network.SetPersonalized(Service<UserPolicyService>().MayUsePersonalData());
    network.Load(kind, std::move(done));
}

// Rewarded videos

bool AdsManager::IsRewardedVideoAdReady()
{
    return PlatformServices::Get().ads->IsReady(AdKind::Rewarded);
}

bool AdsManager::IsRewardedVideoUnderWay()
{
    return Service<AdsManager>().m_video.IsRunning();
}

bool AdsManager::IsRewardVideoAvailable()
{
    return ShopManager::IsTimedStoreItemsAvailable(StoreItemType::Reward) && IsRewardedVideoAdReady();
}

void AdsManager::TryCacheRewardedVideo()
{
    AdsManager& self = Service<AdsManager>();
    // With a video ready the flag stays untouched; otherwise exchange sets it and tells whether a
    // load was already under way. It is set before Load, so that a callback from within Load can
    // clear it.
    if (IsRewardedVideoAdReady() || std::exchange(self.m_loadingVideoAd, true))
        return;
    self.Load(AdKind::Rewarded, [&self](bool loaded)
    {
        self.m_loadingVideoAd = false;
        if (loaded)
            self.RewardedVideoLoadedEvent.Raise();
    });
}

void AdsManager::ShowRewardedVideoAd(Callback onResult, bool lockUI)
{
    AdsManager& self = Service<AdsManager>();
    if (!self.m_video.IsRunning())
        self.m_video = self.PlayRewardedVideo(std::move(onResult), lockUI);
    else if (onResult)
        onResult(CustomShowAdResult::Failed);
}

Task AdsManager::PlayRewardedVideo(Callback onResult, bool lockUI)
{
    using enum CustomAdsResult;
    // Raised before the load below, so that listeners hear how the request found things and not
    // what it set off.
    ShowRewardedAdEvent.Raise(m_loadingVideoAd ? Loading : IsRewardedVideoAdReady() ? OK : NotReady);
    TryCacheRewardedVideo();
    if (m_loadingVideoAd)
    {
        // Held only in this block, so the interface is free again before the video starts.
        const std::optional<InterfaceLock> lock = lockUI ? std::optional(GameUI::LockWithUI()) : std::nullopt;
        co_await Until([this] { return !m_loadingVideoAd; });
    }

    // Clears the result of the last video, or the wait below would end at once.
    m_videoResult.reset();
    const auto onEnd = [this](AdResult result)
    {
        using enum CustomShowAdResult;
        m_videoResult = result == AdResult::Shown ? Shown : result == AdResult::Skipped ? Skipped : Failed;
    };
    if (PlatformServices::Get().ads->Show(AdKind::Rewarded, onEnd))
    {
        SoundManager::SetMute(true);
        co_await Until([this] { return m_videoResult.has_value(); });
        SoundManager::SetMute(false);
        TryCacheRewardedVideo();
    }

    const CustomShowAdResult result = m_videoResult.value_or(CustomShowAdResult::Failed);
    m_video = {};                                      // the caller may ask for the next one
    RewardedAdResultEvent.Raise(result);
    if (onResult)
        onResult(result);
}

// Interstitials

bool AdsManager::isNoAds()
{
    return SubscriptionManager::advantages().noAds;
}

static bool VIPSkipsAds()
{
    return GlobalParams::instance().ads.admobSkipForVIP && VIPService::currentVIPLevel() > 0;
}

static int64_t SecondsWithoutAdsAfterPurchase()
{
    return int64_t(GlobalParams::instance().ads.noAdsDurationHoursAfterPurchase * TimeTracker::TIME_HOUR);
}

static int64_t SecondsWithoutAds()
{
    return Service<TimeTracker>().GetTimeLeft(TimerNames::NO_ADS, SecondsWithoutAdsAfterPurchase());
}

bool AdsManager::IsAdsAutoShowDisabled()
{
    return !GlobalParams::instance().ads.interstitialEnabled || isNoAds() ||
           SecondsWithoutAds() > 0 || VIPSkipsAds();
}

// The later end counts, since either reason alone holds adverts back: 7200 s left after a purchase
// and 3600 s of VIP give 7200. A permanent VIP level has no end and gives -1, provided that VIP
// players are spared adverts.
int64_t AdsManager::GetTimeToEnableAdsAutoShow()
{
    if (isNoAds() || (VIPSkipsAds() && VIPService::GetLastPermanentLevel() > 0))
        return -1;
    return std::max<int64_t>(SecondsWithoutAds(), VIPSkipsAds() ? VIPService::remainingVIPTime() : 0);
}

void AdsManager::StartNoAdsTimer()
{
    Service<TimeTracker>().SetupTimer(TimerNames::NO_ADS, SecondsWithoutAdsAfterPurchase());
}

// Wins while adverts are held back are not counted, so the sequence later goes on from where it
// stood. A negative stage id lifts the condition that a certain stage be won first.
void AdsManager::ProcessRaceWin()
{
    const auto& ads = GlobalParams::instance().ads;
    const bool isTooEarly = ads.admobStageIdWithAds >= 0 && Statistics::GetNumberOfStageSuccessfulTries(ads.admobStageIdWithAds) < 1;
    if (isTooEarly || IsAdsAutoShowDisabled())
        return;
    AdsManager& self = Service<AdsManager>();
    self.m_fsm.ProcessRaceWin(ads);
    if (self.m_fsm.IsDesiredToShowAd())
        self.PrepareInterstitial();
}

void AdsManager::PrepareInterstitial()
{
    Load(AdKind::Interstitial, [this](bool loaded)
    {
        // Otherwise the map would queue an event for an advert that did not load.
        if (!loaded)
            OnInterstitialEnded();
    });
}

void AdsManager::ProcessFuelStateChange(int current, int max)
{
    // This also forgets an advert that is due, and begins again with the A-th win.
    if (current >= max && GlobalParams::instance().ads.admobResetOnRefuel)
        m_fsm.Reset();
}

void AdsManager::ShowInterstitialWhenReady()
{
    GameNotifyManager::Add<GameEvent_Interstitial>();
}
