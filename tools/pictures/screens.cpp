// Pictures of all that lies over a race, in each kind of race, and of dialogs:
//     pictures_screens <folder> [1280x720] [EN] [stage ..]
#include "Staging.h"
#include "app/Loop.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "campaign/Campaign.h"
#include "core/Layers.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarHealth.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "driving/DrivingEvents.h"
#include "driving/input/InputControlManager.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"
#include "flow/UIModalWindowContext.h"
#include "race/RaceEvents.h"
#include "raceui/CarMarkers.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"
#include "raceui/UIRacePopupsNew.h"
#include "render/MainRender.h"

namespace
{
std::string folder = ".";

// Runs the game on for `after` seconds, then writes what the screen shows. The wait counts from
// the last call to Run, not from the start of the race, so one changed wait shifts all later
// pictures.
void Save(const std::string& name, float after)        // seconds
{
    constexpr float drawn = 0.1f;                      // the scene takes most of the time, and nobody sees it before
    // A wait of 28 s runs 27.9 s with drawing paused and only the last 0.1 s drawn, so the screen
    // is fresh when it is read. Waits up to 0.5 s are drawn whole.
    if (after > 0.5f)
    {
        MainRender::Pause(true);
        Run(after - drawn);
        MainRender::Continue();
        after = drawn;
    }
    Run(after);
    if (!WriteFileWhole(fmt::format("{}/{}_{}.png", folder, RaceContextData::lastStageId(), name), EncodePng(ReadScreen())))
        LogError(fmt::format("Cannot write to {}", folder));
}

// The waits add up: the four pictures come 0.02, 2.92, 4.52 and 9.52 s after LoadRace returns.
void Race(const StageMetaVask& stage)
{
    PlayerCar::isDrivenByAI = false;                   // the start as a player sees it
    RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage), CampaignsIds::STORY);
    LoadRace();
    Save("1_loading", 0.02f);
    Save("2_count", 2.9f);
    Save("3_go", 1.6f);
    // The flag is static and outlives the race, which is why the next race sets it back to false
    // first. The car exists already, so its control is set anew here.
    PlayerCar::isDrivenByAI = true;
    CarUtils::SetControlAsPlayer(*RaceGameCtx::SafeGetPlayerCar()->baseCar);
    Save("4_race", 5);
}

void Finish()
{
    Save("5_later", 28);
    // Nothing here turns drawing on again. The last Save does it, because its wait of 1 s is over
    // 0.5 and so ends in Continue; with a shorter wait the picture would be read while drawing is
    // paused.
    MainRender::Pause(true);
    // At most 200 s of game time; after that the picture is taken even if the race still goes on.
    for (int step = 0; step < 2000 && States::IsCurrent<RacePlayState>(); ++step)
        Run(0.1f);
    Save("9_end", 1);
}

// What few races have: the other badges over cars, police nearby, the switch for easy drive, a gamepad.
void RareThings()
{
    const std::vector<Ref<RivalCar>>& rivals = RaceGameCtx::instance->carsManager->rivals;
    const char* const layouts[] = {"CarHealthBar", "CarRivalHealthBar", "DuelCarMarker", "CarGhostWithNicknameMarker"};
    // One layout for each rival; with fewer rivals than layouts the last layouts are left out.
    for (size_t i = 0; i < std::min(rivals.size(), std::size(layouts)); ++i)
    {
        BaseCar& car = *rivals[i]->baseCar;
        // The badge the car came with goes first, or two would hang over it.
        car.object().GetInChildren<CarMarkerBase>()->DestroySelf();
        CarHealth& health = GetOrAdd<CarHealth>(car.object());
        health.Set(car, 100, 0);
        Instantiate(*LoadResource<SceneObject>(std::string("Layouts/raceui/") + layouts[i])).Get<CarMarkerBase>()->Attach(car);
        // The bars differ: 70, 50, 30 and 10 of 100.
        health.SetHealth(70 - 20 * int(i));
    }
    if (!rivals.empty())
    {
        CopCar& cop = rivals.back()->object().Add<CopCar>();
        // Switched off, since the component is needed only as the sender in the event.
        cop.SetEnabled(false);
        GlobalEventSystem<CopActivatedEvent>::Raise({true, &cop});
    }
    UIRaceWindowContext& window = *UIRaceWindowContext::instance;
    for (const char* widget : {"easyDriveToggle", "cleanrideBooster"})
        window.object().FindInChildren(widget)->SetActive(true);
    GlobalEventSystem<CleanrideTouchesChangeEvent>::Raise({3});
    Run(1);
    window.Get<UIRacePopupsNew>()->ShowViolatorDroppedOutMessage(CarDroppedOutType::Neutralized, StageType::Police);
    // Off before the event, so that its own checks do not run while the suggestion is on the
    // screen.
    RaceGameCtx::SafeGetPlayerCar()->Get<CarResetToTrack>()->SetEnabled(false);
    GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({true});
    Save("5_rare", 0.4f);

    // From here to Back the game is paused; the gamepad and the dialog are shown on top of that
    // pause.
    window.Pause();
    Save("6_pause", 0.3f);
    FeedInput({.kind = InputEvent::Kind::DeviceAdded, .device = 7, .control = "Pad", .model = "Xbox"});
    Run(0.1f);
    InputControlManager::SelectControlProfile(SteeringType::Gamepad);
    Save("6_pause_gamepad", 0.1f);
    FeedInput({.kind = InputEvent::Kind::DeviceRemoved, .device = 7});
    UIModalWindowContext::Show("#ui_sync_success_upload_title", "#ui_sync_success_download_message", "#ui_yes", "#ui_no")
        ->ShowDescription(LocDB::Get("#ui_upgrades_process_skip_with_ad_desc"));
    Save("7_dialog", 0.1f);
    UIModalWindowContext::CloseCurrentModalWindow();
    window.Back();
    Save("7_resume", 0.3f);
    Run(2);
    // The messages are called up directly, so the race need not be over for them.
    window.Get<UIRacePopupsNew>()->ShowFinishMessage(StageType::Race);
    Save("8_finish", 1);
    window.Get<UIRacePopupsNew>()->ShowFailedMessage();
    Save("8_failed", 1);
}
}

int main(int argc, char** argv)
{
    int width = 1280, height = 720;
    if (argc > 1)
        folder = argv[1];
    // What does not match keeps its default: "640" alone gives 640x720.
    if (argc > 2)
        std::sscanf(argv[2], "%dx%d", &width, &height);
    std::vector<int> stages;
    // Arguments go by place, so stages can be named only after folder, size and language.
    for (int i = 4; i < argc; ++i)
        stages.push_back(std::atoi(argv[i]));
    if (stages.empty())
        stages = {500003, 500002, 500004, 500005, 500006, 500007, 500008};
    if (!OpenWindow({.width = width, .height = height, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    StartSound(SoundBackend::None);
    Time::UseClocks(&clocks);
    SetGameLoop();
    SetCollisionLayers();
    StartGame({});
    LocDB::Instance().SetLang(argc > 3 ? argv[3] : "EN");
    for (const int id : stages)
        if (const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(id))
        {
            Run(0.3f);
            Race(*stage);
            // Only a plain race still in play gets the rare things; all others, and a race that
            // ended early, run to their end instead.
            if (stage->stageType == StageType::Race && States::IsCurrent<RacePlayState>())
                RareThings();
            else
                Finish();
            LeaveRace();
        }
    EndGame({});
    UnloadAllScenes();
    StopSound();
    StopGraphics();
    CloseWindow();
}
