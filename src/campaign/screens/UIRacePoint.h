#pragma once
// One point on a chapter's line: a stage, or all stages in a row against one boss. Style "racePoint".
#include "campaign/screens/BossAvatarImage.h"
#include "campaign/screens/StageWidgets.h"
#include "engine/ui/controls/Focus.h"
#include <span>

class UIChapter;

// One of several looks of a widget, named like the state that it shows.
class UIStateDataBase : public Component
{
public:
    // Hides all others. Without one of that name it is the first, and logged; null without any.
    static UIStateDataBase* ShowStateData(const SceneObject& widget, std::string_view stateName);
};

class RacePointLook : public UIStateDataBase
{
public:
    float size = 84, bossSize = 104;                   // units, of the whole point

    void Show(const StageMetaVask& stage, bool isBoss, bool isTitleAbove);
    void ShowBossMarks(std::span<const StageMetaVask* const> stages);
    RectTransform& label() const { return RectOf(*m_label); }

private:
    Ref<Text> m_title{this, "pointTitle"};
    Ref<SceneObject> m_label{this, "pointLabel"}, m_marks{this, "bossMarks"};
    Ref<StageTypeImage> m_emblem{this, "pointEmblem"};
    Ref<BossAvatarImage> m_face{this, "pointFace"};
};

class UIRacePoint : public Component, public IFocusable
{
public:
    enum class State : int { Completed, Current, Locked };
    using Stages = std::vector<const StageMetaVask*>;

    static State CalcState(const StageMetaVask& stage);
    static State CalcSumState(std::span<const State> states);          // the first that is not completed

    // Neighbours have their titles on different sides of the line, where each has twice the room.
    void Link(UIChapter& parentChapter, const Stages& stages, bool isTitleAbove);
    void SetPosition(Vector2 position) { RectOf(*this).SetAnchoredPosition(position); }
    // A long title gives way to the points beside it and to the edge of the page. The layouts must be up to date.
    void MakeRoomForTitle(const UIRacePoint* previous, const UIRacePoint* next);

    State state() const { return m_state; }
    const StageMetaVask& stage() const { return *m_stage; }            // that it opens: the first current one, else the last
    bool IsBossPoint() const { return m_stage->bossId >= 1; }

    void OnClick();
    void OnFocus(bool focused) override;

    // Spare: spare/UIRacePoint.cpp
    std::string ToString() const;

private:
    State m_state = State::Locked;
    const StageMetaVask* m_stage = nullptr;
    Ref<UIChapter> m_parentChapter;
    Ref<RacePointLook> m_look;
};
