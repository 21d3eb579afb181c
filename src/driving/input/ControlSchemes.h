#pragma once
// The two ways to drive: with buttons on the screen, or tilting it (OnScreenControlScheme), and with a gamepad. The keyboard
// works with both, as a desktop player expects: it is a gamepad whose stick and triggers are moved smoothly.
#include "driving/input/ControlScheme.h"
#include "driving/input/DigitalControls.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/PlayerCarControl.h"
#include "driving/input/TouchZone.h"
#include "engine/ui/layout/Binding.h"

class CarNitro;

struct NitroInputLogic                                 // of the car that is driven
{
    static bool IsNitroActivated();
    static bool IsNitroReadyToActivate();
    static void DeactivateNitro();

private:
    static CarNitro* Nitro();
};

class OnScreenControlSchemeBase : public Component, public IControlScheme
{
public:
    virtual SteeringType steeringType() const = 0;
    const InputControlProfile& controlProfile() const { return InputControlManager::GetProfile(steeringType()); }

    float GetSteering() override { return Linearize(m_steering, controlProfile().steeringLinearity); }
    float GetAcceleration() override { return m_pedals.acceleration; }
    float GetBrake() override { return m_pedals.brake; }
    bool IsAutoShift() override { return controlProfile().transmissionType == TransmissionType::Auto; }
    bool IsAutoAcceleration() override { return !PlayerCarControl::holdsPedal && controlProfile().acceleration == AccelerationType::Auto; }
    bool GetForceSteeringAssist() override { return false; }
    void DeactivateNitro() override { NitroInputLogic::DeactivateNitro(); }
    void OnGearUpClick() { GearUpEvent.Raise(); }
    void OnGearDownClick() { GearDownEvent.Raise(); }

    virtual void SetBrakeEnabled(bool enabled) { m_isBrakePressed &= enabled; }
    virtual void RefreshView() {}                      // shows what the profile needs

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

protected:
    static bool IsGamePaused();                        // by the player or a dialog, so keys are not meant for the car

    // Calls the handler when the button goes down.
    template<auto Method, class T>
    static Subscription OnPress(InputAction& button, T* self)
    {
        return button.Changed().Subscribe([self](const InputAction&, ActionPhase phase)
        {
            if (phase == ActionPhase::Started && !IsGamePaused())
                (self->*Method)();
        });
    }

    // Of pedals that are pressed or not.
    virtual bool IsBrakePressed() = 0;
    virtual bool IsAccelerationPressed() = 0;

    static bool IsHeld(const InputAction& key) { return key.Value() >= 0.5f; }
    bool HoldsLeftKey() const { return m_keys->Steering.Value() < 0; }
    bool HoldsRightKey() const { return m_keys->Steering.Value() > 0; }

    Fresh<std::unique_ptr<GameRaceInputAction>> m_keys;
    float m_steering = 0;
    Pedals m_pedals;
    bool m_isBrakePressed = false, m_isHandbrakePressed = false;   // when they were last asked

private:
    Subscription m_profileChanged, m_keyUp, m_keyDown;
};

class OnScreenControlScheme : public OnScreenControlSchemeBase
{
public:
    SteeringType steering = SteeringType::Buttons;     // or DeviceTilt
    Ref<SimpleTouchJoystick> throttle{this, "throttle"}, brake{this, "brake"}, handbrake{this, "handbrake"}, nitro{this, "nitro"};
    Ref<SimpleTouchJoystick> leftSteeringJoystick{this, "leftSteering?"}, rightSteeringJoystick{this, "rightSteering?"};
    Ref<SimpleTouchJoystick> gearDown{this, "gearDown"}, gearUp{this, "gearUp"};
    Ref<EmptySimpleTouchJoystick> autoBrake{this, "autoBrake"};
    std::vector<Ref<SceneObject>> firstViewObjects;    // shown until the cars start
    std::vector<Ref<SceneObject>> secondViewObjects;   // and from then on

    SteeringType steeringType() const override { return steering; }
    float GetHandBrake() override;
    bool GetNitro() override;
    void LoadFlexControlsState(const InputControlProfile& profile) override;
    void SetBrakeEnabled(bool enabled) override;
    void RefreshView() override;
    void SetView(bool started);

    void Awake() override;
    void OnEnable() override;
    void FixedUpdate() override;
    void Update() override;

private:
    bool IsBrakePressed() override;
    bool IsAccelerationPressed() override;
    bool IsTouched() const;                            // steering or pedals
    void NoticeWhoHasThePedals();
    void NoticeWhoSteers();

    Subscription m_gearUpClick, m_gearDownClick;
    bool m_startedView = false;
    bool m_isThrottleOfDialog = false;                 // the key went down during a pause and is still held
};

class OnScreenGamepadControlScheme : public OnScreenControlSchemeBase
{
public:
    SteeringType steeringType() const override { return SteeringType::Gamepad; }
    float GetAcceleration() override;
    float GetBrake() override;
    float GetHandBrake() override;
    bool GetNitro() override;
    void LoadFlexControlsState(const InputControlProfile& profile) override;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

private:
    bool IsBrakePressed() override;
    bool IsAccelerationPressed() override;
    void PauseRace();
    void NextCamera();

    Fresh<std::unique_ptr<GameRaceInputAction>> m_playerInput;
    float m_keySteering = 0;
    Subscription m_gearUp, m_gearDown, m_pause, m_camera;
};
