#pragma once
// Reads the server's answers into a result or an error, and tells the player of the error.
#include "foundation/RecordJson.h"
#include "persistence/server/Answers.h"
#include <functional>

class ContextOwner;
class UIModalWindowContext;
struct WebAnswer;

using OnServerError = std::function<void(const ServerError& error)>;

struct GameErrors
{
    static constexpr const char* TOKEN_NULL = "null_token";
    static constexpr const char* TOKEN_INVALID = "login_token_invalid";
    static constexpr const char* WRONG_VERSION = "wrong_version";
    static constexpr const char* GHOST_EMPTY = "ghost_empty";
    static constexpr const char* INTERNAL_ERROR = "internal_error";
    static constexpr const char* TEMPORARY_UNAVAILABLE = "temporary_unavailable";
    static constexpr const char* BAD_REQUEST = "bad_request";
    static constexpr const char* NOT_FOUND = "not_found";
    static constexpr const char* SERVER_FULL = "server_full";
    static constexpr const char* USER_STATE_CHANGED = "user_state_changed";    // the copy is one that the game has not seen
    static constexpr const char* TE_MIGRATION_ERROR = "te_migration_error";
    static constexpr const char* OFFLINE = "offline";
    static constexpr const char* TE_CONNECTION_ERROR = "te_connection_error";
    static constexpr const char* TE_ACCESS_DENIED = "te_access_denied";
    static constexpr const char* TE_NO_ACTIVE_EVENT = "te_no_active_event";
    static constexpr const char* TE_STAGE_WRONG = "te_stage_wrong";
    static constexpr const char* TE_DAY_WRONG = "te_event_day_wrong";
    static constexpr const char* TE_SOFT_NOT_ENOUGH = "te_soft_not_enough";
    static constexpr const char* TE_HARD_NOT_ENOUGH = "te_hard_not_enough";
    static constexpr const char* TE_TICKETS_NOT_ENOUGH = "te_tickets_not_enough";
    static constexpr const char* ERROR_CODE_OFFLINE = "1";
    static constexpr const char* ERROR_CODE_MP_BANNED = "2";
    static constexpr const char* ERROR_MESSAGE_PREFIX = "#error_";
    static constexpr int OFFLINE_CODE = 999, TE_CONNECTION_ERROR_CODE = 701, TE_ACCESS_DENIED_CODE = 702,
                         TE_NO_ACTIVE_EVENT_CODE = 710, TE_STAGE_WRONG_CODE = 711, TE_DAY_WRONG_CODE = 712,
                         TE_SOFT_NOT_ENOUGH_CODE = 720, TE_HARD_NOT_ENOUGH_CODE = 721, TE_TICKETS_NOT_ENOUGH_CODE = 722;

    static constexpr JsonLimits mostOfAnswer{.text = longestText, .list = 500, .values = 50'000};

    // The envelope's result; nothing when it has none, or one that is not valid.
    template<class T>
    static std::optional<T> ReadResult(std::string_view responseText)
    {
        JsonLimits limits = mostOfAnswer;
        if (std::is_same_v<T, ServerAuthenticationResponse>)
            limits.text = SIZE_MAX;                    // a profile is one text
        std::optional<T> result = JSON::TryParseNodeObject<std::optional<T>>(responseText, "d", false, limits).value_or(std::nullopt);
        if constexpr (requires { result->IsNotValid(); })
            if (result && result->IsNotValid())
                return std::nullopt;
        return result;
    }

    // The envelope's error.
    static std::optional<RestError> ReadRefusal(std::string_view responseText)
    {
        return JSON::TryParseNodeObject<RestError>(responseText, "e", false, mostOfAnswer);
    }

    // Calls one of the two; either may be empty.
    template<class T>
    static void HandleServerRestError(std::string_view responseText, const std::function<void(const T&)>& onSuccess,
                                      const OnServerError& onFailed)
    {
        const std::optional<T> result = ReadResult<T>(responseText);
        if (result && onSuccess)
            onSuccess(*result);
        else if (!result && onFailed)
            onFailed(GetExceptionFromServerData(responseText));
    }

    static ServerError GetExceptionFromServerData(std::string_view responseText);
    static ServerError HandleSystemError(const WebAnswer& failure);

    static std::string ForLog(std::string_view responseText);          // its beginning, without whatever may be a token
    static std::string ForLog(const WebAnswer& failure);

    // Let go of your InterfaceLock first. `prefix` names the request in the log. No screens: those of the present state.
    static void ShowWindow(ContextOwner* screens, const ServerError& error, std::string_view prefix);
    static UIModalWindowContext* ShowServerInternalError(std::string_view okKey, std::string_view cancelKey,
                                                         std::function<void()> onOk, std::function<void()> onCancel);
};
