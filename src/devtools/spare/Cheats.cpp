/*
 * Takes the price of a car from the player's soft money; an unknown id costs nothing.
 */
#include "devtools/Cheats.h"
#include "data/records/CarRecords.h"
#include "economy/money/MoneyManager.h"

void BuyAndDeliverCarCheatCommand::WithdrawCarCost(int carId)
{
    if (const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(carId))
        MoneyManager::main().SubSoft(car->creditsCost);
}
