/*
 * Holds back the controls of a banner that has just come or moved, slides other banners in and out
 * sideways, and pulses a group's alpha. A sliding banner goes from TryShow to OnArrived and, if
 * its stay has an end, on to OnLeft; FadeOut breaks into that path. Slides are tweens of the
 * object and fades are tweens of its CanvasGroup, so each kind is killed separately. Awake has to
 * come first, since it gets the group and remembers the x to slide to.
 */
#include "flow/widgets/Banners.h"
#include "engine/Template.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(Banner, STORED_AS("Banner"));
TEMPLATE_COMPONENT(Banner);
DESCRIBE(GameBannerBase, FIELD(onClickEvent), FIELD(hidePosX), FIELD(showTime), FIELD(showEase), FIELD(stayShowedTime),
         FIELD(hideTime), FIELD(hideEase), FIELD(fadeOutAfterClick));
TEMPLATE_COMPONENT(GameBannerBase);
HANDLERS(GameBannerBase, HANDLER(TryShow), HANDLER(FadeOut));
DESCRIBE(BlinkAnimator, FIELD(target), FIELD(duration), FIELD(ease), FIELD(alphaMin), FIELD(alphaMax), FIELD(animateOnEnable));
TEMPLATE_COMPONENT(BlinkAnimator);
HANDLERS(BlinkAnimator, HANDLER(SetAnimate));

void Banner::LateUpdate()
{
    const Vector3 place = transform().position();
    // The first frame after OnEnable has no earlier place to compare with, so it counts as a move.
    if (std::exchange(m_place, place) == place)
        return;
    for (Selectable* control : object().GetAllInChildren<Selectable>())
        control->BeNew(firstLook);
}

void GameBannerBase::Awake()
{
    m_canvas = GetOrAddComponent<CanvasGroup>(object());
    m_showPosX = RectOf(*this).anchoredPosition().x;
    if (Button* button = Get<Button>())
        m_clicked = button->clicked.Subscribe([this] { OnClick(); });
}

void GameBannerBase::OnDisable()
{
    StopTasks();
    KillTweens(object());
    if (m_canvas)
        KillTweens(*m_canvas);
}

void GameBannerBase::Show(bool showFlag, float delay)
{
    if (!m_canvas)                                     // it has never been active, so it does not know its place yet
        return;
    // Kept because TryShow is also a handler: called that way, it waits as long as the last Show
    // asked for, or 1 second if there was none.
    m_delayBeforeShow = delay;
    if (showFlag)
        TryShow();
    else
        FadeOut();
}

void GameBannerBase::TryShow()
{
    if (m_isShown || !m_canvas)
        return;
    KillTweens(object());
    // A fade still running would pull the alpha down again after it is set to 1 below.
    KillTweens(*m_canvas);
    m_canvas->alpha = 1;
    SetUsable(false);                                  // nor may the keys go to it while nobody sees it
    UIScrollExtensions::SetAnchoredX(RectOf(*this), hidePosX);
    TweenAnchoredX(RectOf(*this), m_showPosX, showTime).Ease(showEase).Delay(m_delayBeforeShow).OnEnd([this] { OnArrived(); });
}

void GameBannerBase::OnArrived()
{
    m_isShown = true;
    SetUsable(true);
    // With 0 it leaves as soon as it has arrived. m_isShown stays true until OnLeft, so TryShow
    // does nothing during the slide out.
    if (stayShowedTime >= 0)
        TweenAnchoredX(RectOf(*this), hidePosX, hideTime).Ease(hideEase).Delay(stayShowedTime).OnEnd([this] { OnLeft(); });
}

void GameBannerBase::OnLeft()
{
    m_isShown = false;
    SetUsable(false);
}

void GameBannerBase::SetUsable(bool usable)
{
    m_canvas->interactable = m_canvas->blocksTouches = usable;
}

void GameBannerBase::FadeOut()
{
    if (!m_canvas)
        return;
    KillTweens(object());
    m_isShown = false;
    SetUsable(false);
    if (m_canvas->alpha > 0)
        TweenAlpha(*m_canvas, 0, HIDE_FADE_TIME);
}

void GameBannerBase::OnClick()
{
    // Below 1 the fade of an earlier click is running, and its action is already on the way.
    if (m_canvas->alpha < 1)
        return;
    if (!fadeOutAfterClick)
        return DoAction();
    FadeOut();
    DoActionWithDelay(HIDE_FADE_TIME);
}

Task GameBannerBase::DoActionWithDelay(float delay)
{
    co_await Seconds(delay);
    DoAction();
}

void GameBannerBase::DoAction()
{
    InvokeAll(onClickEvent, object());
}

void BlinkAnimator::SetAnimate(bool value)
{
    m_tween.Kill();
    if (!target)
        target = Get<CanvasGroup>();
    if (!target)
        return;
    // The pulse starts at alphaMax and swings to alphaMin and back, so a duration of 1 gives a
    // full cycle of 2 seconds. Switched off, the group is left fully visible.
    target->alpha = value ? alphaMax : 1;
    if (value)
        m_tween = TweenAlpha(*target, alphaMin, duration).Ease(ease).ForEver(LoopKind::Yoyo).Unscaled();
}
