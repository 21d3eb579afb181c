#pragma once
// The picture with which a result opens: a badge grows in the middle between two words, then slides to its place.
#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

class FinishAnimationBase : public Component
{
public:
    float timeScale = 0.25f;                           // seconds in one beat of the picture

    Task Animate();
    void ForceFinish();                                // all is as at the end, at once

protected:
    virtual void Prepare() = 0;
    virtual Task AnimateBadge() = 0;
    virtual void ShowLastPose() = 0;
    float ApplyTimeScale(float beats) const { return timeScale * beats; }
    void Flare(CanvasGroup& effect, float toScale);    // it grows and fades away

    Ref<SceneObject> m_badge{this, "finishBadge"};
    Ref<CanvasGroup> m_bgrLightFrame{this, "lightFrame"};
    Ref<Image> m_carLights{this, "carLights"};

private:
    Task DoAnimate();
    Vector3 CenterPosition();                          // answers where it was
    void TextAppearAnimation();
    void TextDisappearAnimation(float xShift);

    Ref<Text> m_titleLeft{this, "titleLeft?"}, m_titleRight{this, "titleRight?"}, m_subTitle{this, "subTitle?"};
    Ref<CanvasGroup> m_textsGroup{this, "titles?"};
    std::optional<Vector3> m_originalPos;              // empty until the first run
    Task m_stepTask;
};

class FinishWinAnimation : public FinishAnimationBase  // a car comes out of a light, under the flags
{
public:
    void HideFlag() { m_bgrFinishFlag->object().SetActive(false); }    // for a race without a finish

private:
    void Prepare() override;
    Task AnimateBadge() override;
    void ShowLastPose() override;

    Ref<Image> m_bgrLight{this, "light"}, m_bgrFinishFlag{this, "flag"}, m_car{this, "car"};
};

class FinishFailAnimation : public FinishAnimationBase // a stopwatch runs out, and the car's lights with it
{
    void Prepare() override;
    Task AnimateBadge() override;
    void ShowLastPose() override;
    Tween AnimateTimerArrow(float degrees, float seconds, Ease ease);      // clockwise from the top

    Ref<Image> m_timerWhite{this, "timerWhite"}, m_timerRed{this, "timerRed"}, m_timerArrow{this, "timerArrow"};
    Ref<CanvasGroup> m_carFrontFx{this, "smoke"};
};
