/*
 * Offers a race's pay a second time in return for a video, while a countdown runs. Link fills and
 * shows the button, Update counts down and puts it away, and OnClick hands the ad service a
 * callback that pays and then lets OnPaid bring the doubled totals onto the screen.
 */
#include "raceui/results/UIFinishAdButton.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Amounts.h"
#include "economy/money/MoneyManager.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "raceui/results/UIRaceResultsDetailed.h"
#include "services/AdsManager.h"
#include <fmt/format.h>

DESCRIBE(UIFinishAdButton, STORED_AS("UIFinishAdButton"));
TEMPLATE_COMPONENT(UIFinishAdButton);
HANDLERS(UIFinishAdButton, HANDLER(OnClick));

void UIFinishAdButton::Link(UIRaceResultsDetailed& screen, int soft, int hard)
{
    if (soft < 1 && hard < 1)
        return;
    m_screen = screen;
    m_softToDouble = soft;
    m_hardToDouble = hard;
    m_timeLeft = GlobalParams::instance().rewardTimerParams.showTimeInSeconds;
    const auto doubled = [](const char* icon, int amount)
    {
        // 350 coins and no gold give 700 beside the coin icon and nothing for gold.
        return amount > 0 ? fmt::format("{} {}   ", icon, FormatCash(AddAmounts(amount, amount))) : "";
    };
    m_doubledText->SetText(doubled(UIUtils::SOFT_TAG, soft) + doubled(UIUtils::GOLD_TAG, hard));
    object().SetActive(true);
}

// In real time, since who hurries the result makes the game's run faster. It waits while the video plays, and behind a new level's window.
void UIFinishAdButton::Update()
{
    const bool isInFront = m_screen->owner->GetTopContextItem(false) == m_screen.get();
    if (isInFront && !AdsManager::IsRewardedVideoUnderWay())
        m_timeLeft -= Time::UnscaledDelta();
    // Before the text, so no negative time is shown.
    if (m_timeLeft <= 0)
        return object().SetActive(false);

    const auto& params = GlobalParams::instance().rewardTimerParams;
    // The percentage is used as a share: with 0.3 of 10 s the pulse, up to 1.2 times the size,
    // starts at 3 s left.
    const bool isEnding = m_timeLeft <= params.timerBlinkPercentage * params.showTimeInSeconds;
    const float scale = isEnding ? 1 + 0.2f * std::abs(std::sin(4 * (params.showTimeInSeconds - m_timeLeft))) : 1;
    // Cut, not rounded: 7.256 s reads 7:25.
    const int hundredths = int(m_timeLeft * 100);
    m_timerText->SetText(fmt::format("{}:{:02}", hundredths / 100, hundredths % 100));
    m_timerText->SetColor(StyleColor(isEnding ? "loss" : "muted"));
    m_timerText->transform().SetLocalScale({scale, scale, 1});
}

void UIFinishAdButton::OnClick()
{
    // Holds the amounts by value, so the pay does not depend on the button still being there; only
    // the display needs `self`.
    const auto pay = [self = Ref<UIFinishAdButton>(*this), soft = m_softToDouble, hard = m_hardToDouble](CustomShowAdResult result)
    {
        if (result != CustomShowAdResult::Shown)
            return;
        MoneyManager::main().AddHard(hard);
        MoneyManager::main().AddSoft(soft);
        if (self)
            self->OnPaid();
    };
    AdsManager::ShowRewardedVideoAd(pay, true);
}

// Not before the race's own totals are counted.
static Task ShowDoubledTotals(UIRaceResultsDetailed& screen, int soft, int hard)
{
    // ShowScore writes the coin total while it counts and would overwrite the doubled one.
    while (!screen.isAnimationFinished())
        co_await NextFrame();
    screen.ShowTotals(AddAmounts(soft, soft), AddAmounts(hard, hard));
}

void UIFinishAdButton::OnPaid()
{
    ShowDoubledTotals(*m_screen, m_softToDouble, m_hardToDouble);
    object().SetActive(false);
}
