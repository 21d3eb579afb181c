#pragma once
// What stands beside the road never moves, so its shadows need not be drawn in every frame. They are kept in one map of the
// land before the main camera, which is drawn again when that has moved on. Road, ground and car paint read it.
#include "engine/Object.h"
#include "engine/Signal.h"

class Camera;

class RoadsideShadows : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Forget();
    void Follow(const Camera& viewer);
    void Draw(Vector3 middle);

    Ref<Camera> m_camera;                      // looks down, to choose what is drawn
    Subscription m_beforeCull, m_quality;
    int m_mapSize = 1024;                      // pixels; 0: no shadows
    Vector3 m_middle;
    double m_drawnAt = 0;
};
