#pragma once
#include "core/SaveData.h"

struct ExperienceSaveData : SaveDataBase               // the level is not stored: it follows from the experience
{
    int exp = 0;
    std::vector<int> rewardedLevels;

    void SetExperience(int value);
    bool IsLevelRewarded(int level) const;
    void SetLevelRewarded(int level);
    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Player.cpp
    void Reset();
};
