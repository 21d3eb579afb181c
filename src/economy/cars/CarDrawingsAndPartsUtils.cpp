/*
 * Counts the drawings of a car, trades a full set for the car, and turns surplus drawings and
 * parts into soft money. GetDrawingsCountForSale decides what is surplus: all drawings of an owned
 * car, otherwise those beyond GetUsefulDrawingsCount. GetCarForDrawings checks first, then spends,
 * and hands the car over through CarDelivery only if the spending succeeded.
 */
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"

// Drawings

int CarDrawingsAndPartsUtils::GetOwnedCarDrawingCompensation()
{
    return GlobalParams::instance().general.ownedCarDrawingCompensation;
}

std::shared_ptr<InventoryItemCarDrawing> CarDrawingsAndPartsUtils::GetDrawingItem(int carId)
{
    // The cast gives null for an item of another class too, so callers have to test the result.
    return std::dynamic_pointer_cast<InventoryItemCarDrawing>(Service<Inventory>().GetItem(InventoryIDs::GetCarDrawingStringId(carId)));
}

int CarDrawingsAndPartsUtils::GetDrawingsCount(int carId)
{
    const auto drawing = GetDrawingItem(carId);
    return drawing ? drawing->count : 0;
}

int CarDrawingsAndPartsUtils::GetDrawingsMaxCount(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    // The -1 keeps a car without a row apart from one whose row asks for 0 drawings.
    return car ? car->drawingsCount : -1;
}

// Nobody can complete the drawings of a retired car any more.
int CarDrawingsAndPartsUtils::GetUsefulDrawingsCount(int carId)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId);
    return car && (!car->IsRetired() || car->IsHis()) ? std::max(car->drawingsCount, 0) : 0;
}

int CarDrawingsAndPartsUtils::GetExtraCarDrawingCount(int carId)
{
    const bool mayComeBack = !BaseModel::GetById<PlayerCarMetaVask>(carId);
    // A car without a row has no extras, so its drawings are kept. Otherwise 13 held and 10 useful
    // leave 3 extra.
    return mayComeBack ? 0 : AddAmounts(GetDrawingsCount(carId), -GetUsefulDrawingsCount(carId));
}

int CarDrawingsAndPartsUtils::GetDrawingsCountForSale(int carId)
{
    return CarServiceManager::IsCarOwned(carId) ? GetDrawingsCount(carId) : GetExtraCarDrawingCount(carId);
}

int CarDrawingsAndPartsUtils::GetCarIdByStringId(std::string_view id)
{
    return InventoryUtils::GetCarId(id);
}

CarForDrawingsRefusal CarDrawingsAndPartsUtils::CheckCarForDrawings(int carId)
{
    if (CarServiceManager::IsCarOwned(carId))
        return CarForDrawingsRefusal::Owned;
    if (!IsForDrawings(carId))
        return CarForDrawingsRefusal::NotForDrawings;
    return IsCollected(carId) ? CarForDrawingsRefusal::None : CarForDrawingsRefusal::NotCollected;
}

CarForDrawingsRefusal CarDrawingsAndPartsUtils::GetCarForDrawings(int carId)
{
    const CarForDrawingsRefusal refusal = CheckCarForDrawings(carId);
    if (refusal == CarForDrawingsRefusal::None && SpendDrawings(carId))
        CarDelivery::Get().FastDeliveryCar(carId);
    return refusal;
}

bool CarDrawingsAndPartsUtils::SpendDrawings(int carId)
{
    const auto drawing = GetDrawingItem(carId);
    // Takes one set and no more: of 12 drawings with a set of 10, 2 remain.
    return drawing && IsCollected(carId) && Service<Inventory>().Spend(drawing->stringId, GetDrawingsMaxCount(carId));
}

int CarDrawingsAndPartsUtils::ConvertAllOwnedOrExtraDrawingsToCash()
{
    Inventory& inventory = Service<Inventory>();
    int converted = 0;
    for (const InventoryItemPtr& drawing : inventory.Get(InventoryItemType::CarDrawing))
    {
        const int useless = GetDrawingsCountForSale(GetCarIdByStringId(drawing->stringId));
        if (useless > 0)
            inventory.HiddenRemoval(InventoryItem(drawing->stringId, useless));
        converted = AddAmounts(converted, useless);
    }
    if (converted > 0)
    {
        inventory.Save();
        // Multiplied in 64 bits, because an int could overflow: 50,000 drawings at 50,000 each
        // make 2,500,000,000, more than the 2,147,483,647 an int can hold.
        MoneyManager::main().AddSoft(ClampAmount(int64_t(converted) * GetOwnedCarDrawingCompensation()));
    }
    return converted;
}

// Parts

int CarDrawingsAndPartsUtils::ConvertAllPartsToCash(int partLevel, int softPrice)
{
    Inventory& inventory = Service<Inventory>();
    int converted = 0;
    for (const InventoryItemPtr& item : inventory.Get(InventoryItemType::CarPart))
        if (const auto* part = dynamic_cast<const InventoryItemCarPart*>(item.get()); part && part->upgradeLevel == partLevel)
        {
            // The count is read before the removal, so the total does not depend on what that does
            // to the item.
            converted = AddAmounts(converted, part->count);
            inventory.HiddenRemoval(*part);
        }
    // One save covers all the removals of the loop. Unlike the drawings above, this runs even if
    // no part matched, and then adds 0.
    inventory.Save();
    MoneyManager::main().AddSoft(ClampAmount(int64_t(converted) * softPrice));
    return converted;
}
