#include "flow/UIModalWindowContext.h"
#include "core/Console.h"
#include "data/LocDB.h"
#include "engine/ui/Handlers.h"

HANDLERS(UIModalWindowContext, HANDLER(OnOkButton), HANDLER(OnCancelButton));

namespace
{
std::optional<std::string> TextOf(std::string_view key)
{
    return key.empty() ? std::nullopt : std::optional(LocDB::Get(key));
}
}

UIModalWindowContext* UIModalWindowContext::Show(std::string_view title, std::string_view message, std::string_view ok, std::string_view cancel,
                                                 Action onOk, Action onCancel, ContextOwner* screens)
{
    return ShowLocalized(TextOf(title).value_or(""), TextOf(message).value_or(""), TextOf(ok), TextOf(cancel), std::move(onOk), std::move(onCancel), screens);
}

UIModalWindowContext* UIModalWindowContext::ShowLocalized(const std::string& title, const std::string& message, std::optional<std::string> ok,
                                                          std::optional<std::string> cancel, Action onOk, Action onCancel, ContextOwner* screens)
{
    if (!screens)
    {
        Console::LogError("UIModalWindowContext.Show (owner == null)");
        return nullptr;
    }
    UIModalWindowContext& dialog = screens->Push<UIModalWindowContext>();
    const auto fill = [](TextBadge& badge, const std::optional<std::string>& text)
    {
        if (text)
            badge.Set(*text);
        else
            badge.SetActive(false);
    };
    const auto unlessEmpty = [](const std::string& text) { return text.empty() ? std::nullopt : std::optional(text); };
    fill(*dialog.m_title, unlessEmpty(title));
    fill(*dialog.m_message, unlessEmpty(message));
    fill(*dialog.m_description, {});
    fill(*dialog.m_ok, ok);
    fill(*dialog.m_cancel, cancel);
    dialog.deactivateCallbackAction = nullptr;
    dialog.m_okCallbackAction = std::move(onOk);
    dialog.m_cancelCallbackAction = std::move(onCancel);
    dialog.SetCancelableByButtonOnly(false);
    return &dialog;
}

void UIModalWindowContext::ShowWorkingMessage(ContextOwner* screens)
{
    if (screens)
        Show("#shop_working_title", "#shop_working_message", {}, {}, {}, {}, screens)->SetCancelableByButtonOnly(true);
}

void UIModalWindowContext::CloseCurrentModalWindow()
{
    ContextOwner* screens = ContextOwner::current();
    if (UIModalWindowContext* dialog = screens ? screens->Get<UIModalWindowContext>() : nullptr; dialog && dialog->isActive())
        dialog->SetCancelableByButtonOnly(false).Back();
}

UIModalWindowContext& UIModalWindowContext::SetCancelableByButtonOnly(bool on)
{
    m_cancelableByButtonOnly = on;
    m_cross->SetActive(!on);
    return *this;
}

UIModalWindowContext& UIModalWindowContext::HideCrossCloseButton()
{
    m_cross->SetActive(false);
    return *this;
}

UIModalWindowContext& UIModalWindowContext::ShowDescription(std::string_view text)
{
    m_description->Set(text);
    return *this;
}

void UIModalWindowContext::OnDeactivate()
{
    if (const Action action = deactivateCallbackAction)
        action();
}

void UIModalWindowContext::OnOkButton()
{
    const Action action = m_okCallbackAction;          // a new question may come before it runs
    Back();
    if (action)
        action();
}

void UIModalWindowContext::OnCancelButton()
{
    if (!m_cancelableByButtonOnly && !m_cross->activeSelf())
        return;
    const Action action = m_cancelCallbackAction;
    Back();
    if (action)
        action();
}
