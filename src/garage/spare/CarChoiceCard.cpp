/*
 * Announces a car through CarToggledOnEvent when its card is switched on.
 */
#include "garage/screens/CarChoiceCards.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/Handlers.h"
#include "garage/Garage.h"

HANDLERS(CarChoiceCard, HANDLER(OnToggle));

void CarChoiceCard::CheckIfLastSelectedAndForceToggle()
{
    if (carId() != CarSelection::Get().GetLastSelectedCarId())
        return;
    // A toggle that is already on, or missing, would bring no call, so OnToggle is called
    // directly.
    if (Toggle* toggle = Get<Toggle>(); toggle && !toggle->isOn())
        toggle->SetOn(true);                           // which calls OnToggle
    else
        OnToggle(true);
}

void CarChoiceCard::OnToggle(bool on)
{
    if (on && m_linkedCarMeta)
        CarToggledOnEvent.Raise(*m_linkedCarMeta);
}
