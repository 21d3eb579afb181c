/*
 * Turns the result of a race into coins, gold, experience and items. RaceScores records the result
 * in the statistics, then hands over to a provider chosen by the current game space. The provider
 * looks up the stage's reward, has CountReward write the lines of the summary, tells the campaign
 * and grants the items. The main game also sends the summary through Pay, which credits the
 * amounts found there, so they must be counted first. Stage type, campaign and race type are read
 * from RaceContextData, which must still describe the race just driven.
 */
#include "race/RaceRewards.h"
#include "campaign/Campaign.h"
#include "core/GameSpace.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/RewardManager.h"
#include "economy/items/ContainerUtils.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "foundation/MathHelpers.h"
#include "race/Race.h"
#include "race/RaceManager.h"
#include "services/Statistics.h"
#include "store/Store.h"
#include "timedevents/TimedEvents.h"

namespace
{
// Both modes share this form. The main game sets `coins` to what the stage paid, so the prices are
// fractions of it; a timed event sets it to 1, so they are plain amounts.
struct TrickPrices
{
    float overtake, driftSecond, cleanRide, nitroUnit; // in shares of `coins`
    float coins;
    int roundUpTo;
};

// In the default rounding mode halves go to the even neighbour: 2.5 gives 2, and 3.5 gives 4.
int Round(float value)
{
    return int(std::nearbyint(value));
}

// Fills the lines for tricks and sums them into bonusCoinsReward. Each line is rounded up by
// itself before the sum, so the total equals what the player sees listed.
void WriteBonusLines(RaceSummary& summary, const RaceScores::Stat& stat, const TrickPrices& prices)
{
    // Rounded to whole coins first, then up to the step: 0.05 shares of 1234 coins are 61.7, so
    // 62, and with a step of 10 the line shows 70.
    const auto line = [&](float shares) { return CeilingToNearestX(Round(shares * prices.coins), prices.roundUpTo); };
    float overtakes = 0;
    for (const auto& [multiplier, count] : stat.comboRewardStat)
    {
        const bool isSingle = multiplier == 1;
        // Any multiplier other than 1 counts double, be it 2 or 5. Every entry is rounded up
        // alone: two entries worth 12 each with a step of 10 make 20 + 20 = 40, not 30.
        const float value = CeilingToNearestX(prices.overtake * float(isSingle ? count : 2 * count) * prices.coins, prices.roundUpTo);
        (isSingle ? summary.overtakesCount : summary.overtakesX2Count) += count;
        (isSingle ? summary.overtakesValue : summary.overtakesX2Value) += Round(value);
        overtakes += value;
    }
    summary.driftBonusSeconds = Round(stat.driftSeconds);
    summary.driftBonusValue = line(prices.driftSecond * stat.driftSeconds);
    // The clean ride is one flat price; a single damage event during the race removes it.
    summary.cleanBonusValue = stat.carWasDamaged ? 0 : line(prices.cleanRide);
    summary.nitroBonusValue = line(prices.nitroUnit * stat.usedNitroPoints);
    // Race points pay only on success, even where the tricks of a loser are paid. Their prize has
    // a rate of its own and does not depend on `coins`.
    const int points = summary.isCompletionSuccessful ? summary.racePointsGathered : 0;
    summary.racePointsValue = CeilingToNearestX(GlobalParams::instance().general.prizeForRacePoint * points, prices.roundUpTo);
    const int others = summary.driftBonusValue + summary.cleanBonusValue + summary.nitroBonusValue + summary.racePointsValue;
    summary.bonusCoinsReward = Round(overtakes + float(others));
}

// The count must already include this race, hence the test for 1 and not 0. It holds because the
// result is committed before a provider runs.
bool IsFirstWin(const RaceSummary& summary, int stageId)
{
    return summary.isCompletionSuccessful && Statistics::GetNumberOfStageSuccessfulTries(stageId) == 1;
}

DropReward GetStageReward(const RaceSummary& summary, int stageId)
{
    return RewardManager::GetRewardByResult(summary.isCompletionSuccessful, RaceContextData::lastRaceType, IsFirstWin(summary, stageId),
                                            RaceContextData::lastCampaignId);
}

// Credits what CountReward has written, and corrects the experience in the summary to what was
// really added. If 50 were due but the player's total rose by only 20, the summary then says 20.
void Pay(RaceSummary& summary)
{
    PlayerManager& player = Service<PlayerManager>();
    const int before = player.GetCurrentExperience();
    if (summary.experienceReward > 0)
        player.AddExperience(summary.experienceReward);
    summary.experienceReward = player.GetCurrentExperience() - before;             // at the top level there is no more to get
    if (RaceContextData::lastRaceType == RaceType::TimedEvent)
        return;                                        // its money is the server's to pay
    MoneyManager::main().AddHard(summary.goldReward);
    MoneyManager::main().AddSoft(summary.totalCoinsReward);
}

// Those of checkpoints go to anyone who has reached them, those of the stage only to a winner.
void GrantItems(RaceSummary& summary, const DropReward& reward, InventoryItems ofCheckpoints = {})
{
    summary.inventoryItems = std::move(ofCheckpoints);
    if (summary.isCompletionSuccessful)
        InventoryUtils::GenerateItems(summary.inventoryItems, reward.dropItems, false);
    // Same items are combined before the copy is made, so the inventory is given the same stacks
    // that the summary shows.
    GeneratedLoot::CombineSameItems(summary.inventoryItems);
    Service<Inventory>().AddItems(InventoryUtils::Copy(summary.inventoryItems));
}

// The finish rank is reported for losers too; completing the stage takes a success.
void TellCampaign(const RaceSummary& summary, int stageId)
{
    ChapterManager::UpdateFinishRank(summary.finishRank, stageId);
    if (summary.isCompletionSuccessful)
        ChapterManager::OnStageComplete(RaceContextData::lastCampaignId, stageId);
}
}

void RaceScores::AddDropBonusesAndUnlockStagesIfPossible()
{
    // Without a summary the race never started. Such a race, a multiplayer one or one without a
    // stage leaves no statistics and no reward.
    if (!raceSummary || RaceContextData::IsMultiplayer() || !RaceContextData::lastStage)
        return;
    const int stageId = RaceContextData::lastStageId();
    if (raceSummary->forceExit)                        // who leaves has no time of his own: the race's clock tells how long he drove
    {
        // Without a race context or manager the time is recorded as 0.
        const RaceManager* race = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
        return Statistics::CommitRaceResult(stageId, StageResultType::Left, race ? race->raceTime() : 0);
    }
    const StageResultType result = raceSummary->isCompletionSuccessful ? StageResultType::Win : StageResultType::Lose;
    // This must stay ahead of the provider: IsFirstWin reads the number of successful tries and
    // expects this one among them.
    Statistics::CommitRaceResult(stageId, result, raceSummary->timeSpent);
    CreateRaceScoresProvider()->AddDropBonusesAndUnlockStagesIfPossible(*this, stageId);
}

std::unique_ptr<IRaceScoresProvider> RaceScores::CreateRaceScoresProvider()
{
    if (GameSpace::IsCurrent(GameSpaceType::TimedEvent))
        return std::make_unique<RaceScoresFixedProvider>();
    return std::make_unique<RaceScoresDependentProvider>();
}

// A step of 0 or 1 leaves the value alone, so no zero step reaches the rounding. 123 with a step
// of 5 becomes 125.
int RaceScores::CeilingExperience(int exp, int round)
{
    return round > 1 ? CeilingToNearestX(exp, round) : exp;
}

// The main game

void RaceScoresDependentProvider::AddDropBonusesAndUnlockStagesIfPossible(RaceScores& scores, int stageId)
{
    RaceSummary& summary = *scores.raceSummary;
    const DropReward reward = GetStageReward(summary, stageId);
    std::optional<DropReward> checkpoints;
    InventoryItems itemsOfCheckpoints;
    // Only a free race fills `checkpoints`; its presence later tells CountReward which rules to
    // use.
    if (RaceContextData::IsFreeRace())
    {
        const int order = RaceContextData::lastStage->order, reached = summary.checkpointsReachedCount;
        checkpoints = RewardManager::GetFreeRaceRewardByResult(summary.isCompletionSuccessful, IsFirstWin(summary, stageId), order, reached);
        itemsOfCheckpoints = FreeRaceManager::GetGachaRewards(order, reached);
        FreeRaceManager::SaveResult(order, reached);
    }
    // The order matters: Pay reads the gold, experience and total that CountReward writes.
    CountReward(summary, scores.stat, reward, checkpoints ? &*checkpoints : nullptr);
    Pay(summary);
    TellCampaign(summary, stageId);
    GrantItems(summary, reward, std::move(itemsOfCheckpoints));
}

// The reward comes by value because the checkpoints' experience and gold are merged into it. The
// caller's copy stays as it was and is used afterwards for the items.
void RaceScoresDependentProvider::CountReward(RaceSummary& summary, const RaceScores::Stat& stat, DropReward reward,
                                              const DropReward* checkpoints)
{
    const GlobalParams& params = GlobalParams::instance();
    if (checkpoints)
    {
        // Coins of checkpoints keep a line of their own, while experience and gold are added to
        // the stage's.
        summary.checkpointsReachedValue = checkpoints->actualCoins();
        reward.SetExperience(reward.dropExperience.amount + checkpoints->dropExperience.amount);
        reward.SetGold(reward.dropGold.amount + checkpoints->dropGold.amount);
    }
    summary.raceBonusValue = reward.actualCoins();
    summary.goldReward = reward.actualGold();
    // A negative amount becomes 0 before it is rounded up.
    summary.experienceReward = RaceScores::CeilingExperience(std::max(reward.actualExperience(), 0), params.finishScores.roundExpUpTo);

    // Tricks are priced from both sums: 500 for the stage and 300 for checkpoints make a base of
    // 800.
    const int coins = summary.raceBonusValue + summary.checkpointsReachedValue;
    const bool paysTricks = summary.isCompletionSuccessful || checkpoints;
    // For a loser outside a free race the trick lines are not written and bonusCoinsReward keeps
    // its initial 0, so the total below is the base plus VIP.
    if (paysTricks)
    {
        // The share scales the prices and not the base: at 0.5, an overtake worth 0.02 of 800
        // coins pays 8 instead of 16, before rounding.
        const float share = checkpoints ? params.freeRaceParams.coinsPercentage : 1;
        WriteBonusLines(summary, stat, {
            .overtake = share * params.coins.overtakePercentage,
            .driftSecond = share * params.coins.driftPercentage,
            .cleanRide = share * params.coins.cleanRidePercentage,
            .nitroUnit = share * params.coins.nitroPercentage,
            .coins = float(coins),
            .roundUpTo = params.finishScores.roundRewardUpTo,
        });
    }
    // VIP is reckoned on the sum with tricks included, then added once. A total of 1000 with a
    // bonus of 200 pays 1200.
    const int total = coins + summary.bonusCoinsReward, vip = VIPService::GetCurrentCashWinBonus(total);
    summary.vipAdditionalCashBonus = paysTricks ? vip : 0;     // a loser gets it as well, without a line of its own
    summary.totalCoinsReward = total + vip;
}

// Timed events

void RaceScoresFixedProvider::AddDropBonusesAndUnlockStagesIfPossible(RaceScores& scores, int stageId)
{
    // Pay is not called on this path: the coins and gold are only written into the summary, while
    // items are granted here.
    RaceSummary& summary = *scores.raceSummary;
    const DropReward reward = GetStageReward(summary, stageId);
    CountReward(summary, scores.stat, reward, TimedEvents::raceBonuses());
    TellCampaign(summary, stageId);
    GrantItems(summary, reward);
}

void RaceScoresFixedProvider::CountReward(RaceSummary& summary, const RaceScores::Stat& stat, const DropReward& reward,
                                          const TimedEventRaceBonusesMeta& bonuses)
{
    summary.raceBonusValue = reward.actualCoins();
    summary.goldReward = reward.actualGold();
    // With `coins` at 1 a price is the amount itself: at 25 per overtake, three single ones make
    // 75 before rounding. The step is held at 1 or more, so a 0 from the settings cannot reach the
    // rounding.
    WriteBonusLines(summary, stat, {
        .overtake = bonuses.multiplierOvertakes,
        .driftSecond = bonuses.multiplierDrift,
        .cleanRide = bonuses.multiplierCleanRide,
        .nitroUnit = bonuses.multiplierNitro,
        .coins = 1,
        .roundUpTo = std::max(bonuses.roundSoftUpTo, 1),       // the server's number
    });
    // There is no VIP part here, and the experience in the summary is left untouched.
    summary.totalCoinsReward = summary.raceBonusValue + summary.bonusCoinsReward;
}
