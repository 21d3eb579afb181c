/*
 * Presents the event's resources and car to the general economy as a wallet, a ticket counter and
 * a shop for parts. The manager pushes each event into the wallet and the parts, while the tickets
 * pick it up from TimedEventUpdatedEvent, which is raised after those two are up to date. Part
 * changes are collected in m_playerCarPrefs and reach the event's car profile only through
 * SaveCarPrefs, which must run before the profile is sent. Prices and ratings are looked up in the
 * event's metadata.
 */
#include "timedevents/TimedEventEconomy.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "timedevents/TimedEventManager.h"

// The wallet

TimedEventMoney::TimedEventMoney() : m_event(std::make_shared<TimedEvent>())
{
    Init(m_event->resources);
}

void TimedEventMoney::Update(const TimedEventPtr& event)
{
    // The event must not be null; UpdateState calls this only when there is one.
    m_event = event;
    Init(m_event->resources);
    SetHard(totalHard());
    SetSoft(totalSoft());
}

// Tickets

void TimedEventTicketsService::Awake()
{
    constexpr int secondsWithoutEvent = 3300;
    m_timedEvent = std::make_shared<TimedEvent>();
    Init(m_timedEvent->resources, TimerNames::TE_TIMER_TICKETS, secondsWithoutEvent);
    m_eventUpdated = GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([this](auto& news) { Load(news.eventFullData->eventData); });
    m_ticketsChanged = GlobalEventSystem<TimedEventResourcesTicketsChangedEvent>::Subscribe([this](auto& tickets)
    {
        CountChangedEvent.Raise(tickets.value, tickets.max);
    });
}

void TimedEventTicketsService::Load(const TimedEventPtr& event)
{
    // An event that is merely announced again must not restart the ticket timer. A null event
    // leaves the last one in place.
    if (!event || event == m_timedEvent)
        return;
    m_timedEvent = event;
    // A recovery time of zero is raised to one second, so the timer never gets an empty period.
    const int period = std::max(event->meta->tickets.oneRecoveryDurationInSeconds, 1);
    if (!event->resources.IsFuelFull())
    {
        // The timer goes by the server's wait, or it would add again what the server has counted while the game was closed.
        const int64_t wait = event->resources.ticketsTimeLeftSeconds;
        // With a period of 600 and a wait of 200, the start shifts by -400, which leaves 200
        // seconds to the next ticket. A wait of zero, or of a full period or more, keeps the
        // unshifted start.
        Service<TimeTracker>().SetupTimer(TimerNames::TE_TIMER_TICKETS, period);
        if (wait > 0 && wait < period)
            Service<TimeTracker>().ShiftTimerStart(TimerNames::TE_TIMER_TICKETS, wait - period);
    }
    Init(event->resources, TimerNames::TE_TIMER_TICKETS, period);
    SendChangedEvent();
}

int64_t TimedEventTicketsService::remainingTimeToRestoreNextFuel() const
{
    return int64_t(std::max(Service<TimedEventManager>().timeManager.ticketsTimeLeft(), 0.0f));
}

void TimedEventTicketsService::OnRegenerated()
{
    Service<TimedEventManager>().RequestState();
}

// Parts

std::span<const UpgradeName> TimedEventUpgradeService::currentlyAvailableUpgrades() const
{
    const std::span<const UpgradeName> ofEvent = TimedEventManager::GetCurrentlyAvailableUpgrades();
    return ofEvent.empty() ? availableUpgradeNames : ofEvent;
}

int TimedEventUpgradeService::CalculateSkipCost(float seconds) const
{
    return Service<UpgradeService>().main.CalculateSkipCost(seconds);
}

const TimedEventCarUpgradeLevelMeta* TimedEventUpgradeService::GetUpgradeMeta(const IUpgrade* row) const
{
    const TimedEventMeta* event = Service<TimedEventManager>().eventMeta();
    const UpgradeMetaVask* part = row ? row->upgradeMeta() : nullptr;
    // Any gap in the chain gives null, which the cost and the rating below turn into 0.
    return part && event && event->car ? event->car->GetUpgradeMeta(part->upgradeName, part->upgradeLevel) : nullptr;
}

int TimedEventUpgradeService::GetUpgradeCost(const IUpgrade* row) const
{
    const TimedEventCarUpgradeLevelMeta* part = GetUpgradeMeta(row);
    return part ? part->cost : 0;
}

int TimedEventUpgradeService::GetUpgradeRating(const IUpgrade* row) const
{
    const TimedEventCarUpgradeLevelMeta* part = GetUpgradeMeta(row);
    return part ? part->rating : 0;
}

void TimedEventUpgradeService::SaveCarPrefs(int)
{
    if (const TimedEventPtr event = TimedEventManager::currentEventData())
        event->carProfile.Init(event->carId(), event->GetCarRating(), &m_playerCarPrefs.upgrades);
}

void TimedEventUpgradeService::ForEachPurchasedCars(const std::function<void(const PlayerCarMetaVask&)>& handler) const
{
    // All cars are passed on, not just the player's own, in keeping with IsCarPurchased.
    for (const PlayerCarMetaVask* car : CarServiceManager::allCars())
        handler(*car);
}

void TimedEventUpgradeService::SetCarUpgrades(int carId, CarUpgrades upgrades)
{
    // UpdateState calls this for each event it takes, so part changes not yet saved into the
    // profile are overwritten.
    m_playerCarPrefs.carId = carId;
    m_playerCarPrefs.upgrades = std::move(upgrades);
}
