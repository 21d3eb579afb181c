#pragma once
// Where the player is in a timed event. All stand under WorldMapRootState, use its screens, and are opened by its functions.
// They switch to the event's game space, which lasts through its races until he is back on the world map.
#include "flow/GameUI.h"
#include "flow/States.h"
#include "persistence/server/GameErrors.h"
#include "timedevents/TimedEvent.h"

class TimedEventBaseState : public BaseState
{
public:
    using Action = std::function<void()>;              // may be empty

    static void ShowLockDialog();                      // tells how events are opened

    // The callback runs when the server has answered and the state's screen is up; never, if that fails.
    void Enter(Action enterCallback);

    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
    void OnExit() override;

protected:
    virtual bool IsEventDataValidForThisState(const TimedEventPtr& event) const;
    virtual void LeaveInvalidEvent(const TimedEventPtr&) { ExitFromState(); }
    void CallAfterCallback();
    void ExitFromState(Action callback = {});          // to the world map, in the next frame
    void GoOnInNextFrame(Action step);                 // of several in one frame the last counts
    OnServerError ExitWithError();

    // For callbacks of requests: an answer that comes when this visit is over does nothing.
    template<class Callback>
    auto InThisVisit(Callback callback)
    {
        return [this, visit = m_visit, callback](const auto&... answer) { if (visit == m_visit) callback(answer...); };
    }

    std::optional<InterfaceLock> m_lock;

private:
    Task GoOn();

    Action m_enterCallback, m_nextStep;
    int m_visit = 0;
    Subscription m_eventUpdated;
};

// The map of the event's days. It asks the server first, and hands over to the first entry or the end where one is due.
class TimedEventState : public TimedEventBaseState
{
public:
    void ExitFromGarage(Action afterCallback = {}, Action beforeCallback = {});        // back to the map, without a request
    void OnEnter() override;

private:
    bool IsEventDataValidForThisState(const TimedEventPtr& event) const override;
    void LeaveInvalidEvent(const TimedEventPtr& event) override;
    void OnEntered(const TimedEventPtr& event);
    void OpenForce();

    bool m_backFromGarage = false;
};

class TimedEventGarageStateBase : public TimedEventBaseState           // the event's car stands in the workshop
{
public:
    void OnEnter() override;
    void OnExit() override;

protected:
    virtual void UpdateView(ContextOwner& screens) = 0;                // once the car is there

private:
    Subscription m_carCreated;
};

class TimedEventEntryState : public TimedEventGarageStateBase          // shows the car for the first time, and starts the event
{
    void OnEnter() override;
    void UpdateView(ContextOwner& screens) override;
};

class TimedEventGarageState : public TimedEventGarageStateBase
{
    void UpdateView(ContextOwner& screens) override;
};

class TimedEventEndedState : public TimedEventBaseState                // closes the event, and pays
{
    void OnEnter() override;
    bool IsEventDataValidForThisState(const TimedEventPtr&) const override { return true; }
};
