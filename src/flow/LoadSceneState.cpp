#include "flow/LoadSceneState.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/layout/Binding.h"
#include "flow/kit/CanvasScaleSmartSwitcher.h"

void LoadingProgressBar::Show()
{
    m_curValue = 0;
    OnChangeProgress();
}

void LoadingProgressBar::UpdateProgressStep(float reported)
{
    const bool creeps = m_curValue + minProgressStep < 1 && reported - m_curValue < minProgressStep;
    m_curValue = creeps ? m_curValue + minProgressStep : reported;
    OnChangeProgress();
}

void LoadSceneState::LoadSceneAndSetState(BaseState& state)
{
    const bool isLoading = bool(m_target);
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
        loaded = m_target;
        if (!stateScene.empty())
        {
            const auto between = States::InitiateSceneLoading(stateScene);
            co_await Loaded(between);
        }
        const auto load = States::InitiateSceneLoading(loaded->stateScene);
        if (progressBar)
            progressBar->Show();
        co_await Loaded(load);                         // a scene comes as a whole, with the next frame
        if (progressBar)
        {
            progressBar->UpdateProgressStep(1);
            progressBar->Done();
        }
        if (load->failed)
        {
            LogError(fmt::format("There is no scene {} for {}", loaded->stateScene, loaded->ToString()));
            m_target = nullptr;
            States::Pop();
            co_return;
        }
    }
    m_target = nullptr;
    if (loaded)
        States::Change(*loaded);
}

void LoadSceneState::OnEnter()
{
    LoadingScreen::Show();
}

void LoadSceneState::OnExit()
{
    LoadingScreen::Hide();
}

void LoadingScreen::Awake()
{
    s_instance = this;
    KeepAcrossLoads(object());
}

void LoadingScreen::Show()
{
    if (!s_instance)
    {
        Canvas& canvas = NewObject("loading screen").Add<Canvas>();
        canvas.order = 1000;
        canvas.object().Add<CanvasScaleSmartSwitcher>();
        canvas.object().Add<LoadingScreen>();
        NewScreenObject(typeid(LoadingScreen), canvas.object());
    }
    s_instance->m_framesToHide = -1;
    s_instance->object().SetActive(true);
}

void LoadingScreen::Hide()
{
    if (s_instance)
        s_instance->m_framesToHide = s_instance->defferedHideSkipFrames;
}

void LoadingScreen::LateUpdate()
{
    if (m_framesToHide >= 0 && m_framesToHide-- == 0)
        object().SetActive(false);
}
