/*
 * Shapes the sounds of engine, turbo and gearbox from plain clips. Each script makes its sources
 * when enabled and sets their volume and pitch in its update from what the car reports. The engine
 * keeps a row of rev bands, from idle to high, and plays the band that holds the revs or blends
 * the two on either side of a gap. The turbo joins a loop that follows the pressure with a
 * blow-off when the revs fall, and the gearbox plays its clip at a change of gear.
 */
#include "audio/clips/EngineClips.h"
#include "driving/BaseCar.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "vehicle/Car.h"

DESCRIBE(REZOEngineSound::Band, FIELD(min), FIELD(max), FIELD(onClipRpm), FIELD(offClipRpm), FIELD(on), FIELD(off));
DESCRIBE(REZOEngineSound, FIELD(volume), FIELD(audioPrefab), FIELD(idle), FIELD(low), FIELD(mid), FIELD(high));
DESCRIBE(REZOBlowOffData::FloatRange, FIELD(min), FIELD(max));
DESCRIBE(REZOBlowOffData, FIELD(dontStopBlowoff), FIELD(minDifferenceRpm), FIELD(volumeMultiplier), FIELD(pitchRange));
DESCRIBE(REZOTurboSound, FIELD(volume), FIELD(turboPrefab), FIELD(blowoffPrefab), FIELD(turboClip), FIELD(blowoffClip),
         FIELD(blowOffData));
DESCRIBE(REZOGearShiftingSound, FIELD(volume), FIELD(audioPrefab), FIELD(gearClip));
TEMPLATE_COMPONENT(REZOEngineSound);
TEMPLATE_COMPONENT(REZOTurboSound);
TEMPLATE_COMPONENT(REZOGearShiftingSound);

// The engine

static float InverseClipRpm(int rpm, const std::string& field)
{
    if (rpm == 0)
        LogError("REZOEngineSound.OnEnableHandler(): " + field + "ClipRpm is 0.");
    // Multiplied by the revs this gives the pitch: a clip for 3000 rpm sounds at 1.5 when the
    // engine turns at 4500. For 0 the factor is 1, which avoids the division.
    return rpm == 0 ? 1 : 1 / float(rpm);
}

void REZOEngineSound::AddRange(const Band& band, const std::string& name)
{
    // A band without this clip is left out, even if it has one for off the throttle; its
    // neighbours then blend across the gap.
    if (!band.on)
        return;
    // Told by address, so the member itself must be passed, not a copy.
    const bool isIdle = &band == &idle;                    // it has one clip only
    RevRange& range = m_revRanges.emplace_back(RevRange{.min = float(band.min), .max = float(band.max)});
    range.onload = AddSource("Engine", audioPrefab, band.on, true);
    range.invOnClipRpm = InverseClipRpm(band.onClipRpm, isIdle ? name : "on" + name);
    if (!band.off || isIdle)
        return;
    range.offload = AddSource("Engine", audioPrefab, band.off, true);
    range.invOffClipRpm = InverseClipRpm(band.offClipRpm, "off" + name);
}

bool REZOEngineSound::OnEnableHandler()
{
    if (!CarClipScript::OnEnableHandler())
        return false;
    // Bands of an earlier enabling refer to sources that disabling has destroyed.
    m_revRanges.clear();
    // Added with rising revs, since UpdateHandler blends only bands that stand next to each other.
    AddRange(idle, "idle");
    AddRange(low, "low");
    AddRange(mid, "mid");
    AddRange(high, "high");
    if (!m_revRanges.empty())
        m_revRanges.back().max = 17000;                    // no engine outruns its last band
    return true;
}

void REZOEngineSound::BlendSounds(const RevRange& range, float rpm, float loudness) const
{
    constexpr float offShare = 0.2f;                       // of a band's only clip that is left off the throttle
    // At a load of 0.25 a band with two clips plays both at 0.5, and from 0.5 on the second is
    // silent. A lone clip has 0.2 + 0.8 * 0.25 = 0.4.
    Sound(*range.onload, loudness * (range.offload ? std::sqrt(m_load) : Lerp(offShare, 1.0f, m_load)), rpm * range.invOnClipRpm);
    if (range.offload)
        Sound(*range.offload, loudness * std::max(0.0f, 1 - 2 * m_load), rpm * range.invOffClipRpm);
}

void REZOEngineSound::UpdateHandler(float dt)
{
    // All start from zero, so a band that the revs have left falls silent while its loop runs on;
    // BlendSounds raises those in use.
    for (const RevRange& range : m_revRanges)
        for (SoundSource* source : {range.onload.get(), range.offload.get()})
            if (source)
                source->settings.volume = 0;
    // The engine fades in over one second, and begins at zero again after each stop.
    m_fadeVolume = car().isEngineWorks() ? Clamp01(m_fadeVolume + dt) : 0;
    if (!car().isEngineWorks())
        return;
    const float loudness = volume * m_fadeVolume * VolumeOf(audioPrefab);
    float rpm = car().rpm();
    if (m_rpmModifier)
        m_rpmModifier->ModifyRPM(rpm);
    constexpr float leastLoad = 0.05f, rise = 6, fall = 3;     // the last two a second
    // The load follows the car's with limited speed: with dt 0.02 it can go from 0.5 up to 0.62 or
    // down to 0.44. A full rise takes a sixth of a second, a full fall a third.
    m_load = Clamp01(std::clamp(std::max(car().load(), leastLoad), m_load - fall * dt, m_load + rise * dt));

    for (size_t i = 0; i < m_revRanges.size(); ++i)
    {
        const RevRange& range = m_revRanges[i];
        // Where bands overlap, the earlier one plays alone. Below the first band nothing matches,
        // and the engine is silent.
        if (rpm >= range.min && rpm <= range.max)
            return BlendSounds(range, rpm, loudness);
        if (i + 1 < m_revRanges.size() && rpm > range.max && rpm < m_revRanges[i + 1].min)
        {
            // How far the revs are across the gap: 2500 between 2000 and 3000 gives 0.5. Both
            // bands play, each at the pitch of its own clips.
            const float t = InverseLerp(range.max, m_revRanges[i + 1].min, rpm);
            BlendSounds(range, rpm, loudness * FnBlendDn(t));
            return BlendSounds(m_revRanges[i + 1], rpm, loudness * FnBlendUp(t));
        }
    }
}

// The turbo

bool REZOTurboSound::OnEnableHandler()
{
    if (!CarClipScript::OnEnableHandler())
        return false;
    m_fallRpmChecker = REZOFallRpmChecker(blowOffData.minDifferenceRpm);
    m_turboAS = AddSource("Turbo", turboPrefab, turboClip, true);
    m_blowoffAS = AddSource("Blow", blowoffPrefab, blowoffClip, false);
    return true;
}

void REZOTurboSound::UpdateHandler(float)
{
    // Compared in each frame, so a clip exchanged in the fields is taken over while the script
    // runs.
    ChangeClip(m_turboAS, turboClip);
    ChangeClip(m_blowoffAS, blowoffClip);
    // Before the early returns, so the loop is not heard when the engine stands still.
    m_turboAS->settings.volume = 0;
    if (!car().isEngineWorks())
        return;
    if (!car().engineTurboCharged())
    {
        m_turboAS->Stop();
        // With the flag set, a blow-off that has begun may sound to its end.
        if (!blowOffData.dontStopBlowoff)
            m_blowoffAS->Stop();
        return;
    }
    float maxPressure, pressure, blowOff;
    car().GetEngineTurboParams(maxPressure, pressure, blowOff);
    // Full volume is reached at a pressure of 0.2. At 0.1 it is half of that, with a pitch of
    // 1.05.
    Sound(*m_turboAS, VolumeOf(turboPrefab) * std::min(5 * pressure, 1.0f) * 0.1f * volume, pressure * 0.5f + 1);
    if (m_fallRpmChecker.GetIsFallRpm(car().rpm(), car().engineIdleRPM()))
        PlayBlowOffIfStopped(blowOff);
}

void REZOTurboSound::PlayBlowOffIfStopped(float blowOff)
{
    // One that still sounds is not cut off or reshaped by the next fall of the revs.
    if (!m_blowoffAS->IsPlaying())
        Sound(*m_blowoffAS, VolumeOf(blowoffPrefab) * blowOffData.volumeMultiplier * volume * blowOff,
              Lerp(blowOffData.pitchRange.min, blowOffData.pitchRange.max, float(m_chance.NextDouble())));
}

// The gearbox

bool REZOGearShiftingSound::OnEnableHandler()
{
    if (!CarClipScript::OnEnableHandler())
        return false;
    // Starts from the present gear, so enabling the script does not sound like a shift.
    m_gearPrev = car().gear();
    m_gearAudioSource = AddSource("Gear", audioPrefab, gearClip, false);
    return true;
}

void REZOGearShiftingSound::UpdateHandler(float)
{
    // Stores the new gear and compares the old one with it, so a change is heard once, in either
    // direction.
    if (std::exchange(m_gearPrev, car().gear()) == car().gear())
        return;
    m_gearAudioSource->clip = gearClip;
    m_gearAudioSource->settings.volume = VolumeOf(audioPrefab) * volume;
    m_gearAudioSource->Play();
}
