/*
 * Turns an event's stage into a race: Create refuses a stage without a record, the constructor
 * adds what the event decides, and OnSelect opens the preview.
 */
#include "timedevents/TimedEventStageMetaWrapper.h"
#include "engine/Log.h"
#include "timedevents/TimedEventView.h"

std::shared_ptr<TimedEventStageMetaWrapper> TimedEventStageMetaWrapper::Create(const TimedEventStage& stage, TimedEventPtr event)
{
    if (!stage.GetStageMeta())
    {
        LogWarning(fmt::format("[TE] Event {} has the stage {}, which this game lacks", event->id, stage.meta->stageId));
        return nullptr;
    }
    // A copy, so that the event's rating does not alter the shared record.
    StageMetaVask record = *stage.GetStageMeta();
    record.requiredRating = stage.meta->stageRequiredRating;
    return std::shared_ptr<TimedEventStageMetaWrapper>(new TimedEventStageMetaWrapper(record, stage, std::move(event)));
}

// The base reads the car before `event` is moved away. m_timedEvent then keeps alive the stage
// that m_stage refers to.
TimedEventStageMetaWrapper::TimedEventStageMetaWrapper(const StageMetaVask& record, const TimedEventStage& stage, TimedEventPtr event)
    : StageMetaWrapper(record, RaceType::TimedEvent, event->carId()), m_stage(stage), m_timedEvent(std::move(event))
{
    orderInView = stage.meta->number;
    isSecondRace = stage.CanRaceAsSecondRaces();
    eventTrackData = m_timedEvent->meta->trackCustomData;
}

void TimedEventStageMetaWrapper::OnSelect(ContextOwner& screens)
{
    TimedEventView::ShowRacePreview(screens, std::static_pointer_cast<TimedEventStageMetaWrapper>(shared_from_this()));
    SendSelectEvent();
}
