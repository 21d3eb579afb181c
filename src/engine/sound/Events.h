#pragma once
// Sounds that follow the game. An event is a file in content/Sounds/Events; "event:/Cars/Turbine" stands in Cars/Turbine.json:
//
//     {"bus": "bus:/Engine", "parameters": {"Boost": 0},
//      "layers": [{"clip": "Sounds/Car/Turbine", "loop": true,
//                  "volumeBy": [{"parameter": "Boost", "points": [[0, 0], [0.5, 1]]}],
//                  "pitchBy":  [{"parameter": "Boost", "points": [[0, 0.6], [1, 1.4]]}]}]}
//
//     std::shared_ptr<SoundEvent> turbine = SoundEvent::Create("event:/Cars/Turbine");
//     turbine->Start();
//     turbine->SetParameter("Boost", pressure);      // each frame
#include "engine/Math.h"
#include <map>
#include <memory>
#include <string>
#include <vector>

struct SoundClip;

struct SoundCurve                      // straight lines between points; several curves multiply
{
    std::string parameter;             // of the event, else a global one
    std::vector<Vector2> points;       // [parameter, factor], the parameter rising

    int index = -1;                    // of the event's parameter, found when it is loaded
};

struct SoundLayer
{
    std::string clip;
    std::vector<std::string> orClips;  // each start takes one of all by chance
    bool loop = false;
    float volume = 1, pitch = 1;
    float pitchChange = 0;             // each start differs by up to this share: 0.05 is 5 %
    float delay = 0;                   // seconds; not of a loop
    std::vector<SoundCurve> volumeBy, pitchBy;

    // An engine: a loop for each of several speeds, named "Load1000", "Load3000" and so on. The two that are nearest
    // to the parameter are tuned to it and fade into each other.
    std::string tunedBy;
    std::vector<int> madeAt;           // rising

    // Found when it is loaded
    std::vector<std::shared_ptr<const SoundClip>> clips;
    int tunedByIndex = -1;
};

struct SoundEventAsset
{
    std::string like;                  // another event, from which it takes all that it does not say itself
    std::string variant;               // takes the place of {0} in the names of its clips
    std::string bus = "bus:/FX/FXMuteVolume";
    int priority = 128;                // 0 to 255, 0 is heard before all others
    bool inWorld = true;
    float minDistance = 3, maxDistance = 300;   // metres
    float fadeOut = 0.15f;             // seconds
    float volume = 1;                  // of all layers
    std::vector<SoundCurve> volumeBy;
    std::map<std::string, float> parameters;    // with their first values
    std::vector<SoundLayer> layers;

    std::vector<std::string> names;    // of the parameters, listed when it is loaded
    int IndexOf(std::string_view parameter) const;     // -1 when it has no such one
};

enum class PlaybackState : uint8_t { Playing, Sustaining, Stopped, Starting, Stopping };
enum class StopMode : uint8_t { FadeOut, Immediate };

// One sounding of an event. When nobody holds it any more, it plays to its end; what would never end fades out.
class SoundEvent : public std::enable_shared_from_this<SoundEvent>
{
public:
    static bool Exists(std::string_view path);
    static std::shared_ptr<SoundEvent> Create(std::string_view path);      // null when there is no such event

    void Start();                                          // from the start, also while it sounds
    void Stop(StopMode mode = StopMode::FadeOut);
    PlaybackState State() const { return m_state; }
    bool IsPlaying() const { return m_state == PlaybackState::Playing || m_state == PlaybackState::Starting; }

    void SetParameter(std::string_view name, float value); // one that the event does not have is ignored
    float GetParameter(std::string_view name) const;       // 0 when it does not have it
    void SetPlace(Vector3 position, Vector3 velocity);
    const SoundEventAsset& asset() const { return *m_asset; }

    explicit SoundEvent(std::shared_ptr<const SoundEventAsset> asset);
    SoundEvent(const SoundEvent&) = delete;
    ~SoundEvent();

private:
    friend void UpdateEvents(float seconds);
    friend void PauseEvents(bool paused);
    friend void ShiftEvents(Vector3 offset);

    // A loop only has a voice while it can be heard: most cars of a race are too far away.
    struct Strand
    {
        uint32_t voice = 0;
        size_t clip = 0;               // of its layer
    };
    struct Playing
    {
        Strand strands[2];             // the second is for a tuned layer
        float pitch = 1;               // by chance
    };
    float Factor(const std::vector<SoundCurve>& curves) const;
    void Silence();
    void Update(float seconds);
    void UpdateTuned(const SoundLayer& layer, Playing& playing, float volume, float pitch);
    void UpdateLoop(const SoundLayer& layer, Strand& strand, size_t clip, float volume, float pitch);
    bool Shape(uint32_t voice, float volume, float pitch) const;   // false once it has ended

    std::shared_ptr<const SoundEventAsset> m_asset;
    std::vector<float> m_parameters;
    std::vector<Playing> m_playing;    // one for each layer
    Vector3 m_position, m_velocity;
    PlaybackState m_state = PlaybackState::Stopped;
    float m_fade = 1;
    bool m_paused = false, m_isEndless = false;
};

void SetGlobalSoundParameter(std::string_view name, float value);
float GetGlobalSoundParameter(std::string_view name);      // 0 when never set
