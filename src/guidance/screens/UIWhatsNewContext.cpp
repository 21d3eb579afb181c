/*
 * Handles the one button of the news screen: a press clears the game-updated flag in the profile,
 * then hides the screen.
 */
#include "guidance/screens/UIWhatsNewContext.h"
#include "core/Service.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/ScreenSample.h"
#include "persistence/Persistence.h"
#include "services/UserProfileSaveData.h"

HANDLERS(UIWhatsNewContext, HANDLER(GoButton));

void UIWhatsNewContext::GoButton()
{
    Record<UserProfileSaveData>().SetGameUpdatedState(false);
    owner->Hide(*this);
}

SCREEN_SAMPLE(UIWhatsNewContext, News)
{
    sample.Screens().Push<UIWhatsNewContext>();
}
