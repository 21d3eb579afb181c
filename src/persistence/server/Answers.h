#pragma once
// What the game server answers: {"d": result} or {"e": RestError}. Results of a feature lie in that feature's folder.
#include "engine/DateTime.h"
#include "engine/Utf8.h"
#include <algorithm>
#include <optional>
#include <string>

struct ServerError;

struct RestError
{
    int httpCode = 0;                  // the server's own number; need not be the status of the answer
    std::string code;                  // one of GameErrors'; upper and lower case differ
    std::string substatus, debugMessage;
    std::string guiMessage;            // never shown: the game has texts of its own

    ServerError GetException() const;
    std::string LowerCaseKey() const;  // of the text that explains its code
    std::string ToString() const;
};

// Why a request brought no result.
struct ServerError
{
    std::string message;               // for the log and simple windows
    std::optional<RestError> restError;        // none after a time-out, or when the answer had none

    bool Is(std::string_view code) const { return restError && restError->code == code; }
};

// A result that has this function is only passed on when it says no.
struct RestResultBase
{
    bool IsNotValid() const { return false; }
};

struct ServerPostResponse : RestResultBase
{
    static constexpr const char* CONFIRM = "confirm";

    std::string _type;

    bool IsConfirm() const { return _type == CONFIRM; }
};

struct ServerConfigResponseData        // stands in no envelope
{
    std::string server, cdnRoot;
    std::string dictionaryFilePath, stageFilePath, commonFilePath, imagesFilePath, localizationFilePath,
                carCustomizationFilePath;      // the lists of content, behind cdnRoot
    std::string brService;
    std::string tempRoot, eternalRoot; // between cdnRoot and the address of a ghost; of an avatar
    std::string tokenPrefix;           // all login tokens of this server begin so
    std::string proof;                 // its Signature of the caller's nonce and of `server`, a line each
};

struct ServerAuthenticationResponse    // to a sign-in, and to the download of the profile
{
    std::string _type;
    std::string svLoginToken, svUserId;
    std::string svUserState;           // the server's copy of the profile; empty: there is none
    std::string conflictingUserState;  // that of a second account, which has just met this one
    int identities = 0;                // that sign in to this account, one or more for each linked computer; 0: an older server
    int desiredAutoSynchronizationPeriodInSec = 0;

    bool IsConflict() const { return !conflictingUserState.empty(); }
    bool IsNotValid() const { return std::max(svLoginToken.size(), svUserId.size()) > longestText; }   // both are saved
};
