// What the player is told when the server refuses.
#include "account/Account.h"
#include "data/texts/LocDB.h"
#include "engine/Log.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Protocol.h"
#include "services/Constants.h"

// Back does not close it, so its buttons have to.
static UIModalWindowContext* AskAboutError(ContextOwner& screens, std::string_view title, std::string_view message, std::string_view ok,
                                           std::function<void()> onOk)
{
    // The callbacks run long after this function has returned and hold the owner by reference, so
    // the owner must outlive the window.
    const auto close = [&screens] { screens.Hide<UIModalWindowContext>(); };
    // The OK path closes this window before it runs onOk. The close goes by type, so in the other
    // order it could hit a window that onOk has just opened. Cancel only closes.
    return &UIModalWindowContext::Show(title, message, ok, "#ui_cancel", [close, onOk] { close(); onOk(); }, close, &screens)
                ->SetCancelableByButtonOnly(true);
}

// The first match wins, from the special cases to the general: no details at all, a missing or
// refused token, an old version, no connection, a code that has a text of its own, and last the
// bare HTTP number.
static UIModalWindowContext* ShowWindowOfError(ContextOwner& screens, const std::optional<RestError>& error)
{
    const auto tell = [&](std::string_view title, std::string_view message)
    {
        return UIModalWindowContext::Show(title, message, "#ui_ok", &screens);
    };
    if (!error)
        return tell("#something_went_wrong_title", "#something_went_wrong_message");
    // TOKEN_NULL means two things here. Offline it is told as a connection trouble with the
    // reason; online it falls through to the next test, which offers to sign in.
    if (error->code == GameErrors::TOKEN_NULL && !Protocol::GetProtocol().IsOnline())      // he gets one with the connection
        return tell("#ui_connection_title", Protocol::GetProtocol().whyOffline());
    if (error->code == GameErrors::TOKEN_NULL || error->code == GameErrors::TOKEN_INVALID)
        return AskAboutError(screens, "#ui_authorization required_title", "#ui_authorization required_message",
                             "#ui_sync_for_mp_button", [&screens] { ProfileSync::SignIn(screens); });
    if (error->code == GameErrors::WRONG_VERSION)
    {
        const char *title = "#game_version_NeedForceUpdate_caption", *message = "#game_version_NeedForceUpdate_description";
        // The second button makes sense only where there is a page to open; else the same texts
        // come with a plain OK.
        return Constants::HasStorePage() ? AskAboutError(screens, title, message, Constants::StoreName, Constants::OpenStorePage)
                                         : tell(title, message);
    }
    if (error->code == GameErrors::OFFLINE)
        return tell("#ui_connection_title", error->LowerCaseKey());
    // The key with the prefix goes first, the lower-case key second. An empty code is kept out, as
    // it would leave the bare prefix to be looked up.
    for (const std::string& key : {GameErrors::ERROR_MESSAGE_PREFIX + error->code, error->LowerCaseKey()})
        if (!error->code.empty() && LocDB::HasKey(key))
            return tell("#ui_connection_title", key);
    // No text fits, so the player at least gets the number, such as 500, to pass on.
    return UIModalWindowContext::ShowFormat("#ui_connection_title", "#ui_connection_error_code_message", "#ui_ok", {},
                                            std::to_string(error->httpCode), {}, {}, &screens);
}

void GameErrors::ShowWindow(ContextOwner* screens, const ServerError& error, std::string_view prefix)
{
    // Logged before an owner is looked for, so the error leaves a trace even when no window can be
    // shown.
    LogWarning(fmt::format("[Error] {} Error: {}", prefix, ForLog(error.restError ? error.restError->ToString() : error.message)));
    // Null screens means the current owner. If there is none either, nothing is shown.
    if (ContextOwner* owner = screens ? screens : ContextOwner::current())
        ShowWindowOfError(*owner, error.restError)->ShowBugReportingButton(BugReportingManager::Source::Multiplayer).HideCrossCloseButton();
}

// The result of a race in the league or in an event does not get through.
UIModalWindowContext* GameErrors::ShowServerInternalError(std::string_view okKey, std::string_view cancelKey,
                                                          std::function<void()> onOk, std::function<void()> onCancel)
{
    return &UIModalWindowContext::Show("#something_went_wrong_title", Protocol::GetProtocol().whyOffline(), okKey, cancelKey, std::move(onOk),
                                       std::move(onCancel))->ShowDescription(LocDB::Get("#run_not_counted"));
}

SCREEN_SAMPLE(UIModalWindowContext, SignInAgain)
{
    // A 401 with TOKEN_INVALID takes the branch with two buttons, the one that offers to sign in
    // again.
    GameErrors::ShowWindow(&sample.Screens(), RestError{401, GameErrors::TOKEN_INVALID}.GetException(), "Sample");
}
