#pragma once
// Which view of the race is on, and what the car shows in it.
#include "driving/BaseCar.h"
#include "render/BaseCamera.h"

class CameraSwitch : public Component
{
public:
    static inline CameraSwitch* instance = nullptr;                // null outside a race

    Signal<BaseCamera&> OnCameraActivatedEvent;
    Signal<> OnCameraTargetChangedEvent;
    std::vector<Ref<BaseCamera>> raceCameras;                      // in the order of the camera button

    BaseCar* target() const { return m_target.get(); }
    void SetTarget(BaseCar* target);
    Camera* camera() const { return object().GetInChildren<Camera>(); }
    int GetCurrentCameraIndex() const { return m_currCameraIndex; }
    BaseCamera* currentCamera() const;                             // null when there is none

    void NextRaceCamera(bool activate);
    void ApplyCurrentCameraIndex(bool activate);                   // saves it
    void ActivateRaceCamera();
    void DisableAll();
    void UpdateView(bool forceOutside);                            // shows the car's inside or its outside
    bool IsTrackside() const;                                      // the view stands still, so it feels no speed
    static bool IsInsideCamera(const BaseCamera* camera);
    static bool IsCurrentlyInsideView();

    void Awake() override { instance = this; }
    void Start() override;
    void OnDestroy() override;

    // Spare
    void SetRaceCameraIndex(int index);                            // one that doesn't exist changes nothing

private:
    int m_currCameraIndex = 0;                                     // kept for the next race
    Ref<BaseCar> m_target;
};

// On every car: what only its driver sees, and what only the others see.
class CarCameraSwitchHandler : public Component
{
public:
    Signal<bool> OnChangeCameraViewEvent;                          // true: from outside
    std::vector<Ref<SceneObject>> insideViewObjects, outsideViewObjects;

    void OnChangeCameraView(bool outside);
    void AddToInsideViewObjects(SceneObject& part);
    void AddToOutsideViewObjects(SceneObject& part);

    void Start() override { OnChangeCameraView(m_lastOutside); }

private:
    bool m_lastOutside = true;
};

// The rig with all views of a race; give the switch a car and it films.
CameraSwitch& MakeRaceCameras();
