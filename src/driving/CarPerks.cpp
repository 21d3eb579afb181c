#include "driving/CarPerks.h"
#include "driving/BaseCar.h"

void CarPerks::Awake()
{
    m_car = Get<BaseCar>();
    ResetAllPerks();
    UpdateBaseValues();
}

void CarPerks::OnEnable()
{
    m_newDesc = m_car->SetBaseDescEvent.Subscribe([this](BaseCar&)
    {
        UpdateBaseValues();
        Apply(true);
    });
}

void CarPerks::ResetPerk(Perk perk)
{
    Row(perk).fill(DEFAULT_VALUE);
    SetPerkActive(perk, true);
}

void CarPerks::ResetAllPerks()
{
    for (size_t perk = 0; perk < perkCount; ++perk)
        ResetPerk(Perk(perk));
}

float CarPerks::GetParamFinalValue(Param param) const
{
    float value = DEFAULT_VALUE;
    for (size_t perk = 0; perk < perkCount; ++perk)
        if (m_perksActive[perk])
            value *= m_perks[perk][size_t(param)];
    return value;
}

void CarPerks::UpdateBaseValues()
{
    const Car& car = *m_car->car;
    const CarDesc& desc = car.GetCarDesc();
    m_paramBase = {
        car.engineMaxTorque(),
        car.engineRPMAtMaxTorque(),
        desc.engine.revLimiter,
        desc.transmission.clutchMaxTorque,
        desc.frontTyre.frictionMultiplier,
        desc.rearTyre.frictionMultiplier,
        desc.gearBox.gearShiftingDelay,
    };
}

// Past the description, straight to the dynamics.
void CarPerks::Apply(bool setDirtyDynoParams)
{
    const auto value = [this](Param param) { return m_paramBase[size_t(param)] * GetParamFinalValue(param); };
    const Car& car = *m_car->car;
    RezoCar* dynamics = car.GetNative();
    RZ_CarSetEngineMaxTorque(dynamics, value(Param::Torque), value(Param::TorqueRPM));
    RZ_CarSetEngineRevLimiter(dynamics, value(Param::RevLimiter));
    RZ_CarSetClutchMaxTorque(dynamics, value(Param::MaxClutchTorque));
    RZ_CarSetGearShiftingDelay(dynamics, value(Param::GearShiftingDelay));
    for (const int wheel : {WheelIndex::FrontLeft, WheelIndex::FrontRight})
        car.GetWheel(wheel).SetFrictionMultiplier(value(Param::FrictionMultiplierFront));
    for (const int wheel : {WheelIndex::RearLeft, WheelIndex::RearRight})
        car.GetWheel(wheel).SetFrictionMultiplier(value(Param::FrictionMultiplierRear));
    if (setDirtyDynoParams)
        m_car->SetDynoParamsDirty();
}
