#pragma once
// What is behind the player, at the top of the display. Its camera rides on the rig of the race's cameras.
#include "engine/Object.h"

class Camera;

class UIRaceRearviewMirror : public Component
{
public:
    static inline Ref<UIRaceRearviewMirror> instance;  // empty outside a race

    // Of its camera on the rig, for each view of the race; degrees. In a view without them it looks back from the car's tail.
    std::vector<Vector3> mirrorPositions, mirrorRotations;
    float fieldOfView = 20;                            // degrees, vertical
    float farPlane = 130;                              // metres

    static void Show(bool show);                       // for a lesson that hides the display
    void UpdateState();
    const Camera* camera() const { return m_camera.get(); }

    void Awake() override;
    void LateUpdate() override;
    void OnEnable() override { UpdateState(); }
    void OnDisable() override { SetActive(false); }
    void OnDestroy() override;

private:
    void SetActive(bool active);
    void OnRaceStarted();
    void MakeCamera();
    void AimCamera();
    void FitCamera();
    static bool IsBeforeArch();

    Ref<SceneObject> m_body{this, "mirrorBody"};
    Ref<SceneObject> m_glass{this, "mirrorGlass"};
    Ref<Camera> m_camera;
    bool m_isRaceOn = false, m_isPaused = false, m_isActive = false;
    float m_usualDetail = 1;
    float m_lift = 0;                                  // 1: it has made way for the words on an arch
    Subscription m_raceStarted, m_raceEnded, m_freeRaceEnded, m_paused, m_cameraActivated, m_targetChanged, m_beforeCull, m_afterRender;
};
