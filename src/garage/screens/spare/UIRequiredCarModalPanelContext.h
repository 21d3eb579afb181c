#pragma once
// Tells that a race takes one certain car, and leads to it in the garage.
#include "flow/ContextOwner.h"
#include "garage/screens/CarWidgets.h"

class UIRequiredCarModalPanelContext : public BaseContext
{
public:
    void Link(int id);
    void OnGarageButton();

private:
    Ref<CarHardcodedImage> m_carImage{this, "car"};
    int m_carId = -1;
};
