/*
 * Two records for the store, with setters that assign their fields first and call Save last, so
 * that the request to write comes after the values it is for.
 */
#include "persistence/GeneralSaveData.h"

DESCRIBE(AppRatingSaveData, STORED_AS("SaveData.AppRatingSaveData"), BASE(SaveDataBase), FIELD(rating), FIELD(userResponse));
DESCRIBE(GeneralSaveData, STORED_AS("SaveData.GeneralSaveData"), BASE(SaveDataBase), FIELD(subscriptionRewardedDays),
         FIELD(rating), FIELD(userResponse), FIELD(storePrivilegesObtained));

void AppRatingSaveData::Set(int newRating, std::optional<std::string> response)
{
    rating = newRating;
    userResponse = std::move(response);
    Save();
}

void GeneralSaveData::SetStorePrivilegesState(bool obtained)
{
    storePrivilegesObtained = obtained;
    Save();
}
