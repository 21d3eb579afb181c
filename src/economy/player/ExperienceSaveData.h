#pragma once
#include "core/SaveData.h"

struct ExperienceSaveData : SaveDataBase               // the level follows from the experience
{
    int exp = 0;
    std::vector<int> rewardedLevels;
    int reachedLevel = 0;                              // by the game's own table, whatever a visited server asks for a level

    void SetExperience(int value);
    bool IsLevelRewarded(int level) const;
    void SetLevelRewarded(int level);
    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Player.cpp
    void Reset();

private:
    void NoteLevel();
};
