/*
 * Puts the panel for one part of a car on the current screen by itself and follows its button to
 * the screen that tells where parts are found, and back again.
 */
#include "economy/screens/spare/CarParts.h"
#include "economy/Customer.h"
#include "engine/Resources.h"
#include "flow/ContextOwner.h"
#include "playtester/Widgets.h"

TEST_CASE_FIXTURE(Customer, "an upgrade that may ask for items is sold for coins alone, and shows where they are to be had")
{
    ContextOwner& screens = *ContextOwner::current();
    SceneObject& widget = Instantiate(*LoadResource<SceneObject>("Layouts/economy/upgrades/CarPartsStatePanel"), &screens.canvas->object());
    widget.Get<CarPartsStatePanel>()->Link(screens, pico, UpgradeName::Turbo, 1, false);
    // Which of the two is shown depends on his coins; both mean a price in coins.
    CHECK((Shown("stateBuy") || Shown("stateNoMoney")));
    CHECK_FALSE(Shown("partsCount"));

    widget.Get<CarPartsStatePanel>()->OnNavigationClick();
    Run(0.5f);
    CHECK(IsOpen("CarPartsNavigatorContext"));
    CHECK_FALSE(Shown("buyParts"));
    Type("escape");
    Run(0.5f);
    CHECK_FALSE(IsOpen("CarPartsNavigatorContext"));
    CHECK(errors == 0);
}
