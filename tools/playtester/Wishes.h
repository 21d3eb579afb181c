#pragma once
// What the player does not have yet, and what it costs.
#include <cstdint>
#include <string>
#include <vector>

struct Wish
{
    const char* kind;                                  // "car", "parts", "kits"...
    std::string name;                                  // of the car that it is for, or of the road
    int count = 1;                                     // things; the sums are for all of them
    int64_t coins = 0, gold = 0;
    int drawings = 0;                                  // that are still missing
};

std::string DescribePrice(int64_t coins, int64_t gold, int drawings = 0);

std::vector<Wish> AllWishes();                         // one for each car and kind; what only real money buys is left out
std::string Describe(const std::vector<Wish>& wishes); // a line for each kind
