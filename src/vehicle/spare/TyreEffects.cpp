#include "vehicle/spare/TyreEffects.h"
#include "engine/Template.h"

DESCRIBE(REZOSmokeObstacles::Obstacle, FIELD(radius), FIELD(center));
DESCRIBE(REZOSmokeObstacles, FIELD(obstacles));
TEMPLATE_COMPONENT(REZOSmokeObstacles);
DESCRIBE(REZOWheelTiresSparkData, FIELD(particles), FIELD(emissionRate), FIELD(minSize), FIELD(maxSize), FIELD(minLifeTime), FIELD(maxLifeTime),
         FIELD(velocityScale), FIELD(inheritVelocity), FIELD(velocityNormalFactor), FIELD(color));

Vector3 REZOSmokeObstacles::GetObstacleCenter(int index) const
{
    return transform().position() + obstacles.at(size_t(index)).center;
}
