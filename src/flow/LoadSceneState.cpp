/*
 * Takes the game into a state whose scene must be loaded first, behind a picture with a progress
 * bar. The wish is kept in m_target while the load state is pushed; its task loads until the scene
 * it has is the one still wanted, then changes to that state, or goes back if the scene is
 * missing. Entering and leaving the load state show and hide the picture, which counts down its
 * own last frames.
 */
#include "flow/LoadSceneState.h"
#include "data/texts/LocDB.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "flow/BaseGameState.h"
#include "flow/UIModalWindowContext.h"
#include "flow/kit/CanvasScaleSmartSwitcher.h"

DESCRIBE(LoadingBar, STORED_AS("LoadingBar"));
TEMPLATE_COMPONENT(LoadingBar);

static Task TellSceneIsMissing(TaskOwner&)
{
    co_await Until([] { return !States::IsCurrent<LoadSceneState>(); });
    co_await NextFrame();                              // a state may lead on to one below it, which clears the screens
    UIModalWindowContext::Show("#scene_not_loaded_title", "#scene_not_loaded_message", "#ui_ok");
}

void LoadingProgressBar::Show()
{
    m_curValue = 0;
    OnChangeProgress();
}

void LoadingProgressBar::UpdateProgressStep(float reported)
{
    // A report less than one step ahead, or behind, still moves the bar by a step while that stays
    // below 1. At 0.5 with a step of 0.01, a report of 0.505 gives 0.51, while 0.7 is taken as it
    // is.
    const bool creeps = m_curValue + minProgressStep < 1 && reported - m_curValue < minProgressStep;
    m_curValue = creeps ? m_curValue + minProgressStep : reported;
    OnChangeProgress();
}

void LoadingBar::OnChangeProgress()
{
    if (Image* fill = Get<Image>())
        fill->SetFillAmount(progress());
}

void LoadSceneState::LoadSceneAndSetState(BaseState& state)
{
    const bool isLoading = m_target && isCurrent();    // else the push below was refused the last time
    // A load under way finds the new target in its own loop, so it needs no second push.
    m_target = state;
    if (isLoading)
        return;
    States::Push<LoadSceneState>();
    Load();
}

Task LoadSceneState::Load()
{
    Ref<BaseState> loaded;
    while (m_target && loaded != m_target)             // it changes when another state is wished for meanwhile
    {
        // Noted before the waits, so that comparing it with m_target afterwards shows whether the
        // wish has changed.
        loaded = m_target;
        if (!stateScene.empty())
        {
            const auto between = States::InitiateSceneLoading(stateScene);
            co_await Loaded(between);
        }
        const auto load = States::InitiateSceneLoading(loaded->stateScene);
        LoadingScreen::SetProgress(0.7f);
        co_await Loaded(load);                         // a scene comes as a whole, with the next frame
        // A failure matters only for the target still wanted; after a newer wish the loop simply
        // goes round again.
        if (load->failed && loaded == m_target)
        {
            LogError(fmt::format("There is no scene {} for {}", loaded->stateScene, loaded->ToString()));
            GoBack();
            co_return;
        }
    }
    // Cleared before the change, so that a wish made from here on counts as a new load and does
    // not rely on this finished loop.
    m_target = nullptr;
    if (loaded)
        States::Change(*loaded);
}

// The screens of the state that asked have been cleared for the new scene, so it begins anew, from the top of its branch.
void LoadSceneState::GoBack()
{
    // Climbs to the state just below the root: from root > A > B it ends at A. If the parent is
    // the root itself, it stays there and the next check catches it.
    BaseState* home = parent();
    while (home->parent() && home->parent()->parent())
        home = home->parent();
    if (!home->parent())
    {
        ShowMessageBox(LocDB::Get("#scene_not_loaded_message"));   // the very first scene: there is nowhere to go
        return RequestQuit();
    }
    if (!dynamic_cast<BaseGameState*>(home))
        return States::Pop();
    States::Change<RootState>();
    States::Change(*home);
    TellSceneIsMissing(*States::instance);
}

void LoadSceneState::OnEnter()
{
    LoadingScreen::Show();
}

void LoadSceneState::OnExit()
{
    m_target = nullptr;                                // a change to a state that needs no scene ends the load too
    LoadingScreen::Hide();
}

void LoadingScreen::Awake()
{
    s_instance = this;
    KeepAcrossLoads(object());
}

void LoadingScreen::OnEnable()
{
    afterDraw = KeepMoving;
}

void LoadingScreen::OnDisable()
{
    afterDraw = nullptr;
}

void LoadingScreen::Create(std::string_view layout)
{
    Canvas& canvas = NewObject("loading screen").Add<Canvas>();
    canvas.order = 1000;
    canvas.object().Add<CanvasScaleSmartSwitcher>();
    LoadingScreen& screen = canvas.object().Add<LoadingScreen>();
    if (const auto look = FindLayout(layout))
        screen.m_bar = Instantiate(*look, &canvas.object()).GetInChildren<LoadingProgressBar>(true);
}

void LoadingScreen::ShowStartup()
{
    if (s_instance)
        return;
    Create("StartupScreen");
    s_instance->m_isStartup = true;
}

void LoadingScreen::Show()
{
    GlyphAtlas::Get().MakeRoom();
    if (!s_instance)
        Create("LoadingScreen");
    LoadingScreen& screen = *s_instance;
    // A bar that is visible and not yet full goes on from where it is instead of jumping back to
    // 0.
    if (screen.m_bar && (!isShown() || screen.m_bar->progress() >= 1))
        screen.m_bar->Show();
    // Calls off a Hide that is still counting down.
    screen.m_framesToHide = -1;
    screen.object().SetActive(true);
}

void LoadingScreen::SetProgress(float share)
{
    if (isShown() && s_instance->m_bar && share > s_instance->m_bar->progress())
        s_instance->m_bar->UpdateProgressStep(share);
}

void LoadingScreen::Hide()
{
    if (s_instance)
        s_instance->m_framesToHide = s_instance->defferedHideSkipFrames;
}

// Slower and slower: it neither stops nor promises too much.
void LoadingScreen::Creep()
{
    constexpr float shareOfRest = 0.015f;
    if (!m_bar)
        return;
    // Reporting its own progress makes the bar take exactly one step: 0.0075 at 0.5, but only
    // 0.0015 at 0.9. At 1 the step is 0 and the bar stays full.
    m_bar->minProgressStep = shareOfRest * (1 - m_bar->progress());
    m_bar->UpdateProgressStep(m_bar->progress());
}

void LoadingScreen::KeepMoving()
{
    constexpr double pause = 0.08;                     // seconds
    if (!isShown() || GetGraphicsBackend() == GraphicsBackend::None || Time::RealTime() - s_instance->m_shownAt < pause)
        return;
    s_instance->Creep();
    RenderCanvases();
    ShowPicture();
    // Read after drawing, so that a slow picture does not use up the pause before the next.
    s_instance->m_shownAt = Time::RealTime();
}

void LoadingScreen::LateUpdate()
{
    if (m_framesToHide != 1)
        Creep();
    else if (m_bar)                                    // the last frame
    {
        m_bar->UpdateProgressStep(1);
        m_bar->Done();
    }
    // With 3 frames to skip, the third pass finds 1 and fills the bar, and the fourth finds 0 and
    // takes the screen away, so the full bar has a frame to be seen.
    if (m_framesToHide < 0 || m_framesToHide-- > 0)
        return;
    if (m_isStartup)
        DestroyNow(object());
    else
        object().SetActive(false);
}
