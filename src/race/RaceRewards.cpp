#include "race/RaceRewards.h"
#include "data/GlobalParams.h"
#include "data/RewardRecords.h"
#include "data/StageRecords.h"
#include "foundation/MathHelpers.h"
#include "race/Race.h"
#include "store/Store.h"

static int Round(float value)
{
    return int(std::nearbyint(value));
}

static int SumOfBonusLines(RaceSummary& summary, const RaceScores::Stat& stat, float coins)
{
    const GlobalParams& params = GlobalParams::instance();
    const int unit = params.finishScores.roundRewardUpTo;
    float overtakes = 0;
    for (const auto& [multiplier, count] : stat.comboRewardStat)
    {
        const bool isSingle = multiplier == 1;
        const float value = CeilingToNearestX(params.coins.overtakePercentage * float(isSingle ? count : 2 * count) * coins, unit);
        (isSingle ? summary.overtakesCount : summary.overtakesX2Count) += count;
        (isSingle ? summary.overtakesValue : summary.overtakesX2Value) += Round(value);
        overtakes += value;
    }
    summary.driftBonusSeconds = Round(stat.driftSeconds);
    summary.driftBonusValue = CeilingToNearestX(Round(params.coins.driftPercentage * stat.driftSeconds * coins), unit);
    summary.cleanBonusValue = stat.carWasDamaged ? 0 : CeilingToNearestX(Round(params.coins.cleanRidePercentage * coins), unit);
    summary.nitroBonusValue = CeilingToNearestX(Round(params.coins.nitroPercentage * stat.usedNitroPoints * coins), unit);
    summary.racePointsValue = CeilingToNearestX(params.general.prizeForRacePoint * summary.racePointsGathered, unit);
    return Round(overtakes + float(summary.driftBonusValue + summary.cleanBonusValue + summary.nitroBonusValue + summary.racePointsValue));
}

void CountReward(RaceSummary& summary, const RaceScores::Stat& stat, const DropReward& reward)
{
    const int coins = reward.actualCoins();
    summary.raceBonusValue = coins;
    summary.goldReward = reward.actualGold();
    summary.experienceReward = CeilingToNearestX(reward.actualExperience(), GlobalParams::instance().finishScores.roundExpUpTo);
    summary.bonusCoinsReward = summary.isCompletionSuccessful ? SumOfBonusLines(summary, stat, float(coins)) : 0;
    const int total = coins + summary.bonusCoinsReward, vip = VIPService::GetCurrentCashWinBonus(total);
    summary.vipAdditionalCashBonus = summary.isCompletionSuccessful ? vip : 0;
    summary.totalCoinsReward = total + vip;
}

void RaceScores::AddDropBonusesAndUnlockStagesIfPossible()
{
    if (!raceSummary || raceSummary->forceExit || RaceGameCtx::IsMultiplayer())
        return;
    const StageDropMetaVask* drop = BaseModel::GetById<StageDropMetaVask>(RaceContextData::lastStageId());
    if (!drop)
        return;
    DropReward reward = drop->reward;
    const auto& ratios = GlobalParams::instance().stageFarmingRewardRatio;
    reward.SetFarmingRatio(raceSummary->isCompletionSuccessful ? ratios.customFirstSuccessful : ratios.customStageLose);
    reward.SetFirstTry(raceSummary->isCompletionSuccessful);
    CountReward(*raceSummary, stat, reward);
}
