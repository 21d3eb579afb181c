// The monkey of tools/playtest, sent into one race after the other.
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/fuel/FuelService.h"
#include "engine/Scene.h"
#include "engine/input/Input.h"
#include "playtester/Monkey.h"
#include "raceui/RaceStates.h"
#include <doctest/doctest.h>

static size_t CountComponents()
{
    size_t count = 0;
    for (const auto& scene : LoadedScenes())
        for (const SceneObject* root : scene->roots())
            count += root->GetAllInChildren<Component>(true).size();
    return count;
}

TEST_CASE("no race crashes, sticks or leaves anything behind, whatever the player does")
{
    for (const auto& [display, races] : {std::pair{Display::Blank, 50}, {Display::EveryFrame, 3}})
    {
        Driver game({.display = display, .width = 320, .height = 180});
        Monkey monkey(game, 1);
        RandomSequence random(1);
        size_t componentsAtHome = 0;
        bool hadGamepad = false;
        for (int race = 0; race < races; ++race)
        {
            CAPTURE(race);
            CampaignsManager::OpenCampaignRaceChain(*ContextOwner::current(), 500001 + random.Next(3), CampaignsIds::STORY, true);   // the fourth brings cards
            Service<FuelService>().SetFuelFull();
            game.Press("start");
            game.RunUntil<LoadRaceState>(3);
            if (race == 10)                            // by chance alone he hardly ever comes to a result
                game.DriveToEnd();
            else if (random.Next(3) == 0)
                game.RunUntil<RacePlayState>(8);
            for (int i = random.Next(150); i > 0 && !game.IsOpen("WorldMapState"); --i)
            {
                monkey.Fidget();
                hadGamepad |= Input::HasGamepad();
            }
            monkey.GoHome();
            WorldMapState::ClearAndPushInitialWorldMapContexts();      // those that he has seen on his way are kept for later
            game.Run(0.1f);
            componentsAtHome = componentsAtHome ? componentsAtHome : CountComponents();
            REQUIRE(CountComponents() < componentsAtHome + 20);        // cars differ a little
        }
        if (races < 10)
            continue;
        CHECK(hadGamepad);                             // or he has tried less than it seems
        for (const std::string screen : {"UIInGameMenuWindowContext", "UIRaceResultsDetailed"})
            CHECK_MESSAGE(std::ranges::any_of(monkey.seen(), [&](auto& place) { return place.find(screen) != place.npos; }), screen);
    }
}
