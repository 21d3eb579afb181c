/*
 * Opens the dialog that puts a price before the player and passes the answer to the caller's
 * actions. ShowSoft and ShowHard fix the cost type and go through Show to Ask, which pushes the
 * window and fills it. Ask returns the open dialog, so a caller can chain ShowOtherButton or alter
 * the sum with SetPrice.
 */
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"

HANDLERS(UIModalBuyForCashContext, HANDLER(OnOtherButton));

using CashDialog = UIModalBuyForCashContext;

CashDialog& CashDialog::Show(CostType costType, int costValue, ContextOwner& screens, std::string_view title, std::string_view message,
                             std::string_view ok, std::string_view cancel, Action onOk, Action onCancel, bool)
{
    // Ask wants the message as finished text, while it looks up the title and the button labels
    // itself.
    return Ask(costType, costValue, screens, title, TextOf(message).value_or(""), ok, cancel, onOk, onCancel);
}

CashDialog& CashDialog::ShowSoft(int costValue, ContextOwner& screens, std::string_view title, std::string_view message,
                                 std::string_view ok, std::string_view cancel, Action onOk, Action onCancel, bool)
{
    return Show(CostType::Soft, costValue, screens, title, message, ok, cancel, onOk, onCancel);
}

CashDialog& CashDialog::ShowHard(int costValue, ContextOwner& screens, std::string_view title, std::string_view message,
                                 std::string_view ok, std::string_view cancel, Action onOk, Action onCancel, bool)
{
    return Show(CostType::Gold, costValue, screens, title, message, ok, cancel, onOk, onCancel);
}

CashDialog& CashDialog::Ask(CostType costType, int costValue, ContextOwner& screens, std::string_view title, const std::string& messageText,
                            std::string_view ok, std::string_view cancel, Action onOk, Action onCancel)
{
    CashDialog& dialog = screens.Push<CashDialog>();
    dialog.Initialize(TextOf(title).value_or(""), messageText, TextOf(ok), TextOf(cancel), onOk, onCancel);
    // Must come before SetPrice, which reads it. UICost::Set ignores other types, so RealMoney
    // kept as it is would leave the sum unwritten.
    dialog.m_costType = costType == CostType::Soft ? CostType::Soft : CostType::Gold;
    dialog.SetPrice(costValue);
    // Off by default; ShowOtherButton can only be called on the returned dialog, thus after this.
    dialog.m_otherButton->SetActive(false);
    return dialog;
}

void CashDialog::SetPrice(int costValue)
{
    // The type stays as Ask stored it, so a later call changes the sum but not the currency.
    m_cost->Set(m_costType, costValue);
}

void CashDialog::ShowOtherButton(std::string_view text, Action onPress)
{
    m_otherButton->Set(text);
    m_onOther = std::move(onPress);
}

void CashDialog::OnOtherButton()
{
    // Run from a copy, so that the action outlives a ShowOtherButton call that replaces m_onOther
    // meanwhile. An empty action is skipped.
    if (const Action action = m_onOther)               // it may ask a new question
        action();
}

SCREEN_SAMPLE(UIModalBuyForCashContext, Coins)
{
    CashDialog::ShowSoft(12500, sample.Screens(), "#ui_free_race_buy_title", "#ui_free_race_buy_message", "#ui_buy", "#ui_not_now", {});
}

SCREEN_SAMPLE(UIModalBuyForCashContext, GoldOrAdvert)
{
    CashDialog::ShowHard(12, sample.Screens(), "#ui_free_race_buy_title", "#ui_free_race_buy_message", "#ui_buy", "#ui_not_now", {})
        .ShowOtherButton("<sprite name=\"advert\"> " + LocDB::Get("#kit_advert"), {});
}
