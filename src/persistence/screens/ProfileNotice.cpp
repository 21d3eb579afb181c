/*
 * Tells the player in a modal window what has gone wrong with the profile's store. Each frame it
 * checks whether he is on the world map, with no loading screen and no other modal window on top,
 * and only then asks the store.
 */
#include "persistence/screens/ProfileNotice.h"
#include "engine/stores/Preferences.h"
#include "flow/Flow.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"

static bool CanTellPlayer()
{
    if (!IsOnWorldMap() || !ContextOwner::ofState() || LoadingScreen::isShown())
        return false;
    const BaseContext* top = ContextOwner::ofState()->GetTopContextItem(false);
    return !top || top->preferredDisplayOrder() != ContextPreferredOrder::ModalWindow;
}

void ProfileNotice::Update()
{
    // The trouble is not taken while no window can be shown, so that it isn't lost unseen.
    const std::optional<StoreTrouble> trouble = CanTellPlayer() ? ProfileStore().TakeTrouble() : std::nullopt;
    if (trouble == StoreTrouble::Repaired)
        UIModalWindowContext::Show("#profile_repaired_title", "#profile_repaired_message", "#ui_ok");
    else if (trouble == StoreTrouble::Lost)
        UIModalWindowContext::Show("#profile_lost_title", "#profile_lost_message", "#ui_ok");
    else if (trouble == StoreTrouble::NotSaving)
        UIModalWindowContext::Show("#profile_not_saving_title", "#profile_not_saving_message", "#ui_ok");
}
