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
