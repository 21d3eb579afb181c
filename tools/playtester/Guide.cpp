// The driver as a willing pupil: he reads every line, and presses what he is shown.
#include "flow/ContextOwner.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "guidance/screens/Monologues.h"
#include "guidance/screens/UITutorFadeContext.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "guidance/tutorials/MovieState.h"
#include "playtester/Driver.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"

// When all who had to speak have spoken, the lesson waits for him to choose.
static bool ChoosesFirstCar()
{
    return Garage::IsOpen() && !TutorialHelper::IsFullyCompleted() && !GameNotifyManager::IsBusy() && !InterfaceLock::IsLocked() &&
           !GameNotifyManager::ContansEvent<GameEvent_GameStoryHint>() && !Driver::IsOpen("UIDeliveryPanelContext");
}

bool Driver::FollowGuide(MenuDevice device)
{
    // TryPress gives an empty text when the press went through. If something was in the way, the
    // guides below get their turn.
    if (ChoosesFirstCar() && TryPress("buy", device).empty())
        return true;
    const ContextOwner* screens = ContextOwner::ofState();
    const bool isFilm = States::IsCurrent<MovieState>();
    if (!screens || !(isFilm || screens->IsActive<UITutorMonologuePanelContext>() || screens->IsActive<UITutorFadeContext>()))
        return false;
    if (device == MenuDevice::Gamepad)
        PlugGamepad(true);
    const char* steering = device == MenuDevice::Gamepad ? "steerByGamepad" : device == MenuDevice::Keys ? "steerByKeys" : "steerByMouse";
    // A refused press is not an error here, since the next call tries again. The film's skip
    // button is passed over even when it has the focus, so that he watches instead of leaving.
    if (Shown(steering))
        TryPress(steering, device);
    else if (SceneObject* asked = Focus::Get(); asked && asked->name != "skipMovie")   // whatever a guide asks for has the focus
        TryPress(*asked, device);
    // A frame goes by even when nothing could be pressed, so that a caller who repeats this until
    // it gives false does not stand still.
    Step();
    return true;
}

void Driver::PlayTutorials(MenuDevice device)
{
    constexpr float longest = 900;                     // seconds
    // The condition does the playing itself, each time it is asked. Whatever a guide wants comes
    // first, even during a lock; the race, the delivery panel and the question whether all is over
    // are looked at only when no guide, lock or notice is in the way.
    const bool isThere = RunUntil([&]
    {
        if (FollowGuide(device) || InterfaceLock::IsLocked())
            return false;
        if (GameNotifyManager::IsBusy())
            return false;
        if (States::IsCurrent<RacePlayState>())
            DriveToEnd(device);
        else if (IsOpen("UIDeliveryPanelContext"))
            TryPress("confirm", device);
        return TutorialHelper::IsTutorStagesCompleted() && ContextOwner::ofState() && !GameNotifyManager::IsBusy();
    }, longest);
    if (!isThere)
        throw std::runtime_error("The tutorials do not end: " + Whereabouts());
}
