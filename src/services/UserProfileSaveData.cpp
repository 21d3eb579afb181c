/*
 * Updates the identity and version fields of the profile. The setters save at once, and those that
 * compare first skip the save when nothing differs, while the two bulk changes at the end leave it
 * to their caller.
 */
#include "services/UserProfileSaveData.h"

DESCRIBE(UserProfileSaveData, STORED_AS("SaveData.UserProfileSaveData"), BASE(SaveDataBase), FIELD(name), FIELD(avatarName),
         FIELD(svLoginToken), FIELD(svUserId), FIELD(fbName), FIELD(fbLoggedUserId), FIELD(fbLoggedUserToken), FIELD(gameVersion),
         FIELD(gameUpdated), FIELD(svAudience), FIELD(isApart));

void UserProfileSaveData::SetUserProfile(const std::string& token, const std::string& userId, const std::string& audience)
{
    if (svLoginToken == token && svUserId == userId && svAudience == audience)
        return;
    svAudience = audience;
    svLoginToken = token;
    svUserId = userId;
    Save();
}

void UserProfileSaveData::SetFBLoggedData(const std::string& userId, const std::string& token)
{
    fbLoggedUserId = userId;
    fbLoggedUserToken = token;
    Save();
}

void UserProfileSaveData::SetFBName(const std::string& newName)
{
    fbName = newName;
    Save();
}

void UserProfileSaveData::SetGameVersion(int linearVersion)
{
    if (gameVersion == linearVersion)
        return;
    // Set only by a rising version, and kept until SetGameUpdatedState clears it: 120 to 125 sets
    // it, 125 back to 120 leaves it as it was.
    gameUpdated |= gameVersion < linearVersion;
    gameVersion = linearVersion;
    Save();
}

void UserProfileSaveData::SetGameUpdatedState(bool updated)
{
    if (std::exchange(gameUpdated, updated) != updated)
        Save();
}

void UserProfileSaveData::SetFBFrom(const UserProfileSaveData& other)
{
    fbLoggedUserId = other.fbLoggedUserId;
    fbLoggedUserToken = other.fbLoggedUserToken;
    fbName = other.fbName;
}

void UserProfileSaveData::HideUserDataAndSetFBName(const std::string& newName)
{
    fbName = newName;
    // Built from the name just set, so "Player 7" gives "ID-from:Player 7". It is not empty, so
    // IsFBAttachedToProfile still holds.
    fbLoggedUserId = "ID-from:" + fbName;
    name = avatarName = "";
    svLoginToken = svUserId = fbLoggedUserToken = svAudience = "";
}
