#pragma once
#include <string>
#include <vector>

struct RestCarDrawing
{
    std::string carStringId;
    int count = 0;
};

struct RestDropItem
{
    std::string stringId;
    int count = 0;
};

struct RestReward                          // as the game server writes it
{
    int soft = 0, hard = 0;
    std::vector<RestCarDrawing> carDrawings;
    std::vector<RestDropItem> dropItems;
};

struct RestRewardDescribed
{
    int rewardId = 0;
    std::string reason;
    RestReward reward;
};
