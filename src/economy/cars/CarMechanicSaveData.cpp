#include "economy/cars/CarMechanicSaveData.h"
#include <algorithm>

DESCRIBE(CarMechanicSaveData, STORED_AS("SaveData.CarMechanicSaveData"), BASE(SaveDataBase), FIELD(m_mechanics));

CarMechanicData* CarMechanicSaveData::FindMechanic(int id)
{
    const auto found = std::ranges::find_if(m_mechanics, [id](const CarMechanicData& each) { return each.meta && each.meta->id() == id; });
    return found == m_mechanics.end() ? nullptr : &*found;
}

void CarMechanicSaveData::SetPurchased(int id)
{
    if (CarMechanicData* mechanic = FindMechanic(id))
    {
        mechanic->isPurchased = true;
        Save();
    }
}
