#pragma once
#include "core/SaveData.h"

struct IMoneySaveData                                  // of one game space
{
    virtual ~IMoneySaveData() = default;
    virtual int GetSoft() const = 0;
    virtual int GetHard() const = 0;
    virtual void SetSoft(int value) = 0;               // both save
    virtual void SetHard(int value) = 0;
};

struct MoneySaveData : SaveDataBase, IMoneySaveData
{
    int money, gold;

    MoneySaveData();                                   // with what the tuning gives a new player
    int GetSoft() const override { return money; }
    int GetHard() const override { return gold; }
    void SetSoft(int value) override;
    void SetHard(int value) override;
    void OnLoad(SaveDataManager& profile) override;

    // Spare: economy/spare/Player.cpp
    std::string ToString() const;
};
