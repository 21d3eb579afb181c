#include "engine/sound/Events.h"
#include "engine/Random.h"
#include "engine/sound/Voices.h"

DESCRIBE(SoundCurve, FIELD(parameter), FIELD(points));
DESCRIBE(SoundLayer, FIELD(clip), FIELD(orClips), FIELD(loop), FIELD(volume), FIELD(pitch), FIELD(pitchChange), FIELD(delay),
         FIELD(volumeBy), FIELD(pitchBy));
DESCRIBE(SoundEventAsset, FIELD(bus), FIELD(priority), FIELD(inWorld), FIELD(minDistance), FIELD(maxDistance),
         FIELD(fadeOut), FIELD(volume), FIELD(volumeBy), FIELD(parameters), FIELD(layers));

namespace
{
using Parameters = std::map<std::string, float, std::less<>>;

Parameters globalParameters;
std::vector<std::shared_ptr<SoundEvent>> soundingEvents;
RandomSequence chance(1);                      // its own: sounds must not change a race

std::string FileOf(std::string_view path)
{
    constexpr std::string_view start = "event:/";
    return path.starts_with(start) ? "Sounds/Events/" + std::string(path.substr(start.size())) : std::string();
}

float Along(const std::vector<std::vector<float>>& points, float at)
{
    const std::vector<float>* before = nullptr;
    for (const std::vector<float>& point : points)
    {
        if (point.size() != 2)
            continue;
        if (at <= point[0])
            return before ? Lerp((*before)[1], point[1], InverseLerp((*before)[0], point[0], at)) : point[1];
        before = &point;
    }
    return before ? (*before)[1] : 1;
}

const std::string& ChooseClip(const SoundLayer& layer)
{
    const int choice = chance.Next(int(layer.orClips.size()) + 1);
    return choice == 0 ? layer.clip : layer.orClips[size_t(choice - 1)];
}
}

bool SoundEvent::Exists(std::string_view path)
{
    return Create(path) != nullptr;
}

std::shared_ptr<SoundEvent> SoundEvent::Create(std::string_view path)
{
    const std::string file = FileOf(path);
    const std::shared_ptr<const SoundEventAsset> asset = file.empty() ? nullptr : LoadResource<SoundEventAsset>(file);
    return asset ? std::make_shared<SoundEvent>(asset) : nullptr;
}

SoundEvent::SoundEvent(std::shared_ptr<const SoundEventAsset> asset)
    : m_asset(std::move(asset)), m_parameters(m_asset->parameters.begin(), m_asset->parameters.end())
{
}

SoundEvent::~SoundEvent()
{
    Silence();
}

void SoundEvent::Silence()
{
    for (const Playing& playing : std::exchange(m_playing, {}))
        RemoveVoice(playing.voice);
}

void SoundEvent::Start()
{
    Silence();
    for (const SoundLayer& layer : m_asset->layers)
    {
        const SoundSettings settings{.bus = m_asset->bus, .volume = 0, .priority = m_asset->priority, .loop = layer.loop};
        const uint32_t voice = AddVoice(LoadResource<SoundClip>(ChooseClip(layer)), settings);
        if (Voice* added = FindVoice(voice))
            added->position = -layer.delay;
        m_playing.push_back({voice, layer.pitch * (1 + layer.pitchChange * float(chance.NextDouble() * 2 - 1))});
    }
    m_state = PlaybackState::Starting;
    m_fade = 1;
    m_paused = false;
    const std::shared_ptr<SoundEvent> self = shared_from_this();
    if (std::ranges::find(soundingEvents, self) == soundingEvents.end())
        soundingEvents.push_back(self);
}

void SoundEvent::Stop(StopMode mode)
{
    if (m_state == PlaybackState::Stopped)
        return;
    m_state = PlaybackState::Stopping;
    if (mode == StopMode::FadeOut)
        return;
    Silence();
    m_state = PlaybackState::Stopped;
}

void SoundEvent::SetParameter(std::string_view name, float value)
{
    if (const auto found = m_parameters.find(name); found != m_parameters.end())
        found->second = value;
}

float SoundEvent::GetParameter(std::string_view name) const
{
    const auto found = m_parameters.find(name);
    return found == m_parameters.end() ? 0 : found->second;
}

void SoundEvent::SetPlace(Vector3 position, Vector3 velocity)
{
    m_position = position;
    m_velocity = velocity;
}

float SoundEvent::Factor(const std::vector<SoundCurve>& curves) const
{
    float factor = 1;
    for (const SoundCurve& curve : curves)
    {
        const auto own = m_parameters.find(curve.parameter);
        factor *= Along(curve.points, own != m_parameters.end() ? own->second : GetGlobalSoundParameter(curve.parameter));
    }
    return factor;
}

bool SoundEvent::IsEndless() const
{
    return std::ranges::any_of(m_asset->layers, &SoundLayer::loop);
}

void SoundEvent::Update(float seconds)
{
    if (m_paused || m_state == PlaybackState::Stopped)
        return;
    if (m_state == PlaybackState::Stopping)
        m_fade -= seconds / std::max(m_asset->fadeOut, 0.001f);
    const float volume = m_asset->volume * Factor(m_asset->volumeBy) * std::max(m_fade, 0.0f);
    bool sounds = false;
    for (size_t i = 0; i < m_playing.size(); ++i)
    {
        Voice* voice = FindVoice(m_playing[i].voice);
        if (!voice)
            continue;
        sounds = true;
        const SoundLayer& layer = m_asset->layers[i];
        voice->settings.volume = volume * layer.volume * Factor(layer.volumeBy);
        voice->settings.pitch = m_playing[i].pitch * Factor(layer.pitchBy);
        if (m_asset->inWorld)
            voice->settings.place = SoundPlace{m_position, m_velocity, m_asset->minDistance, m_asset->maxDistance};
    }
    if (!sounds || m_fade <= 0)
        Stop(StopMode::Immediate);
    else if (m_state == PlaybackState::Starting)
        m_state = PlaybackState::Playing;
}

void UpdateEvents(float seconds)
{
    for (const std::shared_ptr<SoundEvent>& event : soundingEvents)
    {
        if (event.use_count() == 1 && event->IsEndless() && event->IsPlaying())
            event->Stop(StopMode::FadeOut);
        event->Update(seconds);
    }
    std::erase_if(soundingEvents, [](const auto& event) { return event->State() == PlaybackState::Stopped; });
}

void PauseEvents(bool paused)
{
    for (const std::shared_ptr<SoundEvent>& event : soundingEvents)
        event->m_paused = paused;
}

void SetGlobalSoundParameter(std::string_view name, float value)
{
    globalParameters.insert_or_assign(std::string(name), value);
}

float GetGlobalSoundParameter(std::string_view name)
{
    const auto found = globalParameters.find(name);
    return found == globalParameters.end() ? 0 : found->second;
}
