#pragma once
#include <cstdint>

// What an object is to physics and cameras. A mask has the bit 1 << layer.
enum Layer
{
    LayerDefault = 0,
    LayerCars = 8,              // the player and rivals
    LayerShadowCasters = 9,     // simplified bodies
    LayerSkidMarks = 12,
    LayerSmokeObstacles = 13,
    LayerTraffic = 17,          // and the police
    LayerTrickSensors = 18,     // see cars and traffic, push nothing
    LayerGhosts = 19,           // pass through everything
    LayerRoad = 20,
    LayerRails = 21,
    LayerImposters = 29,        // cards that stand in for far road pieces
};

constexpr uint32_t MaskOf(int layer) { return 1u << layer; }

void SetCollisionLayers();      // which of them touch at all
