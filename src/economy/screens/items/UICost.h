#pragma once
#include "flow/kit/PriceButton.h"
#include "foundation/Numbers.h"

enum class CostType : int;

// A price that is no button: an icon and a sum. Style "cost".
class UICost : public Component
{
public:
    void SetActive(bool active) { object().SetActive(active); }
    void SetSoft(int value) { Show(ShownPrice::Coins(value)); }
    void SetHard(int value) { Show(ShownPrice::Gold(value)); }
    void SetReal(const std::string& storeItemId);      // as the platform's store writes it
    void Set(CostType costType, int value);            // only Gold and Soft change it
    void Set(CostType costType, int value, const std::string& storeItemId);
    void UseAvailabilityColors(bool isEnough);

    // Spare
    void SetReal(int value) { Show({nullptr, FormatCash(value)}); }

private:
    void Show(const ShownPrice& price);

    Ref<Text> m_costText{this, "costText"};
    Ref<Image> m_moneyIcon{this, "moneyIcon"};
};
