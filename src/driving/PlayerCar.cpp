#include "driving/PlayerCar.h"
#include "core/DependencyInjector.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/input/ControlsSetup.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "foundation/ObjectExtensions.h"
#include "persistence/Persistence.h"

DESCRIBE(PlayerCar, STORED_AS("PlayerCar"));
TEMPLATE_COMPONENT(PlayerCar);

void PlayerCar::Awake()
{
    baseCar = Get<BaseCar>();
    racerCar = Get<RacerCar>();
    if (!baseCar || !racerCar)
        throw std::logic_error("A PlayerCar needs a BaseCar and a RacerCar that were added to its object before it");
    driftController = GetOrAddComponent<DriftController>(object());
    m_newDesc = baseCar->SetBaseDescEvent.Subscribe([this](BaseCar&)
    {
        SaveDataProxy* saves = DependencyInjector::Resolve<SaveDataProxy>();
        if (!saves)
            return;
        const InputControlSaveData& controls = saves->Get<InputControlSaveData>();
        UpdateRezoSettings(controls.GetSelectedProfile(), controls.tractionControl);
    });
}

void PlayerCar::OnSpawn()
{
    CarUtils::SetControlAsPlayer(*baseCar);
}

void PlayerCar::Update()
{
    m_steeringSmoother.UpdateValue(baseCar->car->GetSteer(), Time::Delta());
}

void PlayerCar::UpdateRezoSettings(const InputControlProfile& profile, bool tractionControl)
{
    baseCar->car->SetUseTC(tractionControl);
    m_usedDeviceTilt = profile.steering == SteeringType::DeviceTilt;
    ControlsSetup::instance().ApplyValues(profile.steeringAssistentType, profile.steering);
}

void PlayerCar::ApplyInputControl(float steer, float accel, float brake, float handbrake, bool useSteerAssist, bool activateNitro, float autoBrake)
{
    if (!enabled())
        return;
    const bool steersItself = baseCar->aiAgent->onlySteering;
    if (steersItself || !CarUtils::IsControlledByAI(*baseCar))
    {
        if (autoBrake > 0.01f)
            AutoBrake(accel, brake, autoBrake);
        Car& car = *baseCar->car;
        if (!steersItself)
            car.SetSteer2(steer, useSteerAssist, !m_usedDeviceTilt);
        car.SetAccelerate(car.isShifting() ? accel * 0.5f : accel);
        car.SetBrake(brake);
        car.SetHandbrake(handbrake);
    }
    if (activateNitro)
        racerCar->nitro->SetActivated(true);
}

float PlayerCar::GetSmoothSteer() const
{
    return std::clamp(m_steeringSmoother.GetSmoothSteer(baseCar->car->GetSteer()) * GlobalParams::instance().general.steerFactor, -1.0f, 1.0f);
}

// Keeps the car as fast as the racing line allows. In a slide it may be a little faster: braking would end it.
void PlayerCar::AutoBrake(float& accel, float& brake, float weight) const
{
    const float speed = baseCar->state.speedMPS;
    float allowed = CarUtils::GetRoadSpeedLimit(*baseCar);
    if (speed > 1 && IsSliding())
        allowed = 1.2f * allowed + 3;
    const float tooFast = speed - allowed;
    const float wantedBrake = Clamp01(tooFast * 0.1f);
    const float wantedAccel = tooFast > 0 ? 0 : tooFast < 0 ? Clamp01(-tooFast * 0.3f) : 1;
    brake = Lerp(brake, std::max(wantedBrake, brake), weight);
    accel = Lerp(accel, std::min(wantedAccel, accel), weight);
}

bool PlayerCar::IsSliding() const
{
    const BaseCar::State& state = baseCar->state;
    const bool isSteeredOut = std::abs(baseCar->car->GetSteer()) > 0.9f && baseCar->car->accelerate() > 0.9f;
    const bool isDrifting = Dot(state.front, state.velocity) > 0 && std::abs(SlipAngle(state)) > SlidesFrom(baseCar->curSpeedKPH());
    return isDrifting || isSteeredOut;
}
