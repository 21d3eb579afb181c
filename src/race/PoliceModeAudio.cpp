/*
 * Two sound sources on the player's car carry a looping siren and the radio. UpdateState turns the
 * distance to the nearest rival into one of three siren clips and counts down to the next radio
 * clip. It relies on being given the seconds since its last call. The sources are removed with the
 * object.
 */
#include "race/PoliceModeAudio.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Resources.h"
#include "engine/sound/Sound.h"
#include "race/CarsManager.h"

DESCRIBE(PoliceModeSettings, FIELD(policeSirenClips), FIELD(policeRivalDetentionClips), FIELD(policeNegotationClips),
         FIELD(policeRivalArrestClip), FIELD(sirenVolume));

std::shared_ptr<const PoliceModeSettings> PoliceModeSettings::Load()
{
    return LoadResource<PoliceModeSettings>("Settings/PoliceModeSettings");
}

static void PlayUnlessItIsOn(SoundSource& source, const std::string& path)
{
    const std::shared_ptr<const SoundClip> clip = LoadResource<SoundClip>(path);
    // The siren is asked for at each update; without this it would start over every time.
    if (clip == source.clip && source.IsPlaying())
        return;
    source.clip = clip;
    source.Play();
}

static SoundSource& AddPoliceSource(const std::string& name, PlayerCar& car, const std::string& model, bool loop)
{
    return CarUtils::AddAudioSource(name, car.object(), LoadResource<SoundSource>("Sounds/Sources/" + model).get(), nullptr, loop);
}

PoliceModeAudio::PoliceModeAudio(PlayerCar& playerCar, std::shared_ptr<const PoliceModeSettings> settings)
    : m_playerCar(playerCar), m_settings(std::move(settings)), m_siren(AddPoliceSource("Siren", playerCar, "Siren", true)),
      m_radio(AddPoliceSource("Negotation", playerCar, "Radio", false))
{
    m_siren->settings.volume = m_settings->sirenVolume;
    PlaySiren(INDEX_LOW);
}

PoliceModeAudio::~PoliceModeAudio()
{
    CarUtils::DestroyAudioSource(m_siren);
    CarUtils::DestroyAudioSource(m_radio);
}

void PoliceModeAudio::UpdateState(const CarsManager& cars, float updatePeriod)
{
    if (!m_playerCar)
        return;
    // With no rival, or none nearer than 100 m, this stays at 100 and the low siren plays. A rival
    // behind counts like one ahead.
    float nearest = MIN_SIREN_DISTANCE_LOW;
    for (const Ref<RivalCar>& rival : cars.rivals)
        nearest = std::min(nearest, std::abs(rival->baseCar->positionOnTrack->distanceFromStart - cars.GetPlayerDistance()));
    // 12 m gives the high siren, 20 m the middle one, 100 m the low one.
    PlaySiren(nearest > 0 && nearest < MIN_SIREN_DISTANCE_MIDDLE ? INDEX_HIGH : nearest < MIN_SIREN_DISTANCE_LOW ? INDEX_MIDDLE : INDEX_LOW);

    // Starts at 0, so the first update already brings a radio clip.
    if (m_timeSecondsToNextNegotation > 0)
        m_timeSecondsToNextNegotation -= updatePeriod;
    else
        PlayRandomNegotation();
}

void PoliceModeAudio::PlaySiren(size_t index)
{
    // With fewer clips than levels, the siren goes on with what it has.
    if (index < m_settings->policeSirenClips.size())
        PlayUnlessItIsOn(*m_siren, m_settings->policeSirenClips[index]);
}

void PoliceModeAudio::PlayRandomNegotation()
{
    const auto& tuning = GlobalParams::instance().policeModeParams;
    // The pause runs from the start of a clip, not its end: a range of 10 to 30 and a draw of 0.25
    // give 15 seconds.
    m_timeSecondsToNextNegotation = Lerp(tuning.negotationRangeMinSeconds, tuning.negotationRangeMaxSeconds, float(m_random.NextDouble()));
    if (const std::vector<std::string>& clips = m_settings->policeNegotationClips; !clips.empty())
        PlayUnlessItIsOn(*m_radio, clips[size_t(m_random.Next(int(clips.size())))]);
}
