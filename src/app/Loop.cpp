/*
 * Fixes the order of work in a frame and in a physics step, and decides whether a frame is drawn
 * and shown. Three steps of the frame pass their results on through static flags: DrawWorld notes
 * whether the scene is new, DrawInterface uses that to decide what to draw, and ShowDrawnFrame
 * shows the picture if there is one. They must therefore keep this order.
 */
#include "app/Loop.h"
#include "driving/Driving.h"
#include "driving/input/PlayerCarControl.h"
#include "engine/LogLimit.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Tween.h"
#include "engine/device/Desktop.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/StillCanvases.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "engine/web/Web.h"
#include "race/RaceManager.h"
#include "render/MainRender.h"
#include "vehicle/Simulator.h"

static bool framesAreDrawn = true;
static bool screenRests = false;
static bool sceneIsNew = false, pictureIsNew = false;  // the screen does not show it yet

void SetFramesDrawn(bool drawn)
{
    framesAreDrawn = drawn;
}

void LetScreenRest(bool rest)
{
    screenRests = rest;
}

// A race without a window spends nothing on its looks.
static bool IsDrawing()
{
    // A hidden window stops the drawing only while the screen may rest. RunFrames forbids the rest
    // under the step clock, so such a run is drawn behind other windows too.
    return framesAreDrawn && GetGraphicsBackend() != GraphicsBackend::None && !(screenRests && WindowIsHidden());
}

static void DrawWorld()
{
    sceneIsNew = IsDrawing() && MainRender::DrawScene();
}

static void DrawInterface()
{
    pictureIsNew = IsDrawing();
    if (!pictureIsNew)
    {
        for (Canvas* canvas : Canvas::All())
            canvas->Fit();                             // the pointer still finds its widgets
    }
    else if (screenRests && !sceneIsNew && !WindowAsksForPicture())
        pictureIsNew = RenderCanvasesIfNew(MainRender::sceneCamera() ? MainRender::ShowScene : nullptr);
    else
    {
        // Reached when the screen may not rest, the scene has changed or the window asks for a
        // picture. The scene comes first, since the interface lies over it.
        MainRender::ShowScene();
        RenderCanvases();
    }
}

static void ShowDrawnFrame()
{
    // With no new picture there is no ShowPicture, so AwaitScreen takes its place in a resting
    // loop. When rest is not allowed, the loop goes on at once.
    if (pictureIsNew)
        ShowPicture();
    else if (screenRests)
        AwaitScreen();
}

void SetGameLoop()
{
    // The first list is one physics step, the second one frame. Controls and AI come before the
    // car physics, and that before StepPhysics, so a decision acts in the same step.
    // RunMeasuredFrame looks for the entry "fixed steps" by its name: rename it here alone and the
    // report loses its step times.
    SetLoop(
        {
            // Every 0.02 s
            {"bodies where they are", EndInterpolation},
            FixedUpdatesOf<BaseCarUpdater>("where cars are, autopilots"),
            FixedUpdatesOf<RaceManager>("race clock, mode, traffic"),
            OtherFixedUpdates(),
            FixedUpdatesOf<PlayerCarControl>("the player drives"),
            FixedUpdatesOf<RezoAIManager>("AI drivers"),
            FixedUpdatesOf<Simulator>("car physics"),
            {"rigid bodies", StepPhysics},
            {"contacts", RaiseContacts},
            {"step tasks", RunFixedStepTasks},
        },
        {
            {"errors of other threads", TellErrorsOfOtherThreads},
            {"scene loads", ApplySceneLoads},
            {"window events", ReadWindowEvents},
            {"input", BeginInputFrame},
            {"touches", RunTouches},
            {"fixed steps", RunFixedSteps},
            {"bodies between steps", InterpolateBodies},
            UpdatesOf<Simulator>("wheels and dials"),
            UpdatesOf<BaseCarUpdater>("cars"),
            {"web answers", RunWebAnswers},
            OtherUpdates(),
            {"tasks", RunTasks},
            {"tweens", RunTweens},
            OtherLateUpdates(),
            {"layouts", UpdateLayouts},
            {"cameras", DrawWorld},
            {"interface", DrawInterface},
            {"sound", UpdateSound},
            {"end-of-frame tasks", RunEndOfFrameTasks},
            {"picture", ShowDrawnFrame},
            {"destruction", FreeDestroyed},
        });
}
