/*
 * Fills a row of reward tiles from plain amounts or from a whole drop and fades it in. The
 * overload for a drop only unpacks it and calls the other one, which shows a money or experience
 * tile only for a positive amount and hands the items to the viewer.
 */
#include "economy/screens/items/DropRewardPanel.h"
#include "core/Service.h"
#include "economy/player/PlayerManager.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "foundation/Numbers.h"
#include "foundation/ObjectExtensions.h"

DESCRIBE(DropRewardPanel, STORED_AS("DropRewardPanel"));
TEMPLATE_COMPONENT(DropRewardPanel);

void DropRewardPanel::Link(const DropReward& drop)
{
    Link(drop.actualCoins(), drop.actualGold(), drop.actualExperience(), drop.GetInventoryItems(true));
}

void DropRewardPanel::Link(int coins, int gold, int experience, const InventoryItems& items)
{
    const auto show = [](TextBadge& badge, int amount)
    {
        badge.Set(FormatCash(amount), false);
        badge.SetActive(amount > 0);
    };
    show(*m_coins, coins);
    show(*m_gold, gold);
    // At the top level experience counts as 0, so its tile and the caption stay hidden whatever
    // the drop holds.
    const bool canGrow = !Service<PlayerManager>().IsMaxLevelReached();
    show(*m_experience, canGrow ? experience : 0);
    if (m_optionalCaption)
        m_optionalCaption->SetActive(canGrow && experience > 0);
    m_itemsViewer->Fill(items);

    CanvasGroup& group = GetOrAddComponent<CanvasGroup>(object());
    // A fade left from an earlier Link would go on writing alpha, so it ends before the restart
    // from 0.
    KillTweens(group);
    group.alpha = 0;
    TweenAlpha(group, 1, 0.5f).Unscaled();
}

SCREEN_SAMPLE(DropRewardPanel, Race)
{
    const DropReward drop = DropReward::Create(1800, 5, 120, {{"booster_#", 1}, {"car_drawing_4", 2}});
    NewWidget("dropRewardPanel", sample.Screens().canvas->object()).Get<DropRewardPanel>()->Link(drop);
}
