#pragma once
#include "core/SaveData.h"

// Who the player is to the game server and to a social network.
struct UserProfileSaveData : SaveDataBase
{
    std::string name = "User", avatarName = "user";
    std::optional<std::string> svLoginToken, svUserId;                 // of the game server
    std::string svAudience;                            // which one that is: Protocol::audience
    std::string fbName = "Facebook User";
    std::optional<std::string> fbLoggedUserId, fbLoggedUserToken;
    int gameVersion = 0;                               // linear; the last one seen
    bool isApart = false;                              // in the server's copy: of his career there, not of the one at home
    bool gameUpdated = false;                          // it has grown since the player was told what is new

    bool IsFBAttachedToProfile() const { return fbLoggedUserId && !fbLoggedUserId->empty(); }
    void SetUserProfile(const std::string& token, const std::string& userId, const std::string& audience);
    void SetFBLoggedData(const std::string& userId, const std::string& token);
    void SetFBName(const std::string& newName);
    void SetGameVersion(int linearVersion);
    void SetGameUpdatedState(bool updated);

    void SetFBFrom(const UserProfileSaveData& other);  // neither of these two saves
    void HideUserDataAndSetFBName(const std::string& newName);
};
