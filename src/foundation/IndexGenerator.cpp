/*
 * Hands out indices of items from a shuffled bag that holds each index in proportion to its
 * chance, so one full pass meets the chances exactly. ActualizeOrInit fills the bag anew when the
 * items have changed, and GenerateNext takes the next entry and shuffles again at the end. The
 * bag, the position and both hashes are described fields that belong together: whatever changes
 * hits must also renew hash.
 */
#include "foundation/IndexGenerator.h"
#include "engine/Describe.h"
#include "engine/Hash.h"
#include "engine/Log.h"
#include "foundation/Shuffle.h"
#include <numeric>

DESCRIBE(GenItem, FIELD(name), FIELD(chance), FIELD(count));
DESCRIBE(IndexGenerator, FIELD(hash), FIELD(itemsHash), FIELD(next), FIELD(hits));

int GenItem::GetHash(const std::vector<GenItem>& items)
{
    uint32_t hash = 19;
    for (const GenItem& item : items)
        hash ^= TextHash(item.name) * 961 + uint32_t(item.chance) * 31 + uint32_t(item.count);
    return int(hash);
}

int IndexGenerator::CalcHitsHash() const
{
    // Depends on the order: the hits 1, 2 give 18292, but 2, 1 give 18322.
    uint32_t hash = 19;
    for (const uint8_t hit : hits)
        hash = hash * 31 + hit;
    return int(hash);
}

// Each item's index as often as its chance says, in order.
static std::vector<uint8_t> FillBag(const std::vector<GenItem>& items)
{
    if (items.size() > 255)
        return {};
    int divisor = 0;
    // Chances of 50, 30 and 20 have the divisor 10, so the bag gets 5, 3 and 2 entries. If all are
    // 0, the divisor stays 0 and the max below prevents a division by it.
    for (const GenItem& item : items)
        divisor = std::gcd(divisor, item.chance);
    std::vector<uint8_t> hits;
    for (size_t i = 0; i < items.size(); ++i)
        hits.insert(hits.end(), size_t(std::max(items[i].chance, 0) / std::max(divisor, 1)), uint8_t(i));
    return hits;
}

void IndexGenerator::Init(const std::vector<GenItem>& items)
{
    if (items.size() > 255)
        LogError("A chance bag holds at most 255 items");
    itemsHash = GenItem::GetHash(items);
    hits = FillBag(items);
    ShuffleIndexes();
}

// Spreads equal entries, shuffles, then keeps equal ones from standing side by side.
void IndexGenerator::ShuffleIndexes()
{
    for (size_t i = 1; i < hits.size(); ++i)
    {
        // Brings the next larger index forward: 0 0 0 1 1 2 becomes 0 1 2 0 1 0.
        const auto larger = std::find_if(hits.begin() + ptrdiff_t(i), hits.end(), [&](uint8_t hit) { return hit > hits[i - 1]; });
        if (larger != hits.end())
            std::swap(hits[i], *larger);
    }
    Shuffle(hits);
    ShuffleMoreRandom(hits);
    // Taken after the last swap, or GenerateNext would find a mismatch and shuffle at every call.
    hash = CalcHitsHash();
    next = 0;
}

bool IndexGenerator::ActualizeOrInit(const std::vector<GenItem>& items)
{
    // The hash of the items does not see their order, but the bag holds indices.
    if (itemsHash != GenItem::GetHash(items) || !std::ranges::is_permutation(hits, FillBag(items)))
        Init(items);
    else if (hash != CalcHitsHash())
        ShuffleIndexes();
    else
        return false;
    return true;
}

int IndexGenerator::GenerateNext()
{
    if (!inited())
    {
        LogError("Not inited Generator!");
        return -1;
    }
    const bool usedUp = next < 0 || next >= int(hits.size());
    if (usedUp || hash != CalcHitsHash())         // or a save was edited
        ShuffleIndexes();
    return hits[size_t(next++)];
}
