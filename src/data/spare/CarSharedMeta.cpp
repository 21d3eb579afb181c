/*
 * Builds and serves the lookups for one car's kits, parts, wheels and paints, and works out its
 * prices. After deserializing, the Fill methods turn the loaded lists into maps by part id and by
 * kit, which the getters then read. Those maps hold raw pointers into the lists, so a change to
 * the lists calls for another fill. The paint factors are separate and come from
 * CalculateMaxPaintsCost.
 */
#include "data/spare/CarSharedMeta.h"
#include <cmath>

DESCRIBE(CarSharedMeta, STORED_AS("SharedConfigs.CarSharedMeta"), BASE(BaseBlockableItemSharedMeta), FIELD(enabled),
         FIELD(defaultLocked), FIELD(name), FIELD(icon), FIELD(prefab), FIELD(identifier), FIELD(tier), FIELD(sort),
         FIELD(blockedWheelForAxle), FIELD(defaultVisual), FIELD(emptyBonnetId), FIELD(wheelSize), FIELD(bodyKits),
         FIELD(bodyParts), FIELD(wheelParts), FIELD(paintCategoryCostCoefficients), FIELD(paintMaterialCostCoefficients),
         FIELD(customPaint), FIELD(bodyPaints), FIELD(wheelPaints), FIELD(glassPaints), FIELD(smokePaints),
         FIELD(suspensionPaints), FIELD(genericPaints), FIELD(upgradesCoefficient));

namespace
{
// Takes a null map, so that lookups can be chained: a kit that isn't found gives null here too.
// The pointer leads into the map and lasts as long as the entry does.
template<class Key, class Value>
const Value* Entry(const std::map<Key, Value>* map, Key key)
{
    return map && map->contains(key) ? &map->at(key) : nullptr;
}

// For maps whose values are pointers: no entry and a null entry both give null.
template<class Key, class Item>
Item* ItemAt(const std::map<Key, Item*>* map, Key key)
{
    Item* const* entry = Entry(map, key);
    return entry ? *entry : nullptr;
}
}

void CarSharedMeta::PostDeserialize()
{
    FillBodyPartsForBodyKits();
    FillWheelPartsForBodyKits();
    SetupDefaultWheelSize();
}

int CarSharedMeta::CompareTo(const CarSharedMeta& other) const
{
    // Sort counts only within a tier: tier 2 with sort 9 comes before tier 3 with sort 1.
    const auto order = std::tie(tier, sort) <=> std::tie(other.tier, other.sort);
    return order < 0 ? -1 : order > 0;
}

// Prices

int CarSharedMeta::CalculateCost(float discount) const
{
    // The reduction is rounded, not the price. 999 at 0.25 gives 249.75, so 250 off and 749 to
    // pay. By default nearbyint takes halves to the even number: 10 at 0.25 gives 2 off.
    return cost - int(std::nearbyint(float(cost) * discount));
}

float CarSharedMeta::GetApproximateCost(CurrencyType curType, float costValue, float hardCostMultiplier)
{
    return curType == CurrencyType::Hard ? costValue * hardCostMultiplier : costValue;
}

float CarSharedMeta::GetPaintCategoryCostCoefficient(BodyPartType partType) const
{
    const float* factor = Entry(&paintCategoryCostCoefficients, partType);
    // A slot without a factor of its own leaves the price as it is.
    return factor ? *factor : 1;
}

float CarSharedMeta::GetPaintMaterialCostCoefficient(CarPaintType paintType) const
{
    const float* factor = Entry(&paintMaterialCostCoefficients, paintType);
    return factor ? *factor : 1;
}

// With material factors 1 and 2 and two slots at 1.5 and 1, the dearest material is 2 and the
// slots sum to 3 + 2 = 5. The total is 5 + 4 wheel parts + 1 glass + 1 smoke + 4 suspension parts
// = 15.
void CarSharedMeta::CalculateMaxPaintsCost()
{
    constexpr float wheelPaintParts = 4, suspensionPaintParts = 4;
    // Starts from zero each time, because PostLoad can run again and the sum would otherwise grow.
    maxMaterialCoefficient = allPaintsPartMaxCoefficient = 0;
    for (const auto& [material, factor] : paintMaterialCostCoefficients)
        maxMaterialCoefficient = std::max(maxMaterialCoefficient, factor);
    // Suspension is left out of this sum, as its parts are added separately in the total below.
    for (const auto& [slot, factor] : paintCategoryCostCoefficients)
        if (slot != BodyPartType::Suspension)
            allPaintsPartMaxCoefficient += maxMaterialCoefficient * factor;
    maxWheelPartPaintCoefficient = maxGlassPaintCoefficient = maxSmokePaintCoefficient = maxSuspensionPaintsCoefficient = 1;
    allPaintsMaxCoefficient = allPaintsPartMaxCoefficient + maxWheelPartPaintCoefficient * wheelPaintParts +
                              maxGlassPaintCoefficient + maxSmokePaintCoefficient +
                              maxSuspensionPaintsCoefficient * suspensionPaintParts;
}

// Paints

const PaintItem* CarSharedMeta::FindPaint(const std::vector<PaintItem>& paints, int paintId)
{
    const auto found = std::ranges::find(paints, paintId, &PaintItem::id);
    return found == paints.end() ? nullptr : &*found;
}

const PaintItem* CarSharedMeta::GetPaintItem(const PaintHolder& holder) const
{
    // The position in this array is the number of the paint category, so the order here and in
    // that enum must change together.
    const std::vector<PaintItem>* const byCategory[] = {&bodyPaints,  &wheelPaints, &suspensionPaints,
                                                        &glassPaints, &smokePaints, &genericPaints};
    return holder.isCustom() ? nullptr : FindPaint(*byCategory[int(holder.category)], holder.id);
}

// Unlike GetPaintItem, this gives a mixed colour the car's customPaint instead of null. For the
// others, the caller chooses the list to search.
const BasePaintItem* CarSharedMeta::GetPaint(const PaintHolder& basePaint, const std::vector<PaintItem>& paintsMeta) const
{
    if (basePaint.isCustom())
        return &customPaint;
    return FindPaint(paintsMeta, basePaint.id);
}

// Kits and parts

void CarSharedMeta::FillBodyPartsForBodyKits()
{
    // Null entries go first, since the loop below dereferences each part.
    std::erase(bodyParts, nullptr);
    m_bodyPartsByIds.clear();
    m_bodyPartsForBodyKits.clear();
    m_defaultBodyPartsForBodyKits.clear();
    // If two parts share an id, the later one is found.
    for (const auto& part : bodyParts)
        m_bodyPartsByIds[part->id] = part.get();
    for (BodyKitItem& kit : bodyKits)
    {
        kit.carId = id;
        // Assigning an empty map gives even a kit without usable parts an entry, and lets a later
        // kit with the same id replace the earlier one's lists.
        PartsBySlot& parts = m_bodyPartsForBodyKits[kit.id] = {};
        PartBySlot& defaults = m_defaultBodyPartsForBodyKits[kit.id] = {};
        // Ids that match no part of the car are skipped. A part may belong to several kits, which
        // then share the one object.
        for (const BodyKitPartItem& entry : kit.bodyParts)
            if (BodyPartItem* part = ItemAt(&m_bodyPartsByIds, entry.id))
            {
                part->ownerId = id;
                // Defaults are listed among the slot's parts as well. If a kit names two for one
                // slot, the later wins.
                if (kit.IsDefaultBodyPart(part->id))
                    defaults[part->partType] = part;
                parts[part->partType].push_back(part);
            }
    }
}

const BodyKitItem* CarSharedMeta::GetBodyKit(int bodyKitId) const
{
    const auto found = std::ranges::find(bodyKits, bodyKitId, &BodyKitItem::id);
    return found == bodyKits.end() ? nullptr : &*found;
}

const BodyPartItem* CarSharedMeta::GetBodyPart(int partId) const
{
    return ItemAt(&m_bodyPartsByIds, partId);
}

const std::vector<const BodyPartItem*>* CarSharedMeta::GetBodyParts(int bodyKitId, BodyPartType partType) const
{
    // Null for an unknown kit as well as for a slot in which the kit has no part.
    return Entry(GetBodyPartsByCategories(bodyKitId), partType);
}

const CarSharedMeta::PartsBySlot* CarSharedMeta::GetBodyPartsByCategories(int bodyKitId) const
{
    return Entry(&m_bodyPartsForBodyKits, bodyKitId);
}

const BodyPartItem* CarSharedMeta::GetDefaultBodyPart(int bodyKitId, BodyPartType partType) const
{
    return ItemAt(GetDefaultBodyPartsByCategories(bodyKitId), partType);
}

const CarSharedMeta::PartBySlot* CarSharedMeta::GetDefaultBodyPartsByCategories(int bodyKitId) const
{
    return Entry(&m_defaultBodyPartsForBodyKits, bodyKitId);
}

// The part can be found by id at once, but GetBodyParts shows it only after a kit lists it and
// FillBodyPartsForBodyKits has run. Its ownerId isn't set here.
void CarSharedMeta::AddBodyPart(BodyPartItem part)
{
    BodyPartItem& added = *bodyParts.emplace_back(std::make_unique<BodyPartItem>(std::move(part)));
    m_bodyPartsByIds[added.id] = &added;
}

// Wheels

void CarSharedMeta::FillWheelPartsForBodyKits()
{
    std::erase(wheelParts, nullptr);
    m_wheelPartsByIds.clear();
    m_wheelPartsForBodyKits.clear();
    m_defaultWheelPartsForBodyKits.clear();
    // Must come before the kits, because GetWheelPart below reads this map.
    for (const auto& wheel : wheelParts)
        m_wheelPartsByIds[wheel->id] = wheel.get();
    for (const BodyKitItem& kit : bodyKits)
    {
        WheelsByCategory& wheels = m_wheelPartsForBodyKits[kit.id] = {};
        for (const BodyKitWheelCategory& category : kit.wheelCategories)
            for (const BodyKitPartItem& entry : category.wheelParts)
                if (const WheelPartItem* wheel = GetWheelPart(entry.id))
                {
                    // One wheel can be the default for several axles. A kit without any default
                    // gets no entry in this map.
                    for (const WheelAxles axle : kit.AxlesOfDefaultWheelPart(wheel->id))
                        m_defaultWheelPartsForBodyKits[kit.id][axle] = wheel;
                    // The key is the address of the category inside bodyKits, so adding or
                    // removing kits makes these keys stale until the next fill.
                    wheels[&category].push_back(wheel);
                }
    }
}

void CarSharedMeta::SetupDefaultWheelSize()
{
    // A size from the data is kept; only a car without one gets this range.
    if (!wheelSize)
        wheelSize = WheelSize{580, 700};
}

const WheelPartItem* CarSharedMeta::GetWheelPart(int partId) const
{
    return ItemAt(&m_wheelPartsByIds, partId);
}

const WheelPartItem* CarSharedMeta::GetDefaultWheelPart(int bodyKitId, WheelAxles axle) const
{
    // Null when the kit has no default wheels or none for this axle.
    return ItemAt(Entry(&m_defaultWheelPartsForBodyKits, bodyKitId), axle);
}

// Both outputs are written even when the result is false, so either may come back null.
bool CarSharedMeta::TryGetDefaultWheelParts(int bodyKitId, const WheelPartItem*& front, const WheelPartItem*& rear) const
{
    front = GetDefaultWheelPart(bodyKitId, WheelAxles::Front);
    rear = GetDefaultWheelPart(bodyKitId, WheelAxles::Rear);
    return front && rear;
}

const CarSharedMeta::WheelsByCategory* CarSharedMeta::GetWheelPartsByCategories(int bodyKitId) const
{
    return Entry(&m_wheelPartsForBodyKits, bodyKitId);
}
