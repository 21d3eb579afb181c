/*
 * Describes rewards, containers, player levels and VIP deliveries field by field, and does the
 * arithmetic of rewards and of container chances. A reward keeps its plain amounts, and the
 * farming ratio is applied only when actual coins or gold are asked for, so reading them
 * repeatedly does not compound it. The methods that cut a reward down overwrite those amounts for
 * good. Results that could leave the range of int are worked out in floating point and clamped on
 * the way back.
 */
#include "data/records/RewardRecords.h"
#include <algorithm>
#include <cmath>
#include <numeric>

DESCRIBE(DropCoins, FIELD(amount));
DESCRIBE(DropGold, FIELD(amount));
DESCRIBE(DropExperience, FIELD(amount));
DESCRIBE(DropItem, FIELD(stringId), FIELD(count));
DESCRIBE(DropItems, FIELD(items));
// The farming ratio and the first-try flag are not listed, so the description covers only what the
// reward holds.
DESCRIBE(DropReward, FIELD(dropGold), FIELD(dropCoins), FIELD(dropExperience), FIELD(dropItems));

DESCRIBE_ENUM(DB::ContainerType, None, Paper, Wooden, Rare, Silver, Gold, Unique, Silver2, Gold2, New10Wooden,
              New11Silver, New12Gold, New13Unique);

DESCRIBE(GeneratorCell, FIELD(items));
DESCRIBE(ContainerMetaVask, BASE(DbItem), FIELD(stringId), FIELD(name), FIELD(description), FIELD(isVisible),
         FIELD(type), FIELD(cellGenerators));
DESCRIBE(PlayerLevelMetaVask, BASE(DbItem), FIELD(name), FIELD(requiredExp));
DESCRIBE(PlayerLevelUpDropMetaVask, BASE(DbItem), FIELD(name), FIELD(dropReward));

DESCRIBE_ENUM(VIPReasonForAdding, Removed_BuyForScores, DriftSeconds, FirstRealBuy, ChaptersComplete, WinsSpecRaces,
              WinsSpecRacesNoBoosters, WinsSpecRacesFirstAttempt, BuyForHard, BuyForReal);

DESCRIBE(VIPDeliveryMetaVask, BASE(DbItem), FIELD(level), FIELD(durationDays), FIELD(durationSeconds),
         FIELD(permanent), FIELD(reason), FIELD(price), FIELD(shopItemId));
DESCRIBE(GameStoryReward, FIELD(hard), FIELD(soft), FIELD(experience), FIELD(hiddenUnlockCarId),
         FIELD(carPresetName));

const DropItem* DropItems::FindFirstWithStringIdPrefix(std::string_view prefix) const
{
    // Gives the first match in list order, or null when there is none. The pointer leads into
    // items and is void once that list changes.
    const auto found = std::ranges::find_if(items, [prefix](const DropItem& item) { return item.stringId.find(prefix) != std::string::npos; });
    return found == items.end() ? nullptr : &*found;
}

std::string DropItems::ToString() const
{
    std::string text = fmt::format("DropItems[{}]]: ", items.size());
    for (const DropItem& item : items)
        text += fmt::format("{}[{}]", item.stringId, item.count);
    return text;
}

const DropReward DropReward::Empty;

DropReward DropReward::Create(int soft, int hard, int experience, std::vector<DropItem> items)
{
    // Designated initialisers must follow the order in which the members are declared, so gold
    // stands first although soft is the first argument. Both are int, so the compiler would not
    // notice a swap.
    return {.dropGold = {hard}, .dropCoins = {soft}, .dropExperience = {experience}, .dropItems = {std::move(items)}};
}

void DropReward::Init(int coins, int gold, int experience)
{
    // The farming ratio and the first-try flag stay as they were.
    dropCoins = {coins};
    dropGold = {gold};
    dropExperience = {experience};
    dropItems = {};
}

// Rewards also come from a server. One that is too large to count must not turn into a debt.
static int Capped(double amount)
{
    return int(std::clamp<double>(amount, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

static int Scaled(int amount, float ratio)
{
    // In the default rounding mode a half goes to the even neighbour: 5 at a ratio of 0.5 gives 2,
    // and 7 gives 4.
    return Capped(std::nearbyint(ratio * float(amount)));
}

int DropReward::actualCoins() const
{
    return Scaled(dropCoins.amount, m_farmingRatio);
}

int DropReward::actualGold() const
{
    return Scaled(dropGold.amount, m_farmingRatio);
}

bool DropReward::IsEmpty() const
{
    // Looks at the plain amounts, so a reward with coins is not empty even when a ratio of 0
    // brings the actual coins to 0.
    return dropGold.amount == 0 && dropCoins.amount == 0 && dropExperience.amount == 0 && dropItems.isEmpty();
}

bool DropReward::HasAnyDrop(std::span<const std::string> stringIds) const
{
    return std::ranges::any_of(dropItems.items, [stringIds](const DropItem& item)
    {
        // Items without an id are passed over, or an empty string in the caller's list would match
        // them. The count is not looked at.
        return !item.stringId.empty() && std::ranges::find(stringIds, item.stringId) != stringIds.end();
    });
}

void DropReward::SetFirstTry(bool isFirstTry)
{
    m_isFirstTry = isFirstTry;
    // Dropping experience and items cannot be undone: a later call with true sets the flag but
    // does not bring them back. Coins and gold stay.
    if (isFirstTry)
        return;
    dropExperience = {};
    dropItems = {};
}

void DropReward::SetSoftRewardOnly(float softRewardRatio)
{
    // The new amount is worked out before Init overwrites the coins. Then 330 coins at 0.5 become
    // 165, which the next step raises to 200.
    Init(Capped(std::floor(float(dropCoins.amount) * softRewardRatio)), 0, 0);
    RoundUpCoins(50);
}

void DropReward::RoundUpCoins(int step)
{
    // A step below 1 changes nothing, which also keeps zero out of the remainder. The sum is taken
    // in double because int could overflow: 2147483647 with a step of 50 would reach 2147483650
    // and is capped.
    if (step >= 1 && dropCoins.amount % step != 0)
        dropCoins.amount = Capped(double(dropCoins.amount) + step - dropCoins.amount % step);
}

std::string DropReward::ToString() const
{
    // Gold and coins are shown with the ratio applied, experience as stored.
    return fmt::format("DropReward: gold = {}, coins = {}, experience = {}, {}, farmingRatio: {}", actualGold(), actualCoins(),
                       dropExperience.amount, dropItems.isEmpty() ? "none" : dropItems.ToString(), m_farmingRatio);
}

int GeneratorCell::CalcIndexCount() const
{
    int sum = 0, divisor = 0;
    for (const GenItem& item : items)
    {
        sum += item.chance;
        // Starting from 0 works because gcd(0, x) is x, so the first chance becomes the divisor.
        divisor = std::gcd(divisor, item.chance);
    }
    // Gives the smallest whole number of shares that keeps the proportions: chances 50, 30 and 20
    // add up to 100 with divisor 10, so 10. For an empty cell the divisor stays 0, and max avoids
    // dividing by it.
    return sum / std::max(divisor, 1);
}

float GeneratorCell::CalcChance(int indexItem) const
{
    // An index outside the list gives 0, and so does an item without a chance. That way a cell
    // whose chances are all 0 never gets to the division.
    if (indexItem < 0 || indexItem >= int(items.size()) || items[indexItem].chance <= 0)
        return 0;
    int sum = 0;
    for (const GenItem& item : items)
        sum += item.chance;
    // In per cent: with chances 1 and 3, the second item gets 75.
    return float(items[indexItem].chance) / float(sum) * 100;
}
