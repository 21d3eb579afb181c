// A battle from its start to its results. All that the game says of it is a claim.
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "race/ghosts/GhostData.h"
#include "server/league/League.h"

struct BattleTerms                                     // as they were at its start; the finish goes by these alone
{
    int seasonId = 0, trackId = 0, subLeague = 0;
    int64_t startedAt = 0;                             // seconds
    int carId = 0, carClass = 0, carRating = 0;
    std::vector<LeagueOpponent> opponents;             // none in a qualification
};

DESCRIBE(LeagueOpponent, FIELD(account), FIELD(ghost));
DESCRIBE(BattleTerms, FIELD(seasonId), FIELD(trackId), FIELD(subLeague), FIELD(startedAt), FIELD(carId), FIELD(carClass),
         FIELD(carRating), FIELD(opponents));

namespace
{
constexpr int battlesKeptForAccount = 20;
constexpr int mostCarRating = 1000;

template<class Record>
Record StoredInBattle(const std::string& json)
{
    Record record;
    if (!FromPlainJson(json, record))
        throw std::runtime_error("a stored battle is damaged");
    return record;
}

// The start

// Some of the nearest players.
std::vector<LeagueOpponent> ChoosePlayers(const League& league, const RestMpLobbyProjection& standing, size_t wanted, RandomSequence& chance)
{
    const int version = GhostData::staticGhostVersion(), within = league.rules.opponentsWithin, rating = standing.playerRating;
    const int track = league.trackId, season = league.season.seasonId;
    const char* const aboveAndBelow[] = {
        "SELECT account, rating FROM mpGhosts WHERE track = ?1 AND season = ?2 AND version = ?3 AND carClass = ?4 "
        "AND rating > ?5 AND rating <= ?5 + ?6 AND account != ?7 ORDER BY rating LIMIT ?8",
        "SELECT account, rating FROM mpGhosts WHERE track = ?1 AND season = ?2 AND version = ?3 AND carClass = ?4 "
        "AND rating <= ?5 AND rating >= ?5 - ?6 AND account != ?7 ORDER BY rating DESC LIMIT ?8",
    };
    std::vector<SqlRow> near;
    for (int carClass = 1; carClass <= standing.maxCarClass; ++carClass)
        for (const char* side : aboveAndBelow)
            std::ranges::move(league.sql.Rows(side, track, season, version, carClass, rating, within, league.call.account, 2 * wanted),
                              std::back_inserter(near));
    std::ranges::stable_sort(near, {}, [rating](const SqlRow& row) { return std::abs(row.Int(1) - rating); });
    near.resize(std::min(near.size(), 3 * wanted));

    std::vector<LeagueOpponent> players;
    while (players.size() < wanted && !near.empty())
    {
        const auto drawn = near.begin() + chance.Next(int(near.size()));
        players.push_back({drawn->Long(0), league.BestGhost(drawn->Long(0), track).value()});
        near.erase(drawn);
    }
    return players;
}

// Whom he has met in his last two battles.
std::vector<LeagueOpponent> JustMet(const League& league)
{
    std::vector<LeagueOpponent> met;
    for (const SqlRow& row : league.sql.Rows("SELECT terms FROM mpBattles WHERE account = ? ORDER BY rowid DESC LIMIT 2", league.call.account))
        std::ranges::move(StoredInBattle<BattleTerms>(row.Text(0)).opponents, std::back_inserter(met));
    return met;
}

// The end

struct FinishedRun
{
    int score = 0;                                     // milliseconds
    std::string_view ghost;
};

// Why nobody can have driven so; null when somebody can.
const char* DoubtAboutRun(const FinishedRun& run, const BattleTerms& terms, int64_t now)
{
    constexpr float fastest = 140;                     // m/s, far beyond any car
    constexpr float shortestWay = 0.9f;                // of the track's length: the grid stands behind its start, and bends are cut
    constexpr int clocksDiffer = 2;                    // seconds

    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(terms.trackId);
    const std::optional<GhostData> ghost = GhostData::SerializeFromBytes(run.ghost, terms.trackId, RaceType::Multiplayer);
    const float time = float(run.score) / 1000;
    if (!stage || !ghost)
        return "the ghost cannot be read";
    if (ghost->carId != terms.carId || ghost->seed != stage->levelSeed)
        return "the ghost is of another car or road";
    if (time > float(now - terms.startedAt + clocksDiffer))
        return "less time has passed since the start";
    if (std::abs(ghost->raceTime - time) > 0.01 || ghost->position.keys().back().time < time - 0.1f)
        return "the ghost has another time";

    float way = 0;
    for (float from = 0; from < time; ++from)          // second by second, so that being put back on the road is no jump
    {
        const float to = std::min(from + 1, time);
        const float step = glm::distance(ghost->position.ReadValue(from, {}), ghost->position.ReadValue(to, {}));
        if (!(step <= fastest))
            return "the ghost is faster than any car";
        way += step;
    }
    return way < shortestWay * float(stage->finishDistance) ? "the ghost does not reach the finish" : nullptr;
}

// The file before it stays for one more turn, since another player may be about to fetch it.
void KeepIfBest(League& league, const std::string& raceId, const BattleTerms& terms, const FinishedRun& run)
{
    Call& call = league.call;
    if (const std::optional<RestMpGhost> best = league.BestGhost(call.account, terms.trackId); best && best->score <= run.score)
        return;
    const auto old = league.sql.Row("SELECT file, formerFile FROM mpGhosts WHERE account = ? AND track = ?",
                                    call.account, terms.trackId);
    if (old)
        call.RemoveFile(old->Text(1));
    league.sql.Run("REPLACE INTO mpGhosts VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", call.account, terms.trackId, terms.seasonId,
                   GhostData::staticGhostVersion(), league.Projection().playerRating, terms.carId, terms.carClass, terms.carRating,
                   run.score, raceId, call.StoreFile(run.ghost), old ? old->Text(0) : "");
}

// Each sub-league pays once a season, however often he falls out of it and comes back.
void GrantSubLeague(League& league, std::vector<RestRewardDescribed>& rewards)
{
    const int reached = league.Projection().playerSubLeagueIndex;
    if (league.sql.Run("UPDATE mpStandings SET bestSubLeague = ?1 WHERE account = ?2 AND season = ?3 AND bestSubLeague < ?1", reached,
                       league.call.account, league.season.seasonId) > 0)
        rewards.push_back({reached, ToString(RestMpRewardReason::SL_ENTER), league.subLeagues()[size_t(reached)].oneTimeEnterReward});
}

RestMpFinishBattlePlayerInfo ResultOfRacer(const League& league, int64_t account, int score, std::string carStringId, int carRating)
{
    RestMpFinishBattlePlayerInfo result(league.Player(account, league.season.seasonId));
    result.score = score;
    result.carStringId = std::move(carStringId);
    result.carRating = carRating;
    return result;
}

// Who has left, and so brings no run, is last and gets nothing. A race that its season's end has overtaken moves no rating.
RestMpFinishBattleResult CloseBattle(League& league, const std::string& raceId, BattleTerms terms,
                                     const std::optional<FinishedRun>& run)
{
    const int64_t account = league.call.account;
    const bool isInSeason = terms.seasonId == league.season.seasonId;
    std::ranges::stable_sort(terms.opponents, {}, [](const LeagueOpponent& opponent) { return opponent.ghost.score; });
    const auto isAhead = [&run](const LeagueOpponent& opponent) { return !run || opponent.ghost.score < run->score; };
    const auto ahead = std::ranges::count_if(terms.opponents, isAhead);

    int ratingDif = 0;
    std::vector<RestRewardDescribed> rewards;
    if (!terms.opponents.empty())
    {
        const auto& places = league.subLeagues().at(size_t(terms.subLeague)).finishPlaceConfigs;
        const RestMpFinishingPlaceConfig& place = run ? places.at(size_t(ahead)) : places.back();
        ratingDif = isInSeason ? league.AddRating(run ? place.rp4Place : std::min(place.rp4Place, 0)) : 0;
        league.sql.Run("UPDATE mpPlayers SET battles = battles + 1, wins = wins + ? WHERE account = ?", ahead == 0, account);
        if (run)
            rewards.push_back({int(ahead) + 1, ToString(RestMpRewardReason::BATTLE), place.reward4Place});
        GrantSubLeague(league, rewards);
    }
    if (run && isInSeason)
    {
        league.sql.Run("UPDATE mpStandings SET hasRaced = 1 WHERE account = ? AND season = ?", account, terms.seasonId);
        KeepIfBest(league, raceId, terms, *run);
    }

    std::vector<RestMpFinishBattlePlayerInfo> racers;
    for (const auto& [opponent, ghost] : terms.opponents)
    {
        if (opponent < 0)
            league.call.RemoveFile(ghost.ghostUrl);
        racers.push_back(ResultOfRacer(league, opponent, ghost.score, ghost.carStringId, ghost.carRating));
    }
    auto own = ResultOfRacer(league, account, run ? run->score : 0, std::to_string(terms.carId), terms.carRating);
    own.playerRatingDif = ratingDif;
    racers.insert(racers.begin() + ahead, own);
    RestMpFinishBattleResult result{std::move(racers), league.Projection(), league.BestGhost(account, terms.trackId)};
    result.projection->lastObtainedRewards = std::move(rewards);
    league.sql.Run("UPDATE mpBattles SET answer = ? WHERE raceId = ?", ToPlainJson(result), raceId);
    return result;
}

// The first end of a battle is its only one; whatever comes later gets that answer again.
RestMpFinishBattleResult EndBattle(League& league, bool isFinished)
{
    constexpr int longestRace = 3'600'000;             // milliseconds
    Call& call = league.call;
    const std::string& raceId = call.Text("raceId");
    const auto battle = league.sql.Row("SELECT terms, answer FROM mpBattles WHERE raceId = ? AND account = ?", raceId, call.account);
    if (!battle)
        throw LeagueRefusal(MultiplayerErrors::UNKNOWN_RACE);
    if (!battle->Text(1).empty())
        return StoredInBattle<RestMpFinishBattleResult>(battle->Text(1));
    const BattleTerms terms = StoredInBattle<BattleTerms>(battle->Text(0));
    if (!isFinished)
        return CloseBattle(league, raceId, terms, {});
    const FinishedRun run{call.Int("score", 1, longestRace), call.Bytes("ghost", Requests::mostGhostBytes)};
    if (const char* doubt = DoubtAboutRun(run, terms, call.nowSeconds()))
        throw LeagueRefusal(MultiplayerErrors::SCORE_REFUSED, doubt);
    return CloseBattle(league, raceId, terms, run);
}
}

RestMpStartBattleResult StartBattle(League& league)
{
    Call& call = league.call;
    if (call.Int("ghostVersion") != GhostData::staticGhostVersion())
        throw LeagueRefusal(GameErrors::WRONG_VERSION, "this server reads another version of ghosts");
    const RestMpLobbyProjection standing = league.Projection();
    const auto* car = BaseModel::GetById<PlayerCarMetaVask>(call.Int("carId"));
    if (!car || !car->isVisible || int(car->carClass) > standing.maxCarClass ||
        std::ranges::count(league.config.disabledCarsList, car->id()))
        throw LeagueRefusal(MultiplayerErrors::CAR_REFUSED);
    CancelOpenBattle(league);

    BattleTerms terms{league.season.seasonId, league.trackId, standing.playerSubLeagueIndex, call.nowSeconds(), car->id(),
                      int(car->carClass), call.Int("carRating", 0, mostCarRating)};
    RestMpStartBattleResult start{RandomName(), std::to_string(league.trackId), std::vector<RestMpStartBattlePlayer>()};
    if (league.BestGhost(call.account, league.trackId))                // he has qualified
    {
        const size_t wanted = size_t(league.config.maxOppCountPerRace);
        RandomSequence chance(int(TextHash(start.raceId)));
        const std::optional<float> equalTime = TimeOfEqual(league);
        terms.opponents = ChoosePlayers(league, standing, wanted - equalTime.has_value(), chance);
        std::ranges::move(CallComputerDrivers(league, wanted - terms.opponents.size(), equalTime, JustMet(league), chance),
                          std::back_inserter(terms.opponents));
    }
    for (const auto& [account, ghost] : terms.opponents)
    {
        RestMpPlayerInfo owner = league.Player(account, terms.seasonId);
        owner.carStringId = ghost.carStringId;
        owner.carRating = ghost.carRating;
        start.opponents->push_back({owner, ghost});
    }
    start.isQualiRun = terms.opponents.empty();

    league.sql.Run("UPDATE mpPlayers SET carId = ?, carRating = ? WHERE account = ?", terms.carId, terms.carRating, call.account);
    league.sql.Run("INSERT INTO mpBattles VALUES (?, ?, ?, NULL)", start.raceId, call.account, ToPlainJson(terms));
    league.sql.Run("DELETE FROM mpBattles WHERE rowid IN (SELECT rowid FROM mpBattles WHERE account = ? "
                   "ORDER BY rowid DESC LIMIT -1 OFFSET ?)", call.account, battlesKeptForAccount);
    return start;
}

RestMpFinishBattleResult FinishBattle(League& league) { return EndBattle(league, true); }
RestMpFinishBattleResult CancelBattle(League& league) { return EndBattle(league, false); }

void CancelOpenBattle(League& league)
{
    const auto open = league.sql.Row("SELECT raceId, terms FROM mpBattles WHERE account = ? AND answer IS NULL", league.call.account);
    if (open)
        CloseBattle(league, open->Text(0), StoredInBattle<BattleTerms>(open->Text(1)), {});
}
