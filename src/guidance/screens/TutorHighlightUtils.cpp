/*
 * Searches a layout tree for a control by name or tag, and drives the blinking of decorations.
 * FindTutorTarget does the walk for both public searches: FindShown wants a visible match, while
 * GetGUIComponent settles for a hidden one.
 */
#include "guidance/screens/TutorHighlightUtils.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "foundation/Lists.h"

DESCRIBE(TutorialBlinkAnimator, STORED_AS("TutorialBlinkAnimator"));
TEMPLATE_COMPONENT(TutorialBlinkAnimator);

static SceneObject* FindTutorTarget(const SceneObject& parent, std::string_view name, bool onlyShown)
{
    for (SceneObject* child : parent.children())
    {
        const CanvasGroup* group = child->Get<CanvasGroup>();
        // Skipping a child skips all that lies below it, since an inactive object or a group of
        // zero alpha hides its whole branch. The parent itself is not tested.
        if (onlyShown && (!child->activeInHierarchy() || (group && group->alpha <= 0)))
            continue;
        // Depth first: a match deep inside an earlier child wins over a later sibling.
        if (SceneObject* found = child->name == name || child->tag == name ? child : FindTutorTarget(*child, name, onlyShown))
            return found;
    }
    return nullptr;
}

SceneObject* TutorHighlightUtils::FindShown(const SceneObject& parent, std::string_view name)
{
    return FindTutorTarget(parent, name, true);
}

SceneObject* TutorHighlightUtils::GetGUIComponent(const SceneObject& parent, std::string_view name)
{
    // The visible pass runs over the whole tree first, so a hidden namesake that comes earlier is
    // not taken.
    for (const bool onlyShown : {true, false})
        if (SceneObject* found = FindTutorTarget(parent, name, onlyShown))
            return found;
    LogError(fmt::format("Cannot find tutorial GUI target component: \"{}\"!", name));
    return nullptr;
}

void TutorHighlightUtils::HighlightListItem(ContextOwner& screens, const SceneObject& content, int index)
{
    // Hidden rows do not count: if the first of three is inactive, index 0 is the second. An index
    // out of range highlights nothing.
    const std::vector<SceneObject*> rows = Filter(content.children(), [](const SceneObject* row) { return row->activeSelf(); });
    if (IsValidIndex(rows, index))
        UITutorFadeContext::Highlight(screens, {rows[size_t(index)], TutorialIDs::Rect_Button_Bottom_L}, TutorHighlightShape::Custom);
}

void TutorHighlightUtils::ForceCloseTutorFade(ContextOwner* screens)
{
    if (UITutorFadeContext* overlay = screens ? screens->Get<UITutorFadeContext>() : nullptr)
        overlay->ForceClose();
}

// Blinking

void TutorialBlinkAnimator::OnEnable()
{
    m_target->alpha = 1;
    TweenAlpha(*m_target, 0, 0.6f).ForEver(LoopKind::Yoyo).Unscaled();
    if (!m_arrow)
        return;
    m_arrow->alpha = 0;
    TweenAlpha(*m_arrow, 1, 1.2f).Ease(Ease::OutExpo).ForEver(LoopKind::Yoyo).Unscaled();
}

void TutorialBlinkAnimator::OnDisable()
{
    for (CanvasGroup* group : {&*m_target, &*m_arrow})
    {
        KillTweens(*group);
        group->alpha = 1;
    }
}
