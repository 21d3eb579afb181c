#pragma once
// Offers and news that draw the eye: a banner that slides in, and panels that take turns.
#include "engine/Tween.h"
#include "engine/ui/controls/Button.h"

// Slides in sideways to where its layout has put it. The button beside it runs its action.
class GameBannerBase : public Component
{
public:
    static constexpr float HIDE_FADE_TIME = 0.1f;      // seconds

    std::vector<LayoutHandler> onClickEvent;
    float hidePosX = 0;                                // units; its anchored x before it comes
    float showTime = 0.6f, hideTime = 0.6f;            // seconds
    Ease showEase = Ease::OutCubic, hideEase = Ease::OutCubic;
    float stayShowedTime = -1;                         // seconds until it slides out again; below 0: it stays
    bool fadeOutAfterClick = true;

    virtual void Show(bool showFlag, float delay);
    virtual void TryShow();                            // nothing while it is shown
    virtual void FadeOut();
    virtual Task DoActionWithDelay(float delay);
    virtual void DoAction();

    void Awake() override;
    void OnDisable() override;

private:
    void OnArrived();
    void OnLeft();
    void SetUsable(bool usable);                       // by clicks and keys
    void OnClick();

    Ref<CanvasGroup> m_canvas;
    Subscription m_clicked;
    Fresh<bool> m_isShown;
    float m_delayBeforeShow = 1;                       // seconds
    float m_showPosX = 0;
};

// Fades its panels in and out one after the other, also in a pause. One whose children are all hidden is left out.
class AnimatedPanelSwitcher : public Component
{
public:
    std::vector<Ref<SceneObject>> panels;
    LoopKind loopType = LoopKind::Restart;
    float delayTime = 0.2f;                            // seconds in which the screen can fill the panels
    float duration = 3;                                // seconds; a panel is held for half of it
    float fadeTime = 1;                                // seconds

    void Animate();                                    // from the first panel
    void SwitchToNext(int index = -1);                 // -1: the next one

    void OnEnable() override;
    void OnDisable() override;

private:
    Task Activate();
    void StopFading();

    std::vector<Ref<SceneObject>> m_activePanels;
    Fresh<Tween> m_sequence;
    int m_activeIndex = 0;
};
