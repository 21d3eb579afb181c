/*
 * Gives the rest of the game a static view of the event that is on. The queries about the present
 * event fetch it from TimedEventManager on each call and keep nothing, so an answer can change
 * between two calls. With no event they fall back to an empty value: default bonuses, no car id,
 * an empty reward. Results and rewards are passed straight on to the manager.
 */
#include "timedevents/TimedEvents.h"
#include "core/Service.h"
#include "timedevents/TimedEventManager.h"

TimedEventRaceBonusesMeta TimedEvents::raceBonuses()
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    return event ? event->meta->raceBonuses : TimedEventRaceBonusesMeta();
}

std::optional<int> TimedEvents::carId()
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    return event && event->meta->car ? std::optional(event->carId()) : std::nullopt;
}

std::optional<int> TimedEvents::GetCarIdOf(const TimedEventMetaVask& event)
{
    return event.eventData.car ? std::optional(event.eventData.car->id) : std::nullopt;
}

bool TimedEvents::IsEventActive(const TimedEventMetaVask& event)
{
    const TimedEventPtr current = TimedEventManager::currentEventData();
    return current && current->id == event.id();
}

IGameMoney* TimedEvents::money()
{
    TimedEventManager* manager = DependencyInjector::Resolve<TimedEventManager>();
    // This points into the manager itself, so the caller neither owns it nor may use it after the
    // manager is gone.
    return manager ? &manager->moneyManager : nullptr;
}

DropReward TimedEvents::GetStageReward(int stageId)
{
    const TimedEventPtr event = TimedEventManager::currentEventData();
    return event ? event->GetStageReward(stageId) : DropReward();
}

void TimedEvents::RaceFinishAndSaveResult(const RaceSummary& summary)
{
    Service<TimedEventManager>().RaceFinishAndSaveResult(summary);
}

bool TimedEvents::AddHardReward(int gold, const std::string& transaction)
{
    Service<TimedEventManager>().AddHardReward(gold, transaction);
    return true;
}

bool TimedEvents::AddEventEndedReward(const PurchaseableStoreItem& car)
{
    return Service<TimedEventManager>().AddEventEndedReward(car);
}
