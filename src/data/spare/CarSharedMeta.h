/*
 * Keeps one car's customisation data together with the indexes and price factors derived from it.
 * The public lists are the source and own the parts; the private maps only point into them.
 * PostDeserialize builds the maps and PostLoad the paint factors, so lookups by kit or part id
 * find nothing before the first has run. Returned pointers belong to this record, and those to
 * lists of a kit end with the next fill.
 */
#pragma once
#include "data/spare/CustomisationMetas.h"
#include "data/spare/VisualSettings.h"
#include "engine/OrderedMap.h"

// All that one car can wear: kits, parts, wheels and paints. Its id is the car's. What is not there is null.
struct CarSharedMeta : BaseBlockableItemSharedMeta, IJsonPostDeserializeAsyncCallback
{
    using PartsBySlot = std::map<BodyPartType, std::vector<const BodyPartItem*>>;
    using PartBySlot = std::map<BodyPartType, const BodyPartItem*>;
    using WheelsByCategory = OrderedMap<const BodyKitWheelCategory*, std::vector<const WheelPartItem*>>;

    bool enabled = false, defaultLocked = false;
    std::string name, icon, prefab, identifier;
    int tier = 0, sort = 0;
    bool blockedWheelForAxle = false;
    std::optional<VisualSettings> defaultVisual;
    int emptyBonnetId = 0;
    // May be absent in the data; once PostDeserialize has run, it holds a value.
    std::optional<WheelSize> wheelSize;
    // Held by value, and the wheel index uses addresses of categories inside, so refill the wheels
    // after changing this list.
    std::vector<BodyKitItem> bodyKits;
    std::vector<std::unique_ptr<BodyPartItem>> bodyParts;           // they stay where they are when one is added
    // Separate objects, so that the index by id stays valid when the vector reallocates.
    std::vector<std::unique_ptr<WheelPartItem>> wheelParts;
    // Both maps list only what differs from the normal price; the getters answer 1 for the rest.
    std::map<BodyPartType, float> paintCategoryCostCoefficients;
    std::map<CarPaintType, float> paintMaterialCostCoefficients;
    // Stands for every mixed colour, whatever its hsb.
    CustomPaintItem customPaint;
    // Ids are looked up within one list, so the same id may occur in another.
    std::vector<PaintItem> bodyPaints, wheelPaints, glassPaints, smokePaints, suspensionPaints, genericPaints;
    std::map<std::string, float> upgradesCoefficient;

    // Factors on a paint's price for the dearest way to use it; CalculateMaxPaintsCost works them out.
    float maxMaterialCoefficient = 0, allPaintsPartMaxCoefficient = 0, allPaintsMaxCoefficient = 0;
    // Fixed at 1 by CalculateMaxPaintsCost, as no table feeds them.
    float maxWheelPartPaintCoefficient = 0, maxGlassPaintCoefficient = 0, maxSmokePaintCoefficient = 0;
    float maxSuspensionPaintsCoefficient = 0;

    // The currency is an inherited member, so it is set in the body and not in an initialiser
    // list.
    CarSharedMeta() { currencyType = CurrencyType::Soft; }
    void PostDeserialize() override;
    // Refreshes the paint factors alone; the part and wheel indexes need the Fill methods.
    void PostLoad() override { CalculateMaxPaintsCost(); }
    int CompareTo(const CarSharedMeta& other) const;                // -1, 0 or 1: by tier, then by sort

    // Prices
    int CalculateCost(float discount) const;                        // 0.25 is a quarter off
    // 20 in hard currency with a multiplier of 50 counts as 1000; other currencies pass unchanged.
    static float GetApproximateCost(CurrencyType curType, float costValue, float hardCostMultiplier);   // in coins
    float GetPaintCategoryCostCoefficient(BodyPartType partType) const;
    float GetPaintMaterialCostCoefficient(CarPaintType paintType) const;
    void CalculateMaxPaintsCost();

    // Paints
    const PaintItem* GetBodyPaint(int paintId) const { return FindPaint(bodyPaints, paintId); }
    const PaintItem* GetWheelPaint(int paintId) const { return FindPaint(wheelPaints, paintId); }
    const PaintItem* GetGlassPaint(int paintId) const { return FindPaint(glassPaints, paintId); }
    const PaintItem* GetSmokePaint(int paintId) const { return FindPaint(smokePaints, paintId); }
    const PaintItem* GetSuspensionPaint(int paintId) const { return FindPaint(suspensionPaints, paintId); }
    const PaintItem* GetGenericPaint(int paintId) const { return FindPaint(genericPaints, paintId); }
    // The holder's category picks the list.
    const PaintItem* GetPaintItem(const PaintHolder& holder) const;                       // none for the player's own colour
    // Gives customPaint for a mixed colour, and null for an id that isn't in paintsMeta.
    const BasePaintItem* GetPaint(const PaintHolder& basePaint, const std::vector<PaintItem>& paintsMeta) const;

    // Kits and parts
    const BodyKitItem* GetBodyKit(int bodyKitId) const;
    const BodyPartItem* GetBodyPart(int partId) const;
    // The kit's parts for the slot in the order in which the kit lists them, defaults included.
    const std::vector<const BodyPartItem*>* GetBodyParts(int bodyKitId, BodyPartType partType) const;
    const PartsBySlot* GetBodyPartsByCategories(int bodyKitId) const;
    const BodyPartItem* GetDefaultBodyPart(int bodyKitId, BodyPartType partType) const;
    const PartBySlot* GetDefaultBodyPartsByCategories(int bodyKitId) const;
    void AddBodyPart(BodyPartItem part);                            // to no kit

    // Wheels
    const WheelPartItem* GetWheelPart(int partId) const;
    const WheelPartItem* GetDefaultWheelPart(int bodyKitId, WheelAxles axle) const;
    // True only if both axles have one.
    bool TryGetDefaultWheelParts(int bodyKitId, const WheelPartItem*& front, const WheelPartItem*& rear) const;
    const WheelsByCategory* GetWheelPartsByCategories(int bodyKitId) const;

    // After a change to the lists above
    void FillBodyPartsForBodyKits();
    // Each fill clears its own maps first, so repeating it adds no duplicates.
    void FillWheelPartsForBodyKits();
    void SetupDefaultWheelSize();

private:
    static const PaintItem* FindPaint(const std::vector<PaintItem>& paints, int paintId);

    // Not const like the other maps, because filling the kits writes the ownerId through it.
    std::map<int, BodyPartItem*> m_bodyPartsByIds;
    std::map<int, PartsBySlot> m_bodyPartsForBodyKits;
    // By kit id, then by slot, with one part at most for each.
    std::map<int, PartBySlot> m_defaultBodyPartsForBodyKits;
    std::map<int, const WheelPartItem*> m_wheelPartsByIds;
    // Kits whose wheels are all unknown still have an entry, with no categories in it.
    std::map<int, WheelsByCategory> m_wheelPartsForBodyKits;
    std::map<int, std::map<WheelAxles, const WheelPartItem*>> m_defaultWheelPartsForBodyKits;
};
