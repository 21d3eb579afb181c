/*
 * Fills and closes the game's question dialog. Show and ShowFormat turn keys into texts, and they
 * pass through ShowPreformattedMessage to ShowLocalized, which pushes the dialog on a stack of
 * screens and has Initialize fill it. Initialize puts callbacks, focus and locks back to their
 * defaults, so the chained setters count only when they are called after showing. The button
 * handlers copy their callback, close the dialog and run the copy last.
 */
#include "flow/UIModalWindowContext.h"
#include "data/texts/LocDB.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "foundation/ObjectExtensions.h"

HANDLERS(UIModalWindowContext, HANDLER(OnOkButton), HANDLER(OnCancelButton), HANDLER(OnBugReportClick));

namespace
{
using Dialog = UIModalWindowContext;

// Only an absent label switches the badge off; a label that holds an empty string still goes to
// Set.
void Fill(TextBadge& badge, const Dialog::Label& text)
{
    if (text)
        badge.Set(*text);
    else
        badge.SetActive(false);
}
}

Dialog::Label Dialog::TextOf(std::string_view key)
{
    return key.empty() ? std::nullopt : std::optional(LocDB::Get(key));
}

Dialog* Dialog::Show(std::string_view title, std::string_view message, std::string_view ok, std::string_view cancel, Action onOk,
                     Action onCancel, ContextOwner* screens)
{
    const std::string text = TextOf(message).value_or("");
    return ShowPreformattedMessage(title, text, ok, cancel, std::move(onOk), std::move(onCancel), screens);
}

Dialog* Dialog::ShowFormat(std::string_view title, std::string_view messageFormat, std::string_view ok, std::string_view cancel,
                           std::string_view argument, Action onOk, Action onCancel, ContextOwner* screens)
{
    // The argument is put in as it stands, so it has to be finished text and not a key.
    const std::string message = FormatText(LocDB::Get(messageFormat), argument);
    return ShowPreformattedMessage(title, message, ok, cancel, std::move(onOk), std::move(onCancel), screens);
}

Dialog* Dialog::ShowPreformattedMessage(std::string_view title, const std::string& messageText, std::string_view ok,
                                        std::string_view cancel, Action onOk, Action onCancel, ContextOwner* screens)
{
    // An absent title becomes an empty string, but ok and cancel stay labels, because for them
    // absent means that there is no button.
    return ShowLocalized(TextOf(title).value_or(""), messageText, TextOf(ok), TextOf(cancel), std::move(onOk),
                         std::move(onCancel), screens);
}

Dialog* Dialog::ShowLocalized(const std::string& title, const std::string& message, Label ok, Label cancel, Action onOk,
                              Action onCancel, ContextOwner* screens)
{
    if (!screens)
        screens = ContextOwner::current();
    // Reached when the caller named no stack and there is no current one either. Callers that
    // chain setters on the result must reckon with null.
    if (!screens)
    {
        UIUtils::LogNullReference("UIModalWindowContext.Show", "owner");
        return nullptr;
    }
    // Filled after the push, since the dialog may still hold the texts, callbacks and flags of an
    // earlier question.
    Dialog& dialog = screens->Push<Dialog>();
    dialog.Initialize(title, message, std::move(ok), std::move(cancel), std::move(onOk), std::move(onCancel));
    return &dialog;
}

void Dialog::Initialize(const std::string& title, const std::string& message, Label ok, Label cancel, Action onOk,
                        Action onCancel)
{
    // Title "" with message "Leave?" puts "Leave?" in the head and hides the message; title "Fuel"
    // with message "" shows the head alone; when both are empty, both are hidden.
    const auto unlessEmpty = [](const std::string& text) { return text.empty() ? std::nullopt : std::optional(text); };
    Fill(*m_title, unlessEmpty(title.empty() ? message : title));      // a mere question stands in the head, or that would be empty
    Fill(*m_message, title.empty() ? std::nullopt : unlessEmpty(message));
    Fill(*m_description, {});
    // Otherwise Update would go on writing the earlier question's description over this one.
    m_currentDescription = nullptr;
    Fill(*m_ok, ok);
    Fill(*m_cancel, cancel);
    m_buttons->SetActive(ok || cancel);
    m_bugReport->SetActive(false);
    if (m_ring)
        m_ring->SetActive(false);
    // A callback set before this point is lost.
    deactivateCallbackAction = nullptr;
    m_okCallbackAction = std::move(onOk);
    m_cancelCallbackAction = std::move(onCancel);
    m_preferredDisplayOrder = ContextPreferredOrder::ModalWindow;
    BringForwardByDepth();
    m_mustBeRead = false;
    // This also brings back a cross that HideCrossCloseButton had hidden.
    SetCancelableByButtonOnly(false);
    // A lone button gets the focus, whichever it is. With two, "Buy" and "Cancel" start on ok,
    // while "Yes" and "No" start on cancel. The texts are compared and not the keys, which are no
    // longer known here. Without buttons the focus is left alone.
    if (ok || cancel)
        SuggestOk(ok && (!cancel || ok != TextOf("#ui_yes")));     // what a mere yes brings can seldom be undone
    // Written for each question, so the mark that MustBeRead sets does not outlive the question it
    // was meant for.
    m_ok->Get<Selectable>()->isCostly = cancel.has_value();
}

Dialog& Dialog::SuggestOk(bool isLikely)
{
    // The focus moves at once, and exactly one of the two buttons keeps an enabled FirstFocus, so
    // both ways of finding the start agree.
    Focus::Set(&(isLikely ? m_ok : m_cancel)->object());
    GetOrAddComponent<FirstFocus>(m_ok->object()).SetEnabled(isLikely);        // also when a screen below sends the focus to its start
    GetOrAddComponent<FirstFocus>(m_cancel->object()).SetEnabled(!isLikely);
    return *this;
}

void Dialog::ShowWorkingMessage(ContextOwner* screens, std::string_view message)
{
    // Without a stack nothing is shown; Show by itself would fall back to the current one. The
    // lock is set after Show because Initialize lifts it. With no labels given, the row of buttons
    // stays hidden.
    if (screens)
        Show("#shop_working_title", message, {}, {}, {}, {}, screens)->SetCancelableByButtonOnly(true).ShowWaitingSign();
}

void Dialog::CloseCurrentModalWindow()
{
    // By its very class: dialogs that derive from it are screens of their own.
    ContextOwner* screens = ContextOwner::current();
    auto* dialog = static_cast<Dialog*>(screens ? screens->GetContextByType(screenOf<Dialog>) : nullptr);
    // The lock has to go first: Close leaves a locked dialog standing when another screen is on
    // top, and IsBlockingGoingBack would still answer true.
    if (dialog && dialog->isActive())
        dialog->SetCancelableByButtonOnly(false).Close();
}

// Back closes what came last. That may be a screen which came behind the dialog, and such a one may not let go.
void Dialog::Close()
{
    if (owner->GetTopContextItem(true) == this)
        Back();
    else if (!m_cancelableByButtonOnly)
        owner->Hide(*this);
}

Dialog& Dialog::SetCancelableByButtonOnly(bool on)
{
    m_cancelableByButtonOnly = on;
    // The cross follows the lock in both directions, so HideCrossCloseButton has to be called
    // after this to have an effect.
    m_cross->SetActive(!on);
    return *this;
}

Dialog& Dialog::HideCrossCloseButton()
{
    // Only the cross goes; IsBlockingGoingBack answers as before.
    m_cross->SetActive(false);
    return *this;
}

Dialog& Dialog::MustBeRead()
{
    // From now on IsBlockingGoingBack refuses a physical key but still lets other ways back
    // through. Initialize clears the flag.
    m_mustBeRead = true;
    m_ok->Get<Selectable>()->isCostly = true;
    return *this;
}

Dialog& Dialog::ShowWaitingSign()
{
    m_ring->SetActive(true);
    return *this;
}

Dialog& Dialog::ShowDescription(std::string_view text)
{
    m_description->Set(text);
    return *this;
}

Dialog& Dialog::ShowDescription(std::function<Label()> text)
{
    m_currentDescription = std::move(text);
    // Called at once, so the description does not wait for the next frame.
    Update();
    return *this;
}

void Dialog::Update()
{
    // The function may return no label, which hides the description.
    if (m_currentDescription)
        Fill(*m_description, m_currentDescription());
}

Dialog& Dialog::ShowBugReportingButton(BugReportingManager::Source source)
{
    m_bugReportSource = source;
    m_bugReport->SetActive(BugReportingManager::IsEnabled());
    return *this;
}

void Dialog::OnDeactivate()
{
    // The action may show a new question in this same dialog, and Initialize would then clear the
    // member while it runs. The copy outlives that.
    if (const Action action = deactivateCallbackAction)
        action();
}

void Dialog::OnOkButton()
{
    const Action action = m_okCallbackAction;          // a new question may come before it runs
    // Closed before the action runs, so a dialog that the action opens is not the one closed here.
    Close();
    if (action)
        action();
}

void Dialog::OnCancelButton()
{
    // Both SetCancelableByButtonOnly and HideCrossCloseButton hide the cross, but only after the
    // latter is the press ignored; in a locked dialog the cancel button still works.
    if (!m_cancelableByButtonOnly && !m_cross->activeSelf())
        return;
    const Action action = m_cancelCallbackAction;
    Close();
    if (action)
        action();
}

void Dialog::OnBugReportClick()
{
    UIBugReportContext::Show(owner, false, {}, m_bugReportSource);
}

SCREEN_SAMPLE(UIModalWindowContext, Question)
{
    UIModalWindowContext::Show("#ui_sync_success_upload_title", "#ui_sync_success_download_message", "#ui_yes", "#ui_no")
        ->ShowDescription(LocDB::Get("#ui_upgrades_process_skip_with_ad_desc"));
}

SCREEN_SAMPLE(UIModalWindowContext, Untitled)
{
    // With no title, the message moves up into the head.
    UIModalWindowContext::Show({}, "#te_exchange_open_shop_message", "#ui_yes", "#ui_no");
}

SCREEN_SAMPLE(UIModalWindowContext, Working)
{
    UIModalWindowContext::ShowWorkingMessage(&sample.Screens(), "#shop_working_message");
    sample.hasWayBack = false;
}
