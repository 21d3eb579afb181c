/*
 * Sets which of the 32 layers collide: trick sensors meet only cars and traffic, and four layers
 * touch nothing.
 */
#include "core/Layers.h"
#include "engine/physics/Physics.h"

void SetCollisionLayers()
{
    for (int other = 0; other < 32; ++other)
    {
        SetLayersCollide(LayerTrickSensors, other, other == LayerCars || other == LayerTraffic);
        for (const int untouchable : {LayerShadowCasters, LayerSkidMarks, LayerSmokeObstacles, LayerGhosts})
            SetLayersCollide(untouchable, other, false);
    }
}
