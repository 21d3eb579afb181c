// The requests under "/mp/". The league itself is in league/.
#include "engine/render/Texture.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "server/league/League.h"
#include "server/league/Names.h"

namespace
{
// The upper bound for each count a caller may ask for; Call::Int refuses 201 or -1 instead of
// trimming it.
constexpr int mostPlayersInList = 200;

// The caller must have a row in mpPlayers, as value() throws without one. So EnterLeague turns
// back a player without a profile, and ChangeLeagueProfile creates one, before they come here.
RestMpLobbyResult LobbyOf(League& league)
{
    constexpr int leaders = 3, neighbours = 5;
    const RestMpPlayerInfo player = league.Player();
    const SqlRow record = league.sql.Row("SELECT wins, battles FROM mpPlayers WHERE account = ?", league.call.account).value();
    // NearestGhost searches by the score of this one, so without a best ghost on the track
    // currentGhost stays empty too.
    const std::optional<RestMpGhost> ghost = league.BestGhost(league.trackId);
    return {.leaders = league.Leaders(leaders), .nearPlayers = league.Around(neighbours, neighbours),
            .projection = league.Projection(), .mapId = std::to_string(league.trackId),
            .timeUntilMapChangeSec = league.season.timeLeftSeconds, .playerId = player.playerId, .name = player.name,
            .playerRating = player.playerRating, .playerPosition = player.playerPosition,
            .playerWins = record.Int(0), .playerBattles = record.Int(1), .iconUrl = player.iconUrl,
            .currentGhost = ghost ? league.NearestGhost(ghost->score) : std::nullopt,
            .bestGhostOnThisMap = ghost};
}

// Past seasons

template<class Season>
Season EndedSeason(int id)
{
    return {{id, ToString(RestMpSeasonState::ENDED), fmt::format("Season {}", id)}};
}

// Of each kind the most that either pays.
RestReward BetterOf(RestReward reward, const RestReward& other)
{
    // Amounts are compared one by one: 100 soft and 0 hard against 50 soft and 5 hard gives 100
    // and 5.
    reward.soft = std::max(reward.soft, other.soft);
    reward.hard = std::max(reward.hard, other.hard);
    // Lists are neither merged nor compared. The first reward keeps its own, and takes the other's
    // only when it has none, so the order of the arguments matters.
    if (reward.dropItems.empty())
        reward.dropItems = other.dropItems;
    if (reward.carDrawings.empty())
        reward.carDrawings = other.carDrawings;
    return reward;
}

// At the season's end, at any place. No league pays less than one below it.
RestReward RewardOfSubLeague(const League& league, int subLeague)
{
    RestReward reward;
    // Goes down from his league to the lowest, so items of the higher league win and lower ones
    // only fill gaps. With 300 soft for league 2 and 500 for league 0, a player in league 2 gets
    // 500. A league without a consolation entry pays what those below it pay.
    for (int reached = subLeague; reached >= 0; --reached)
        for (const RestMpConsolationRewardConfig& consolation : league.rules.consolationRewards)
            if (consolation.subLeagueId == league.subLeagues()[size_t(reached)].subLeagueId)
                reward = BetterOf(std::move(reward), consolation.reward);
    return reward;
}

// By rank. No rank pays less than the league of whoever has it.
std::vector<RestMpTopRewardConfig> TopRewardsIn(const League& league, int subLeague)
{
    // A copy, since the rewards are raised for one league and the season's configuration must stay
    // as it is for other readers.
    std::vector<RestMpTopRewardConfig> rewards = league.config.seasonTopRewardConfigs;
    for (RestMpTopRewardConfig& top : rewards)
        top.reward = BetterOf(std::move(top.reward), RewardOfSubLeague(league, subLeague));
    return rewards;
}

// The caller's screens promise him what he would be paid in his league.
RestMpConfig ConfigForCaller(const League& league)
{
    RestMpConfig config{league.config};
    config.currentSeasonConfig->seasonTopRewardConfigs = TopRewardsIn(league, league.SubLeagueAt(league.Player().playerRating));
    return config;
}

// Of the last season in which he finished a race; one that is still unpaid comes first.
std::optional<RestMpSeasonReward> LastSeasonReward(const League& league)
{
    // Unpaid rows have isPaid 0 and sort first, the latest of them on top. With season 6 paid and
    // 4 and 5 unpaid, this finds 5, and after that is claimed, 4. Only when all are paid does the
    // latest paid one come back.
    const auto played = league.sql.Row("SELECT season, isPaid FROM mpStandings WHERE account = ? AND season < ? AND hasRaced "
                                       "ORDER BY isPaid, season DESC LIMIT 1", league.call.account, league.season.seasonId);
    if (!played)
        return std::nullopt;
    // Rating and place are those of the season found, not of the running one, and the league
    // follows from that rating.
    const RestMpPlayerInfo player = league.Player(league.call.account, played->Int(0));
    const int subLeague = league.SubLeagueAt(player.playerRating);
    RestMpSeasonReward earned{EndedSeason<RestMpSeason>(played->Int(0)), player, subLeague, RewardOfSubLeague(league, subLeague),
                              played->Int(1) != 0};
    // A place counts only with a rating above 0, and both ends of a range belong to it. The reward
    // for the rank may replace the one for the league, because TopRewardsIn has already raised it
    // to at least that much.
    for (const RestMpTopRewardConfig& top : TopRewardsIn(league, subLeague))
        if (player.playerRating > 0 && player.playerPosition >= top.positionMin && player.playerPosition <= top.positionMax)
            earned.seasonReward = top.reward;
    return earned;
}

// Marks the season as paid and returns an empty result. Without a seasonId it takes the season
// that LastSeasonReward picks; with one, it must be that same season. While 5 is unpaid, a claim
// for 4 is refused.
RestMpRewardClaimedResult ClaimSeasonReward(League& league)
{
    const std::optional<RestMpSeasonReward> earned = LastSeasonReward(league);
    const bool isMeant = earned && (!league.call.Has("seasonId") || league.call.Text("seasonId") == std::to_string(earned->season->seasonId));
    if (!isMeant || !earned->HasReward())              // a claim may be sent twice, or come late
        throw LeagueRefusal(MultiplayerErrors::NO_SEASON_REWARD);
    league.sql.Run("UPDATE mpStandings SET isPaid = 1 WHERE account = ? AND season = ?", league.call.account,
                   earned->season->seasonId);
    return {};
}

RestMpSeasonsChronologyResult PastSeasons(League& league)
{
    constexpr int seasonsShown = 10, playersShown = 3;
    std::vector<RestMpSeasonHistory> seasons;
    // Steps back from the running season, newest first, and skips those in which nobody finished a
    // race: from 10 it may go to 9, 7 and 4. It ends after ten seasons or when none is left.
    for (int before = league.season.seasonId; seasons.size() < seasonsShown;)
    {
        // MAX without GROUP BY gives a row even when nothing matches, so the result can be
        // dereferenced. No earlier season then reads as 0, which ends the loop.
        before = league.sql.Row("SELECT MAX(season) FROM mpStandings WHERE season < ? AND hasRaced", before)->Int(0);
        if (before == 0)
            break;
        seasons.emplace_back(EndedSeason<RestMpSeasonHistory>(before)).topPlayers = league.Top(before, playersShown);
    }
    return {std::move(seasons)};
}

// Entering

RestMpStateResult StateOfLeague(League& league)
{
    return {ConfigForCaller(league), league.season, league.Player().playerPosition};
}

// A player without a profile is not joined and gets no lobby, only the common configuration and
// firstEntry. His profile comes into being in ChangeLeagueProfile.
RestMpEnterResult EnterLeague(League& league)
{
    if (!league.HasProfile())
        return {.mpConfig = RestMpConfig{league.config}, .firstEntry = true, .season = league.season};
    league.Join();
    return {ConfigForCaller(league), LobbyOf(league), false, league.season, LastSeasonReward(league)};
}

// Creates the profile at the first call, then changes only what was sent. A call with neither name
// nor fbIcon is valid, and leaves a new player with a stock avatar and a name chosen for him.
RestMpLobbyResult ChangeLeagueProfile(League& league)
{
    Call& call = league.call;
    std::string nameBefore;
    if (league.HasProfile())
        nameBefore = league.Player().name;
    else
    {
        // The row must exist before TakeAnyName can give it a name. The empty one is only a
        // placeholder until then.
        league.sql.Run("INSERT INTO mpPlayers (account, playerId, name, icon) VALUES (?, ?, '', ?)", call.account, call.userId,
                       call.StoreFile(StockAvatar(0)));
        TakeAnyName(league.sql, call.account);
    }
    if (call.Has("name"))
    {
        const std::string& name = call.Text("name");
        if (!MayPlayerBeCalled(name))
            throw LeagueRefusal(MultiplayerErrors::NAME_REFUSED);
        if (!TakeName(league.sql, call.account, name))
            throw LeagueRefusal(MultiplayerErrors::NAME_TAKEN);
    }
    if (call.Has("fbIcon"))
    {
        const std::string& picture = call.Bytes("fbIcon", Requests::mostAvatarBytes);
        if (!DecodePicture(picture, MultiplayerAvatars::largestSide))
            throw LeagueRefusal(MultiplayerErrors::PICTURE_REFUSED);
        // Must come before the update, since the row is where the old picture's name is read from.
        call.RemoveFile(league.Player().iconUrl);
        league.sql.Run("UPDATE mpPlayers SET icon = ? WHERE account = ?", league.StoreFile(picture), call.account);
    }
    league.Join();
    // For a new profile nameBefore is still empty, so the name he was given is news as well.
    if (const std::string name = league.Player().name; name != nameBefore)
        call.news = fmt::format("Player {} is {} in the league", call.userId, name);
    return LobbyOf(league);
}

// Ratings

RestMpRatingsCurrentResult RatingsAroundPlayer(League& league)
{
    const int before = league.call.Int("playersBefore", 0, mostPlayersInList);
    const int after = league.call.Int("playersAfter", 0, mostPlayersInList);
    return {{league.Around(before, after)}, league.Projection()};
}

RestMpRatingsTopResult TopOfRatings(League& league)
{
    return {{league.Top(league.season.seasonId, league.call.Int("count", 0, mostPlayersInList))}, league.Player()};
}
}

void AddLeagueRequests(Routes& routes)
{
    enum Caller { Anybody, Member };                   // a member has a profile, and is in this season from his first request on
    // Loaded once, when the routes are built, and shared by all handlers below. Without rules the
    // server still starts, and each league request is refused on its own.
    const auto rules = std::make_shared<const std::optional<LeagueRules>>(LeagueRules::Load());
    const auto add = [&](const RequestRow& request, Caller caller, auto handle)
    {
        // Captures by value, because the handler is kept in routes and outlives this function.
        // Each call gets a League of its own.
        routes.Add(request, [rules, caller, handle](Call& call)
        {
            if (!*rules)
                throw LeagueRefusal(MultiplayerErrors::NO_CURRENT_SEASON_CONFIG);
            League league(call, **rules);
            if (caller == Member)
                league.Join();
            return handle(league);
        });
    };
    routes.AddTables(League::tables);
    // These four must also work for a player without a profile, so Join is left to the handlers
    // that need it.
    add(Requests::MP_STATE,           Anybody, StateOfLeague);
    add(Requests::MP_ENTER,           Anybody, EnterLeague);
    add(Requests::MP_CHANGE_PROFILE,  Anybody, ChangeLeagueProfile);
    add(Requests::MP_CHRONOLOGY,      Anybody, PastSeasons);
    add(Requests::MP_LOBBY,           Member,  LobbyOf);
    add(Requests::MP_RATINGS_CURRENT, Member,  RatingsAroundPlayer);
    add(Requests::MP_RATINGS_TOP,     Member,  TopOfRatings);
    add(Requests::MP_REWARD_CLAIMED,  Member,  ClaimSeasonReward);
    add(Requests::MP_BATTLE_START,    Member,  StartBattle);
    add(Requests::MP_BATTLE_FINISH,   Member,  FinishBattle);
    add(Requests::MP_BATTLE_CANCEL,   Member,  CancelBattle);
}
