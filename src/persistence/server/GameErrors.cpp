/*
 * Describes the server's answers for reading and turns a failed request into a ServerError with a
 * text to show. A refusal found in the body becomes a RestError, whose GetException looks up the
 * text under LowerCaseKey and puts the RestError into the result, so that callers can still test
 * its code. ForLog shortens answers for the log.
 */
#include "persistence/server/GameErrors.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "engine/Log.h"
#include "engine/web/Web.h"
#include "foundation/Texts.h"
#include "persistence/Protocol.h"

DESCRIBE(RestError, FIELD(httpCode), FIELD(code), FIELD(substatus), FIELD(debugMessage), FIELD(guiMessage));
DESCRIBE(ServerPostResponse, FIELD(_type));
DESCRIBE(ServerConfigResponseData, FIELD(server), FIELD(cdnRoot), FIELD(dictionaryFilePath), FIELD(stageFilePath),
         FIELD(commonFilePath), FIELD(imagesFilePath), FIELD(localizationFilePath), FIELD(carCustomizationFilePath),
         FIELD(brService), FIELD(tempRoot), FIELD(eternalRoot), FIELD(tokenPrefix), FIELD(proof));
DESCRIBE(ServerAuthenticationResponse, FIELD(_type), FIELD(svLoginToken), FIELD(svUserId), FIELD(svUserState),
         FIELD(conflictingUserState), FIELD(identities), FIELD(desiredAutoSynchronizationPeriodInSec));

std::string RestError::LowerCaseKey() const
{
    // Two codes have keys that depend on the protocol in use. The others get the prefix:
    // "te_stage_wrong" becomes "#error_te_stage_wrong".
    if (code == GameErrors::OFFLINE)
        return Protocol::GetProtocol().whyOffline();
    if (code == GameErrors::SERVER_FULL && Protocol::GetProtocol().isOwnServer)
        return "#error_disk_full";
    return ToLower(GameErrors::ERROR_MESSAGE_PREFIX + code);
}

ServerError RestError::GetException() const
{
    const std::string key = code.empty() ? GameErrors::INTERNAL_ERROR : LowerCaseKey();
    // Where the key has no text, or an empty one, the number takes its place: with httpCode 701
    // the message gets "701".
    const std::string text = LocDB::HasKey(key) ? LocDB::Get(key) : "";
    return {FormatText(LocDB::Get("#ui_connection_error_code_message"), text.empty() ? std::to_string(httpCode) : text), *this};
}

std::string RestError::ToString() const
{
    return fmt::format("httpCode: {}, code: {}, substatus: {}, debugMessage: {}, guiMessage: {}", httpCode, code, substatus,
                       debugMessage, guiMessage);
}

ServerError GameErrors::GetExceptionFromServerData(std::string_view responseText)
{
    if (const std::optional<RestError> error = ReadRefusal(responseText))
        return error->GetException();
    LogWarning("[Game errors] - Fail to execute exception from data! Data - " + ForLog(responseText));
    return {"unknown_error"};
}

ServerError GameErrors::HandleSystemError(const WebAnswer& failure)
{
    // A failed connection is also searched for a refusal in its body. If there is none, the result
    // is "unknown_error" without a RestError. Other failures keep the error text of the web
    // request.
    const bool isTransportError = failure.result == WebResult::Answered || failure.result == WebResult::ConnectionFailed;
    return isTransportError ? GetExceptionFromServerData(failure.body) : ServerError{failure.error};
}

std::string GameErrors::ForLog(std::string_view responseText)
{
    constexpr size_t mostBytes = 200;
    constexpr std::string_view word = "token";         // whatever the form of the text is, a token comes behind its name
    const std::string_view shown = responseText.substr(0, mostBytes);
    // Upper and lower case are alike here, and all behind the first match is dropped:
    // {"svLoginToken":"abc"} is logged as {"svLoginToken ***.
    const auto name = std::ranges::search(shown, word, {}, [](unsigned char c) { return char(std::tolower(c)); });
    if (!name.empty())
        return std::string(shown.begin(), name.end()) + " ***";
    return std::string(shown) + (shown.size() < responseText.size() ? "..." : "");
}

std::string GameErrors::ForLog(const WebAnswer& failure)
{
    return failure.error.empty() ? fmt::format("status {} {}", failure.status, ForLog(failure.body)) : failure.error;
}
