// A battle from its start to its results. All that the game says of it is a claim.
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "data/records/UpgradeRecords.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "race/ghosts/GhostData.h"
#include "server/league/League.h"
#include "server/league/Runs.h"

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

// A damaged one counts as empty, or its player could never enter the league again.
template<class Record>
Record StoredInBattle(const std::string& json)
{
    Record record;
    return FromPlainJson(json, record) ? record : Record();
}

// The entry of a battle's terms, or the last one: the rules may have become shorter since its start.
const auto& EntryOrLast(const auto& entries, int64_t index)
{
    return entries[std::min(size_t(index), entries.size() - 1)];
}

// The start

int RatingWithAllParts(const PlayerCarMetaVask& car)
{
    int rating = car.baseRating;
    for (const UpgradeMetaVask& part : BaseModel::QueryAll<UpgradeMetaVask>())
        rating += part.rating;
    return rating;
}

// The people who took about as long here as he does, each with his run that comes nearest. Whose friends are all far faster or slower
// meets one of them, and has the other places for computer drivers of his own speed.
std::vector<LeagueOpponent> ChoosePlayers(const League& league, float ownTime, size_t wanted)
{
    constexpr float farAway = 0.1f;                    // of his own time
    constexpr int mostRunsOfOne = 6;                   // one in each class of cars
    std::vector<SqlRow> runs;
    for (const char* list : {
        "SELECT account, carClass, ?1 - score FROM mpBestRuns WHERE track = ?2 AND version = ?3 AND account != ?4 AND score < ?1 "
        "ORDER BY score DESC LIMIT ?5",
        "SELECT account, carClass, score - ?1 FROM mpBestRuns WHERE track = ?2 AND version = ?3 AND account != ?4 AND score >= ?1 "
        "ORDER BY score LIMIT ?5"})
        std::ranges::move(league.sql.Rows(list, int(ownTime), league.trackId, GhostData::staticGhostVersion(), league.call.account,
                                          wanted * mostRunsOfOne), std::back_inserter(runs));
    std::ranges::stable_sort(runs, {}, [](const SqlRow& run) { return run.Int(2); });
    std::vector<LeagueOpponent> players;
    for (const SqlRow& run : runs)
    {
        if (players.size() == wanted || (!players.empty() && float(run.Int(2)) > farAway * ownTime))
            break;
        if (!std::ranges::count(players, run.Long(0), &LeagueOpponent::account))
            if (std::optional<RestMpGhost> ghost = league.GhostOf(run.Long(0), league.trackId, run.Int(1)))
                players.push_back({run.Long(0), *std::move(ghost)});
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
    GhostData ghost;
};

// A score needs a ghost of that time, car and road, and no less time since the start than it says.
FinishedRun ReadRun(const Call& call, const BattleTerms& terms, const ComputerField& computers)
{
    constexpr int longestRace = 3'600'000;             // milliseconds
    constexpr int clocksDiffer = 2;                    // seconds
    constexpr float longestRunOut = 5;                 // seconds behind the finish
    constexpr float poses = 0.1f;                      // seconds: a third of the bytes, and nobody sees it
    const auto refuse = [](const char* doubt) { throw LeagueRefusal(MultiplayerErrors::SCORE_REFUSED, doubt); };
    const int score = call.Int("score", 1, longestRace);
    const float time = float(score) / 1000;
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(terms.trackId);
    std::optional<GhostData> ghost = GhostData::SerializeFromBytes(call.Bytes("ghost", Requests::mostGhostBytes), terms.trackId,
                                                                   RaceType::Multiplayer);
    if (!stage || !ghost)
        refuse("the ghost cannot be read");
    if (ghost->carId != terms.carId || ghost->seed != stage->levelSeed)
        refuse("the ghost is of another car or road");
    if (time > float(call.nowSeconds() - terms.startedAt + clocksDiffer))
        refuse("less time has passed since the start");
    ghost->position.Thin(poses);                       // first, so that what others get is what is looked at
    ghost->velocity.Thin(poses);
    const float end = ghost->position.keys().back().time;
    if (std::abs(ghost->raceTime - time) > 0.01 || end < time - 0.1f || end > time + longestRunOut)
        refuse("the ghost has another time");
    if (const char* doubt = DoubtAboutRun(*ghost, terms.trackId, computers))
        refuse(doubt);
    return {score, std::move(*ghost)};
}

// In each class of cars one ghost waits for others. The file before it stays for one more turn, since another player may be about to
// fetch it.
void KeepIfBest(League& league, const std::string& raceId, const BattleTerms& terms, FinishedRun run)
{
    Call& call = league.call;
    const auto old = league.sql.Row("SELECT file, formerFile, score, season = ? AND version = ? FROM mpBestRuns "
                                    "WHERE account = ? AND track = ? AND carClass = ?", terms.seasonId, GhostData::staticGhostVersion(),
                                    call.account, terms.trackId, terms.carClass);
    if (old && old->Int(3) && old->Int(2) <= run.score)
        return;
    if (old)
        call.RemoveFile(old->Text(1));
    const std::string file = league.StoreFile(run.ghost.SerializeToBytes(terms.trackId, RaceType::Multiplayer));
    league.sql.Run("REPLACE INTO mpBestRuns (account, track, carClass, season, version, carId, carRating, score, raceId, file, formerFile) "
                   "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", call.account, terms.trackId, terms.carClass, terms.seasonId,
                   GhostData::staticGhostVersion(), terms.carId, terms.carRating, run.score, raceId, file, old ? old->Text(0) : "");
}

// Each sub-league pays once a season, however often he falls out of it and comes back. His first race pays for all that he has begun
// the season above.
void GrantSubLeagues(League& league, std::vector<RestRewardDescribed>& rewards)
{
    const int paid = league.sql.Row("SELECT bestSubLeague FROM mpStandings WHERE account = ? AND season = ?", league.call.account,
                                    league.season.seasonId)->Int(0);
    const int reached = league.Projection().playerSubLeagueIndex;
    if (reached <= paid)
        return;
    RestReward sum;
    for (int subLeague = paid + 1; subLeague <= reached; ++subLeague)
    {
        const RestReward& reward = league.subLeagues()[size_t(subLeague)].oneTimeEnterReward;
        sum.soft += reward.soft;
        sum.hard += reward.hard;
        sum.dropItems.insert(sum.dropItems.end(), reward.dropItems.begin(), reward.dropItems.end());
        sum.carDrawings.insert(sum.carDrawings.end(), reward.carDrawings.begin(), reward.carDrawings.end());
    }
    rewards.push_back({reached, ToString(RestMpRewardReason::SL_ENTER), std::move(sum)});
    league.sql.Run("UPDATE mpStandings SET bestSubLeague = ? WHERE account = ? AND season = ?", reached, league.call.account,
                   league.season.seasonId);
}

RestMpFinishBattlePlayerInfo ResultOfRacer(const League& league, int64_t account, int score, std::string carStringId, int carRating)
{
    RestMpFinishBattlePlayerInfo result(league.Player(account, league.season.seasonId));
    result.score = score;
    result.carStringId = std::move(carStringId);
    result.carRating = carRating;
    return result;
}

// Who has left, and so brings no run, is last and gets nothing. Else he is paid for his place among the computer drivers: people who
// were faster cost him nothing. A race that its season's end has overtaken moves no rating.
RestMpFinishBattleResult CloseBattle(League& league, const std::string& raceId, BattleTerms terms,
                                     const std::optional<FinishedRun>& run)
{
    const int64_t account = league.call.account;
    const bool isInSeason = terms.seasonId == league.season.seasonId;
    std::ranges::stable_sort(terms.opponents, {}, [](const LeagueOpponent& opponent) { return opponent.ghost.score; });
    const auto isAhead = [&run](const LeagueOpponent& opponent) { return !run || opponent.ghost.score < run->score; };
    const auto ahead = std::ranges::count_if(terms.opponents, isAhead);
    const auto computersAhead = std::ranges::count_if(terms.opponents, [&isAhead](const LeagueOpponent& opponent)
    {
        return opponent.account < 0 && isAhead(opponent);
    });

    int ratingDif = 0;
    std::vector<RestRewardDescribed> rewards;
    if (!terms.opponents.empty())
    {
        const auto& places = EntryOrLast(league.subLeagues(), terms.subLeague).finishPlaceConfigs;
        const RestMpFinishingPlaceConfig& place = run ? EntryOrLast(places, computersAhead) : places.back();
        ratingDif = isInSeason ? league.AddRating(run ? place.rp4Place : std::min(place.rp4Place, 0)) : 0;
        league.sql.Run("UPDATE mpPlayers SET battles = battles + 1, wins = wins + ? WHERE account = ?", ahead == 0, account);
        if (run)
            rewards.push_back({int(computersAhead) + 1, ToString(RestMpRewardReason::BATTLE), place.reward4Place});
    }
    if (run && isInSeason)
    {
        league.sql.Run("UPDATE mpStandings SET hasRaced = hasRaced + 1 WHERE account = ? AND season = ?", account, terms.seasonId);
        KeepIfBest(league, raceId, terms, *run);
        GrantSubLeagues(league, rewards);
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
    RestMpFinishBattleResult result{std::move(racers), league.Projection(), league.BestGhost(terms.trackId)};
    result.projection->lastObtainedRewards = std::move(rewards);
    league.sql.Run("UPDATE mpBattles SET answer = ? WHERE raceId = ?", ToPlainJson(result), raceId);
    return result;
}

// The first end of a battle is its only one; whatever comes later gets that answer again.
RestMpFinishBattleResult EndBattle(League& league, bool isFinished)
{
    Call& call = league.call;
    const std::string& raceId = call.Text("raceId");
    const auto battle = league.sql.Row("SELECT terms, answer FROM mpBattles WHERE raceId = ? AND account = ?", raceId, call.account);
    if (!battle)
        throw LeagueRefusal(MultiplayerErrors::UNKNOWN_RACE);
    if (!battle->Text(1).empty())
        return StoredInBattle<RestMpFinishBattleResult>(battle->Text(1));
    const BattleTerms terms = StoredInBattle<BattleTerms>(battle->Text(0));
    return CloseBattle(league, raceId, terms, isFinished ? std::optional(ReadRun(call, terms, league.rules.computers)) : std::nullopt);
}
}

// Who starts another has left it. Nothing else ends it for him: he may be driving it on one computer while the lobby is open on another.
static void CancelOpenBattle(League& league)
{
    const auto open = league.sql.Row("SELECT raceId, terms FROM mpBattles WHERE account = ? AND answer IS NULL", league.call.account);
    if (open)
        CloseBattle(league, open->Text(0), StoredInBattle<BattleTerms>(open->Text(1)), {});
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
                      int(car->carClass), std::min(call.Int("carRating", 0), RatingWithAllParts(*car))};
    RestMpStartBattleResult start{RandomName(), std::to_string(league.trackId), std::vector<RestMpStartBattlePlayer>()};
    if (const std::optional<float> ownTime = league.OwnTime(terms.carClass))               // he has qualified
    {
        const size_t wanted = size_t(league.config.maxOppCountPerRace);
        RandomSequence chance(int(TextHash(start.raceId)));
        terms.opponents = ChoosePlayers(league, *ownTime, wanted / 2);
        std::ranges::move(CallComputerDrivers(league, wanted - terms.opponents.size(), TimeOfEqual(league, *ownTime), JustMet(league),
                                              chance), std::back_inserter(terms.opponents));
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
    league.sql.Run("INSERT INTO mpBattles (raceId, account, terms) VALUES (?, ?, ?)", start.raceId, call.account,
                   ToPlainJson(terms));
    league.sql.Run("DELETE FROM mpBattles WHERE rowid IN (SELECT rowid FROM mpBattles WHERE account = ? "
                   "ORDER BY rowid DESC LIMIT -1 OFFSET ?)", call.account, battlesKeptForAccount);
    return start;
}

RestMpFinishBattleResult FinishBattle(League& league) { return EndBattle(league, true); }
RestMpFinishBattleResult CancelBattle(League& league) { return EndBattle(league, false); }
