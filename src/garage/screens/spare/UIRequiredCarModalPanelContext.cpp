/*
 * Shows the picture of one car and leads to that car's view in the garage when its button is
 * pressed. Link has to follow the push, as the id stays at -1 until then.
 */
#include "garage/screens/spare/UIRequiredCarModalPanelContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "engine/ui/layout/Handlers.h"
#include "garage/screens/GarageSamples.h"

HANDLERS(UIRequiredCarModalPanelContext, HANDLER(OnGarageButton));

void UIRequiredCarModalPanelContext::Link(int id)
{
    m_carId = id;
    m_carImage->Set(id);
}

void UIRequiredCarModalPanelContext::OnGarageButton()
{
    Back();
    WorldMapRootState::OpenGarageCarViewSubState(m_carId);
}

SCREEN_SAMPLE(UIRequiredCarModalPanelContext, Car)
{
    sample.Screens().Push<UIRequiredCarModalPanelContext>().Link(SampleCars::FOR_SALE);
}
