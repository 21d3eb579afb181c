/*
 * Turns a car's speed and the slip and load of its wheels into volume and pitch for sound sources.
 * The scripts make their sources when enabled, give up if something they depend on is absent, and
 * set the sources anew in each UpdateHandler. The two tyre scripts share the formulas at the top:
 * one follows a single wheel, the other merges the wheels into one skid source and one roll source
 * per surface. Wind depends on the car's speed alone, the air sound also on how the car moves
 * relative to the listener.
 */
#include "audio/clips/RoadClips.h"
#include "audio/CarSounds.h"
#include "driving/CarUtils.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "vehicle/Car.h"
#include "vehicle/Surfaces.h"

DESCRIBE(REZOTyreSound, FIELD(skidVolume), FIELD(rollVolume), FIELD(skidPrefab), FIELD(rollPrefab));
DESCRIBE(CarTyreSound, FIELD(skidVolume), FIELD(rollVolume), FIELD(audioPrefab));
DESCRIBE(REZOWindSound, FIELD(windClip), FIELD(windPrefab));
DESCRIBE(CarAirSoundPlayer, FIELD(airSoundAudioSourcePrefab));
TEMPLATE_COMPONENT(REZOTyreSound);
TEMPLATE_COMPONENT(CarTyreSound);
TEMPLATE_COMPONENT(REZOWindSound);
TEMPLATE_COMPONENT(CarAirSoundPlayer);

namespace
{
// Loudness up to this is silenced instead of played. For rolling that means 0.2 m/s or slower,
// since 0.2 / 20 = 0.01.
constexpr float tooQuiet = 0.01f;

// The mean of both slip values, weighted by load. The share is capped at 2, so values of 0.4 and
// 0.6 under a share of 3 give 0.5 * 2 = 1.
float SkidStrength(const Wheel& wheel, float loadShare) { return (wheel.saVol() + wheel.srVol()) * 0.5f * std::min(loadShare, 2.0f); }
// With the tremor at 0 a skid has 0.6 of its strength, at 0.12 s the whole of it; later times go
// beyond that until the clamp at 1.
float SkidLoudness(float strength, SkidTremor tremor) { return Clamp01((tremor.time / 0.3f + 0.6f) * strength); }
// Rises from 0.9 and reaches its cap of 1.1 at strength 4.
float SkidPitch(float strength) { return std::min(strength * 0.05f + 0.9f, 1.1f); }
// Full from 20 m/s on; 5 m/s gives 0.25.
float RollLoudness(const Car& car) { return Clamp01(car.speedMPS() / 20); }
}

// One wheel

bool REZOTyreSound::OnEnableHandler()
{
    m_wheelAccessor = object().GetInParents<WheelAccessor>();
    // The accessor is checked first, so without one the base handler does not run.
    if (!m_wheelAccessor || !CarClipScript::OnEnableHandler())
        return false;
    if (!m_wheelAccessor->car)                             // one from a template only knows which wheel it means
        m_wheelAccessor->Init(&car(), m_wheelAccessor->wheelIndex);
    m_skidAudioSource = AddSource("Skid", skidPrefab, nullptr, true);
    m_rollAudioSource = AddSource("Roll", rollPrefab, nullptr, true);
    m_prevSurfaceType = -1;                                // the new sources have no clips yet
    return true;
}

void REZOTyreSound::UpdateHandler(float dt)
{
    m_sTime.Advance(dt);
    const Wheel wheel = m_wheelAccessor->wheel();
    // A wheel in the air leaves before the surface check, so m_prevSurfaceType survives a jump and
    // landing on the same surface changes no clips.
    if (!wheel.HasPatch())
    {
        Silence(*m_skidAudioSource);
        return Silence(*m_rollAudioSource);
    }
    UpdateSurfaceUnderWheel(wheel);
    UpdateSkid(wheel);
    UpdateRoll();
}

void REZOTyreSound::UpdateSurfaceUnderWheel(const Wheel& wheel)
{
    // Stores the new type while comparing the old one, so the template is looked up once per
    // change, not on each update.
    if (std::exchange(m_prevSurfaceType, int(wheel.surfaceType())) == int(wheel.surfaceType()))
        return;
    // If no template is found, the clips of the previous surface stay until the type changes
    // again.
    if (const REZOSurfaceTemplate* surface = RezoSurfaceManager::Get(wheel.GetUserData().value_or(-1)))
    {
        ChangeClip(m_skidAudioSource, surface->wheelSfxData.skidSound);
        ChangeClip(m_rollAudioSource, surface->wheelSfxData.rollSound);
    }
}

void REZOTyreSound::UpdateSkid(const Wheel& wheel)
{
    // A vertical force of 3000 counts as a share of 1; from 6000 on the cap in SkidStrength holds.
    if (const float strength = SkidStrength(wheel, wheel.vertForce().y / 3000); strength > 0)
        Sound(*m_skidAudioSource, SkidLoudness(strength, m_sTime) * skidVolume, SkidPitch(strength));
    else
        Silence(*m_skidAudioSource);
}

void REZOTyreSound::UpdateRoll()
{
    if (const float loudness = RollLoudness(car()); loudness > tooQuiet)
        Sound(*m_rollAudioSource, loudness * rollVolume);
    else
        Silence(*m_rollAudioSource);
}

// All wheels

bool CarTyreSound::OnEnableHandler()
{
    m_materialDataProvider = REZOMaterialDataProvider::instance();
    if (!m_materialDataProvider || !CarClipScript::OnEnableHandler())
        return false;
    // One empty slot per surface of the provider, so that a material index can be used directly as
    // an index here.
    m_rolls.assign(size_t(m_materialDataProvider->totalMaterialDataCount()), {});
    m_skidAudioSource = AddSource("Skid", audioPrefab, nullptr, true);
    return true;
}

void CarTyreSound::UpdateHandler(float dt)
{
    const REZOMaterialDataProvider* surfaces = m_materialDataProvider.get();
    if (!surfaces)
        return;
    m_sTime.Advance(dt);
    const float rolling = RollLoudness(car());
    float strongest = 0;
    for (int i = 0; i < Car::maxNumberOfWheels; ++i)
    {
        const Wheel wheel = car().GetWheel(i);
        if (!wheel.enabled() || !wheel.HasPatch())
            continue;
        // A valid material of the contact patch takes precedence over the wheel's own surface
        // type.
        const SurfaceType type = wheel.patchMaterial().isValid() ? wheel.patchMaterial().surfaceType() : wheel.surfaceType();
        const int index = surfaces->GetMaterialIndexBySurface(type);
        if (index < 0)
            continue;
        // Wheels on the same surface mark the same slot, so its roll sounds once and no louder for
        // four wheels than for one.
        m_rolls[size_t(index)].isAsked = rolling > tooQuiet;
        if (type != SurfaceType::Asphalt)
            continue;
        // The strongest wheel decides; strengths are not added up.
        strongest = std::max(strongest, SkidStrength(wheel, wheel.vertForce().y * 0.0003f));
        ChangeClip(m_skidAudioSource, surfaces->GetMaterialDataByIndex(index)->tyreSkidClip);
    }
    if (strongest > tooQuiet)
        Sound(*m_skidAudioSource, VolumeOf(audioPrefab) * SkidLoudness(strongest, m_sTime) * skidVolume, SkidPitch(strongest));
    else
        Silence(*m_skidAudioSource);

    for (size_t i = 0; i < m_rolls.size(); ++i)
    {
        Roll& roll = m_rolls[i];
        if (roll.isAsked && !roll.source)
            roll.source = AddSource("Roll", audioPrefab, surfaces->GetMaterialDataByIndex(int(i))->tyreRollClip, true);
        // Reads and clears the mark together, so a surface that no wheel reports in the next
        // update falls silent. The source has to be made before this, as it is dereferenced here.
        if (std::exchange(roll.isAsked, false))
            Sound(*roll.source, VolumeOf(audioPrefab) * rolling * rollVolume);
        else if (roll.source)
            Silence(*roll.source);
    }
}

// Air

bool REZOWindSound::OnEnableHandler()
{
    if (!CarClipScript::OnEnableHandler())
        return false;
    m_windAudioSource = AddSource("Wind", windPrefab, windClip, true);
    return true;
}

void REZOWindSound::UpdateHandler(float)
{
    // Passed on at each update, so a windClip that is replaced meanwhile is taken up.
    ChangeClip(m_windAudioSource, windClip);
    const float speed = car().speedMPS();
    // Loudness peaks at 0.5 from 40 m/s on, while pitch has no cap: 0.8 at 40 m/s, 1 at 60. Below
    // about 0.8 m/s there is no wind.
    if (const float loudness = Clamp01(speed * 0.025f) * 0.5f; loudness > tooQuiet)
        Sound(*m_windAudioSource, loudness, speed * 0.01f + 0.4f);
    else
        Silence(*m_windAudioSource);
}

bool CarAirSoundPlayer::OnEnableHandler()
{
    const std::shared_ptr<const CarSoundResources> resources = CarSoundResources::Load();
    if (!resources || !CarClipScript::OnEnableHandler())
        return false;
    // Made through CarUtils and not AddSource, hence the separate call of Own.
    m_airSoundSource = CarUtils::AddAudioSource("Air", object(), airSoundAudioSourcePrefab.get(), resources->airSoundClip, true);
    Own(*m_airSoundSource);
    // Sounded once at volume 0; from then on UpdateHandler writes nothing but the volume.
    Sound(*m_airSoundSource, 0);
    return true;
}

void CarAirSoundPlayer::UpdateHandler(float)
{
    constexpr float loudestAt = 150;                       // km/h
    const float speed = car().speedKMH();
    const float meeting = CarUtils::MPS2KPH(Distance(car().getRigidbody()->velocity(), ListenerVelocity()));
    // Two cars meeting at 100 km/h each give sqrt(200 / 100), about 1.41; a listener moving along
    // with the car gives 0. The lower bound of 1 keeps a standing car from dividing by zero.
    const float rush = std::min(std::sqrt(meeting / std::max(speed, 1.0f)), 2.0f);     // 1 for who stands by the road
    m_airSoundSource->settings.volume = std::min(speed / loudestAt, 1.0f) * rush;
}
