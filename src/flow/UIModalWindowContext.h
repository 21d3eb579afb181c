#pragma once
// The game's one dialog. There is one on each stack of screens: a new question takes the place of the one before.
//
//     UIModalWindowContext::Show("#ui_low_fuel", "#ui_low_fuel_question", "#ui_buy", "#ui_cancel", [this] { Refuel(); });
#include "flow/Badges.h"
#include "flow/ContextOwner.h"

class UIModalWindowContext : public BaseContext
{
public:
    using Action = std::function<void()>;

    // Keys of texts; an empty key leaves that text or button out. On the present state's screens, unless others are named.
    static UIModalWindowContext* Show(std::string_view title, std::string_view message, std::string_view ok = {}, std::string_view cancel = {},
                                      Action onOk = {}, Action onCancel = {}, ContextOwner* screens = ContextOwner::current());
    // The texts themselves.
    static UIModalWindowContext* ShowLocalized(const std::string& title, const std::string& message, std::optional<std::string> ok = {},
                                               std::optional<std::string> cancel = {}, Action onOk = {}, Action onCancel = {},
                                               ContextOwner* screens = ContextOwner::current());
    static void ShowWorkingMessage(ContextOwner* screens);         // until CloseCurrentModalWindow
    static void CloseCurrentModalWindow();

    Action deactivateCallbackAction;                   // however it is closed; set it after showing

    UIModalWindowContext& SetCancelableByButtonOnly(bool on);
    UIModalWindowContext& HideCrossCloseButton();
    UIModalWindowContext& ShowDescription(std::string_view text);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool IsBlockingGoingBack(bool) override { return m_cancelableByButtonOnly; }

protected:
    void OnDeactivate() override;

private:
    DESCRIBED;
    void OnOkButton();
    void OnCancelButton();

    Ref<TextBadge> m_title{this, "title"}, m_message{this, "message"}, m_description{this, "description"};
    Ref<TextBadge> m_ok{this, "ok"}, m_cancel{this, "cancel"};
    Ref<SceneObject> m_cross{this, "cross"};
    Action m_okCallbackAction, m_cancelCallbackAction;
    bool m_cancelableByButtonOnly = false;
};
