/*
 * Runs the multiplayer lobby: the way in, what it shows, the start of a battle and the way out.
 * TryEnterMp may offer a sign-in first, and both answers lead through ReEnter to the EnterLobby
 * coroutine, which opens the screen and gives the server's result to EnterMP. The drawing methods
 * then read the manager's data, which they share with the subscriptions made in OnActivate. Two
 * fields steer the renewal at the end of a season or track: m_raceStarted holds it back, and
 * m_shownSeason tells whether the season has changed since the lobby was filled.
 */
#include "multiplayer/screens/UIMultiplayerContext.h"
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "economy/RewardManager.h"
#include "engine/input/Input.h"
#include "flow/GameUI.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "multiplayer/MultiplayerEvents.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/MultiplayerTime.h"
#include "multiplayer/screens/MpNotifications.h"
#include "multiplayer/screens/MpReply.h"
#include "multiplayer/screens/MpSeasonScreens.h"
#include "multiplayer/screens/MultiplayerState.h"
#include "multiplayer/screens/UIPlayerProfileContext.h"
#include "persistence/Persistence.h"
#include "race/ghosts/GhostData.h"
#include "race/RacePreparation.h"
#include "raceui/RaceTexts.h"
#include "raceui/preview/UIRaceCarSelectionPanelContext.h"

HANDLERS(UIMultiplayerContext, HANDLER(OnSelectCar), HANDLER(OnProfileButton), HANDLER(OnRatingsButton), HANDLER(OnRewardsButton),
         HANDLER(OnChronologyButton), HANDLER(OnClearAllLocalGhosts));

static void GoBackToMap()
{
    WorldMapRootState::TryOpenWorldMap([]              // its card has the focus there, so that Enter leads back
    {
        // The map is looked up when the callback runs, and the focus is left alone if it is not
        // there.
        if (UIMapContext* map = ContextOwner::current()->Get<UIMapContext>())
            Focus::Set(map->object().FindInChildren("multiplayer"));
    });
}

// Coming

// A new season brings him here unasked, so he can go back while the server is still thinking.
static Task EnterLobby(MultiplayerState&)
{
    ContextOwner::current()->Hide<UIModalWindowContext>();
    const InterfaceLock lock = GameUI::LockWithUI();
    const MpReply<RestMpEnterResult> reply;
    Service<MultiplayerManager>().Enter(reply.OnSuccess(), reply.OnFailed());
    bool goesBack = false;
    // The press is stored inside the condition, because it may be gone when the coroutine resumes.
    // It is tested first, so going back wins over an answer that comes in the same frame.
    co_await Until([&] { return (goesBack = Input::BackPressed()) || reply.hasArrived(); });

    if (goesBack)
        co_return GoBackToMap();
    // The error is copied into the callback, as the reply ends with this coroutine.
    if (!reply.result())
        co_return WorldMapRootState::OpenWorldMap([error = reply.error()] { GameErrors::ShowWindow(nullptr, error, "Enter"); });
    ContextOwner& screens = *ContextOwner::current();
    // A lobby that is already open is brought forward again, so a new season does not stack a
    // second one on it. Otherwise it takes the place of the map.
    UIMultiplayerContext& lobby = screens.IsActive<UIMultiplayerContext>() ? screens.PushOrActivatFromStack<UIMultiplayerContext>()
                                                                           : screens.SubstitutePush<UIMapContext, UIMultiplayerContext>();
    lobby.EnterMP(*reply.result());
}

static void EnterAfterOfferToSignIn()
{
    // Signing in, failing and declining all pass here, so each counts towards the limit on offers.
    MultiplayerSaveData::Get().IncreaseFBLoginAttempts();
    UIMultiplayerContext::ReEnter();
}

static Task SignInAndEnterLobby(MultiplayerState&)
{
    ContextOwner::current()->Hide<UIModalWindowContext>();
    const InterfaceLock lock = GameUI::LockWithUI();
    // The flag is shared with the login's callbacks, which may outlive this coroutine. Success and
    // failure set it alike, since the lobby is entered either way.
    const auto hasEnded = std::make_shared<bool>(false);
    const auto end = [hasEnded](const auto&) { *hasEnded = true; };
    Service<SocialManager>().LoginToFacebookPlatform(end, end);
    while (!*hasEnded)
        co_await NextFrame();
    EnterAfterOfferToSignIn();
}

void UIMultiplayerContext::TryEnterMp()
{
    // With a limit of 2, the offer is made at counts 0 and 1 and no longer at 2.
    const bool offersSignIn = Service<SyncManager>().IsFBLogged() &&
                              Service<SocialManager>().currentSocialNetwork != SocialNetworkType::Facebook &&
                              MultiplayerSaveData::Get().facebookLoginAttempts < MultiplayerManager::multiplayerParams().fbLoginAttempts;
    if (!offersSignIn)
        return ReEnter();
    UIModalWindowContext::Show("#facebook_use_title", "#facebook_use_message", "#ui_social_signed_in", "#ui_cancel",
                               [] { SignInAndEnterLobby(*States::State<MultiplayerState>()); }, EnterAfterOfferToSignIn)
        ->SetCancelableByButtonOnly(true);
}

void UIMultiplayerContext::ReEnter()
{
    // Sign-in and dialogs take time, and he may have left the multiplayer state by then. In that
    // case nothing is entered.
    if (States::IsCurrent<MultiplayerState>())
        EnterLobby(*States::State<MultiplayerState>());
}

// The server agrees to a season's reward once. So it is paid also when the lobby has closed by then, and when the answer was lost
// or the game has ended meanwhile: the next lobby then tells of a reward that was obtained, though none was paid here.
static void SettleSeasonReward(const RestMpSeasonReward& reward)
{
    const int season = reward.season.value_or(RestMpSeason()).seasonId;
    // The reward is captured by value, because this runs after the caller's reference may have
    // ended.
    const auto payOnce = [reward, season]
    {
        // The saved season number is the mark of a debt. For season 7 it is set to 7 before the
        // server is asked and to -1 just before paying, so a second call finds no match and pays
        // nothing.
        if (MultiplayerSaveData::Get().claimedSeason != season || !reward.seasonReward)
            return;
        MultiplayerSaveData::Get().SetClaimedSeason(-1);
        RewardManager::AddReward(DropReward::Create(&*reward.seasonReward, true));
        GameNotifyManager::Add<GameEvent_MultiplayerSeasonReward>(reward);
        GameNotifyManager::ForceUpdateEvents();
    };
    // Nothing is left to claim from the server here, so payment depends on a mark that an earlier
    // entry left behind.
    if (!reward.HasReward())
        return payOnce();
    // The mark is written before the request goes out. If the game ended in between, the save
    // would still know that this season is owed.
    MultiplayerSaveData::Get().SetClaimedSeason(season);
    Service<SaveDataProxy>().AfterWriting([payOnce](bool)
    {
        // A failure needs no handler: the mark stays, and the next entry settles the matter.
        Service<MultiplayerManager>().ConfirmRewardClaimed(RestMpRewardReason::SEASON_END, [payOnce](const auto&) { payOnce(); }, {});
    });
}

static int CurrentSeason()
{
    return Service<MultiplayerManager>().season.value_or(RestMpSeason()).seasonId;
}

void UIMultiplayerContext::EnterMP(const RestMpEnterResult& enterResult)
{
    // A new entry ends the hold that a started race puts on the renewal.
    m_raceStarted = false;
    // Kept for RenewWhenFree, which compares it with the manager's season later.
    m_shownSeason = CurrentSeason();
    if (enterResult.prevPlayedReward)
        SettleSeasonReward(*enterResult.prevPlayedReward);
    UpdateState();
    UpdateTrack();
    if (MultiplayerSaveData::Get().firstEntry)
        ShowProfile(true);
}

static void AnnounceLeagueUp(const RestMpSubLeagueConfig& config, const DropReward& reward)
{
    MultiplayerManager& manager = Service<MultiplayerManager>();
    // The league is announced ahead of the new car class, whose event is given SelectCar as its
    // action.
    GameNotifyManager::Add<GameEvent_MultiplayerLeagueUp>(config.subLeagueIndex(), reward);
    GameNotifyManager::Add<GameEvent_MultiplayerCarClass>(UIMultiplayerContext::SelectCar);
    GameNotifyManager::ForceUpdateEvents();
    // Without this mark, OnActivate would find the same reward unseen and announce it again.
    manager.MarkLastObtainedRewardAsViewed(MpRewardType::LeagueUp);
}

void UIMultiplayerContext::OnActivate()
{
    m_subscriptions += m_stageFuelButton->FuelSpentEvent.Subscribe([this]
    {
        // Set as soon as the fuel is spent, before any answer, so that a season ending just then
        // does not take the lobby away from a paid race.
        m_raceStarted = true;
        MultiplayerManager& manager = Service<MultiplayerManager>();
        if (const auto* track = BaseModel::GetById<StageMetaVask>(manager.lobbyResult->trackId()))
            PrepareRace(*this, *track, manager.playerProfile().carId());
    });
    // Both events lead to the same check, which finds out by itself which of the two is over.
    for (Signal<>* timeIsUp : {&MultiplayerTime::SeasonTimeIsUpEvent, &MultiplayerTime::TrackTimeIsUpEvent})
        m_subscriptions += timeIsUp->Subscribe([this] { RenewIfOver(); });
    RenewIfOver();                                     // it may have ended while he was in the shop
    m_subscriptions += MultiplayerTime::TrackTimeLeftEvent.Subscribe([this](float seconds)
    {
        UIUtils::SetTextAsFormatTimeWithLetters(*m_curTrackTimerText, seconds);
    });
    m_subscriptions += GlobalEventSystem<MultiplayerLeagueUpEvent>::Subscribe([](const MultiplayerLeagueUpEvent& event)
    {
        AnnounceLeagueUp(*event.config, *event.reward);
    });

    const MultiplayerManager& manager = Service<MultiplayerManager>();
    // A rise that happened while nobody was subscribed here is caught up on now, provided it is
    // not yet marked as viewed.
    const std::optional<DropReward> unseen = manager.GetLastObtainedReward(MpRewardType::LeagueUp);
    if (const RestMpSubLeagueConfig* config = manager.GetCurrentSubLeagueConfig(); config && unseen)
        AnnounceLeagueUp(*config, *unseen);
}

// What it shows

void UIMultiplayerContext::UpdateState()
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    m_seasonInfoPanel->Link(manager.season);
    // The cost falls back to 1 as long as no league is known.
    m_stageFuelButton->Set(manager.leagueConfig ? manager.leagueConfig->startBattleCost.fuel : 1, [this] { OnRaceButton(); }, *owner);
    UpdateLeagues();
    UpdateCar();
}

void UIMultiplayerContext::UpdateLeagues()
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    const RestMpLobbyProjection projection = manager.projection.value_or(RestMpLobbyProjection());
    m_leagueInfoPanel->Link(manager.leagueConfig, projection);
    m_leagueBackgroundImage->sprite = MultiplayerUtils::GetLeagueBackground(projection.playerSubLeagueIndex);
    // A league without a background switches the image off, so that no empty picture is drawn.
    m_leagueBackgroundImage->SetEnabled(m_leagueBackgroundImage->sprite != nullptr);
    m_leaguesProgress->Link(projection, manager.leagueConfig, manager.leagueNextConfig);

    const DropReward reward = projection.GetNextSubLeagueReward();
    // Hidden when the next reward has been obtained already or there is nothing in it.
    m_nextReward->SetActive(!projection.nextSubLeagueRewardObtained && !reward.IsEmpty());
    m_nextRewardPanel->Link(reward);
}

void UIMultiplayerContext::UpdateTrack()
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    if (const MultiplayerTime* time = manager.time())
    {
        UIUtils::SetTextAsFormatTimeWithLetters(*m_curTrackTimerText, time->trackTimeLeft());
        // With 3600 seconds left of the track and 7200 of the season the clock is shown. With
        // equal times it is hidden, as the season's own clock then says the same.
        m_trackClock->SetActive(time->trackTimeLeft() < time->seasonTimeLeft());       // else it waits for him
    }
    const auto& best = manager.lobbyResult->bestGhostOnThisMap;
    // Scores are divided by 1000 for display, and the cast comes first to keep the fraction: 83456
    // becomes 83.456.
    m_trackCaption->SetText(!best ? LocDB::Get("#mp_track") : fmt::format("{}  ·  {}", LocDB::Get("#mp_best_time"),
                                                                          MultiplayerUtils::FormatRunTime(float(best->score) / 1000)));
    ShowNearestTime();
    const int trackId = manager.lobbyResult->trackId();
    const std::string key = fmt::format("#ui_mp_track_name_{}", trackId);
    // A track without a name text shows neither a name nor a new cover.
    m_curTrackNameText->object().SetActive(LocDB::HasKey(key));
    if (!LocDB::HasKey(key))
        return;
    m_curTrackNameText->SetText(LocDB::Get(key));
    m_trackImage->sprite = ResourcesUtils::GetMPTrackCover(trackId);
}

// Whose time there has beaten his, or else whose he has beaten.
void UIMultiplayerContext::ShowNearestTime()
{
    const RestMpLobbyResult& lobby = *Service<MultiplayerManager>().lobbyResult;
    const auto &best = lobby.bestGhostOnThisMap, &other = lobby.currentGhost;
    // A comparison needs both his own best time and another driver's.
    const bool isThere = best && other;
    m_nearestTime->SetActive(isThere);
    if (!isThere)
        return;
    // Built just for its GetShortName, since the ghost carries nothing but the full name here.
    RestMpPlayerInfo driver;
    driver.name = other->player;
    // The lower score is the faster one: 80000 against his 83456 reads as ahead, while an equal
    // score reads as behind.
    m_nearestTimeText->SetText(FormatText(LocDB::Get(other->score < best->score ? "#mp_time_ahead" : "#mp_time_behind"),
                                          driver.GetShortName(), MultiplayerUtils::FormatRunTime(float(other->score) / 1000)));
}

void UIMultiplayerContext::UpdateCar()
{
    const MpUserProfile& profile = Service<MultiplayerManager>().playerProfile();
    const bool mayRace = profile.MayRace();
    m_playerInfoPanel->Link(profile, false);
    // -1 stands for no car. The start is then dimmed and locked as well, so no race can be begun
    // from it.
    m_carPanel->Link(mayRace ? profile.carId() : -1);
    m_carFacts->SetActive(mayRace);
    m_startPlace->interactable = mayRace;
    m_startPlace->alpha = mayRace ? 1 : 0.5f;
    if (!mayRace)
        Focus::Set(m_changeCarButton.get());           // there he can buy one
    m_carMaxClass->SetText(MaxCarClassText(profile.maxCarClass));
}

// A battle

Task UIMultiplayerContext::StartRaceRequest()
{
    MultiplayerManager& manager = Service<MultiplayerManager>();
    const InterfaceLock lock = GameUI::Lock();         // the button's own ring is the waiting sign
    const MpReply<RestMpStartBattleResult> reply;
    manager.StartRace(reply.OnSuccess(), reply.OnFailed());
    co_await reply.Arrival();

    // A null race can mean a refused request or a good reply whose track could not be made into a
    // race. Both are undone in the same way below.
    const std::shared_ptr<StageMetaWrapper> race = reply.result() ? MultiplayerMetaWrapper::Create() : nullptr;
    if (!race)
    {
        // The renewal is let go again and the fuel handed back, which undoes what spending it had
        // set going.
        m_raceStarted = false;
        m_stageFuelButton->ReturnSpendedFuel();
        co_return GameErrors::ShowWindow(owner, reply.result() ? ServerError{"The track is unknown"} : reply.error(), "Start Race");
    }
    // The ghosts are awaited before the race is selected, and the lock is still held meanwhile.
    // The started flag stays set until the next EnterMP.
    co_await manager.LoadGhosts();
    race->Select();
}

void UIMultiplayerContext::SelectCar()
{
    MultiplayerManager& manager = Service<MultiplayerManager>();
    // This method also serves as a notification's action, so it has no lobby object to rely on and
    // finds its screens through the current owner.
    const std::shared_ptr<StageMetaWrapper> race = MultiplayerMetaWrapper::Create();
    if (!race || !manager.seasonConfig)
        return;
    const MpUserProfile& profile = manager.playerProfile();
    ContextOwner& screens = *ContextOwner::current();
    UIRaceCarSelectionPanelContext& choice = screens.Push<UIRaceCarSelectionPanelContext>();
    // Offers cars by the highest class he may drive, with the season's disabled ones handed over
    // as well.
    choice.Link(race, CarUtils::GetAllCarsSortedForPreview(CarClass(profile.maxCarClass), manager.seasonConfig->disabledCarsList),
                CampaignsIds::MULTIPLAYER, profile.carId());
    choice.OverrideSelectCarAction([&screens](const PlayerCarMetaVask* car)
    {
        if (!car)
            return;
        // The choice is stored before the lobby is redrawn, because UpdateCar reads it back from
        // the profile. The lobby is looked up again, as it need not be active by then.
        Service<MultiplayerManager>().playerProfile().SetCar(car->id());
        screens.Hide<UIRaceCarSelectionPanelContext>();
        if (screens.IsActive<UIMultiplayerContext>())
            screens.Get<UIMultiplayerContext>()->UpdateCar();
    });
}

// Its other buttons

void UIMultiplayerContext::ShowProfile(bool firstEntry)
{
    // The name costs nothing on the first entry. Later the price from the global parameters
    // applies.
    const int cost = firstEntry ? 0 : GlobalParams::instance().general.profileNameChangeCost;
    owner->Push<UIPlayerProfileContext>().Link(Service<MultiplayerManager>().playerProfile(), cost, ReEnter, firstEntry);
}

void UIMultiplayerContext::OnRatingsButton()
{
    owner->Push<UIMultiplayerRatingsContext>().ShowCurrent();
}

void UIMultiplayerContext::OnRewardsButton()
{
    owner->Push<UIMultiplayerRewardsContext>().ShowLeagues();
}

Task UIMultiplayerContext::LoadChronology()
{
    const InterfaceLock lock = GameUI::LockWithUI();
    const MpReply<RestMpSeasonsChronologyResult> reply;
    Service<MultiplayerManager>().LoadSeasonsChronology(reply.OnSuccess(), reply.OnFailed());
    co_await reply.Arrival();
    // The screen is pushed after the answer has come, so it never stands open and empty, and a
    // failure leaves him in the lobby.
    if (reply.result())
        owner->Push<UIMultiplayerChronologyContext>().Link(*reply.result()->seasons);
    else
        ShowMpFailure(reply.error());
}

void UIMultiplayerContext::OnClearAllLocalGhosts()
{
    GhostData::MPClearAllLocalGhosts();
}

// Going

void UIMultiplayerContext::RenewIfOver()
{
    // Stopping the former wait leaves one renewal at most, so he is not sent to two places.
    m_renewal.Stop();                                  // season and track often end together
    m_renewal = RenewWhenFree();
}

// A race that is paid for, an answer on its way and a dialog come first.
Task UIMultiplayerContext::RenewWhenFree()
{
    co_await Until([this] { return !m_raceStarted && !GameUI::IsLocked() && !owner->IsActive<UIModalWindowContext>(); });
    // Read after the wait, since much may have changed during it. If neither season nor track is
    // over, nothing happens, which is the usual case on activation.
    const MultiplayerTime* time = Service<MultiplayerManager>().time();
    // The season is tested before the track, because its end calls for a new entry and the track's
    // end just for the map. A changed number counts too: the manager may already hold the next
    // season, whose time is not over.
    if (time && (time->isSeasonOver() || CurrentSeason() != m_shownSeason))
    {
        // The lock covers the second of waiting, in which he could otherwise begin something new.
        const InterfaceLock lock = GameUI::LockWithUI();
        co_await Seconds(1);
        ReEnter();
    }
    else if (time && time->isTrackOver())
        GoBackToMap();
}

void UIMultiplayerContext::ExitMp()
{
    ContextOwner* screens = ContextOwner::ofState();
    if (!screens)
        return;
    // What may stand above the lobby is removed first, dialogs included, and the lobby itself is
    // hidden last.
    for (const ScreenType screen : {screenOf<UIMultiplayerChronologyContext>, screenOf<UIMultiplayerRatingsContext>,
                                    screenOf<UIMultiplayerRewardsContext>, screenOf<UIMultiplayerRewardingContext>,
                                    screenOf<UIMultiplayerLeagueUpContext>, screenOf<UIPlayerProfileContext>,
                                    screenOf<UIModalWindowContext>})
        screens->UnsafeRemove(screen);
    screens->Hide<UIMultiplayerContext>();
}

bool UIMultiplayerContext::TryGoBack()
{
    // False tells the caller that this press of Back was not dealt with here.
    if (!States::IsCurrent<MultiplayerState>())
        return false;
    GoBackToMap();
    return true;
}
