// The service's life: what it listens to, and the look at the timers once a second.
#include "economy/upgrades/UpgradeService.h"
#include "core/GameSpace.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "flow/ContextOwner.h"
#include "flow/States.h"
#include "guidance/Guidance.h"
#include "persistence/PersistenceEvents.h"
#include "store/StoreEvents.h"

// Asking for the timed event while none is set gives the main game, so callers get a usable
// service either way.
IUpgradeService& UpgradeService::Get(GameSpaceType space)
{
    return space == GameSpaceType::TimedEvent && timedEvent ? *timedEvent : main;
}

IUpgradeService& UpgradeService::current()
{
    return Get(GameSpace::current);
}

void UpgradeService::Awake()
{
    main.Init();
    PrepareMechanicsSaveData();
    m_subscriptions += GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](auto&) { CheckProcess(); });
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    m_subscriptions += GlobalEventSystem<SubscribeChangeEvent>::Subscribe([this](auto&) { SendMechanicsCountChangedEvent(); });
    m_subscriptions += GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto& vip) { OnVIPChanged(vip.newLevel, vip.oldLevel); });
    m_subscriptions += GlobalEventSystem<CarSaleEvent>::Subscribe([this](const CarSaleEvent& sale)
    {
        FreeAllMechanicsByCar(sale.id);
        UninstallAllUpgradeForCar(sale.id);
        CheckProcess();
    });
    m_subscriptions += States::EnterToNewStateEvent.Subscribe([this](BaseState& state)
    {
        if (state.belongsToWorldMap)
        {
            // CheckProcess has to go before the timer. The tick ignores what UpdateOwnedCars
            // returns, so if it delivered first, CheckProcess would find nothing due and would not
            // call for the notice.
            CheckProcess();
            StartUpgradeTimer();
        }
        else if (state.disableAllocActions)            // what falls due in a race waits for its end
            StopUpgradeTimer();
    });
}

void UpgradeService::Load()
{
    main.Load();
    if (timedEvent)
        timedEvent->Load();
    PrepareMechanicsSaveData();
}

void UpgradeService::StartUpgradeTimer()
{
    // Stopping first keeps a second call from leaving two ticks running side by side.
    StopUpgradeTimer();
    m_tick = Tick();
}

Task UpgradeService::Tick()
{
    for (;;)
    {
        UpdateOwnedCars();
        UpgradeTimerChangeEvent.Raise(1);
        co_await Seconds(1);
    }
}

void UpgradeService::CheckProcess()
{
    if (UpdateOwnedCars())
        ShowProcessUpgradesSoon();
}

// The state may change during the half second, so whether a notice fits is decided after the wait,
// in ShowProcessUpgrades.
Task UpgradeService::ShowProcessUpgradesSoon()
{
    co_await Seconds(0.5f);
    ShowProcessUpgrades();
}

// Works only on the world map with a screen owner present, and returns false otherwise. Forcibly
// opens the mechanics at once; without it a notice is queued, unless the details are already shown
// or no car has a part in process or processed.
bool UpgradeService::ShowProcessUpgrades(bool forcibly)
{
    ContextOwner* screens = States::current && States::current->belongsToWorldMap ? ContextOwner::current() : nullptr;
    if (!screens)
        return false;
    if (forcibly)
    {
        UpgradeScreens::ShowMechanics(*screens);
        return true;
    }
    if (UpgradeScreens::AreDetailsShown(*screens) ||
        !HasAnyUpgradesInState(ALL_CARS, {CarUpgradeState::Processed, CarUpgradeState::InProcess}))
        return false;
    GameNotifyManager::Add<GameEvent_UpgradeComplete>();
    return true;
}
