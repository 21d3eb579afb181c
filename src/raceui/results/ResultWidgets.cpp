/*
 * Fills and animates the pieces of a race result: coin lines, the level bar, the items won and the
 * panel around them. A coin line has to be Set first, which creates the pose that the later steps
 * move and fade. It is then brought in and counted up by share, or ShowAll puts it in its final
 * state at once.
 */
#include "raceui/results/ResultWidgets.h"
#include "data/texts/LocDB.h"
#include "economy/player/PlayerManager.h"
#include "engine/Template.h"
#include "foundation/Numbers.h"
#include "store/Store.h"

DESCRIBE(RaceResultLine, STORED_AS("RaceResultLine"));
TEMPLATE_COMPONENT(RaceResultLine);
DESCRIBE(ResultExperienceBar, STORED_AS("ResultExperienceBar"));
TEMPLATE_COMPONENT(ResultExperienceBar);
DESCRIBE(AnimatedGachaViewer, BASE(ItemsViewer));
TEMPLATE_COMPONENT(AnimatedGachaViewer);
DESCRIBE(ResultPanel, STORED_AS("ResultPanel"));
TEMPLATE_COMPONENT(ResultPanel);

void RaceResultLine::Set(std::string_view labelKey, int coins, int coinsAbove, std::string_view secondValue, bool isShaded)
{
    m_label->SetText(LocDB::Get(labelKey));
    m_secondValue->SetText(secondValue);
    m_shade->SetEnabled(isShaded);
    m_coins = coins;
    m_coinsAbove = coinsAbove;
    m_pose = object().Add<DrawnPose>();
    // The line is invisible until BringIn or ShowAll.
    m_pose->alpha = 0;
    Count(0);
}

Tween RaceResultLine::BringIn(float timeScale)
{
    constexpr float slideOffset = 1000;                // units
    DrawnPose* pose = m_pose.get();
    // The fade takes 0.15 and the slide 0.25 of the time scale, so the line is opaque before it
    // arrives. The slide's tween is returned, being the longer one.
    TweenValue(*pose, [] { return 0.0f; }, [pose](float alpha) { pose->alpha = alpha; }, 1, 0.15f * timeScale).Ease(Ease::OutExpo);
    pose->shift.x = slideOffset;
    return TweenValue(*pose, [pose] { return pose->shift.x; }, [pose](float x) { pose->shift.x = x; }, 0, 0.25f * timeScale)
        .Ease(Ease::OutExpo);
}

void RaceResultLine::Count(float share)
{
    const auto vipBonus = VIPService::GetCurrentCashWinBonus;      // on the sum so far, or the lines' roundings would add up
    // Double keeps large sums exact where float would not; the fraction is cut off, so half of 7
    // coins shows 3. If the bonus were 10 % rounded down, two lines of 15 coins would get 1 and 3
    // - 1 = 2, together the 3 due on 30.
    const int coins = int(double(m_coins) * share), vip = vipBonus(m_coinsAbove + coins) - vipBonus(m_coinsAbove);
    // Includes the bonus, while the text beside the label shows the coins alone.
    m_counted = coins + vip;
    m_value->SetText(FormatCash(coins));
    m_bonusAddValue->SetText(vip >= 1 ? FormatVIPScores(vip) : "");
}

void RaceResultLine::ShowAll()
{
    // A slide or fade still running would overwrite the values set next.
    KillTweens(*m_pose);
    m_pose->shift = {};
    m_pose->alpha = 1;
    Count(1);
}

void ResultExperienceBar::Show(int before, int experience)
{
    const int level = PlayerManager::GetCurrentLevel(experience);
    const std::optional<int> from = PlayerManager::GetRequiredExperienceForLevel(level);
    const std::optional<int> next = PlayerManager::GetRequiredExperienceForLevel(level + 1);
    // The bar is full when either bound is missing, as at the last level. For a level from 1000 to
    // 2000, going from 1100 to 1400 gives 0.1 and 0.4: m_gain is filled from the start of the
    // level, not just by the difference.
    const auto progress = [&](int points) { return from && next ? InverseLerp(float(*from), float(*next), float(points)) : 1; };
    m_level->SetText(FormatText(LocDB::Get("#race_result_level"), level));
    m_rewardExpValue->SetText(experience > before ? FormatText(LocDB::Get("#race_result_experience"), experience - before) : "");
    const std::string all = FormatExp(experience);     // while the bar shows only this level's
    m_currentExp->SetText(next ? FormatText(LocDB::Get("#race_result_next_level"), all, level + 1, FormatExp(*next)) : all);
    m_before->SetFillAmount(progress(before));
    m_gain->SetFillAmount(progress(experience));
}

Task AnimatedGachaViewer::PlayAppearAnimation(Ref<CanvasGroup> gachaGroup, float duration)
{
    gachaGroup->alpha = 0;
    // With nothing won the group stays transparent and the task ends at once.
    if (items().empty())
        co_return;
    for (const Ref<IViewableItemCard>& card : items())
    {
        card->transform().SetLocalScale({1.25f, 1.25f, 1});
        TweenScale(*card, 1, duration);
    }
    co_await TweenAlpha(*gachaGroup, 1, duration);
}

void AnimatedGachaViewer::Hide()
{
    Clear();
    object().SetActive(false);
}

void ResultPanel::Prepare(std::string_view race, std::string_view remark, SpriteRef cup)
{
    object().SetActive(true);
    m_heading->SetActive(false);
    m_buttonsPanel->SetActive(false);
    m_race->SetText(race);
    m_remark->SetText(remark);
    // Tested before the move on the next line, which gives the sprite away.
    m_image->object().SetActive(cup != nullptr);
    m_image->sprite = std::move(cup);
}
