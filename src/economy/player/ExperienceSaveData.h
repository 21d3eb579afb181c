#pragma once
#include "core/SaveData.h"

struct ExperienceSaveData : SaveDataBase               // the level follows from the experience
{
    int exp = 0;
    std::vector<int> rewardedLevels;
    int reachedLevel = 0;                              // the highest so far, whatever the table asks for it by now

    void SetExperience(int value);
    bool IsLevelRewarded(int level) const;
    void SetLevelRewarded(int level);
    void OnLoad(SaveDataManager& profile) override;

    // Spare: spare/Player.cpp
    void Reset();

private:
    void NoteLevel();
};
