/*
 * A panel of three buttons that stands in the garage in place of the bottom row. Paint closes the
 * panel and opens the paint screen, while wheels and body share one handler that shows a notice.
 */
#include "garage/screens/spare/UICarTunningPanelContext.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/UIBottomGarageRowContext.h"

HANDLERS(UICarTunningPanelContext, HANDLER(OnButtonPaintClick), HANDLER(OnButtonWheelsClick), HANDLER(OnButtonBodyClick));

void UICarTunningPanelContext::OnActivate()
{
    owner->UnsafeRemove<UIBottomGarageRowContext>();
    // Taking the row away changes the back button, so this panel's own mode has to be applied
    // after the removal, not before it.
    UpdateBackButtonState(backButtonDisplayMode());    // the row has put back what it found
}

void UICarTunningPanelContext::OnButtonPaintClick()
{
    // The stack is held in a local because Pop takes this panel off it, and the lines after that
    // need the stack and no member.
    ContextOwner& screens = *owner;
    screens.Pop();
    CarSelection::Get().SetPoliceMode(false, true);
    CustomizationScreens::ShowPaint(screens, {});
}

void UICarTunningPanelContext::OnButtonWheelsClick()
{
    UIModalWindowContext::Show({}, "#ui_will_be_impl_in_future_updates", "#ui_ok");
}

SCREEN_SAMPLE_TASK(UICarTunningPanelContext, Doors)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    sample.Screens().Push<UICarTunningPanelContext>();
}
