#pragma once
#include "engine/Math.h"
#include <vector>

// One picture that is projected onto a car's body, as a look stores it.
struct VinylLayer
{
    int rawId = 0;                         // which picture of content/VinylSystemConfig.json
    int groupMask = 1;                     // bit i: it is drawn into wrap group i
    float clipMaskShift = 0.2f;
    bool isSymmetry = false;               // drawn once more on the car's other side
    bool isHorizontalFlip = false, isVerticalFlip = false;
    bool isPassThrough = false;
    float angle = 0;                       // degrees about the direction of projection
    Vector3 position;                      // of the projection's centre, in the car's space
    Quaternion rotation;
    Vector2 scale{1, 1};                   // metres
    std::vector<Color> colors;             // one or three; none until the picture's own are taken

    bool operator==(const VinylLayer&) const = default;
};
