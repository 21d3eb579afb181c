#pragma once
// Lets several features scale a car's power and grip without knowing of each other. Each owns a perk: a factor for each
// value. The car's description stays as it was built, so nobody takes a boosted engine for a better one.
#include "engine/Object.h"
#include <array>

class BaseCar;

class CarPerks : public Component
{
public:
    enum class Perk { Nitro, CopPowerUp, Booster, RivalParamsCopyRatio, Penalty, Count };
    enum class Param { Torque, TorqueRPM, RevLimiter, MaxClutchTorque, FrictionMultiplierFront, FrictionMultiplierRear, GearShiftingDelay, Count };
    static constexpr float DEFAULT_VALUE = 1;

    void SetPerkParamValue(Perk perk, Param param, float value) { Row(perk)[size_t(param)] = value; }
    float GetPerkParamValue(Perk perk, Param param) const { return m_perks[size_t(perk)][size_t(param)]; }
    void SetPerkActive(Perk perk, bool active) { m_perksActive[size_t(perk)] = active; }
    bool GetPerkActive(Perk perk) const { return m_perksActive[size_t(perk)]; }
    void ResetPerk(Perk perk);                         // without effect, and active
    void ResetAllPerks();

    float GetParamFinalValue(Param param) const;       // the factors of all active perks together
    void Apply(bool setDirtyDynoParams);               // until then the car drives as before

    void Awake() override;

    // Spare
    void ResetPerkParamValue(Perk perk, Param param) { SetPerkParamValue(perk, param, DEFAULT_VALUE); }

private:
    static constexpr size_t paramCount = size_t(Param::Count), perkCount = size_t(Perk::Count);
    using Values = std::array<float, paramCount>;
    Values& Row(Perk perk) { return m_perks[size_t(perk)]; }

    Ref<BaseCar> m_car;
    std::array<Values, perkCount> m_perks;
    std::array<bool, perkCount> m_perksActive;
};
