#pragma once
// What the player sees during a race. The states of a race show these screens:
//
//     UIStartCountdownPanelContext   while the cars roll to the start: which race it is, what to press, 3, 2, 1
//     UIRaceWindowContext            the race itself: instruments, place, time, pause
//     UIInGameMenuWindowContext      the pause, with the way back, again and out
//     UIRaceResumeCounterContext     3, 2, 1 after it
//
// and UIRaceLoadingScreen::ShowCommon() tells on the loading screen which race comes.
#include "raceui/PauseScreens.h"
#include "raceui/UIRaceLoadingScreen.h"
#include "raceui/UIRaceWindowContext.h"
#include "raceui/UIStartCountdownPanelContext.h"
#include <memory>

class ContextOwner;
class StageMetaWrapper;

// The screen before a race (raceui/preview). It takes the fuel and starts the race.
struct RacePreview
{
    // In place of the screen on top, which comes back when the preview is closed.
    static void Show(ContextOwner& screens, std::shared_ptr<StageMetaWrapper> race, int campaignId);

    // The remembered race once more. Back leads to the screen that was on top.
    static void ShowForRestart(ContextOwner& screens) { ShowAgain(screens, true); }    // from its pause
    static void ShowForReplay(ContextOwner& screens) { ShowAgain(screens, false); }    // from its result

private:
    static void ShowAgain(ContextOwner& screens, bool fromMenu);
};
