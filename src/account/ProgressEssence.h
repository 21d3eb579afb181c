#pragma once
#include "core/SaveData.h"

// How far a profile has come: what the player is shown of it, and what decides whether two are in conflict.
struct ProgressEssence
{
    int level = 0, xp = 0, gold = 0, money = 0, cars = 0, carsRaiting = 0, vipLevel = 0, stagesWon = 0, items = 0;

    static std::optional<ProgressEssence> Extract(const SaveRecords& records);         // a record that is missing counts as 0

    bool IsLinearGrowFrom(const ProgressEssence& other) const;         // behind in nothing that playing brings; money may be less
    std::string ToString() const;

    // What is lost with this one when the other is kept: 1 for all of a kind. Trifles hardly count.
    float LossAgainst(const ProgressEssence& kept) const;
    std::string TextOfLoss(const ProgressEssence& kept) const;         // "Coins: 5 000, Cars: 1"

    // No order: each of two can be greater than the other, by being ahead in something else.
    bool operator==(const ProgressEssence&) const = default;
    bool operator>(const ProgressEssence& other) const;
    bool operator<(const ProgressEssence& other) const { return !(*this > other) && *this != other; }
    bool IsRicherThan(const ProgressEssence& other) const;             // that is one: never both
};
