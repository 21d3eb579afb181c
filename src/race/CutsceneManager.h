#pragma once
// Films the beginning and the end of a race. One of several films is shown: content/Settings/Cutscenes.json lists them.
// The race starts when the first film ends, and 3, 2, 1 is counted over its end.
#include "engine/Object.h"
#include <functional>
#include <optional>

class Camera;
class CameraTrackPlayer;
struct CameraTrack;

enum class CutsceneType : int { RaceIntro, RaceFinish };

class CutsceneManager : public Component
{
public:
    static constexpr float secondsPerCount = 0.8f;     // three of them have to fit into each film of the beginning
    static constexpr float leagueIntro = 3;            // seconds of a run's time that are over when the race starts

    // The film moves with the target. What it calls at its end comes in a later frame, also when there is no film.
    void Play(CutsceneType type, SceneObject& target, std::function<void()> onComplete);
    void Play(std::shared_ptr<const CameraTrack> film, SceneObject& target, std::function<void()> onComplete);
    void Stop();                                       // back to the race cameras; nobody is called
    float remainingTime() const;                       // seconds; 0 without a film

    void Awake() override;
    void LateUpdate() override;

private:
    Task WaitForEnd(std::function<void()> onComplete);
    void Show(bool film);
    void ClearView();

    Ref<CameraTrackPlayer> m_player;
    Ref<Camera> m_camera;                              // of its own, so that those of the race stay as they are
    Fresh<Task> m_waiting;
    std::optional<CutsceneType> m_type;                // none: a film of its own
};
