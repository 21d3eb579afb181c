// The samples of the league's screens. Players, rewards and races are those of the game's own server.
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "driving/PlayerCar.h"
#include "economy/cars/CarServiceManager.h"
#include "flow/GameUI.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/screens/MpNotifications.h"
#include "multiplayer/screens/MpReply.h"
#include "multiplayer/screens/MpSeasonScreens.h"
#include "multiplayer/screens/UIMultiplayerContext.h"
#include "multiplayer/screens/UIMultiplayerRaceContext.h"
#include "multiplayer/screens/UIPlayerProfileContext.h"
#include "multiplayer/screens/UIRaceResultsMultiplayer.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "raceui/UIRaceLoadingScreen.h"

// A condition for Until. The owner is tested first because it may be null, and a locked interface
// counts as not ready, so a sample does not press buttons too early.
template<class Screen>
static bool IsSampleReadyOn()
{
    return ContextOwner::ofState() && ContextOwner::ofState()->IsActive<Screen>() && !GameUI::IsLocked();
}

// Looks the button up by name below the top screen, so the screen that has it must already be open
// and on top.
static void PressInSample(const ScreenSample& sample, const char* button)
{
    sample.Screens().GetTopContextItem(false)->object().FindInChildren(button)->Get<Button>()->CallHandlers();
}

// Stops at the profile screen, which comes up on a first entry before the lobby can be used. The
// chapters are won before multiplayer is opened.
static Task EnterSampleLobbyFirst(ScreenSample&)
{
    WinSampleChapters(1, 1);
    WorldMapRootState::OpenMultiplayer();
    co_await Until(IsSampleReadyOn<UIPlayerProfileContext>);
}

// Goes on from the profile: types a name, closes the screen and waits until the profile has gone
// and the lobby is ready. Samples that need the lobby start here.
static Task EnterSampleLobby(ScreenSample& sample)
{
    co_await EnterSampleLobbyFirst(sample);
    sample.Screens().Get<UIPlayerProfileContext>()->object().GetInChildren<InputField>()->SetText("Night Owl");
    PressInSample(sample, "close");
    co_await Until([] { return !IsSampleReadyOn<UIPlayerProfileContext>() && IsSampleReadyOn<UIMultiplayerContext>(); });
}

static Task OpenFromSampleLobby(ScreenSample& sample, const char* button)
{
    co_await EnterSampleLobby(sample);
    PressInSample(sample, button);
    // Waits only for the interface to unlock, not for a particular screen, so the same helper
    // serves every button.
    co_await Until([] { return !GameUI::IsLocked(); });
}

SCREEN_SAMPLE_TASK(UIMapContext, LeagueOpen)
{
    co_await EnterSampleLobby(sample);
    // The league has been entered once by now, and the sample is the map as it looks after that.
    WorldMapRootState::OpenWorldMap();
}

// The lobby and what it opens

SCREEN_SAMPLE_TASK(UIMultiplayerContext, Newcomer)
{
    co_await EnterSampleLobby(sample);
}

SCREEN_SAMPLE_TASK(UIMultiplayerContext, WithoutCar)
{
    constexpr int starter = 36, bandit = 3;
    // The second car is bought before the starter is taken away, and both happen before the lobby
    // opens, so it is built with the change in place.
    CarServiceManager::TrySetCarPurchased(bandit, true);
    CarServiceManager::TrySetCarPurchased(starter, false);
    co_await EnterSampleLobby(sample);
}

SCREEN_SAMPLE_TASK(UIMultiplayerContext, HighestLeague)
{
    co_await EnterSampleLobby(sample);
    MultiplayerManager& manager = Service<MultiplayerManager>();
    // Works on a copy, which goes back through UpdateInfo; EnterMP then makes the lobby show it.
    RestMpLobbyResult lobby = *manager.lobbyResult;
    lobby.playerPosition = 1;
    // The rating is held both in the lobby's answer and in its projection, so the two are set
    // together. If the last league began at 2000, both would become 2120, and with five leagues
    // the index below would be 4.
    lobby.projection->playerRating = lobby.playerRating = manager.leaguesMeta().back().minRating + 120;
    lobby.projection->playerSubLeagueIndex = int(manager.leaguesMeta().size()) - 1;
    lobby.projection->nextSubLeagueRewardObtained = true;
    lobby.bestGhostOnThisMap = {.player = lobby.name, .score = 68'400};
    lobby.currentGhost = {.player = "Wilhelmina Redwood", .score = 67'900};
    manager.UpdateInfo(lobby);
    sample.Screens().Get<UIMultiplayerContext>()->EnterMP({});
}

SCREEN_SAMPLE_TASK(UIPlayerProfileContext, FirstEntry)
{
    co_await EnterSampleLobbyFirst(sample);
    sample.hasWayBack = false;                         // only a way on
}

SCREEN_SAMPLE_TASK(UIPlayerProfileContext, Changed)
{
    co_await OpenFromSampleLobby(sample, "editProfile");
    PressInSample(sample, "nextAvatar");
}

SCREEN_SAMPLE_TASK(UIPlayerProfileContext, WrongName)
{
    co_await OpenFromSampleLobby(sample, "editProfile");
    // Insert adds to the name that is already in the field, where SetText would replace it.
    sample.Screens().Get<UIPlayerProfileContext>()->object().GetInChildren<InputField>()->Insert("?");
}

SCREEN_SAMPLE_TASK(UIPlayerProfileContext, ForeignName)
{
    co_await OpenFromSampleLobby(sample, "editProfile");
    sample.Screens().Get<UIPlayerProfileContext>()->object().GetInChildren<InputField>()->Insert(" 王小明");
}

SCREEN_SAMPLE_TASK(UIMultiplayerRatingsContext, Current)
{
    co_await OpenFromSampleLobby(sample, "ratings");
}

SCREEN_SAMPLE_TASK(UIMultiplayerRatingsContext, Top)
{
    co_await OpenFromSampleLobby(sample, "ratings");
    sample.Screens().Get<UIMultiplayerRatingsContext>()->ShowTop();
}

SCREEN_SAMPLE_TASK(UIMultiplayerRatingsContext, Offline)
{
    co_await OpenFromSampleLobby(sample, "ratings");
    // The list is put into its offline look by hand; the connection itself is left alone.
    sample.Screens().Get<UIMultiplayerRatingsContext>()->object().GetInChildren<MpLeaderboardPanel>()->ShowOffline();
}

SCREEN_SAMPLE_TASK(UIMultiplayerRewardsContext, Leagues)
{
    co_await EnterSampleLobby(sample);
    // A reference, so the manager's own projection changes. That is done before the button is
    // pressed, and the screen opens with the new values.
    RestMpLobbyProjection& player = *Service<MultiplayerManager>().projection;
    player.playerSubLeagueIndex = 2;
    player.rewardedSubLeagueIndex = 3;         // he has fallen back
    PressInSample(sample, "rewards");
}

SCREEN_SAMPLE_TASK(UIMultiplayerRewardsContext, Top)
{
    co_await OpenFromSampleLobby(sample, "rewards");
    sample.Screens().Get<UIMultiplayerRewardsContext>()->ShowTop();
}

SCREEN_SAMPLE_TASK(UIMultiplayerChronologyContext, FirstSeason)
{
    co_await OpenFromSampleLobby(sample, "pastSeasons");
}

// A new server has no past, so today's best computer drivers stand in for people.
SCREEN_SAMPLE_TASK(UIMultiplayerChronologyContext, Full)
{
    co_await OpenFromSampleLobby(sample, "pastSeasons");
    const MpReply<RestMpRatingsBaseResult> top;
    Service<MultiplayerManager>().LoadRatingsTop(top.OnSuccess(), top.OnFailed());
    // The answer comes through callbacks, so the result may be read only after this wait.
    co_await top.Arrival();
    std::vector<RestMpPlayerInfo> winners = *top.result()->players;
    // Drops the first word: "Amber Fox" becomes "Fox". A name without a space stays whole, because
    // npos + 1 wraps round to 0.
    for (RestMpPlayerInfo& winner : winners)
        winner.name = winner.name.substr(winner.name.find(' ') + 1);
    std::vector<RestMpSeasonHistory> seasons(4);
    // The ids count down with the list, giving 4, 3, 2, 1, so the latest season comes first.
    for (int id = int(seasons.size()); RestMpSeasonHistory& past : seasons)
    {
        past.seasonId = id--;
        past.topPlayers = winners;
    }
    sample.Screens().Get<UIMultiplayerChronologyContext>()->Link(seasons);
}

// Good news

SCREEN_SAMPLE_TASK(UIMultiplayerLeagueUpContext, Highway)
{
    co_await EnterSampleLobby(sample);
    // StartShow is called directly, without asking IsCanShowNow or going by priority.
    GameEvent_MultiplayerLeagueUp(2, Service<MultiplayerManager>().leaguesMeta()[2].GetDropReward()).StartShow(sample.Screens());
}

SCREEN_SAMPLE_TASK(UIMultiplayerRewardingContext, Third)
{
    co_await EnterSampleLobby(sample);
    MultiplayerManager& manager = Service<MultiplayerManager>();
    RestMpSeasonReward reward{manager.season, RestMpPlayerInfo(), 3, manager.topRewardsMeta()[1].reward};
    reward.season->state = "ENDED";
    reward.playerInfo->name = manager.playerProfile().name;
    reward.playerInfo->playerPosition = 3;
    reward.playerInfo->playerRating = 612;
    GameEvent_MultiplayerSeasonReward(reward).StartShow(sample.Screens());
    // The screen fades in three groups of a second each before its button appears; four seconds
    // let all of that finish.
    sample.settleSeconds = 4;
}

// Races. The first on a track is a qualification.

static Task StartSampleRun(ScreenSample& sample)
{
    // Set before the start is pressed, so the race can reach its end without anybody at the
    // controls. Nothing here resets it, and a second run in the same sample is driven the same
    // way.
    PlayerCar::isDrivenByAI = true;
    PressInSample(sample, "start");
    // Returns as soon as loading begins; callers wait for the later stage that they need.
    co_await Until([] { return States::IsCurrent<LoadRaceState>(); });
}

// Runs the whole first race and returns with its results on the screen.
static Task QualifyInSample(ScreenSample& sample)
{
    co_await EnterSampleLobby(sample);
    co_await StartSampleRun(sample);
    co_await Until(IsSampleReadyOn<UIRaceResultsMultiplayer>);
}

// A battle needs a qualification on the track first, so this drives one race to the end, returns
// to the lobby and starts another. It returns while the second race is loading.
static Task LoadSampleBattle(ScreenSample& sample)
{
    co_await QualifyInSample(sample);
    PressInSample(sample, "leave");
    co_await Until(IsSampleReadyOn<UIMultiplayerContext>);
    co_await StartSampleRun(sample);
}

SCREEN_SAMPLE_TASK(UIMultiplayerRaceContext, Qualification)
{
    co_await EnterSampleLobby(sample);
    co_await StartSampleRun(sample);
    co_await Until(IsSampleReadyOn<UIMultiplayerRaceContext>);
    sample.settleSeconds = 2.4f;
}

SCREEN_SAMPLE_TASK(UIMultiplayerRaceContext, Finish)
{
    co_await EnterSampleLobby(sample);
    co_await StartSampleRun(sample);
    // Waits for the state and not for a screen, since it is the end of the race itself that is
    // wanted, before the results.
    co_await Until([] { return States::IsCurrent<RaceEndState>(); });
    sample.hasWayBack = false;
}

SCREEN_SAMPLE_TASK(UIRaceResultsMultiplayer, Qualified)
{
    co_await QualifyInSample(sample);
}

SCREEN_SAMPLE_TASK(UIRaceLoadingScreen, Battle)
{
    co_await LoadSampleBattle(sample);
    // The loading screen is up when the helper returns and soon gives way to the race, so no time
    // is left for settling.
    sample.settleSeconds = 0;
}

SCREEN_SAMPLE_TASK(UIMultiplayerRaceContext, Battle)
{
    co_await LoadSampleBattle(sample);
    co_await Until(IsSampleReadyOn<UIMultiplayerRaceContext>);
    // Lets the race run on for four seconds after its screen is ready, so that it is well under
    // way.
    co_await Seconds(4);
}

SCREEN_SAMPLE_TASK(UIRaceResultsMultiplayer, Battle)
{
    co_await LoadSampleBattle(sample);
    // This can only be the battle's result: the screen of the qualification was left before the
    // second race started.
    co_await Until(IsSampleReadyOn<UIRaceResultsMultiplayer>);
}
