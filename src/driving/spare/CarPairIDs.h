#pragma once
#include "engine/Describe.h"

// A resource that says which of our cars stands for each car of an older list.
struct CarPairIDs
{
    struct Pair
    {
        int oldId = 0, id = 0;
    };
    std::vector<Pair> pairs;

    std::map<int, int> map() const;            // by the older id; of two pairs with the same one the first counts
};
