#pragma once
// Keeps the rear view within an angle of the road however the car spins, out of the scenery beside the road and above
// the ground. Only while the player drives; in reverse he sees his car from behind, wherever it points.
#include "engine/Object.h"

class Camera;
class PlayerCar;
class PositionOnTrack;

class RearCameraRotationLimit : public Component
{
public:
    float angle = 60;                                  // degrees to either side of the road
    float rotateAroundTime = 0.5f;                     // seconds from one limit to the other
    bool landscapeTestEnabled = true;
    float roadsideOffset = 1;                          // metres beyond the road that it may see
    float positionFixAngleDeg = 15;                    // looks down that much when pulled in from the roadside

    void LateUpdate() override;

private:
    float LimitedAngle(float across, bool isReversing);
    void PullOverRoad(const PositionOnTrack& road, Vector3 car, const Camera& camera, float rearDistance);
    void LiftOutOfRoad(const PositionOnTrack& road, const Camera& camera);

    float m_limit = 0;                                 // the angle, or more in reverse
    float m_prevAngle = 0;                             // from the road's direction
    float m_turnFrom = 0, m_turnTo = 0;
    double m_turnStart = 0;
    bool m_rotateAround = false;
};
