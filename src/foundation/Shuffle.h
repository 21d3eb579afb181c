#pragma once
// Random orders and picks, all from the game's global generator.
#include "engine/Random.h"
#include <vector>

inline bool RandomBool() { return Random::RangeInt(0, 2) == 1; }
inline int RandomInt(int min, int max) { return Random::RangeInt(min, max + 1); }     // max included
inline bool RandomBool(RandomSequence& random) { return random.Next(0, 2) == 1; }
inline int RandomInt(int min, int max, RandomSequence& random) { return random.Next(min, max + 1); }
inline float RandomFloat(float min, float max, RandomSequence& random) { return float(random.NextDouble() * (max - min) + min); }

template<class List>
int RandomIndex(const List& list)                    // -1 of an empty list
{
    return list.empty() ? -1 : Random::RangeInt(0, int(list.size()));
}

template<class List>
int RandomIndex(const List& list, RandomSequence& random)
{
    return list.empty() ? -1 : random.Next(0, int(list.size()));
}

template<class T>
T RandomItem(const std::vector<T>& list)             // the default of an empty list
{
    const int index = RandomIndex(list);
    return index < 0 ? T{} : list[size_t(index)];
}

template<class T>
T RandomItem(const std::vector<T>& list, RandomSequence& random)
{
    const int index = RandomIndex(list, random);
    return index < 0 ? T{} : list[size_t(index)];
}

// An item comes with the probability weight / sum of weights; the default when all weights are 0.
template<class T, class WeightOf>
T RandomItem(const std::vector<T>& list, WeightOf weightOf)
{
    float total = 0;
    for (const T& item : list)
        total += float(weightOf(item));
    float left = Random::RangeFloat(0, total);
    T chosen{};
    for (const T& item : list)
    {
        const float weight = float(weightOf(item));
        if (weight <= 0)
            continue;
        chosen = item;
        if ((left -= weight) < 0)
            break;
    }
    return chosen;
}

template<class T>
T PopRandom(std::vector<T>& list)                    // the default of an empty list
{
    const int index = RandomIndex(list);
    if (index < 0)
        return T{};
    T item = std::move(list[size_t(index)]);
    list.erase(list.begin() + index);
    return item;
}

template<class T>
void Shuffle(std::vector<T>& list)
{
    const int count = int(list.size());
    for (int i = 0; i < count; ++i)
        std::swap(list[size_t(i)], list[size_t(Random::RangeInt(i, count))]);
}

template<class T>
void Shuffle(std::vector<T>& list, int swaps)        // a little, by so many random swaps
{
    for (int n = 0; n < swaps && list.size() > 1; ++n)
    {
        const int i = RandomIndex(list), j = RandomIndex(list);
        std::swap(list[size_t(i)], list[size_t(j)]);
    }
}

template<class T>
std::vector<T> RandomShuffledCopy(std::vector<T> list)
{
    std::vector<T> result;
    while (!list.empty())
        result.push_back(PopRandom(list));
    return result;
}

// Tries three times for each place to put something else there than stands before it.
template<class T>
void ShuffleMoreRandom(std::vector<T>& list)
{
    const int count = int(list.size());
    if (count == 0)
        return;
    T before = list[0];
    for (int i = 0; i < count; ++i)
    {
        int other = i;
        bool differs = false;
        for (int tries = 0; tries < 3 && !differs; ++tries)
        {
            other = Random::RangeInt(i, count);
            differs = list[size_t(other)] != before;
        }
        if (!differs)
            other = Random::RangeInt(0, i);
        std::swap(list[size_t(i)], list[size_t(other)]);
        before = list[size_t(i)];
    }
}
