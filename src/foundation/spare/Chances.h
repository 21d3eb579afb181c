#pragma once
#include "engine/Random.h"
#include <vector>

// k wins in every n attempts, at random places.
class ChanceGenerator
{
public:
    void Init(int wins, int attempts);                          // throws when there are more wins than attempts
    bool TryChance();
    int GetWinsCount() const { return int(m_hits.size()); }
    int GetAttemptsCount() const { return m_attempts; }
    const std::vector<int>& GetHitsArray() const { return m_hits; }

private:
    void BeginCycle();

    int m_next = 0;
    int m_attempts = 0;
    std::vector<int> m_hits;       // the attempts of this cycle that win
};

// For developers: logs where the wins of a cycle lie, and whether the tries win there.
struct TestChanceGenerator
{
    int wins = 1, attemps = 5;
    ChanceGenerator chanceGenerator;

    void Test();
};

// For lists that are gone through again and again: the one that was last never comes first.
template<class T>
void ShuffleContinues(std::vector<T>& list)
{
    const int count = int(list.size());
    int last = count - 1;                            // where the one that was last now stands
    for (int k = count - 1; k > 0; --k)
    {
        const int other = Random::RangeInt(0, k);
        std::swap(list[size_t(k)], list[size_t(other)]);
        if (last == k)
            last = other;
        else if (last == other)
            last = k;
    }
    if (last == 0 && count >= 2)
        std::swap(list[0], list[size_t(Random::RangeInt(1, count))]);
}
