/*
 * Plays the picture that opens a result, and can cut it short. Animate sets the first pose, moves
 * the picture to the middle and starts DoAnimate, which runs the badge's own animation between the
 * coming and the going of the words. ForceFinish stops tasks and tweens and sets the last pose
 * directly. Durations passed through ApplyTimeScale are in beats: at 0.25 seconds a beat, 2 beats
 * take half a second.
 */
#include "raceui/results/FinishAnimations.h"
#include "audio/Audio.h"
#include "engine/Template.h"

DESCRIBE(FinishWinAnimation, FIELD(timeScale));
TEMPLATE_COMPONENT(FinishWinAnimation);
DESCRIBE(FinishFailAnimation, FIELD(timeScale));
TEMPLATE_COMPONENT(FinishFailAnimation);

static void SetFlatScale(TweenedObject part, float scale)
{
    part.object.transform().SetLocalScale({scale, scale, 1});
}

// A fade runs on the graphic or the group and not on the object, so all three are cleared, then
// the children likewise. A tween left alive would go on changing the pose that ForceFinish sets.
static void KillTweensBelow(const SceneObject& picture)
{
    KillTweens(picture);
    if (const Graphic* graphic = picture.Get<Graphic>())
        KillTweens(*graphic);
    if (const CanvasGroup* group = picture.Get<CanvasGroup>())
        KillTweens(*group);
    for (const SceneObject* child : picture.children())
        KillTweensBelow(*child);
}

Task FinishAnimationBase::Animate()
{
    Prepare();
    m_textsGroup->alpha = 0;
    m_bgrLightFrame->alpha = 1;
    SetFlatScale(*m_bgrLightFrame, 1);
    SetFlatScale(*m_badge, 0);
    // Keeps the place to slide back to; the picture stands at x = 0 from here on.
    m_originalPos = CenterPosition();
    m_stepTask = DoAnimate();
    // Waits until the step no longer runs, whatever ended it.
    co_await Until([this] { return !m_stepTask.IsRunning(); });
}

Task FinishAnimationBase::DoAnimate()
{
    co_await Seconds(0.5f);
    SoundFxManager::PlayUI(SoundFxType::FinishRace);
    TextAppearAnimation();
    co_await AnimateBadge();
    // Not awaited: the words fade during the slide, which takes the same one beat.
    TextDisappearAnimation(m_originalPos->x);
    co_await TweenLocalPosition(*this, *m_originalPos, ApplyTimeScale(1)).Ease(Ease::OutCubic);
    co_await Seconds(0.5f);
}

void FinishAnimationBase::ForceFinish()
{
    // Tasks stop before tweens are killed, or a step could still start a new tween.
    StopTasks();
    KillTweensBelow(object());
    // Empty if Animate has not run; the picture was not moved then and stays where it is.
    if (m_originalPos)
        transform().SetLocalPosition(*m_originalPos);
    m_textsGroup->alpha = 0;
    m_bgrLightFrame->alpha = 0;
    SetFlatScale(*m_badge, 1);
    ShowLastPose();
}

Vector3 FinishAnimationBase::CenterPosition()
{
    const Vector3 before = transform().localPosition();
    transform().SetLocalPosition({0, before.y, before.z});
    return before;
}

void FinishAnimationBase::TextAppearAnimation()
{
    // Any of the titles may be absent from the layout, hence the null test for each.
    for (Text* title : {m_titleLeft.get(), m_titleRight.get(), m_subTitle.get()})
        if (title)
        {
            title->SetAlpha(1);
            SetFlatScale(*title, 2);
            TweenScale(*title, 1, ApplyTimeScale(2));
        }
    if (m_textsGroup)
        TweenAlpha(*m_textsGroup, 1, ApplyTimeScale(2)).Ease(Ease::OutQuad);
}

// The right word stays behind while the picture moves to the left.
void FinishAnimationBase::TextDisappearAnimation(float xShift)
{
    const float seconds = ApplyTimeScale(1);
    if (m_titleRight)
    {
        // Relative to where the word is. If the picture slides by -300, the word moves by +300
        // within it and so seems to stand still; abs keeps the direction to the right whatever the
        // sign of the shift.
        TweenLocalPosition(*m_titleRight, {std::abs(xShift), 0, 0}, seconds).Relative().Ease(Ease::OutCubic);
        m_titleRight->SetAlpha(0.5f);
        TweenAlpha(*m_titleRight, 0, seconds / 2).Ease(Ease::InExpo);
    }
    if (m_textsGroup)
        TweenAlpha(*m_textsGroup, 0, seconds).Ease(Ease::InQuad);
}

// The fade takes half as long as the growth, so the effect is invisible before it reaches its full
// size. Nothing is awaited, and the caller goes on at once.
void FinishAnimationBase::Flare(CanvasGroup& effect, float toScale)
{
    TweenScale(effect, toScale, ApplyTimeScale(2));
    TweenAlpha(effect, 0, ApplyTimeScale(1)).Ease(Ease::OutExpo);
}

// A win

void FinishWinAnimation::Prepare()
{
    m_bgrFinishFlag->SetAlpha(0);
    m_car->SetAlpha(0);
    SetFlatScale(*m_car, 0);
}

Task FinishWinAnimation::AnimateBadge()
{
    // Turns for 4 beats, so it goes on while the light first grows for 2 beats with the badge and
    // then shrinks away.
    TweenTurn(*m_bgrLight, {0, 0, 180}, ApplyTimeScale(4));
    TweenScale(*m_bgrLight, 1.3f, ApplyTimeScale(2));
    co_await TweenScale(*m_badge, 1, ApplyTimeScale(2));

    Flare(*m_bgrLightFrame, 2);
    TweenScale(*m_bgrLight, 0.0f, ApplyTimeScale(2));
    TweenScale(*m_car, 1, ApplyTimeScale(2)).Ease(Ease::OutSine).Delay(ApplyTimeScale(0.3f));
    co_await TweenAlpha(*m_car, 1, ApplyTimeScale(2)).Ease(Ease::OutExpo).Delay(ApplyTimeScale(0.3f));

    SetFlatScale(*m_bgrFinishFlag, 1.25f);
    TweenScale(*m_bgrFinishFlag, 1, ApplyTimeScale(1.5f)).Ease(Ease::OutExpo);
    TweenAlpha(*m_bgrFinishFlag, 1, ApplyTimeScale(1.5f));
    // Four passes of half a beat, there and back twice: the lights blink for 2 beats and end lit,
    // as in ShowLastPose.
    co_await TweenAlpha(*m_carLights, 0, ApplyTimeScale(0.5f)).Loops(4, LoopKind::Yoyo);
}

void FinishWinAnimation::ShowLastPose()
{
    m_bgrLight->SetAlpha(0);
    for (Image* part : {m_bgrFinishFlag.get(), m_car.get(), m_carLights.get()})
    {
        part->SetAlpha(1);
        SetFlatScale(*part, 1);
    }
}

// A loss

void FinishFailAnimation::Prepare()
{
    m_timerRed->SetAlpha(0);
    m_timerWhite->SetAlpha(1);
    m_carFrontFx->object().SetActive(true);
    m_timerArrow->transform().SetLocalRotation(Euler(0, 0, 0));
}

Task FinishFailAnimation::AnimateBadge()
{
    co_await TweenScale(*m_badge, 1, ApplyTimeScale(2));

    Flare(*m_bgrLightFrame, 2);
    Flare(*m_carFrontFx, 1.5f);
    // The short waits and the arrow's turns are in plain seconds and do not follow timeScale,
    // unlike the fades around them.
    co_await Seconds(0.1f);
    co_await AnimateTimerArrow(10, 0.4f, Ease::InOutBack);
    co_await Seconds(0.2f);

    TweenAlpha(*m_timerWhite, 0, ApplyTimeScale(1));
    TweenAlpha(*m_timerRed, 1, ApplyTimeScale(1)).Delay(ApplyTimeScale(0.25f));
    co_await AnimateTimerArrow(87, 1.6f, Ease::OutQuart);
    co_await TweenAlpha(*m_carLights, 0, ApplyTimeScale(1.5f)).Ease(Ease::OutCirc);
}

Tween FinishFailAnimation::AnimateTimerArrow(float degrees, float seconds, Ease ease)
{
    // Minus, because a positive turn about z runs counter-clockwise.
    return TweenRotation(*m_timerArrow, {0, 0, -degrees}, seconds).Ease(ease);
}

void FinishFailAnimation::ShowLastPose()
{
    m_carLights->SetAlpha(0);
    m_timerWhite->SetAlpha(0);
    m_timerRed->SetAlpha(1);
    m_carFrontFx->object().SetActive(false);
    m_timerArrow->transform().SetLocalRotation(Euler(0, 0, -90));
}
