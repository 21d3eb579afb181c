#pragma once
// What is heard: clips, buses with volume and mute, the listener. Events, whose sound follows parameters, are in Events.h.
#include "engine/Object.h"
#include "engine/Resources.h"
#include <span>

enum class SoundBackend : uint8_t
{
    Speakers,      // becomes None when there is no sound card, which is no error
    None,          // nothing is heard, but every sound takes its time
    Recording,     // heard only by RecordSound
};
void StartSound(SoundBackend backend);
void StopSound();
bool HasSoundDevice();                                    // one that comes late, or is lost, is looked for
void UpdateSound();                                       // for the frame loop, after everything has moved
std::vector<float> RecordSound(float seconds);            // what the next seconds sound like: left, right, left..
constexpr int recordingRate = 44100;                      // Hz

// A bus is made when first named. Its volume and mute also rule those below it: "bus:/FX" those of "bus:/FX/Tyres".
struct SoundBus
{
    float volume = 1;
    bool mute = false;
};
SoundBus& Bus(std::string_view path);

// Indoors the world is muffled; below a roof, as in a tunnel, it echoes.
void SetListener(Vector3 position, Quaternion rotation, Vector3 velocity, bool isIndoors = false, bool isBelowRoof = false);
Vector3 ListenerVelocity();
void ShiftSounds(Vector3 offset);                         // the whole world has moved so, with all that sounds in it
void PauseSounds(bool paused);                            // those that sound now; one started during the pause is heard at once

// One channel of 16-bit numbers. LoadResource<SoundClip>("Sounds/UI/Tab") reads a .wav file.
struct SoundClip
{
    std::vector<int16_t> samples;
    int rate = 44100;

    SoundClip() = default;
    SoundClip(const SoundClip&) = delete;
    ~SoundClip();
    float Length() const { return float(samples.size()) / float(rate); }   // seconds
};
std::optional<std::vector<int16_t>> ReadWav(std::string_view file, int& rate);   // two channels are mixed to one
std::string EncodeWav(std::span<const float> samples, int channels, int rate);   // -1 to 1; channels take turns
template<> std::shared_ptr<const SoundClip> LoadResource<SoundClip>(std::string_view path);

struct SoundPlace                                         // in the world
{
    Vector3 position, velocity;
    float minDistance = 3;                                // metres; nearer it gets no louder
    float maxDistance = 300;                              // farther it is silent
    float fading = 1;                                     // at twice the distance half as loud; 2: a quarter
    float volumeAt = 0;                                   // metres at which its volume is meant; 0: at the minDistance
};

// How one clip sounds. All but the bus may change while it plays.
struct SoundSettings
{
    std::string bus = "bus:/FX/FXMuteVolume";
    float volume = 1, pitch = 1;
    int priority = 128;                                   // 0 to 255; of too many sounds the highest numbers go silent
    bool loop = false;
    std::optional<SoundPlace> place;                      // without one it is at the listener's ears
};

// A clip that follows its object. A copy starts silent.
class SoundSource : public Component
{
public:
    std::shared_ptr<const SoundClip> clip;
    SoundSettings settings;                               // its place is filled in when `inWorld`
    bool inWorld = true;
    float minDistance = 3, maxDistance = 300, fading = 1, volumeAt = 0;       // as in SoundPlace

    void Play();                                          // from the start
    void Stop();
    bool IsPlaying() const;

private:
    void LateUpdate() override;
    void OnDisable() override { Stop(); }
    void Follow();

    struct Playing
    {
        uint32_t voice = 0;
        std::optional<Vector3> lastPosition;
    };
    Fresh<Playing> m_playing;
};
// The source of a template, to make others from: LoadResource<SoundSource>("Sounds/Sources/World").
template<> std::shared_ptr<const SoundSource> LoadResource<SoundSource>(std::string_view path);
