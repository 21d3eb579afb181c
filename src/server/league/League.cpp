/*
 * Works out the running season from the clock, gives the caller his place in it and ranks the
 * players by rating. A League is built from a Call and the loaded rules, and its constructor
 * settles the number of the season. Join then writes the caller's row in mpStandings and picks his
 * track; Projection, and what is built on it, needs that row. Triggers on mpStandings keep
 * mpRatingCounts in step with each change of rating, and Ranked sums those counts into positions.
 * Best runs lie in mpBestRuns, one for each account, track and car class.
 */
#include "server/league/League.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/Texts.h"
#include "race/ghosts/GhostData.h"

// The member `computers` is left out here, since Load fills it from another file.
DESCRIBE(LeagueRules, FIELD(season), FIELD(consolationRewards));

// A position is a sum over mpRatingCounts, which has a row for each rating and not for each player.
const char* const League::tables = R"(
    CREATE TABLE IF NOT EXISTS mpPlayers (account INTEGER PRIMARY KEY, playerId TEXT NOT NULL, name TEXT NOT NULL, icon TEXT NOT NULL,
        carId INTEGER NOT NULL DEFAULT 0, carRating INTEGER NOT NULL DEFAULT 0, wins INTEGER NOT NULL DEFAULT 0,
        battles INTEGER NOT NULL DEFAULT 0);

    CREATE TABLE IF NOT EXISTS mpStandings (account INTEGER NOT NULL, season INTEGER NOT NULL, rating INTEGER NOT NULL DEFAULT 0,
        bestSubLeague INTEGER NOT NULL DEFAULT 0, hasRaced INTEGER NOT NULL DEFAULT 0, isPaid INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (account, season)) WITHOUT ROWID;  -- hasRaced: how often
    CREATE INDEX IF NOT EXISTS mpStandingsByRating ON mpStandings (season, rating, account);

    CREATE TABLE IF NOT EXISTS mpRatingCounts (season INTEGER NOT NULL, rating INTEGER NOT NULL, players INTEGER NOT NULL,
        PRIMARY KEY (season, rating)) WITHOUT ROWID;
    CREATE TRIGGER IF NOT EXISTS mpJoined AFTER INSERT ON mpStandings BEGIN
        INSERT INTO mpRatingCounts VALUES (new.season, new.rating, 1) ON CONFLICT DO UPDATE SET players = players + 1;
    END;
    CREATE TRIGGER IF NOT EXISTS mpLeft AFTER DELETE ON mpStandings BEGIN
        UPDATE mpRatingCounts SET players = players - 1 WHERE season = old.season AND rating = old.rating;
    END;
    CREATE TRIGGER IF NOT EXISTS mpRatingMoved AFTER UPDATE OF rating ON mpStandings BEGIN
        UPDATE mpRatingCounts SET players = players - 1 WHERE season = old.season AND rating = old.rating;
        INSERT INTO mpRatingCounts VALUES (new.season, new.rating, 1) ON CONFLICT DO UPDATE SET players = players + 1;
    END;

    CREATE TABLE IF NOT EXISTS mpBestRuns (account INTEGER NOT NULL, track INTEGER NOT NULL, carClass INTEGER NOT NULL,
        season INTEGER NOT NULL, version INTEGER NOT NULL, carId INTEGER NOT NULL, carRating INTEGER NOT NULL,
        score INTEGER NOT NULL, raceId TEXT NOT NULL, file TEXT NOT NULL, formerFile TEXT NOT NULL,
        PRIMARY KEY (account, track, carClass));
    CREATE INDEX IF NOT EXISTS mpBestRunsByScore ON mpBestRuns (track, version, score, account, carClass);

    CREATE TABLE IF NOT EXISTS mpNames (look TEXT PRIMARY KEY, account INTEGER NOT NULL UNIQUE);

    CREATE TABLE IF NOT EXISTS mpBattles (raceId TEXT PRIMARY KEY, account INTEGER NOT NULL, terms TEXT NOT NULL, answer TEXT);
    CREATE INDEX IF NOT EXISTS mpBattlesOfAccount ON mpBattles (account);
)";

std::optional<LeagueRules> LeagueRules::Load()
{
    // An unreadable file counts as empty text, so it ends in the same warning as a damaged one.
    LeagueRules rules;
    const RestMpSeasonConfig& season = rules.season;
    const auto isSound = [&season](const RestMpSubLeagueConfig& subLeague)
    {
        // The player himself takes a finish place too: with 4 opponents there must be at least 5
        // places.
        return std::ssize(subLeague.finishPlaceConfigs) > season.maxOppCountPerRace;
    };
    // The order matters: front() below needs the test that leagueConfigs is not empty. Later code
    // divides by the season's length and by the number of tracks, so neither may be 0.
    if (FromPlainJson(ReadResource("Settings/Leagues", {".json"}).value_or(""), rules) && season.maxOppCountPerRace > 0 &&
        season.seasonDurationSeconds > 0 && !season.trackList.empty() && !season.leagueConfigs.empty())
        if (const auto& all = season.leagueConfigs.front().subLeagueConfigs; !all.empty() && std::ranges::all_of(all, isSound))
        {
            rules.computers = ComputerField::Load(season.trackList);
            return rules;
        }
    LogWarning("[Server] There is no league: Settings/Leagues.json is missing, damaged or incomplete");
    return std::nullopt;
}

// The calendar counts from a Monday, so seasons of a week begin on Mondays. The first that this server has seen is number 1.
League::League(Call& call, const LeagueRules& rules) : call(call), sql(call.sql), rules(rules), config(rules.season)
{
    // Whole seasons since the calendar began. With seasons of 604800 seconds, second 1500000 lies
    // in season 2 of the calendar, counted from 0.
    const int64_t now = call.nowSeconds(), seasonLasts = config.seasonDurationSeconds, running = now / seasonLasts;
    // Writes the value only if the name has none yet, then reads what is there. So the first
    // request ever fixes it, and later ones get the stored value whatever they pass.
    const auto stored = [this](const char* name, int64_t initially)
    {
        sql.Run("INSERT OR IGNORE INTO settings (name, value) VALUES (?, ?)", name, initially);
        return sql.Row("SELECT CAST(value AS INTEGER) FROM settings WHERE name = ?", name)->Long(0);
    };
    int64_t first = stored("firstSeason", running);
    if (const int64_t lasted = stored("seasonLasts", seasonLasts); lasted != seasonLasts)
    {
        // Say seasons lasted 7 days, now last 14, and today is day 100 with firstSeason 4. The
        // number was 14 - 4 + 1 = 11. Now running is 7, first becomes 4 + 7 - 14 = -3, and 7 + 3 +
        // 1 is 11 again. So a negative firstSeason is in order.
        first += running - now / lasted;               // the running season gets another end, and keeps its number
        sql.Run("UPDATE settings SET value = ? WHERE name = 'firstSeason'", first);
        sql.Run("UPDATE settings SET value = ? WHERE name = 'seasonLasts'", seasonLasts);
    }
    // At least 1, also while nobody has a standing. With the correction below, seasonId never
    // falls under 1, which FindTrack needs for its index.
    const int64_t latest = std::max<int64_t>(sql.Row("SELECT MAX(season) FROM mpStandings")->Long(0), 1);
    // If standings reach season 12 but the clock gives running 20 and first 10, that would be
    // season 11. Then back is 1, first becomes 9, and the season is 12.
    if (const int64_t back = latest - 1 - (running - first); back > 0)                 // the clock was put back: the seasons count on
        sql.Run("UPDATE settings SET value = ? WHERE name = 'firstSeason'", first -= back);
    season.seasonId = config.seasonId = int(running - first) + 1;
    season.name = config.seasonName = fmt::format("Season {}", season.seasonId);
    season.state = ToString(RestMpSeasonState::ON);
    // From 1 up to the full length, which it is in the very second a season begins.
    season.timeLeftSeconds = int(seasonLasts - now % seasonLasts);

    // The prizes go into this object's own copy of the configuration. In the shared rules they
    // would pile up with each League that is built.
    std::vector<RestMpSubLeagueConfig>& all = config.leagueConfigs.front().subLeagueConfigs;
    for (const MultiplayerTuning::MpCarDrawings& prize : GlobalParams::instance().multiplayer.carDrawings)
        if (size_t(prize.subLeagueIndex) < all.size())
            all[size_t(prize.subLeagueIndex)].oneTimeEnterReward.carDrawings.push_back(
                {fmt::format("car_drawing_{}", prize.carId), prize.count});
}

int League::SubLeagueAt(int rating) const
{
    // The count equals the index only while minRating rises from one sub-league to the next. With
    // 0, 100 and 250, a rating of 120 gives 1. The first is not counted, so a rating below them
    // all still gives 0.
    const auto isReached = [rating](const RestMpSubLeagueConfig& subLeague) { return subLeague.minRating <= rating; };
    return int(std::count_if(subLeagues().begin() + 1, subLeagues().end(), isReached));
}

std::pair<int, int> League::RatingsOf(int subLeague) const
{
    // The upper bound is not part of the range: with 0, 100 and 250, sub-league 1 is {100, 250}.
    // INT_MAX tells callers that there is nothing above.
    const size_t next = size_t(subLeague) + 1;
    return {subLeagues()[next - 1].minRating, next < subLeagues().size() ? subLeagues()[next].minRating : INT_MAX};
}

// The caller

bool League::HasProfile() const
{
    return sql.Row("SELECT 1 FROM mpPlayers WHERE account = ?", call.account).has_value();
}

void League::Join()
{
    if (!HasProfile())
        throw LeagueRefusal(MultiplayerErrors::NO_PROFILE);
    // Comes after the refusal, so a caller without a profile changes nothing here.
    SeatComputerDrivers(*this);
    // A second Join in a season must leave his rating alone, and a second row would break the
    // primary key.
    if (!sql.Row("SELECT 1 FROM mpStandings WHERE account = ? AND season = ?", call.account, season.seasonId))
        sql.Run("INSERT INTO mpStandings (account, season, rating) VALUES (?, ?, ?)", call.account, season.seasonId, FirstRating());
    // Last, because it reads the row that was just made sure of.
    FindTrack();
}

// Two leagues below his last one, or a strong player's first battles of each week would be walkovers.
int League::FirstRating() const
{
    constexpr int leaguesDown = 2;
    // Seasons he joined without racing are passed over. Their rating is itself a lowered one, and
    // counting them would take him two further down each time.
    const auto last = sql.Row("SELECT rating FROM mpStandings WHERE account = ? AND season < ? AND hasRaced ORDER BY season DESC LIMIT 1",
                              call.account, season.seasonId);
    // From sub-league 5 he starts at the lowest rating of 3, from 1 at that of 0. A newcomer gets
    // 0.
    return last ? subLeagues()[size_t(std::max(SubLeagueAt(last->Int(0)) - leaguesDown, 0))].minRating : 0;
}

// Each season has eight of the tracks, for all in the same order, so friends find each other's ghosts there. A battle brings the next.
void League::FindTrack()
{
    constexpr int tracksOfSeason = 8;
    const int races = sql.Row("SELECT hasRaced FROM mpStandings WHERE account = ? AND season = ?", call.account, season.seasonId)->Int(0);
    // With 0 and with 1 race this is 0, so the qualification and the first battle share a track.
    const int battles = std::max(races - 1, 0);        // the first was his qualification
    // With 20 tracks, season 3 starts at 2 * 8 = 16. After 4 battles the index is 20 % 20 = 0, and
    // after 8 it is 16 again.
    const size_t track = size_t((season.seasonId - 1) * tracksOfSeason + battles % tracksOfSeason) % config.trackList.size();
    trackId = TryParseInt(config.trackList[track]).value_or(0);
}

RestMpLobbyProjection League::Projection() const
{
    // value() throws if the caller has no standing, so Join has to come first.
    const SqlRow standing = sql.Row("SELECT rating, bestSubLeague FROM mpStandings WHERE account = ? AND season = ?", call.account,
                                    season.seasonId).value();
    const int rating = standing.Int(0), own = SubLeagueAt(rating);
    const auto [from, below] = RatingsOf(own);
    // These are the values for the top sub-league, with a full bar and no reward ahead. The lines
    // after the early return replace them for everybody else.
    RestMpLobbyProjection projection{
        .playerRating = rating, .playerSubLeagueIndex = own, .maxCarClass = subLeagues()[size_t(own)].maxCarClass,
        .csSubLeagueIndex = own, .csMinSubLeagueRp = from, .playerMinSubleagueRp = from, .progressBar = 1,
        .nextSubLeagueRewardObtained = true, .rewardedSubLeagueIndex = standing.Int(1)};
    if (below == INT_MAX)
        return projection;
    projection.nextPlayerLeagueIndex = 0;
    projection.nextPlayerSubLeagueIndex = own + 1;
    projection.csMaxSubLeagueRp = projection.playerMaxSubleagueRp = below - 1;
    // With a range from 100 to below 250, a rating of 130 gives 0.2. The bar never gets to 1 here,
    // as 250 already belongs to the next sub-league.
    projection.progressBar = float(rating - from) / float(below - from);
    projection.csNextSubLeagueReward = subLeagues()[size_t(own + 1)].oneTimeEnterReward;
    // True for one who has been higher this season and fell back: with a best of 3 he is not
    // promised the reward of 3 again while in 2.
    projection.nextSubLeagueRewardObtained = standing.Int(1) > own;
    return projection;
}

std::optional<RestMpGhost> League::BestGhost(int track) const
{
    // He may have a run in several car classes here; the lowest score is the fastest. Runs of
    // another ghost version are left out.
    const auto best = sql.Row("SELECT carClass FROM mpBestRuns WHERE account = ? AND track = ? AND season = ? AND version = ? ORDER BY score",
                              call.account, track, season.seasonId, GhostData::staticGhostVersion());
    return best ? GhostOf(call.account, track, best->Int(0)) : std::nullopt;
}

std::optional<RestMpGhost> League::NearestGhost(int score) const
{
    // Both queries take the same four values, so one loop serves them. For 60000 among 58000,
    // 59500 and 61000 the first finds 59500; if nobody is faster, the second finds 61000. An equal
    // time counts as slower. The season is not asked for, so runs of earlier ones serve too.
    for (const char* list : {
        "SELECT account, carClass FROM mpBestRuns WHERE track = ? AND version = ? AND account != ? AND score < ? ORDER BY score DESC LIMIT 1",
        "SELECT account, carClass FROM mpBestRuns WHERE track = ? AND version = ? AND account != ? AND score >= ? ORDER BY score LIMIT 1"})
        if (const auto run = sql.Row(list, trackId, GhostData::staticGhostVersion(), call.account, score))
            return GhostOf(run->Long(0), trackId, run->Int(1));
    return std::nullopt;
}

std::optional<float> League::OwnTime(int carClass) const
{
    // Up to four groups, of which the first in order is taken: this class on this track, this
    // class elsewhere, other classes here, other classes elsewhere. The first group holds a single
    // run by the primary key, so its average is his best. Elsewhere, 60000 and 62000 make 61000.
    // GROUP BY also matters when he has no runs: there is then no row, where a bare AVG would give
    // one with NULL.
    const auto time = sql.Row("SELECT AVG(score) FROM mpBestRuns WHERE account = ?1 AND season = ?2 AND version = ?3 "
                              "GROUP BY carClass = ?4, track = ?5 ORDER BY carClass = ?4 DESC, track = ?5 DESC",
                              call.account, season.seasonId, GhostData::staticGhostVersion(), carClass, trackId);
    return time ? std::optional(float(time->Int(0))) : std::nullopt;
}

std::optional<RestMpGhost> League::GhostOf(int64_t account, int track, int carClass) const
{
    // Season and version are not checked here; callers choose the run. The car is that of the run,
    // hence the `r.`, as mpPlayers has columns of the same names.
    const auto found = sql.Row("SELECT name, raceId, score, file, r.carId, r.carRating FROM mpBestRuns r "
                               "JOIN mpPlayers USING (account) WHERE account = ? AND track = ? AND carClass = ?",
                               account, track, carClass);
    if (!found)
        return std::nullopt;
    const SqlRow& run = *found;
    return RestMpGhost{run.Text(0), run.Text(1), run.Int(2), run.Text(3), std::to_string(track), std::to_string(run.Int(4)),
                       run.Int(5)};
}

int League::AddRating(int points)
{
    // With a rating of 30, a loss of 50 becomes -30, and that is what the caller is told.
    points = std::max(points, -Projection().playerRating);
    sql.Run("UPDATE mpStandings SET rating = rating + ? WHERE account = ? AND season = ?", points, call.account, season.seasonId);
    return points;
}

std::string League::StoreFile(std::string_view bytes)
{
    // Each turn gives up one run with both its files, until there is room or no run is left. The
    // row must go too, or it would name removed files and be found again in the next turn.
    while (!call.HasRoomFor(bytes.size()))
    {
        const auto run = sql.Row("SELECT rowid, file, formerFile FROM mpBestRuns WHERE account = ? ORDER BY season LIMIT 1",
                                 call.account);
        if (!run)
            break;
        call.RemoveFile(run->Text(1));
        call.RemoveFile(run->Text(2));
        sql.Run("DELETE FROM mpBestRuns WHERE rowid = ?", run->Long(0));
    }
    return call.StoreFile(bytes);
}

// Lists

// Of rows that hold an account and its rating, the best first. Each position adds to the one before it.
std::vector<RestMpPlayerInfo> League::Ranked(int seasonId, const std::vector<SqlRow>& rows) const
{
    std::vector<RestMpPlayerInfo> players;
    // Rows must come with falling ratings. Say two players are above 300 and the rows are 300,
    // 200, 200 and 150. The first gets 1 + 2 = 3, the next adds the one at 300 and gets 4, the
    // third adds nothing, and the last adds the two at 200 and gets 6.
    int position = 1, countedDownTo = INT_MAX;
    for (const SqlRow& row : rows)
    {
        const int64_t account = row.Long(0);
        const int rating = row.Int(1);
        // The exchange hands the query the former bound and keeps this rating as the next one, so
        // no stretch of ratings is summed twice.
        if (rating < countedDownTo)
            position += sql.Row("SELECT SUM(players) FROM mpRatingCounts WHERE season = ? AND rating > ? AND rating <= ?",
                                seasonId, rating, std::exchange(countedDownTo, rating))->Int(0);
        RestMpPlayerInfo& player = players.emplace_back();
        player.isPlayer = account == call.account;
        player.playerRating = rating;
        player.playerPosition = position;
        // Without a profile the entry still stays in the list, with its rating and position.
        if (const auto profile = sql.Row("SELECT playerId, name, icon, carId, carRating FROM mpPlayers WHERE account = ?", account))
        {
            player.playerId = profile->Text(0);
            player.name = profile->Text(1);
            player.iconUrl = profile->Text(2);
            player.carStringId = std::to_string(profile->Int(3));
            player.carRating = profile->Int(4);
        }
    }
    return players;
}

RestMpPlayerInfo League::Player(int64_t account, int seasonId) const
{
    // Aggregates without GROUP BY give one row even when nothing matches, so front() is there. The
    // count tells a missing standing from a rating of 0.
    const auto rows = sql.Rows("SELECT ?1, MAX(rating), COUNT(*) FROM mpStandings WHERE account = ?1 AND season = ?2",
                               account, seasonId);
    RestMpPlayerInfo player = Ranked(seasonId, rows).front();
    if (rows.front().Int(2) == 0)
        player.playerPosition = -1;
    return player;
}

std::vector<RestMpPlayerInfo> League::Top(int seasonId, int count, int belowRating, int fromRating) const
{
    // The account settles the order among equal ratings, the same way as in Around.
    return Ranked(seasonId, sql.Rows("SELECT account, rating FROM mpStandings WHERE season = ? AND rating < ? AND rating >= ? "
                                     "ORDER BY rating DESC, account DESC LIMIT ?", seasonId, belowRating, fromRating, count));
}

std::vector<RestMpPlayerInfo> League::Leaders(int count) const
{
    // The range narrows the list, not the positions: these still count everybody in the season who
    // is above.
    const auto [from, below] = RatingsOf(Projection().playerSubLeagueIndex);
    return Top(season.seasonId, count, below, from);
}

std::vector<RestMpPlayerInfo> League::Around(int before, int after) const
{
    const int rating = Projection().playerRating;
    const auto [from, below] = RatingsOf(SubLeagueAt(rating));
    // Goes upwards from the caller, so that LIMIT keeps his nearest neighbours and not the
    // sub-league's best. From 110, 120 and 150 above him, two are 110 and 120, which the reversal
    // puts best first.
    std::vector<SqlRow> rows = sql.Rows("SELECT account, rating FROM mpStandings WHERE season = ? AND (rating, account) > (?, ?) "
                                        "AND rating < ? ORDER BY rating, account LIMIT ?",
                                        season.seasonId, rating, call.account, below, before);
    std::ranges::reverse(rows);
    // The `<=` takes in the caller himself, hence one more than `after`.
    std::ranges::move(sql.Rows("SELECT account, rating FROM mpStandings WHERE season = ? AND (rating, account) <= (?, ?) "
                               "AND rating >= ? ORDER BY rating DESC, account DESC LIMIT ?",
                               season.seasonId, rating, call.account, from, after + 1),
                      std::back_inserter(rows));
    return Ranked(season.seasonId, rows);
}
