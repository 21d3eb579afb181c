#pragma once
// What the game knows of the developer's tools (docs/devtools.md). A player's build makes none of them.

struct RaceSummary;
class SceneObject;

void AddDeveloperTools(SceneObject& services);         // the debug menu with its one page

// Where a developer can dress up a result, to see its screen with many lines. Nothing is added yet.
struct RichRaceSummaryCheat
{
    static inline bool isOn = false;

    static void SetOn() { isOn = true; }
    static void SetupSummary(RaceSummary&) {}

    // Spare
    static void SetupSummaryAndResetCheat(RaceSummary&) { isOn = false; }
};
