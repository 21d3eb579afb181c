/*
 * Drives the customization tool through its own buttons and fields, and compares its working
 * config with the one the game uses.
 */
#include "carmodel/spare/CarCustomizationTool.h"
#include "carmodel/looks/CarCustomization.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/Game.h"

TEST_CASE_FIXTURE(Game, "a designer changes a car's kits and parts, and the game's own config stays as it was")
{
    SceneObject& tool = Instantiate(*FindLayout("CarCustomizationTool"), &ContextOwner::current()->canvas->object());
    Run(0.5f);
    const CCTCarManager& cars = *CCTCarManager::instance;
    const int first = cars.currentCarId();
    // Looks the kit up anew at each call, so it follows the config when the tool changes it.
    const auto firstKit = [&cars]() -> const CarBodyKitItem& { return cars.config.bodyKits.front(); };

    Press("openKits");
    Run(0.5f);
    Shown("frontAxle")->Get<InputField>()->SetText("1.9");
    Press("apply");
    CHECK(firstKit().frontAxleWidth == 1.9f);
    CHECK(CarCustomization::GetConfig(first)->bodyKits.front().frontAxleWidth != 1.9f);

    Press("edit");
    Run(0.5f);
    const size_t offered = firstKit().bodyParts.size();
    // Which button is shown depends on the selected part; either press must change the number of
    // parts.
    Press(Shown("removeFromBodykit") ? "removeFromBodykit" : "addToBodykit");
    CHECK(firstKit().bodyParts.size() != offered);

    Press("nextCar");
    CHECK(cars.currentCarId() != first);
    CHECK(cars.config.id == cars.currentCarId());
    Destroy(tool);
    // Gives the tool's removal time to run, so that errors from it are counted too.
    Run(0.1f);
    CHECK(errors == 0);
}
