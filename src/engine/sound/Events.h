#pragma once
// Sounds that follow the game. An event is a file in content/Sounds/Events; "event:/Cars/Engine" stands in Cars/Engine.json:
//
//     {"bus": "bus:/Engine", "parameters": {"RPM": 800},
//      "layers": [{"clip": "Sounds/Engine/Load1000", "loop": true,
//                  "volumeBy": [{"parameter": "RPM", "points": [[800, 1], [2000, 0]]}],
//                  "pitchBy":  [{"parameter": "RPM", "points": [[0, 0], [10000, 10]]}]}]}
//
//     std::shared_ptr<SoundEvent> engine = SoundEvent::Create("event:/Cars/Engine");
//     engine->Start();
//     engine->SetParameter("RPM", car.rpm);      // each frame
#include "engine/Math.h"
#include <map>
#include <memory>
#include <string>
#include <vector>

struct SoundCurve                      // straight lines between points; several curves multiply
{
    std::string parameter;             // of the event, else a global one
    std::vector<std::vector<float>> points;   // [parameter, factor], the parameter rising
};

struct SoundLayer
{
    std::string clip;
    std::vector<std::string> orClips;  // each start takes one of all by chance
    bool loop = false;
    float volume = 1, pitch = 1;
    float pitchChange = 0;             // each start differs by up to this share: 0.05 is 5 %
    float delay = 0;                   // seconds
    std::vector<SoundCurve> volumeBy, pitchBy;
};

struct SoundEventAsset
{
    std::string bus = "bus:/FX/FXMuteVolume";
    int priority = 128;                // 0 to 255, 0 is heard before all others
    bool inWorld = true;
    float minDistance = 3, maxDistance = 300;   // metres
    float fadeOut = 0.15f;             // seconds
    float volume = 1;                  // of all layers
    std::vector<SoundCurve> volumeBy;
    std::map<std::string, float> parameters;    // with their first values
    std::vector<SoundLayer> layers;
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

    explicit SoundEvent(std::shared_ptr<const SoundEventAsset> asset);
    SoundEvent(const SoundEvent&) = delete;
    ~SoundEvent();

private:
    friend void UpdateEvents(float seconds);
    friend void PauseEvents(bool paused);

    struct Playing
    {
        uint32_t voice;
        float pitch;                   // by chance
    };
    float Factor(const std::vector<SoundCurve>& curves) const;
    bool IsEndless() const;
    void Silence();
    void Update(float seconds);

    std::shared_ptr<const SoundEventAsset> m_asset;
    std::map<std::string, float, std::less<>> m_parameters;
    std::vector<Playing> m_playing;    // one for each layer
    Vector3 m_position, m_velocity;
    PlaybackState m_state = PlaybackState::Stopped;
    float m_fade = 1;
    bool m_paused = false;
};

void SetGlobalSoundParameter(std::string_view name, float value);
float GetGlobalSoundParameter(std::string_view name);      // 0 when never set
