/*
 * Shows the opening film over a race built from the first lesson's stage, in which the cars drive
 * themselves like rivals. IntroTutorFSM enters MovieState through PlayMovie, and the end of the
 * camera flight leads to AfterMovie, which asks whether to teach. Teaching goes back to the
 * running tutorial, which starts Race1TutorFSM; skipping opens the world map.
 */
#include "guidance/tutorials/MovieState.h"
#include "campaign/screens/WorldMapRootState.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "engine/Resources.h"
#include "engine/cameratracks/CameraTrack.h"
#include "flow/LoadSceneState.h"
#include "guidance/screens/UIMovieContext.h"
#include "guidance/tutorials/RaceTutors.h"
#include "race/CutsceneManager.h"
#include "raceui/RaceFlow.h"
#include "render/TrackRender.h"

static constexpr const char* introMovies[] = {"Cutscenes/Intro"};      // camera tracks, round the player's car

void IntroTutorFSM::Start()
{
    BasicTutorsFSM::Start();
    States::State<MovieState>()->PlayMovie(0);
}

void IntroTutorFSM::ProcessIntroMovieCompleted()
{
    StartFSM<Race1TutorFSM>();
}

void MovieState::PlayMovie(int id)
{
    // An id outside the list falls back to the first film. It is set before the change of state,
    // because Film reads it on entering.
    m_movieId = id >= 0 && id < int(std::size(introMovies)) ? id : 0;
    States::Change<MovieState>();
}

void MovieState::OnEnter()
{
    NewRootCanvas();
    BaseGameState::OnEnter();
    m_isOver = false;
    contextOwner->Push<UIMovieContext>();
    // Without a race there is no flight whose end could call SkipMovie, so the question is asked
    // at once.
    if (!Film())
        AfterMovie();
}

void MovieState::OnExit()
{
    BaseGameState::OnExit();
    DestroyRaceForFilm();
}

// The road and the cars of the first lesson, so that one loads quickly afterwards.
bool MovieState::Film()
{
    // A stage id is the chain times 100 plus its place: chain 3 gives 301.
    const auto* firstLesson = BaseModel::GetById<StageMetaVask>(BasicTutorsFSM::tutorialParams().raceChainId * 100 + 1);
    if (!firstLesson)
        return false;
    // A copy, so that the change to its finish does not reach the lesson's own row.
    m_stage = *firstLesson;
    m_stage.finishDistance = 0;                        // they drive on for as long as the player makes up his mind
    if (!BuildRaceForFilm(m_stage))
        return false;
    for (int i = 0; i < RaceGameCtx::racerCarsCount(); ++i)
    {
        RacerCar& racer = *RaceGameCtx::GetRacerCar(i);
        racer.StartRace();
        CarUtils::SetControlAsRival(*racer.baseCar);
    }
    const auto flight = LoadResource<CameraTrack>(introMovies[m_movieId]);
    RaceGameCtx::instance->cutsceneManager->Play(flight, RaceGameCtx::SafeGetPlayerCar()->object(), [this] { SkipMovie(); });
    TrackRender::instance()->Prepare(LoadingScreen::KeepMoving);
    return true;
}

void MovieState::SkipMovie()
{
    // A skip and the end of the flight may both come here; the first one asks, the second does
    // nothing.
    if (!m_isOver)
        AfterMovie();
}

Task MovieState::AfterMovie()
{
    // Set before the wait, or a second call during that frame would open the question twice.
    m_isOver = true;
    contextOwner->Get<UIMovieContext>()->HideTexts();
    co_await NextFrame();
    SkipTutorials::ShowSkipDialog(*contextOwner, TutorialsSkipType::IntroStage, [] { WorldMapRootState::OpenWorldMap(); }, []
    {
        if (BasicTutorsFSM* running = TutorialHelper::GetFSM())
            running->ProcessIntroMovieCompleted();
    });
}
