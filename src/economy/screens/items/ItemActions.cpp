// What happens when the player uses an item.
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/screens/cars/CarDeals.h"
#include "flow/UIModalWindowContext.h"

// The type alone chooses the branch, and a type without a case, such as CarPart, does nothing when
// its card is pressed.
void ItemScreens::Activate(ContextOwner& screens, const InventoryItem& item)
{
    const auto tell = [&screens](std::string_view title, std::string_view message)
    {
        UIModalWindowContext::Show(title, message, "#ui_ok", &screens);
    };
    switch (item.type)
    {
    case InventoryItemType::Soft:
    case InventoryItemType::Hard: Inventory::TryAddAsCash(item); break;
    case InventoryItemType::Booster: tell("#ui_boosters_activate_title", "#ui_boosters_activate_message"); break;
    // Only the id goes on, so the count on the pressed card has no say in how many are opened.
    case InventoryItemType::Container: OpenContainer(screens, item.stringId); break;
    case InventoryItemType::CarDrawing: CarDeals::TryGetCar(&screens, InventoryUtils::GetCarId(item.stringId), true); break;
    case InventoryItemType::Fuel:
        // The call itself does the refuelling; just these two refusals bring up a message, and
        // every other result passes in silence.
        if (const RefuelRefusal refusal = Service<FuelService>().RestoreFuelFromInventory();
            refusal == RefuelRefusal::Full || refusal == RefuelRefusal::FreeFuel)
            tell("#ui_fuel_full_caption", "#ui_fuel_full_description");
        break;
    default: break;
    }
}
