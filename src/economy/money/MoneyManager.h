#pragma once
// Coins are soft, gold is hard. Each game space has a wallet:
//
//     MoneyManager::main().AddSoft(500);              // the player's own progress
//     MoneyManager::current().totalHard()             // a screen or a rule that also serves timed events
#include "core/GameSpace.h"
#include "engine/Object.h"

struct IMoneySaveData;
enum class CostType : int;

// A wallet. It keeps no totals of its own: they stand in its record. What answers false has changed nothing.
class IGameMoney
{
public:
    Signal<int> SoftChangedEvent, HardChangedEvent;    // the new total
    Signal<> SoftIncreasedEvent, SoftDecreasedEvent;

    void Init(IMoneySaveData& record) { m_moneySaveData = &record; }   // until then it is empty and stays so
    int totalSoft() const;
    int totalHard() const;
    bool IsEnoughSoft(int value) const { return value >= 1 && totalSoft() >= value; }  // a price of 0 is never affordable
    bool IsEnoughHard(int value) const { return value >= 1 && totalHard() >= value; }

    bool AddSoft(int value);
    bool SubSoft(int value);                           // 0 is accepted
    void SetSoft(int value);
    bool AddHard(int value);
    bool SubHard(int value);                           // 0 is refused
    void SetHard(int value);
    bool Sub(CostType costType, int value);            // only Gold and Soft
    static int ConvertMoney(int value, CostType from, CostType to);

    // Spare: spare/Player.cpp
    GameSpaceType space() const;

private:
    IMoneySaveData* m_moneySaveData = nullptr;
};

class MoneyManager : public Component
{
public:
    Signal<int> SoftChangedEvent, HardChangedEvent;    // of whichever wallet
    Signal<> SoftIncreasedEvent, SoftDecreasedEvent;   // of the main one

    static IGameMoney& main();
    static IGameMoney* timedEvent();                   // of the last event that the server has told of
    static IGameMoney* Get(GameSpaceType space) { return space == GameSpaceType::TimedEvent ? timedEvent() : &main(); }
    static IGameMoney& current();                      // throws in the space of an event that has no wallet

private:
    void Awake() override;

    IGameMoney m_main;
    Subscription m_eventSoftChanged, m_eventHardChanged;
};
