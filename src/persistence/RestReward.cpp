#include "persistence/RestReward.h"
#include "engine/Describe.h"

DESCRIBE(RestCarDrawing, FIELD(carStringId), FIELD(count));
DESCRIBE(RestDropItem, FIELD(stringId), FIELD(count));
DESCRIBE(RestReward, FIELD(soft), FIELD(hard), FIELD(carDrawings), FIELD(dropItems));
DESCRIBE(RestRewardDescribed, FIELD(rewardId), FIELD(reason), FIELD(reward));
