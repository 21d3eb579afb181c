#pragma once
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
