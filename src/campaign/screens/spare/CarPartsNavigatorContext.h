#pragma once
// Where the items are to be had that upgrades once asked for (economy/screens/spare/CarParts.h). Who holds half may buy the rest here.
#include "campaign/screens/UINavigatorContext.h"

struct CarPartsNavigationInfo : NavigationInfo
{
    int carId = -1;                                    // whose upgrade asks for them; -1: no car's
    UpgradeName upgradeType{};
    int upgradeLevel = 0;

    static CarPartsNavigationInfo FindCarPart(UpgradeName upgradeType, int level, int carId);
};

class CarPartsNavigatorContext : public UINavigatorContext
{
public:
    void LinkWithBuyParts(CarPartsNavigationInfo info, std::function<void()> onUpdate);        // called after a purchase, and when it closes

private:
    DESCRIBED;
    void OnDeactivate() override;
    void UpdateCount() override;
    void OnBuyPartsClick();

    Ref<PriceButton> m_buyPartsButton{this, "buyParts"};
    CarPartsNavigationInfo m_carParts;
    std::function<void()> m_onUpdateAction;
};
