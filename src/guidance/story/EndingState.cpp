/*
 * Stages the ending as races that are built for the camera. OnEnter keeps the last race's data,
 * makes a canvas that outlives scene loads and builds the parked farewell. PlayFilm starts the
 * coroutine that loads one road after another behind a darkened screen, and Leave marks the ending
 * as viewed and opens the map. Build rewrites m_stage for each shot, and Film reads it afterwards.
 * OnExit takes the film apart and puts the kept race data back last.
 */
#include "guidance/story/EndingState.h"
#include "audio/Audio.h"
#include "audio/MusicPlayer.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "driving/Driving.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "garage/Garage.h"
#include "guidance/screens/UIEndingContext.h"
#include "persistence/GuidanceSaveData.h"
#include "persistence/Persistence.h"
#include "race/CutsceneManager.h"
#include "race/RaceSummary.h"
#include "race/StartPositions.h"
#include "raceui/RaceFlow.h"

struct EndingShots
{
    EndingShot farewell;
    std::vector<EndingShot> roads;
};
DESCRIBE(EndingShot, FIELD(stage), FIELD(scene), FIELD(line), FIELD(film));
DESCRIBE(EndingShots, FIELD(farewell), FIELD(roads));

static std::shared_ptr<const EndingShots> Shots()
{
    return LoadResource<EndingShots>("Cutscenes/Ending");
}

// Leave() records the farewell's stage id as a viewed monologue, so a win of that stage counts as
// missed until the ending has been left that way.
bool EndingState::IsMissed(int wonStageId)
{
    return wonStageId == Shots()->farewell.stage && !Record<ViewedMonologuesSaveData>().IsMonologueViewed(wonStageId);
}

// From the one that he began with to the best.
static std::vector<int> CarsOfCareer()
{
    CarServiceManager::Cars cars = CarServiceManager::GetAllOwnedCarsMeta();
    std::ranges::stable_sort(cars, {}, &PlayerCarMetaVask::baseRating);
    std::vector<int> ids;
    for (const PlayerCarMetaVask* car : cars)
        ids.push_back(car->id());
    return ids;
}

void EndingState::OnEnter()
{
    constexpr float quiet = 0.3f;
    // Copied by value before the first film race is built; OnExit() calls it once the last one is
    // destroyed.
    m_restoreRace = [campaign = RaceContextData::lastCampaignId, type = RaceContextData::lastRaceType, stage = RaceContextData::lastStage,
                     race = RaceContextData::raceMetaWrapper, summary = RaceSummary::current]
    {
        RaceContextData::lastCampaignId = campaign;
        RaceContextData::lastRaceType = type;
        RaceContextData::lastStage = stage;
        RaceContextData::raceMetaWrapper = race;
        RaceSummary::current = summary;
    };
    NewRootCanvas();
    BaseGameState::OnEnter();
    KeepAcrossLoads(contextOwner->canvas->object());
    // A scene load thus tears down the race of the road before, and Build() makes the next one
    // after it.
    m_sceneGoes = States::SceneLoadingEvent.Subscribe(DestroyRaceForFilm);
    contextOwner->Push<UIEndingContext>();
    Service<MusicPlayer>().Stop();
    SoundManagerFmod::SetWorldVolume(quiet);
    Build(Shots()->farewell, CarSelection::GetRaceSelectedCarId(), true);
}

void EndingState::OnExit()
{
    // Stopped first, or the coroutine could go on building races while the state is taken apart.
    m_film.Stop();
    m_sceneGoes.End();
    const Ref<RootCanvas> canvas = contextOwner->canvas;
    BaseGameState::OnExit();
    DestroyRaceForFilm();
    DestroyNow(canvas->object());                      // or the map would put its screens on it
    SoundManagerFmod::SetWorldVolume(1);
    m_restoreRace();
}

// Side by side with the road's keeper. Without a finish they drive on for as long as the player looks.
bool EndingState::Build(const EndingShot& shot, int carId, bool isParked)
{
    constexpr float behindStart = 400, behindFinish = 30, lead = 2.5f; // metres
    // A copy, so the changes below leave the shared row alone.
    m_stage = *BaseModel::GetById<StageMetaVask>(shot.stage);
    m_stage.stageType = StageType::Race;
    m_stage.carClassAcceptance = CarClassAcceptance::HardcodedCar;
    m_stage.hardcodedCarId = carId;
    m_stage.rivalsData.resize(1);
    m_stage.policeSpawnPoints.clear();
    m_stage.spawnTraffic = false;
    if (!isParked)
        m_stage.finishDistance = 0;
    if (!BuildRaceForFilm(m_stage))
        return false;
    const RaceGameCtx& race = *RaceGameCtx::instance;
    const StartPositionGenerator places(*race.track);
    for (int i = 0; i < RaceGameCtx::racerCarsCount(); ++i)
    {
        RacerCar& racer = *RaceGameCtx::GetRacerCar(i);
        // Parked, with a finish at 1000 m, the first two racers get 1030 and 1032.5 m; on the open
        // road they get 400 and 402.5 m.
        const float distance = isParked ? race.finishDistance + behindFinish : behindStart;
        places.CreateStartPosition(distance + lead * float(i), i == 0 ? 0.25f : 0.75f, !isParked).Apply(*racer.baseCar);
        if (!isParked)
            continue;
        racer.StartRace();                             // or it would roll
        CarUtils::SetControlType(*racer.baseCar, RaceCarControlType::ForFinish);
    }
    race.cutsceneManager->Play(std::make_shared<CameraTrack>(shot.film), RaceGameCtx::SafeGetPlayerCar()->object(), [] {});
    return true;
}

void EndingState::PlayFilm()
{
    m_film = Film();
}

Task EndingState::Film()
{
    UIEndingContext& words = *contextOwner->Get<UIEndingContext>();
    // Held for the whole coroutine, because shot refers into it across the waits.
    const auto shots = Shots();
    const std::vector<int> cars = CarsOfCareer();
    words.AllowSkip();
    for (size_t i = 0; i < shots->roads.size(); ++i)
    {
        const EndingShot& shot = shots->roads[i];
        co_await words.Darken();
        if (i == 0)
            Service<MusicPlayer>().SetPlaylist("Credits", true);
        const auto load = States::InitiateSceneLoading(shot.scene);
        co_await Loaded(load);
        // Spreads the career over the roads by whole-number division: over seven roads, three cars
        // give the indices 0, 0, 0, 1, 1, 2, 2, and ten give 0, 1, 2, 4, 5, 7, 8.
        Build(shot, cars[i * cars.size() / shots->roads.size()], false);
        // Comes after Build(), which has just put this shot's stage into m_stage.
        words.ShowRoad(m_stage.raceChainId, shot.line);
        co_await words.Lighten();
        co_await Seconds(shot.film.Duration());
    }
    words.ShowCareer();                                // the last road goes on for as long as he looks
}

void EndingState::Leave()
{
    m_film.Stop();
    Record<ViewedMonologuesSaveData>().SetMonologueViewed(Shots()->farewell.stage);
    WorldMapRootState::OpenWorldMap();
}
