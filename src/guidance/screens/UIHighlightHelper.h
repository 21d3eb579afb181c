#pragma once
// The buttons that a hint of the story can point at.
#include "data/records/StoryRecords.h"
#include "flow/ContextOwner.h"

struct UIHighlightHelper
{
    // None of them opens the overlay for a button that is not on the screen.
    static void Highlight(ContextOwner& screens, GameStoryHintHighlightType what);
    static void HighlightButton(ContextOwner& screens, ScreenType screen, const char* decoration, const char* button);
    static void FirstUpgrade(ContextOwner& screens);

    // Spare
    static void HighlightRaceButton(ContextOwner& screens, ScreenType screen);
    static void HighlightRaceCarSelectionFirstItem(ContextOwner& screens);
};
