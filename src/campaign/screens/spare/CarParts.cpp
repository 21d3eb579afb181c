/*
 * Pushes the navigator screen for an upgrade part without tying it to a car.
 */
#include "campaign/Campaign.h"
#include "campaign/screens/UINavigatorContext.h"

void ItemNavigation::ShowCarPart(ContextOwner& screens, UpgradeName kind, int level)
{
    screens.Push<UINavigatorContext>().Link(NavigationInfo::FindCarPart(kind, level));
}
