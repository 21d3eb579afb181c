#pragma once
// Camera moves and films: a race's intro, its finish, a flight past a car, the film at the first start.
#include "engine/Object.h"

class Camera;

struct CameraKey
{
    float time = 0;                              // seconds
    Vector3 position, lookAt;                    // metres, in the target's own axes
    float fieldOfView = 60;                      // degrees
};

// What happens at the end.
enum class TrackWrap
{
    None,        // stops, and lets go of the camera
    Hold,        // goes on playing the last key until Stop
    Loop,
};

// Loaded with LoadResource<CameraTrack>("Tracks/Intro"), from
// {"wrap":"Hold","keys":[{"time":0,"position":{"x":3,"y":1,"z":8},"lookAt":{"x":0,"y":1,"z":0},"fieldOfView":40}, ..]}
struct CameraTrack
{
    std::vector<CameraKey> keys;                 // in order of time; two at the same time are a cut
    TrackWrap wrap = TrackWrap::None;

    float Duration() const { return keys.empty() ? 0 : keys.back().time; }
    CameraKey At(float time) const;              // on a smooth curve through the keys between two cuts
};

// Moves a camera along a track, in game time.
class CameraTrackPlayer : public Component
{
public:
    std::shared_ptr<const CameraTrack> track;
    Ref<Camera> camera;                          // what it moves; the main camera if empty
    Ref<SceneObject> target;                     // what the keys are relative to; the world if empty
    Signal<> started, stopped;                   // stopped: at the end, or by Stop

    bool Play();                                 // from the beginning; false when there is nothing to play
    void Stop();
    bool IsPlaying() const { return m_playing; }
    bool IsDone() const;                         // played to its end; a loop never is
    float time() const { return m_time; }
    void SetTime(float time);                    // seconds; shows that moment, also while stopped
    float Duration() const { return track ? track->Duration() : 0; }

    void LateUpdate() override;
    void OnDisable() override;

private:
    void Show();

    Fresh<float> m_time;
    Fresh<bool> m_playing, m_done;
};
