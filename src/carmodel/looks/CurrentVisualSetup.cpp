#include "carmodel/looks/CurrentVisualSetup.h"
#include "carmodel/looks/CarVisualSettings.h"
#include "data/shared/VisualSettings.h"
#include "engine/Describe.h"
#include <algorithm>

DESCRIBE(WheelTiresInfo, FIELD(axles), FIELD(id));
DESCRIBE(CurrentVisualSetup, FIELD(bodyKitId), FIELD(bodyParts), FIELD(wheelTires), FIELD(vinylLayers), FIELD(frontRimPartId));

int CurrentVisualSetup::GetTire(WheelAxles axle) const
{
    const auto found = std::ranges::find(wheelTires, axle, &WheelTiresInfo::axles);
    return found == wheelTires.end() ? -1 : found->id;
}

void CurrentVisualSetup::SetTire(WheelAxles axle, int tireId)
{
    for (WheelTiresInfo& tire : wheelTires)
        if (tire.axles == axle && tireId != -1)
            tire.id = tireId;
}

void CurrentVisualSetup::UpdateAllTires(int tireId)
{
    SetTire(WheelAxles::Front, tireId);
    SetTire(WheelAxles::Rear, tireId);
}

bool CurrentVisualSetup::SameTires(const CurrentVisualSetup& other) const
{
    return !wheelTires.empty() && std::ranges::is_permutation(wheelTires, other.wheelTires);
}

void CurrentVisualSetup::ResetParts(const CarVisualSettings& stock)
{
    SetParts(stock.currentVisualSetup);
}

void CurrentVisualSetup::Load(const VisualSettings& source)
{
    CopyBodyPartsFrom(source);
    vinylLayers = source.vinylLayers;
    wheelTires.clear();
    for (const auto& [axle, id] : source.wheelTires)
        wheelTires.push_back({axle, id});
}

void CurrentVisualSetup::Load(const CarVisualSettings& source)
{
    bodyKitId = source.bodyKitId;
    bodyParts = source.bodyParts;
    wheelTires = source.wheelTires;
    frontRimPartId = source.frontRimPartId;
}
