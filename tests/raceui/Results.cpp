// The screen after a race, and the window of a reward: what they tell, how they are hurried, and where they lead.
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/items/InventoryUtils.h"
#include "economy/player/PlayerManager.h"
#include "flow/ContextOwner.h"
#include "flow/Game.h"
#include "garage/GarageState.h"
#include "guidance/Guidance.h"
#include "persistence/GuidanceSaveData.h"
#include "playtester/Widgets.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "raceui/results/UIRaceResultsDetailed.h"
#include "store/Store.h"

namespace
{
// Brings a race to a chosen outcome and checks the screens that follow: the result, the reward
// window, the preview, the garage and the map. Finish starts a real race, cuts it short and
// replaces its summary, so each test decides what the result has to tell. The tests then watch or
// hurry the count, follow the focus, and press on with keys, pad or mouse until the expected state
// comes. The summary and the time scale are shared by the whole game, which is why several tests
// check that the normal pace has returned.
struct AfterRace : Game
{
    using Game::Game;

    static RaceSummary Win()                           // its lines add up to 5 less than what it paid
    {
        // The lines give 1000 + 30 + 350 = 1380, against 1385 paid.
        return {.isCompletionSuccessful = true, .timeSpent = 60, .finishRank = 1, .totalCoinsReward = 1385, .goldReward = 3,
                .raceBonusValue = 1000, .overtakesCount = 3, .overtakesValue = 30, .driftBonusSeconds = 12, .driftBonusValue = 350,
                .inventoryItems = {InventoryUtils::Create("fuel", 2)}};
    }

    void Finish(const RaceSummary& outcome)            // a race is cut short, and ends as told
    {
        std::make_shared<StageMetaWrapper>(*BaseModel::GetById<StageMetaVask>(500001))->StartRace();
        REQUIRE(RunUntil<RacePlayState>(8));
        RaceGameCtx::instance->raceManager->EndRace();
        // The summary is replaced between the two states: after the race has ended, and before the
        // result screen opens to show it.
        REQUIRE(RunUntil<RaceEndState>(1));
        *RaceSummary::current = outcome;
        // The experience in the replaced summary is added by hand, since the race that really
        // ended didn't earn it.
        Service<PlayerManager>().AddExperience(outcome.experienceReward);
        REQUIRE(RunUntil<RaceResultState>(10));
        Run(0.3f);
    }

    static bool IsCounted() { return ContextOwner::current()->Get<UIRaceResultsDetailed>()->isAnimationFinished(); }
    static bool Tells(std::string_view widget, std::string_view text) { return Words(widget).find(text) != std::string::npos; }
    // With no focus this gives an empty name, so a comparison fails instead of reading through a
    // null pointer.
    static std::string Focused() { return Focus::Get() ? Focus::Get()->name : ""; }
};
}

TEST_CASE_FIXTURE(AfterRace, "who still drives when a menu comes over the race presses nothing there")
{
    // Thirty presses, 0.2 seconds apart, keep coming for about 6 seconds, as from a driver who
    // hasn't noticed that the race is over.
    const auto drum = [this](auto hit)
    {
        isHasty = true;
        for (int i = 0; i < 30; ++i)
        {
            hit();
            Run(0.2f);
        }
    };
    const auto holdThrottle = [this] { FeedInput({InputEvent::Kind::Key, KeyboardId, "upArrow", {1, 0}}); };
    SUBCASE("the result")
    {
        Finish(Win());
        holdThrottle();
        SUBCASE("handbrake") { drum([this] { Type("space"); }); }
        SUBCASE("nitro") { drum([this] { Pad("buttonSouth"); }); }
        REQUIRE(States::IsCurrent<RaceResultState>());
        // A second without presses ends the drumming. The same key then counts as an answer and
        // leads to the map, although the throttle is still held.
        Run(1);
        Type("space");
        CHECK(RunUntil<WorldMapState>(3));
    }
    SUBCASE("the result, with the steering held")
    {
        // The key goes down before the race and is never let go, so the result opens with it held.
        // It must not move the focus, even after the count.
        FeedInput({InputEvent::Kind::Key, KeyboardId, "rightArrow", {1, 0}});
        Finish(Win());
        REQUIRE(RunUntil(IsCounted, 10));
        const std::string first = Focused();
        Run(4);
        CHECK(Focused() == first);
    }
    SUBCASE("the pause")
    {
        StartStage();
        REQUIRE(RunUntil<RacePlayState>(8));
        holdThrottle();
        Type("escape");
        Step();
        isHasty = true;
        const std::string first = Focused();
        Type("downArrow");
        Run(0.2f);
        // Two presses, the second 0.2 seconds after the first, are still taken for steering. The
        // third, at about 0.4 seconds, moves the focus.
        Type("downArrow");
        CHECK(Focused() == first);
        Run(0.2f);
        Type("downArrow");                             // he has asked for this menu, so no more of them are lost
        CHECK(Focused() != first);
        // This goes back to the first entry, so that space closes the menu.
        Type("upArrow");
        Type("space");
        CHECK(RunUntil([] { return !IsOpen("UIInGameMenuWindowContext"); }, 1));
    }
}

TEST_CASE_FIXTURE(AfterRace, "who comes too late hears his place and his time")
{
    Finish({.timeSpent = 61.25f, .finishRank = 4, .whyLost = "#ui_race_lost_place"});
    CHECK(RunUntil(IsCounted, 6));
    // 61.25 seconds are one minute and 1.250 seconds, with the minutes and seconds filled up to
    // two digits.
    CHECK(Tells("failPanel", "You finished in position 4. Your time: 01:01.250"));
}

TEST_CASE_FIXTURE(AfterRace, "a result tells the same, whether it is watched, hurried or covered meanwhile")
{
    Finish(Win());
    CHECK_FALSE(Shown("leave"));
    SUBCASE("watched")
    {
        // Left alone, the count must take longer than 3 seconds and be done within the next 4.
        CHECK_FALSE(RunUntil(IsCounted, 3));
        CHECK(RunUntil(IsCounted, 4));
    }
    SUBCASE("hurried")
    {
        Click({300, 300});
        CHECK(Time::GetTimeScale() == 5);
        // A click speeds the count up fivefold but doesn't jump to its end.
        CHECK_FALSE(IsCounted());
        CHECK(RunUntil(IsCounted, 2));
    }
    SUBCASE("covered")
    {
        Press("skip");
        // Switching the component off and on stands for another window covering the result. The
        // count must be finished when it returns, not begin again.
        ContextOwner::current()->UnsafeSetActive<UIRaceResultsDetailed>(false);
        Run(0.1f);
        ContextOwner::current()->UnsafeSetActive<UIRaceResultsDetailed>(true);
        CHECK(IsCounted());
    }
    // From here on the checks run after each of the three ways, so all must end with the same
    // texts and the normal pace.
    CHECK(Time::GetTimeScale() == 1);
    CHECK(Words("totalCoins") == "1 385");
    CHECK(Words("totalGold") == "3");
    for (const std::string text : {"Race bonus", "1 000", "×3", "12 SEC", "350"})
        CHECK_MESSAGE(Tells("lines", text), text);
    // The summary has nothing for nitro, so there must be no line for it.
    CHECK_FALSE(Tells("lines", "Nitro"));
    CHECK(Shown("loot/item"));
    CHECK(Shown("leave"));
    CHECK_FALSE(Shown("again"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(AfterRace, "what a VIP gets for each line adds up to what he was paid")
{
    // The level must be raised before the total is worked out, because the bonus is asked for at
    // the current level.
    VIPService::AddVIPLevel(3, true, 0, false);
    RaceSummary outcome = Win();                       // by themselves, two of its lines would be rounded down
    outcome.totalCoinsReward = 1380 + VIPService::GetCurrentCashWinBonus(1380);
    Finish(outcome);
    REQUIRE(RunUntil(IsCounted, 8));
    int sum = 0;
    for (const char* column : {"lineValue", "lineBonus"})
        for (const SceneObject* value : FindWidgets(column))
        {
            std::string digits = WordsOn(*value);
            // Keeping the digits alone turns 1 000 into 1000. A text without a digit would make
            // stoi throw, so each value in both columns must show a number.
            std::erase_if(digits, [](char letter) { return letter < '0' || letter > '9'; });
            sum += std::stoi(digits);
        }
    CHECK(sum == outcome.totalCoinsReward);
}

TEST_CASE_FIXTURE(AfterRace, "two presses lead on from a win, and the game has its own pace again")
{
    for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Gamepad, MenuDevice::Mouse})
    {
        Finish(Win());
        CHECK(Focused() == "skip");
        Press("skip", device);
        Run(0.1f);
        CHECK(Focused() == "leave");
        Press("leave", device);
        // The race context is gone once the race has been left, so this waits for the end of the
        // race and not for a particular screen.
        CHECK(RunUntil([] { return !RaceGameCtx::instance; }, 2));
        CHECK(Time::GetTimeScale() == 1);
        Run(2);
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(AfterRace, "back leads on from a result, but not before its buttons could be seen")
{
    const auto goBack = [this](MenuDevice device) { device == MenuDevice::Keys ? Type("escape") : Pad("buttonEast"); };
    for (const MenuDevice device : {MenuDevice::Keys, MenuDevice::Gamepad})
        for (const RaceSummary& outcome : {Win(), RaceSummary{.finishRank = 4}})
        {
            Finish(outcome);
            // Three presses within about 0.3 seconds must not leave the screen, so those after the
            // first are ignored while the buttons are new.
            for (int i = 0; i < 3; ++i)                // the first hurries it
            {
                goBack(device);
                Run(0.1f);
            }
            REQUIRE(States::IsCurrent<RaceResultState>());
            Run(1);
            if (!outcome.isCompletionSuccessful)
            {
                Press("again");
                goBack(device);                        // from the preview
                Run(0.1f);
                // The first back closed the preview. This one comes 0.1 seconds later and must not
                // close the result under it as well; after another half second it may.
                goBack(device);
                Run(0.5f);
                REQUIRE(States::IsCurrent<RaceResultState>());
            }
            goBack(device);
            CHECK(RunUntil<WorldMapState>(3));
            Run(1);
        }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(AfterRace, "a loss offers another try first, and the way through the garage hurries the next result")
{
    Finish({.finishRank = 4});
    REQUIRE(RunUntil(IsCounted, 8));
    CHECK(Focused() == "again");
    CHECK_FALSE(Shown("gold"));
    CHECK_FALSE(Shown("loot"));
    Press("garage", MenuDevice::Keys);
    REQUIRE(RunUntil<GarageState>(5));

    Finish({.finishRank = 4});
    // An unhurried count takes several seconds, so ending within one shows that the visit to the
    // garage has shortened it.
    CHECK(RunUntil(IsCounted, 1));
    Press("again", MenuDevice::Keys);
    Press("back");                                     // from the preview to the result
    Press("again", MenuDevice::Keys);
    Press("start", MenuDevice::Keys);
    CHECK(RunUntil<RacePlayState>(8));
    // The flag is static and outlives the screen, so it must be cleared after use, or later
    // results would be shortened too.
    CHECK_FALSE(UIRaceResultsDetailed::s_skipAnimationsOnActivate);
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(AfterRace, "a new level waits until the result is counted, and its window can be hurried too")
{
    RaceSummary outcome = Win();
    // This is just enough for level 2. Finish adds it before the result opens, so the new level is
    // already waiting there.
    outcome.experienceReward = *PlayerManager::GetRequiredExperienceForLevel(2);
    Finish(outcome);
    REQUIRE(RunUntil([] { return IsOpen("UIRewardContext"); }, 15));
    CHECK(IsCounted());
    CHECK(Words("expLevel") == "Level 2");
    Run(0.2f);
    // The button is held back at first, as on the result, until the window has been hurried.
    CHECK_FALSE(Shown("ok"));
    Press("skip", MenuDevice::Keys);
    Run(0.1f);
    CHECK(Focused() == "ok");
    Type("enter");
    Run(0.1f);
    // Closing the reward gives the focus back to the result beneath it.
    CHECK(Focused() == "leave");
    CHECK(errors == 0);
}

TEST_CASE("after a race's last word the map comes")
{
    constexpr int farewell = 101;
    const auto speak = [] { const_cast<StageMetaVask&>(*BaseModel::GetById<StageMetaVask>(500001)).endMonologueId = farewell; };
    // The game is built here and not by a fixture, because the edited table and the guidance have
    // to be passed to its constructor.
    AfterRace game({.autopilot = true, .guided = true, .editTables = speak});
    // With every tutorial marked as shown before the restart, none of them comes between the
    // result and the monologue.
    TutorialHelper::GetSaveData().SetAllTutorialsShown();
    game.Restart();
    game.Finish(AfterRace::Win());
    // The press below needs both a finished count and no notification in front of the button.
    REQUIRE(game.RunUntil([] { return AfterRace::IsCounted() && !GameNotifyManager::IsBusy(); }, 15));
    game.Press("leave");
    REQUIRE(game.RunUntil([] { return Game::IsOpen("UITutorMonologuePanelContext"); }, 2));
    game.Press("answer");
    CHECK(game.RunUntil<WorldMapState>(3));
    CHECK(game.errors == 0);
}
