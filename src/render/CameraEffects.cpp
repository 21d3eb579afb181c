/*
 * Changes the view after a race camera has placed it: speed and nitro widen it, nitro and
 * collisions shake it, and the device's tilt rolls it. Each effect adds to the pose or field of
 * view in its own LateUpdate, so it needs the camera's work for that frame done first.
 * CameraNitroZoom learns of a new view or car from the signals of CameraSwitch, ShakeCamera gets
 * its strength from a global event, and TiltHorizon reads the sensor itself.
 */
#include "render/CameraEffects.h"
#include "data/tuning/GlobalParams.h"
#include "driving/DrivingEvents.h"
#include "driving/RacerCar.h"
#include "driving/input/InputControlManager.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "persistence/UserSettings.h"
#include "render/CameraSwitch.h"

void Shake::Apply(Transform& view, float strength, float speed, float delta)
{
    if (delta <= 0 || strength < 0.001f)
        return;
    x += delta * speed;
    y += delta * speed;
    // x and y grow alike, so the shift and the swapped order make the two axes read different
    // noise. Taking off a half lets the view move both ways.
    const Vector3 move{SmoothNoise(y, x + 31.7f) - 0.5f, SmoothNoise(x + 31.7f, y) - 0.5f, 0};
    view.SetPosition(view.position() + view.rotation() * move * strength);
}

void CameraNitroZoom::Awake()
{
    CameraSwitch& cameras = *Get<CameraSwitch>();
    m_activated = cameras.OnCameraActivatedEvent.Subscribe(Bind<&CameraNitroZoom::OnCameraActivated>(this));
    m_targetChanged = cameras.OnCameraTargetChangedEvent.Subscribe(Bind<&CameraNitroZoom::OnCameraTargetChanged>(this));
    // The target may have been set before this subscribed, so it is read once here.
    OnCameraTargetChanged();
}

void CameraNitroZoom::OnCameraTargetChanged()
{
    const BaseCar* target = Get<CameraSwitch>()->target();
    m_car = target ? target->Get<RacerCar>() : nullptr;
}

void CameraNitroZoom::OnCameraActivated(BaseCamera& camera)
{
    const GlobalParams::NitroZoomParams& params = GlobalParams::instance().nitroZoomParams;
    const bool inside = CameraSwitch::IsInsideCamera(&camera);
    // ActivateRaceCamera has reset and overridden the field of view before it raises the signal,
    // so this is the view's value at rest.
    m_initialFieldOfView = Get<CameraSwitch>()->camera()->fieldOfView;
    m_maxZoom = inside ? params.intCamZoomMax : params.extCamZoomMax;
    m_zoomOutSmoothTime = inside ? params.intCamZoomOutSmoothTime : params.extCamZoomOutSmoothTime;
    m_zoomInSmoothTime = inside ? params.intCamZoomInSmoothTime : params.extCamZoomInSmoothTime;
    m_shakeStrength = inside ? params.intCamShakeStrength : params.extCamShakeStrength;
}

void CameraNitroZoom::LateUpdate()
{
    if (!m_car || Get<CameraSwitch>()->IsTrackside())
        return;
    const bool burns = m_car->nitro && m_car->nitro->activated();
    const float speed = m_car->baseCar->car->speedKMH();
    // At 75 km/h InverseLerp gives a half, so a maximum of 2 asks for 1 degree.
    const float target = burns ? m_maxZoom * InverseLerp(50, 100, speed) : 0;
    m_curZoom = SmoothDamp(m_curZoom, target, m_zoomCurVel, burns ? m_zoomOutSmoothTime : m_zoomInSmoothTime, Time::Delta());
    const float wider = speedZoom * InverseLerp(speedZoomFrom, speedZoomFull, speed);
    m_speedZoom = SmoothDamp(m_speedZoom, wider, m_speedZoomVel, 0.4f, Time::Delta());     // a crash must not jerk it
    // Added to the value noted at activation, not to the current one, or the widening would pile
    // up with every frame.
    if (m_curZoom + m_speedZoom > 0)
        Get<CameraSwitch>()->camera()->fieldOfView = m_initialFieldOfView + m_curZoom + m_speedZoom;
    // The tremble grows with the share of the zoom that is reached. The check also keeps a maximum
    // of 0 out of the division.
    if (m_maxZoom > 0)
        m_shake.Apply(transform(), m_shakeStrength * m_curZoom / m_maxZoom, 100, Time::Delta());
}

void ShakeCamera::Awake()
{
    m_hit = GlobalEventSystem<CameraShakeCauseHappenedEvent>::Subscribe([this](const CameraShakeCauseHappenedEvent& hit)
    {
        // A new hit replaces what is left of the last one, even if it is weaker.
        m_strength = hit.strength * GlobalParams::instance().general.collisionShakeStrength;
    });
}

void ShakeCamera::LateUpdate()
{
    const auto& params = GlobalParams::instance().general;
    m_shake.Apply(transform(), m_strength, params.collisionShakeRandomness, Time::Delta());
    // Counted by frames, not seconds: with a decay of 0.9, strength 1 is 0.81 after two. The clamp
    // keeps it from growing.
    m_strength *= Clamp01(params.collisionShakeDecay);
}

void TiltHorizon::AddToIgnoreTiltParent(SceneObject& target)
{
    if (!m_noTilt)
        m_noTilt = NewObject("level", &object());
    target.SetParent(m_noTilt.get(), true);
}

void TiltHorizon::LateUpdate()
{
    // Levelled before the return below, or switching the option off would leave the last counter
    // roll in place.
    if (m_noTilt)
        m_noTilt->transform().SetLocalRotation(Quaternion(1, 0, 0, 0));
    // Without the sensor the arrow keys tilt: the horizon must not roll with every turn of a keyboard.
    if (!UserSettings::tiltHorizonOn || InputControlManager::currentSteeringType() != SteeringType::DeviceTilt)
        return;
    const float lean = Input::Acceleration().x;
    // Squaring and abs lose the side, so Sign brings it back, reversed. With linearity 0.6 a lean
    // of 0.5 gives 0.4 between 0.25 and 0.5, so -0.4, which is a roll of -30 degrees.
    const float wanted = Sign(-lean) * Lerp(lean * lean, std::abs(lean), linearity);
    if (Time::Delta() > 0)                             // a pause keeps the view as it is
        m_currentTilt = SmoothDamp(m_currentTilt, wanted, m_tiltVelocity, smooth, Time::Delta());
    transform().SetRotation(transform().rotation() * AngleAxis(m_currentTilt * 75, Forward));
    if (m_noTilt)
        m_noTilt->transform().SetLocalRotation(AngleAxis(m_currentTilt * -75, Forward));
}
