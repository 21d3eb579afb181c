/*
 * Passes the steering and pedals of the control scheme to the player's car in each physics step,
 * and the scheme's gear events when shifting is manual. Car, scheme and modifier are set from
 * outside, and a step without car or scheme does nothing. ApplyToCar carries the settings that
 * need not be sent in each step, so it runs when the car or the scheme is replaced.
 */
#include "driving/input/PlayerCarControl.h"
#include "driving/CarUtils.h"
#include "driving/input/InputControlManager.h"
#include "persistence/UserSettings.h"

void PlayerCarControl::OnDestroy()
{
    // Another component may have taken the place since; its entry must stay.
    if (instance == this)
        instance = nullptr;
}

void PlayerCarControl::SetPlayerCar(PlayerCar* car)
{
    // Compared before m_car changes: setting the same car again keeps the pedal with the player,
    // another car or null takes it away.
    holdsPedal &= m_car == car;
    m_car = car;
    ApplyToCar();
}

void PlayerCarControl::SetControlScheme(Ref<IControlScheme> scheme)
{
    // Without an instance the scheme is dropped, not kept for later, so the component must be
    // awake first.
    if (!instance)
        return;
    PlayerCarControl& control = *instance;
    control.m_inputControlScheme = scheme;
    control.m_gearUp = scheme ? scheme->GearUpEvent.Subscribe(Bind<&PlayerCarControl::GearUp>(&control)) : Subscription();
    control.m_gearDown = scheme ? scheme->GearDownEvent.Subscribe(Bind<&PlayerCarControl::GearDown>(&control)) : Subscription();
    control.ApplyToCar();
}

void PlayerCarControl::SetCarControlModifier(ICarControlModifier* modifier)
{
    if (instance)
        instance->m_carControlModifier = modifier;
}

void PlayerCarControl::ApplyToCar()
{
    if (!enabled() || !m_inputControlScheme || !m_car)
        return;
    m_car->baseCar->car->SetGearShifting(IsAutoShift() ? GearShiftType::Auto : GearShiftType::Manual);
    m_autoBrake = InputControlManager::autoBrake() ? 1 : 0;
    m_car->UpdateRezoSettings(InputControlManager::GetCurrentProfile(), InputControlManager::tractionControl());
}

void PlayerCarControl::FixedUpdate()
{
    if (!m_car || !m_inputControlScheme)
        return;
    IControlScheme& scheme = *m_inputControlScheme;
    const bool steeringAssist = scheme.GetForceSteeringAssist() || UserSettings::steeringAssistent;
    float steering = scheme.GetSteering();
    float acceleration = scheme.GetAcceleration();
    float brake = scheme.GetBrake();
    float handbrake = scheme.GetHandBrake();
    bool nitro = scheme.GetNitro();
    if (scheme.IsAutoShift())
        CarUtils::AutoReverse(*m_car->baseCar, acceleration, brake);
    if (!UserSettings::handbrake)
        handbrake = 0;
    // Comes after the reversing and the handbrake setting, so the modifier has the last word on
    // what the car gets.
    if (m_carControlModifier)
        m_carControlModifier->PlayerCarControlModify(scheme, steering, acceleration, brake, handbrake, nitro);
    m_car->ApplyInputControl(steering, acceleration, brake, handbrake, steeringAssist, nitro, m_autoBrake);
}

void PlayerCarControl::GearUp()
{
    if (!m_car || IsAutoShift())
        return;
    Car& car = *m_car->baseCar->car;
    if (car.gear() >= car.numGears())
        return;
    car.GearUp();
    GearUpEvent.Raise(car.gear());
}

void PlayerCarControl::GearDown()
{
    if (!m_car || IsAutoShift())
        return;
    Car& car = *m_car->baseCar->car;
    car.GearDown();
    GearDownEvent.Raise(car.gear());
}
