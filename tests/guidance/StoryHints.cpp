// When the story's people speak, and what follows.
#include "flow/Game.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "driving/RacerCar.h"
#include "raceui/RaceStates.h"
#include "guidance/Guidance.h"
#include "guidance/story/EndingState.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "persistence/Persistence.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/results/UIRaceResultsDetailed.h"
#include "services/Statistics.h"
#include "support/Folder.h"

namespace
{
using HintAction = GameStoryHintActionType;
using HintCondition = GameStoryHintOpenConditionType;
using HintPlace = GameStoryHintAppearPlace;
using HintButton = GameStoryHintHighlightType;

// The lessons are marked as shown in the saved data first and the game is restarted after that, so
// that it comes up as for a player who has them behind him.
struct Listener : Game                                 // past the lessons, on the map
{
    // A copy of the table of hints from before the test. Tests overwrite the table in place, and
    // the destructor puts this copy back so that the next one finds the real rows.
    std::vector<GameStoryHintMeta> ownRows = rows();

    explicit Listener(std::filesystem::path data = {}) : Game({.data = std::move(data), .autopilot = true, .guided = true})
    {
        TutorialHelper::GetSaveData().SetAllTutorialsShown();
        Restart();
    }

    ~Listener() { rows() = ownRows; }

    // Gives the table itself and not a copy, without its const, so an assignment changes what the
    // game reads. Pointers to single rows do not outlast such an assignment.
    static std::vector<GameStoryHintMeta>& rows() { return const_cast<std::vector<GameStoryHintMeta>&>(BaseModel::QueryAll<GameStoryHintMeta>()); }

    // Tells which hint waits and removes it, so that the next call speaks of what came since. The
    // name is copied before the queue is cleared, because the hint goes with its event. A dash
    // stands for no hint. Events of other kinds stay in the queue.
    static std::string TakeQueuedName()
    {
        const auto* hint = GameNotifyManager::Find<GameEvent_GameStoryHint>();
        const std::string name = hint ? hint->hintMeta().name : "-";
        GameNotifyManager::ClearAllEvents(typeid(GameEvent_GameStoryHint));
        return name;
    }

    // Does what the guide asks until there is nothing to follow and the manager is idle, for 20
    // seconds at most; false means that it did not come to an end. The short run at the start
    // gives a hint that was queued just now time to begin, or the quiet before it would pass for
    // the end.
    bool HearOut(MenuDevice device = MenuDevice::Keys)
    {
        Run(0.1f);
        return RunUntil([&] { return !FollowGuide(device) && !GameNotifyManager::IsBusy(); }, 20);
    }
};

struct Guest : Listener                                // who is greeted in the story's second chapter, and given 2000 coins
{
    static constexpr int gift = 2000;

    using Listener::Listener;

    // More than a question: each call presses what can be pressed and so moves the greeting on. A
    // hint that is still in the queue counts as well, since the manager can be idle between two of
    // them.
    bool IsStillGreeted()
    {
        TryPress("ok");                                // takes what he is given
        return FollowGuide() || GameNotifyManager::IsBusy() || GameNotifyManager::ContansEvent<GameEvent_GameStoryHint>();
    }

    // Returns just as well when there is nothing to hear, so tests can call it a second time to
    // show that nothing more is paid.
    void HearGreeting()
    {
        Press("story");
        Run(1);
        REQUIRE(RunUntil([this] { return !IsStillGreeted(); }, 30));
    }
};

// The count is text, as in the table, which lets a test pass something that is not a number.
// Without a stage of its own the row is a general one.
GameStoryHintMeta AfterLosses(const char* name, const char* count, const char* stage = "", bool once = false)
{
    return {.name = name, .onceBetweenRaces = once, .openCondition = {HintCondition::FailsSequence, count, stage}};
}
}

TEST_CASE("which hint a row of losses brings")
{
    // One loss would be enough for it, so with a chance of 0 it is the chance alone that keeps it
    // silent.
    GameStoryHintMeta never = AfterLosses("N", "1");
    never.openCondition.chance = 0;
    // The expected text has one character for each race lost: the name of the hint that was
    // queued, or a dash. Order 1 is stage 500001, which the rows call "5000_1". For 1, 1, 1, 1 and
    // a count of 3, the third loss brings A and the fourth is the first of a new row, hence
    // "--A-". For 1, 1, 2, 1, 1 the other stage breaks the row and just two follow, so nothing is
    // heard.
    const struct { const char* name; std::vector<GameStoryHintMeta> rows; std::vector<int> orders; const char* heard; } cases[] = {
        {"the third in a row, and the count starts again", {AfterLosses("A", "3", "5000_1")},                      {1, 1, 1, 1},    "--A-"},
        {"another stage in between",                       {AfterLosses("A", "3", "5000_1")},                      {1, 1, 2, 1, 1}, "-----"},
        {"the stage's own before the general one",         {AfterLosses("G", "1"), AfterLosses("A", "1", "5000_1")}, {1, 2},        "AG"},
        {"a general one uses up its chance in the first pass", {AfterLosses("G", "1", "", true)},                  {1},             "-"},
        {"no chance",                                      {never},                                                {1, 1},          "--"},
        {"no number",                                      {AfterLosses("A", "many")},                             {1},             "-"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // A new game for each case, so that losses from the case before are not counted on. Its
        // destructor also restores the table between the cases.
        Listener game;
        game.rows() = c.rows;
        std::string heard;
        for (const int order : c.orders)
        {
            GameStoryManager::ProcessCampaignRaceFinished(*StageUtils::GetStageMeta(500000 + order), false);
            // Emptied after each race, or a waiting hint could stand in the way of the next.
            heard += game.TakeQueuedName();
        }
        CHECK(heard == c.heard);
    }
}

TEST_CASE_FIXTURE(Listener, "a weak car is remarked on from the gap that the row names, unless a scene waits")
{
    StageMetaVask stage = *StageUtils::GetStageMeta(500003);
    // The stage is a copy, so its rating can be set without touching the game's own. It asks for 5
    // more than car 36 has: a row that names a gap of 5 is heard, one that names 6 is not.
    stage.requiredRating = Economy::GetOveralCarRating(36) + 5;
    const StageMetaWrapper race(stage);
    for (const auto& [gap, heard] : {std::pair{"5", "weak"}, {"6", "-"}})
    {
        rows() = {{.name = "weak", .onceBetweenRaces = false, .openCondition = {HintCondition::LowCarsRating, gap}}};
        GameStoryManager::ProcessRaceCarSelection(race, {CarSelection::GetCarMeta(36)});
        CHECK(TakeQueuedName() == heard);
    }
    // Back to the gap at which the remark was heard a moment ago, so that its silence now is due
    // to the waiting scene.
    rows().front().openCondition.conditionValue1 = "5";
    GameStoryManager::AddGameEvent({.name = "scene", .targetPlace = HintPlace::None, .openCondition = {.place = HintPlace::Story}});
    GameStoryManager::ProcessRaceCarSelection(race, {CarSelection::GetCarMeta(36)});
    CHECK(TakeQueuedName() == "scene");
}

TEST_CASE_FIXTURE(Listener, "whose best car is too weak hears it when he chooses one, but not after a race in whose pause he looked at them")
{
    WinSampleStages(14);                               // in the car that he began with
    // May be heard again between two races, so the silence at the end of this test comes from
    // where the player looks at his cars and not from the remark having been used up.
    rows() = {{.name = "weak", .onceBetweenRaces = false, .targetPlace = HintPlace::InPlace,
               .openCondition = {HintCondition::LowCarsRating, "10"},
               .dialog = {{.characterId = 5, .messageLocKey = "#story_weak_car_1"}}}};
    ChooseStage();
    Press("ok");                                       // the first time a window says so too
    Press("changeCar");
    Run(1);
    CHECK(Words("speaker") == "Gus");
    HearOut();
    // Steps back out of the screens that were opened on the way to the cars, before the race is
    // started.
    for (int screen = 0; screen < 3; ++screen)
        Type("escape");

    StartStage();
    REQUIRE(RunUntil<RacePlayState>(30));
    Run(1);
    // Opens the pause, from where the restart leads to the same button for changing the car as
    // before.
    Type("escape");
    Press("restart");
    Press("changeCar");
    Run(1);
    CHECK(!GameNotifyManager::ContansEvent<GameEvent_GameStoryHint>());
}

TEST_CASE_FIXTURE(Listener, "a hint takes the place of the one that waits, and one for the story that of the way back to it")
{
    // The way back to the story is an event of its own kind. The first hint leaves it alone, while
    // the second is for the story and drives out both it and the hint that waited.
    GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(500001, 5000);
    GameStoryManager::AddStoryHintByTag("BuyCar");
    CHECK(GameNotifyManager::ContansEvent<GameEvent_ShowRaceChainWindow>());
    GameStoryManager::AddStoryHintByTag("FirstRace");
    CHECK_FALSE(GameNotifyManager::ContansEvent<GameEvent_ShowRaceChainWindow>());
    CHECK(TakeQueuedName() == "FirstRace");

    // The exception: a hint with something to follow keeps its place, and the later one is
    // dropped.
    GameStoryManager::AddStoryHintByTag("TestCar");    // it leads on to the coins for his first parts
    GameStoryManager::AddStoryHintByTag("BuyCar");
    CHECK(TakeQueuedName() == "TestCar");
}

TEST_CASE_FIXTURE(Listener, "a remark on new parts comes when the money does, and lets the scene that waits come first")
{
    rows() = {{.name = "remark", .onceBetweenRaces = false, .targetPlace = HintPlace::None,
               .openCondition = {.conditionType = HintCondition::NewUpgradeAvailable, .place = HintPlace::RaceStart}}};
    Service<UpgradeService>().FastInstallUpgradeForCar(36, availableUpgradeNames[0], 1);   // first parts are not remarked on
    // The remark depends on a change, so the game first has to see for three seconds that nothing
    // can be afforded. Only then does the million make the parts new.
    MoneyManager::main().SetSoft(0);
    Run(3);
    GameStoryManager::AddGameEvent({.name = "scene", .targetPlace = HintPlace::None, .openCondition = {.place = HintPlace::Story}});
    MoneyManager::main().SetSoft(1'000'000);
    Run(3);
    // The remark has had its moment while the scene was waiting. It must not be lost by that, but
    // come once the queue is free.
    CHECK(TakeQueuedName() == "scene");
    Run(3);
    CHECK(TakeQueuedName() == "remark");
}

TEST_CASE_FIXTURE(Listener, "a scene that pays or comes only once is still there after a restart")
{
    // The restart follows at once, before the hint has had a frame to speak in. The first tag is
    // the counterexample, after which nobody speaks; the other two have to come back from the
    // saved data.
    for (const auto& [tag, speaker] : {std::pair{"BuyCar", ""}, {"Parts", "Gus"}, {"Finn", "Gus"}})
    {
        GameStoryManager::AddStoryHintByTag(tag);
        Restart();
        Run(0.5f);
        CHECK(Words("speaker") == speaker);
    }
}

TEST_CASE_FIXTURE(Listener, "who quits during a greeting that pays nothing hears it at the next start, and then no more")
{
    // In the first round the player quits in the middle, so the second has to bring the same
    // speaker again. That time he listens to the end, and after the loop the button brings nobody.
    for (const bool isHeard : {false, true})
    {
        Press("story");
        Run(0.5f);
        CHECK(Words("speaker") == "Nora");
        if (isHeard)
            HearOut();
        Restart();
    }
    Press("story");
    Run(0.5f);
    CHECK(!Shown("speaker"));
}

TEST_CASE("a chapter's greeting pays once, in whichever frame the game is killed")
{
    // One folder is the live game's profile, the other collects copies of it, one for each moment
    // at which the game might be killed. The first half plays the greeting and takes the copies;
    // the second starts a game from each of them and counts the coins.
    TemporaryFolder played, disks;
    int coins = 0, kills = 0;
    {
        Guest game(played.path);
        WinSampleChapters(1);
        // Read after the sample chapters, so that what they paid is not mistaken for the gift.
        coins = Economy::totalSoft();
        game.Press("story");
        // Waits until pending writes are done before it copies, so that a copy shows a finished
        // state and not a file half written. The copies are numbered from 0, which is how the
        // second half finds them.
        const auto mayKill = [&]                       // all that is saved by now is on the disk, as if its time had come
        {
            ProfileStore().FlushAndWait();
            std::filesystem::copy(played.path, disks / std::to_string(kills++), std::filesystem::copy_options::recursive);
        };
        // Asks for a save before every single frame. What changed in one frame is thereby on its
        // way to the disk in the next, instead of waiting for the usual time.
        const auto steps = [&](int count)
        {
            for (int frame = 0; frame < count; ++frame)
            {
                Service<SaveDataProxy>().WriteSoon();
                game.Step();
            }
        };
        steps(1);
        for (const char* moment : {"speech", "UIRewardContext"})
        {
            mayKill();
            // Looks for the moment first and acts only if it has not come; the comma makes the
            // answer false after each act. That way the run stops in the first frame in which the
            // speech or the reward is up, without having pressed it away.
            REQUIRE(game.RunUntil([&] { return Game::Shown(moment) || (game.FollowGuide(), false); }, 30));
            steps(1);
        }
        game.Run(4);                                   // the gift is unpacked
        // Eight copies, one a frame, after the two from above, so ten in all. The button is
        // pressed as long as the coins have not arrived; after that the frames just pass, which
        // gives copies from before and from after the payment.
        for (int frame = 0; frame < 8; ++frame)
        {
            mayKill();
            if (Economy::totalSoft() == coins)
                game.Press("ok");
            steps(1);
        }
        // If the gift had not arrived by now, the copies would all be from before the payment and
        // the second half would prove little.
        REQUIRE(Economy::totalSoft() == coins + Guest::gift);
    }
    for (int kill = 0; kill < kills; ++kill)
    {
        INFO(kill);
        // Wherever the copy was taken, the greeting has to end with exactly one gift: paid now if
        // it was still owed, left as it is if it had been paid. The restart and the second
        // greeting then show that this is remembered.
        Guest game(disks / std::to_string(kill));
        game.HearGreeting();
        CHECK(Economy::totalSoft() == coins + Guest::gift);
        game.Restart();
        game.HearGreeting();
        CHECK(Economy::totalSoft() == coins + Guest::gift);
        CHECK(game.errors == 0);
    }
}

TEST_CASE_FIXTURE(Guest, "a remark does not drive away a greeting that pays")
{
    const int coins = Economy::totalSoft();
    // Queues the greeting of the second chapter, and the remark follows while it waits. Whether
    // the greeting is heard now or at the press of the story button, the sum must grow by one
    // gift, neither none nor two.
    GameStoryManager::ProcessNewChapterOpened(2);
    GameStoryManager::AddStoryHintByTag("Parts");
    CHECK(HearOut());
    HearGreeting();
    CHECK(Economy::totalSoft() == coins + gift);
}

TEST_CASE_FIXTURE(Listener, "a hint gives a car before it speaks, coins when they are taken, and leads on")
{
    const int coins = Economy::totalSoft();
    // Two lines that differ in when they give. The car of the first belongs to the player while
    // the line is still being spoken, but the coins of the second wait for him to press. The
    // action at the end leads from the garage, where the hint took him, back to the map.
    GameStoryManager::AddGameEvent({.targetPlace = HintPlace::Garage, .actions = {{HintAction::OpenWorldMap}}, .dialog = {
        {.characterId = 5, .messageLocKey = "#te_day_n", .locMessageParams = {"7"}, .reward = {.hiddenUnlockCarId = 37}},
        {.characterId = 5, .reward = {.soft = 100}}}});
    Run(0.2f);
    CHECK(Garage::IsOpen());
    CHECK(Economy::IsCarOwned(37));
    Type("enter");
    Type("escape");
    Run(1);
    REQUIRE(Words("speech") == FormatText(LocDB::Get("#te_day_n"), 7));        // too early a press, and back, close nothing
    // By now a second has passed, so the same key that did nothing before is accepted and leads on
    // to the reward. The four seconds let it unpack, and even then the coins are not his until he
    // presses the button.
    Type("enter");
    Run(4);
    CHECK(Economy::totalSoft() == coins);
    Press("ok");
    CHECK(HearOut());
    CHECK(Economy::totalSoft() == coins + 100);
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK(errors == 0);
}

TEST_CASE("a button that is pointed at is the only one, and does its own work afterwards")
{
    // The place is where the hint speaks, and the last column is what the button itself opens,
    // which may be a screen, a panel or a state.
    const struct { HintPlace place; HintButton button; const char* opens; } cases[] = {
        {HintPlace::WorldMap, HintButton::Campaign,  "UICampaignMapContext"},
        {HintPlace::WorldMap, HintButton::Garage,    "GarageState"},
        {HintPlace::WorldMap, HintButton::Shop,      "UIShopScreenContext"},
        {HintPlace::WorldMap, HintButton::VIP,       "UIVIPLevelsContext"},
        {HintPlace::Garage,   HintButton::Back,      "WorldMapState"},
        {HintPlace::Garage,   HintButton::CarTiles,  "UIGarageCarTilesContext"},
        {HintPlace::Garage,   HintButton::Upgrades,  "UICarUpgradeDetailsPanel"},
        {HintPlace::Garage,   HintButton::Inventory, "UIInventoryContext"},
    };
    for (const auto& c : cases)
    {
        INFO(c.opens);
        Listener game;
        GameStoryManager::AddGameEvent({.targetPlace = c.place, .highlight = c.button});
        game.Run(2);
        // Escape must not get the player past the hint, so the fade is still required to be there
        // afterwards.
        game.Type("escape");
        REQUIRE(game.IsOpen("UITutorFadeContext"));
        CHECK(Focus::Reachable().size() == 1);
        // With one reachable button the pad needs no steering. The same press has to end the hint
        // and do the button's usual work.
        game.Pad("buttonSouth");
        game.Run(0.3f);
        CHECK_FALSE(game.IsOpen("UITutorFadeContext"));
        CHECK(game.IsOpen(c.opens));
        CHECK(game.errors == 0);
    }
}

TEST_CASE_FIXTURE(Listener, "who speaks after a race has the road behind him, not the numbers")
{
    Press("story");
    Run(1);
    // Heard before the race, or it could be what speaks afterwards in place of the word for the
    // first win.
    HearOut();                                         // the greeting
    StartStage();
    REQUIRE(RunUntil<RacePlayState>(60));
    for (RivalCar* rival : FindComponents<RivalCar>())
        rival->baseCar->aiAgent->forceBrake = 1;       // he wins
    DriveToEnd();
    // Looked up anew at each use, because the results do not exist until the race is over.
    const auto result = [] { return FindComponent<UIRaceResultsDetailed>(); };
    REQUIRE(RunUntil([&] { return result() && result()->isAnimationFinished(); }, 30));
    // The results are made transparent, not closed. When the speaker is done, the same screen has
    // to be fully visible again.
    CHECK(RunUntil([&] { return result()->Get<CanvasGroup>()->alpha == 0; }, 3));      // after his first win there is a word for him
    HearOut();
    Run(1);
    CHECK(result()->Get<CanvasGroup>()->alpha == 1);
}

TEST_CASE_FIXTURE(Listener, "the last key is handed over on the road, and who quits in the film after it sees it again, once")
{
    // The button for skipping shows that the film is running. It is looked for before the guide is
    // followed, so that nothing more is pressed once the film is on.
    const auto hearOutToFilm = [this] { return RunUntil([&] { return Shown("skip") || (FollowGuide(), false); }, 60); };
    WinSampleChapters(6);
    GameStoryManager::ProcessCampaignRaceFinished(*StageUtils::GetStageMeta(500612), true);
    REQUIRE(RunUntil<EndingState>(5));
    REQUIRE(hearOutToFilm());
    Run(12);                                           // into the second road
    CHECK(Words("place") == LocDB::Get("#chain_name_5001"));
    // Quits in the middle of the film, which must not count as having seen it. After the next
    // start it comes again, and this time it is watched to the player's career.
    Restart();
    REQUIRE(hearOutToFilm());
    REQUIRE(RunUntil([] { return Shown("career"); }, 120));
    Press("goOn", MenuDevice::Gamepad);
    CHECK(RunUntil<WorldMapState>(5));
    Run(0.5f);
    CHECK(IsOpen("UIMapContext"));
    // The film was seen to its end, so this start has to stay on the map.
    Restart();
    Run(2);
    CHECK(States::IsCurrent<WorldMapState>());
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Listener, "who wins the last race and quits before he has seen his result still sees the end of the story")
{
    // Leaves the last race of the story, stage 500612, still to be won.
    WinSampleChapters(6, 11);
    std::make_shared<StageMetaWrapper>(*StageUtils::GetStageMeta(500612))->StartRace();
    // Makes the race count as won though nobody drives it. It has to be in place before the race
    // is ended below, since the result is set at the moment the event is raised.
    const auto wins = GlobalEventSystem<RaceEndedEvent>::Subscribe([](auto&) { RaceSummary::current->isCompletionSuccessful = true; });
    REQUIRE(RunUntil<RacePlayState>(10));
    RaceGameCtx::instance->raceManager->EndRace();
    REQUIRE(RunUntil<RaceEndState>(1));
    // Quits as soon as the race has ended, before the result is seen. The win must already be
    // saved by then, and counted once.
    Restart();
    CHECK(Statistics::GetNumberOfStageSuccessfulTries(500612) == 1);
    // What the player is shown on the way to the ending is left open: buttons are pressed and the
    // guide followed until the state comes, for 30 seconds at most.
    CHECK(RunUntil([&] { return States::IsCurrent<EndingState>() || (TryPress("ok"), FollowGuide(), false); }, 30));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Listener, "who finished the story before it had an end sees it when he wins the last race again, once")
{
    constexpr int lastStage = 500612;
    // Does both parts of a win without driving: the result goes into the statistics, and then the
    // story is told of it.
    const auto winAgain = []
    {
        Statistics::CommitRaceResult(lastStage, StageResultType::Win);
        GameStoryManager::ProcessCampaignRaceFinished(*StageUtils::GetStageMeta(lastStage), true);
    };
    WinSampleChapters(7);
    // The last race has been won before, so what brings the ending below cannot be that it is a
    // first win.
    Statistics::CommitRaceResult(lastStage, StageResultType::Win);
    winAgain();
    REQUIRE(RunUntil<EndingState>(5));
    REQUIRE(RunUntil([&] { return Shown("skip") || (FollowGuide(), false); }, 60));
    Press("skip");
    REQUIRE(RunUntil<WorldMapState>(5));
    Run(1);
    // One more win after the film was skipped: skipping counts as having seen it, and the ending
    // stays away.
    winAgain();
    CHECK_FALSE(RunUntil<EndingState>(3));
}

TEST_CASE_FIXTURE(Listener, "a button that goes while it is pointed at lets the player go too")
{
    GameStoryManager::AddStoryHintByTag("FirstRace");
    Run(1);
    // Takes the button away while the hint is pointing at it. The hint waits for a press that can
    // no longer come, so it has to notice this and free the manager by itself.
    Shown("story")->SetActive(false);
    Run(1.5f);
    CHECK_FALSE(GameNotifyManager::IsBusy());
}

TEST_CASE_FIXTURE(Listener, "no press slips between two lines, and a dialog over a speaker can be closed")
{
    GameStoryManager::AddStoryHintByTag("TestCar");
    Run(1);
    // A window on top of a speaker has to take the press for itself: it closes, and the line below
    // it stays.
    UIModalWindowContext::Show("#intro", "#finish_first", "#ui_ok");
    Run(0.3f);
    Press("ok");
    CHECK_FALSE(IsOpen("UIModalWindowContext"));
    Type("enter");
    // The presses begin right after the first line was confirmed and so fall into the change to
    // the second. None of them may skip that line, open a window or leave the map.
    for (int presses = 0; presses < 30; ++presses)
        Type("escape");
    CHECK(Words("speech") == LocDB::Get("#story_test_car_2"));
    CHECK_FALSE(IsOpen("UIModalWindowContext"));
    CHECK(States::IsCurrent<WorldMapState>());
}

TEST_CASE_FIXTURE(Listener, "a monologue of the table is heard once, unless it is forced")
{
    int closed = 0;
    // Heard for the first time, then not shown because it has been heard, then shown all the same
    // because it is forced. The callback runs in all three rounds, also in the one in which
    // nothing opens, so a caller who waits for it is not left hanging.
    for (const auto& [force, isShown] : {std::pair{false, true}, {false, false}, {true, true}})
    {
        MonologueManager::ShowMonologue(*ContextOwner::ofState(), 53, [&] { ++closed; }, MonologuePushMethodType::HideAllAndPush, force);
        CHECK(IsOpen("UITutorMonologuePanelContext") == isShown);
        CHECK(HearOut());
        // The map was hidden for the monologue and has to be back after it.
        CHECK(IsOpen("UIMapContext"));
    }
    CHECK(closed == 3);
}

TEST_CASE_FIXTURE(Listener, "no scene of the story keeps another one away for ever")
{
    // Ties the three values by which two rows can be told apart. It holds references into the
    // table, which this test does not change.
    const auto conditionOf = [](const GameStoryHintMeta& hint)
    {
        return std::tie(hint.openCondition.conditionType, hint.openCondition.conditionValue1, hint.openCondition.conditionValue2);
    };
    // Compares each row with those below it. An earlier row that is exclusive and has a full
    // chance would win every time over a later one with the same condition. With a chance of 0.5
    // it would at times leave room, so such pairs are allowed.
    for (auto first = rows().begin(); first != rows().end(); ++first)
        for (auto second = first + 1; second != rows().end(); ++second)
            if (first->openCondition.conditionType != HintCondition::None && first->exclusive && first->openCondition.chance >= 1)
                CHECK_MESSAGE(conditionOf(*first) != conditionOf(*second), second->name, " never comes: ", first->name, " comes in its place");
}

TEST_CASE_FIXTURE(Listener, "every hint of the story can come about")
{
    // Gathers the tags by which hints are called directly: two from the tutorials, and those that
    // other hints name as their next one. Each has to belong to exactly one row, since none would
    // call nothing and two would leave the choice open.
    std::vector<std::string> called{"BuyCar", "TestCar"};              // by the tutorials
    for (const GameStoryHintMeta& hint : rows())
        for (const GameStoryHintAction& action : hint.actions)
            if (action.actionType == HintAction::EnqueueNextStoryHint)
                called.push_back(action.actionParams);
    for (const std::string& tag : called)
        CHECK_MESSAGE(std::ranges::count(rows(), tag, &GameStoryHintMeta::tag) == 1, tag);
    for (const GameStoryHintMeta& hint : rows())
    {
        INFO(hint.name);
        // Unpacks by position, so the order here has to follow that of the members in the
        // condition.
        const auto& [type, first, second, chance, place] = hint.openCondition;
        CHECK(std::ranges::count(rows(), hint.name, &GameStoryHintMeta::name) == 1);
        // Without a condition nothing in play brings the row about, so it has to be among the tags
        // that are called.
        if (type == HintCondition::None)
            CHECK(std::ranges::count(called, hint.tag) > 0);
        if (type == HintCondition::CompaignRaceCompleted || type == HintCondition::StageSelected || type == HintCondition::StageStarted)
            CHECK(StageUtils::GetStageMeta(StageUtils::ParseStageId(first)));
        // Chapters are counted from 1 and the chains from STORY, so chapter 1 is STORY itself and
        // chapter 3 is STORY + 2. A value that is not a number throws and fails the test.
        if (type == HintCondition::NewChapterOpened)
            CHECK(BaseModel::GetById<RaceChainMetaVask>(CampaignsIds::STORY + std::stoi(first) - 1));
    }
}
