/*
 * Checks what is left to chance: bags of indices, shuffles, weighted picks and ranges. Where a
 * result is certain it is compared exactly, as with a whole pass of a bag. Elsewhere many draws
 * are made and the limits are so wide that bad luck practically never fails them.
 */
#include "engine/PlainJson.h"
#include "foundation/IndexGenerator.h"
#include "foundation/Range.h"
#include "foundation/Shuffle.h"
#include <doctest/doctest.h>
#include <map>

namespace
{
// Counts how often each index comes. An index outside the kinds, the -1 of an empty bag included,
// makes at() throw.
std::vector<int> Draw(IndexGenerator& bag, int count, int kinds)
{
    std::vector<int> drawn(static_cast<size_t>(kinds));
    for (int i = 0; i < count; ++i)
        ++drawn.at(size_t(bag.GenerateNext()));
    return drawn;
}
}

TEST_CASE("every pass of a bag is in exact proportion")
{
    // The weights 2, 4, 0 and 6 share the divisor 2, so a bag holds 1 + 2 + 0 + 3 = 6 hits. The
    // last number of an item has no part in this.
    const std::vector<GenItem> items{{"coins", 2, 100}, {"gold", 4, 1}, {"empty", 0, 0}, {"part", 6, 1}};
    IndexGenerator bag;
    CHECK(bag.GenerateNext() == -1);
    bag.Init(items);
    CHECK(bag.hits.size() == 6);
    for (int pass = 0; pass < 20; ++pass)
        CHECK(Draw(bag, 6, 4) == std::vector{1, 2, 0, 3});

    bag.GenerateNext();
    std::string saved = ToPlainJson(bag);
    IndexGenerator restored;
    CHECK(FromPlainJson(saved, restored));
    // False means that the saved bag still fits the items, so it goes on from its second hit.
    CHECK_FALSE(restored.ActualizeOrInit(items));
    CHECK(restored.next == 1);
    CHECK(restored.GenerateNext() == bag.GenerateNext());

    // Swapping two different hits keeps every count right and changes only the order, which has to
    // be noticed too.
    std::swap(restored.hits.front(), *std::find_if(restored.hits.begin(), restored.hits.end(), [&](uint8_t h) { return h != restored.hits.front(); }));
    CHECK(restored.ActualizeOrInit(items));        // a save that was edited is shuffled again
    CHECK(Draw(restored, 6, 4) == std::vector{1, 2, 0, 3});
    CHECK(restored.ActualizeOrInit({{"coins", 1, 1}}));
    CHECK(restored.GenerateNext() == 0);
}

TEST_CASE("bags that cannot be")
{
    IndexGenerator bag;
    // The hits are kept as uint8_t, and a list of 256 items is refused.
    bag.Init(std::vector<GenItem>(256, {"coins", 1, 1}));
    CHECK(bag.GenerateNext() == -1);
    bag.Init({{"coins", 0, 1}, {"gold", 0, 1}});
    CHECK(bag.GenerateNext() == -1);
    bag.Init({});
    CHECK(bag.itemsHash == 19);
    CHECK(bag.hash == 19);
}

TEST_CASE("orders that look random")
{
    int neighbours = 0;
    for (int i = 0; i < 100; ++i)
    {
        std::vector<int> list{1, 1, 1, 2, 2, 2, 3, 3, 3};
        ShuffleMoreRandom(list);
        // A plain shuffle makes each of the 8 neighbouring pairs equal with a chance of 2 in 8, so
        // 2 a list and 200 in 100 lists.
        for (size_t k = 1; k < list.size(); ++k)
            neighbours += list[k] == list[k - 1];
        std::sort(list.begin(), list.end());
        CHECK(list == std::vector{1, 1, 1, 2, 2, 2, 3, 3, 3});
    }
    CHECK(neighbours < 100);                       // a plain shuffle gives 200
    const std::vector<int> weighted{7, 8, 9};
    for (int i = 0; i < 20; ++i)
        CHECK(RandomItem(weighted, [](int n) { return n == 8 ? 5 : 0; }) == 8);
    // With no weight at all the answer is a default value, which is not even in the list.
    CHECK(RandomItem(weighted, [](int) { return 0; }) == 0);
    std::map<int, int> drawn;
    for (int i = 0; i < 1000; ++i)
        ++drawn[RandomItem(weighted, [](int n) { return n == 7 ? 0.25f : n == 8 ? 0.75f : 0; })];
    CHECK(drawn.size() == 2);
    // The spread of such a count is about 14, so 60 is more than four times that.
    CHECK(std::abs(drawn[8] - 750) < 60);
}

TEST_CASE("ranges hold both ends and may be written the wrong way round")
{
    Range range(5, 2);
    bool seen[8] = {};
    for (int i = 0; i < 200; ++i)
        seen[range.GetRandom()] = true;
    CHECK((!seen[1] && seen[2] && seen[3] && seen[4] && seen[5] && !seen[6]));
    // Both ends count, and the span must be worked out without going past INT_MAX.
    CHECK(Range(INT_MAX - 1, INT_MAX).GetRandom() >= INT_MAX - 1);
    Range wide(5, INT_MAX);
    CHECK(wide.GetRandom() != wide.GetRandom());
    RangeF reversed;
    reversed.min = 3;
    reversed.max = 1;
    // The fields were set one by one, past the constructor, so IsInRange has to put them in order
    // itself; the next check sees that it did.
    CHECK(reversed.IsInRange(2));
    CHECK(reversed.min == 1);
    CHECK(AreRangesOverlapping({1, 4}, {4, 9}));
    CHECK_FALSE(AreRangesOverlapping({1, 3}, {4, 9}));
}
