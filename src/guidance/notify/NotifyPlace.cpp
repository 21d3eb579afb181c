// The one place that tells notifications which state and which screen is which. A new one of either gets its line here.
#include "guidance/notify/NotifyPlace.h"
#include "campaign/screens/UICampaignMapContext.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "flow/GameUI.h"
#include "garage/GarageState.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "multiplayer/screens/MultiplayerState.h"
#include "raceui/RaceStates.h"
#include "raceui/results/UIRaceResultsDetailed.h"
#include "timedevents/screens/TimedEventStates.h"
#include "timedevents/screens/UITimedEventContext.h"

// No screen at all counts as uncovered, and so does the state's own screen. Anything else on top
// covers it.
template<class OwnScreen>
static bool IsUncovered(const BaseContext* top)
{
    return !top || dynamic_cast<const OwnScreen*>(top);
}

// The map, the garage and the race result have a second value for being covered. The other states
// give the same value whatever lies on top, so an event that cares must look at the place's screen
// as well.
static GameNotifyEvent::State StateForNotifications(const BaseContext* top)
{
    using enum GameNotifyEvent::State;
    if (States::IsCurrent<WorldMapState>())
        return IsUncovered<UIMapContext>(top) ? WorldMap : WorldMapWithContext;
    if (States::IsCurrent<StoryState>())
        return Story;
    if (States::IsCurrent<MultiplayerState>())
        return Multiplayer;
    if (States::IsCurrent<TimedEventState>())
        return GameNotifyEvent::State::TimedEvent;
    if (States::IsCurrent<FreeRideState>())
        return GameNotifyEvent::State::FreeRide;
    if (States::IsCurrent<GarageState>())
        return IsUncovered<UIGarageContext>(top) ? Garage : GarageWithContext;
    if (States::IsCurrent<RaceResultState>())
        return IsUncovered<UITopGarageRowContext>(top) ? RaceResult : RaceResultWithContext;
    // In a state that is not listed here the answer is Invalid, and TryShowNextEvent then shows
    // nothing.
    return States::IsCurrent<RaceStartState>() ? RaceStart : Invalid;
}

static GameNotifyEvent::Screen ScreenForNotifications(const BaseContext* top)
{
    using enum GameNotifyEvent::Screen;
    if (dynamic_cast<const UIMapContext*>(top))
        return WorldMap;
    if (dynamic_cast<const UICampaignMapContext*>(top))
        return ChapterMap;
    if (dynamic_cast<const UITimedEventContext*>(top))
        return TimedEventMap;
    // While the result is still being counted it falls through to Other, so an event that needs
    // CountedResult waits for the animation to end.
    if (const auto* result = dynamic_cast<const UIRaceResultsDetailed*>(top); result && result->isAnimationFinished())
        return CountedResult;
    return top ? Other : None;
}

GameNotifyEvent::Place GetCurrentStateForShow()
{
    // Without an owner of screens the place stays Invalid. TryShowNextEvent relies on that, as it
    // dereferences ContextOwner::ofState() once the place is valid.
    const ContextOwner* screens = ContextOwner::ofState();
    if (!screens || GameUI::IsLocked())
        return {};
    BaseContext* top = screens->GetTopContextItem(false);
    return {StateForNotifications(top), ScreenForNotifications(top), top};
}
