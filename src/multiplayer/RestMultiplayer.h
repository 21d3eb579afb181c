#pragma once
// What the server answers to the requests under "/mp/". Both ends use these records; their field names are on the wire.
#include "multiplayer/Multiplayer.h"
#include "persistence/RestReward.h"
#include "persistence/server/Answers.h"

struct DropReward;

enum class RestMpSeasonState : int { OFF, ON, CALC, ENDED };
enum class RestMpRewardReason : int { BATTLE, SL_ENTER, SEASON_END, UNKNOWN };

struct MultiplayerErrors
{
    static constexpr const char *NO_ACTIVE_SEASON = "NO_ACTIVE_SEASON", *NO_CURRENT_SEASON_CONFIG = "NO_CURRENT_SEASON_CONFIG",
                                *NO_NEXT_SEASON_CONFIG = "NO_NEXT_SEASON_CONFIG", *NO_SEASON_REWARD = "NO_SEASON_REWARD",
                                *NO_RANKS = "NO_RANKS", *NO_ENDED_SEASONS = "NO_ENDED_SEASONS", *WRONG_SEASON_ID = "WRONG_SEASON_ID";
    static constexpr const char *NO_PROFILE = "NO_PROFILE", *NAME_REFUSED = "NAME_REFUSED", *PICTURE_REFUSED = "PICTURE_REFUSED",
                                *CAR_REFUSED = "CAR_REFUSED", *SCORE_REFUSED = "SCORE_REFUSED", *UNKNOWN_RACE = "UNKNOWN_RACE",
                                *NAME_TAKEN = "NAME_TAKEN";
};

// The rules of a season. What GetDropReward gives includes the VIP's bonus.

struct RestMpCost
{
    int soft = 0, hard = 0, fuel = 0;
};

struct RestMpFinishingPlaceConfig
{
    int rp4Place = 0;                                  // rating points
    RestReward reward4Place;
};

struct RestMpSubLeagueConfig
{
    std::string subLeagueId;
    int minRating = 0;
    int maxCarClass = 0;
    RestReward oneTimeEnterReward, qualiReward;
    std::vector<RestMpFinishingPlaceConfig> finishPlaceConfigs;        // from the winner on
    RestMpCost startBattleCost;

    int subLeagueIndex() const { return MultiplayerUtils::SubLeagueIdToIndex(subLeagueId); }
    std::string GetRatingAsString(bool showRange) const;               // "100", or "100 - 249" and for the last "250+"
    DropReward GetDropReward() const;
};

struct RestMpLeagueConfig
{
    std::string leagueId;
    std::vector<RestMpSubLeagueConfig> subLeagueConfigs;               // from the lowest up
};

struct RestMpTopRewardConfig
{
    int positionMin = 0, positionMax = 0;              // at the season's end
    RestReward reward;

    DropReward GetDropReward() const;
};

struct RestMpConsolationRewardConfig                   // for whoever ends the season below the top
{
    std::string subLeagueId;
    RestReward reward;

    // Spare: spare/Multiplayer.cpp
    DropReward GetDropReward() const;
};

struct RestMpSeasonConfig
{
    int maxOppCountPerRace = 0;
    int mapSwitchMinutes = 0;
    std::vector<std::string> trackList;                // ids of stages
    std::vector<RestMpLeagueConfig> leagueConfigs;     // only the first is played
    int seasonId = 0;
    std::string seasonName;
    int seasonDurationSeconds = 0;
    std::vector<int> disabledCarsList;
    std::vector<RestMpTopRewardConfig> seasonTopRewardConfigs;
};

struct RestMpConfig
{
    std::optional<RestMpSeasonConfig> currentSeasonConfig;
};

// Players and seasons

struct RestMpPlayerInfo : MpPlayerInfoBase
{
    std::string ToString() const;                      // spare: spare/Multiplayer.cpp
};

struct RestMpStartBattlePlayer
{
    RestMpPlayerInfo playerInfo;
    RestMpGhost ghost;
};

struct RestMpFinishBattlePlayerInfo : MpRacerInfo
{
    int score = 0;                                     // milliseconds; 0: he did not finish
    int playerRatingDif = 0;

    using MpRacerInfo::MpRacerInfo;
    float GetRaceTime() const { return float(score) / 1000; }
};

struct RestMpSeasonBase
{
    int seasonId = 0;
    std::string state, name;

    RestMpSeasonState GetState() const;                // OFF for one that is unknown
    bool IsState(RestMpSeasonState other) const { return GetState() == other; }
};

struct RestMpSeason : RestMpSeasonBase
{
    int timeLeftSeconds = 0;
};

struct RestMpSeasonHistory : RestMpSeasonBase
{
    std::vector<RestMpPlayerInfo> topPlayers;
};

struct RestMpSeasonReward
{
    std::optional<RestMpSeason> season;
    std::optional<RestMpPlayerInfo> playerInfo;
    int playerSubLeagueIndex = -1;
    std::optional<RestReward> seasonReward;
    bool seasonRewardObtained = false;

    bool HasReward() const { return !seasonRewardObtained && seasonReward && playerInfo; }
};

struct RestMpLobbyProjection                           // where the player stands in the league
{
    int playerRating = 0, playerLeagueIndex = 0, playerSubLeagueIndex = 0;
    int maxCarClass = 0;
    int nextPlayerLeagueIndex = -1, nextPlayerSubLeagueIndex = -1;
    int csLeagueIndex = 0, csSubLeagueIndex = 0;       // "cs": the sub-league that is shown as the current one
    int csMinSubLeagueRp = 0, csMaxSubLeagueRp = -1;
    int playerMinSubleagueRp = 0, playerMaxSubleagueRp = -1;
    float progressBar = -1;                            // 0 to 1
    std::vector<RestRewardDescribed> lastObtainedRewards;              // the game pays whatever it finds here
    RestReward csNextSubLeagueReward;
    bool nextSubLeagueRewardObtained = false;
    int rewardedSubLeagueIndex = 0;                    // the highest that has paid its entry reward this season

    DropReward GetNextSubLeagueReward() const;
    DropReward FindReward(RestMpRewardReason reason) const;            // an empty one when there is none

    // Spare: spare/Multiplayer.cpp
    std::string ToString() const;
};

// Answers. What is optional and tested by IsNotValid is there in every answer that reaches a caller.

struct RestMpStateResult
{
    std::optional<RestMpConfig> mpConfig;
    std::optional<RestMpSeason> season;
    int playerPosition = 0;

    bool IsNotValid() const { return !mpConfig || !season; }
};

struct RestMpLobbyResult
{
    std::vector<RestMpPlayerInfo> leaders, nearPlayers;
    std::optional<RestMpLobbyProjection> projection;
    std::string mapId;                                 // never make a path of it: trackId is the number
    int timeUntilMapChangeSec = 0;
    std::string playerId, name;
    int playerRating = 0, playerPosition = 0, playerWins = 0, playerBattles = 0;
    std::string iconUrl;
    std::optional<RestMpGhost> currentGhost, bestGhostOnThisMap;

    int trackId() const;                               // 0 when it is no number
    bool IsNotValid() const { return !projection; }

    // Spare: spare/Multiplayer.cpp
    std::string ToString() const;
};

struct RestMpEnterResult
{
    std::optional<RestMpConfig> mpConfig;
    std::optional<RestMpLobbyResult> lobby;
    bool firstEntry = false;                           // the server has no name for the player yet
    std::optional<RestMpSeason> season;
    std::optional<RestMpSeasonReward> prevPlayedReward;

    bool IsNotValid() const { return !mpConfig || (!firstEntry && !lobby); }
};

struct RestMpStartBattleResult
{
    std::string raceId, mapId;
    std::optional<std::vector<RestMpStartBattlePlayer>> opponents;
    bool isQualiRun = false;

    int trackId() const;
    bool IsNotValid() const { return !isQualiRun && !opponents; }
    std::string ToString() const;
};

struct RestMpFinishBattleResult
{
    std::optional<std::vector<RestMpFinishBattlePlayerInfo>> raceResults;      // from the winner on
    std::optional<RestMpLobbyProjection> projection;
    std::optional<RestMpGhost> ghostData;

    bool IsNotValid() const { return !raceResults || !projection; }
};

struct RestMpRatingsBaseResult
{
    std::optional<std::vector<RestMpPlayerInfo>> players;

    bool IsNotValid() const { return !players; }
};

struct RestMpRatingsCurrentResult : RestMpRatingsBaseResult
{
    std::optional<RestMpLobbyProjection> playerLeagueProjection;
};

struct RestMpRatingsTopResult : RestMpRatingsBaseResult
{
    std::optional<RestMpPlayerInfo> playerInfo;
};

struct RestMpSeasonsChronologyResult
{
    std::optional<std::vector<RestMpSeasonHistory>> seasons;           // the latest first

    bool IsNotValid() const { return !seasons; }
};

struct RestMpRewardClaimedResult : RestResultBase
{
};
