#pragma once
#include "campaign/StageMetaWrapper.h"
#include "timedevents/TimedEvent.h"

// A stage of an event as a race: with the event's car and its kind of roads. It has its own copy of the stage's record.
class TimedEventStageMetaWrapper : public StageMetaWrapper
{
public:
    // `stage` is one of `event`. Null, and logged, when this game lacks the stage's record.
    static std::shared_ptr<TimedEventStageMetaWrapper> Create(const TimedEventStage& stage, TimedEventPtr event);

    const TimedEventStage& stage() const { return m_stage; }
    const TimedEventPtr& timedEvent() const { return m_timedEvent; }
    void OnSelect(ContextOwner& screens);              // opens its preview

private:
    TimedEventStageMetaWrapper(const StageMetaVask& record, const TimedEventStage& stage, TimedEventPtr event);

    const TimedEventStage& m_stage;
    TimedEventPtr m_timedEvent;
};
