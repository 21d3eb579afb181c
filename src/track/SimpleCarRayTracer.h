#pragma once
#include "vehicle/RayTracing.h"

class PositionOnTrack;

// Of one car that needs no colliders: the road at its place is a plane. Hits count at any distance.
class SimpleCarRayTracer : public IRayTracer
{
public:
    explicit SimpleCarRayTracer(const PositionOnTrack& position) : m_position(position) {}
    void BatchedRayTrace(std::span<const Ray> rays, std::span<RaycastResult> results) override;

private:
    const PositionOnTrack& m_position;
};
