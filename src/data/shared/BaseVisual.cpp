/*
 * Edits a car's look in place: its body parts, one slot a type, and its optional list of vinyl
 * layers. Parts are found by type, layers by rawId, equality or index. While the list is absent,
 * lookups find nothing and removals do nothing, AddVinylLayer has ResetVinyls create it, and the
 * calls that take an index throw.
 */
#include "data/shared/BaseVisual.h"
#include "engine/Describe.h"
#include "foundation/Lists.h"
#include <stdexcept>

// The quoted names are the stored ones, so renaming a member here must leave them as they are.
DESCRIBE(VinylLayer, STORED_AS("VinylSystem.VinylLayer"), FIELD_AS("m_rawId", rawId), FIELD_AS("m_groupMask", groupMask),
         FIELD_AS("m_clipMaskShift", clipMaskShift), FIELD_AS("m_isSymmetry", isSymmetry),
         FIELD_AS("m_isHorizontalFlip", isHorizontalFlip), FIELD_AS("m_isVerticalFlip", isVerticalFlip),
         FIELD_AS("m_isPassThrough", isPassThrough), FIELD_AS("m_angle", angle), FIELD_AS("m_position", position),
         FIELD_AS("m_rotation", rotation), FIELD_AS("m_scale", scale), FIELD_AS("m_colors", colors));

// Throws for an absent list as well as for a bad index. The iterator holds only until the list
// grows or shrinks.
static std::vector<VinylLayer>::iterator VinylAt(std::optional<std::vector<VinylLayer>>& layers, int index)
{
    if (!layers || !IsValidIndex(*layers, index))
        throw std::out_of_range("There is no vinyl layer " + std::to_string(index));
    return layers->begin() + index;
}

// The pointer leads into bodyParts, so don't keep it across a PutBodyPart that may add a slot.
const BodyPartHolder* BaseVisual::GetBodyPart(BodyPartType partType) const
{
    const auto found = std::ranges::find(bodyParts, partType, &BodyPartHolder::type);
    return found == bodyParts.end() ? nullptr : &*found;
}

int BaseVisual::GetBodyPartId(BodyPartType partType) const
{
    const BodyPartHolder* part = GetBodyPart(partType);
    return part ? part->id : -1;
}

// Changes only a slot that the car already has; PutBodyPart also adds one.
void BaseVisual::SetBodyPartId(BodyPartType partType, int id)
{
    if (GetBodyPart(partType))
        PutBodyPart({partType, id});
}

void BaseVisual::PutBodyPart(BodyPartHolder part)
{
    if (const auto slot = std::ranges::find(bodyParts, part.type, &BodyPartHolder::type); slot != bodyParts.end())
        *slot = part;
    else
        bodyParts.push_back(part);
}

void BaseVisual::SetParts(const BaseVisual& other)
{
    bodyParts = other.bodyParts;
    frontRimPartId = other.frontRimPartId;
}

void BaseVisual::CopyBodyPartsFrom(const BaseVisual& other)
{
    SetParts(other);
    bodyKitId = other.bodyKitId;
}

// The order of the parts doesn't matter, but each must occur equally often in both. The body kit
// isn't compared.
bool BaseVisual::SameParts(const BaseVisual& other) const
{
    const auto same = [](const BodyPartHolder& a, const BodyPartHolder& b) { return a.type == b.type && a.id == b.id; };
    return frontRimPartId == other.frontRimPartId && std::ranges::is_permutation(bodyParts, other.bodyParts, same);
}

const VinylLayer* BaseVisual::GetVinylLayer(int rawId) const
{
    if (!vinylLayers)
        return nullptr;
    const auto found = std::ranges::find(*vinylLayers, rawId, &VinylLayer::rawId);
    return found == vinylLayers->end() ? nullptr : &*found;
}

void BaseVisual::AddVinylLayer(VinylLayer layer)
{
    // The push below dereferences the list, so it relies on ResetVinyls to leave one in place.
    if (!vinylLayers)
        ResetVinyls();
    vinylLayers->push_back(std::move(layer));
}

// Takes out only the first equal layer, and the list stays present even when that was the last.
void BaseVisual::RemoveVinylLayer(const VinylLayer& layer)
{
    if (!vinylLayers)
        return;
    if (const auto found = std::ranges::find(*vinylLayers, layer); found != vinylLayers->end())
        vinylLayers->erase(found);
}

void BaseVisual::RemoveAllVinylLayers(const std::function<bool(const VinylLayer&)>& which)
{
    if (!vinylLayers)
        return;
    std::erase_if(*vinylLayers, which);
    // Having no layers left is stored as an absent list, not an empty one.
    if (vinylLayers->empty())
        vinylLayers.reset();
}

void BaseVisual::ReplaceVinylLayer(VinylLayer layer, int index)
{
    *VinylAt(vinylLayers, index) = std::move(layer);
}

void BaseVisual::MoveVinylLayer(int index, int position)
{
    const auto from = VinylAt(vinylLayers, index), to = VinylAt(vinylLayers, position);
    // Both rotations shift the layers in between by one and keep their order. In A B C D, moving 0
    // to 2 gives B C A D, and moving 2 to 0 gives C A B D. Equal positions change nothing.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
}
