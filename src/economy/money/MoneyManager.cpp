/*
 * Moves coins and gold in and out of wallets and tells listeners of the new totals. Each change
 * ends in SetSoft or SetHard, which write to the wallet's record first and raise the event
 * afterwards, so a listener reads the new total. MoneyManager owns the main wallet and passes on
 * its signals, together with the changes reported for timed events. A wallet needs Init before it
 * can hold anything.
 */
#include "economy/money/MoneyManager.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"
#include "economy/money/MoneySaveData.h"
#include "persistence/Persistence.h"
#include "timedevents/TimedEvents.h"
#include "timedevents/TimedEventsEvents.h"

int IGameMoney::totalSoft() const
{
    return m_moneySaveData ? m_moneySaveData->GetSoft() : 0;
}

int IGameMoney::totalHard() const
{
    return m_moneySaveData ? m_moneySaveData->GetHard() : 0;
}

bool IGameMoney::AddSoft(int value)
{
    if (value < 1 || !m_moneySaveData)
        return false;
    // SoftChangedEvent is raised inside this call, so it comes before SoftIncreasedEvent.
    SetSoft(AddAmounts(totalSoft(), value));
    SoftIncreasedEvent.Raise();
    return true;
}

bool IGameMoney::SubSoft(int value)
{
    // A negative value would add coins, so it is refused. Without a record the total is 0 and any
    // real price fails here.
    if (value < 0 || totalSoft() < value)
        return false;
    SetSoft(totalSoft() - value);
    SoftDecreasedEvent.Raise();
    return true;
}

void IGameMoney::SetSoft(int value)
{
    if (!m_moneySaveData)
        return;
    // A negative total is stored as 0, and the event reports what the record then holds, not the
    // value passed in.
    m_moneySaveData->SetSoft(std::max(value, 0));
    SoftChangedEvent.Raise(totalSoft());
}

bool IGameMoney::AddHard(int value)
{
    if (value < 1 || !m_moneySaveData)
        return false;
    SetHard(AddAmounts(totalHard(), value));
    return true;
}

bool IGameMoney::SubHard(int value)
{
    // Also turns away 0 and negative values; subtracting a negative one would add gold.
    if (!IsEnoughHard(value))
        return false;
    SetHard(totalHard() - value);
    return true;
}

void IGameMoney::SetHard(int value)
{
    if (!m_moneySaveData)
        return;
    m_moneySaveData->SetHard(std::max(value, 0));
    HardChangedEvent.Raise(totalHard());
}

bool IGameMoney::Sub(CostType costType, int value)
{
    // A price of 0 succeeds in coins but fails in gold, as SubSoft and SubHard differ on it. Any
    // other cost type gives false.
    return costType == CostType::Gold ? SubHard(value) : costType == CostType::Soft && SubSoft(value);
}

// From Gold to Soft divides by the rate, and the way back multiplies.
int IGameMoney::ConvertMoney(int value, CostType from, CostType to)
{
    const int rate = GlobalParams::instance().money.currencyExchangeRate;
    // The division drops the remainder: at a rate of 10, 25 becomes 2. A rate of 0 gives 0 and
    // avoids dividing by zero.
    if (from == CostType::Gold && to == CostType::Soft)
        return rate == 0 ? 0 : value / rate;
    // Multiplied in 64 bits, since the product may not fit an int before it is clamped.
    if (from == CostType::Soft && to == CostType::Gold)
        return ClampAmount(int64_t(value) * rate);
    return value;
}

IGameMoney& MoneyManager::main()
{
    return Service<MoneyManager>().m_main;
}

IGameMoney* MoneyManager::timedEvent()
{
    return TimedEvents::money();
}

IGameMoney& MoneyManager::current()
{
    if (IGameMoney* wallet = Get(GameSpace::current))
        return *wallet;
    throw std::logic_error("The timed event has no wallet");
}

void MoneyManager::Awake()
{
    m_main.Init(Record<MoneySaveData>());
    m_main.HardChangedEvent.Add([this](int total) { HardChangedEvent.Raise(total); });
    m_main.SoftChangedEvent.Add([this](int total) { SoftChangedEvent.Raise(total); });
    m_main.SoftIncreasedEvent.Add([this] { SoftIncreasedEvent.Raise(); });
    m_main.SoftDecreasedEvent.Add([this] { SoftDecreasedEvent.Raise(); });
    // Timed event wallets are not hooked up directly; their new totals arrive as global events.
    m_eventSoftChanged =
        GlobalEventSystem<TimedEventResourcesSoftChangedEvent>::Subscribe([this](auto& event) { SoftChangedEvent.Raise(event.value); });
    m_eventHardChanged =
        GlobalEventSystem<TimedEventResourcesHardChangedEvent>::Subscribe([this](auto& event) { HardChangedEvent.Raise(event.value); });
}
