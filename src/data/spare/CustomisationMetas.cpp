/*
 * Describes the customisation metas for storage and holds their lookups. An item's lock can come
 * from a full Blocker or from the short blockerLevel, and blocker() merges the two for the
 * callers. The layer packs are walked to work out which purchases reach a wanted number of vinyl
 * layers, and the categories are found by key or, for vinyls, by number.
 */
#include "data/spare/CustomisationMetas.h"
#include "foundation/Texts.h"

DESCRIBE(BaseSellableItemSharedMeta, STORED_AS("SharedConfigs.BaseSellableItemSharedMeta"), BASE(BaseMeta), FIELD(cost),
         FIELD(currencyType));
DESCRIBE(BaseBlockableItemSharedMeta, STORED_AS("SharedConfigs.BaseBlockableItemSharedMeta"), BASE(BaseSellableItemSharedMeta),
         FIELD(blockerLevel), PROPERTY("blocker", blocker, SetBlocker));
DESCRIBE(VinylSharedMeta, STORED_AS("SharedConfigs.VinylSharedMeta"), BASE(BaseBlockableItemSharedMeta), FIELD(texturePath),
         FIELD(flippedTexturePath), FIELD(minSize), FIELD(maxSize), FIELD(defaultColors), FIELD(categoryId), FIELD(initAngle),
         FIELD(sort), FIELD(defaultLocked));
DESCRIBE(VinylLayersCountItem, STORED_AS("SharedConfigs.VinylLayersCountItem"), BASE(BaseSellableItem), FIELD(count));
DESCRIBE(VinylLayersCountPack, STORED_AS("SharedConfigs.VinylLayersCountPack"), FIELD(layersCount));
DESCRIBE(VinylLayersCountSharedMeta, STORED_AS("SharedConfigs.VinylLayersCountSharedMeta"), BASE(BaseMeta),
         FIELD(layersCountPacks), FIELD(defaultLayersCount));
DESCRIBE(RimSharedMeta, STORED_AS("SharedConfigs.RimSharedMeta"), BASE(BaseMeta), FIELD(name), FIELD(icon), FIELD(prefab));
DESCRIBE(CustomizationCategory, STORED_AS("SharedConfigs.CustomizationCategory"), FIELD(blocker), FIELD(key), FIELD(name),
         FIELD(icon), FIELD(visible), FIELD(sort));
DESCRIBE(CustomizationCategoriesSharedMeta, STORED_AS("SharedConfigs.CustomizationCategoriesSharedMeta"), BASE(BaseMeta),
         FIELD(partCategories), FIELD(paintCategories), FIELD(vinylCategories), FIELD(driverPartCategories));

std::optional<Blocker> BaseBlockableItemSharedMeta::blocker() const
{
    // A full lock wins over the short form. With only blockerLevel "12" set, the result is a Level
    // lock whose data is "12".
    if (m_blocker || blockerLevel.empty())
        return m_blocker;
    return Blocker{.blockType = BlockType::Level, .data = blockerLevel};
}

void BaseBlockableItemSharedMeta::SetBlocker(const std::optional<Blocker>& lock)
{
    m_blocker = lock;
    // Keeps the short form in step with a Level lock. Other lock types leave blockerLevel alone,
    // as m_blocker takes precedence anyway.
    if (lock && lock->blockType == BlockType::Level)
        blockerLevel = lock->data;
}

const VinylLayersCountItem* VinylLayersCountPack::GetLayersCountMeta(int index) const
{
    return index >= 0 && index < int(layersCount.size()) ? &layersCount[size_t(index)] : nullptr;
}

// Buys whole items in order until the target is met, so the result may exceed it. Say soft items
// add 5, 5, 5 and the first hard one 10, with 20 layers now, soft progress 0 and a target of 32:
// soft items 1 and 2 give 30, hard item 0 gives 40, and the progress becomes 2 and 0.
VinylLayersCountSharedMeta::Required VinylLayersCountSharedMeta::GetRequiredLayersAndProgress(
    int currentLayersCount, const Progress& currentProgress, int targetLayersCount) const
{
    Required required{.layersCount = currentLayersCount};
    for (const int key : {SoftPackKey, HardPackKey})
    {
        if (required.layersCount >= targetLayersCount || !layersCountPacks.contains(key))
            continue;
        const std::vector<VinylLayersCountItem>& items = layersCountPacks.at(key).layersCount;
        const int bought = currentProgress.contains(key) ? currentProgress.at(key) : -1;
        // -1 stands for nothing bought, so the loop starts at item 0. The clamp keeps a stored
        // index inside a pack that has fewer items than the progress says; for an empty pack it
        // leaves -1.
        int last = std::clamp(bought, -1, int(items.size()) - 1);
        while (required.layersCount < targetLayersCount && last + 1 < int(items.size()))
        {
            const VinylLayersCountItem& item = items[size_t(++last)];
            // Points into layersCountPacks, so the result must not outlive this meta or a change
            // to its packs.
            required.packs[key][last] = &item;
            required.layersCount += item.count;
        }
        required.progress[key] = last;
    }
    return required;
}

int CustomizationCategory::id() const
{
    return ParseNumber<int>(key).value_or(0);
}

template<class Value, class Member>
static const CustomizationCategory* Find(const std::vector<CustomizationCategory>& categories, const Value& value, Member member)
{
    // The member may be a field or a method such as id(), as ranges::find invokes either. The
    // first match wins, and the pointer holds only until the vector changes.
    const auto found = std::ranges::find(categories, value, member);
    return found == categories.end() ? nullptr : &*found;
}

const CustomizationCategory* CustomizationCategoriesSharedMeta::GetCarPartCategory(std::string_view key) const
{
    return Find(partCategories, key, &CustomizationCategory::key);
}

const CustomizationCategory* CustomizationCategoriesSharedMeta::GetPaintCategory(std::string_view key) const
{
    return Find(paintCategories, key, &CustomizationCategory::key);
}

const CustomizationCategory* CustomizationCategoriesSharedMeta::GetDriverPartCategory(std::string_view key) const
{
    return Find(driverPartCategories, key, &CustomizationCategory::key);
}

const CustomizationCategory* CustomizationCategoriesSharedMeta::GetVinylCategory(int id) const
{
    // The key is parsed anew for each category compared, and keys that are no number all answer to
    // id 0.
    return Find(vinylCategories, id, &CustomizationCategory::id);
}
