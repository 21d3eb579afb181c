/*
 * Turns a hint's highlight type into an overlay around a real button. Highlight looks the type up
 * in a table that gives the screen, the decoration and the button's tag, and HighlightButton then
 * finds the control and opens the overlay if it can be used. The first upgrade goes its own way,
 * as it is a row of a list and has no tag in the table. Where a step finds nothing, the hint is
 * dropped quietly and no overlay opens.
 */
#include "guidance/screens/UIHighlightHelper.h"
#include "campaign/Campaign.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "economy/screens/upgrades/UICarUpgradeDetailsPanel.h"
#include "economy/screens/upgrades/UpgradeSkipPanel.h"
#include "flow/ScreenSample.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/UIBottomGarageRowContext.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "guidance/screens/TutorHighlightUtils.h"

namespace
{
using Pointed = GameStoryHintHighlightType;

// One row for each type with a fixed button. The search takes the first match, so a second row for
// the same type would never be reached. The decoration's corner is chosen per button.
const struct HighlightedButton
{
    Pointed what;
    ScreenType screen;
    const char* decoration;
    const char* button;                                // its tag in the layout
} highlightedButtons[] = {
    {Pointed::Back,                      screenOf<UITopGarageRowContext>,    TutorialIDs::Point_Button_Top_L,   "Back Button Main"},
    {Pointed::Shop,                      screenOf<UITopGarageRowContext>,    TutorialIDs::Point_Button_Top_R,   "PlusHitbox"},
    {Pointed::VIP,                       screenOf<UITopGarageRowContext>,    TutorialIDs::Point_Button_Top_R,   "VIP Button"},
    {Pointed::Campaign,                  screenOf<UIMapContext>,             TutorialIDs::Rect_Button_Top_R,    "Campaign"},
    {Pointed::XRace,                     screenOf<UIMapContext>,             TutorialIDs::Rect_Button_Bottom_L, "XRace"},
    {Pointed::MonoRace,                  screenOf<UIMapContext>,             TutorialIDs::Rect_Button_Bottom_L, "MonoRace"},
    {Pointed::RandomRace,                screenOf<UIMapContext>,             TutorialIDs::Rect_Button_Bottom_R, "RandomRace"},
    {Pointed::Garage,                    screenOf<UIMapContext>,             TutorialIDs::Rect_Button_Top_L,    "Garage"},
    {Pointed::CarTiles,                  screenOf<UIBottomGarageRowContext>, TutorialIDs::Rect_Button_Bottom_L, "btnCarTiles"},
    {Pointed::CarDelivery,               screenOf<UIBottomGarageRowContext>, TutorialIDs::Rect_Button_Bottom_L, "btnDelivery"},
    {Pointed::Upgrades,                  screenOf<UIBottomGarageRowContext>, TutorialIDs::Rect_Button_Bottom_L, "btnUpgrades"},
    {Pointed::Inventory,                 screenOf<UIBottomGarageRowContext>, TutorialIDs::Rect_Button_Bottom_R, "btnInventory"},
    {Pointed::CarDeliveryConfirmation,   screenOf<UIDeliveryPanelContext>,   TutorialIDs::Rect_Button_Top_L,    "btnDeliveryParent"},
    {Pointed::UpgradeSkipWithGoldButton, screenOf<UIUpgradeSkipModal>,       TutorialIDs::Rect_Button_Top_L,    "SkipWithGold"},
};
}

void UIHighlightHelper::Highlight(ContextOwner& screens, Pointed what)
{
    // Must come before the lookup: this type has no row and would be dropped there.
    if (what == Pointed::UpgradeFirst)
        return FirstUpgrade(screens);
    const HighlightedButton* row = std::ranges::find(highlightedButtons, what, &HighlightedButton::what);
    // A type without a row is ignored, so a new one needs its row here before it shows anything.
    if (row == std::end(highlightedButtons))
        return;
    // Has to happen before HighlightButton, which gives up when the wanted screen is not active.
    // For Garage, with another screen pushed over the world map, the stack is first put back to
    // the map's initial screens and the button can then be found. Rows of other screens leave the
    // stack alone.
    if (row->screen == screenOf<UIMapContext> && States::IsCurrent<WorldMapState>() && screens.CanGoBack())
        WorldMapState::ClearAndPushInitialWorldMapContexts();          // something lies over the map
    // Set before the overlay opens, and for this type alone.
    if (what == Pointed::Campaign)
        CampaignsManager::forceAnimateCampaignRaceChainNextTime = true;
    HighlightButton(screens, row->screen, row->decoration, row->button);
}

void UIHighlightHelper::HighlightButton(ContextOwner& screens, ScreenType screen, const char* decoration, const char* button)
{
    // The active test comes first, so the screen is fetched only when it is there.
    SceneObject* control = screens.IsActive(screen) ? TutorHighlightUtils::GetGUIComponent(screens.GetContextByType(screen)->object(), button)
                                                    : nullptr;
    // The tag may sit on a parent of the real control, so the Selectable is looked for below it.
    // GetGUIComponent can also return a hidden object; this test keeps the overlay from asking for
    // a press on something that cannot be pressed.
    if (const Selectable* usable = control ? control->GetInChildren<Selectable>() : nullptr; usable && usable->isActiveAndEnabled())
        UITutorFadeContext::Highlight(screens, {control, decoration}, TutorHighlightShape::Custom);
}

void UIHighlightHelper::FirstUpgrade(ContextOwner& screens)
{
    const auto* details = screens.IsActive<UICarUpgradeDetailsPanel>() ? screens.Get<UICarUpgradeDetailsPanel>() : nullptr;
    // FindShown, because a hidden list has no row to point at, and because a miss here is ordinary
    // and should not be logged.
    if (const SceneObject* parts = details ? TutorHighlightUtils::FindShown(details->object(), "content") : nullptr)
        TutorHighlightUtils::HighlightListItem(screens, *parts, 0);
}

SCREEN_SAMPLE(UITutorFadeContext, Story)
{
    UIHighlightHelper::Highlight(sample.Screens(), Pointed::Campaign);
    sample.hasWayBack = false;                         // the only way is on
}
