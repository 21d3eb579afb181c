/*
 * Lists, record by record, the fields that are exchanged with the server by name, and holds the
 * methods that turn raw answers into values the game can use. State and reward reasons travel as
 * text and are matched with enum names, and map ids are parsed into track numbers. A sub-league
 * knows only its own lower limit, so its rating text is worked out with the help of the manager's
 * list. Rewards are converted to DropReward on request and not kept here.
 */
#include "multiplayer/RestMultiplayer.h"
#include "core/Service.h"
#include "foundation/Texts.h"
#include "multiplayer/MultiplayerManager.h"

// GetState and FindReward depend on these names matching the server's text. A name that differs
// reads as OFF here, and for a reason below it means that no reward is found.
DESCRIBE_ENUM(RestMpSeasonState, OFF, ON, CALC, ENDED);
DESCRIBE_ENUM(RestMpRewardReason, BATTLE, SL_ENTER, SEASON_END, UNKNOWN);

DESCRIBE(RestMpCost, FIELD(soft), FIELD(hard), FIELD(fuel));
DESCRIBE(RestMpFinishingPlaceConfig, FIELD(rp4Place), FIELD(reward4Place));
DESCRIBE(RestMpSubLeagueConfig, FIELD(subLeagueId), FIELD(minRating), FIELD(maxCarClass), FIELD(oneTimeEnterReward),
         FIELD(qualiReward), FIELD(finishPlaceConfigs), FIELD(startBattleCost));
DESCRIBE(RestMpLeagueConfig, FIELD(leagueId), FIELD(subLeagueConfigs));
DESCRIBE(RestMpTopRewardConfig, FIELD(positionMin), FIELD(positionMax), FIELD(reward));
DESCRIBE(RestMpConsolationRewardConfig, FIELD(subLeagueId), FIELD(reward));
DESCRIBE(RestMpSeasonConfig, FIELD(maxOppCountPerRace), FIELD(mapSwitchMinutes), FIELD(trackList), FIELD(leagueConfigs),
         FIELD(seasonId), FIELD(seasonName), FIELD(seasonDurationSeconds), FIELD(disabledCarsList), FIELD(seasonTopRewardConfigs));
DESCRIBE(RestMpConfig, FIELD(currentSeasonConfig));

DESCRIBE(MpPlayerInfoBase, FIELD(playerId), FIELD(name), FIELD(isPlayer), FIELD(playerRating), FIELD(playerPosition),
         FIELD(racePosition), FIELD(carStringId), FIELD(carRating), FIELD(iconUrl));
DESCRIBE(RestMpPlayerInfo, BASE(MpPlayerInfoBase));
DESCRIBE(RestMpGhost, FIELD(player), FIELD(raceId), FIELD(score), FIELD(ghostUrl), FIELD(mapId), FIELD(carStringId),
         FIELD(carRating));
DESCRIBE(RestMpStartBattlePlayer, FIELD(playerInfo), FIELD(ghost));
// The struct derives from MpRacerInfo, but the base named here is MpPlayerInfoBase, so what
// MpRacerInfo itself adds is not listed for the exchange.
DESCRIBE(RestMpFinishBattlePlayerInfo, BASE(MpPlayerInfoBase), FIELD(score), FIELD(playerRatingDif));
DESCRIBE(RestMpSeasonBase, FIELD(seasonId), FIELD(state), FIELD(name));
DESCRIBE(RestMpSeason, BASE(RestMpSeasonBase), FIELD(timeLeftSeconds));
DESCRIBE(RestMpSeasonHistory, BASE(RestMpSeasonBase), FIELD(topPlayers));
DESCRIBE(RestMpSeasonReward, FIELD(season), FIELD(playerInfo), FIELD(playerSubLeagueIndex), FIELD(seasonReward),
         FIELD(seasonRewardObtained));
DESCRIBE(RestMpLobbyProjection, FIELD(playerRating), FIELD(playerLeagueIndex), FIELD(playerSubLeagueIndex), FIELD(maxCarClass),
         FIELD(nextPlayerLeagueIndex), FIELD(nextPlayerSubLeagueIndex), FIELD(csLeagueIndex), FIELD(csSubLeagueIndex),
         FIELD(csMinSubLeagueRp), FIELD(csMaxSubLeagueRp), FIELD(playerMinSubleagueRp), FIELD(playerMaxSubleagueRp),
         FIELD(progressBar), FIELD(lastObtainedRewards), FIELD(csNextSubLeagueReward), FIELD(nextSubLeagueRewardObtained),
         FIELD(rewardedSubLeagueIndex));

DESCRIBE(RestMpStateResult, FIELD(mpConfig), FIELD(season), FIELD(playerPosition));
DESCRIBE(RestMpLobbyResult, FIELD(leaders), FIELD(nearPlayers), FIELD(projection), FIELD(mapId), FIELD(timeUntilMapChangeSec),
         FIELD(playerId), FIELD(name), FIELD(playerRating), FIELD(playerPosition), FIELD(playerWins), FIELD(playerBattles),
         FIELD(iconUrl), FIELD(currentGhost), FIELD(bestGhostOnThisMap));
// When firstEntry is set, lobby may be absent and IsNotValid still accepts the answer, so test
// lobby before reading it.
DESCRIBE(RestMpEnterResult, FIELD(mpConfig), FIELD(lobby), FIELD(firstEntry), FIELD(season), FIELD(prevPlayedReward));
DESCRIBE(RestMpStartBattleResult, FIELD(raceId), FIELD(mapId), FIELD(opponents), FIELD(isQualiRun));
DESCRIBE(RestMpFinishBattleResult, FIELD(raceResults), FIELD(projection), FIELD(ghostData));
DESCRIBE(RestMpRatingsBaseResult, FIELD(players));
// The players come in through the base, which lets both kinds of ratings be handed to a callback
// that takes RestMpRatingsBaseResult.
DESCRIBE(RestMpRatingsCurrentResult, BASE(RestMpRatingsBaseResult), FIELD(playerLeagueProjection));
DESCRIBE(RestMpRatingsTopResult, BASE(RestMpRatingsBaseResult), FIELD(playerInfo));
// The first letter of "Chronology" in its stored name is a Cyrillic one.
DESCRIBE(RestMpSeasonsChronologyResult, STORED_AS("Server.Multiplayer.RestMpSeasons\u0421hronologyResult"), FIELD(seasons));
DESCRIBE(RestMpRewardClaimedResult, STORED_AS("Server.Multiplayer.RestMpRewardClaimedResult"));

RestMpSeasonState RestMpSeasonBase::GetState() const
{
    // With OFF as the fallback, a state that this game does not know never counts as an active
    // season.
    return EnumUtils::GetEnum(state, RestMpSeasonState::OFF);
}

// "12" gives 12, while an empty text or "abc" gives 0, so 0 has to be treated as no track.
int RestMpLobbyResult::trackId() const { return TryParseInt(mapId).value_or(0); }
int RestMpStartBattleResult::trackId() const { return TryParseInt(mapId).value_or(0); }

std::string RestMpSubLeagueConfig::GetRatingAsString(bool showRange) const
{
    const MultiplayerManager& manager = Service<MultiplayerManager>();
    // The last sub-league has no upper neighbour to take a limit from, so it is settled before the
    // next one is looked up.
    if (showRange && manager.IsLastSubLeagueConfig(subLeagueIndex()))
        return fmt::format("{}+", minRating);
    // Null both when no range is wanted and when the manager has no such entry; either way the
    // text is then the lower limit alone.
    const RestMpSubLeagueConfig* next = showRange ? manager.GetSubLeagueConfig(subLeagueIndex() + 1) : nullptr;
    // The range ends one point below the next sub-league: with limits 300 and 500 it reads "300 -
    // 499". Widening to 64 bits first keeps the subtraction from overflowing, whatever limit the
    // server sends.
    return next ? fmt::format("{} - {}", minRating, int64_t(next->minRating) - 1) : std::to_string(minRating);
}

// Rewards

DropReward RestMpSubLeagueConfig::GetDropReward() const { return DropReward::Create(&oneTimeEnterReward, true); }
DropReward RestMpTopRewardConfig::GetDropReward() const { return DropReward::Create(&reward, true); }
DropReward RestMpLobbyProjection::GetNextSubLeagueReward() const { return DropReward::Create(&csNextSubLeagueReward, true); }

DropReward RestMpLobbyProjection::FindReward(RestMpRewardReason reason) const
{
    // The stored reason is text, so the enum value is turned into its name for the comparison. If
    // a reason is listed twice, the first entry is the one returned.
    const auto found = std::ranges::find(lastObtainedRewards, ::ToString(reason), &RestRewardDescribed::reason);
    // A null pointer stands for no match, and Create makes an empty reward of it, so callers need
    // no separate test for a missing entry.
    return DropReward::Create(found == lastObtainedRewards.end() ? nullptr : &found->reward, true);
}

// For the log

std::string RestMpStartBattleResult::ToString() const
{
    // A qualification run is valid without opponents, so an absent list is logged as 0 and not
    // dereferenced.
    return fmt::format("RestMpStartBattleResult: raceId: {}, track: {}, opponents: {}, isQualiRun: {}", raceId, mapId,
                       opponents ? opponents->size() : 0, isQualiRun);
}
