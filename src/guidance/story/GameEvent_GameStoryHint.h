#pragma once
// One scene of the story, from a row of GameStoryHintMeta: it goes to its place, speaks, gives, acts, and points at a button.
#include "data/records/StoryRecords.h"
#include "engine/Task.h"
#include "engine/ui/controls/Touches.h"
#include "flow/GameNotifyEvent.h"

class GameEvent_GameStoryHint : public GameNotifyEvent, public TaskOwner
{
public:
    explicit GameEvent_GameStoryHint(GameStoryHintMeta hintMeta) : m_hintMeta(std::move(hintMeta)) {}

    const GameStoryHintMeta& hintMeta() const { return m_hintMeta; }

    int GetPriority() const override { return EventPriority::StoryHint; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    std::optional<GameEventSaveData> GetSaveData() const override;
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;
    bool IsShowDone() const override { return !m_show.IsRunning(); }
    void Release() override;

private:
    Task Show();
    void Travel() const;
    Task Say(GameStoryDialogItem line);
    Task ExecuteGameStoryHintActions();
    GameStoryDialogItem WithHiddenCar(GameStoryDialogItem line) const;

    GameStoryHintMeta m_hintMeta;
    Task m_show;
    std::optional<InterfaceLock> m_lock;
};
