#pragma once
// Videos that the player asks for, for a reward, and full-screen adverts (interstitials) that come after some wins.
//
//     AdsManager::ShowRewardedVideoAd([](CustomShowAdResult result) { ... }, true);
#include "data/tuning/ServicesTuning.h"
#include "engine/Object.h"
#include <functional>
#include <optional>

enum class AdKind : uint8_t;

enum class CustomAdsResult : int { OK, NotReady, Loading };            // how a request for a video found the network
enum class CustomShowAdResult : int { Shown, Failed, Skipped };        // how it ended
enum class AdShowingCondition : int { AthWin, BthWin, EveryCthWin };

// After which wins an interstitial is due. It begins anew with each run of the game.
class ConditionalAdsFSM
{
public:
    void ProcessRaceWin(const ServicesTuning::AdsParams& ads);
    void ProcessAdShown() { m_showAd = false; }
    void Reset() { *this = {}; }
    bool IsDesiredToShowAd() const { return m_showAd; }

private:
    AdShowingCondition m_adCondition = AdShowingCondition::AthWin;
    int m_winsCounter = 0;
    bool m_showAd = false;
};

class AdsManager : public Component
{
public:
    using Callback = std::function<void(CustomShowAdResult)>;

    Signal<CustomAdsResult> ShowRewardedAdEvent;
    Signal<CustomShowAdResult> RewardedAdResultEvent;
    Signal<> RewardedVideoLoadedEvent;

    // `onResult` is called exactly once, with the interface free again; while another video is under way at once, as Failed.
    // `lockUI` is for the time in which the video loads.
    static void ShowRewardedVideoAd(Callback onResult, bool lockUI);
    static void TryCacheRewardedVideo();
    static bool IsRewardedVideoAdReady();
    static bool IsRewardedVideoUnderWay();
    static bool IsRewardVideoAvailable();              // and the shop has coins to give for it

    // A win only loads an interstitial. It is shown when the player is back on the map, after his rewards.
    static void ProcessRaceWin();
    void PrepareInterstitial();
    void ShowInterstitialWhenReady();
    void OnInterstitialEnded() { m_fsm.ProcessAdShown(); }             // it is on screen, or will not come
    void ProcessFuelStateChange(int current, int max);
    static bool IsAdsAutoShowDisabled();
    static bool isNoAds();                             // by subscription
    static int64_t GetTimeToEnableAdsAutoShow();       // seconds; -1: never

    // Spare: spare/Services.cpp
    static int64_t GetAfterPurchaseNoAdsTimeLeft();    // seconds; -1: nothing was bought yet

private:
    void Awake() override;
    static void StartNoAdsTimer();
    void Load(AdKind kind, std::function<void(bool)> done);
    Task PlayRewardedVideo(Callback onResult, bool lockUI);

    ConditionalAdsFSM m_fsm;
    Task m_video;                                      // from the request to its result
    std::optional<CustomShowAdResult> m_videoResult;
    bool m_loadingVideoAd = false;
    Subscriptions m_subscriptions;
};
