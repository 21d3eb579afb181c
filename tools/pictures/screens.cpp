// Pictures of the game's own screens, over a plain ground.
//     pictures_screens <folder>
#include "data/LocDB.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Tween.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroups.h"
#include "flow/GameUI.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"

namespace
{
std::string folder = ".";

void Save(const char* name)
{
    for (int frame = 0; frame < 3; ++frame)            // layouts settle
        RunFrame();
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
        UIModalWindowContext::Show("#ui_sync_success_upload_title", "#ui_sync_success_download_message", "#ui_yes", "#ui_no")
            ->ShowDescription(LocDB::Get("#ui_upgrades_process_skip_with_ad_desc"));
        Save(fmt::format("dialog_{}", language).c_str());
    }
    UIModalWindowContext::Show("#ui_sync_success_upload_title", "", "#ui_ok");
    Save("dialog_small");
    screens.UnsafeRemove<UIModalWindowContext>();
    GameUI::LockWithUI();
    Save("lock");
    GameUI::Unlock();
    LoadingScreen::Show();
    Save("loading");
}
}

int main(int argc, char** argv)
{
    if (argc > 1)
        folder = argv[1];
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    SetLoop({}, {{"scene loads", ApplySceneLoads}, OtherUpdates(), {"tweens", RunTweens}, OtherLateUpdates(), {"layouts", UpdateLayouts},
                 {"cameras", RenderCameras}, {"interface", RenderCanvases}, {"picture", ShowPicture}, {"destruction", FreeDestroyed}});
    TakePictures();
    UnloadAllScenes();
    StopGraphics();
    CloseWindow();
}
