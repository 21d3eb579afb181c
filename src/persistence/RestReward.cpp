/*
 * Describes the fields of rewards, and bounds how many entries a reward may hold and how long
 * their ids are.
 */
#include "persistence/RestReward.h"
#include "engine/Describe.h"

DESCRIBE(RestCarDrawing, FIELD(carStringId), FIELD(count));
DESCRIBE(RestDropItem, FIELD(stringId), FIELD(count));
DESCRIBE(RestReward, FIELD(soft), FIELD(hard), FIELD(carDrawings), FIELD(dropItems));
DESCRIBE(RestRewardDescribed, FIELD(rewardId), FIELD(reason), FIELD(reward));

void RestReward::DropExcess()
{
    // For each list, counted after the overlong ids are gone: 130 drawings with 40 such ids keep
    // 90, 130 good ones the first 100.
    constexpr size_t mostKinds = 100;
    std::erase_if(carDrawings, [](const RestCarDrawing& drawing) { return drawing.carStringId.size() > longestItemId; });
    std::erase_if(dropItems, [](const RestDropItem& item) { return item.stringId.size() > longestItemId; });
    carDrawings.resize(std::min(carDrawings.size(), mostKinds));
    dropItems.resize(std::min(dropItems.size(), mostKinds));
}
