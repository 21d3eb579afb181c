#pragma once
#include "core/SaveData.h"
#include <map>

struct CountsById : std::map<std::string, int>        // how many of each, by its id
{
    int Count() const;
};

// How far a profile has come: what the player is shown of it, and what decides whether two are in conflict.
struct ProgressEssence
{
    int level = 0, xp = 0, gold = 0, money = 0, cars = 0, carsRaiting = 0, vipLevel = 0, lastingVIPLevel = 0;
    int vipDays = 0;                                   // still to come, of all levels
    CountsById ownCars, parts, stagesWon, items;       // as many others are no replacement
    CountsById purchases;                              // mechanics, free races and rides, a larger tank, and what dresses a car

    static std::optional<ProgressEssence> Extract(const SaveRecords& records);         // a record that is missing counts as 0

    bool IsNew() const;                                // nothing is won or bought yet
    bool HasMoreThan(const ProgressEssence& other) const;              // of anything that is won or bought
    bool IsLinearGrowFrom(const ProgressEssence& other) const;         // behind in nothing that playing brings; money may be less
    std::string ToString() const;

    bool HasAllOf(const ProgressEssence& other) const;                 // its cars, parts, won races, purchases, and items but for a few

    // What is lost with this one when the other is kept: 1 for all of a kind. Trifles hardly count.
    float LossAgainst(const ProgressEssence& kept) const;
    std::string TextOfLoss(const ProgressEssence& kept) const;         // "Coins: 5 000, Cars: 1"

    // No order: each of two can be greater than the other, by being ahead in something else.
    bool operator==(const ProgressEssence&) const = default;
    bool operator>(const ProgressEssence& other) const;
    bool operator<(const ProgressEssence& other) const { return !(*this > other) && *this != other; }
    bool IsRicherThan(const ProgressEssence& other) const;             // that is one: never both
};
