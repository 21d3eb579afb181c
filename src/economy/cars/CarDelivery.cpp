/*
 * Makes a car the player's own and remembers it until a screen has shown it. FastDeliveryCar is
 * the one way in, both for a new car and for the timers that OnStart finds among the visible cars.
 */
#include "economy/cars/CarDelivery.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "persistence/Persistence.h"
#include "services/Statistics.h"

CarDelivery& CarDelivery::Get()
{
    if (CarDelivery* delivery = DynamicModelManager::Get<CarDelivery>())
        return *delivery;
    throw std::logic_error("The game has no CarDelivery");
}

bool CarDelivery::IsCarDelivering(int carId)
{
    const TimeTracker* tracker = DependencyInjector::Resolve<TimeTracker>();
    return tracker && tracker->HasTimer(MakeTimerName(carId));
}

int64_t CarDelivery::GetDeliveryTimer(int carId)
{
    // IsCarDelivering also covers a missing tracker, so the service is asked only when the timer
    // exists.
    return IsCarDelivering(carId) ? Service<TimeTracker>().GetTimeLeft(MakeTimerName(carId)) : -1;
}

void CarDelivery::OnStart()
{
    for (const int carId : CarServiceManager::allVisibleCarsIds())
        if (IsCarDelivering(carId))
            FastDeliveryCar(carId);
}

void CarDelivery::FastDeliveryCar(int carId)
{
    Service<TimeTracker>().RemoveTimer(MakeTimerName(carId));
    // Has to come before TrySetCarPurchased; afterwards the car would count as owned and the
    // unlocking would go unrecorded.
    if (!CarServiceManager::IsCarOwned(carId))
        Statistics::SetCarUnlocked(carId);
    CarServiceManager::TrySetCarPurchased(carId, true);
    SendCarDeliveredEvent(carId);
    Record<CarSelectionSaveData>().SetLastCarSelected(carId);
}

void CarDelivery::ResetDeliveryState(int carId)
{
    Service<TimeTracker>().RemoveTimer(MakeTimerName(carId));
    Statistics::ForgetCar(carId);
    CarServiceManager::TrySetCarPurchased(carId, false);
}

void CarDelivery::SendCarDeliveredEvent(int carId)
{
    // Queued before the event is raised, so a listener already finds the car pending and can
    // acknowledge it.
    m_pendingDeliveryNotifications.push_back(carId);
    OnCarDeliveredEvent.Raise(carId);
}

std::optional<int> CarDelivery::GetLastPendingDeliveryNotification() const
{
    return HasPendingDeliveryNotifications() ? std::optional(m_pendingDeliveryNotifications.back()) : std::nullopt;
}

void CarDelivery::ReceiveDeliveryNotification(std::optional<int> carId)
{
    // An empty optional equals no car, so nothing is erased. Only the first match goes: 5, 7, 5
    // without 5 leaves 7, 5.
    const auto found = std::find(m_pendingDeliveryNotifications.begin(), m_pendingDeliveryNotifications.end(), carId);
    if (found != m_pendingDeliveryNotifications.end())
        m_pendingDeliveryNotifications.erase(found);
}
