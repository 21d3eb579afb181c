#include "raceui/UIRaceRearviewMirror.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/layout/Binding.h"
#include "flow/FlowEvents.h"
#include "persistence/UserSettings.h"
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
    SetActive(m_isRaceOn && !m_isPaused && isActiveAndEnabled() && CameraSwitch::instance && !CameraSwitch::instance->IsTrackside() &&
              GlobalParams::instance().general.raceRearViewMirrorEnabled && UserSettings::rearviewMirrorOn);
    if (!m_isActive)
        return;
    if (!m_camera)
        MakeCamera();
    const size_t view = size_t(CameraSwitch::instance->GetCurrentCameraIndex());
    const auto ofView = [view](const std::vector<Vector3>& list) { return view < list.size() ? list[view] : Vector3(); };
    const Vector3 angles = ofView(mirrorRotations);
    m_camera->transform().SetLocalPosition(ofView(mirrorPositions));
    m_camera->transform().SetLocalRotation(Euler(angles.x, angles.y, angles.z));
    m_nextPictureAt = 0;
}

void UIRaceRearviewMirror::SetActive(bool active)
{
    m_isActive = active;
    m_body->SetActive(active);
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
    FitPicture();

    // Models choose their detail by their share of the picture, and this picture is a small share of the screen.
    m_beforeCull = Camera::beforeCull.Subscribe([this](Camera& camera)
    {
        if (m_camera == &camera)
            m_usualDetail = std::exchange(LodGroup::detail, LodGroup::detail * float(camera.target->height()) / std::max(WindowSize().y, 1.0f));
    });
    m_afterRender = Camera::afterRender.Subscribe([this](Camera& camera)
    {
        constexpr double period = 0.03;                // seconds; nobody looks long enough to miss the pictures between
        if (m_camera != &camera)
            return;
        LodGroup::detail = m_usualDetail;
        m_nextPictureAt = Time::UnscaledNow() + period;
    });
}

// As many pixels as the glass has on the screen, with left and right changed.
void UIRaceRearviewMirror::FitPicture()
{
    const Canvas* canvas = object().GetInParents<Canvas>();
    const Vector2 size = RectOf(*m_glass).size() * (canvas ? canvas->PixelsPerUnit() : 1);
    const int width = std::clamp(int(size.x), 16, 2048), height = std::clamp(int(size.y), 16, 2048);
    if (m_camera->target && m_camera->target->width() == width && m_camera->target->height() == height)
        return;
    m_camera->target = std::make_shared<RenderTexture>(width, height);
    const Rect flipped{float(width), 0, float(-width), float(height)};
    m_glass->sprite = std::make_shared<Sprite>(Sprite{.name = "mirror", .texture = m_camera->target, .part = flipped});
}

void UIRaceRearviewMirror::LateUpdate()
{
    if (!m_isActive || !m_camera)
        return;
    const bool isDue = Time::UnscaledNow() >= m_nextPictureAt;
    m_camera->SetEnabled(isDue);
    if (isDue)
        FitPicture();
}
