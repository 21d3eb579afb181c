/*
 * Turns event files into running sounds. Loading merges an event with the one it is like, resolves
 * parameter names to indices and fetches the clips; the result is shared and not changed
 * afterwards. Each SoundEvent keeps its own parameter values and voices, and Start puts it into a
 * list that UpdateEvents goes through. Every update works out volume and pitch from the curves and
 * passes them to the voices, so parameters, places and fades set in between are heard from the
 * next update on.
 */
#include "engine/sound/Events.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/sound/Voices.h"

// The indices, the clips and the list of names are not described here, because Prepare fills them
// in after the file is read.
DESCRIBE(SoundCurve, FIELD(parameter), FIELD(points));
DESCRIBE(SoundLayer, FIELD(clip), FIELD(orClips), FIELD(loop), FIELD(volume), FIELD(pitch), FIELD(pitchChange), FIELD(delay),
         FIELD(volumeBy), FIELD(pitchBy), FIELD(tunedBy), FIELD(madeAt));
DESCRIBE(SoundEventAsset, FIELD(like), FIELD(variant), FIELD(bus), FIELD(priority), FIELD(inWorld), FIELD(minDistance),
         FIELD(maxDistance), FIELD(fadeOut), FIELD(volume), FIELD(volumeBy), FIELD(parameters), FIELD(layers));

namespace
{
// The transparent comparison lets a string_view be looked up without making a string of it.
std::map<std::string, float, std::less<>> globalParameters;
// Owning these is what keeps a sound going after its last outside holder has let go.
std::vector<std::shared_ptr<SoundEvent>> soundingEvents;

RandomSequence& Chance()                       // its own: sounds must not change a race
{
    static RandomSequence chance;
    return chance;
}

// Loading

bool ReadEvent(std::string_view path, SoundEventAsset& asset, int depth = 0)
{
    constexpr std::string_view start = "event:/";
    constexpr int deepest = 4;                 // two events may be like each other
    if (!path.starts_with(start) || depth > deepest)
        return false;
    const std::string file = "Sounds/Events/" + std::string(path.substr(start.size()));
    if (!ReadAsset(file, &asset, *TypeOf<SoundEventAsset>()))
        return false;
    if (asset.like.empty())
        return true;
    const std::string like = std::exchange(asset, {}).like;
    return ReadEvent(like, asset, depth + 1) && ReadAsset(file, &asset, *TypeOf<SoundEventAsset>());
}

std::vector<std::string> ClipNames(const SoundLayer& layer)
{
    std::vector<std::string> names;
    // These names come first so that clips[i] is the loop made at madeAt[i], which UpdateTuned and
    // UpdateLoop count on.
    for (const int value : layer.madeAt)
        names.push_back(layer.clip + std::to_string(value));
    if (names.empty())
        names.push_back(layer.clip);
    names.insert(names.end(), layer.orClips.begin(), layer.orClips.end());
    return names;
}

// Names are looked up and clips are read now, so that no frame has to.
void Prepare(SoundEventAsset& asset)
{
    // This has to precede every IndexOf. The names follow the order of the map, as do the values
    // that a SoundEvent copies, so one index serves both.
    for (const auto& [name, value] : asset.parameters)
        asset.names.push_back(name);
    const auto findParameters = [&](std::vector<SoundCurve>& curves)
    {
        for (SoundCurve& curve : curves)
            curve.index = asset.IndexOf(curve.parameter);
    };
    findParameters(asset.volumeBy);
    for (SoundLayer& layer : asset.layers)
    {
        findParameters(layer.volumeBy);
        findParameters(layer.pitchBy);
        // At -1 the layer is played as a plain loop; an index of 0 or more therefore also promises
        // that madeAt is not empty.
        layer.tunedByIndex = layer.madeAt.empty() ? -1 : asset.IndexOf(layer.tunedBy);
        for (std::string& name : ClipNames(layer))
        {
            if (const size_t gap = name.find("{0}"); gap != name.npos)
                name.replace(gap, 3, asset.variant);
            // A missing clip still takes its slot as null, or the later ones would no longer match
            // madeAt.
            if (!layer.clips.emplace_back(LoadResource<SoundClip>(name)))
                LogOnce(LogLevel::Warning, fmt::format("There is no clip {}: add its recipe to content/Sounds/Clips", name));
        }
    }
}

std::shared_ptr<const SoundEventAsset> LoadEvent(std::string_view path)
{
    return LoadOnce<SoundEventAsset>(path, [](std::string_view name) -> std::shared_ptr<const SoundEventAsset>
    {
        auto asset = std::make_shared<SoundEventAsset>();
        if (!ReadEvent(name, *asset))
            return nullptr;
        Prepare(*asset);
        return asset;
    });
}

// Playing

float Along(const std::vector<Vector2>& points, float at)
{
    const Vector2* before = nullptr;
    for (const Vector2& point : points)
    {
        if (at <= point.x)
            return before ? Lerp(before->y, point.y, InverseLerp(before->x, point.x, at)) : point.y;
        before = &point;
    }
    return before ? before->y : 1;
}
}

int SoundEventAsset::IndexOf(std::string_view parameter) const
{
    const auto found = std::ranges::find(names, parameter);
    return found == names.end() ? -1 : int(found - names.begin());
}

bool SoundEvent::Exists(std::string_view path)
{
    return LoadEvent(path) != nullptr;
}

std::shared_ptr<SoundEvent> SoundEvent::Create(std::string_view path)
{
    const std::shared_ptr<const SoundEventAsset> asset = LoadEvent(path);
    return asset ? std::make_shared<SoundEvent>(asset) : nullptr;
}

// The test for loops reads m_asset, not the parameter that was moved from; this works because
// m_asset is declared before m_isEndless.
SoundEvent::SoundEvent(std::shared_ptr<const SoundEventAsset> asset)
    : m_asset(std::move(asset)), m_isEndless(std::ranges::any_of(m_asset->layers, &SoundLayer::loop))
{
    for (const auto& [name, value] : m_asset->parameters)
        m_parameters.push_back(value);
}

SoundEvent::~SoundEvent()
{
    Silence();
}

void SoundEvent::Silence()
{
    for (const Playing& playing : m_playing)
        for (const Strand& strand : playing.strands)
            RemoveVoice(strand.voice);
    m_playing.clear();
}

// The event must be owned by a shared_ptr, since shared_from_this throws otherwise. Playing
// entries are added in the order of the layers, and Update pairs the two by index.
void SoundEvent::Start()
{
    Silence();
    for (const SoundLayer& layer : m_asset->layers)
    {
        Playing& playing = m_playing.emplace_back();
        // With a pitchChange of 0.05, a draw of 0.75 becomes 0.5 and raises the pitch by 2.5 %.
        playing.pitch = layer.pitch * (1 + layer.pitchChange * float(Chance().NextDouble() * 2 - 1));
        Strand& strand = playing.strands[0];
        strand.clip = size_t(Chance().Next(int(layer.clips.size())));
        // Loops get their voice in the first update that finds them audible.
        if (layer.loop)
            continue;
        // Silent until the first update gives it its real volume and place.
        strand.voice = AddVoice(layer.clips[strand.clip], {.bus = m_asset->bus, .volume = 0, .priority = m_asset->priority});
        if (Voice* added = FindVoice(strand.voice))
            added->position = -layer.delay;
    }
    m_state = PlaybackState::Starting;
    m_fade = 1;
    m_paused = false;
    const std::shared_ptr<SoundEvent> self = shared_from_this();
    // An event started again while it sounds is listed already; a second entry would update it
    // twice a frame.
    if (std::ranges::find(soundingEvents, self) == soundingEvents.end())
        soundingEvents.push_back(self);
}

void SoundEvent::Stop(StopMode mode)
{
    if (m_state == PlaybackState::Stopped)
        return;
    m_state = PlaybackState::Stopping;
    // Only the state changes here. Update lowers the fade and comes back with Immediate when it
    // reaches 0.
    if (mode == StopMode::FadeOut)
        return;
    Silence();
    m_state = PlaybackState::Stopped;
}

void SoundEvent::SetParameter(std::string_view name, float value)
{
    if (const int index = m_asset->IndexOf(name); index >= 0)
        m_parameters[size_t(index)] = value;
}

float SoundEvent::GetParameter(std::string_view name) const
{
    const int index = m_asset->IndexOf(name);
    return index < 0 ? 0 : m_parameters[size_t(index)];
}

void SoundEvent::SetPlace(Vector3 position, Vector3 velocity)
{
    m_position = position;
    m_velocity = velocity;
}

float SoundEvent::Factor(const std::vector<SoundCurve>& curves) const
{
    float factor = 1;
    // A parameter that the event lacks is looked up among the global ones by name, where an unset
    // one counts as 0.
    for (const SoundCurve& curve : curves)
        factor *= Along(curve.points, curve.index >= 0 ? m_parameters[size_t(curve.index)] : GetGlobalSoundParameter(curve.parameter));
    return factor;
}

bool SoundEvent::Shape(uint32_t id, float volume, float pitch) const
{
    Voice* voice = FindVoice(id);
    if (!voice)
        return false;
    voice->settings.volume = volume;
    voice->settings.pitch = pitch;
    if (m_asset->inWorld)
        voice->settings.place = SoundPlace{m_position, m_velocity, m_asset->minDistance, m_asset->maxDistance};
    return true;
}

void SoundEvent::UpdateLoop(const SoundLayer& layer, Strand& strand, size_t clip, float volume, float pitch)
{
    // Gives up the voice when the loop falls silent or its strand is handed to another clip; the
    // id becomes 0 so that it is not used again.
    if (strand.voice != 0 && (volume <= 0 || strand.clip != clip))
        RemoveVoice(std::exchange(strand.voice, 0));
    strand.clip = clip;
    // When Shape finds the voice still running, updating it was all there was to do. Otherwise a
    // new one is made below.
    if (volume <= 0 || !layer.clips[clip] || Shape(strand.voice, volume, pitch))
        return;
    strand.voice = AddVoice(layer.clips[clip], {.bus = m_asset->bus, .priority = m_asset->priority, .loop = true});
    Voice& added = *FindVoice(strand.voice);
    added.position = Chance().NextDouble() * added.clip->Length();   // or two cars of a kind would sound as one
    if (layer.tunedByIndex >= 0)
        added.step = {this, float(layer.madeAt[clip])};
    Shape(strand.voice, volume, pitch);
}

// Even loops have the first strand and odd ones the second, so the one that stays is not interrupted.
void SoundEvent::UpdateTuned(const SoundLayer& layer, Playing& playing, float volume, float pitch)
{
    const std::vector<int>& madeAt = layer.madeAt;
    const float value = m_parameters[size_t(layer.tunedByIndex)];
    size_t lower = 0;
    // Stops at the last pair at the latest. With loops at 1000, 3000 and 5000, a value of 4000
    // picks 3000 and 5000, while 9000 still picks these two.
    while (lower + 2 < madeAt.size() && value >= float(madeAt[lower + 1]))
        ++lower;
    const size_t upper = std::min(lower + 1, madeAt.size() - 1);
    // The fade takes up only the stretch from 15 % to 75 % of the way. At 4000 between 3000 and
    // 5000, halfway, the upper share is 0.35 / 0.6, about 0.58.
    const float toUpper = upper == lower ? 0 : InverseLerp(0.15f, 0.75f, InverseLerp(float(madeAt[lower]), float(madeAt[upper]), value));
    const auto play = [&](size_t clip, float share)
    {
        // Equal shares of 0.5 give 0.5 * 1.2 = 0.6 each, while a share of 1 stays 1.
        const float gain = share * (1.4f - 0.4f * share);  // the two are alike only in part, so halves would make a dip
        // Each loop is bent to the same value: at 4000 the one made at 3000 plays 1.33 times as
        // fast and the one made at 5000 0.8 times.
        UpdateLoop(layer, playing.strands[clip % 2], clip, volume * gain, pitch * value / float(madeAt[clip]));
    };
    play(lower, 1 - toUpper);
    if (upper != lower)
        play(upper, toUpper);
}

void SoundEvent::Update(float seconds)
{
    if (m_paused || m_state == PlaybackState::Stopped)
        return;
    // With a fadeOut of 0.15 a frame of 0.03 seconds takes off a fifth. The lower bound avoids
    // dividing by 0.
    if (m_state == PlaybackState::Stopping)
        m_fade -= seconds / std::max(m_asset->fadeOut, 0.001f);
    const bool isNear = !m_asset->inWorld || DistanceToListener(m_position) < m_asset->maxDistance;
    // Out of range the volume is 0: loops lose their voices, while other layers keep theirs,
    // muted, and can still run out.
    const float whole = isNear ? m_asset->volume * Factor(m_asset->volumeBy) * std::max(m_fade, 0.0f) : 0;
    bool sounds = m_isEndless;
    for (size_t i = 0; i < m_playing.size(); ++i)
    {
        const SoundLayer& layer = m_asset->layers[i];
        Playing& playing = m_playing[i];
        const float volume = whole > 0 ? whole * layer.volume * Factor(layer.volumeBy) : 0;
        const float pitch = playing.pitch * Factor(layer.pitchBy);
        // Shape must run for each such layer, so |= is used, which does not skip its right side as
        // || would.
        if (!layer.loop)
            sounds |= Shape(playing.strands[0].voice, volume, pitch);
        else if (layer.tunedByIndex >= 0)
            UpdateTuned(layer, playing, volume, pitch);
        else
            UpdateLoop(layer, playing.strands[0], playing.strands[0].clip, volume, pitch);
    }
    // Without loops the event ends once none of its voices is left; with one, only a finished fade
    // ends it here.
    if (!sounds || m_fade <= 0)
        Stop(StopMode::Immediate);
    else if (m_state == PlaybackState::Starting)
        m_state = PlaybackState::Playing;
}

void UpdateEvents(float seconds)
{
    for (const std::shared_ptr<SoundEvent>& event : soundingEvents)
    {
        // A count of 1 means that only this list still holds the event. One without loops is left
        // to play to its end.
        if (event.use_count() == 1 && event->m_isEndless && event->IsPlaying())
            event->Stop(StopMode::FadeOut);
        event->Update(seconds);
    }
    // Removed after the loop, as erasing within it would upset the iteration; this may also
    // destroy the event.
    std::erase_if(soundingEvents, [](const auto& event) { return event->State() == PlaybackState::Stopped; });
}

void PauseEvents(bool paused)
{
    // Start clears the flag, so an event started during a pause is not held by it.
    for (const std::shared_ptr<SoundEvent>& event : soundingEvents)
        event->m_paused = paused;
}

void ShiftEvents(Vector3 offset)
{
    // Voices take over the moved position when Shape next runs for them.
    for (const std::shared_ptr<SoundEvent>& event : soundingEvents)
        event->m_position += offset;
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
