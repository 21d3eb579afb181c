#include "garage/screens/GarageViews.h"
#include "flow/widgets/Panels.h"

void PushCarView(ContextOwner& screens)
{
    screens.Push<UIGradientPanelContext>();
}

void PushUpgradeView(ContextOwner& screens, int carId)
{
}
