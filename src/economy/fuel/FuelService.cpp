#include "economy/fuel/FuelService.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "engine/Time.h"
#include "flow/States.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "store/Store.h"

void FuelServiceBase::Init(IFuelSaveData& state, std::string timerName, int restoreFuelSeconds)
{
    m_state = &state;
    m_timerName = std::move(timerName);
    m_restoreFuelSeconds = restoreFuelSeconds;
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { SendChangedEvent(); });
    Regenerate();                                      // before any screen sees the tank
}

int64_t FuelServiceBase::remainingTimeToRestoreNextFuel() const
{
    return Service<TimeTracker>().GetTimeLeft(m_timerName, GetFuelAddPeriodInSeconds());
}

int64_t FuelServiceBase::remainingTimeToRestoreFuelToMax() const
{
    return isFuelFull() ? 0 : remainingTimeToRestoreNextFuel() + int64_t(remainingFuel() - 1) * GetFuelAddPeriodInSeconds();
}

void FuelServiceBase::ChangeFuel(int fuelDelta, bool clampMax)
{
    if (fuelDelta == 0 || isFreeFuel())
        return;
    m_state->AddFuel(fuelDelta, clampMax);
    KeepTimerWhileNotFull();
    SendChangedEvent();
}

void FuelServiceBase::RestoreFullFuel()
{
    if (isFuelFull())
        return;
    m_state->AddFuel(remainingFuel(), true);
    KeepTimerWhileNotFull();
    SendChangedEvent();
}

void FuelServiceBase::UpgradeMaxFuel(int amount)
{
    if (amount <= 0)
        return;
    m_state->UpgradeFuelMax(amount);
    SetFuelFull();
    Service<TimeTracker>().RemoveTimer(m_timerName);
    SendChangedEvent();
}

void FuelServiceBase::KeepTimerWhileNotFull()
{
    TimeTracker& timers = Service<TimeTracker>();
    if (isFuelFull())
        timers.RemoveTimer(m_timerName);
    else if (!timers.HasTimer(m_timerName))
        timers.SetupTimer(m_timerName, GetFuelAddPeriodInSeconds());
}

void FuelServiceBase::Update()
{
    if (Time::RealTime() < m_nextLook)
        return;
    m_nextLook = Time::RealTime() + fuelUpdatePeriod;
    Regenerate();
}

void FuelServiceBase::Regenerate()
{
    KeepTimerWhileNotFull();
    if (isFuelFull())
        return;
    NextTimeLeftChangedEvent.Raise(remainingTimeToRestoreNextFuel());
    TimeTracker& timers = Service<TimeTracker>();
    const int64_t period = GetFuelAddPeriodInSeconds(), units = timers.GetElapsedTime(m_timerName) / period;
    if (units < 1)
        return;
    m_state->AddFuel(ClampAmount(units), true);
    timers.ShiftTimerStart(m_timerName, units * period);       // what has passed of the next period still counts
    KeepTimerWhileNotFull();
    SendChangedEvent();
    OnRegenerated();
}

// The tank of the main game

void FuelService::Awake()
{
    Init(Record<FuelStateSaveData>(), TimerNames::FUEL, int(GlobalParams::instance().fuelParams.restoreFuelMinutes * 60));
    m_stateEntered = States::EnterToNewStateEvent.Subscribe([this](BaseState& state)
    {
        if (state.belongsToWorldMap)
            ReturnPaidForRace();
    });
}

void FuelService::PayForRace(int units)
{
    if (isFreeFuel())
        return;
    Record<FuelStateSaveData>().paidForRace = units;   // the tank saves it
    ChangeFuel(-units);
}

void FuelService::ReturnPaidForRace()
{
    ChangeFuel(std::exchange(Record<FuelStateSaveData>().paidForRace, 0));
}

void FuelService::OnRaceBegan()
{
    Record<FuelStateSaveData>().paidForRace = 0;
    Record<FuelStateSaveData>().Save();
}

int FuelService::GetFuelForRace(RaceType raceType)
{
    const auto& costs = GlobalParams::instance().fuelParams;
    switch (raceType)
    {
    case RaceType::XRace: return costs.fuelForXRace;
    case RaceType::MonoRace: return costs.fuelForMonoRace;
    case RaceType::RandomRace: return costs.fuelForRandomRace;
    case RaceType::FreeRace: return costs.fuelForFreeRace;
    case RaceType::TimedEvent: return costs.fuelForTimedEvent;
    case RaceType::FreeRide: return costs.fuelForFreeRide;
    default: return costs.fuelForRace;
    }
}

bool FuelService::isFreeFuel() const
{
    return SubscriptionManager::advantages().freeFuel;
}

void FuelService::AddStoreItems(const StoreItemMetaVask& item)
{
    switch (item.fuelBonusType)
    {
    case FuelBonusType::RefuelToMax: SetFuelFull(); break;
    case FuelBonusType::AddFuel: ChangeFuel(item.fuelBonus, false); break;
    case FuelBonusType::UpgradeMax: UpgradeMaxFuel(item.fuelBonus); break;
    case FuelBonusType::AddFuelToMax: ChangeFuel(item.fuelBonus, true); break;
    default: return;
    }
    GettingFuelBonusesEvent.Raise(item.fuelBonusType, item.costType);
}

RefuelRefusal FuelService::CheckRestoreFuelFromInventory() const
{
    if (isFuelFull())
        return RefuelRefusal::Full;
    if (isFreeFuel())
        return RefuelRefusal::FreeFuel;                // the item would go and the tank stay as it is
    return Service<Inventory>().IsEnough(InventoryIDs::FUEL, 1) ? RefuelRefusal::None : RefuelRefusal::NoFuelItem;
}

RefuelRefusal FuelService::RestoreFuelFromInventory()
{
    const RefuelRefusal refusal = CheckRestoreFuelFromInventory();
    if (refusal == RefuelRefusal::None && Service<Inventory>().Spend(InventoryIDs::FUEL, 1))
        ChangeFuel(1);
    return refusal;
}
