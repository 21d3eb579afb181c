#pragma once
// Plays named clips on the widgets below it. A clip moves numbers over time:
//
//     "ClipPlayer": {"playOnEnable": "show", "clips": [{"name": "show", "length": 0.4, "tracks": [
//         {"target": "panel/title", "property": "alpha", "keys": [[0, 0], [0.2, 1, "OutCubic"]]}],
//         "events": [{"time": 0.3, "call": "PlaySound(whoosh)"}]}]}
#include "engine/Tween.h"
#include "engine/ui/layout/Handlers.h"

struct ClipKey
{
    float time = 0;                                        // seconds
    float value = 0;
    Ease ease = Ease::Linear;                              // of the way here
};

struct ClipTrack
{
    std::string target;                                    // path below the player; empty: its own object
    std::string property;                                  // x y scale scaleX scaleY rotation width height alpha fill active
    std::vector<ClipKey> keys;                             // by time

    float ValueAt(float time) const;
};

struct ClipEvent
{
    float time = 0;
    std::string call;                                      // a handler above the player, or whoever hears ClipPlayer::happened
};

struct Clip
{
    std::string name;
    float length = 0;                                      // seconds; 0: up to the last key
    bool loop = false;
    std::vector<ClipTrack> tracks;
    std::vector<ClipEvent> events;                         // by time
};

class ClipPlayer : public Component
{
public:
    std::vector<Clip> clips;
    std::string playOnEnable;
    float speed = 1;
    float startAt = 0;                                     // share of a clip that is skipped when it begins
    bool unscaled = true;                                  // runs on in a pause
    Signal<const std::string&> happened;                   // an event's call
    Signal<> ended;

    bool Play(std::string_view name);                      // from its start; false when there is no such clip
    void Stop();                                           // where it is
    void Sample(std::string_view name, float time);        // shows that moment and plays nothing
    bool IsPlaying() const { return m_playing >= 0; }
    std::string_view Playing() const;
    float time() const { return m_time; }

    void OnEnable() override;
    void Update() override;

private:
    const Clip* Find(std::string_view name) const;
    void Show(const Clip& clip, float time);
    void CallEvents(const Clip& clip, float from, float to);

    Fresh<int> m_playing = -1;                             // index in clips
    float m_time = 0;
};
