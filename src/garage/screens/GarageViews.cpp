/*
 * Puts the garage's screens together on a stack: first the car view, then the upgrade details in
 * place of some of its panels.
 */
#include "garage/screens/GarageViews.h"
#include "economy/Economy.h"
#include "flow/widgets/Panels.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/UIBottomGarageRowContext.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "store/screens/UISellerContext.h"

std::vector<ScreenType> CarViewPanels()
{
    return {screenOf<UIBottomGarageRowContext>, screenOf<UICarSpecsPanelContext>, screenOf<UISelectCarContext>};
}

void PushCarView(ContextOwner& screens)
{
    // The order is the stacking order. The gradient lies at the bottom, and UIGarageContext comes
    // last so that it is on top for the back key.
    screens.Push<UIGradientPanelContext>();
    screens.Push<UIGarageCarLockPanelContext>();
    screens.Push<UISelectCarContext>();
    screens.Push<UIBottomGarageRowContext>();
    screens.Push<UICarSpecsPanelContext>();
    screens.Push<UISellerContext>();
    screens.Push<UITopGarageRowContext>();
    screens.Push<UIGarageContext>();
}

void PushUpgradeView(ContextOwner& screens, int carId)
{
    UpgradeScreens::ShowDetails(screens, carId, CarViewPanels());
}
