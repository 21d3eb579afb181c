#pragma once
#include <algorithm>
#include <cstdint>
#include <limits>

// Coins, items and experience are summed in 64 bits and stored in 32: the richest player stays the richest.
constexpr int ClampAmount(int64_t amount)
{
    return int(std::clamp<int64_t>(amount, 0, std::numeric_limits<int>::max()));
}

constexpr int AddAmounts(int a, int b)
{
    return ClampAmount(int64_t(a) + b);
}
