#pragma once
// What the rest of the game may ask about tutorials.

class ContextOwner;

struct TutorialHelper
{
    static void ProcessRaceStarted(int stageId) {}
    static bool CanBack(const ContextOwner* screens) { return true; }      // false while a lesson holds the player
    static bool CanExitRace(const ContextOwner* screens) { return true; }  // the same for the menu of a race
    static bool ProcessEndRace(ContextOwner* screens, bool isWin) { return false; }    // true: a lesson takes the result's place
};
