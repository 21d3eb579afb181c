#pragma once
#include "data/records/CustomisationRecords.h"
#include "data/records/VinylLayer.h"
#include <functional>

// What every form of a car's look has: a kit, a part in each slot, a rim and vinyls. A look is a value, so a copy shares
// nothing with it.
struct BaseVisual
{
    int bodyKitId = 0;
    std::vector<BodyPartHolder> bodyParts;
    std::optional<std::vector<VinylLayer>> vinylLayers;            // the lowest first; absent: those that the car comes with
    int frontRimPartId = 1;

    const BodyPartHolder* GetBodyPart(BodyPartType partType) const;
    int GetBodyPartId(BodyPartType partType) const;                // -1 for an empty slot
    void SetBodyPartId(BodyPartType partType, int id);             // an empty slot stays empty
    void PutBodyPart(BodyPartHolder part);                         // in place of the one in its slot, or at the end
    bool SameParts(const BaseVisual& other) const;                 // and rim; in whatever order
    bool SameVinyls(const BaseVisual& other) const { return vinylLayers == other.vinylLayers; }

    // Spare. An index outside a list throws and changes nothing.
    void SetParts(const BaseVisual& other);                        // its parts and rim, but not its kit
    void CopyBodyPartsFrom(const BaseVisual& other);               // the kit too
    const VinylLayer* GetVinylLayer(int rawId) const;
    bool ContainsVinylLayer(int rawId) const { return GetVinylLayer(rawId) != nullptr; }
    void AddVinylLayer(VinylLayer layer);
    void RemoveVinylLayer(const VinylLayer& layer);
    void RemoveAllVinylLayers(const std::function<bool(const VinylLayer&)>& which);    // with the last one the list is absent
    void ReplaceVinylLayer(VinylLayer layer, int index);
    void MoveVinylLayer(int index, int position);                  // position: where it stands afterwards
    void ResetVinyls() { vinylLayers.emplace(); }                  // bare paint
};
