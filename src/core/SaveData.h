#pragma once
// A record of the profile. Each feature has one of its own and changes it only through the record's operations:
//
//     struct MoneySaveData : SaveDataBase
//     {
//         int money = 30000;                          // what a new player has
//
//         void Add(int amount)
//         {
//             money += amount;
//             Save();
//         }
//     };
//
//     DESCRIBE(MoneySaveData, STORED_AS("SaveData.MoneySaveData"), BASE(SaveDataBase), FIELD(money));   // in the .cpp
//
// Its name stands in the list of SaveDataManager.cpp, with what a player loses with it. Names of records and fields are stored:
// they stay letter for letter.
// A text that may be absent is an optional, a map keeps its order: OrderedMap.
#include "engine/OrderedMap.h"
#include "engine/Signal.h"

class SaveDataManager;

struct ISaveData
{
    virtual ~ISaveData() = default;
    virtual void OnMigrate() = 0;                      // converts what an older version stored, and raises `version`
    virtual void OnLoad(SaveDataManager& profile) = 0; // then puts right what was read
    virtual void Save() = 0;                           // after every change that shall last; costs next to nothing
};

struct SaveDataBase : ISaveData
{
    int version = 1;

    void OnMigrate() override {}
    void OnLoad(SaveDataManager&) override {}
    void Save() override { DataInvalidatedEvent.Raise(*this); }
    void SetVersion(int value) { version = value; }

    static inline Signal<const SaveDataBase&> DataInvalidatedEvent;   // of all records, also of those outside the profile
};

// By stored name, such as "SaveData.MoneySaveData". Serialised, it is the text of a whole profile.
using SaveRecords = OrderedMap<std::string, std::unique_ptr<SaveDataBase>>;
