/*
 * Drives many races in one run of the game and prints the memory after them, so that growth shows.
 * Each round goes to the map, fills the tank, starts a side mode or a random campaign stage, lets
 * the race run for a limited time, ends it if need be and returns to the map. Side modes are
 * entered by their buttons, stages directly. The random sequence is made from the seed once,
 * before the first race.
 */
#include "playtester/Races.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/MapSamples.h"
#include "core/Service.h"
#include "driving/PlayerCar.h"
#include "economy/fuel/FuelService.h"
#include "playtester/Career.h"
#include "playtester/FrameWatch.h"
#include "playtester/Widgets.h"
#include "race/Race.h"
#include "raceui/RaceStates.h"
#include <fstream>
#include <malloc.h>
#include <map>
#include <unistd.h>

namespace
{
// The second number of statm is the resident size in pages: 50000 pages of 4096 bytes print as 204
// MB. The part in use is what malloc has handed out, so a gap between the two is not held by live
// blocks of the heap alone.
void PrintMemory(int races)
{
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    fmt::print("{} races, {} MB, {:.1f} of them in use\n", races, resident * sysconf(_SC_PAGESIZE) / 1'000'000,
               double(mallinfo2().uordblks) / 1e6);
    std::fflush(stdout);
}

std::vector<const StageMetaVask*> StagesOfCampaigns()    // those of the story and of the special races
{
    std::vector<const StageMetaVask*> stages;
    for (const StageMetaVask& stage : BaseModel::QueryAll<StageMetaVask>())
    {
        const int campaignId = CampaignsIds::ChapterIdToCampaignIdFast(stage.raceChainId);
        if (CampaignsIds::IsStoryCampaign(campaignId) || RaceTypeTraits::IsRaceSpecial(RaceTypeOfCampaign(campaignId)))
            stages.push_back(&stage);
    }
    return stages;
}

// From the map to the side modes, which have only this way in. The first needs a server.
const std::vector<const char*> sideModes[] = {
    {"multiplayer", "start"}, {"freeRaces", "freeRace0", "start"}, {"freeRide", "road0", "start"},
};

// False when news, a gift or an advert came in between.
bool StartSideMode(Driver& game, const std::vector<const char*>& way)
{
    for (const char* widget : way)
    {
        game.AwaitControl(widget);
        if (Driver::IsOpen("UIPlayerProfileContext"))  // the league asks once who he is
            game.Press("close");
        if (!game.TryPress(widget).empty())
            return false;
    }
    return game.RunUntil<RacePlayState>(60);
}

// Skips the map's own preview, so that a stage can be raced however far the profile has come.
bool StartWithoutPreview(Driver& game, const StageMetaVask& stage)
{
    CampaignsManager::CreateRaceMetaWrapper(CampaignsIds::ChapterIdToCampaignIdFast(stage.raceChainId), stage)->StartRace();
    return game.RunUntil<RacePlayState>(60);
}
}

int DriveRaces(Driver& game, int seed, int times, float longest, FrameWatch* watch)
{
    WinSampleStages(45);                               // all modes are open
    game.Restart();
    Career player(game, seed);
    RandomSequence random(seed);
    const std::vector<const StageMetaVask*> stages = StagesOfCampaigns();
    // Offline the bool counts as 1 and cuts off the first mode, which leaves two.
    const std::span modes = std::span(sideModes).subspan(game.IsOffline());
    std::map<std::string, int> kinds;
    int jerks = 0;
    for (int race = 0; race < times; ++race)
    {
        // Of ten races the first three are side modes and seven are random stages; offline it is
        // two and eight.
        const size_t mode = size_t(race % 10);
        bool isOn = false;
        // A failed start may only mean that a window came in between, so it begins again from the
        // map. A stage is drawn afresh for each try.
        for (int tries = 0; tries < 10 && !isOn; ++tries)
        {
            player.GoToMap();
            Service<FuelService>().SetFuelFull();
            isOn = mode < modes.size() ? StartSideMode(game, modes[mode])
                                       : StartWithoutPreview(game, *stages[size_t(random.Next(int(stages.size())))]);
        }
        if (!isOn)
            throw std::runtime_error("The race does not start: " + Whereabouts());
        ++kinds[ToString(RaceContextData::lastStageType())];
        game.RunUntil([] { return !States::IsCurrent<RacePlayState>(); }, longest);
        if (watch)
            jerks += watch->PrintRace(fmt::format("{} {}", ToString(RaceContextData::lastStageType()), RaceContextData::lastStageId()));
        // The time may have run out with the race still on, and the way to the map needs it ended.
        if (RaceContextData::IsFreeRide())             // it has no other end
        {
            game.Type("escape");
            game.Press("exit");
        }
        else if (States::IsCurrent<RacePlayState>())
            RaceGameCtx::EndRaceForOneCar(*RaceGameCtx::SafeGetPlayerCar()->racerCar);
        player.GoToMap();
        if (watch || (race + 1) % 10 == 0)
            PrintMemory(race + 1);
    }
    for (const auto& [kind, count] : kinds)
        fmt::print("    {} {}\n", count, kind);
    return jerks;
}
