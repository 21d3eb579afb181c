#pragma once
// On the way to a state that lives in another scene, and the picture that hides the work.
#include "flow/States.h"

// A look derives from it. It creeps on while nothing is reported, so that it never seems stuck.
class LoadingProgressBar : public Component
{
public:
    float minProgressStep = 0.01f;

    float progress() const { return m_curValue; }      // 0 to 1
    void UpdateProgressStep(float reported);

    virtual void Show();
    virtual void OnChangeProgress() {}
    virtual void Done() {}

private:
    float m_curValue = 0;
};

// With a scene of its own it passes through that one first.
class LoadSceneState : public BaseState
{
public:
    Ref<LoadingProgressBar> progressBar;               // empty: none is shown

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
