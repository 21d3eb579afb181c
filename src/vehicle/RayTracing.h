#pragma once
// How wheels find the ground: once a step the rays of all cars go out together.
#include "engine/physics/Physics.h"
#include "vehicle/Wheel.h"

struct RaycastResult
{
    Vector3 target, normal;                  // world
    RezoMaterial* material = nullptr;        // null: plain asphalt
    int userData = -1;                       // number of the ground's surface template, -1: none
    bool hasHit = false;
};

class IRayTracer
{
public:
    virtual ~IRayTracer() = default;
    virtual void BatchedRayTrace(std::span<const Ray> rays, std::span<RaycastResult> results) = 0;   // one result for each ray
};

// Sees the colliders of the world, and what kind of ground they are.
class DefaultRayTracer : public IRayTracer
{
public:
    void BatchedRayTrace(std::span<const Ray> rays, std::span<RaycastResult> results) override;

private:
    std::array<RayHit, 512> m_hits;
};

// Gathers the rays of wheels, has them cast, and tells the wheels what was hit.
class RayTraceBatcher
{
public:
    void Add(const Car& car, IRayTracer& tracer);
    void Complete(IRayTracer& tracer);

private:
    static constexpr size_t Capacity = 512;
    size_t m_length = 0;
    std::array<Ray, Capacity> m_rays;
    std::array<RaycastResult, Capacity> m_results;
    std::array<RezoWheel*, Capacity> m_wheels;
};
