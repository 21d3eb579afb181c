/*
 * Multiplies the factors of all active perks and hands the products to the car as its boost.
 * Changes to a perk only alter the table here; Apply has to follow before the car feels them, and
 * Awake before that, as it finds the car.
 */
#include "driving/CarPerks.h"
#include "driving/BaseCar.h"

void CarPerks::Awake()
{
    m_car = Get<BaseCar>();
    ResetAllPerks();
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
    // Starting from 1, factors of 1.5 and 0.8 give 1.2, and with no active perk the value stays 1.
    float value = DEFAULT_VALUE;
    for (size_t perk = 0; perk < perkCount; ++perk)
        if (m_perksActive[perk])
            value *= m_perks[perk][size_t(param)];
    return value;
}

void CarPerks::Apply(bool setDirtyDynoParams)
{
    m_car->car->SetBoost({
        .torque = GetParamFinalValue(Param::Torque),
        .torqueRPM = GetParamFinalValue(Param::TorqueRPM),
        .revLimiter = GetParamFinalValue(Param::RevLimiter),
        .clutchMaxTorque = GetParamFinalValue(Param::MaxClutchTorque),
        .frontFriction = GetParamFinalValue(Param::FrictionMultiplierFront),
        .rearFriction = GetParamFinalValue(Param::FrictionMultiplierRear),
        .gearShiftingDelay = GetParamFinalValue(Param::GearShiftingDelay),
    });
    if (setDirtyDynoParams)
        m_car->SetDynoParamsDirty();
}
