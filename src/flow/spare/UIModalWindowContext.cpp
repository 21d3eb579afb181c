/*
 * Opens the modal dialog with a fixed title and standard buttons, closes it, or sets its display
 * order, returning the dialog so that calls can be chained.
 */
#include "flow/UIModalWindowContext.h"

UIModalWindowContext* UIModalWindowContext::ShowDebug(const std::string& message, Action onOk, Action onCancel, ContextOwner* screens)
{
    return ShowLocalized("DEBUG", message, TextOf("#ui_ok"), TextOf("#ui_cancel"), std::move(onOk), std::move(onCancel), screens);
}

void UIModalWindowContext::Hide(ContextOwner* screens)
{
    // Without an owner there is nothing to search, and the call does nothing.
    auto* dialog = screens ? static_cast<UIModalWindowContext*>(screens->GetContextByType(screenOf<UIModalWindowContext>)) : nullptr;
    if (dialog && dialog->isActive())
        dialog->Back();
}

UIModalWindowContext& UIModalWindowContext::SetPreferredDisplayOrder(ContextPreferredOrder order)
{
    m_preferredDisplayOrder = order;
    return *this;
}
