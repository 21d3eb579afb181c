#pragma once
#include "core/SaveData.h"

struct VIPLevelState
{
    int level = 0;
    bool isPermanent = false;
    int64_t savedTimerEstimate = 0;                    // seconds that were left when a higher level covered it
    int64_t savedTimerDuration = 0;                    // seconds of that whole timer

    void SaveTimer(int64_t duration, int64_t estimate);
    void AddTimeDuration(bool permanent, int64_t duration);
    void SetPermanent(bool flag) { isPermanent = flag; }
};

struct VIPStateSaveData : SaveDataBase                 // none of its operations saves
{
    int vipScore = 0;                                  // only stored
    std::vector<VIPLevelState> vipStatuses;            // the levels that the player holds, the current one last

    VIPLevelState* currentVIPState() { return vipStatuses.empty() ? nullptr : &vipStatuses.back(); }
    int currentVIPLevel() const { return vipStatuses.empty() ? 0 : vipStatuses.back().level; }
    void AddVIPLevel(int level) { vipStatuses.push_back({.level = level}); }
    VIPLevelState& GetOrCreateVIPLevel(int level);
};
