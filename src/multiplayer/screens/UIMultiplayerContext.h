#pragma once
// The lobby: the season, the player's league, this hour's track and his car. Battles start here.
#include "flow/ContextOwner.h"
#include "garage/screens/CarWidgets.h"
#include "multiplayer/screens/MpLeaguePanels.h"
#include "multiplayer/screens/MpPlayerRows.h"
#include "multiplayer/screens/MpSeasonPanels.h"
#include "raceui/preview/StageFuelButton.h"

class UIMultiplayerContext : public BaseContext
{
public:
    static void TryEnterMp();                          // the server is asked, and the lobby takes the place of the map
    static void ReEnter();                             // the same without the offer to sign in; closes what lies over the lobby
    static void ExitMp();
    static void SelectCar();                           // also without a lobby, over the map

    void EnterMP(const RestMpEnterResult& enterResult);
    void UpdateState();

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool shouldPauseMainRender() const override { return true; }
    bool TryGoBack() override;

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }

    void UpdateLeagues();
    void UpdateTrack();
    void ShowNearestTime();
    void UpdateCar();
    void ShowProfile(bool firstEntry);
    void RenewIfOver();                                // the next season comes by itself; a track whose time is over leads to the map
    Task RenewWhenFree();
    Task StartRaceRequest();
    Task LoadChronology();

    void OnRaceButton() { StartRaceRequest(); }
    void OnSelectCar() { SelectCar(); }
    void OnProfileButton() { ShowProfile(false); }
    void OnRatingsButton();
    void OnRewardsButton();
    void OnChronologyButton() { LoadChronology(); }
    void OnClearAllLocalGhosts();

    Ref<MpSeasonInfoPanel> m_seasonInfoPanel{this, "season"};
    Ref<MpPlayerInfoTemplate> m_playerInfoPanel{this, "profile"};
    Ref<MpLeagueInfoPanel> m_leagueInfoPanel{this, "league"};
    Ref<MpLeaguesProgressPanel> m_leaguesProgress{this, "leaguesProgress"};
    Ref<Image> m_leagueBackgroundImage{this, "leagueBackground"}, m_trackImage{this, "trackImage"};
    Ref<Text> m_trackCaption{this, "trackCaption"}, m_curTrackNameText{this, "trackName"}, m_curTrackTimerText{this, "trackTimeLeft"};
    Ref<SceneObject> m_trackClock{this, "trackClock"}, m_nearestTime{this, "nearestTime"}, m_nextReward{this, "nextReward"};
    Ref<Text> m_nearestTimeText{this, "nearestTimeText"};
    Ref<DropRewardPanel> m_nextRewardPanel{this, "nextRewardTiles"};
    Ref<CarPreviewButton> m_carPanel{this, "car"};
    Ref<SceneObject> m_carFacts{this, "carFacts"}, m_changeCarButton{this, "changeCar"};
    Ref<Text> m_carMaxClass{this, "carMaxClass"};
    Ref<CanvasGroup> m_startPlace{this, "startPlace"};
    Ref<StageFuelButton> m_stageFuelButton{this, "start"};

    int m_shownSeason = 0;
    bool m_raceStarted = false;                        // the fuel is paid: the end of track or season no longer matters
    Task m_renewal;
    Subscriptions m_subscriptions;
};
