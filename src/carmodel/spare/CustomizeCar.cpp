/*
 * Switches the driver's object on and off, when there is one, and looks up a material's colour by
 * part of its name.
 */
#include "carmodel/CustomizeCar.h"

void CustomizeCar::ShowDriver()
{
    if (driverRoot)
        driverRoot->SetActive(true);
}

void CustomizeCar::HideDriver()
{
    if (driverRoot)
        driverRoot->SetActive(false);
}

std::optional<Color> CustomizeCar::GetMatColorByNamePart(std::string_view namePart, const MeshRenderer& renderer)
{
    // The first match in slot order wins, and empty slots are passed over.
    for (const std::shared_ptr<const Material>& material : renderer.materials)
        if (material && material->name.find(namePart) != std::string::npos)
            return material->GetColor("_Color");
    return std::nullopt;
}
