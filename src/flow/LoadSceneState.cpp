#include "flow/LoadSceneState.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/ui/Binding.h"
#include "engine/ui/Graphic.h"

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
        const auto load = States::InitiateSceneLoading(loaded->stateScene);
        co_await Loaded(load);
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
