#include "server/league/ComputerDrivers.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Hash.h"
#include "engine/Resources.h"
#include "engine/render/Texture.h"
#include "foundation/Shuffle.h"
#include "foundation/Texts.h"
#include "race/ghosts/GhostData.h"
#include "server/league/League.h"

DESCRIBE(ComputerDriver, FIELD(name), FIELD(rating), FIELD(colorId));
DESCRIBE(ComputerCar, FIELD(carId), FIELD(parts), FIELD(throttle), FIELD(usesNitro));
DESCRIBE(ComputerRun, FIELD(car), FIELD(score), FIELD(carRating));
DESCRIBE(ComputerField, FIELD(drivers), FIELD(cars));

ComputerField ComputerField::Load(const std::vector<std::string>& tracks)
{
    ComputerField field;
    const std::string file = ReadResource("Settings/ComputerDrivers", {".json"}).value_or("");
    if (!FromPlainJson(file, field))
        return {};
    field.hash = TextHash(file);
    for (const std::string& track : tracks)
    {
        std::vector<ComputerRun>& runs = field.runs[TryParseInt(track).value_or(0)];
        const std::string list = ReadResource("Ghosts/" + track, {".json"}).value_or("[]");
        FromPlainJson(list, runs);
        field.hash ^= TextHash(track + list);
        std::erase_if(runs, [&field](const ComputerRun& run) { return size_t(run.car) >= field.cars.size() || run.score <= 0; });
    }
    return field;
}

std::string StockAvatar(int id)
{
    const std::optional<std::string> own = ReadResource(fmt::format("UI/Multiplayer/Avatars/{}", id), {".png", ".jpg"});
    return own ? *own : EncodePng({1, 1, {Color32(90, 100, 120)}});
}

// What he drives

namespace
{
constexpr int firstAccount = -1;                       // of the first driver; the next ones lie below
constexpr float mostHaste = 0.94f, mostLeisure = 1.2f; // of a run's time; beyond that it would look strange

// Milliseconds. Whoever has no points drives like one who has just learned it: a quarter longer than a good driver in the same car.
constexpr float beginner = 1.24f, ratingOfFastest = 1050;

float TimeOfRating(const std::vector<ComputerRun>& runs, int rating)
{
    return Lerp(beginner * float(runs.front().score), float(runs.back().score), float(rating) / ratingOfFastest);
}
int RatingOfTime(const std::vector<ComputerRun>& runs, float time)
{
    return int(ratingOfFastest * InverseLerp(beginner * float(runs.front().score), float(runs.back().score), time));
}

// One of those that come nearest to the time, in a car that the sub-league allows and nobody there laughs at. `taken` are those
// of his rivals.
const ComputerRun* ChooseRun(const ComputerField& field, int track, float time, int maxCarClass, const std::vector<int>& taken,
                             RandomSequence& chance)
{
    constexpr size_t choice = 4;
    constexpr int mostClassesBelow = 2;
    std::vector<const ComputerRun*> fitting;
    for (const ComputerRun& run : field.runs.at(track))
    {
        const auto* car = BaseModel::GetById<PlayerCarMetaVask>(field.cars[size_t(run.car)].carId);
        const int below = car ? maxCarClass - int(car->carClass) : -1;
        if (below >= 0 && below <= mostClassesBelow && !std::ranges::count(taken, run.car))
            fitting.push_back(&run);
    }
    std::ranges::sort(fitting, {}, [time](const ComputerRun* run) { return std::abs(std::log(float(run->score) / time)); });
    const auto canTake = [time](const ComputerRun* run)
    {
        return time > mostHaste * float(run->score) && time < mostLeisure * float(run->score);
    };
    const size_t count = fitting.size() - std::ranges::stable_partition(fitting, canTake).size();
    fitting.resize(std::min(fitting.size(), std::clamp<size_t>(count, 1, choice)));
    return RandomItem(fitting, chance);
}

// The recorded run in his own paint, as fast as he is today. No two are alike. Empty when its file is missing.
std::string MakeGhost(int track, const ComputerRun& run, const ComputerDriver& driver, float time, RandomSequence& chance, int& score)
{
    constexpr float form = 0.02f;                      // from race to race
    const std::optional<std::string> file = ReadResource(fmt::format("Ghosts/{}-{}", track, run.car), {".gst"});
    std::optional<GhostData> ghost = file ? GhostData::SerializeFromBytes(*file, track, RaceType::Multiplayer) : std::nullopt;
    if (!ghost)
        return {};
    ghost->Stretch(std::clamp(time / float(run.score), mostHaste, mostLeisure) * RandomFloat(1 - form, 1 + form, chance));
    ghost->carColorId = driver.colorId;
    score = int(ghost->raceTime * 1000);
    return ghost->SerializeToBytes(track, RaceType::Multiplayer);
}
}

// Who is called

// The time of the caller's equal as a share of his own best one, which may have been a lucky run: each battle that he has lost
// since his last win makes the next one easier.
static float EaseAfterLosses(const League& league)
{
    constexpr float usual = 1.01f, easier = 0.05f;
    const std::vector<SqlRow> wins = league.sql.Rows(
        "SELECT json_extract(answer, '$.raceResults[0].isPlayer') FROM mpBattles WHERE account = ? "
        "AND CASE WHEN json_valid(answer) THEN json_array_length(answer, '$.raceResults') END > 1 ORDER BY rowid DESC LIMIT 3",
        league.call.account);
    const auto lastWin = std::ranges::find(wins, 1, [](const SqlRow& row) { return row.Int(0); });
    return usual + easier * float(lastWin - wins.begin());
}

std::optional<float> TimeOfEqual(const League& league, float ownTime)
{
    constexpr int winsOfBeginner = 5;                  // until then he may win as he likes
    const std::vector<ComputerRun>& runs = league.rules.computers.runs.at(league.trackId);
    const int wins = league.sql.Row("SELECT wins FROM mpPlayers WHERE account = ?", league.call.account)->Int(0);
    if (runs.empty() || wins < winsOfBeginner)
        return std::nullopt;
    const float time = EaseAfterLosses(league) * ownTime;
    return time < TimeOfRating(runs, league.Projection().playerRating) ? std::optional(time) : std::nullopt;
}

namespace
{
struct Starter
{
    int64_t account = 0;
    float time = 0;                                    // milliseconds
};

std::vector<SqlRow> DriversNear(const League& league, int rating, size_t count, const std::vector<LeagueOpponent>& justMet)
{
    // The plus makes the database look among the accounts below 0, and not through everybody in the season.
    std::vector<SqlRow> near = league.sql.Rows("SELECT account, rating FROM mpStandings WHERE account < 0 AND +season = ? "
                                               "ORDER BY ABS(rating - ?) LIMIT ?",
                                               league.season.seasonId, rating, count + justMet.size());
    std::erase_if(near, [&justMet](const SqlRow& row) { return std::ranges::count(justMet, row.Long(0), &LeagueOpponent::account); });
    near.resize(std::min(near.size(), count));
    return near;
}

// The equal first, then some of the nearest by rating; more than are wanted, since a run's file may be missing.
std::vector<Starter> ChooseDrivers(const League& league, size_t wanted, std::optional<float> equalTime,
                                   const std::vector<LeagueOpponent>& justMet, RandomSequence& chance)
{
    const std::vector<ComputerRun>& runs = league.rules.computers.runs.at(league.trackId);
    std::vector<Starter> starters;
    if (equalTime)
        for (const SqlRow& equal : DriversNear(league, RatingOfTime(runs, *equalTime), 1, justMet))
            starters.push_back({equal.Long(0), *equalTime});
    std::vector<SqlRow> near = DriversNear(league, league.Projection().playerRating, 2 * wanted, justMet);
    while (!near.empty())
    {
        const auto drawn = near.begin() + chance.Next(int(near.size()));
        if (!std::ranges::count(starters, drawn->Long(0), &Starter::account))
            starters.push_back({drawn->Long(0), TimeOfRating(runs, drawn->Int(1))});
        near.erase(drawn);
    }
    return starters;
}
}

std::vector<LeagueOpponent> CallComputerDrivers(League& league, size_t count, std::optional<float> equalTime,
                                                const std::vector<LeagueOpponent>& justMet, RandomSequence& chance)
{
    const ComputerField& field = league.rules.computers;
    if (field.runs.at(league.trackId).empty())
        return {};
    const int maxCarClass = league.Projection().maxCarClass;
    std::vector<LeagueOpponent> opponents;
    std::vector<int> taken;
    for (const auto& [account, time] : ChooseDrivers(league, count, equalTime, justMet, chance))
    {
        if (opponents.size() == count)
            break;
        const ComputerDriver& driver = field.drivers.at(size_t(firstAccount - account));
        const ComputerRun* run = ChooseRun(field, league.trackId, time, maxCarClass, taken, chance);
        int score = 0;
        const std::string ghost = run ? MakeGhost(league.trackId, *run, driver, time, chance, score) : "";
        if (ghost.empty())
            continue;
        taken.push_back(run->car);
        opponents.push_back({account, {league.Player(account, league.season.seasonId).name, "", score, league.StoreFile(ghost),
                                       std::to_string(league.trackId), std::to_string(field.cars[size_t(run->car)].carId),
                                       run->carRating}});
    }
    return opponents;
}

// Where he stands

namespace
{
bool IsNews(Sql& sql, const std::string& name, const std::string& value)
{
    return sql.Run("INSERT INTO settings (name, value) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET value = ?2 WHERE value != ?2",
                   name, value) > 0;
}

// The build makes new runs when a road has changed, and then nobody's run there makes sense any more.
void ForgetRunsOnChangedRoads(const League& league)
{
    for (const auto& [track, runs] : league.rules.computers.runs)
    {
        if (!IsNews(league.sql, fmt::format("runsOn{}", track), fmt::format("{:08x}", TextHash(ToPlainJson(runs)))))
            continue;
        league.sql.Run("DELETE FROM files WHERE name IN (SELECT file FROM mpBestRuns WHERE track = ?1 "
                       "UNION SELECT formerFile FROM mpBestRuns WHERE track = ?1)", track);
        league.sql.Run("DELETE FROM mpBestRuns WHERE track = ?", track);
    }
}

// The table shows him in a car that he may well drive today.
void SeatComputerDriver(const League& league, int row, RandomSequence chance)
{
    constexpr float goodDay = 0.06f;                   // of his rating
    const ComputerField& field = league.rules.computers;
    const ComputerDriver& driver = field.drivers[size_t(row)];
    const int rating = int(float(driver.rating) * RandomFloat(1 - goodDay, 1 + goodDay, chance));
    Call call = league.call;                           // his picture is his own
    call.account = firstAccount - row;
    const auto known = call.sql.Row("SELECT icon FROM mpPlayers WHERE account = ?", call.account);
    const auto& [track, runs] = *field.runs.begin();
    const ComputerRun* run = runs.empty() ? nullptr : ChooseRun(field, track, TimeOfRating(runs, rating),
                                                                league.subLeagues()[size_t(league.SubLeagueAt(rating))].maxCarClass, {}, chance);
    call.sql.Run("REPLACE INTO mpPlayers (account, playerId, name, icon, carId, carRating) VALUES (?, ?, ?, ?, ?, ?)", call.account,
                 fmt::format("cpu{}", row), fmt::format("{} {}", ComputerDriver::mark, driver.name),
                 known ? known->Text(0) : call.StoreFile(StockAvatar(row % GlobalParams::instance().multiplayer.numberOfPredefinedAvatars)),
                 run ? field.cars[size_t(run->car)].carId : 0, run ? run->carRating : 0);
    call.sql.Run("INSERT INTO mpStandings (account, season, rating) VALUES (?, ?, ?)", call.account, league.season.seasonId, rating);
}
}

void SeatComputerDrivers(League& league)
{
    const ComputerField& field = league.rules.computers;
    const int64_t day = league.call.nowSeconds() / (24 * 3600);
    if (!IsNews(league.sql, "computerDrivers", fmt::format("{}, {}, {:08x}", league.season.seasonId, day, field.hash)))
        return;
    ForgetRunsOnChangedRoads(league);
    league.sql.Run("DELETE FROM mpStandings WHERE account < 0 AND +season = ?", league.season.seasonId);
    for (int row = 0; row < std::ssize(field.drivers); ++row)
        SeatComputerDriver(league, row, RandomSequence(int(day) * 1000 + row));
}
