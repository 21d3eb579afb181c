#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"

static DropReward raceReward;

void RewardManager::SetRaceReward(const StageMetaVask& stage)
{
    const StageDropMetaVask* drop = BaseModel::GetById<StageDropMetaVask>(stage.id());
    raceReward = drop ? drop->reward : DropReward();
}

DropReward RewardManager::GetRewardByResult(bool isWin, RaceType, bool isFirstSuccessfulTry, int)
{
    const auto& ratios = GlobalParams::instance().stageFarmingRewardRatio;
    DropReward reward = raceReward;
    reward.SetFirstTry(isFirstSuccessfulTry);
    reward.SetFarmingRatio(!isWin ? ratios.customStageLose : isFirstSuccessfulTry ? ratios.customFirstSuccessful : ratios.customSecond);
    return reward;
}
