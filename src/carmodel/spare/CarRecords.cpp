/*
 * Starts a record with a copy of the default look's body kit, or none if config or kit is unknown.
 */
#include "carmodel/spare/CarRecords.h"
#include "carmodel/looks/CarCustomization.h"

void PlayerCustomizationCarPrefs::Init(int id)
{
    carId = id;
    const auto config = CarCustomization::GetConfig(id);
    const CarBodyKitItem* kit = config ? config->GetBodyKitItem(config->defaultVisual.currentVisualSetup.bodyKitId) : nullptr;
    currentBodykit = kit ? std::optional(*kit) : std::nullopt;
}
