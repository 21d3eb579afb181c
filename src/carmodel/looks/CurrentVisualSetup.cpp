/*
 * Finds the tyre of an axle and copies into a set-up the look stated beside it.
 */
#include "carmodel/looks/CurrentVisualSetup.h"
#include "carmodel/looks/CarVisualSettings.h"
#include "engine/Describe.h"
#include <algorithm>

DESCRIBE(WheelTiresInfo, FIELD(axles), FIELD(id));
DESCRIBE(CurrentVisualSetup, FIELD(bodyKitId), FIELD(bodyParts), FIELD(wheelTires), FIELD(vinylLayers), FIELD(frontRimPartId));

int CurrentVisualSetup::GetTire(WheelAxles axle) const
{
    // If an axle is listed twice, the first entry counts.
    const auto found = std::ranges::find(wheelTires, axle, &WheelTiresInfo::axles);
    return found == wheelTires.end() ? -1 : found->id;
}

void CurrentVisualSetup::Load(const CarVisualSettings& source)
{
    // These four must match what StateLookBesideSetup copies the other way.
    bodyKitId = source.bodyKitId;
    bodyParts = source.bodyParts;
    wheelTires = source.wheelTires;
    frontRimPartId = source.frontRimPartId;
}
