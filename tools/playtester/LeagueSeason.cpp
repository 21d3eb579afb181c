/*
 * Plays league races through the game's own screens and prints a line for each. Every round sets
 * the car, goes to the map, fills the tank, opens the league and starts; it then waits for the
 * results, prints them and leaves. A race that does not start or end in time throws, with the
 * place where the game stood.
 */
#include "playtester/LeagueSeason.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/fuel/FuelService.h"
#include "economy/upgrades/CarUpgrades.h"
#include "multiplayer/MultiplayerManager.h"
#include "persistence/Persistence.h"
#include "playtester/Career.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"
#include <map>

namespace
{
void GiveAllCars()
{
    // Every available kind of part gets this same level; cars that are not visible are left out.
    constexpr int goodParts = 3;
    std::map<UpgradeName, int> parts;
    for (const UpgradeName kind : availableUpgradeNames)
        parts[kind] = goodParts;
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (car.isVisible)
            Economy::RestoreCar(*Service<SaveDataProxy>().saveDataManager, car.id(), parts);
}

// From the map, or from the results of the race before.
void StartLeagueRace(Driver& game, Career& player)
{
    player.GoToMap();
    Service<FuelService>().SetFuelFull();
    game.Press("multiplayer");
    game.RunUntil([] { return Driver::IsOpen("UIMultiplayerContext") || Driver::IsOpen("UIPlayerProfileContext"); }, 30);
    if (Driver::IsOpen("UIPlayerProfileContext"))      // the league asks once who he is
        game.Press("close");
    // TryPress answers with an empty text when the press succeeded. A pressed "ok" leads straight
    // back to "start"; otherwise escape is typed and a second passes.
    for (int tries = 0; tries < 10 && !game.TryPress("start").empty(); ++tries)        // news of a new league may lie over it
    {
        if (game.TryPress("ok").empty())
            continue;
        game.Type("escape");
        game.Run(1);
    }
    // This also catches the case that all ten tries failed, as the loop itself reports nothing.
    if (!game.RunUntil<RacePlayState>(60))
        throw std::runtime_error("The race does not start: " + Whereabouts());
}

void PrintRace(int race)
{
    const MultiplayerManager& league = Service<MultiplayerManager>();
    fmt::print("{:3} {:20} {:4} points:", race, LocDB::Get(fmt::format("#ui_mp_track_name_{}", league.lastRaceTrackId())),
               league.projection->playerRating);
    // Rivals are printed without the first word of their name. A name without a space stays whole,
    // since npos + 1 is 0.
    for (const MpRacerInfo* racer : MultiplayerBattle::GetRacePlayersSortedByLastTime())
        fmt::print("  {} {:.2f} {}", racer->isPlayer ? "HE" : racer->name.substr(racer->name.find(' ') + 1), racer->GetCurrentRaceLastTime(),
                   racer->carName());
    fmt::print("\n");
    // Without the flush, a reader on a pipe would see no race until the buffer fills.
    std::fflush(stdout);
}
}

void PlayLeague(Driver& game, int races, bool isVeteran)
{
    Career player(game, 1);
    if (isVeteran)
        GiveAllCars();
    for (int race = 1; race <= races; ++race)
    {
        constexpr int fastestCar = 12;                 // or the best that his league allows
        Service<MultiplayerManager>().playerProfile().SetCar(fastestCar);
        StartLeagueRace(game, player);
        // The limit is in seconds.
        if (!game.RunUntil([] { return Driver::IsOpen("UIRaceResultsMultiplayer"); }, 400))
            throw std::runtime_error("The race does not end: " + Whereabouts());
        game.Run(5);
        PrintRace(race);
        game.Press("leave");
    }
}
