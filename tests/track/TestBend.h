/*
 * Gives TestRoad a piece with a known bend, 80 m in radius and from 300 to about 426 m.
 */
#pragma once
#include "TestRoad.h"

// Straight ahead, a quarter turn to the right, and straight on.
constexpr float bendRadius = 80, bendStart = 300, bendEnd = bendStart + bendRadius * Pi / 2;

inline TrackItem& MakeBend(float length)
{
    return TestRoad::MakePiece(length, [](float x, float along)
    {
        const float turned = (std::clamp(along, bendStart, bendEnd) - bendStart) / bendRadius;
        const Vector3 front{std::sin(turned), 0, std::cos(turned)}, right{front.z, 0, -front.x};
        // The turn's centre is at x = 80, z = 300, so the middle line leaves the bend at x = 80, z
        // = 380.
        const Vector3 middle = Vector3(bendRadius, 0, bendStart) - right * bendRadius;
        return middle + right * x + front * (along < bendStart ? along - bendStart : std::max(along - bendEnd, 0.0f));
    });
}
