#pragma once
// Loot and offers do not come out of a die but out of a bag: over one pass every outcome comes exactly in proportion to its
// chance. The bag's four fields are its whole state; they are saved, and a restarted game goes on where it was.
#include <cstdint>
#include <string>
#include <vector>

struct GenItem
{
    std::string name;
    int chance = 1;
    int count = 1;

    bool IsEmptyItem() const { return count == 0 || name == "empty"; }
    static int GetHash(const std::vector<GenItem>& items);      // saved: the same in every run and version

    // Spare: spare/TextForms.cpp
    std::string ToString() const;
};

struct IndexGenerator
{
    int hash = 0;                  // of the bag when it was shuffled
    int itemsHash = 0;             // of the items that it was filled from
    int next = 0;                  // the next draw
    std::vector<uint8_t> hits;     // indices of items

    bool inited() const { return !hits.empty(); }
    void Init(const std::vector<GenItem>& items);               // at most 255 items; more are refused and leave the bag empty
    bool ActualizeOrInit(const std::vector<GenItem>& items);    // true when something changed and must be saved
    int GenerateNext();                                         // index of an item, -1 from an empty bag

private:
    int CalcHitsHash() const;
    void ShuffleIndexes();
};
