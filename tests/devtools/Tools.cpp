/*
 * Drives the developers' menu mostly as a person would, with F1, buttons and typed values, and
 * looks at what the game then shows or keeps. The Developer fixture turns on a flag shared by the
 * whole program before its Game starts and turns it off after the Game is gone, so the test of a
 * player's build can use a plain Game in the same run. OpenPage and Enter are the steps that most
 * tests build on. Where the order of calls or the way of paying matters, tests talk to the
 * DebugManager or to a cheat command directly.
 */
#include "flow/Game.h"
#include "campaign/SideModesSaveData.h"
#include "core/OnlyDevBuildBase.h"
#include "core/Service.h"
#include "devtools/Cheats.h"
#include "devtools/DebugDraw.h"
#include "devtools/DebugRender.h"
#include "devtools/Debugger.h"
#include "devtools/DevDisplays.h"
#include "devtools/DevScreens.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "flow/ContextOwner.h"
#include "flow/UIModalWindowContext.h"
#include "playtester/Widgets.h"
#include "race/DifficultyCompensator.h"
#include "raceui/RaceStates.h"

namespace
{
// The flag is static and outlives a test, so it is set for the lifetime of an object and cleared
// even when a failed REQUIRE leaves the test early.
struct DevelopersBuild
{
    DevelopersBuild() { OnlyDevBuildBase::isDevBuild = true; }
    ~DevelopersBuild() { OnlyDevBuildBase::isDevBuild = false; }
};

// Bases are constructed from left to right and destroyed in reverse, so the flag is on before Game
// starts and until it has ended. With the bases swapped, Game would start as a player's build.
struct Developer : DevelopersBuild, Game
{
    void OpenPage(const char* name = "Developer")
    {
        Type("f1");
        Press(name);
        Run(0.1f);
    }

    // Selects the whole old text first, so that the new one replaces it instead of being added to
    // it; enter then hands the value over.
    void Enter(const std::string& field, const char* text)
    {
        Press(field + "/input");
        InputField& input = *Shown(field + "/input")->Get<InputField>();
        input.Select(0, input.text().size());
        Write(text);
        Type("enter");
    }
};
}

TEST_CASE("a player's build has no debug menu")
{
    Game game;
    game.Type("f1");
    CHECK_FALSE(game.Shown("debugMenu"));
    CHECK_FALSE(game.Shown("debugPage"));
    CHECK_FALSE(DependencyInjector::Resolve<Debugger>());
}

TEST_CASE("an entry's path is fixed when it is added, and only the tree changes the menu's state")
{
    Debugging::DebugManager menu;
    CHECK(menu.GetCollectionsState() == 17);
    Debugging::Collection& page = *menu.GetCollection("Cars", false, true);
    // The collection made above is returned again and keeps its first width, although a wide one
    // is asked for now.
    CHECK_FALSE(menu.GetCollection("Cars", true, true)->isWide);
    // Names are told apart by case, and without the last argument a missing collection is not
    // created.
    CHECK_FALSE(menu.GetCollection("cars"));

    const auto early = std::make_shared<Debugging::Label>(" early "), late = std::make_shared<Debugging::Label>("late");
    const auto box = std::make_shared<Debugging::VBox>(Debugging::Entries{early});
    // The box got its first child before it had a place in the page, so the path of that child
    // lacks the box. The one added later, at a time when the box has its own path, has it.
    page.Add(box);
    const uint32_t state = menu.GetCollectionsState();
    box->Add(late);
    CHECK(early->queryPath == " -> early");
    CHECK(late->queryPath == " -> VBox -> late");
    CHECK(menu.GetCollectionsState() != state);
    // Remove looks at direct children alone; late is inside the box, so nothing happens and the
    // box still has two.
    page.Remove(late);
    CHECK(box->children.size() == 2);
    // With the entry gone the state is the earlier one again: it follows from what the menu holds
    // and does not count the changes.
    late->RemoveSelf();
    CHECK(menu.GetCollectionsState() == state);

    menu.GetCollection("Roads", false, true);
    menu.RemoveCollection("Cars");
    REQUIRE(menu.mainCollection.children.size() == 1);
    CHECK(menu.mainCollection.children[0]->displayName == "Roads");
}

TEST_CASE_FIXTURE(Developer, "a page shows its values as they change, and takes only numbers that fit")
{
    int number = 3, looks = 0;
    const auto field = std::make_shared<Debugging::IntField>("Number", [&] { return number; }, [&](int value) { number = value; });
    field->max = [] { return 10; };
    Debugger& debugger = Service<Debugger>();
    debugger.CreateCollection("Mine");
    // The period of 0 means that the value is read once and then kept, which looks verifies at the
    // end. LogValue shows the last 3 characters, counted as letters: each of these takes two bytes
    // in UTF-8.
    debugger.Add("Mine", {field, std::make_shared<Debugging::Value>("Once", [&] { return std::to_string(++looks); }, 0),
                          std::make_shared<Debugging::LogValue>("Tail", [] { return "привет"; }, 3, 1)});
    const auto sampler = debugger.CreateSampler("Mine", "Watch");
    OpenPage("Mine");
    CHECK(Words("header") == "< Mine >");
    CHECK(Words("Tail") == "Tail вет");

    // Above the maximum of 10, so 10 is set.
    Enter("Number", "15");
    CHECK(number == 10);
    // Not a number as a whole, so it is refused and the field goes back to 10 instead of taking
    // the 1.
    Enter("Number", "1x");
    CHECK(Words("Number") == "Number 10");
    number = 4;
    sampler->Begin();
    sampler->End();
    // Long enough for the fields to read their values again, here the 4 that was set behind the
    // menu's back.
    Run(0.6f);
    CHECK(Words("Number") == "Number 4");
    CHECK(Words("Watch").ends_with("ms"));
    CHECK(looks == 1);

    debugger.RemoveCollection("Mine");
    debugger.RemoveCollection("Developer");
    Run(0.1f);
    CHECK_FALSE(Shown("debugMenu"));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Developer, "the cheats give a car and its parts, and take money only when told to")
{
    const int coins = MoneyManager::main().totalSoft();
    OpenPage();
    Enter("Car", "5");
    // More than there is to install: the wheels end at level 5.
    Enter("Level", "9");
    Press("Deliver the car");
    Press("Install all parts");
    CHECK(CarServiceManager::IsCarOwned(5));
    CHECK(Service<UpgradeService>().GetInstalledUpgradeLevel(5, UpgradeName::Wheels) == 5);
    CHECK(MoneyManager::main().totalSoft() == coins);

    // Level 0 is refused before money is taken. The last argument, false, makes the cheat pay the
    // usual price, as the next call shows.
    CHECK_THROWS(InstallUpgradeCheatCommand::Execute(36, UpgradeName::Turbo, 0, false));
    CHECK(MoneyManager::main().totalSoft() == coins);
    InstallUpgradeCheatCommand::Execute(36, UpgradeName::Turbo, 1, false);
    CHECK(MoneyManager::main().totalSoft() == coins - Service<UpgradeService>().GetUpgradeCost(UpgradeName::Turbo, 1, 36));
}

TEST_CASE_FIXTURE(Developer, "whoever tries a hint of the story comes back to the map")
{
    // Once with the difficulty screen open underneath and once without, since both screens have to
    // be closed on the way back.
    for (const bool hasScreenBelow : {true, false})
    {
        if (hasScreenBelow)
        {
            OpenPage();
            Press("Difficulty");
        }
        OpenPage();
        Press("Story hints");
        Press("test");
        const ContextOwner& screens = *ContextOwner::current();
        CHECK_FALSE(screens.IsActive<UICheatStoryHintsTesterContext>());
        CHECK_FALSE(screens.IsActive<UICheatSetupDifficultyCompensatorContext>());
        CHECK_FALSE(screens.IsActive<UIModalWindowContext>());         // which would ask whether to quit
        Restart();
    }
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Developer, "the log that is mailed says what kind each line is, and which calls led to an error")
{
    // A reference to the text that goes on growing, so its length has to be remembered before the
    // first line is logged.
    const std::string& logs = FindComponents<DebugLogMail>().at(0)->logs();
    const size_t before = logs.size();
    LogInfo("one");
    LogWarning("two");
    LogError("three");
    LogError("Exception in four");
    // These errors were meant, so they are taken off the count.
    errors = 0;
    const std::string told = logs.substr(before);
    CHECK(told.starts_with("Log: one\r\nWarning: two\r\nError: three  ST:"));
    CHECK(told.find("(+0x") != told.npos);
    // An error whose text begins with "Exception" gets that word as its kind.
    CHECK(told.find("\r\n\r\nException: Exception in four  ST:") != told.npos);
    // No slash, so the calls are listed without the folders of their source files.
    CHECK(told.find('/') == told.npos);
}

TEST_CASE_FIXTURE(Developer, "a difficulty is kept")
{
    OpenPage();
    Press("Difficulty");
    Enter("duel", "1000");
    Press("apply");

    Restart();
    const float duel = Service<DifficultyCompensatorProxy>().coeffs.at(StageType::Duel).GetState().value;
    // The typed 1000 is not kept as it is but brought down to a limit, which the test leaves open.
    CHECK((duel > 0 && duel < 1000));
    CHECK(errors == 0);
}

TEST_CASE_FIXTURE(Developer, "in a race the map pauses, and the road's collision meshes come and go")
{
    // Counts anew at each call, as the meshes are made visible and hidden again below.
    const auto shownMeshes = [] { return std::ranges::count_if(FindComponents<CollisionMeshRenderer>(), &CollisionMeshRenderer::isVisible); };
    StartStage();
    REQUIRE(RunUntil<RacePlayState>(10));
    OpenPage();
    Press("Traffic");
    Press("Rivals' plans");
    Run(0.2f);
    CHECK(WordsOn(DebugDraw::GetInstance().object()).find("CBRB_Throttle2") != std::string::npos);
    Press("Stage map");
    // The map stops time while it is open, and escape must set it going again.
    CHECK(Time::GetTimeScale() == 0);
    CHECK(Words("length").starts_with("2000 / "));
    Type("escape");
    CHECK(Time::GetTimeScale() == 1);

    OpenPage();
    Press("Race panel");
    Press("Render_RoadCollision");
    Run(0.1f);
    CHECK(shownMeshes() > 0);
    Press("Render_Normal");
    CHECK(shownMeshes() == 0);

    Press("UpsideDownCarSide");
    // Pressed just to see that none of them leads to an error in the two seconds after.
    for (const char* button : {"ResetAI", "ToggleAI", "SetSimplePhysicsMode", "SetAdvancedPhysicsMode", "ResetToTrack"})
        Press(button);
    Run(2);
    CHECK(errors == 0);
}
