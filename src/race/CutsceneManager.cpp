/*
 * A camera of its own is switched on in place of the race's while a track player moves it, and a
 * task waits for the end and then calls back. Each new film begins by stopping the last, whose
 * callback is dropped. At the finish, rivals in the line of sight are hidden frame by frame while
 * the film plays.
 */
#include "race/CutsceneManager.h"
#include "driving/RacerCar.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/cameratracks/CameraTrack.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "race/CarsManager.h"
#include "race/Race.h"
#include "render/CameraSwitch.h"
#include "render/RaceCamera.h"

struct CutsceneLists                                   // paths of films
{
    std::vector<std::string> introCameras, finishCameras;
};
DESCRIBE(CutsceneLists, FIELD(introCameras), FIELD(finishCameras));

static std::shared_ptr<const CameraTrack> AnyFilmOf(CutsceneType type)
{
    static RandomSequence& choice = *new RandomSequence;    // the race goes on the same, whichever film
    const auto lists = LoadResource<CutsceneLists>("Settings/Cutscenes");
    if (!lists)
        return nullptr;
    const std::vector<std::string>& films = type == CutsceneType::RaceIntro ? lists->introCameras : lists->finishCameras;
    // An empty list gives no film, which Play takes as well: the callback still comes.
    return films.empty() ? nullptr : LoadResource<CameraTrack>(films[size_t(choice.Next(int(films.size())))]);
}

void CutsceneManager::Awake()
{
    SceneObject& eye = NewObject("film camera", &object());
    m_camera = eye.Add<Camera>();
    EquipRaceCamera(*m_camera);
    m_camera->SetEnabled(false);
    m_player = eye.Add<CameraTrackPlayer>();
    m_player->camera = m_camera;
}

void CutsceneManager::Play(CutsceneType type, SceneObject& target, std::function<void()> onComplete)
{
    Play(AnyFilmOf(type), target, std::move(onComplete));
    // Set after the call, because the other Play clears it.
    m_type = type;
}

void CutsceneManager::Play(std::shared_ptr<const CameraTrack> film, SceneObject& target, std::function<void()> onComplete)
{
    Stop();
    m_type.reset();
    Time::SetTimeScale(1);
    m_player->track = std::move(film);
    m_player->target = target;
    const bool plays = m_player->Play();
    // Having no film is no error; one that does not start is.
    if (!plays && m_player->track)
        LogError("[CutsceneManager] Cannot play on: " + target.name);
    Show(plays);
    m_waiting = WaitForEnd(std::move(onComplete));
}

void CutsceneManager::Stop()
{
    m_waiting.Stop();
    m_player->Stop();
    Show(false);
}

float CutsceneManager::remainingTime() const
{
    return m_player->IsPlaying() ? std::max(m_player->Duration() - m_player->time(), 0.0f) : 0;
}

void CutsceneManager::Show(bool film)
{
    m_camera->SetEnabled(film);
    if (CameraSwitch::instance && CameraSwitch::instance->camera())
        CameraSwitch::instance->camera()->SetEnabled(!film);
}

void CutsceneManager::LateUpdate()
{
    if (m_type == CutsceneType::RaceFinish && m_player->IsPlaying() && m_player->target && RaceGameCtx::instance)
        ClearView();
}

// Rivals who have stopped before the player's car would hide it. The race is over, so they need not come back.
void CutsceneManager::ClearView()
{
    constexpr float nearSight = 3;                     // metres between a car's middle and the line of sight
    const Vector3 eye = m_camera->transform().position(), way = m_player->target->transform().position() - eye;
    for (const Ref<RivalCar>& rival : RaceGameCtx::instance->carsManager->rivals)
    {
        const Vector3 place = rival->transform().position() - eye;
        // The point on the line from the eye to the player's car that is nearest to the rival, as
        // a share of its length. The clamp keeps cars behind the eye or beyond the target from
        // counting as in between. With the target 20 m away, a rival 10 m along and 2 m aside has
        // share 0.5 and is hidden; 4 m aside it stays.
        const float share = glm::clamp(glm::dot(place, way) / glm::dot(way, way), 0.0f, 1.0f);
        if (glm::length(place - way * share) > nearSight)
            continue;
        for (MeshRenderer* renderer : rival->object().GetAllInChildren<MeshRenderer>(true))
            renderer->SetEnabled(false);
    }
}

Task CutsceneManager::WaitForEnd(std::function<void()> onComplete)
{
    // Without this frame the callback could run inside Play when there is no film to wait for.
    co_await NextFrame();
    co_await Until([this] { return !m_player->IsPlaying() || m_player->IsDone(); });
    // Films that wrap in another way keep the picture after the callback, until Stop or the next
    // Play.
    if (m_player->track && m_player->track->wrap == TrackWrap::None)
        Show(false);
    onComplete();
}
