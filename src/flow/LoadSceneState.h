#pragma once
// On the way to a state that lives in another scene, and the picture that hides the work.
#include "flow/States.h"

class LoadSceneState : public BaseState
{
public:
    void LoadSceneAndSetState(BaseState& state);       // a newer wish replaces the one that is being loaded

    void OnEnter() override;
    void OnExit() override;

private:
    Task Load();

    Ref<BaseState> m_target;
};

// Over everything else, from Show until a few frames after Hide, when the first picture behind it is complete.
class LoadingScreen : public Component
{
public:
    int defferedHideSkipFrames = 3;

    static void Show();
    static void Hide();
    static bool isShown() { return s_instance && s_instance->object().activeSelf(); }

    void Awake() override;
    void LateUpdate() override;

private:
    static inline Ref<LoadingScreen> s_instance;
    int m_framesToHide = -1;                           // below 0: stays
};
