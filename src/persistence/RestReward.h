#pragma once
#include <cstddef>
#include <string>
#include <vector>

inline constexpr size_t longestItemId = 100;   // bytes; the game's own have 24 at most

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

    void DropExcess();                     // what no honest server sends: rewards are noted in the profile
};

struct RestRewardDescribed
{
    int rewardId = 0;
    std::string reason;
    RestReward reward;
};
