/*
 * Drives the sound events of a car's engine, turbo, gearbox, nitro and exhaust. Each script
 * creates its nodes when enabled, then calls the base, which places them and reports whether
 * creation failed. The updates turn the car's state into event parameters, while nitro and
 * back-fire are started from outside through Play. The nodes belong to the base and are freed on
 * disabling, so methods open to outside callers check isEnabled before touching them.
 */
#include "audio/EngineSounds.h"
#include "driving/CarUtils.h"
#include "engine/Template.h"
#include "vehicle/Car.h"

DESCRIBE(FMODCarEngineSound, STORED_AS("FMODCarEngineSound"));
DESCRIBE(FMODCarTurboSound, FIELD(minDifferenceRpm));
DESCRIBE(FMODGearShiftingSound, STORED_AS("FMODGearShiftingSound"));
DESCRIBE(FMODNitroSound, STORED_AS("FMODNitroSound"));
DESCRIBE(FMODPopExhaustSound, STORED_AS("FMODPopExhaustSound"));
TEMPLATE_COMPONENT(FMODCarEngineSound);
TEMPLATE_COMPONENT(FMODCarTurboSound);
TEMPLATE_COMPONENT(FMODGearShiftingSound);
TEMPLATE_COMPONENT(FMODNitroSound);
TEMPLATE_COMPONENT(FMODPopExhaustSound);

// The engine

bool FMODCarEngineSound::OnEnableHandler()
{
    m_engineNode = CreateCarNamedNode("event:/GameEvents/Cars/{0}/Engine", DefaultEngineEvent);
    return FMODBaseScript::OnEnableHandler();
}

void FMODCarEngineSound::UpdateHandler(float dt)
{
    FMODBaseScript::UpdateHandler(dt);
    const Car& engine = car();
    if (engine.isEngineWorks())
        m_engineNode->StartUnlessPlaying();
    else
        m_engineNode->Stop(StopMode::Immediate);

    constexpr float leastLoad = 0.1f, rise = 10, fall = 5;         // the last two a second
    const float rpm = engine.rpm(), target = std::max(engine.load(), leastLoad);
    const bool isAtLimiter = rpm > engine.engineRevLimiter() - (engine.engineRevLimiterStep() + 50);   // its stutter is to be heard
    // From 0.5 with a step of 0.02 s, the load reaches at most 0.7 on the way up and 0.4 on the
    // way down. Near the limiter it jumps straight to its target.
    m_load = Clamp01(isAtLimiter ? target : std::clamp(target, m_load - fall * dt, m_load + rise * dt));
    m_engineNode->SetParameter("RPM", rpm);
    m_engineNode->SetParameter("Load", m_load);
    m_engineNode->SetParameter("WheelRotation", CarUtils::MeanWheelSpin(engine, WheelIndex::RearLeft, WheelIndex::RearRight));
}

// The turbo

bool REZOFallRpmChecker::GetIsFallRpm(float rpm, float idleRpm)
{
    // The fall is measured from the highest revs since the last reset, not from the frame before,
    // so a drop spread over several frames still counts.
    const float before = std::exchange(m_oldRpm, rpm);
    // Rising revs move the peak along. So do revs up to twice idle, where no fall is reported.
    if (rpm <= 2 * idleRpm || rpm > before + 0.01f)
    {
        m_maxRpm = rpm;
        return false;
    }
    if (m_maxRpm - rpm <= m_minDifferenceRpm)
        return false;
    // Starting afresh from here keeps one long fall from reporting every frame. With a minimum of
    // 900 and a peak of 6000, 5100 is not enough but 5090 is, and the next report needs revs below
    // 4190.
    m_maxRpm = rpm;
    return true;
}

bool FMODCarTurboSound::OnEnableHandler()
{
    // Made anew to take up the current minDifferenceRpm and to forget the peak from before.
    m_fallRpmChecker = REZOFallRpmChecker(minDifferenceRpm);
    m_turboNode = CreateCarNamedNode("event:/GameEvents/Cars/{0}/Turbine", DefaultTurboEvent);
    m_turboBlowOffNode = CreateCarNamedNode("event:/GameEvents/Cars/{0}/Blow-off", DefaultTurboBlowOffEvent);
    return FMODBaseScript::OnEnableHandler();
}

void FMODCarTurboSound::UpdateHandler(float dt)
{
    FMODBaseScript::UpdateHandler(dt);
    if (!car().isEngineWorks() || !car().engineTurboCharged())
    {
        // A dead engine cuts the turbo off at once; a running engine without a turbo lets it fade.
        m_turboNode->Stop(car().isEngineWorks() ? StopMode::FadeOut : StopMode::Immediate);
        return StopBlowoff();
    }
    float maxPressure, pressure, blowOff;
    car().GetEngineTurboParams(maxPressure, pressure, blowOff);
    m_turboNode->StartUnlessPlaying();
    m_turboNode->SetParameter("Boost", pressure);
    PlayBlowOffOnFallRpm(blowOff);
}

void FMODCarTurboSound::StopBlowoff()
{
    if (isEnabled())
        m_turboBlowOffNode->Stop(StopMode::FadeOut);
}

void FMODCarTurboSound::PlayBlowOffOnFallRpm(float blowOff)
{
    if (isEnabled() && m_fallRpmChecker.GetIsFallRpm(car().rpm(), car().engineIdleRPM()))
        PlayBlowOffIfStopped(blowOff);
}

void FMODCarTurboSound::PlayBlowOffIfStopped(float blowOff)
{
    // A blow-off that is still sounding is neither restarted nor given a new volume.
    if (!isEnabled() || m_turboBlowOffNode->IsPlaying())
        return;
    m_turboBlowOffNode->SetParameter("Volume", blowOff);
    // At 0.1 or less it is too faint to start.
    if (blowOff > 0.1f)
        m_turboBlowOffNode->Start();
}

// The gearbox

bool FMODGearShiftingSound::OnEnableHandler()
{
    // Starts from the present gear, so that enabling the script does not sound like a shift.
    m_gearPrev = car().gear();
    m_gearManualNode = CreateNode(DefaultManualGearEvent);
    m_gearAutoNode = CreateNode(DefaultAutoGearEvent);
    return FMODBaseScript::OnEnableHandler();
}

void FMODGearShiftingSound::UpdateHandler(float dt)
{
    FMODBaseScript::UpdateHandler(dt);
    // The exchange stores the new gear and returns the old one, so one change sounds once.
    if (std::exchange(m_gearPrev, car().gear()) != car().gear())
        (car().gearShifting() == GearShiftType::Manual ? m_gearManualNode : m_gearAutoNode)->Start();
}

// Nitro

bool FMODNitroSound::OnEnableHandler()
{
    m_nitroInstance = CreateNode(DefaultNitroEvent);
    m_nitroEndInstance = CreateNode(DefaultnitroEndEvent);
    return FMODBaseScript::OnEnableHandler();
}

void FMODNitroSound::Play(bool isActive)
{
    if (!isEnabled())
        return;
    m_nitroInstance->Stop(StopMode::Immediate);
    m_nitroEndInstance->Stop(StopMode::Immediate);
    (isActive ? m_nitroInstance : m_nitroEndInstance)->Start();
}

// Back-fire

bool FMODPopExhaustSound::OnEnableHandler()
{
    m_popInstance = CreateCarNamedNode("event:/GameEvents/Cars/{0}/Back-fire", DefaultPopEvent);
    return FMODBaseScript::OnEnableHandler();
}

void FMODPopExhaustSound::UpdateHandler(float dt)
{
    FMODBaseScript::UpdateHandler(dt);
    constexpr float weakest = 2000, strongest = 6000;  // rpm
    // 4000 rpm gives a power of 0.5. At 2000 or below the last power stays.
    if (const float rpm = car().rpm(); rpm > weakest)
        m_popInstance->SetParameter("Power", InverseLerp(weakest, strongest, rpm));
}

void FMODPopExhaustSound::Play()
{
    if (isEnabled())
        m_popInstance->Start();
}
