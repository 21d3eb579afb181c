#pragma once
// The player's experience, and the level that follows from it.
#include "data/Database.h"
#include "engine/Object.h"
#include "engine/OrderedMap.h"

struct ExperienceSaveData;

class PlayerManager : public Component
{
public:
    Signal<int> PlayerExperienceChangedEvent;          // the new total
    Signal<int> PlayerLevelChangedEvent;               // once for a gain of several levels, with the last

    void AddExperience(int amount);

    int GetCurrentExperience() const;
    int GetCurrentLevel() const { return GetCurrentLevel(GetCurrentExperience()); }
    bool IsMaxLevelReached() const { return GetCurrentLevel() >= GetMaxPlayerLevel(); }
    float GetRequiredExperience() const;               // for the next level; 1 at the top
    float GetPreviouslyRequiredExperience() const;     // for this level; 1 at the first and at the top
    float GetExperienceRatio() const;                  // 0 to 1 within this level

    static int GetCurrentLevel(int xp);
    static std::optional<int> GetRequiredExperienceForLevel(int level);
    static int GetMaxPlayerLevel();
    static int GetMaxExperience();
    static int ClampMaxXP(int value);

    // Spare: spare/Player.cpp
    void ResetLevel();

    template<class T>
    static std::vector<const T*> GetAvailableDbItems(const OrderedMap<int, int>& countsById)
    {
        std::vector<const T*> rows;
        for (const auto& [id, count] : countsById)
            if (const T* row = BaseModel::GetById<T>(id); row && count >= 1)
                rows.push_back(row);
        return rows;
    }

private:
    void Awake() override;

    ExperienceSaveData* m_saves = nullptr;
};
