// Pictures of dialogs and of what lies over a race, on a plain ground. Those of the race itself: racing --picture.
//     pictures_screens <folder>
#include "data/LocDB.h"
#include "data/StageRecords.h"
#include "data/Tuning.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroups.h"
#include "flow/GameUI.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "race/Race.h"
#include "raceui/RaceUI.h"
#include "raceui/UIRacePopupsNew.h"

namespace
{
std::string folder = ".";
FakeClocks clocks;

void Save(const std::string& name, float after)        // seconds
{
    for (float time = 0; time < after; time += Time::FixedStep)
    {
        clocks.Advance(Time::FixedStep);
        RunFrame();
    }
    if (!WriteFileWhole(folder + "/" + name + ".png", EncodePng(ReadScreen())))
        LogError(fmt::format("Cannot write to {}", folder));
}

void TakePictures()
{
    SceneObject& canvas = NewObject("canvas");
    canvas.Add<Canvas>();
    SceneObject& ground = NewObject("ground", &canvas);
    RectOf(ground).SetAnchors({0, 0}, {1, 1});
    RectOf(ground).SetSizeDelta({0, 0});
    ground.Add<Image>().SetColor({0.55f, 0.45f, 0.36f, 1});
    ContextOwner screens(canvas.Add<RootCanvas>());
    ContextOwner::SetCurrent(&screens);
    for (const char* language : {"EN", "RU"})
    {
        LocDB::Instance().SetLang(language);
        screens.Push<UIInGameMenuWindowContext>();
        Save(fmt::format("pause_{}", language), 0.4f);
        screens.ClearAll();

        UIRacePopupsNew& popups = *screens.Push<UIRaceWindowContext>().Get<UIRacePopupsNew>();
        GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({nullptr, false, 3});
        GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({true});
        Save(fmt::format("rival_out_{}", language), 0.4f);
        GlobalEventSystem<SuggestRespawnToPlayerEvent>::Raise({false});
        popups.ShowFinishMessage();
        Save(fmt::format("finish_{}", language), 2.5f);
        popups.ShowFailedMessage();
        Save(fmt::format("failed_{}", language), 2.5f);
        screens.ClearAll();
    }
    for (const char* language : {"EN", "RU"})
    {
        LocDB::Instance().SetLang(language);
        UIModalWindowContext::Show("#ui_sync_success_upload_title", "#ui_sync_success_download_message", "#ui_yes", "#ui_no")
            ->ShowDescription(LocDB::Get("#ui_upgrades_process_skip_with_ad_desc"));
        Save(fmt::format("dialog_{}", language), 0.1f);
    }
    UIModalWindowContext::Show("#ui_sync_success_upload_title", "", "#ui_ok");
    Save("dialog_small", 0.1f);
    screens.UnsafeRemove<UIModalWindowContext>();
    GameUI::LockWithUI();
    Save("lock", 0.1f);
    GameUI::Unlock();
    RaceContextData::lastStage = &BaseModel::QueryAll<StageMetaVask>().front();
    LoadingScreen::Show();
    UIRaceLoadingScreen::ShowCommon();
    Save("loading", 0.1f);
    LoadingScreen::Hide();
    screens.Push<UIRaceResumeCounterContext>();
    Save("resume", 0.3f);
}
}

int main(int argc, char** argv)
{
    if (argc > 1)
        folder = argv[1];
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    Time::UseClocks(&clocks);
    StartGraphics(GraphicsBackend::OpenGL);
    SetLoop({}, {OtherUpdates(), {"tasks", RunTasks}, {"tweens", RunTweens}, OtherLateUpdates(), {"layouts", UpdateLayouts},
                 {"interface", RenderCanvases}, {"picture", ShowPicture}, {"destruction", FreeDestroyed}});
    if (LoadTables() && LoadTuning())
        TakePictures();
    UnloadAllScenes();
    StopGraphics();
    CloseWindow();
}
