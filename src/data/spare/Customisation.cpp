/*
 * Answers small questions about car parts by searching the lists in the records: how a part sorts,
 * what it is linked to, which wheels a body kit starts with. The functions change nothing, and a
 * failed search gives a neutral result instead of an error.
 */
#include "data/records/CustomisationRecords.h"
#include <algorithm>

static int SortOf(const std::vector<BodyKitPartItem>& parts, int id)
{
    const auto found = std::ranges::find(parts, id, &BodyKitPartItem::id);
    // An unknown id sorts as 0, the same as a part whose sort is 0.
    return found == parts.end() ? 0 : found->sort;
}

std::string_view CarPartTypes::GetTypeName(TypeID typeID)
{
    // Each name is converted to a TypeID for the comparison, so the table needs no second column
    // of ids.
    const auto found = std::ranges::find(typeNames, typeID, [](std::string_view name) { return TypeID(name); });
    return found == std::end(typeNames) ? std::string_view() : *found;
}

bool Blocker::operator==(const Blocker& other) const
{
    // Locks with an empty key or empty data equal nothing, not even their own copy.
    return blockType == other.blockType && !key.empty() && key == other.key && !data.empty() && data == other.data;
}

bool BodyPartItem::IsLinkedPart(int partId) const
{
    return std::ranges::find(linkedParts, partId) != linkedParts.end();
}

bool BodyPartItem::PaintableCategory(BodyPartType partType)
{
    // Lists the exceptions, so a newly added part type counts as paintable.
    return partType != BodyPartType::LightsFront && partType != BodyPartType::LightsRear && partType != BodyPartType::Exhaust;
}

int BodyKitWheelCategory::GetWheelPartSort(int id) const
{
    return SortOf(wheelParts, id);
}

int BodyKitItem::GetBodyPartSort(int partId) const
{
    return SortOf(bodyParts, partId);
}

bool BodyKitItem::IsDefaultWheelPart(int partId, WheelAxles axle) const
{
    const auto found = defaultWheelParts.find(axle);
    return found != defaultWheelParts.end() && found->second == partId;
}

std::vector<WheelAxles> BodyKitItem::AxlesOfDefaultWheelPart(int partId) const
{
    std::vector<WheelAxles> axles;
    for (const auto& [axle, id] : defaultWheelParts)
        if (id == partId)
            axles.push_back(axle);
    return axles;
}

BodyKitItem::WheelParts BodyKitItem::GetDefaultWheelParts() const
{
    WheelParts found;
    // One wheel can fill both axles. If a default id occurs in several categories, the last one
    // found stays.
    for (const BodyKitWheelCategory& category : wheelCategories)
        for (const BodyKitPartItem& wheel : category.wheelParts)
        {
            if (IsDefaultWheelPart(wheel.id, WheelAxles::Front))
                found.front = wheel;
            if (IsDefaultWheelPart(wheel.id, WheelAxles::Rear))
                found.rear = wheel;
        }
    return found;
}
