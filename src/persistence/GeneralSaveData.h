#pragma once
#include "core/SaveData.h"

// What the player answered when asked to rate the game.
struct AppRatingSaveData : SaveDataBase
{
    int rating = 0;                                    // 0: none given
    std::optional<std::string> userResponse;

    void Set(int newRating, std::optional<std::string> response);

    // Spare
    bool isAppRated() const { return rating > 0; }
};

struct GeneralSaveData : SaveDataBase
{
    int subscriptionRewardedDays = 0;
    int rating = 0;
    std::optional<std::string> userResponse;
    bool storePrivilegesObtained = false;              // what players of this store get, once for each profile

    void SetStorePrivilegesState(bool obtained);

    // Spare: spare/Records.cpp
    void Set(int newRating, std::optional<std::string> response);
};
