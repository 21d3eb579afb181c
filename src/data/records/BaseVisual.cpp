/*
 * Describes a vinyl layer under its stored names and manages a car's body parts as a list searched
 * by type. PutBodyPart replaces before it appends, which keeps one entry per type.
 */
#include "data/records/BaseVisual.h"
#include "engine/Describe.h"

DESCRIBE(VinylLayer, STORED_AS("VinylSystem.VinylLayer"), FIELD_AS("m_rawId", rawId), FIELD_AS("m_groupMask", groupMask),
         FIELD_AS("m_clipMaskShift", clipMaskShift), FIELD_AS("m_isSymmetry", isSymmetry),
         FIELD_AS("m_isHorizontalFlip", isHorizontalFlip), FIELD_AS("m_isVerticalFlip", isVerticalFlip),
         FIELD_AS("m_isPassThrough", isPassThrough), FIELD_AS("m_angle", angle), FIELD_AS("m_position", position),
         FIELD_AS("m_rotation", rotation), FIELD_AS("m_scale", scale), FIELD_AS("m_colors", colors));

const BodyPartHolder* BaseVisual::GetBodyPart(BodyPartType partType) const
{
    const auto found = std::ranges::find(bodyParts, partType, &BodyPartHolder::type);
    return found == bodyParts.end() ? nullptr : &*found;
}

// -1 tells that there is no part of this type.
int BaseVisual::GetBodyPartId(BodyPartType partType) const
{
    const BodyPartHolder* part = GetBodyPart(partType);
    return part ? part->id : -1;
}

// Changes a part that is already there and ignores other types; PutBodyPart is the one that adds.
void BaseVisual::SetBodyPartId(BodyPartType partType, int id)
{
    if (GetBodyPart(partType))
        PutBodyPart({partType, id});
}

// Appending may move the list in memory, so pointers from GetBodyPart must not be kept across this
// call.
void BaseVisual::PutBodyPart(BodyPartHolder part)
{
    if (const auto slot = std::ranges::find(bodyParts, part.type, &BodyPartHolder::type); slot != bodyParts.end())
        *slot = part;
    else
        bodyParts.push_back(part);
}

// The order of parts does not matter: types and ids A3, B5 match B5, A3.
bool BaseVisual::SameParts(const BaseVisual& other) const
{
    const auto same = [](const BodyPartHolder& a, const BodyPartHolder& b) { return a.type == b.type && a.id == b.id; };
    return frontRimPartId == other.frontRimPartId && std::ranges::is_permutation(bodyParts, other.bodyParts, same);
}
