// The league as a player meets it: through the map's card, the lobby and the result.
#include "campaign/Campaign.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "engine/render/Texture.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/GameUI.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "multiplayer/League.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerTime.h"
#include "multiplayer/screens/MpLeaguePanels.h"
#include "multiplayer/screens/MpNotifications.h"
#include "multiplayer/screens/MpPlayerRows.h"
#include "multiplayer/screens/MultiplayerState.h"
#include "persistence/Persistence.h"
#include "persistence/server/Requests.h"
#include "playtester/Widgets.h"
#include "race/modes/MultiplayerRace.h"
#include "raceui/RaceFlow.h"
#include "services/UserProfileSaveData.h"

namespace
{
// Plays the league through its widgets, from the map's card to the lobby, the race, the result and
// the season's end, and checks what the player sees, owns and is told. The visitor starts on the
// map with a sample chapter won; Tap presses a widget with the chosen device, and Meet waits for
// the screen that should follow. Tests shape the rest from outside: they move the clock, edit the
// server's tables, or break chosen requests. A first visit to the lobby brings up the profile
// window, which EnterLobby closes, so tests about that window tap the card themselves.
struct LobbyVisitor : LeaguePlayer
{
    MenuDevice device = MenuDevice::Mouse;

    // The chapter is won while the game already runs, so the restart is what brings up a map that
    // was loaded with this progress.
    explicit LobbyVisitor(DriverOptions options = {.autopilot = true}) : LeaguePlayer(std::move(options))
    {
        WinSampleChapters(1, 1);
        GameNotifyManager::Save();                     // without the new levels
        Restart();
        Run(1);
    }

    static int gold() { return MoneyManager::main().totalHard(); }
    static int fuel() { return Service<FuelService>().currentFuel(); }
    static bool Says(std::string_view widget, std::string_view words) { return Words(widget).find(words) != std::string::npos; }

    static std::string Clock()                         // of the race, as its result writes it: "1:02,3"
    {
        // "Time 1:02.3" becomes "Time1:02.3", then "Time1:02,3", and loses its first four
        // characters. The word must be there, or part of the time would be cut off.
        std::string time = Words("countdownTimer");
        std::erase(time, ' ');
        std::ranges::replace(time, '.', ',');
        return time.substr(std::string_view("Time").size());
    }

    void Tap(std::string_view widget) { Press(widget, device); }
    // Being open is not enough: the UI must be unlocked too. The further half second lets the
    // screen settle before the next press, and a failure names the place where the game stands
    // instead.
    void Meet(const char* screen, float mostSeconds = 60)
    {
        const bool isThere = RunUntil([screen] { return IsOpen(screen) && !GameUI::IsLocked(); }, mostSeconds);
        REQUIRE_MESSAGE(isThere, std::string(screen), " does not come: ", Whereabouts());
        Run(0.5f);
    }

    // Which of the game's own pictures he has, once it has been recognised
    int OwnPicture()
    {
        const auto picture = [] { return MultiplayerAvatars::GetAvatarId(manager().playerProfile().iconUrl); };
        // The id is negative as long as the picture has not been recognised, so reading it at once
        // could give a wrong start for a comparison.
        REQUIRE(RunUntil([&] { return picture() >= 0; }, 60));
        return picture();
    }

    // Adds to the name in the editor, and says what it is then.
    std::string AddToName()
    {
        Tap("nickname");
        if (device == MenuDevice::Gamepad)
        {
            // With a gamepad the name is entered on the keys of the screen, so another text is
            // added than the one typed below.
            Tap("key14");
            Tap("done");
        }
        else
        {
            // The tag is there on purpose: a name has to be shown as it was typed and must not
            // turn into markup.
            Write("<b>x");
            Type("enter");
        }
        // Read back from the field, so callers compare with what the editor made of the input and
        // need not know which device was used.
        return Shown("nickname")->Get<InputField>()->text();
    }

    void EnterLobby()
    {
        // Must be called from the map, where the card is.
        Tap("multiplayer");
        Meet("UIMultiplayerContext");
        // The profile window lies over the lobby, so the lobby counts as open in both cases and
        // only this tells them apart.
        if (!IsOpen("UIPlayerProfileContext"))
            return;
        Tap("close");
        Meet("UIMultiplayerContext");
    }

    // To a little before the end of a clock, which then runs out in the lobby
    void EnterLobbyBefore(int secondsLeft, int margin)
    {
        // Must be called from the lobby. With 1000 seconds left and a margin of 15 the clock leaps
        // 985; the second on the map and the way in use up part of the margin, so it has to be
        // longer than they take.
        Tap("back");
        Later(secondsLeft - margin);
        Run(1);
        EnterLobby();
    }

    // As on a server whose tracks turn by time
    static void LetTrackTurnIn(int seconds)
    {
        OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET hasRaced = hasRaced + 2"); });
        // Both clocks are set together, so the season's is given the value that the season record
        // holds, and only the track's gets a new length.
        const_cast<MultiplayerTime*>(manager().time())->Set(manager().season->timeLeftSeconds, seconds);
    }
};
}

TEST_CASE("a newcomer chooses a name, qualifies, races four ghosts, climbs a league, and is paid once when the season ends")
{
    // Each device gets a fresh game and makes the whole journey, so no round can lean on progress
    // from the one before.
    for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Gamepad, MenuDevice::Mouse})
    {
        INFO("device ", int(device));
        LobbyVisitor game;
        game.device = device;
        CHECK(game.Says("multiplayer", "Season 1"));

        game.Tap("multiplayer");
        game.Meet("UIPlayerProfileContext");
        // Escape must not get a newcomer past the window in which he chooses his name.
        game.Type("escape");
        REQUIRE(game.IsOpen("UIPlayerProfileContext"));
        const int goldAtFirst = game.gold();
        // Taken before the next picture is chosen, since that choice counts on from this one.
        const int firstPicture = game.OwnPicture();
        // The two are initialised from left to right, so the old name is copied before the editor
        // adds to it.
        const std::string nameAtFirst = game.manager().playerProfile().name, name = game.AddToName();
        CHECK(name != nameAtFirst);
        game.Tap("nextAvatar");
        game.Tap("close");
        game.Meet("UIMultiplayerContext");
        CHECK(!game.IsOpen("UIPlayerProfileContext"));
        CHECK(game.manager().playerProfile().name == name);
        // There are 15 pictures, 0 to 14, and after the last comes the first: (14 + 1) % 15 = 0.
        CHECK(game.OwnPicture() == (firstPicture + 1) % 15);
        // The first choice of name and picture is free; later ones cost gold.
        CHECK(game.gold() == goldAtFirst);

        int coins = game.coins();
        const int fuel = game.fuel();
        game.Tap("start");
        game.Meet("UIMultiplayerRaceContext");
        CHECK(game.fuel() == fuel - 1);
        // The first race is driven alone, so there are no rivals' bars here and no league progress
        // in its result.
        CHECK(game.Shown("qualification"));
        CHECK(!game.Shown("racerBar"));
        game.DriveToFinish();
        // Read at the finish, while the race screen still stands, and compared with the row that
        // the result shows later.
        const std::string clock = game.Clock();
        game.Meet("UIRaceResultsMultiplayer", 300);
        CHECK(game.Says("racers/raceTime", clock));
        CHECK(!game.Shown("leaguesProgress"));
        CHECK(game.coins() == coins + 1500);

        // One point short of the 100 at which the next league begins, so that a small gain is
        // enough to climb.
        game.OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = 99 WHERE account > 0"); });
        game.Tap("leave");
        game.Meet("UIMultiplayerContext");
        game.Tap("start");
        REQUIRE(game.RunUntil<LoadRaceState>(20));
        CHECK(game.Shown("playersPanel/racer4"));
        game.Meet("UIMultiplayerRaceContext");
        // Four ghosts and the player himself, hence five names on the bars below.
        CHECK(MultiplayerRace::instance()->GetGhostPlaybacks().size() == 4);
        CHECK(FindWidgets("racerBars/playerName").size() == 5);
        game.Meet("UIRaceResultsMultiplayer", 300);
        // Required, because the window about the new league can only come if the race has won at
        // least a point.
        REQUIRE(game.rating() >= 100);
        // A rating of 112, say, would have to be shown with (+13).
        CHECK(game.Says("racers", fmt::format("(+{})", game.rating() - 99)));

        // Taken after the result screen, so the check below would notice if the league window paid
        // a second time.
        coins = game.coins();
        game.Tap("leave");
        game.Meet("UIMultiplayerLeagueUpContext");
        CHECK(game.Says("UIMultiplayerLeagueUpContext", "Country roads"));
        game.Tap("ok");
        game.Run(3);
        CHECK(!game.IsOpen("UIMultiplayerLeagueUpContext"));
        CHECK(game.coins() == coins);                  // the race's end has paid it

        game.Meet("UIModalWindowContext");             // faster cars are allowed now
        game.Tap("ok");
        game.Meet("UIRaceCarSelectionPanelContext");
        // He picks the car that he already drives, which is enough to close the panel.
        game.Tap(fmt::format("car{}", game.manager().playerProfile().carId()));
        game.Run(3);
        CHECK(!game.IsOpen("UIRaceCarSelectionPanelContext"));

        // The league that he has reached must survive a new start of the game.
        game.Restart();
        game.EnterLobby();
        CHECK(game.Says("league", "Country roads"));
        game.EnterLobbyBefore(game.manager().season->timeLeftSeconds, 15);
        // Taken while the season still runs, so that the reward falls between this and the next
        // count.
        coins = game.coins();
        game.Meet("UIMultiplayerRewardingContext");
        // The button is held back at first. Escape may then hurry the window but not close it,
        // since ok is pressed right after.
        CHECK(!game.Shown("ok"));
        game.Run(3);
        game.Type("escape");
        game.Tap("ok");
        CHECK(game.Says("season", "Season 2"));
        CHECK(game.coins() > coins);

        game.Tap("pastSeasons");
        game.Meet("UIMultiplayerChronologyContext");
        CHECK(game.Says("past0", "Season 1"));
        CHECK(FindWidgets("past0/playerName").size() == 3);
        game.Tap("toLobby");

        // The reward is in this sum already. Neither a restart nor another visit may bring the
        // window back or add to the coins.
        coins = game.coins();
        game.Restart();
        game.EnterLobby();
        game.Run(5);
        CHECK(!game.IsOpen("UIMultiplayerRewardingContext"));
        CHECK(game.coins() == coins);
        CHECK(game.errors == 0);
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "drawings of a car that he has are sold once the lobby has shown the prize that they came with")
{
    constexpr int vanta = 4;
    EnterLobby();
    Tap("back");
    // The drawings are of the car with the same number, 4, which he is given two lines further on.
    Service<Inventory>().Add(InventoryUtils::Create("car_drawing_4", 4));
    GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(-1, CampaignsIds::MULTIPLAYER);      // as after a race
    CarServiceManager::TrySetCarPurchased(vanta, true);
    // Nothing is tapped here: the event that was queued above opens the lobby.
    Meet("UIMultiplayerContext");
    // The message about the sale must wait until he is back on the map, and not cover the prize.
    CHECK(!IsOpen("UIModalWindowContext"));
    Tap("back");
    Meet("UIModalWindowContext");
    CHECK(Service<Inventory>().GetCount("car_drawing_4") == 0);
}

TEST_CASE_FIXTURE(LobbyVisitor, "the map's card tells of a new season by itself")
{
    Later(manager().season->timeLeftSeconds - 5);
    manager().GetState({}, {}, true);                  // an answer that is kept for two minutes
    Run(1);
    CHECK(Says("multiplayer", "Season 1"));
    // Five seconds were left, and 21 have passed by the end of this. The kept answer is then still
    // in use, so the card cannot have learnt of the new season from its running out.
    Run(20);
    CHECK(Says("multiplayer", "Season 2"));
}

TEST_CASE_FIXTURE(LobbyVisitor, "a season's claim is in the profile before the server hears of it")
{
    EnterLobby();
    // Marks the season as raced without a race, so that there is something to claim when it ends.
    OnServer([](Sql& sql) { sql.Run("UPDATE mpStandings SET hasRaced = 1 WHERE account > 0"); });
    Tap("back");
    Later(manager().season->timeLeftSeconds + 60);
    Run(1);
    Tap("multiplayer");
    // Stops as soon as the request is seen, since the order is the point: the claim must already
    // be saved at that moment. If the game ended here, the next start would still know of it.
    REQUIRE(RunUntil([this] { return network.Count(Requests::MP_REWARD_CLAIMED.path) == 1; }, 60));
    CHECK(ProfileStore().GetText("SaveData.MultiplayerSaveData").find(R"("claimedSeason":"1")") != std::string::npos);
}

TEST_CASE_FIXTURE(LeaguePlayer, "whoever has done the lessons may enter the league")
{
    // This fixture wins no sample chapter and does not restart, unlike the others here, so the
    // card must work with less progress.
    Press("multiplayer");
    CHECK(RunUntil([] { return IsOpen("UIMultiplayerContext"); }, 30));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(LobbyVisitor, "the league remembers its car, and a race in it chooses that car for the next races too")
{
    const int storyCar = 37, leagueCar = 36;
    CarServiceManager::TrySetCarPurchased(storyCar, true);
    EnterLobby();
    manager().playerProfile().SetCar(leagueCar);
    // Set after the league's car, so the two choices differ and a mix-up would show.
    CarSelection::SetRaceSelectedCarId(storyCar);
    // Both ways out of the panel are tried, going back and picking a car. Neither may touch the
    // car chosen for the other races.
    for (const char* way : {"back", "car36"})
    {
        Tap("changeCar");
        Meet("UIRaceCarSelectionPanelContext");
        Tap(way);
        Run(0.5f);
        CHECK(CarSelection::GetRaceSelectedCarId() == storyCar);
    }
    CHECK(manager().playerProfile().carId() == leagueCar);

    Tap("start");
    REQUIRE(RunUntil<RacePlayState>(30));
    CHECK(RaceGameCtx::SafeGetPlayerCar()->meta->id() == leagueCar);
    Meet("UIRaceResultsMultiplayer", 300);
    Tap("leave");
    Meet("UIMultiplayerContext");
    CHECK(manager().playerProfile().carId() == leagueCar);
    Tap("back");
    REQUIRE(RunUntil<WorldMapState>(5));
    // Only now, after a race driven with it, has the league's car become the choice outside the
    // league as well.
    CHECK(CarSelection::GetRaceSelectedCarId() == leagueCar);
}

TEST_CASE_FIXTURE(LobbyVisitor, "a car that the league takes by itself replaces none that he has chosen")
{
    const int storyCar = 37, leagueCar = 36;
    CarServiceManager::TrySetCarPurchased(storyCar, true);
    // Chosen before the lobby is entered, and no car is picked in the league itself, so the league
    // has to find car 36 alone.
    CarSelection::SetRaceSelectedCarId(storyCar);
    EnterLobby();
    Tap("start");
    REQUIRE(RunUntil<RacePlayState>(30));
    CHECK(RaceGameCtx::SafeGetPlayerCar()->meta->id() == leagueCar);
    // He leaves the race instead of finishing it, and still finds his own choice on the map.
    LeaveRace();
    REQUIRE(RunUntil<WorldMapState>(60));
    CHECK(CarSelection::GetRaceSelectedCarId() == storyCar);
}

TEST_CASE_FIXTURE(LobbyVisitor, "who has no car for his league hears it before the start, and gets one there")
{
    const int bandit = 3, kestrel = 37;
    CarServiceManager::TrySetCarPurchased(bandit, true);
    // Without car 36 he is left with one that this league does not take. The coins are for buying
    // another.
    CarServiceManager::TrySetCarPurchased(36, false);
    MoneyManager::main().SetSoft(100'000);
    EnterLobby();
    CHECK(Says("carPanel", "No car for this league"));
    CHECK_FALSE(TryPress("start").empty());
    // The refused start leads him to the button that can help.
    CHECK(Focus::Get() == Shown("changeCar"));
    const int fuelBefore = fuel();

    Tap("changeCar");
    Meet("UIRaceCarSelectionPanelContext");
    Tap("car37");
    // Car 37 is not his yet, so choosing it takes a second press, unlike a car that he owns.
    Tap("ok");
    Meet("UIMultiplayerContext");
    CHECK(Says("carPanel", "Kestrel"));
    CHECK(manager().playerProfile().carId() == kestrel);
    Tap("start");
    CHECK(RunUntil<RacePlayState>(30));
    // One unit for the start that worked; buying the car and coming back cost none.
    CHECK(fuel() == fuelBefore - 1);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(LobbyVisitor, "where to find an item: the league comes in place of what lies over the map")
{
    // Two screens are stacked over the map, first the inventory and then the guide to the drawing,
    // and both have to make way.
    ItemScreens::ShowInventory(*ContextOwner::current());
    ItemNavigation::ShowDrawing(*ContextOwner::current(), 4);
    Run(0.5f);
    int source = 0;
    // Tries source0 to source8, and fails instead of searching for ever when none of them names
    // the league.
    while (!Says(fmt::format("source{}", source), "Highway"))
        REQUIRE(++source < 9);
    Tap(fmt::format("source{}", source));
    Meet("UIPlayerProfileContext");
    Tap("close");
    Meet("UIMultiplayerContext");
    CHECK(!IsOpen("UINavigatorContext"));
    // One escape must be enough to reach the map, so nothing may be left waiting underneath.
    Type("escape");
    Run(1);
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(LobbyVisitor, "without a server the card counts the tries, and opens the lobby when one gets through")
{
    network.Break(Trouble::Gone);
    Restart();
    REQUIRE(RunUntil<WorldMapState>(60));
    Tap("multiplayer");
    CHECK(Says("UIModalWindowContext", "of 5"));
    // Closing the message gives up the first attempt, so the tap below begins a new one.
    Tap("ok");
    Run(2);
    CHECK(!IsOpen("UIModalWindowContext"));

    Tap("multiplayer");
    // doctest runs the whole case again for each SUBCASE, with a new visitor, so the two endings
    // do not disturb each other.
    SUBCASE("it comes")
    {
        network.Mend();
        CHECK(RunUntil([] { return IsOpen("UIMultiplayerContext"); }, 30));
    }
    SUBCASE("it never does")
    {
        // Long enough for the tries to be used up, after which the message changes from counting
        // to advice.
        CHECK(RunUntil([] { return Says("UIModalWindowContext", "Check your connection"); }, 300));
        Tap("ok");
        Run(2);
        CHECK(!IsOpen("UIModalWindowContext"));
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "when the lobby cannot be entered, he is back on the map and is told")
{
    // Only the request to enter is broken, so the card itself still works and the failure comes on
    // the way in.
    network.Break(Trouble::Busy, std::string(Requests::MP_ENTER.path));
    Tap("multiplayer");
    Meet("UIModalWindowContext");
    CHECK(States::IsCurrent<WorldMapState>());
    Tap("ok");
    network.Mend();
    EnterLobby();
    Type("escape");
    CHECK(States::IsCurrent<WorldMapState>());
}

TEST_CASE_FIXTURE(LobbyVisitor, "a profile that belongs to the social network is offered its sign-in twice")
{
    // The sign-in is recorded anew in each round, so it is the number of offers that ends them,
    // and declining leads on to the lobby.
    for (const bool isOffered : {true, true, false})
    {
        Record<UserProfileSaveData>().SetFBLoggedData("17", "token");
        Tap("multiplayer");
        Run(1);
        REQUIRE(Says("UIModalWindowContext", "Sign in") == isOffered);
        if (isOffered)
            Tap("cancel");
        Meet("UIMultiplayerContext");
        // Goes straight to the map, whatever window lies over the lobby.
        WorldMapRootState::OpenWorldMap();
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "a change of the profile costs gold only when the server has taken it")
{
    constexpr int cost = 55;
    EnterLobby();
    // One more than the price, so that a single payment leaves exactly 1 and a second could not
    // pass unnoticed.
    MoneyManager::main().SetHard(cost + 1);
    OwnPicture();
    Tap("editProfile");
    const std::string before = manager().playerProfile().name;
    Tap("nextAvatar");
    CHECK((Shown("apply") && !Shown("close")));
    // Back to the picture he had, so there is nothing to apply. The window compares with the state
    // at its opening and does not merely remember that something was touched.
    Tap("previousAvatar");
    CHECK((!Shown("apply") && Shown("close")));
    const std::string name = AddToName();

    SUBCASE("a name against the rule cannot be sent")
    {
        Tap("nickname");
        Write("=");
        // With a wrong name he can neither send nor close, and is told why.
        CHECK((!Shown("apply") && !Shown("close") && Shown("nicknameWrong")));
    }
    SUBCASE("too little gold")
    {
        // With 54 of the 55 needed the shop opens, and the request count shows that the server was
        // not asked.
        MoneyManager::main().SetHard(cost - 1);
        const int sent = network.Count(Requests::MP_CHANGE_PROFILE.path);
        Tap("apply");
        Meet("UIShopScreenContext");
        CHECK(network.Count(Requests::MP_CHANGE_PROFILE.path) == sent);
    }
    SUBCASE("refused, then taken")
    {
        network.Break(Trouble::Busy, std::string(Requests::MP_CHANGE_PROFILE.path));
        Tap("apply");
        Meet("UIModalWindowContext");
        // A refusal must leave both gold and name untouched.
        CHECK(gold() == cost + 1);
        CHECK(manager().playerProfile().name == before);
        network.Mend();
        Tap("ok");
        // What he typed is still in the window after the refusal, so he applies it without
        // entering it again. Then 56 - 55 = 1 is left.
        Tap("apply");
        Meet("UIMultiplayerContext");
        CHECK(gold() == 1);
        // The name may contain a tag, so the widget must show it as plain text.
        const Text& shown = *Shown("profile/playerName")->Get<Text>();
        CHECK((shown.text() == name && !shown.richText));
    }
    SUBCASE("the gold goes while the server thinks")
    {
        network.Break(Trouble::Slow, std::string(Requests::MP_CHANGE_PROFILE.path));
        Tap("apply");
        // The price was there when he applied but is gone when the answer comes. The change has
        // been made on the server by then, so the window has to close all the same.
        MoneyManager::main().SetHard(0);
        Meet("UIMultiplayerContext");
        CHECK(!IsOpen("UIPlayerProfileContext"));
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "whose first name the server does not take can go home, and is asked again the next time")
{
    Tap("multiplayer");
    Meet("UIPlayerProfileContext");
    network.Break(Trouble::Refused, std::string(Requests::MP_CHANGE_PROFILE.path));
    Tap("close");
    Meet("UIModalWindowContext");
    Tap("ok");
    Run(1);
    // After a refusal escape closes the window, which it does not do for a newcomer whose name was
    // not refused. Otherwise he could not get out.
    Type("escape");
    Run(1);
    REQUIRE(!IsOpen("UIPlayerProfileContext"));
    Type("escape");
    Run(1);
    CHECK(States::IsCurrent<WorldMapState>());
    network.Mend();
    // The name was never accepted, so the question returns on the next visit.
    Tap("multiplayer");
    Meet("UIPlayerProfileContext");
}

TEST_CASE_FIXTURE(LobbyVisitor, "a picture that he has chosen stays when his former one arrives late")
{
    network.Break(Trouble::Slow, "/content");
    Tap("multiplayer");
    Meet("UIPlayerProfileContext");
    // The case means nothing unless his former picture is still on its way at this point.
    REQUIRE(!manager().playerProfile().avatarSprite());
    Tap("nextAvatar");
    // Lets the late picture arrive between his choice and the closing, the moment at which it
    // could overwrite the choice.
    REQUIRE(RunUntil([] { return manager().playerProfile().avatarSprite() != nullptr; }, 60));
    Tap("close");
    Meet("UIMultiplayerContext");
    // With no known picture to count from, the first step forward gives number 0.
    CHECK(OwnPicture() == 0);
}

TEST_CASE_FIXTURE(LobbyVisitor, "a new name leaves the picture that the server has, though it could not be fetched")
{
    EnterLobby();
    // A plain picture of his own rather than one of the game's, so it could not be restored from
    // the game's set.
    Rename("", EncodePng({32, 32, std::vector<Color32>(32 * 32)}));
    const std::string picture = manager().playerProfile().iconUrl;
    network.Break(Trouble::Gone, picture);
    // The restart makes the game ask for the picture again, and that now fails.
    Restart();
    EnterLobby();
    Run(5);
    MoneyManager::main().SetHard(1000);
    Tap("editProfile");
    const std::string name = AddToName();
    Tap("apply");
    Meet("UIMultiplayerContext");
    CHECK(manager().playerProfile().name == name);
    // The same address shows that the change of name sent no replacement for the picture that he
    // could not see.
    CHECK(manager().playerProfile().iconUrl == picture);
}

TEST_CASE_FIXTURE(LobbyVisitor, "a start that fails gives the fuel back, and the season's end is still noticed")
{
    EnterLobby();
    EnterLobbyBefore(manager().season->timeLeftSeconds, 90);
    // Read after the clock has leapt, so that only the failed start lies between the two counts.
    const int before = fuel();
    network.Break(Trouble::Busy, std::string(Requests::MP_BATTLE_START.path));
    Tap("start");
    Meet("UIModalWindowContext");
    CHECK(fuel() == before);
    Tap("ok");
    // 90 seconds were left at most, so the season ends within these 100, and the lobby must go on
    // watching the clock after the failure.
    CHECK(RunUntil([] { return Says("season", "Season 2"); }, 100));
    CHECK(States::IsCurrent<MultiplayerState>());
}

TEST_CASE_FIXTURE(LobbyVisitor, "a season that ends while he is in the shop is over when he comes back")
{
    EnterLobby();
    EnterLobbyBefore(manager().season->timeLeftSeconds, 20);
    Tap("gold");
    Meet("UIShopScreenContext");
    // Three times the margin, so the season ends while the shop covers the lobby.
    Run(60);                                           // the next one has begun, and the clocks go by it
    Tap("back");
    CHECK(RunUntil([] { return Says("season", "Season 2"); }, 10));
    // 600,000 seconds are a little under seven days, which only the clock of a season just begun
    // can show.
    CHECK(manager().time()->seasonTimeLeft() > 600'000);
}

TEST_CASE_FIXTURE(LobbyVisitor, "the computer sleeps while he is in the lobby")
{
    EnterLobby();
    SUBCASE("until the track has turned")
    {
        LetTrackTurnIn(240);
        // The clock leaps 60 seconds past the turn without any frames in between, so the lobby has
        // to notice a time that is already over.
        Later(300);
        CHECK(RunUntil<WorldMapState>(5));
    }
    SUBCASE("until the season is over")
    {
        Later(manager().season->timeLeftSeconds + 60);
        // A season's end keeps him in the lobby with the new season, whereas a turned track sends
        // him to the map.
        CHECK(RunUntil([] { return Says("season", "Season 2"); }, 5));
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "a season's reward is paid once, though the server's answer is lost")
{
    EnterLobby();
    WorldMapRootState::OpenWorldMap();
    // An entry in the season is needed for a reward. Being his first run, this is the
    // qualification.
    Battle(losingTime);
    Later(manager().season->timeLeftSeconds + 1);
    const int before = coins();
    // The server does its part, but the game does not hear of it, so both sides disagree on
    // whether the claim was made.
    network.Break(Trouble::AnswerLost, std::string(Requests::MP_REWARD_CLAIMED.path));
    EnterLobby();
    SUBCASE("all tries") { Run(60); }
    SUBCASE("and the game ends") { Restart(); }
    network.Mend();
    // Nothing is paid before the server has confirmed, whether the tries ran out or the game was
    // restarted in the middle.
    CHECK(coins() == before);
    // The first visit settles the claim and pays 1500. The second must leave the sum as it is,
    // with or without a window.
    for (int visit = 0; visit < 2; ++visit)
    {
        WorldMapRootState::OpenWorldMap();
        Run(1);
        EnterLobby();
        Run(2);
        if (IsOpen("UIMultiplayerRewardingContext"))
            Tap("ok");
        CHECK(coins() == before + 1500);
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "when the track's time is over, the lobby closes, but not for who has paid for a race")
{
    EnterLobby();
    LetTrackTurnIn(12);
    // Empty on purpose: he stays in the lobby and the common ending below is checked.
    SUBCASE("at once") {}
    SUBCASE("he looks at the rewards") { Tap("rewards"); }
    SUBCASE("he is in the shop")
    {
        Tap("gold");
        Meet("UIShopScreenContext");
        // Longer than the 12 seconds of the track, so the shop must outlast the end and the lobby
        // closes only after he returns to it.
        Run(15);
        REQUIRE(IsOpen("UIShopScreenContext"));
        Tap("back");
    }
    SUBCASE("he starts in the last second")
    {
        // The start is pressed with a second or less to go, so the time runs out while the race is
        // being prepared.
        REQUIRE(RunUntil([] { return manager().time()->trackTimeLeft() <= 1; }, 15));
        Tap("start");
        CHECK(RunUntil<RacePlayState>(30));
        // He is in the race, so the ending below, which expects the map, does not apply.
        return;
    }
    CHECK(RunUntil([] { return IsOpen("UIMapContext") && States::IsCurrent<WorldMapState>(); }, 20));
    // The closing is no dead end: he can enter again at once and race.
    EnterLobby();
    Tap("start");
    CHECK(RunUntil<RacePlayState>(30));
}

TEST_CASE_FIXTURE(LobbyVisitor, "he can also go back while a new season is on its way")
{
    EnterLobby();
    EnterLobbyBefore(manager().season->timeLeftSeconds, 5);
    network.Break(Trouble::Slow, std::string(Requests::MP_ENTER.path));
    REQUIRE(RunUntil([] { return manager().time()->isSeasonOver(); }, 15));
    // Gives the lobby time to ask for the new season, whose answer is then slow to come.
    Run(1.2f);
    Type("escape");
    // The short limit shows that escape works during the wait and not only after the answer.
    CHECK(RunUntil([] { return IsOpen("UIMapContext"); }, 2));
}

TEST_CASE_FIXTURE(LobbyVisitor, "a result that cannot be fetched may be asked for again, and a race that he leaves pays nothing")
{
    EnterLobby();
    Tap("start");
    Meet("UIMultiplayerRaceContext");
    // Taken once the race is on, so that neither way of leaving it may add a coin.
    const int before = coins();
    network.Break(Trouble::Gone, std::string(Requests::MP_BATTLE_CANCEL.path));
    Type("escape");
    Tap("exit");
    Meet("UIModalWindowContext");
    // Escape does not dismiss this message. He has to decide between asking again and quitting.
    Type("escape");
    REQUIRE(IsOpen("UIModalWindowContext"));
    SUBCASE("again")
    {
        network.Mend();
        Tap("ok");
        Meet("UIRaceResultsMultiplayer");
        // A race that he left has a result too, with a remark in place of the reward.
        CHECK((Says("remark", "did not reach") && !Shown("reward")));
        Run(1.5f);
        Type("escape");                                // leads on, as after any race
        Meet("UIMultiplayerContext");
    }
    SUBCASE("quit")
    {
        Tap("cancel");
        CHECK(RunUntil<WorldMapState>(5));
    }
    CHECK(coins() == before);
}

TEST_CASE_FIXTURE(LobbyVisitor, "whose time runs out is told so, on the road and with the result")
{
    EnterLobby();
    Tap("start");
    Meet("UIMultiplayerRaceContext");
    // Cuts the time to two seconds, so the car cannot reach the finish before the limit.
    MultiplayerRace::instance()->SetTimeLimit(2, true);
    CHECK(RunUntil([] { return Shown("finishPlace") && Says("finishPlace", "Time is up"); }, 10));
    Meet("UIRaceResultsMultiplayer");
    CHECK(Says("remark", "Time is up"));
}

TEST_CASE_FIXTURE(LobbyVisitor, "the ratings open on the player's own row, and can be asked for again")
{
    // One finished run gives him a row of his own in the ratings.
    Battle(losingTime);
    EnterLobby();
    network.Break(Trouble::Busy, std::string(Requests::MP_RATINGS_CURRENT.path));
    Tap("ratings");
    Meet("UIModalWindowContext");
    Tap("ok");
    network.Mend();
    // The failed page offers a button to load it again, so he need not leave the screen.
    Tap("statusButton");
    Meet("UIMultiplayerRatingsContext");
    REQUIRE(Shown("leaderboard/playerSelect"));
    // The row must be in view at once, not merely be present somewhere in the list.
    CHECK(!IsScrolledAway(*Shown("leaderboard/playerSelect")));

    Type("e");
    Meet("UIMultiplayerRatingsContext");
    // The top list is asked for when its page is opened, and once only.
    CHECK(network.Count(Requests::MP_RATINGS_TOP.path) == 1);
    CHECK(Shown("leaderboard/player15"));
}

TEST_CASE_FIXTURE(LobbyVisitor, "the bar shows what a race has won or lost on the way to the next league")
{
    // The league spans 1000 to 1500, so 1150 points are 0.3 of the way. The fill ends at the lower
    // of old and new rating, and the bar behind it at the higher. After a gain of 50 he came from
    // 1100, hence 0.2 and 0.3; after a loss of 50 he came from 1200, hence 0.3 and 0.4. From 970,
    // below this league, the fill starts at 0.
    const struct { const char* name; int points, change, next; float progress, fill, behind; } cases[] = {
        {"in the lobby",          1150,   0, 1500, 0.3f,  0.3f, 0},
        {"a gain",                1150,  50, 1500, 0.3f,  0.2f, 0.3f},
        {"a loss",                1150, -50, 1500, 0.3f,  0.3f, 0.4f},
        {"up from the one below", 1010,  40, 1500, 0.02f, 0,    0.02f},
        {"the highest league",    1150,  50, 0,    -1,    1,    0},
    };
    EnterLobby();
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        const MpSubLeague current = RestMpSubLeagueConfig{"0", 1000};
        // A zero stands for no higher league. The bar is then full and the change is not drawn.
        const MpSubLeague next = c.next > 0 ? MpSubLeague({"1", c.next}) : std::nullopt;
        Shown("leaguesProgress")->Get<MpLeaguesProgressPanel>()->Link({.playerRating = c.points, .progressBar = c.progress}, current,
                                                                      next, c.change);
        Run(1);
        const Image& behind = *Shown("ratingBar/barChange")->Get<Image>();
        CHECK(Shown("ratingBar/barFill")->Get<Image>()->fillAmount() == doctest::Approx(c.fill));
        // A hidden image keeps some fill amount, so it counts as 0 here.
        CHECK((behind.isActiveAndEnabled() ? behind.fillAmount() : 0) == doctest::Approx(c.behind));
    }
}

TEST_CASE_FIXTURE(LobbyVisitor, "fewer places to the top are good news")
{
    EnterLobby();
    MpPlayerPositionProgress& moved = *Shown("positionProgress")->Get<MpPlayerPositionProgress>();
    // The number is the change of place, so -3 means three places nearer to the top. It is shown
    // without its sign, and the colour tells the direction.
    moved.Set(-3);
    CHECK((Words("placesMoved") == "3" && Shown("placesMoved")->Get<Text>()->color() == StyleColor("gain")));
    moved.Set(2);
    CHECK((Words("placesMoved") == "2" && Shown("placesMoved")->Get<Text>()->color() == StyleColor("loss")));
    moved.Set(0);
    // No move shows nothing, rather than a 0.
    CHECK(!Shown("placesMoved"));
}

TEST_CASE_FIXTURE(LobbyVisitor, "good news that still waits is saved whole, and is dropped without a complaint at the next start")
{
    const auto news = std::make_shared<GameEvent_MultiplayerLeagueUp>(2, DropReward::Create(8000, 3, 0, {{"container_10", 1}}));
    const GameEventSaveData saved = *news->GetSaveData();
    // The league's number and the reward are stored in separate fields, and the reward must keep
    // its items too.
    CHECK((saved.intData1 == 2 && saved.stringData1->find("container_10") != std::string::npos));

    Tap("garage");
    Run(2);
    // Added while he is in the garage, where such news is held back, so it is still unread when
    // the game restarts.
    GameNotifyManager::AddGameEvent(news);
    Run(3);
    CHECK(!IsOpen("UIMultiplayerLeagueUpContext"));
    Restart();
    Run(3);
    // The saved news must neither open its window after the start nor be counted as an error.
    CHECK(!IsOpen("UIMultiplayerLeagueUpContext"));
    CHECK(errors == 0);
}
