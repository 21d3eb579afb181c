/*
 * Chooses which race camera is on and makes the car show its inside or outside parts to suit.
 * MakeRaceCameras builds the rig, and SetTarget hands the car to all cameras. ActivateRaceCamera
 * then switches them off, enables the current one, informs the car's CarCameraSwitchHandler
 * components and raises the signal that the effects listen to. The chosen index goes into
 * UserSettings and is read back in Start.
 */
#include "render/CameraSwitch.h"
#include "core/Layers.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"
#include "foundation/SafeCall.h"
#include "persistence/UserSettings.h"
#include "render/CameraEffects.h"
#include "render/CockpitCamera.h"
#include "render/FilmCrane.h"
#include "render/RaceCamera.h"
#include "render/RearCamera.h"
#include "render/RearCameraRotationLimit.h"
#include "render/Render.h"
#include "render/SpeedEffects.h"

void CameraSwitch::Start()
{
    const std::optional<int> last = UserSettings::lastCameraSelected;
    // The saved index may not fit this list: with five cameras, 5 falls back to 0.
    m_currCameraIndex = last && *last >= 0 && *last < int(raceCameras.size()) ? *last : 0;
    // Comes before SetCamera, since an enabled view would put its overrides on the shared camera
    // at once, and the next view would note those as the initial values.
    DisableAll();
    for (const Ref<BaseCamera>& raceCamera : raceCameras)
        raceCamera->SetCamera(camera());
    ActivateRaceCamera();
}

void CameraSwitch::OnDestroy()
{
    // If another switch has taken over the instance, it is left in place.
    if (instance == this)
        instance = nullptr;
}

BaseCamera* CameraSwitch::currentCamera() const
{
    return m_currCameraIndex < int(raceCameras.size()) ? raceCameras[size_t(m_currCameraIndex)].get() : nullptr;
}

void CameraSwitch::SetTarget(BaseCar* target)
{
    // The same car again raises no signal.
    if (target == m_target.get())
        return;
    m_target = target;
    for (const Ref<BaseCamera>& raceCamera : raceCameras)
        raceCamera->SetTarget(target ? target->car.get() : nullptr);
    OnCameraTargetChangedEvent.Raise();
}

void CameraSwitch::NextRaceCamera(bool activate)
{
    // From 4 of five views this goes back to 0. An empty list would make it divide by zero.
    if (!raceCameras.empty())
        m_currCameraIndex = (m_currCameraIndex + 1) % int(raceCameras.size());
    ApplyCurrentCameraIndex(activate);
}

void CameraSwitch::ApplyCurrentCameraIndex(bool activate)
{
    UserSettings::lastCameraSelected = m_currCameraIndex;
    if (activate)
        ActivateRaceCamera();
}

void CameraSwitch::ActivateRaceCamera()
{
    // Disabling a view also gives the shared camera its initial values back, before the next one
    // sets its own.
    DisableAll();
    BaseCamera* current = currentCamera();
    if (!current)
        return;
    current->SetEnabled(true);
    // Without a car the view is on, but the parts and the effects hear nothing. SetTarget doesn't
    // make up for it, so this method has to be called again afterwards.
    if (!m_target)
        return;
    if (RearCamera* rear = dynamic_cast<RearCamera*>(current))
        rear->SetEffectIsOn(true);
    UpdateView(false);
    OnCameraActivatedEvent.Raise(*current);
}

void CameraSwitch::DisableAll()
{
    for (const Ref<BaseCamera>& raceCamera : raceCameras)
        raceCamera->SetEnabled(false);
}

void CameraSwitch::UpdateView(bool forceOutside)
{
    if (!m_target)
        return;
    // No camera at all counts as outside, because the cast of a null pointer gives null.
    const bool outside = forceOutside || !IsInsideCamera(currentCamera());
    for (CarCameraSwitchHandler* handler : m_target->object().GetAllInChildren<CarCameraSwitchHandler>())
        handler->OnChangeCameraView(outside);
}

bool CameraSwitch::IsTrackside() const
{
    return dynamic_cast<const FollowCamera*>(currentCamera()) != nullptr;
}

bool CameraSwitch::IsInsideCamera(const BaseCamera* camera)
{
    return dynamic_cast<const CockpitCamera*>(camera) != nullptr;
}

bool CameraSwitch::IsCurrentlyInsideView()
{
    return instance && instance->m_target && IsInsideCamera(instance->currentCamera());
}

void CarCameraSwitchHandler::OnChangeCameraView(bool outside)
{
    // Kept for parts that are added later, which take the same side at once, and for Start, which
    // applies it again.
    m_lastOutside = outside;
    for (const Ref<SceneObject>& part : insideViewObjects)
        if (part)
            part->SetActive(!outside);
    for (const Ref<SceneObject>& part : outsideViewObjects)
        if (part)
            part->SetActive(outside);
    SafeCall([&] { OnChangeCameraViewEvent.Raise(outside); });
}

void CarCameraSwitchHandler::AddToInsideViewObjects(SceneObject& part)
{
    insideViewObjects.emplace_back(part);
    part.SetActive(!m_lastOutside);
}

void CarCameraSwitchHandler::AddToOutsideViewObjects(SceneObject& part)
{
    outsideViewObjects.emplace_back(part);
    part.SetActive(m_lastOutside);
}

namespace
{
// The player hears with the camera.
class Ears : public Component
{
    void LateUpdate() override
    {
        const CameraSwitch* cameras = Get<CameraSwitch>();
        // The listener moves with the car, except at the trackside, where it stands still.
        const Vector3 velocity = cameras->target() && !cameras->IsTrackside() ? cameras->target()->state.velocity : Vector3();
        const Camera* camera = cameras->camera();
        const bool isInside = CameraSwitch::IsCurrentlyInsideView() && camera && camera->enabled();           // not in a film
        const Ray up{.origin = transform().position(), .direction = Up, .distance = 15, .layers = MaskOf(LayerDefault)};
        // The ray upwards is cast on every eighth frame only; in between, the last answer holds.
        if (Time::FrameCount() % 8 == 0)
            m_isBelowRoof = CastRay(up).collider != 0;
        SetListener(transform().position(), transform().rotation(), velocity, isInside, m_isBelowRoof);
    }

    bool m_isBelowRoof = false;
};

void AddRearCamera(CameraSwitch& cameras, float distance, float height)
{
    RearCamera& camera = cameras.object().Add<RearCamera>();
    camera.distance = distance;
    camera.height = height;
    // A height of 1 may vary from 0.8 to 1.15.
    camera.minHeight = height * 0.8f;
    camera.maxHeight = height * 1.15f;
    camera.focusPointOffset = {0, 1.25f, 0};
    camera.allowEffects = true;
    camera.detectCollision = true;
    camera.collisionLayers = MaskOf(LayerRoad);
    cameras.raceCameras.emplace_back(camera);
}
}

CameraSwitch& MakeRaceCameras()
{
    SceneObject& rig = NewObject("race cameras");
    // Off until it is complete: the switch's Start goes through raceCameras, which is filled
    // below.
    rig.SetActive(false);
    Camera& camera = NewObject("camera", &rig).Add<Camera>();
    EquipRaceCamera(camera);
    camera.fieldOfView = 54;                           // at rest
    CameraSwitch& cameras = rig.Add<CameraSwitch>();
    // The player's choice is kept by its place here: a new view comes last.
    AddRearCamera(cameras, 6.3f, 1.0f);
    AddRearCamera(cameras, 8.6f, 1.6f);
    CockpitCamera& cockpit = rig.Add<CockpitCamera>();
    // A car without a part of this tag is followed by its own object, as BaseCamera::SetTarget
    // arranges.
    cockpit.anchorTag = "driver";
    cockpit.nearClipPlaneOverride = 0.1f;
    cameras.raceCameras.emplace_back(cockpit);
    StaticCamera& bonnet = rig.Add<StaticCamera>();
    bonnet.anchorTag = "bonnet";
    cameras.raceCameras.emplace_back(bonnet);
    FollowCamera& trackside = rig.Add<FollowCamera>();
    trackside.trackingCameraPointTag = cameraPointTag;
    cameras.raceCameras.emplace_back(trackside);
    // In this order they change what the view has just set.
    rig.Add<RearCameraRotationLimit>();
    rig.Add<CameraNitroZoom>();
    rig.Add<ShakeCamera>();
    rig.Add<SpeedEffects>();
    rig.Add<TiltHorizon>();
    rig.Add<Ears>();
    rig.Add<FilmCrane>();
    rig.SetActive(true);
    return cameras;
}
