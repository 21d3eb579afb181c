#include "race/CutsceneManager.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/render/Camera.h"
#include "engine/tracks/CameraTrack.h"
#include "render/CameraSwitch.h"

static const std::vector<const char*>& FilmsOf(CutsceneType type)
{
    static const std::vector<const char*> intros{"Cutscenes/RaceIntro1", "Cutscenes/RaceIntro2", "Cutscenes/RaceIntro3"};
    static const std::vector<const char*> finishes{"Cutscenes/RaceFinish1", "Cutscenes/RaceFinish2"};
    return type == CutsceneType::RaceIntro ? intros : finishes;
}

void CutsceneManager::Awake()
{
    SceneObject& eye = NewObject("film camera", &object());
    m_camera = eye.Add<Camera>();
    m_camera->farPlane = 1200;
    m_camera->SetEnabled(false);
    m_player = eye.Add<CameraTrackPlayer>();
    m_player->camera = m_camera;
}

void CutsceneManager::Play(CutsceneType type, SceneObject& target, std::function<void()> onComplete)
{
    static RandomSequence& choice = *new RandomSequence(int(Time::UtcTicks()));    // the race goes on the same, whichever film
    Stop();
    Time::SetTimeScale(1);
    const std::vector<const char*>& films = FilmsOf(type);
    m_player->track = LoadResource<CameraTrack>(films[size_t(choice.Next(int(films.size())))]);
    m_player->target = target;
    Show(m_player->Play());
    m_waiting = WaitForEnd(std::move(onComplete));
}

void CutsceneManager::Stop()
{
    m_waiting.Stop();
    m_player->Stop();
    Show(false);
}

void CutsceneManager::Show(bool film)
{
    m_camera->SetEnabled(film);
    if (CameraSwitch::instance && CameraSwitch::instance->camera())
        CameraSwitch::instance->camera()->SetEnabled(!film);
}

Task CutsceneManager::WaitForEnd(std::function<void()> onComplete)
{
    co_await NextFrame();
    co_await Until([this] { return !m_player->IsPlaying() || m_player->IsDone(); });
    if (m_player->track && m_player->track->wrap == TrackWrap::None)
        Show(false);
    onComplete();
}
