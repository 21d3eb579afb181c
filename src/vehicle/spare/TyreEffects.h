#pragma once
// Content for what flies off tyres, which no effect reads yet.
#include "vehicle/Surfaces.h"

// Spheres that tyre smoke may go round.
class REZOSmokeObstacles : public Component
{
public:
    struct Obstacle
    {
        float radius = 0;                      // metres
        Vector3 center;                        // from the object, along the axes of the world
    };
    std::vector<Obstacle> obstacles;

    int count() const { return int(obstacles.size()); }
    Vector3 GetObstacleCenter(int index) const;                // in the world
    float GetObstacleRadius(int index) const { return obstacles.at(size_t(index)).radius; }
};

struct REZOWheelTiresSparkData
{
    std::shared_ptr<const SceneObject> particles;
    float emissionRate = 300;
    float minSize = 0.01f, maxSize = 0.02f;
    float minLifeTime = 0.08f, maxLifeTime = 0.16f;
    float velocityScale = 0.01f, inheritVelocity = 0.35f;
    float velocityNormalFactor = 0;
    Color color;
};
