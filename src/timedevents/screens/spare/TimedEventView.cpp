/*
 * Clears away the event's screens: first a modal window, then an active map by its own way back,
 * and finally the map itself.
 */
#include "timedevents/TimedEventView.h"
#include "flow/UIModalWindowContext.h"
#include "timedevents/screens/UITimedEventContext.h"

void TimedEventView::Exit()
{
    ContextOwner& screens = *ContextOwner::current();
    screens.UnsafeRemove<UIModalWindowContext>();
    if (screens.IsActive<UITimedEventContext>())
        screens.Get<UITimedEventContext>()->TryGoBack();
    screens.UnsafeRemove<UITimedEventContext>();
}
