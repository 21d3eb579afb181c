/*
 * Turns keys, screen buttons, tilt and gamepad into steering, pedals, handbrake and nitro. A
 * scheme puts itself in charge at PlayerCarControl through LoadFlexControlsState, which OnEnable
 * calls, and OnDisable withdraws it. In each physics step the derived FixedUpdate works out
 * m_steering first and then calls the base, which limits it and moves m_pedals. The flags for
 * brake and handbrake keep the last answer, and acceleration and nitro depend on them. Who has the
 * pedals is shared by both schemes in PlayerCarControl::holdsPedal.
 */
#include "driving/input/ControlSchemes.h"
#include "core/DependencyInjector.h"
#include "data/tuning/GlobalParams.h"
#include "driving/DrivingEvents.h"
#include "driving/input/FlexibleInputControl.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/controls/Touches.h"
#include "flow/GameManager.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"

DESCRIBE(OnScreenControlScheme, FIELD(steering), FIELD(firstViewObjects), FIELD(secondViewObjects));
DESCRIBE(OnScreenGamepadControlScheme, STORED_AS("OnScreenGamepadControlScheme"));
TEMPLATE_COMPONENT(OnScreenControlScheme);
TEMPLATE_COMPONENT(OnScreenGamepadControlScheme);

// What both have in common

void OnScreenControlSchemeBase::Awake()
{
    // The handlers are subscribed once and stay for the life of the scheme. OnEnable and OnDisable
    // switch the keys themselves on and off.
    m_keys = std::make_unique<GameRaceInputAction>(GameRaceInputAction::Keyboard);
    m_keyUp = OnPress<&OnScreenControlSchemeBase::OnGearUpClick>(m_keys->GearUp, this);
    m_keyDown = OnPress<&OnScreenControlSchemeBase::OnGearDownClick>(m_keys->GearDown, this);
}

void OnScreenControlSchemeBase::OnEnable()
{
    InputControlManager::EnableWithOverrides(*m_keys);
    LoadFlexControlsState(controlProfile());           // the settings may have changed while it was hidden
    m_profileChanged = GlobalEventSystem<InputSchemeChangeEvent>::Subscribe([this](const InputSchemeChangeEvent& event)
    {
        if (isActiveAndEnabled())                      // another listener may just have put another scheme in its place
            LoadFlexControlsState(*event.currentProfile);
    });
}

void OnScreenControlSchemeBase::OnDisable()
{
    m_profileChanged.End();
    PlayerCarControl::SetControlScheme(nullptr);
    m_keys->Car.Disable();
    // Back to rest, so that a scheme shown again does not go on with the steering and pedals it
    // had when it was hidden.
    m_steering = 0;
    m_pedals = {};
}

bool OnScreenControlSchemeBase::IsGamePaused()
{
    const GameManager* game = DependencyInjector::Resolve<GameManager>();
    // Without a GameManager the game counts as running.
    return game && game->gamePaused();
}

void OnScreenControlSchemeBase::FixedUpdate()
{
    // Tilt or stick times sensitivity may go beyond the range: 0.7 * 2 = 1.4 becomes 1.
    // GetSteering relies on this, as Linearize would make even more of it.
    m_steering = std::clamp(m_steering, -1.0f, 1.0f);
    const bool brakes = IsBrakePressed();              // asked first: who brakes does not accelerate
    // The brake's answer also sets m_isBrakePressed, which IsAccelerationPressed reads. Asked as
    // two arguments of this call, they could run in either order, since C++ leaves that open.
    m_pedals.Step(IsAccelerationPressed(), brakes);
}

// Nitro

CarNitro* NitroInputLogic::Nitro()
{
    // Null if there is no car control, no car or no nitro in the car. The three methods below then
    // answer false or do nothing.
    const PlayerCarControl* carControl = DependencyInjector::Resolve<PlayerCarControl>();
    const PlayerCar* car = carControl ? carControl->playerCar() : nullptr;
    return car ? car->racerCar->nitro.get() : nullptr;
}

bool NitroInputLogic::IsNitroActivated()
{
    const CarNitro* nitro = Nitro();
    return nitro && nitro->activated();
}

bool NitroInputLogic::IsNitroReadyToActivate()
{
    const CarNitro* nitro = Nitro();
    return nitro && nitro->IsReadyToActivate();
}

void NitroInputLogic::DeactivateNitro()
{
    if (CarNitro* nitro = Nitro())
        nitro->SetActivated(false);
}

// On the screen

void OnScreenControlScheme::Awake()
{
    // The base goes first because it creates m_keys. A layout may lack the gear buttons, so each
    // is subscribed only if it is there.
    OnScreenControlSchemeBase::Awake();
    SetView(false);
    if (gearUp)
        m_gearUpClick = gearUp->touchZone().OnClickEvent.Subscribe(Bind<&OnScreenControlScheme::OnGearUpClick>(this));
    if (gearDown)
        m_gearDownClick = gearDown->touchZone().OnClickEvent.Subscribe(Bind<&OnScreenControlScheme::OnGearDownClick>(this));
}

static void SetActive(const auto& widget, bool active)
{
    if (widget)
        widget->object().SetActive(active);
}

void OnScreenControlScheme::RefreshView()
{
    // Each widget is switched on or off, not just on, so a change of profile also hides what the
    // last one needed. A brake type other than Pedal and OnScreen shows neither brake.
    const InputControlProfile& profile = controlProfile();
    const bool isManual = profile.transmissionType == TransmissionType::Manual;
    SetActive(handbrake, profile.handbrakeOn);
    SetActive(brake, profile.brake == BrakeType::Pedal);
    SetActive(autoBrake, profile.brake == BrakeType::OnScreen);
    SetActive(throttle, profile.acceleration == AccelerationType::Pedal);
    SetActive(gearUp, isManual);
    SetActive(gearDown, isManual);
    SetActive(leftSteeringJoystick, profile.steering == SteeringType::Buttons);
    SetActive(rightSteeringJoystick, profile.steering == SteeringType::Buttons);
    SetActive(nitro, profile.nitroActive);
    SetView(m_startedView);
}

void OnScreenControlScheme::SetView(bool started)
{
    m_startedView = started;
    for (const Ref<SceneObject>& part : firstViewObjects)
        if (part)
            part->SetActive(!started);
    for (const Ref<SceneObject>& part : secondViewObjects)
        if (part)
            part->SetActive(started);
}

void OnScreenControlScheme::Update()
{
    // Set all through a pause, whether or not a key is down. NoticeWhoHasThePedals clears it in
    // the first step that finds the throttle key up, so a key pressed for a dialog does not end
    // automatic acceleration.
    m_isThrottleOfDialog |= IsGamePaused();
    if (m_startedView != RaceGameCtx::isCarsStarted)
        SetView(RaceGameCtx::isCarsStarted);
    if (!IsGamePaused())
        NoticeWhoSteers();
    // At 4 per second a full fade takes a quarter of a second. It runs on unscaled time, so slowed
    // or stopped game time does not hold it up.
    if (CanvasGroup* view = Get<CanvasGroup>())        // who drives with keys needs no buttons on the road
        view->alpha = MoveTowards(view->alpha, UserSettings::steersByMouse ? 1 : 0, 4 * Time::UnscaledDelta());
}

void OnScreenControlScheme::NoticeWhoSteers()
{
    // Keys are asked first and win if both are in use. With neither, the last choice stays. A
    // finger beside all widgets counts as touch as well.
    if (HoldsLeftKey() || HoldsRightKey() || IsHeld(m_keys->Throttle) || IsHeld(m_keys->Brake))
        UserSettings::steersByMouse = false;
    else if (IsTouched() || std::ranges::any_of(Input::Fingers(), [](const Finger& finger) { return !IsFingerOnWidget(finger.id); }))
        UserSettings::steersByMouse = true;
}

void OnScreenControlScheme::OnEnable()
{
    OnScreenControlSchemeBase::OnEnable();
    // Set at once, so that the buttons do not fade in or out when the scheme appears.
    if (CanvasGroup* view = Get<CanvasGroup>())
        view->alpha = UserSettings::steersByMouse ? 1 : 0;
}

void OnScreenControlScheme::LoadFlexControlsState(const InputControlProfile& profile)
{
    // A profile for the other steering type is ignored, and then this scheme does not take charge
    // either.
    if (profile.steering != steering)
        return;
    RefreshView();
    // Controls without a stored state keep the place they have.
    for (FlexibleInputControl* control : object().GetAllInChildren<FlexibleInputControl>())
        if (profile.HasFlexControlState(control->flexTag))
            control->ApplyState(profile.GetFlexControlState(control->flexTag), RectOf(object()));
    PlayerCarControl::SetControlScheme(*this);
}

void OnScreenControlScheme::SetBrakeEnabled(bool enabled)
{
    // The base drops a brake still marked as pressed when it is disabled; enabling does not press
    // it. Both widgets are switched because the profile may change which of them is shown.
    OnScreenControlSchemeBase::SetBrakeEnabled(enabled);
    if (brake)
    {
        brake->SetTouchable(enabled);
        brake->SetEnabled(enabled);
    }
    if (autoBrake)
    {
        autoBrake->SetTouchable(enabled);
        autoBrake->SetEnabled(enabled);
    }
}

static bool IsPressed(const auto& button)
{
    return button && button->isPressed();
}

void OnScreenControlScheme::FixedUpdate()
{
    const float sensitivity = controlProfile().steeringSensitivity;
    // Comes before the base's FixedUpdate, where IsAccelerationPressed already goes by holdsPedal.
    NoticeWhoHasThePedals();
    // Positive is to the left, hence the minus: a tilt of 0.3 with sensitivity 2 steers -0.6, to
    // the right. Keys do not steer in this mode.
    if (steering == SteeringType::DeviceTilt)
        m_steering = -Input::Acceleration().x * sensitivity;
    if (steering == SteeringType::Buttons)
    {
        const bool left = HoldsLeftKey() || IsPressed(leftSteeringJoystick);
        const bool right = HoldsRightKey() || IsPressed(rightSteeringJoystick);
        // The new value starts from that of the last step, so nothing else may overwrite
        // m_steering in between.
        m_steering = SteerByButtons(m_steering, left, right, sensitivity);
    }
    OnScreenControlSchemeBase::FixedUpdate();
}

bool OnScreenControlScheme::IsTouched() const
{
    return IsPressed(throttle) || IsPressed(brake) || IsPressed(autoBrake) || IsPressed(leftSteeringJoystick) || IsPressed(rightSteeringJoystick);
}

// A finger on the screen's controls gives the pedal back, too.
void OnScreenControlScheme::NoticeWhoHasThePedals()
{
    // The touch is looked at before the key, so with both at once the key takes the pedal back in
    // the same call.
    if (IsTouched())
        PlayerCarControl::holdsPedal = false;
    if (!IsHeld(m_keys->Throttle))
        m_isThrottleOfDialog = false;
    else if (!m_isThrottleOfDialog || !IsAutoAcceleration())
        PlayerCarControl::holdsPedal = true;
}

bool OnScreenControlScheme::IsBrakePressed()
{
    const bool onScreen = controlProfile().brake == BrakeType::Pedal ? IsPressed(brake) : IsPressed(autoBrake);
    m_isBrakePressed = onScreen || IsHeld(m_keys->Brake);
    return m_isBrakePressed;
}

bool OnScreenControlScheme::IsAccelerationPressed()
{
    // Once the key has the pedal, the car no longer accelerates by itself, but active nitro still
    // does it without the key.
    if (PlayerCarControl::holdsPedal)
        return !m_isBrakePressed && (NitroInputLogic::IsNitroActivated() || IsHeld(m_keys->Throttle));
    if (IsAutoAcceleration())
        return !m_isHandbrakePressed && !m_isBrakePressed;
    return (NitroInputLogic::IsNitroActivated() && !m_isBrakePressed) || IsPressed(throttle);
}

float OnScreenControlScheme::GetHandBrake()
{
    // The answer is kept for GetNitro and for automatic acceleration, which therefore go by the
    // last call of this method. The key works even if the profile has no handbrake button.
    m_isHandbrakePressed = (controlProfile().handbrakeOn && IsPressed(handbrake)) || IsHeld(m_keys->Handbrake);
    return m_isHandbrakePressed ? 1 : 0;
}

bool OnScreenControlScheme::GetNitro()
{
    if (m_isBrakePressed || m_isHandbrakePressed || !controlProfile().nitroActive)
        return false;
    // The button can be touched only while nitro is ready, and a key held too early has no effect
    // until then.
    const bool ready = NitroInputLogic::IsNitroReadyToActivate();
    if (nitro)
        nitro->SetTouchable(ready);
    return ready && (IsPressed(nitro) || IsHeld(m_keys->Nitro));
}

// Gamepad

void OnScreenGamepadControlScheme::Awake()
{
    OnScreenControlSchemeBase::Awake();
    m_playerInput = std::make_unique<GameRaceInputAction>(GameRaceInputAction::Gamepad);
    m_gearUp = OnPress<&OnScreenControlSchemeBase::OnGearUpClick>(m_playerInput->GearUp, this);
    m_gearDown = OnPress<&OnScreenControlSchemeBase::OnGearDownClick>(m_playerInput->GearDown, this);
    m_pause = OnPress<&OnScreenGamepadControlScheme::PauseRace>(m_playerInput->Pause, this);
    m_camera = OnPress<&OnScreenGamepadControlScheme::NextCamera>(m_playerInput->Camera, this);
}

void OnScreenGamepadControlScheme::OnEnable()
{
    // The base calls LoadFlexControlsState, so the scheme is already in charge when the gamepad is
    // enabled.
    OnScreenControlSchemeBase::OnEnable();
    InputControlManager::EnableWithOverrides(*m_playerInput);
}

void OnScreenGamepadControlScheme::OnDisable()
{
    OnScreenControlSchemeBase::OnDisable();
    m_playerInput->Car.Disable();
    m_keySteering = 0;
}

void OnScreenGamepadControlScheme::LoadFlexControlsState(const InputControlProfile&)
{
    // There are no widgets to place here, so whatever the profile holds, this just puts the scheme
    // in charge.
    PlayerCarControl::SetControlScheme(*this);
}

void OnScreenGamepadControlScheme::FixedUpdate()
{
    const float stick = -m_playerInput->Steering.Value() * controlProfile().steeringSensitivity;
    // The keys have a value of their own to move on from, since m_steering may hold that of the
    // stick. The larger turn wins: stick 0.2 and keys -0.5 give -0.5.
    m_keySteering = SteerByButtons(m_keySteering, HoldsLeftKey(), HoldsRightKey(), GlobalParams::instance().input.buttonsDefaultSteeringSensitivityPerFrame);
    m_steering = std::abs(stick) > std::abs(m_keySteering) ? stick : m_keySteering;
    OnScreenControlSchemeBase::FixedUpdate();
}

// How far a trigger or stick is moved. The player may have put a pedal on a button: that one is only pressed or not.
static float TravelOf(const InputAction& pedal)
{
    // Looks at the effective path, so it follows what the player has chosen. For a pedal on a
    // button the result is 0, and m_pedals moves it step by step instead.
    const bool isAnalogue = std::ranges::any_of(pedal.Bindings(), [](const InputBinding& binding)
    {
        const std::string& path = binding.EffectivePath();
        return binding.IsIn(GameRaceInputAction::Gamepad) && (path.ends_with("Trigger") || path.find("Stick/") != path.npos);
    });
    return isAnalogue ? pedal.Value() : 0;
}

bool OnScreenGamepadControlScheme::IsBrakePressed()
{
    const InputAction& brake = m_playerInput->Brake;
    // Two different answers: the flag says whether the player brakes at all, the result whether
    // m_pedals has to move the brake. A trigger at 0.4 sets the flag but returns false,
    // m_pedals.brake stays 0 and GetBrake gives 0.4.
    m_isBrakePressed = brake.Value() > 0 || IsHeld(m_keys->Brake);
    return m_isBrakePressed && TravelOf(brake) == 0;
}

bool OnScreenGamepadControlScheme::IsAccelerationPressed()
{
    // Only ever set here, so after the first use of the throttle the car stops accelerating by
    // itself. A trigger at 0.05 does not count yet.
    PlayerCarControl::holdsPedal |= m_playerInput->Throttle.Value() > 0.1f || IsHeld(m_keys->Throttle);
    if (m_isBrakePressed)
        return false;
    if (IsAutoAcceleration())
        return !m_isHandbrakePressed;
    const InputAction& throttle = m_playerInput->Throttle;
    // A trigger's travel is left out here, as GetAcceleration adds it directly.
    return NitroInputLogic::IsNitroActivated() || IsHeld(m_keys->Throttle) || (throttle.Value() > 0 && TravelOf(throttle) == 0);
}

float OnScreenGamepadControlScheme::GetAcceleration()
{
    // The brake wins over the throttle trigger too, by the flag of the last step.
    return m_isBrakePressed ? 0 : std::max(m_pedals.acceleration, TravelOf(m_playerInput->Throttle));
}

float OnScreenGamepadControlScheme::GetBrake()
{
    return std::max(m_pedals.brake, TravelOf(m_playerInput->Brake));
}

float OnScreenGamepadControlScheme::GetHandBrake()
{
    const float handbrake = std::max(m_playerInput->Handbrake.Value(), m_keys->Handbrake.Value());
    m_isHandbrakePressed = controlProfile().handbrakeOn && handbrake > 0;
    return handbrake;
}

bool OnScreenGamepadControlScheme::GetNitro()
{
    const bool wanted = IsHeld(m_playerInput->Nitro) || IsHeld(m_keys->Nitro);
    return !m_isBrakePressed && !m_isHandbrakePressed && controlProfile().nitroActive && wanted && NitroInputLogic::IsNitroReadyToActivate();
}

void OnScreenGamepadControlScheme::PauseRace()
{
    // OnPress passes nothing on during a pause, so this button can ask for one but not end it.
    GlobalEventSystem<PauseRequestedEvent>::Raise({});
}

void OnScreenGamepadControlScheme::NextCamera()
{
    GlobalEventSystem<NextCameraRequestedEvent>::Raise({});
}
