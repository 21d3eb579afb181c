#pragma once
// The game's one dialog. There is one on each stack of screens: a new question takes the place of the one before.
//
//     UIModalWindowContext::Show("#ui_low_fuel", "#ui_low_fuel_question", "#ui_buy", "#ui_cancel", [this] { Refuel(); });
#include "flow/ContextOwner.h"
#include "flow/widgets/Badges.h"
#include "services/Services.h"

class UIModalWindowContext : public BaseContext
{
public:
    using Action = std::function<void()>;
    using Label = std::optional<std::string>;          // none: no such button

    // Keys of texts; an empty key leaves that text or button out. On the present state's screens, unless others are named.
    // Null, and logged, when there are none.
    static UIModalWindowContext* Show(std::string_view title, std::string_view message, std::string_view ok = {},
                                      std::string_view cancel = {}, Action onOk = {}, Action onCancel = {},
                                      ContextOwner* screens = nullptr);
    static UIModalWindowContext* Show(std::string_view title, std::string_view message, std::string_view ok, ContextOwner* screens)
    {
        return Show(title, message, ok, {}, {}, {}, screens);
    }
    static UIModalWindowContext* ShowFormat(std::string_view title, std::string_view messageFormat, std::string_view ok,
                                            std::string_view cancel, std::string_view argument, Action onOk = {},
                                            Action onCancel = {}, ContextOwner* screens = nullptr);
    static UIModalWindowContext* ShowPreformattedMessage(std::string_view title, const std::string& messageText,
                                                         std::string_view ok, std::string_view cancel = {}, Action onOk = {},
                                                         Action onCancel = {}, ContextOwner* screens = nullptr);
    // The texts themselves.
    static UIModalWindowContext* ShowLocalized(const std::string& title, const std::string& message, Label ok = {},
                                               Label cancel = {}, Action onOk = {}, Action onCancel = {},
                                               ContextOwner* screens = nullptr);
    static void ShowWorkingMessage(ContextOwner* screens, std::string_view message);   // what is awaited; until CloseCurrentModalWindow
    static void CloseCurrentModalWindow();                         // also one that back does not close

    Action deactivateCallbackAction;                   // however it is closed; set it after showing

    UIModalWindowContext& SetCancelableByButtonOnly(bool on);
    UIModalWindowContext& HideCrossCloseButton();
    UIModalWindowContext& MustBeRead();                            // no key closes it that was meant for what it covers
    UIModalWindowContext& SuggestOk(bool isLikely = true);         // else a question that "Yes" answers starts on the other button
    UIModalWindowContext& ShowWaitingSign();
    UIModalWindowContext& ShowDescription(std::string_view text);
    UIModalWindowContext& ShowDescription(std::function<Label()> text);                // asked in each frame, for what may change
    UIModalWindowContext& ShowBugReportingButton(BugReportingManager::Source source);  // where reports can be sent

    ContextPreferredOrder preferredDisplayOrder() const override { return m_preferredDisplayOrder; }
    bool IsBlockingGoingBack(bool isPhysicalKey) override { return m_cancelableByButtonOnly || (m_mustBeRead && isPhysicalKey); }

    // Spare
    static UIModalWindowContext* ShowDebug(const std::string& message, Action onOk = {}, Action onCancel = {},
                                           ContextOwner* screens = nullptr);
    static void Hide(ContextOwner* screens);           // as back would
    UIModalWindowContext& SetPreferredDisplayOrder(ContextPreferredOrder order);

protected:
    static Label TextOf(std::string_view key);         // none for an empty key
    void OnDeactivate() override;
    void Update() override;
    virtual void Initialize(const std::string& title, const std::string& message, Label ok, Label cancel, Action onOk,
                            Action onCancel);
    virtual void OnOkButton();
    virtual void OnCancelButton();

private:
    DESCRIBED;
    void Close();
    void OnBugReportClick();

    Ref<TextBadge> m_title{this, "title"}, m_message{this, "message"}, m_description{this, "description"};
    Ref<TextBadge> m_ok{this, "ok"}, m_cancel{this, "cancel"};
    Ref<SceneObject> m_cross{this, "cross"}, m_bugReport{this, "bugReport"}, m_buttons{this, "buttons"}, m_ring{this, "ring?"};
    Action m_okCallbackAction, m_cancelCallbackAction;
    std::function<Label()> m_currentDescription;
    bool m_cancelableByButtonOnly = false, m_mustBeRead = false;
    BugReportingManager::Source m_bugReportSource{};
    ContextPreferredOrder m_preferredDisplayOrder = ContextPreferredOrder::ModalWindow;
};
