#include "flow/widgets/Banners.h"
#include "engine/Template.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE_ENUM(LoopKind, Restart, Yoyo, Increment);
DESCRIBE(GameBannerBase, FIELD(onClickEvent), FIELD(hidePosX), FIELD(showTime), FIELD(showEase), FIELD(stayShowedTime),
         FIELD(hideTime), FIELD(hideEase), FIELD(fadeOutAfterClick));
TEMPLATE_COMPONENT(GameBannerBase);
HANDLERS(GameBannerBase, HANDLER(TryShow), HANDLER(FadeOut));
DESCRIBE(AnimatedPanelSwitcher, FIELD(panels), FIELD(loopType), FIELD(delayTime), FIELD(duration), FIELD(fadeTime));
TEMPLATE_COMPONENT(AnimatedPanelSwitcher);
HANDLERS(AnimatedPanelSwitcher, HANDLER(Animate), HANDLER(SwitchToNext));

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

void AnimatedPanelSwitcher::OnEnable()
{
    StopTasks();
    Activate();
}

void AnimatedPanelSwitcher::OnDisable()
{
    StopTasks();
    StopFading();
}

void AnimatedPanelSwitcher::StopFading()
{
    m_sequence.Kill();
    if (const CanvasGroup* group = Get<CanvasGroup>())
        KillTweens(*group);
}

Task AnimatedPanelSwitcher::Activate()
{
    m_activePanels.clear();
    for (const Ref<SceneObject>& panel : panels)
        if (panel)
            panel->SetActive(false);
    co_await RealSeconds(delayTime);
    for (const Ref<SceneObject>& panel : panels)
        if (panel && std::ranges::any_of(panel->children(), &SceneObject::activeSelf))
            m_activePanels.push_back(panel);
    Animate();
}

void AnimatedPanelSwitcher::Animate()
{
    StopFading();
    if (m_activePanels.empty())
        return;
    SwitchToNext(0);
    CanvasGroup& group = GetOrAddComponent<CanvasGroup>(object());
    group.alpha = 0;
    TweenSequence sequence;
    sequence.Append(TweenAlpha(group, 1, fadeTime));
    if (m_activePanels.size() > 1)
        sequence.Wait(duration / 2).Append(TweenAlpha(group, 0, fadeTime)).ForEver(loopType).OnLoop([this] { SwitchToNext(); });
    m_sequence = sequence.Unscaled().BelongsTo(*this);
}

void AnimatedPanelSwitcher::SwitchToNext(int index)
{
    m_activeIndex = index < 0 ? m_activeIndex + 1 : index;
    if (m_activeIndex >= int(m_activePanels.size()))
        m_activeIndex = 0;
    for (size_t i = 0; i < m_activePanels.size(); ++i)
        if (m_activePanels[i])
            m_activePanels[i]->SetActive(int(i) == m_activeIndex);
}
