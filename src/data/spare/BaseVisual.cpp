/*
 * Changes the parts and the vinyl layers of a car's look. The layers live in an optional list:
 * lookups and removals accept its absence, AddVinylLayer calls ResetVinyls to get one, and
 * replacing or moving needs an existing index.
 */
#include "data/records/BaseVisual.h"
#include "foundation/Lists.h"
#include <stdexcept>

// The single check behind ReplaceVinylLayer and MoveVinylLayer; it throws before anything is
// changed.
static std::vector<VinylLayer>::iterator VinylAt(std::optional<std::vector<VinylLayer>>& layers, int index)
{
    if (!layers || !IsValidIndex(*layers, index))
        throw std::out_of_range("There is no vinyl layer " + std::to_string(index));
    return layers->begin() + index;
}

// Leaves bodyKitId alone, which CopyBodyPartsFrom adds.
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

// The pointer goes stale once layers are added, removed or moved.
const VinylLayer* BaseVisual::GetVinylLayer(int rawId) const
{
    if (!vinylLayers)
        return nullptr;
    const auto found = std::ranges::find(*vinylLayers, rawId, &VinylLayer::rawId);
    return found == vinylLayers->end() ? nullptr : &*found;
}

void BaseVisual::AddVinylLayer(VinylLayer layer)
{
    if (!vinylLayers)
        ResetVinyls();
    vinylLayers->push_back(std::move(layer));
}

void BaseVisual::RemoveVinylLayer(const VinylLayer& layer)
{
    if (!vinylLayers)
        return;
    // Just the first equal layer goes; duplicates stay.
    if (const auto found = std::ranges::find(*vinylLayers, layer); found != vinylLayers->end())
        vinylLayers->erase(found);
}

void BaseVisual::RemoveAllVinylLayers(const std::function<bool(const VinylLayer&)>& which)
{
    if (!vinylLayers)
        return;
    std::erase_if(*vinylLayers, which);
    // An emptied list becomes absent again.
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
    // Moving down carries the layer past the one at position, moving up puts it before that one;
    // either way it ends at that index. 1 to 3 in A B C D gives A C D B.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
}
