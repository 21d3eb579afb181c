#pragma once
// A car that stands on a road to be looked at.
#include "engine/Object.h"

struct PlayerCarMetaVask;

class CarShow : public Component
{
public:
    bool Init();                                       // lays the road; false, and logged, when there is none
    void Show(const PlayerCarMetaVask& car);

    void LateUpdate() override;

private:
    Ref<SceneObject> m_car, m_camera;
    Vector3 m_place;
    Quaternion m_direction;
};
