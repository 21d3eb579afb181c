/*
 * Points the player to the race button or to the first car in the selection list, by way of the
 * shared highlight functions.
 */
#include "guidance/screens/UIHighlightHelper.h"
#include "guidance/screens/TutorHighlightUtils.h"
#include "raceui/preview/UIRaceCarSelectionPanelContext.h"

void UIHighlightHelper::HighlightRaceButton(ContextOwner& screens, ScreenType screen)
{
    HighlightButton(screens, screen, TutorialIDs::Map_RaceButton, "RaceButtonParent");
}

void UIHighlightHelper::HighlightRaceCarSelectionFirstItem(ContextOwner& screens)
{
    using Cars = UIRaceCarSelectionPanelContext;
    // Stays null when the panel is not active, and then nothing is highlighted.
    const SceneObject* rows = screens.IsActive<Cars>() ? TutorHighlightUtils::FindShown(screens.Get<Cars>()->object(), "content") : nullptr;
    if (rows)
        TutorHighlightUtils::HighlightListItem(screens, *rows, 0);
}
