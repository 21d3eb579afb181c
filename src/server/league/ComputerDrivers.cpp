#include "server/league/ComputerDrivers.h"
#include "data/records/CarRecords.h"
#include "engine/Hash.h"
#include "engine/Resources.h"
#include "engine/render/Texture.h"
#include "race/ghosts/GhostData.h"
#include "server/league/League.h"

DESCRIBE(ComputerDriver, FIELD(name), FIELD(rating), FIELD(carId), FIELD(colorId), FIELD(parts), FIELD(throttle), FIELD(usesNitro));
DESCRIBE(ComputerRun, FIELD(driver), FIELD(score), FIELD(carRating));

std::vector<ComputerDriver> ComputerDriver::LoadAll()
{
    std::vector<ComputerDriver> drivers;
    if (!FromJson(ReadResource("Settings/ComputerDrivers", {".json"}).value_or(""), drivers))
        drivers.clear();
    return drivers;
}

std::string StockAvatar(int id)
{
    const std::optional<std::string> own = ReadResource(fmt::format("UI/Multiplayer/Avatars/{}", id), {".png", ".jpg"});
    return own ? *own : EncodePng({1, 1, {Color32(90, 100, 120)}});
}

static void SeatComputerDriver(League& league, int row, const ComputerDriver& driver,
                               const std::vector<std::vector<ComputerRun>>& runsByTrack)
{
    const auto* car = BaseModel::GetById<PlayerCarMetaVask>(driver.carId);
    if (!car)
        return;
    Call call = league.call;                           // his files are his own
    call.account = -1 - row;
    league.sql.Run("REPLACE INTO mpPlayers (account, playerId, name, icon, carId) VALUES (?, ?, ?, ?, ?)", call.account,
                   fmt::format("cpu{}", row), fmt::format("{} {}", ComputerDriver::mark, driver.name),
                   call.StoreFile(StockAvatar(row)), driver.carId);
    league.sql.Run("INSERT INTO mpStandings (account, season, rating) VALUES (?, ?, ?)",
                   call.account, league.season.seasonId, driver.rating);
    for (size_t i = 0; i < runsByTrack.size(); ++i)
    {
        const std::string& track = league.config.trackList[i];
        const auto run = std::ranges::find(runsByTrack[i], row, &ComputerRun::driver);
        const std::optional<std::string> ghost = ReadResource(fmt::format("Ghosts/{}-{}", track, row), {".gst"});
        if (run == runsByTrack[i].end() || !ghost)
            continue;
        league.sql.Run("REPLACE INTO mpGhosts VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, '', ?, '')", call.account, track,
                       league.season.seasonId, GhostData::GHOST_FILE_VERSION, driver.rating, driver.carId, car->carClass,
                       run->carRating, run->score, call.StoreFile(*ghost));
        league.sql.Run("UPDATE mpPlayers SET carRating = ? WHERE account = ?", run->carRating, call.account);
    }
}

void SeatComputerDrivers(League& league)
{
    const std::vector<ComputerDriver> drivers = ComputerDriver::LoadAll();
    std::vector<std::vector<ComputerRun>> runsByTrack;
    for (const std::string& track : league.config.trackList)
        FromJson(ReadResource("Ghosts/" + track, {".json"}).value_or("[]"), runsByTrack.emplace_back());

    const std::string seating = fmt::format("{} {} {:08x}", league.season.seasonId, GhostData::GHOST_FILE_VERSION,
                                            TextHash(ToJson(drivers) + ToJson(runsByTrack)));
    if (league.sql.Run("INSERT INTO settings VALUES ('computerDrivers', ?1) "
                       "ON CONFLICT DO UPDATE SET value = ?1 WHERE value != ?1", seating) == 0)
        return;
    league.sql.Run("DELETE FROM files WHERE account < 0");
    league.sql.Run("DELETE FROM mpGhosts WHERE account < 0");
    league.sql.Run("DELETE FROM mpStandings WHERE account < 0 AND +season = ?", league.season.seasonId);
    for (size_t row = 0; row < drivers.size(); ++row)
        SeatComputerDriver(league, int(row), drivers[row], runsByTrack);
}
