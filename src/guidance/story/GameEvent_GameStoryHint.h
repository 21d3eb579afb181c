#pragma once
// One scene of the story, from a row of GameStoryHintMeta: it goes to its place, speaks, gives, acts, and points at a button.
#include "data/records/StoryRecords.h"
#include "engine/Task.h"
#include "engine/ui/controls/Touches.h"
#include "flow/GameNotifyEvent.h"

class GameEvent_GameStoryHint : public GameNotifyEvent, public TaskOwner, public std::enable_shared_from_this<GameEvent_GameStoryHint>
{
public:
    // With steps that are over already, for one that the end of the game has cut short.
    explicit GameEvent_GameStoryHint(GameStoryHintMeta hintMeta, int stepsDone = 0)
        : m_hintMeta(std::move(hintMeta)), m_stepsDone(std::max(stepsDone, 0)) {}

    const GameStoryHintMeta& hintMeta() const { return m_hintMeta; }
    bool IsRemark() const;                             // which may come again; a scene of the story comes once

    int GetPriority() const override { return EventPriority::StoryHint; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    std::optional<GameEventSaveData> GetSaveData() const override;
    bool IsOwing() const override;
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;
    bool IsShowDone() const override { return !m_show.IsRunning(); }
    void Release() override;

private:
    using Condition = bool (*)();

    Task Show();
    void Travel() const;
    Task Say(int step);
    Task WatchEnding();
    void EndLine(int step);                            // pays what the line brings; a second call does nothing
    Condition Act(const GameStoryHintAction& action) const;
    void EndStep();
    int lineCount() const { return int(m_hintMeta.dialog.size()); }
    int stepCount() const { return lineCount() + int(m_hintMeta.actions.size()); }
    GameStoryDialogItem WithHiddenCar(GameStoryDialogItem line) const;

    GameStoryHintMeta m_hintMeta;
    int m_stepsDone;                                   // first its lines, then its actions
    Task m_show;
    std::optional<InterfaceLock> m_lock;
};
