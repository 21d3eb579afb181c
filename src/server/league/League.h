#pragma once
// The league as one request sees it: its rules, the season and track of this moment, and who stands where (docs/multiplayer.md).
#include "engine/Random.h"
#include "multiplayer/RestMultiplayer.h"
#include "server/Routes.h"
#include "server/league/ComputerDrivers.h"

struct LeagueRules                                     // content/Settings/Leagues.json
{
    RestMpSeasonConfig season;
    std::vector<RestMpConsolationRewardConfig> consolationRewards;
    ComputerField computers;                           // from a file of their own

    static std::optional<LeagueRules> Load();          // nothing, and logged, when no league can be run by them
};

inline Refusal LeagueRefusal(const char* code, std::string why = "") { return {{400, code, "", std::move(why)}}; }

class League
{
public:
    static const char* const tables;

    League(Call& call, const LeagueRules& rules);

    Call& call;
    Sql& sql;
    const LeagueRules& rules;
    RestMpSeasonConfig config;                         // of this season
    RestMpSeason season;
    int trackId = 0;                                   // the caller's, once he has joined

    const std::vector<RestMpSubLeagueConfig>& subLeagues() const { return config.leagueConfigs.front().subLeagueConfigs; }
    int SubLeagueAt(int rating) const;

    // The caller. Computer drivers have accounts below 0.
    bool HasProfile() const;
    void Join();                                       // this season, unless he has; refuses without a profile
    RestMpPlayerInfo Player() const { return Player(call.account, season.seasonId); }
    RestMpLobbyProjection Projection() const;
    std::optional<RestMpGhost> BestGhost(int track) const;             // of this season, in whatever car
    // Of all other people's runs on his track the next one that is faster than his best, or else the next slower one.
    std::optional<RestMpGhost> NearestGhost(int score) const;
    // Milliseconds in such a car: his best here, or what he needs elsewhere, since all tracks take about as long. Empty until he has
    // qualified for this season.
    std::optional<float> OwnTime(int carClass) const;
    std::optional<RestMpGhost> GhostOf(int64_t account, int track, int carClass) const;    // anybody's who has a profile
    int AddRating(int points);                         // how many it came to: a rating never falls below 0
    std::string StoreFile(std::string_view bytes);     // as Call::StoreFile; where he has no room, his runs of the earliest seasons go

    // Lists, the best first. Players with equal ratings share their position.
    RestMpPlayerInfo Player(int64_t account, int seasonId) const;      // position -1 when he took no part in it
    std::vector<RestMpPlayerInfo> Top(int seasonId, int count, int belowRating = INT_MAX, int fromRating = 0) const;
    std::vector<RestMpPlayerInfo> Leaders(int count) const;            // of the caller's sub-league
    std::vector<RestMpPlayerInfo> Around(int before, int after) const; // the caller, and his neighbours in it

private:
    int FirstRating() const;
    void FindTrack();
    std::pair<int, int> RatingsOf(int subLeague) const;                // from, and below
    std::vector<RestMpPlayerInfo> Ranked(int seasonId, const std::vector<SqlRow>& rows) const;
};

struct LeagueOpponent
{
    int64_t account = 0;                               // below 0: a computer driver
    RestMpGhost ghost;
};

// In Battles.cpp
RestMpStartBattleResult StartBattle(League& league);
RestMpFinishBattleResult FinishBattle(League& league);
RestMpFinishBattleResult CancelBattle(League& league);

// In ComputerDrivers.cpp
void SeatComputerDrivers(League& league);              // each day anew
// Milliseconds on this track for an opponent whom the caller can just beat; empty while he has won little, or has others as fast
// beside him in the table.
std::optional<float> TimeOfEqual(const League& league, float ownTime);
// For the caller's battle; none of those whom he has just met. Each ghost is a file of his until the battle ends.
std::vector<LeagueOpponent> CallComputerDrivers(League& league, size_t count, std::optional<float> equalTime,
                                                const std::vector<LeagueOpponent>& justMet, RandomSequence& chance);
std::string StockAvatar(int id);                       // a picture file; a plain one where the game has none
