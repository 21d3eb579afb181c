/*
 * Keeps the player's stars and decides when to ask for them. Load takes the saved rating, then
 * waits for the sign-in and asks the server; only when that has ended are the triggers set, on
 * while there are no stars and off otherwise. A trigger does no more than queue the rating
 * screens. SubmitAppRating takes an answer, stores and sends it, turns the triggers off if it has
 * stars, and leads good ratings on to a review.
 */
#include "services/AppRatingManager.h"
#include "account/Account.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/GameVersion.h"
#include "data/tuning/GlobalParams.h"
#include "economy/EconomyEvents.h"
#include "multiplayer/MultiplayerEvents.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"
#include "race/RaceEvents.h"
#include "services/Constants.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"

bool AppRatingManager::IsNeedToRate()
{
    const AppRatingManager* self = DependencyInjector::Resolve<AppRatingManager>();
    return !self || self->m_ratingData.rating < 1;
}

// Loading

void AppRatingManager::Start()
{
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    Load();
}

void AppRatingManager::Load()
{
    m_loading.Stop();
    m_submission.Stop();
    const AppRatingSaveData& saved = Record<AppRatingSaveData>();
    // Only stars and response are read from the record; the version is that of the running game.
    TakeIfRated({GameVersion::versionAsString(), saved.rating, saved.userResponse.value_or("")});
    m_loading = LoadFromServer();
}

Task AppRatingManager::LoadFromServer()
{
    const auto isSignedIn = [] { return !ProfileSync::svLoginToken().empty() && !ProfileSync::IsStartingUp(); };
    // Waits at most 100 rounds of one second. Without a sign-in by then, the stars known so far
    // decide on the triggers.
    for (int attempts = 100; attempts > 0 && !isSignedIn(); --attempts)
        co_await RealSeconds(1);
    if (!isSignedIn())
    {
        CheckTriggerActivation();
        co_return;
    }
    const auto onAnswer = [this](const RestAppRatingResult& stored)
    {
        TakeIfRated(stored.data());
        CheckTriggerActivation();
    };
    // A failed request has to decide on the triggers too, or they would stay as they were until
    // the next load.
    Protocol::GetProtocol().Ask<RestAppRatingResult>(Requests::RATE_APP_GET_BINARY, {}, onAnswer, [this](auto&) { CheckTriggerActivation(); });
}

// Stars are never taken back: the server may only know of an earlier "not now".
void AppRatingManager::TakeIfRated(const AppRatingData& other)
{
    if (other.rating > 0)
        m_ratingData = other;
}

// The player's answer

void AppRatingManager::SetAppRating(int stars, const std::string& userResponse, bool sendToServer)
{
    m_ratingData = {GameVersion::versionAsString(), stars, userResponse};
    Record<AppRatingSaveData>().Set(stars, userResponse.empty() ? std::nullopt : std::optional(userResponse));
    // Zero stars leaves the triggers as they are, so he can be asked again.
    if (stars > 0)
        SetTriggerActivation(false);
    if (sendToServer)
        Send(m_ratingData.GetBinaryData());
}

void AppRatingManager::Send(const std::string& binaryData, std::function<void()> onEnd) const
{
    // Success and failure both end here, so onEnd does not tell them apart. The fields below come
    // from m_ratingData, which must be set before the call, as SetAppRating does.
    const auto tell = [onEnd](const WebAnswer&) { if (onEnd) onEnd(); };
    Protocol::GetProtocol().Send(Requests::RATE_APP_SET,
                                 {FormField("version", m_ratingData.version), FormField("newRating", m_ratingData.rating),
                                  FormField("userResponse", m_ratingData.userResponse), FormField("binaryData", binaryData)},
                                 tell, tell);
}

void AppRatingManager::SubmitAppRating(int stars, std::function<void()> onFinished)
{
    if (!m_submission.IsRunning())
        m_submission = Submit(stars, std::move(onFinished));
}

Task AppRatingManager::Submit(int stars, std::function<void()> onFinished)
{
    // Stored and sent first, so that the rating does not depend on how the review goes.
    SetAppRating(stars, {}, true);
    if (stars >= MinRatingWhenAppRated)
    {
        // Empty while the answer is awaited, then true or false. With the native popup off it is
        // false from the start, so the loop is skipped and the store page opens.
        const auto wasReviewShown = std::make_shared<std::optional<bool>>();           // the answer may outlive this task
        if (GlobalParams::instance().appRating.showNativePopup)
            PlatformServices::Get().rating->Ask([wasReviewShown](bool shown) { *wasReviewShown = shown; });
        else
            *wasReviewShown = false;
        while (!wasReviewShown->has_value())
            co_await NextFrame();
        if (!wasReviewShown->value())
            Constants::OpenStorePage();
    }
    if (onFinished)
        onFinished();
}

// The triggers

void AppRatingManager::SetTriggerActivation(bool on)
{
    // Without a change there is nothing to do: a repeated activation would restart the watch over
    // the days and could queue the launch question again.
    if (std::exchange(m_triggersActivated, on) == on)
        return;
    m_triggers.clear();
    m_daysTrigger.Stop();
    if (!on)
        return;

    const auto& when = GlobalParams::instance().appRating;
    if (when.daysLeft > 0)
        m_daysTrigger = WatchDays();
    if (when.anyCarOwned)
        m_triggers += GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([](const CarPurchasedChangeEvent& car)
        {
            if (car.isPurchased && car.ownedCarsCount > 2)
                AppRatingScreens::Queue();
        });
    if (when.anyFreeRaceCompleted)
        m_triggers += GlobalEventSystem<FreeRaceEndedEvent>::Subscribe([](const FreeRaceEndedEvent& race)
        {
            if (race.isWin)
                AppRatingScreens::Queue();
        });
    if (when.unlockStageId > 0)
        m_triggers += GlobalEventSystem<StageCompletedEvent>::Subscribe(Bind<&AppRatingManager::OnStageCompleted>(this));
    // Tested once per activation and not on an event: with appEveryLaunch at 5 he is asked on
    // launches 5, 10 and 15.
    if (const int launches = Statistics::saves().launches; when.appEveryLaunch > 0 && launches > 0 && launches % when.appEveryLaunch == 0)
        AppRatingScreens::Queue();
    if (when.multiplayerLeagueUp)
        m_triggers += GlobalEventSystem<MultiplayerLeagueUpEvent>::Subscribe([](auto&) { AppRatingScreens::Queue(); });
}

Task AppRatingManager::WatchDays()
{
    const auto& when = GlobalParams::instance().appRating;
    TimeTracker& timers = Service<TimeTracker>();
    const int64_t wait = when.daysLeft * TimeTracker::TIME_DAY;
    while (true)
    {
        // A timer that is already there runs on, so turning the triggers on again does not begin
        // the wait anew. One that has run out is removed, and the next round sets up its
        // successor: with daysLeft at 3, the questions come a little over three days apart.
        if (!timers.HasTimer(TimerNames::APP_RATING))
            timers.SetupTimer(TimerNames::APP_RATING, wait);
        else if (timers.GetTimeLeft(TimerNames::APP_RATING, wait) < 1)
        {
            timers.RemoveTimer(TimerNames::APP_RATING);
            AppRatingScreens::Queue();
        }
        co_await RealSeconds(when.daysLeftUpdateTimeSeconds);
    }
}

// With anyWinsCount at 3, a win, a loss and two more wins lead to a question at the third win,
// while leaving a race in between starts the count from 0. A win on the unlock stage asks by
// itself and is not counted.
void AppRatingManager::OnStageCompleted(const StageCompletedEvent& race)
{
    const auto& when = GlobalParams::instance().appRating;
    if (race.result == StageResultType::Left)
        m_winsCount = 0;
    if (race.result != StageResultType::Win)
        return;
    if (race.stageId == when.unlockStageId)
        AppRatingScreens::Queue();
    else if (++m_winsCount >= when.anyWinsCount)
    {
        m_winsCount = 0;
        AppRatingScreens::Queue();
    }
}
