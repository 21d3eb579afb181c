/*
 * Describes the obstacles to the template system and turns an obstacle's offset into a place in
 * the world.
 */
#include "vehicle/spare/TyreEffects.h"
#include "engine/Template.h"

DESCRIBE(REZOSmokeObstacles::Obstacle, FIELD(radius), FIELD(center));
DESCRIBE(REZOSmokeObstacles, FIELD(obstacles));
TEMPLATE_COMPONENT(REZOSmokeObstacles);

Vector3 REZOSmokeObstacles::GetObstacleCenter(int index) const
{
    return transform().position() + obstacles.at(size_t(index)).center;
}
