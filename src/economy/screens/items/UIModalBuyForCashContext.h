#pragma once
// Asks whether the player wants to pay a price. It takes no money: `onOk` does.
//
//     UIModalBuyForCashContext::ShowHard(12, screens, "#skip_title", "#skip_question", "#ui_yes", "#ui_no", [this] { Skip(); });
#include "economy/screens/items/UICost.h"
#include "flow/UIModalWindowContext.h"

class UIModalBuyForCashContext : public UIModalWindowContext
{
public:
    // Keys of texts; an empty one leaves that text or button out. Every kind of cost but Soft is shown as gold.
    // Whatever `showHideCross` says, there is a cross: nobody is kept in a question about his money.
    static UIModalBuyForCashContext& Show(CostType costType, int costValue, ContextOwner& screens, std::string_view title,
                                          std::string_view message, std::string_view ok, std::string_view cancel, Action onOk,
                                          Action onCancel = {}, bool showHideCross = true);
    static UIModalBuyForCashContext& ShowSoft(int costValue, ContextOwner& screens, std::string_view title, std::string_view message,
                                              std::string_view ok, std::string_view cancel, Action onOk, Action onCancel = {},
                                              bool showHideCross = true);
    static UIModalBuyForCashContext& ShowHard(int costValue, ContextOwner& screens, std::string_view title, std::string_view message,
                                              std::string_view ok, std::string_view cancel, Action onOk, Action onCancel = {},
                                              bool showHideCross = true);
    static void Hide(ContextOwner& screens) { screens.Hide<UIModalBuyForCashContext>(); }

    void ShowOtherButton(std::string_view text, Action onPress);       // a third one, which leaves the dialog open
    void SetCancelButtonActive(bool active) { m_cancelButton->SetActive(active); }
    void SetPrice(int costValue);

    // Spare: screens/spare/CarParts.cpp
    static UIModalBuyForCashContext& ShowHardWithMessage(int costValue, ContextOwner& screens, std::string_view title,
                                                         const std::string& messageText, std::string_view ok, std::string_view cancel,
                                                         Action onOk, Action onCancel = {}, bool showHideCross = true);

private:
    DESCRIBED;
    static UIModalBuyForCashContext& Ask(CostType costType, int costValue, ContextOwner& screens, std::string_view title,
                                         const std::string& messageText, std::string_view ok, std::string_view cancel,
                                         Action onOk, Action onCancel);
    void OnOtherButton();

    Ref<UICost> m_cost{this, "cost"};
    Ref<TextBadge> m_otherButton{this, "other"};
    Ref<SceneObject> m_cancelButton{this, "cancel"};
    CostType m_costType{};
    Action m_onOther;
};
