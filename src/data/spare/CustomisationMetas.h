#pragma once
// What cars can be dressed with, in the form of shared configurations: vinyls, rims and the categories of the screens.
// The car itself is in CarSharedMeta.h.
#include "data/records/CustomisationRecords.h"
#include "data/spare/MetaSet.h"
#include "engine/Describe.h"

struct BaseSellableItemSharedMeta : BaseMeta
{
    int cost = 0;
    CurrencyType currencyType = CurrencyType::None;

protected:
    BaseSellableItemSharedMeta() = default;
};

struct BaseBlockableItemSharedMeta : BaseSellableItemSharedMeta
{
    std::string blockerLevel;              // a short way to write a lock by the player's level

    std::optional<Blocker> blocker() const;
    void SetBlocker(const std::optional<Blocker>& lock);
    BlockType GetBlockType() const { return blocker().value_or(Blocker()).blockType; }
    bool HasBlocker() const { return GetBlockType() != BlockType::None; }

protected:
    BaseBlockableItemSharedMeta() = default;

private:
    std::optional<Blocker> m_blocker;
};

// Vinyls

struct VinylSharedMeta : BaseBlockableItemSharedMeta
{
    static constexpr int VinylPresetsCategoryId = -1;

    std::string texturePath, flippedTexturePath;
    float minSize = 0, maxSize = 0;
    std::vector<Color> defaultColors;
    int categoryId = 0;                    // CustomizationCategory
    int initAngle = 0;                     // degrees
    int sort = 0;
    bool defaultLocked = false;

    VinylSharedMeta() { currencyType = CurrencyType::Soft; }
};

struct VinylLayersCountItem : BaseSellableItem
{
    int count = 0;                         // layers that it adds

    VinylLayersCountItem() { currencyType = CurrencyType::Soft; }
};

struct VinylLayersCountPack
{
    std::vector<VinylLayersCountItem> layersCount;     // bought one after the other

    const VinylLayersCountItem* GetLayersCountMeta(int index) const;
};

struct VinylLayersCountSharedMeta : BaseMeta
{
    static constexpr int SoftPackKey = 0, HardPackKey = 1;
    using Progress = std::map<int, int>;   // by pack: the index of the last item bought

    struct Required
    {
        std::map<int, std::map<int, const VinylLayersCountItem*>> packs;   // what to buy, by pack and index
        int layersCount = 0;               // afterwards; below the target when the packs run out
        Progress progress;                 // afterwards, of the packs that were needed
    };

    std::map<int, VinylLayersCountPack> layersCountPacks;
    int defaultLayersCount = 0;            // of every car, for free

    // Takes what coins can buy before what costs gold.
    Required GetRequiredLayersAndProgress(int currentLayersCount, const Progress& currentProgress, int targetLayersCount) const;
};

struct RimSharedMeta : BaseMeta
{
    std::string name, icon, prefab;
};

// Screens

struct CustomizationCategory
{
    std::optional<Blocker> blocker;
    std::string key;                       // of vinyls a number
    std::string name, icon;
    bool visible = false;
    int sort = 0;

    int id() const;                        // 0 when the key is no number
    BlockType GetBlockType() const { return blocker ? blocker->blockType : BlockType::None; }
    bool HasBlocker() const { return GetBlockType() != BlockType::None; }
};

struct CustomizationCategoriesSharedMeta : BaseMeta
{
    std::vector<CustomizationCategory> partCategories, paintCategories, vinylCategories, driverPartCategories;

    const CustomizationCategory* GetCarPartCategory(std::string_view key) const;
    const CustomizationCategory* GetPaintCategory(std::string_view key) const;
    const CustomizationCategory* GetDriverPartCategory(std::string_view key) const;
    const CustomizationCategory* GetVinylCategory(int id) const;
};
