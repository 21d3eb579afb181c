#include "core/Layers.h"
#include "engine/physics/Physics.h"

void SetCollisionLayers()
{
    for (int other = 0; other < 32; ++other)
    {
        for (const int untouchable : {LayerShadowCasters, LayerSkidMarks, LayerSmokeObstacles})
            SetLayersCollide(untouchable, other, false);
        SetLayersCollide(LayerTrickSensors, other, other == LayerCars || other == LayerTraffic);
        SetLayersCollide(LayerGhosts, other, other == LayerGates);
    }
}
