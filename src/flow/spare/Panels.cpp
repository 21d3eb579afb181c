/*
 * Fits panels to the usable part of the window, shrinks a wide layout into a narrow one, and
 * rotates panels with a fade. The two fitting components recompute anchors or scale from the
 * current sizes. The switcher runs in stages: enabling it starts a delayed task, the task collects
 * the panels worth showing, and Animate then builds a tween that calls SwitchToNext at each loop.
 * Disabling it has to stop both the task and the tween, as either could be the one in progress.
 */
#include "flow/spare/Panels.h"
#include "engine/Template.h"
#include "engine/device/Window.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(SafeAreaPanel, STORED_AS("SafeAreaPanel"));
TEMPLATE_COMPONENT(SafeAreaPanel);
DESCRIBE(ReferenceCanvasScaler, STORED_AS("ReferenceCanvasScaler"));
TEMPLATE_COMPONENT(ReferenceCanvasScaler);
DESCRIBE(NonScalingCanvas, STORED_AS("NonScalingCanvas"));
TEMPLATE_COMPONENT(NonScalingCanvas);
DESCRIBE(HackAspectRatioScaler, FIELD(lowerLeftOffset), FIELD(upperRightOffset));
TEMPLATE_COMPONENT(HackAspectRatioScaler);
DESCRIBE_ENUM(LoopKind, Restart, Yoyo, Increment);
DESCRIBE(AnimatedPanelSwitcher, FIELD(panels), FIELD(loopType), FIELD(delayTime), FIELD(duration), FIELD(fadeTime));
TEMPLATE_COMPONENT(AnimatedPanelSwitcher);
HANDLERS(AnimatedPanelSwitcher, HANDLER(Animate), HANDLER(SwitchToNext));

Rect SafeAreaPanel::GetSafeArea()
{
    return SafeArea();
}

void SafeAreaPanel::UpdateRectTransform()
{
    UpdateRectTransform(GetSafeArea());
}

void SafeAreaPanel::UpdateRectTransform(const Rect& area)
{
    // Anchors are fractions of the parent, so the result is right only if the parent covers the
    // whole window. In a window 2000 wide, an area from 100 to 1900 gives 0.05 and 0.95. A window
    // without a size is skipped, since it would be a division by zero.
    const Vector2 screen = WindowSize();
    if (screen.x > 0 && screen.y > 0)
        RectOf(*this).SetAnchors(Vector2(area.x, area.y) / screen, Vector2(area.XMax(), area.YMax()) / screen);
}

void HackAspectRatioScaler::UpdateRect()
{
    const RectTransform* parent = object().parent() ? object().parent()->Get<RectTransform>() : nullptr;
    if (m_inUpdateRect || !isActiveAndEnabled() || !parent || parent->size().x == 0 || parent->size().y == 0)
        return;
    // At 16:10 the aspect is 1.6, so the scale is 0.9 and narrow is 0.4, which applies 0.4 of the
    // offsets. At 4:3 they are 0.75 and 1.
    const float aspect = parent->size().x / parent->size().y;
    const float scale = Clamp01(aspect / SIXTEEN_BY_NINE_ASPECT_VALUE);
    const float narrow = InverseLerp(SIXTEEN_BY_NINE_ASPECT_VALUE, FOUR_BY_THREE_ASPECT_VALUE, aspect);
    // Setting the offsets can call OnRectChanged, which leads back here; the flag ends that inner
    // call at the check above.
    m_inUpdateRect = true;
    transform().SetLocalScale({scale, scale, 1});
    RectOf(*this).SetOffsets(lowerLeftOffset * narrow, upperRightOffset * narrow);
    m_inUpdateRect = false;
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
    // Hidden at once, so that no panel shows before the delay is over and it is known which ones
    // have content.
    m_activePanels.clear();
    for (const Ref<SceneObject>& panel : panels)
        if (panel)
            panel->SetActive(false);
    co_await RealSeconds(delayTime);
    // activeSelf is the child's own switch, so it can be read although the panel above it has just
    // been hidden.
    for (const Ref<SceneObject>& panel : panels)
        if (panel && std::ranges::any_of(panel->children(), &SceneObject::activeSelf))
            m_activePanels.push_back(panel);
    Animate();
}

void AnimatedPanelSwitcher::Animate()
{
    // Animate can also be called while an earlier sequence runs, and two of them would fight over
    // the same alpha.
    StopFading();
    if (m_activePanels.empty())
        return;
    SwitchToNext(0);
    CanvasGroup& group = GetOrAddComponent<CanvasGroup>(object());
    group.alpha = 0;
    TweenSequence sequence;
    sequence.Append(TweenAlpha(group, 1, fadeTime));
    // A single panel fades in and stays. With more, one round by default is 1 s in, 1.5 s held and
    // 1 s out; with Restart the swap then comes while the group is invisible.
    if (m_activePanels.size() > 1)
        sequence.Wait(duration / 2).Append(TweenAlpha(group, 0, fadeTime)).ForEver(loopType).OnLoop([this] { SwitchToNext(); });
    m_sequence = sequence.Unscaled().BelongsTo(*this);
}

void AnimatedPanelSwitcher::SwitchToNext(int index)
{
    // After the last of three panels the index goes from 2 to 3 and wraps to 0. An index past the
    // end also selects the first.
    m_activeIndex = index < 0 ? m_activeIndex + 1 : index;
    if (m_activeIndex >= int(m_activePanels.size()))
        m_activeIndex = 0;
    for (size_t i = 0; i < m_activePanels.size(); ++i)
        if (m_activePanels[i])
            m_activePanels[i]->SetActive(int(i) == m_activeIndex);
}

SCREEN_SAMPLE(UIEmptyPanelContext, Alone)
{
    sample.Screens().HideStackAndPush<UIEmptyPanelContext>();
}
