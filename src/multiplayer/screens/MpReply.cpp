/*
 * Shows a failed request in one of two ways: with the connection's own explanation if there is no
 * server error, otherwise with the HTTP code and a button for reporting a bug.
 */
#include "multiplayer/screens/MpReply.h"
#include "data/texts/LocDB.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Protocol.h"

UIModalWindowContext& ShowMpFailure(const ServerError& error, std::function<void()> onOk)
{
    constexpr const char* title = "#something_went_wrong_title";
    if (!error.restError)
        return *UIModalWindowContext::Show(title, Protocol::GetProtocol().whyOffline(), "#ui_ok", {}, std::move(onOk));

    UIModalWindowContext& dialog = *UIModalWindowContext::ShowFormat(title, "#ui_connection_error_code_message", "#ui_ok", {},
                                                                     std::to_string(error.restError->httpCode), std::move(onOk));
    // A reason without a text of its own leaves the general message with the code.
    if (const std::string reason = error.restError->LowerCaseKey(); LocDB::HasKey(reason))
        dialog.ShowDescription(LocDB::Get(reason));
    return dialog.ShowBugReportingButton(BugReportingManager::Source::Multiplayer);
}
