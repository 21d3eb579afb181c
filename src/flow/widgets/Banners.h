#pragma once
// What draws the eye: banners that come unasked or slide in, and a group that pulses.
#include "engine/Tween.h"
#include "engine/ui/controls/Button.h"

// On whatever comes unasked and sells something: none of its controls takes a press before it has stood still for a second.
// Its place is one where nothing else can be pressed, or `tools/playtest screens` tells.
class Banner : public Component
{
public:
    static constexpr double firstLook = 1;             // seconds

    void OnEnable() override { m_place.reset(); }
    void LateUpdate() override;

private:
    std::optional<Vector3> m_place;                    // in the frame before
};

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

// A group that pulses, also in a pause.
class BlinkAnimator : public Component
{
public:
    Ref<CanvasGroup> target;                           // empty: the one beside it
    float duration = 1;                                // seconds, one way
    Ease ease = Ease::Linear;
    float alphaMin = 0, alphaMax = 1;
    bool animateOnEnable = true;

    void SetAnimate(bool value);

    void OnEnable() override { SetAnimate(animateOnEnable); }
    void OnDisable() override { SetAnimate(false); }

private:
    Fresh<Tween> m_tween;
};
