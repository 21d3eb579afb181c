#pragma once
#include "engine/Random.h"

// Both ends belong to a range. One whose ends were set the wrong way round is put right on first use.
struct Range
{
    int min = 0, max = 0;

    Range() = default;
    Range(int from, int to) : min(std::min(from, to)), max(std::max(from, to)) {}

    void Normalize();
    bool isZero() const { return min == 0 && max == 0; }
    bool IsInRange(int value);
    int GetRandom();
    int GetRandom(RandomSequence& random);
};

struct RangeF
{
    float min = 0, max = 0;

    RangeF() = default;
    RangeF(float from, float to) : min(std::min(from, to)), max(std::max(from, to)) {}

    void Normalize();
    bool isZero() const { return min == 0 && max == 0; }
    bool IsInRange(float value);
    float GetRandom();
    float GetRandom(RandomSequence& random);
    float GetSize() const { return max - min; }
    void Add(float value);                       // widens it so that the value is inside
    float Lerp(float t);

    // Spare: spare/TextForms.cpp
    std::string ToString() const;
};

bool AreRangesOverlapping(Range a, Range b);
