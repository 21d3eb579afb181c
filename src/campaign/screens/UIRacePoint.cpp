/*
 * Shows one point of a chapter and passes presses and focus on to that chapter. Link reduces the
 * point's stages to one state and one stage to open, then switches to the look that is named after
 * the state and fills it. MakeRoomForTitle runs after that, when the points have their places and
 * sizes, and shifts the title away from its neighbours.
 */
#include "campaign/screens/UIRacePoint.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/UIChapter.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"

DESCRIBE(RacePointLook, FIELD(size), FIELD(bossSize));
TEMPLATE_COMPONENT(RacePointLook);
DESCRIBE(UIRacePoint, BASE(Component));
TEMPLATE_COMPONENT(UIRacePoint);
HANDLERS(UIRacePoint, HANDLER(OnClick));

// Indexed by State, so the order must be that of the enum. The names must be those of the look
// objects in the layout.
static constexpr const char* racePointStateNames[] = {"Completed", "Current", "Locked"};

UIStateDataBase* UIStateDataBase::ShowStateData(const SceneObject& widget, std::string_view stateName)
{
    // Hidden looks have to be included, since all but one are switched off after the first call.
    const std::vector<UIStateDataBase*> looks = widget.GetAllInChildren<UIStateDataBase>(true);
    auto found = std::ranges::find_if(looks, [&](const UIStateDataBase* look) { return look->object().name == stateName; });
    if (found == looks.end())
    {
        LogError(fmt::format("Not found data binding for state: {}", stateName));
        // With no looks at all this is the end again; the loop below then does nothing and null is
        // returned.
        found = looks.begin();
    }
    for (UIStateDataBase* look : looks)
        look->object().SetActive(look == *found);
    return looks.empty() ? nullptr : *found;
}

void RacePointLook::Show(const StageMetaVask& stage, bool isBoss, bool isTitleAbove)
{
    m_emblem->Set(isBoss ? StageType::None : stage.stageType);
    m_face->SetAvatar(isBoss ? stage.bossId : -1);
    UIUtils::SetTextLocTag(*m_title, isBoss ? BossAvatarImage::GetBossNameLocId(stage.bossId)
                                            : StageUtils::GetStageCaptionTag(stage.stageType));

    constexpr float gap = 14;                          // units; the focus ring lies in between
    constexpr float lift = 26;                         // above, it clears the large point of a current stage beside it
    // Above, the title's lower edge lies 14 + 26 = 40 units over the point's upper edge. Below,
    // its upper edge lies 14 under the lower one. The pivot is on the side facing the point, so a
    // taller title grows away from it.
    const float side = isTitleAbove ? 1 : 0;
    RectTransform& label = RectOf(*m_label);
    label.SetAnchors({0.5f, side}, {0.5f, side});
    label.SetPivot({0.5f, 1 - side});
    label.SetAnchoredPosition({0, isTitleAbove ? gap + lift : -gap});
}

void RacePointLook::ShowBossMarks(std::span<const StageMetaVask* const> stages)
{
    m_marks->SetActive(!stages.empty());
    // Marks are added but not removed; those beyond the number of stages are hidden and can be
    // used again.
    while (m_marks->children().size() < stages.size())
        NewWidget("bossMark", *m_marks);
    for (size_t i = 0; SceneObject* mark : m_marks->children())
    {
        mark->SetActive(i < stages.size());
        // The index is tested first, because there may be more marks than stages.
        mark->Find("checkmark")->SetActive(i < stages.size() && UIRacePoint::CalcState(*stages[i]) == UIRacePoint::State::Completed);
        ++i;
    }
}

UIRacePoint::State UIRacePoint::CalcState(const StageMetaVask& stage)
{
    // Locked is tested first, so it wins over completed. Whatever is neither counts as current.
    return StagesAvailability::IsLocked(stage) ? State::Locked : StagesAvailability::IsCompleted(stage) ? State::Completed : State::Current;
}

UIRacePoint::State UIRacePoint::CalcSumState(std::span<const State> states)
{
    // The order matters: completed, locked, current gives Locked. No stages at all give Completed.
    const auto open = std::ranges::find_if(states, [](State state) { return state != State::Completed; });
    return open == states.end() ? State::Completed : *open;
}

// Needs at least one stage, as it takes the first and the last. The chapter must be set for
// presses to work.
void UIRacePoint::Link(UIChapter& parentChapter, const Stages& stages, bool isTitleAbove)
{
    m_parentChapter = parentChapter;
    std::vector<State> states;
    for (const StageMetaVask* stage : stages)
        states.push_back(CalcState(*stage));
    m_state = CalcSumState(states);
    const auto current = std::ranges::find(states, State::Current);
    // For completed, current, locked this is the second stage. IsBossPoint reads it, so it must be
    // set before the look is sized and filled.
    m_stage = current == states.end() ? stages.back() : stages[size_t(current - states.begin())];
    // Named after the first stage, not the current one, so the name stays the same as the player
    // advances.
    object().name = fmt::format("stage{}", stages.front()->id());

    auto* look = static_cast<RacePointLook*>(UIStateDataBase::ShowStateData(object(), racePointStateNames[size_t(m_state)]));
    m_look = Ref<RacePointLook>(look);
    if (!look)
        return;
    RectOf(*this).SetSize(Vector2(IsBossPoint() ? look->bossSize : look->size));
    look->Show(*m_stage, IsBossPoint(), isTitleAbove);
    // An ordinary point passes an empty span, which hides the row of marks.
    look->ShowBossMarks(std::span(stages).first(IsBossPoint() ? stages.size() : 0));
}

void UIRacePoint::MakeRoomForTitle(const UIRacePoint* previous, const UIRacePoint* next)
{
    if (!m_look)
        return;
    constexpr float margin = 16;                       // units; a point's sign and its focus ring stand out so far
    RectTransform& label = m_look->label();
    const RectTransform& point = RectOf(object());
    const Vector2 half = label.size() / 2.0f;
    // The title's centre in the coordinates of the points. For a point 84 high with a title 30
    // high above it, it lies 42 + 40 + 15 = 97 over the point's centre; below it, 42 + 14 + 15 =
    // 71 under.
    const Vector2 middle = point.anchoredPosition() + Vector2(0, (label.anchorMin().y - 0.5f) * point.size().y + label.offsetMin().y + half.y);
    const float away = label.anchorMin().y > 0.5f ? 1 : -1;            // from the line
    float left = margin, right = RectOf(*object().parent()).size().x - margin, lift = 0;
    for (const UIRacePoint* other : {previous, next})
    {
        if (!other)
            continue;
        const RectTransform& area = RectOf(other->object());
        const Vector2 position = area.anchoredPosition(), reach = area.size() / 2.0f + Vector2(margin, margin);
        // A neighbour far enough above or below the title, margin included, does not limit it.
        if (std::abs(position.y - middle.y) >= reach.y + half.y)
            continue;
        if (other == previous)
            left = position.x + reach.x;
        else
            right = position.x - reach.x;
        // How far the title must move from the line to clear this neighbour. With the neighbour's
        // centre level with the title's, 42 + 16 + 15 = 73 units for the sizes above. The larger
        // need of the two counts.
        lift = std::max(lift, away * (position.y - middle.y) + reach.y + half.y);
    }
    const bool fitsBetween = right - left >= label.size().x;
    // If there is room, the title slides sideways just as far as needed; otherwise it moves away
    // from the line and keeps its x. The width test also protects the clamp, whose lower bound
    // must not exceed the upper.
    const Vector2 step = fitsBetween ? Vector2(std::clamp(middle.x, left + half.x, right - half.x) - middle.x, 0) : Vector2(0, away * lift);
    label.SetAnchoredPosition(label.anchoredPosition() + step);
}

// A locked one takes the focus too, so that the player can read what lies ahead. It only shakes its head.
void UIRacePoint::OnClick()
{
    if (m_state != State::Locked)
        return m_parentChapter->OnClicked(*this);
    // Ends a shake that is still running, so that quick presses start from the resting place and
    // the point does not drift.
    CompleteTweens(object());
    TweenPunchPosition(*this, {10, 0, 0}, 0.3f).Unscaled();
}

void UIRacePoint::OnFocus(bool focused)
{
    // Focus may arrive before Link has set the chapter.
    if (focused && m_parentChapter)
        m_parentChapter->ShowStage(*this);
}
