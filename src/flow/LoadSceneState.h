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

// Fills the image beside it.
class LoadingBar : public LoadingProgressBar
{
    void OnChangeProgress() override;
};

// With a scene of its own it passes through that one first.
class LoadSceneState : public BaseState
{
public:
    void LoadSceneAndSetState(BaseState& state);       // a newer wish replaces the one that is being loaded

    void OnEnter() override;
    void OnExit() override;

private:
    Task Load();
    void GoBack();

    Ref<BaseState> m_target;
};

// Over everything else, from Show until a few frames after Hide, when the first pictures behind it are complete. Its bar moves on
// while they are drawn.
class LoadingScreen : public Component
{
public:
    int defferedHideSkipFrames = 3;

    static void ShowStartup();                         // the game's title, which needs no tables or texts; until the first Hide
    static void Show();
    static void SetProgress(float share);              // 0 to 1; the bar creeps on by itself between two of them
    static void KeepMoving();                          // within long work, as often as you like: shows the bar a little further on
    static void Hide();
    static bool isShown() { return s_instance && s_instance->object().activeSelf(); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    static void Create(std::string_view layout);
    void Creep();

    static inline Ref<LoadingScreen> s_instance;
    Ref<LoadingProgressBar> m_bar;                     // its layout may have none
    bool m_isStartup = false;
    double m_shownAt = 0;                              // real time, by KeepMoving
    int m_framesToHide = -1;                           // below 0: stays
};
