#pragma once
// Hands a new car to the player, at once. Only older profiles have delivery timers; they end when the game starts.
#include "core/DynamicModel.h"
#include <optional>
#include <string>

class CarDelivery : public DynamicModel
{
public:
    Signal<int> OnCarDeliveredEvent;                   // the car

    static CarDelivery& Get();
    static std::string MakeTimerName(int carId) { return std::to_string(carId) + "CarDeliv"; }
    static bool IsCarDelivering(int carId);
    static int64_t GetDeliveryTimer(int carId);        // seconds left; -1 without a timer

    void FastDeliveryCar(int carId);
    void ResetDeliveryState(int carId);                // takes the car away again, for the lesson on buying one

    // Cars that have come and that no screen has shown yet; not saved.
    void SendCarDeliveredEvent(int carId);
    bool HasPendingDeliveryNotifications() const { return !m_pendingDeliveryNotifications.empty(); }
    std::optional<int> GetLastPendingDeliveryNotification() const;
    void ReceiveDeliveryNotification(std::optional<int> carId);
    void ReceiveAllDeliveryNotifications() { m_pendingDeliveryNotifications.clear(); }

    void OnStart() override;

private:
    std::vector<int> m_pendingDeliveryNotifications;
};
