/*
 * Keeps a table of voices that run through their clips in time, whether or not anything is heard,
 * and lends a limited number of OpenAL sources to those that matter most. AddVoice enters a voice;
 * UpdateSound, meant for once a frame, advances it, removes it when it has ended, and lets
 * ShareSources decide who is heard. A voice that loses its source keeps its position and can go on
 * from there. Opening the speakers and closing a card happen on other threads; the rest works on
 * the state behind Get(), which has no lock and so belongs to one thread.
 */
#include "engine/sound/Sound.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Desktop.h"
#include "engine/sound/Stream.h"
#include "engine/sound/Voices.h"
#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <dlfcn.h>
#include <future>
#include <thread>

DESCRIBE(SoundSettings, FIELD(bus), FIELD(volume), FIELD(pitch), FIELD(priority), FIELD(loop));
DESCRIBE(SoundSource, FIELD(clip), FIELD(settings), FIELD(inWorld), FIELD(minDistance), FIELD(maxDistance),
         FIELD(fading), FIELD(volumeAt));
TEMPLATE_COMPONENT(SoundSource);

// Voices and lower buses hold plain pointers to these. They live in a std::map, whose entries keep
// their address while others are added, so a bus must not be erased once it has been named.
struct BusLink : SoundBus
{
    const BusLink* above = nullptr;

    // Multiplies its way up to the topmost bus: 0.5 below a bus at 0.8 gives 0.4, and one mute on
    // the way gives 0.
    float Gain() const { return (mute ? 0 : volume) * (above ? above->Gain() : 1); }
};

namespace
{
struct Listener
{
    Vector3 position, velocity;
    Quaternion rotation;
    bool isIndoors = false, isBelowRoof = false;
};

// A source that is stopped at once clicks. So it is turned down first, and stopped when the card has heard of that.
struct FadingSource
{
    ALuint source;
    std::shared_ptr<const SoundClip> clip;     // its buffer is still in use
    double secondsLeft = 0.1;
};

struct SoundCard
{
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
};

// The wait grows by a fifth with each search that fails: 3, 3.6, 4.32 and so on, up to 20.
constexpr double firstSearchInterval = 3, longestSearchInterval = 20;  // seconds

struct SoundState
{
    SoundBackend backend = SoundBackend::None;
    SoundCard card;
    // Valid from LookForCard until its result is taken, which keeps a second search from starting
    // meanwhile.
    std::future<SoundCard> coming;             // a card that is being opened
    std::future<void> going;                   // the last that was closed
    std::vector<ALuint> freeSources;
    std::vector<FadingSource> fadingSources;   // the oldest first
    ALuint muffle = 0;                         // a filter
    ALuint echo = 0, echoSlot = 0;             // an effect, and what plays it
    float echoGain = 0;                        // 0 to 1
    // Goes by address, so ~SoundClip must take its entry out: a later clip at the same address
    // would otherwise play the old samples.
    std::unordered_map<const SoundClip*, ALuint> buffers;
    std::map<uint32_t, Voice> voices;
    uint32_t lastVoice = 0;
    std::map<std::string, BusLink, std::less<>> buses;
    Listener listener;
    double recorded = 0;                       // seconds since the last update
    double untilSearch = 0, searchInterval = 0;        // seconds, while there is no card
};

SoundState& Get()
{
    static SoundState& state = *new SoundState;   // clips in static objects may outlive it otherwise
    return state;
}

// OpenAL looks along minus z.
void SetVector(ALuint source, ALenum what, Vector3 v)
{
    alSource3f(source, what, v.x, v.y, -v.z);
}

template<class Function>
Function* AlsaFunction(const char* name)       // null where there is no ALSA
{
    // The library is not closed again, since the function returned lies in it.
    void* alsa = dlopen("libasound.so.2", RTLD_LAZY);
    return alsa ? reinterpret_cast<Function*>(dlsym(alsa, name)) : nullptr;
}

void IgnoreError(const char* file, int line, const char* function, int error, const char* format, ...) {}

// On a machine without a sound card ALSA and OpenAL write a dozen errors to the console. For us it is none.
void SilenceLibraries()
{
    // The last 0 leaves a level alone that the environment already sets.
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    if (const auto setHandler = AlsaFunction<int(decltype(&IgnoreError))>("snd_lib_error_set_handler"))
        setHandler(IgnoreError);
}

// A sound server that hangs keeps its callers waiting for up to a minute. No frame may wait for that.
template<class Work>
auto OnOwnThread(Work work)
{
    // The future of a packaged_task does not wait in its destructor, as that of std::async would.
    // So a result can be dropped while the thread still hangs.
    std::packaged_task<decltype(work())()> task(std::move(work));
    auto result = task.get_future();
    std::thread(std::move(task)).detach();
    return result;
}

// When OpenAL finds no sound server at first, it asks only ALSA from then on. ALSA leads to a server that has come since, but
// looks for one only while it reads its settings.
void ForgetAlsaSettings()
{
    if (const auto forget = AlsaFunction<int()>("snd_config_update_free_global"))
        forget();
}

// Touches none of the shared state, since for the speakers it runs on another thread. A card may
// come back with a device but no context; UseCard then has it closed.
SoundCard OpenCard(SoundBackend backend)
{
    SoundCard card;
    if (backend == SoundBackend::Recording)
    {
        const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        card.device = open ? open(nullptr) : nullptr;
    }
    else
    {
        ForgetAlsaSettings();
        card.device = alcOpenDevice(nullptr);
    }
    if (!card.device)
        return card;
    // Pairs of name and value, ended by 0. RecordSound relies on this format: two floats for each
    // moment, at recordingRate.
    constexpr ALCint recording[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                                    ALC_FREQUENCY, recordingRate, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    constexpr ALCint speakers[] = {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    card.context = alcCreateContext(card.device, backend == SoundBackend::Recording ? recording : speakers);
    return card;
}

void CloseCard(SoundCard card)
{
    // The context must no longer be current here, which LeaveCard sees to. It is destroyed before
    // the device it belongs to.
    if (card.device)
        Get().going = OnOwnThread([card]
        {
            if (card.context)
                alcDestroyContext(card.context);
            alcCloseDevice(card.device);
        });
}

void MakeSources()
{
    SoundState& state = Get();
    alDistanceModel(AL_NONE);                  // DistanceGain decides, for voices without a source too
    for (int i = 0; i < 2 * mostHeardVoices; ++i)      // the second half is for those that fade
    {
        ALuint source = 0;
        alGenSources(1, &source);
        // A card may have fewer sources to give. The first refusal ends the loop, and ShareSources
        // counts what there is.
        if (alGetError() != AL_NO_ERROR)
            break;
        state.freeSources.push_back(source);
    }
}

void MakeMuffle()
{
    ALuint& muffle = Get().muffle;
    alGenFilters(1, &muffle);
    alFilteri(muffle, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    // A gain of 0.06 takes some 24 dB off the high tones, while the low ones pass.
    alFilterf(muffle, AL_LOWPASS_GAINHF, 0.06f);       // at 5 kHz
}

void MakeEcho()
{
    SoundState& state = Get();
    alGenEffects(1, &state.echo);
    alEffecti(state.echo, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
    alEffectf(state.echo, AL_REVERB_GAIN, 0.5f);
    alEffectf(state.echo, AL_REVERB_REFLECTIONS_GAIN, 1);      // a bridge is passed before the rest comes back
    alGenAuxiliaryEffectSlots(1, &state.echoSlot);
}

// An empty slot costs nothing.
void ChangeEcho(float seconds)
{
    SoundState& state = Get();
    const bool isBelowRoof = state.listener.isBelowRoof;
    const float before = state.echoGain;
    // Under a roof the echo rises within 0.08 s, in the open it dies away over 0.5 s. A frame of
    // 0.02 s moves it up by 0.25 or down by 0.04.
    state.echoGain = MoveTowards(before, isBelowRoof ? 1 : 0, seconds / (isBelowRoof ? 0.08f : 0.5f));
    // True just when the gain leaves 0 or reaches it. It leaves 0 only below a roof and reaches it
    // only outside, so isBelowRoof tells which effect to set.
    if ((before > 0) != (state.echoGain > 0))
        alAuxiliaryEffectSloti(state.echoSlot, AL_EFFECTSLOT_EFFECT, isBelowRoof ? ALint(state.echo) : AL_EFFECT_NULL);
    alAuxiliaryEffectSlotf(state.echoSlot, AL_EFFECTSLOT_GAIN, state.echoGain);
}

ALuint BufferOf(const SoundClip& clip)
{
    // A clip that is new here gets an entry of 0, and its samples go to the card once. LeaveCard
    // empties the table, so the next card is given them anew.
    ALuint& buffer = Get().buffers[&clip];
    if (buffer == 0)
    {
        alGenBuffers(1, &buffer);
        alBufferData(buffer, AL_FORMAT_MONO16, clip.samples.data(), ALsizei(clip.samples.size() * 2), clip.rate);
    }
    return buffer;
}

// Makes the buses above as well: "bus:/FX/Tyres" brings "bus:/FX" and then "bus:", which has no
// slash and so is the top.
BusLink& LinkOf(std::string_view path)
{
    auto& buses = Get().buses;
    if (const auto found = buses.find(path); found != buses.end())
        return found->second;
    BusLink& link = buses[std::string(path)];
    if (const size_t slash = path.rfind('/'); slash != path.npos)
        link.above = &LinkOf(path.substr(0, slash));
    return link;
}

// Gone softly before the end.
float DistanceGain(const SoundPlace& place)
{
    const float distance = DistanceToListener(place.position);
    // At least 0.1 m, so that a listener right at the sound does not cause a division by 0.
    const float nearest = std::max(place.minDistance, 0.1f);
    // Over the last 30 % of the range the gain goes down to 0. With a maxDistance of 300 that
    // begins at 210, and at 255 half is left.
    const float end = 1 - InverseLerp(place.maxDistance * 0.7f, place.maxDistance, distance);
    // With a minDistance of 3, a volumeAt of 12 and a fading of 1, a distance of 24 gives 12 / 24
    // = 0.5. Nearer than 12 it exceeds 1, and ApplySettings caps the result.
    return std::pow((place.volumeAt > 0 ? place.volumeAt : nearest) / std::max(distance, nearest), place.fading) * end;
}

float Gain(const Voice& voice)
{
    const float gain = std::max(voice.settings.volume, 0.0f) * voice.bus->Gain();
    return voice.settings.place ? gain * DistanceGain(*voice.settings.place) : gain;
}

double PositionOf(ALuint source)               // seconds into its clip
{
    ALfloat position = 0;
    alGetSourcef(source, AL_SEC_OFFSET, &position);
    return position;
}

// The position is saved for Advance to count on from and for GainSource to resume at. The source
// is only turned down here; it waits in the fading list with a share of the clip, so that its
// buffer outlives the voice.
void LoseSource(Voice& voice)
{
    if (voice.source == 0)
        return;
    voice.position = PositionOf(voice.source);
    alSourcef(voice.source, AL_GAIN, 0);
    Get().fadingSources.push_back({std::exchange(voice.source, 0), voice.clip});
}

// Needs a list that is not empty. OpenAL refuses to change the buffer of a playing source or to
// delete one that is attached. So the source is stopped, then emptied, and only then is the clip
// let go, whose destructor may delete the buffer.
void FreeOldestFading()
{
    SoundState& state = Get();
    const ALuint source = state.fadingSources.front().source;
    alSourceStop(source);
    alSourcei(source, AL_BUFFER, 0);
    state.freeSources.push_back(source);
    state.fadingSources.erase(state.fadingSources.begin());
}

void FreeFadedSources(double seconds)
{
    std::vector<FadingSource>& fading = Get().fadingSources;
    for (FadingSource& source : fading)
        source.secondsLeft -= seconds;
    // Entries are appended and start with the same time, so the front runs out first and the loop
    // can end at the first that has time left.
    while (!fading.empty() && fading.front().secondsLeft <= 0)
        FreeOldestFading();
}

void ApplySettings(Voice& voice, bool isNew)
{
    const SoundSettings& settings = voice.settings;
    const float level = settings.place ? 1.09f : 1;    // OpenAL plays what is as small as a car a little softer
    alSourcef(voice.source, AL_GAIN, std::min(level * voice.audible, 1.0f));
    alSourcef(voice.source, AL_PITCH, std::clamp(settings.pitch, 0.01f, 100.0f));
    alSourcei(voice.source, AL_LOOPING, settings.loop);
    // Without a place, the default one below is relative to the listener, which puts the sound at
    // the ears.
    alSourcei(voice.source, AL_SOURCE_RELATIVE, !settings.place);
    const SoundPlace place = settings.place.value_or(SoundPlace{});
    SetVector(voice.source, AL_POSITION, place.position);
    SetVector(voice.source, AL_VELOCITY, place.velocity);
    constexpr float carSize = 2;               // metres; nearer, it comes from all around
    alSourcef(voice.source, AL_SOURCE_RADIUS, settings.place ? carSize : 0);
    const bool muffled = settings.place && Get().listener.isIndoors;
    // The exchange runs in either case and keeps voice.muffled up to date. A new source must be
    // set even if nothing changed, as it may still carry the filter and the echo of the voice it
    // served before.
    if (std::exchange(voice.muffled, muffled) != muffled || isNew)
    {
        const ALint filter = muffled ? ALint(Get().muffle) : AL_FILTER_NULL;
        alSourcei(voice.source, AL_DIRECT_FILTER, filter);
        // A placed voice feeds the slot with or without a roof; ChangeEcho decides by the slot's
        // effect and gain whether an echo is heard.
        alSource3i(voice.source, AL_AUXILIARY_SEND_FILTER, settings.place ? ALint(Get().echoSlot) : AL_EFFECTSLOT_NULL, 0, filter);
    }
}

// Starts a voice at the point that matches another of the same engine which has a source. If that
// one is at 2 s with a speed of 3 and this one has a speed of 4, it begins at 2 * 3 / 4 = 1.5 s,
// wrapped to its own length. Without such a voice the position stays.
void FallInStep(Voice& voice)
{
    for (const auto& [id, other] : Get().voices)
        if (other.source != 0 && other.step.engine == voice.step.engine)
        {
            voice.position = std::fmod(PositionOf(other.source) * other.step.speed / voice.step.speed, voice.clip->Length());
            return;
        }
}

// Relies on ShareSources for a source that is free or fading, and for a position that is not
// negative. If none is free, the oldest fading one is cut short.
void GainSource(Voice& voice)
{
    std::vector<ALuint>& free = Get().freeSources;
    if (free.empty())
        FreeOldestFading();
    if (voice.step.engine)
        FallInStep(voice);
    voice.source = free.back();
    free.pop_back();
    alSourcei(voice.source, AL_BUFFER, ALint(BufferOf(*voice.clip)));
    const double earliest = voice.settings.loop ? 0.001 : 0;       // OpenAL fades in only what begins in the middle
    alSourcef(voice.source, AL_SEC_OFFSET, float(std::max(voice.position, earliest)));
    // Settings come before alSourcePlay, so that the first moment already has the right gain,
    // place and filter.
    ApplySettings(voice, true);
    alSourcePlay(voice.source);
}

void Advance(Voice& voice, double seconds)
{
    // With a source the card keeps the time, and voice.position is out of date until LoseSource
    // asks for it. Without one, the code below counts.
    if (voice.source != 0)
    {
        ALint state = AL_PLAYING;
        alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
        voice.ended |= state == AL_STOPPED && !voice.settings.loop;    // a loop only stops with a card that fails
        return;
    }
    // The first update only marks the voice as begun, since the seconds it brings passed before
    // the voice was there.
    if (!std::exchange(voice.begun, true))
        return;
    // A position below 0 is a delay. It runs in plain seconds whatever the pitch, and stops at 0
    // so that the start is not skipped: -0.01 plus 0.016 gives 0.
    if (voice.position < 0)
    {
        voice.position = std::min(voice.position + seconds, 0.0);
        return;
    }
    // At a pitch of 2, half a second goes through 1 s of the clip. A loop of 2 s that has come to
    // 4.5 goes on at 0.5.
    voice.position += seconds * std::max(voice.settings.pitch, 0.01f);
    const double length = voice.clip->Length();
    if (voice.position >= length && voice.settings.loop)
        voice.position = std::fmod(voice.position, length);
    voice.ended |= voice.position >= length;
}

// The most important voices get the sources. One that has a source keeps it unless another is clearly louder.
void ShareSources()
{
    SoundState& state = Get();
    std::vector<Voice*> wanted;
    for (auto& [id, voice] : state.voices)
    {
        voice.audible = Gain(voice);
        constexpr float silence = 0.001f;
        if (voice.audible > silence && !voice.paused && voice.position >= 0)
            wanted.push_back(&voice);
        else
            LoseSource(voice);
    }
    // A voice at 0.5 that has a source counts as 0.65, and another must be louder than that to
    // displace it. Otherwise two of nearly equal loudness could take the source from each other
    // frame after frame.
    const auto loudness = [](const Voice* voice) { return voice->audible * (voice->source != 0 ? 1.3f : 1); };
    std::ranges::sort(wanted, [&](const Voice* a, const Voice* b)
    {
        // Priority comes first and loudness decides among equals, so a faint voice of priority 0
        // goes before a loud one of 128.
        if (a->settings.priority != b->settings.priority)
            return a->settings.priority < b->settings.priority;
        return loudness(a) > loudness(b);
    });
    // Adds up the sources there are: free, fading, or held by a wanted voice, as the others have
    // just lost theirs. Without a card that is 0, and no voice gains one.
    size_t most = state.freeSources.size() + state.fadingSources.size();
    for (const Voice* voice : wanted)
        most += voice->source != 0;
    most = std::min(most, size_t(mostHeardVoices));
    // Losing comes before gaining, since GainSource may need a source that has only just joined
    // the fading list.
    for (size_t i = most; i < wanted.size(); ++i)
        LoseSource(*wanted[i]);
    for (size_t i = 0; i < std::min(most, wanted.size()); ++i)
        if (wanted[i]->source != 0)
            ApplySettings(*wanted[i], false);
        else
            GainSource(*wanted[i]);
}

void PlaceListener()
{
    const Listener& listener = Get().listener;
    const Vector3 forward = listener.rotation * Forward, up = listener.rotation * Up;
    const ALfloat directions[] = {forward.x, forward.y, -forward.z, up.x, up.y, -up.z};
    alListener3f(AL_POSITION, listener.position.x, listener.position.y, -listener.position.z);
    alListener3f(AL_VELOCITY, listener.velocity.x, listener.velocity.y, -listener.velocity.z);
    alListenerfv(AL_ORIENTATION, directions);
    // A hidden window only turns the output down; the voices keep their sources and their time.
    alListenerf(AL_GAIN, WindowIsHidden() ? 0 : masterVolume);
}

// A card that fails is closed and state.card stays empty, so that for the speakers WatchDevice
// searches on. The context must be current before sources, filter and effect are made, because
// OpenAL makes them in the current one.
void UseCard(SoundCard card)
{
    if (!card.context || !alcMakeContextCurrent(card.context))
    {
        LogOnce(LogLevel::Info, "No sound card answers: the game goes on in silence");
        return CloseCard(card);
    }
    Get().card = card;
    MakeSources();
    MakeMuffle();
    MakeEcho();
}

// The order matters: voices save their positions and give up their sources, the sources are
// deleted, then the buffers that were attached to them, and the context goes last because the
// calls before need it. The voices stay in the table and go on with the next card.
void LeaveCard()
{
    SoundState& state = Get();
    for (auto& [id, voice] : state.voices)
        LoseSource(voice);
    while (!state.fadingSources.empty())
        FreeOldestFading();
    for (const ALuint source : std::exchange(state.freeSources, {}))
        alDeleteSources(1, &source);
    for (const auto& [clip, buffer] : std::exchange(state.buffers, {}))
        alDeleteBuffers(1, &buffer);
    ReleaseStreamSources();
    state.muffle = state.echo = state.echoSlot = 0;    // they go with the card
    state.echoGain = 0;
    if (state.card.context)
        alcMakeContextCurrent(nullptr);
    CloseCard(std::exchange(state.card, {}));
}

// By default the latest time is the clock's zero, long past, so this looks without waiting. An
// invalid future is ruled out first, because waiting on one is undefined.
template<class Result>
bool HasCome(const std::future<Result>& result, std::chrono::steady_clock::time_point latest = {})
{
    return result.valid() && result.wait_until(latest) == std::future_status::ready;
}

void LookForCard(double interval)
{
    SoundState& state = Get();
    // WatchDevice counts this down only after the search has ended without a card.
    state.untilSearch = state.searchInterval = interval;
    state.coming = OnOwnThread([] { return OpenCard(SoundBackend::Speakers); });
}

// Headphones are pulled out, a sound server starts late or anew. The voices go on in silence until some card answers.
void WatchDevice(double seconds)
{
    SoundState& state = Get();
    if (HasCome(state.coming))
        return UseCard(state.coming.get());
    if (state.backend != SoundBackend::Speakers || state.coming.valid())
        return;
    if (!state.card.device)
    {
        if ((state.untilSearch -= seconds) <= 0)
            LookForCard(std::min(state.searchInterval * 1.2, longestSearchInterval));
        return;
    }
    // Starts as true, so a device that does not answer the question counts as connected.
    ALCint isConnected = ALC_TRUE;
    alcGetIntegerv(state.card.device, ALC_CONNECTED, 1, &isConnected);
    if (isConnected)
        return;
    LogInfo("The sound card has gone: the game goes on in silence until one answers");
    LeaveCard();
    state.untilSearch = state.searchInterval = firstSearchInterval;
}
}

// Can be called again to change the backend, as it stops the old one first. A recording card is
// opened before this returns; one for the speakers is taken over by a later UpdateSound.
void StartSound(SoundBackend backend)
{
    StopSound();
    SoundState& state = Get();
    state.backend = backend;
    if (backend == SoundBackend::None)
        return;
    SilenceLibraries();
    if (backend == SoundBackend::Recording)
        UseCard(OpenCard(backend));
    else
        LookForCard(firstSearchInterval);
}

void StopSound()
{
    SoundState& state = Get();
    // One deadline for both waits below, so together they hold the caller up for about a second,
    // not for as long as a sound server hangs.
    const auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    LeaveCard();
    if (HasCome(state.coming, latest))
        CloseCard(state.coming.get());
    HasCome(state.going, latest);
    state.coming = {};
    state.backend = SoundBackend::None;
}

bool HasSoundDevice()
{
    return Get().card.context != nullptr;
}

void UpdateSound()
{
    SoundState& state = Get();
    // A recording goes by the sound rendered since the last update and not by the clock: after two
    // calls of RecordSound(0.5f) the voices move on by 1 s.
    const double seconds = state.backend == SoundBackend::Recording ? std::exchange(state.recorded, 0) : Time::UnscaledDelta();
    WatchDevice(seconds);
    FreeFadedSources(seconds);
    if (state.card.context)
        alcSuspendContext(state.card.context); // all changes are heard together
    for (auto& [id, voice] : state.voices)
        if (!voice.paused)
            Advance(voice, seconds);
    UpdateEvents(float(seconds));
    UpdateStreams(seconds, state.backend == SoundBackend::Recording);
    // The source has to join the fading list before the entry is erased, as its number would be
    // lost with the voice.
    for (auto& [id, voice] : state.voices)
        if (voice.ended)
            LoseSource(voice);
    std::erase_if(state.voices, [](const auto& entry) { return entry.second.ended; });
    ShareSources();
    if (!state.card.context)
        return;
    PlaceListener();
    ChangeEcho(float(seconds));
    alcProcessContext(state.card.context);
}

std::vector<float> RecordSound(float seconds)
{
    SoundState& state = Get();
    // Half a second makes 22050 moments and 44100 floats. That much silence is returned when
    // nothing can be rendered.
    std::vector<float> samples(size_t(std::lround(seconds * recordingRate)) * 2);
    const auto render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    if (state.backend != SoundBackend::Recording || !HasSoundDevice() || !render)
        return samples;
    render(state.card.device, samples.data(), ALCsizei(samples.size() / 2));
    state.recorded += seconds;
    return samples;
}

SoundBus& Bus(std::string_view path)
{
    return LinkOf(path);
}

float BusGain(std::string_view path)
{
    return LinkOf(path).Gain();
}

void SetListener(Vector3 position, Quaternion rotation, Vector3 velocity, bool isIndoors, bool isBelowRoof)
{
    // Velocity comes before rotation here: the order is that of Listener's members, not of the
    // parameters.
    Get().listener = {position, velocity, rotation, isIndoors, isBelowRoof};
}

Vector3 ListenerVelocity()
{
    return Get().listener.velocity;
}

void ShiftSounds(Vector3 offset)
{
    Get().listener.position += offset;
    for (auto& [id, voice] : Get().voices)
        if (voice.settings.place)
            voice.settings.place->position += offset;
    ShiftEvents(offset);
}

float DistanceToListener(Vector3 position)
{
    return Distance(position, Get().listener.position);
}

void PauseSounds(bool paused)
{
    for (auto& [id, voice] : Get().voices)
    {
        // A paused voice is not advanced, and ShareSources takes its source away, which saves the
        // position to resume from.
        voice.paused = paused;
        voice.ended |= paused && !voice.begun && !voice.settings.loop;     // the click that pauses would come when the pause ends
    }
    PauseEvents(paused);
    PauseStreams(paused);
}

// Voices and fading sources share ownership of their clips, so by now none of them uses the
// buffer. After LeaveCard the table is empty and OpenAL is not called.
SoundClip::~SoundClip()
{
    auto& buffers = Get().buffers;
    if (const auto found = buffers.find(this); found != buffers.end())
    {
        alDeleteBuffers(1, &found->second);
        buffers.erase(found);
    }
}

// The voice gets a source in the next UpdateSound at the earliest. Its bus is looked up once,
// here, so a later change of settings.bus has no effect. A null clip gives 0, which FindVoice does
// not find.
uint32_t AddVoice(std::shared_ptr<const SoundClip> clip, const SoundSettings& settings)
{
    if (!clip)
        return 0;
    SoundState& state = Get();
    state.voices[++state.lastVoice] = {.clip = std::move(clip), .settings = settings, .bus = &LinkOf(settings.bus)};
    return state.lastVoice;
}

Voice* FindVoice(uint32_t id)
{
    const auto found = Get().voices.find(id);
    return found == Get().voices.end() || found->second.ended ? nullptr : &found->second;
}

// Only marks the voice: FindVoice hides it from now on, and the next UpdateSound fades its source
// and erases it.
void RemoveVoice(uint32_t id)
{
    if (Voice* voice = FindVoice(id))
        voice->ended = true;
}

int HeardVoices()
{
    return int(std::ranges::count_if(Get().voices, [](const auto& entry) { return entry.second.source != 0; }));
}

std::vector<const Voice*> AllVoices()
{
    std::vector<const Voice*> found;
    for (const auto& [id, voice] : Get().voices)
        if (!voice.ended)
            found.push_back(&voice);
    return found;
}

template<>
std::shared_ptr<const SoundSource> LoadResource<SoundSource>(std::string_view path)
{
    const std::shared_ptr<const SceneObject> object = LoadResource<SceneObject>(path);
    const SoundSource* source = object ? object->Get<SoundSource>() : nullptr;
    // Shares ownership of the whole object while pointing at its component, so the template lives
    // as long as the source is held.
    return source ? std::shared_ptr<const SoundSource>(object, source) : nullptr;
}

void SoundSource::Play()
{
    Stop();
    if (!clip)
        return;
    m_playing.lastPosition.reset();
    m_playing.voice = AddVoice(clip, settings);
    // Gives the voice its place before the first update; otherwise a sound in the world could
    // begin at the listener's ears.
    Follow();
}

void SoundSource::Stop()
{
    RemoveVoice(std::exchange(m_playing.voice, 0));
}

bool SoundSource::IsPlaying() const
{
    return FindVoice(m_playing.voice) != nullptr;
}

void SoundSource::LateUpdate()
{
    Follow();
}

void SoundSource::Follow()
{
    Voice* voice = FindVoice(m_playing.voice);
    if (!voice)
        return;
    // Copying the settings each frame lets changes be heard, but it also overwrites the place,
    // which is filled in again below. The old one is kept for its velocity.
    const SoundPlace before = std::exchange(voice->settings, settings).place.value_or(SoundPlace{});
    if (!inWorld)
        return;
    const Vector3 position = transform().position();
    const Vector3 last = m_playing.lastPosition.value_or(position);
    Vector3 velocity = Time::Delta() > 0 ? (position - last) / Time::Delta() : Vector3();
    // A jump of 5 m in a frame of 0.02 s would count as 250 m/s and bend the pitch badly, so the
    // last velocity is kept.
    if (Length(velocity) > 150)                // m/s: it was put elsewhere, or the whole world moved
        velocity = before.velocity;
    m_playing.lastPosition = position;
    voice->settings.place = SoundPlace{position, velocity, minDistance, maxDistance, fading, volumeAt};
}
