/*
 * Shows the road behind the car through a second camera, whose mirrored picture fills the place of
 * m_glass on the screen. Events of the race, the pause and the camera switch lead to UpdateState,
 * which decides whether the mirror is on and makes the camera when it is first needed. While it is
 * on, LateUpdate lifts it away before an arch and fits the camera to the glass; callbacks around
 * the camera's own rendering aim it and adjust the detail.
 */
#include "raceui/UIRaceRearviewMirror.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/layout/Binding.h"
#include "flow/FlowEvents.h"
#include "persistence/UserSettings.h"
#include "race/Checkpoints.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "render/CameraEffects.h"
#include "render/CameraSwitch.h"

DESCRIBE(UIRaceRearviewMirror, FIELD(mirrorPositions), FIELD(mirrorRotations), FIELD(fieldOfView), FIELD(farPlane));
TEMPLATE_COMPONENT(UIRaceRearviewMirror);

void UIRaceRearviewMirror::Awake()
{
    instance = this;
    const auto end = [this](auto&)
    {
        m_isRaceOn = false;
        UpdateState();
    };
    m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { OnRaceStarted(); });
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe(end);
    m_freeRaceEnded = GlobalEventSystem<FreeRaceEndedEvent>::Subscribe(end);
    m_paused = GlobalEventSystem<GamePausedEvent>::Subscribe([this](const GamePausedEvent& event)
    {
        m_isPaused = event.isPaused;
        UpdateState();
    });
}

void UIRaceRearviewMirror::OnDestroy()
{
    // The camera's object hangs under the CameraSwitch, not under this one, so it has to be
    // destroyed separately.
    if (m_camera)
        Destroy(m_camera->object());
}

void UIRaceRearviewMirror::Show(bool show)
{
    if (instance)
        instance->object().SetActive(show);
}

void UIRaceRearviewMirror::OnRaceStarted()
{
    m_isRaceOn = true;
    if (CameraSwitch* cameras = CameraSwitch::instance)
    {
        m_cameraActivated = cameras->OnCameraActivatedEvent.Subscribe([this](BaseCamera&) { UpdateState(); });
        m_targetChanged = cameras->OnCameraTargetChangedEvent.Subscribe([this] { UpdateState(); });
    }
    UpdateState();
}

void UIRaceRearviewMirror::UpdateState()
{
    // CameraSwitch::instance is tested before IsTrackside is asked, and MakeCamera further down
    // relies on that test too.
    SetActive(m_isRaceOn && !m_isPaused && isActiveAndEnabled() && CameraSwitch::instance && !CameraSwitch::instance->IsTrackside() &&
              GlobalParams::instance().general.raceRearViewMirrorEnabled && UserSettings::rearviewMirrorOn);
    if (!m_isActive)
        return;
    if (!m_camera)
        MakeCamera();
    // Set straight to its end, so a mirror that comes on near an arch is already up and does not
    // slide.
    m_lift = IsBeforeArch() ? 1 : 0;
}

void UIRaceRearviewMirror::SetActive(bool active)
{
    m_isActive = active;
    m_body->SetActive(active);
    // Here the camera is only switched off. LateUpdate switches it on, once it knows whether the
    // mirror is lifted out of sight.
    if (m_camera && !active)
        m_camera->SetEnabled(false);
}

void UIRaceRearviewMirror::MakeCamera()
{
    SceneObject& lens = NewObject("mirror camera", &CameraSwitch::instance->object());
    if (TiltHorizon* tilt = CameraSwitch::instance->Get<TiltHorizon>())
        tilt->AddToIgnoreTiltParent(lens);
    m_camera = lens.Add<Camera>();
    m_camera->fieldOfView = fieldOfView;
    m_camera->farPlane = farPlane;
    m_camera->depth = 1;                               // over the scene, where the frame leaves it a window

    // Models choose their detail by their share of the picture, and this picture is a small share of the screen.
    m_beforeCull = Camera::beforeCull.Subscribe([this](Camera& camera)
    {
        if (m_camera != &camera)
            return;
        // The detail is shared by all cameras, so it is lowered for this one alone and put back
        // after its rendering. A part 0.2 high turns a detail of 2 into 0.4.
        m_usualDetail = std::exchange(LodGroup::detail, LodGroup::detail * camera.part.height);
        AimCamera();                                   // now that the view has followed the car
    });
    m_afterRender = Camera::afterRender.Subscribe([this](Camera& camera)
    {
        if (m_camera == &camera)
            LodGroup::detail = m_usualDetail;
    });
}

void UIRaceRearviewMirror::AimCamera()
{
    const CameraSwitch& cameras = *CameraSwitch::instance;
    const size_t view = size_t(cameras.GetCurrentCameraIndex());
    Transform& lens = m_camera->transform();
    // A view with an entry in both lists takes its pose from there, relative to the CameraSwitch;
    // any other view is placed by the car itself.
    if (view < mirrorPositions.size() && view < mirrorRotations.size())
    {
        const Vector3 angles = mirrorRotations[view];
        lens.SetLocalPosition(mirrorPositions[view]);
        lens.SetLocalRotation(Euler(angles.x, angles.y, angles.z));
    }
    else if (const BaseCar* car = cameras.target())
    {
        constexpr float behind = 0.5f, height = 1.5f, down = 3;        // metres, metres, degrees
        const Transform& body = car->transform();
        // With a rear length of 2 the lens sits 2.5 metres behind the car's position and 1.5 above
        // it, turned by 180 degrees to look back.
        lens.SetPose(body.position() - body.forward() * (car->lengthRear() + behind) + body.up() * height,
                     body.rotation() * Euler(down, 180, 0));
    }
}

// It draws straight to the screen, behind the display: a picture of its own would have to be finished before the display
// could show it, and without a graphics card that is a long wait.
void UIRaceRearviewMirror::FitCamera()
{
    const std::array<Vector3, 4> corners = RectOf(*m_glass).WorldCorners();
    const Canvas& canvas = *object().GetInParents<Canvas>();
    // Two opposite corners as shares of the window: from pixel 480 to 1440 of 1920 the part begins
    // at 0.25 and is 0.5 wide.
    const Vector2 from = canvas.ToPixels(corners[0]) / WindowSize(), to = canvas.ToPixels(corners[2]) / WindowSize();
    m_camera->part = {from.x, from.y, to.x - from.x, to.y - from.y};
    // The flipped matrix of the last frame is dropped first, so that the new one comes from the
    // camera's settings; flipping it twice would undo the mirror.
    m_camera->projection.reset();
    Matrix4 lens = m_camera->ProjectionMatrix();
    lens[0][0] = -lens[0][0];                          // left is right
    m_camera->projection = lens;
}

bool UIRaceRearviewMirror::IsBeforeArch()
{
    constexpr float reach = 45, passed = 6;            // metres before the car, and behind it, where the camera is
    const PlayerCar* car = RaceGameCtx::SafeGetPlayerCar();
    // The search starts behind the car, so the mirror stays up until the camera is through as
    // well. With the car at 200 it covers 194 to 245.
    return car && RaceGameCtx::instance->checkpointManager &&
           RaceGameCtx::instance->checkpointManager->IsArchAhead(car->baseCar->positionOnTrack->distanceFromStart - passed, reach + passed);
}

void UIRaceRearviewMirror::LateUpdate()
{
    if (!m_isActive || !m_camera)
        return;
    constexpr float liftTime = 0.2f, height = 160;     // seconds; to above the screen's edge
    // A frame of 0.05 seconds moves the lift by 0.25, which is 40 of the 160 units.
    m_lift = MoveTowards(m_lift, IsBeforeArch() ? 1 : 0, Time::Delta() / liftTime);
    RectOf(*m_body).SetAnchoredPosition({0, m_lift * height});
    // Until it is wholly up the glass can still be seen, so the camera goes on drawing and is
    // fitted anew in each frame as the glass moves.
    m_camera->SetEnabled(m_lift < 1);
    if (m_lift < 1)
        FitCamera();
}
