/*
 * Keeps a car's nitro between 0 and a maximum from the tuning, and turns it into thrust and perk
 * settings. Burn follows each frame of the car and either refills or spends the nitro; Push
 * follows each fixed step and adds velocity. Both stop once the car has finished. Turning on and
 * off goes through SetActivatedState, which keeps the flag, the perk and the listeners in step.
 * OnSpawn prepares a car for its next race: limits first, then perk settings and the starting
 * amount.
 */
#include "driving/nitro/CarNitro.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarPerks.h"
#include "driving/RacerCar.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"

using Perk = CarPerks::Perk;
using Param = CarPerks::Param;

void CarNitro::Awake()
{
    m_racerCar = Get<RacerCar>();
    InitNitroParams();
    if (m_racerCar && m_racerCar->perks)
        m_racerCar->perks->SetPerkActive(Perk::Nitro, false);      // perks begin active, and a garage car is never spawned
}

void CarNitro::OnEnable()
{
    BaseCar& car = *Get<BaseCar>();
    m_update = car.PostUpdateEvent.Subscribe([this] { Burn(); });
    m_fixedUpdate = car.PostFixedUpdateEvent.Subscribe([this] { Push(); });
}

void CarNitro::OnDisable()
{
    SetActivatedState(false, true, false);
    m_update.End();
    m_fixedUpdate.End();
}

void CarNitro::OnSpawn()
{
    InitNitroParams();
    UpdatePerkParams();
    // Forced, so that the perk is switched off and applied even when m_activated is already false.
    SetActivatedState(false, true, false);
    const StageMetaVask* stage = RaceGameCtx::instance ? RaceGameCtx::instance->stageMeta.get() : nullptr;
    // Without a race or a stage the car starts full. The amount is clamped to m_nitroMax, so the
    // limits must have been read before.
    SetNitroCurrent(stage ? stage->startingNitro : m_nitroMax);
}

void CarNitro::InitNitroParams()
{
    const GlobalParams::NitroParams& params = GlobalParams::instance().nitroParams;
    // Both are divisors: nitroRatio() divides by the one, GetTimeToSpentCurrentNitro() by the
    // other.
    if (params.nitroMax <= 0 || params.spendSpeed <= 0)
        throw std::logic_error("nitroParams: nitroMax and spendSpeed must be above 0. Was the tuning loaded?");
    m_nitroMax = params.nitroMax;
    m_spendSpeed = params.spendSpeed;
    m_activationMinRatio = params.minimumRatioToActivate;
    m_accelPerSec = params.accelPerSec;
    recoverySpeed = params.recoverySpeed;
}

void CarNitro::SetActivatedState(bool activated, bool force, bool fireEvents)
{
    if (!enabled() || (activated == m_activated && !force))
        return;
    // Only lighting can be refused here. With a maximum of 100 and a minimum ratio of 0.2 it takes
    // 20 units.
    if (activated && (!IsReadyToActivate() || IsFinished()))
        return;
    m_activated = activated;
    if (m_racerCar && m_racerCar->perks)
    {
        m_racerCar->perks->SetPerkActive(Perk::Nitro, activated);
        m_racerCar->perks->Apply(false);
    }
    if (fireEvents)
        NitroToggleChangedEvent.Raise(*this);
}

void CarNitro::AddNitro(float amount, bool deactivate)
{
    // Comes before the check for the finish, so a finished car can still be switched off.
    if (deactivate)
        SetActivated(false);
    if (IsFinished())
        return;
    SetNitroCurrent(m_nitroCurrent + booster * amount);
    NitroValueChangedEvent.Raise(*this);
}

bool CarNitro::IsFinished() const
{
    return m_racerCar && RaceGameCtx::IsCarFinished(*m_racerCar);
}

// Each frame
void CarNitro::Burn()
{
    constexpr float almostEmpty = 1e-5f;
    if (IsFinished() || !RaceGameCtx::isCarsStarted)
        return;
    if (!m_activated)
    {
        if (recoverySpeed > 0)
            AddNitro(Time::Delta() * recoverySpeed * recoveryFillRate, false);
        return UpdatePerkParams();                     // while it burns they stay as they were when it was lit
    }
    const float burnt = Time::Delta() * m_spendSpeed;
    SetNitroCurrent(m_nitroCurrent - burnt);
    // A rest left by rounding counts as empty too, or the nitro would burn on for another frame.
    if (m_nitroCurrent < almostEmpty)
        SetActivated(false);
    NitroBurnedEvent.Raise(burnt);
    NitroValueChangedEvent.Raise(*this);
}

// Each step
void CarNitro::Push()
{
    constexpr float fadesOver = 36;                    // m/s above the top speed
    if (!m_activated || m_accelPerSec <= 0 || IsFinished())
        return;
    BaseCar& car = *m_racerCar->baseCar;
    const float tooFast = car.state.speedMPS - car.dynoParams().topSpeedMPS;
    // Full push up to the top speed, half of it at 18 m/s above, none from 36 m/s above.
    const float accel = m_accelPerSec * Time::FixedStep * (1 - Clamp01(tooFast / fadesOver));
    car.cachedRigidbody->AddVelocity(car.state.front * (accel * Time::FixedStep));
}

const NitroSetupMeta& CarNitro::GetCurNitroSetup() const
{
    static const NitroSetupMeta plain;
    const std::vector<NitroSetupMeta>& setups = BaseModel::QueryAll<NitroSetupMeta>();
    return setups.empty() ? plain : GetMaxSetupForRatio(setups, nitroRatio());
}

void CarNitro::UpdatePerkParams()
{
    if (!m_racerCar || !m_racerCar->perks)
        return;
    const float power = GetCurNitroSetup().nitroPower;
    const auto set = [&](Param param, float atFullPower)
    {
        // Power blends from 1, which changes nothing, to the tuned value: with 1.5 at full power,
        // a power of 0.5 gives 1.25.
        m_racerCar->perks->SetPerkParamValue(Perk::Nitro, param, (atFullPower - 1) * power + 1);
    };
    const GlobalParams::NitroParams& params = GlobalParams::instance().nitroParams;
    set(Param::Torque, params.maxTorque);
    set(Param::RevLimiter, params.revLimiter);
    set(Param::MaxClutchTorque, params.maxClutchTorque);
    set(Param::FrictionMultiplierFront, params.frictionMultiplier);
    set(Param::FrictionMultiplierRear, params.frictionMultiplier);
}
