/*
 * Colours the glow of a reward at random and writes the sums of a currency reward. PaintGlow runs
 * from the base class's OnEnable, so the derived items get it without code of their own.
 */
#include "economy/screens/spare/RewardItems.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include <fmt/format.h>

DESCRIBE(RewardCurrencyItem, STORED_AS("RewardCurrencyItem"));
TEMPLATE_COMPONENT(RewardCurrencyItem);
DESCRIBE(RewardCarItem, STORED_AS("RewardCarItem"));
TEMPLATE_COMPONENT(RewardCarItem);
DESCRIBE(RewardInfoItem, STORED_AS("RewardInfoItem"));
TEMPLATE_COMPONENT(RewardInfoItem);
DESCRIBE(RewardUpgradeItem, STORED_AS("RewardUpgradeItem"));
TEMPLATE_COMPONENT(RewardUpgradeItem);

void RewardItem::PaintGlow()
{
    RandomSequence random;
    m_glowImage->SetColor({float(random.NextDouble()), float(random.NextDouble()), float(random.NextDouble()), 1});
}

void RewardCurrencyItem::Set(int soft, int hard)
{
    const auto show = [](Text& text, const char* icon, int amount)
    {
        text.SetText(fmt::format("{} {}", icon, FormatCash(amount)));
        // Set again from 500 to 0, the text is rewritten and hidden, so no old sum stays in view.
        text.object().SetActive(amount > 0);
    };
    show(*m_softText, UIUtils::SOFT_TAG, soft);
    show(*m_hardText, UIUtils::GOLD_TAG, hard);
}
