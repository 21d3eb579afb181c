/*
 * Turns trick events into one message that shows the latest trick and the running total.
 * Slipstream, drift and combo events all pass through ShowTrick, which first books the value and
 * then hands the new sum to the template. The template runs its own clock, and when it has faded
 * out its event clears the totals, so the next trick starts a new sum.
 */
#include "raceui/UIRaceTricks.h"
#include "driving/DrivingEvents.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include <numeric>

DESCRIBE(TrickTemplate, FIELD(animationTime), FIELD(lifetime));
TEMPLATE_COMPONENT(TrickTemplate);
DESCRIBE(UIRaceTricks, STORED_AS("UIRaceTricks"));
TEMPLATE_COMPONENT(UIRaceTricks);

// Collecting

void UIRaceTricks::Awake()
{
    m_itemTrick->object().SetActive(false);
    m_slipStream = GlobalEventSystem<PlayerCarSlipStreamTrickEvent>::Subscribe([this](const PlayerCarSlipStreamTrickEvent& event)
    {
        if (event.trickInfo->totalComboRewardNitro > 1)
            ShowTrick(event.trickInfo->totalComboRewardNitro, *event.trickInfo);
    });
    m_drift = GlobalEventSystem<PlayerCarDriftTrickEvent>::Subscribe([this](const PlayerCarDriftTrickEvent& event)
    {
        if (event.data->totalPoints > 1)
            ShowTrick(event.data->totalPoints, *event.trickInfo);
    });
    m_combo = GlobalEventSystem<PlayerCarTrickComboEvent>::Subscribe([this](const PlayerCarTrickComboEvent& event)
    {
        ShowTrick(event.info->finalNitro(), *event.info);
    });
    m_faded = m_itemTrick->FadedEvent.Subscribe([this]
    {
        // This runs at the end of the fade, so a trick that comes during the fade still adds to
        // the old total.
        m_tricksValues = {};
        m_baseTricksValue = 0;
    });
}

void UIRaceTricks::ShowTrick(float value, const TrickInfo& trick)
{
    RememberTrick(trick, int(value));
    m_itemTrick->UpdateState(UIUtils::IntToStringAvoidAlloc(GetSumTrickValues()), trick.type);
}

// A long trick tells its growing total, which takes the place of what it told before.
void UIRaceTricks::RememberTrick(const TrickInfo& trick, int value)
{
    // A short trick of 10 followed by one of 15 of the same type leaves 15 in the slot and 10 in
    // the base, 25 in sum. A long trick that tells 10 and then 15 counts as 15.
    const int before = std::exchange(m_tricksValues.at(size_t(trick.type)), value);
    if (!IsLongTrickType(trick.type))
        m_baseTricksValue += before;
}

int UIRaceTricks::GetSumTrickValues() const
{
    return std::accumulate(m_tricksValues.begin(), m_tricksValues.end(), m_baseTricksValue);
}

// Showing

void TrickTemplate::UpdateState(std::string_view message, TrickType type)
{
    m_trickMessageText->SetText(message);
    const bool isLong = UIRaceTricks::IsLongTrickType(type);
    // A short trick keeps its title for 1.5 animation times, 0.75 s by default, against a long one
    // that goes on reporting. The figure above has already changed by then.
    const bool isShortOneComing = trickType != TrickType::None && !UIRaceTricks::IsLongTrickType(trickType) && m_age < 1.5f * animationTime;
    if (isLong && isShortOneComing)
        return;
    // Renewed before the next check, so a long trick that keeps reporting stays up without coming
    // in anew.
    m_currentLifetime = lifetime;
    if (isLong && type == trickType)
        return;
    trickType = type;
    if (const char* title = GetTrickTitle(type))
        m_trickTypeText->SetTag(title);
    m_age = 0;
    object().SetActive(true);
    Pose();
}

void TrickTemplate::Update()
{
    m_age += Time::Delta();
    m_currentLifetime -= Time::Delta();
    Pose();
    // Forgetting the type lets a long trick of the same kind come in afresh during the fade,
    // instead of leaving at the check for an unchanged type.
    if (m_currentLifetime < 0)
        trickType = TrickType::None;
    if (m_currentLifetime > -animationTime)
        return;
    object().SetActive(false);
    FadedEvent.Raise();
}

void TrickTemplate::Pose()
{
    constexpr float large = 1.3f;
    const float come = m_age / animationTime, figure = Lerp(large, 1.0f, ApplyEase(Ease::InOutSine, Clamp01(come)));
    // The smaller of the two ramps wins: the first rises after the start, the second falls once
    // the lifetime is below 0. At -0.25 s with an animation of 0.5 s alpha is 0.5.
    Get<CanvasGroup>()->alpha = Clamp01(std::min(come, 1 + m_currentLifetime / animationTime));
    // The ground shrinks from half an animation time to one and a half, later than the figure.
    m_doubleBg->transform().SetLocalScale({Lerp(large, 1.0f, Clamp01(come - 0.5f)), 1, 1});
    m_trickMessageText->transform().SetLocalScale({figure, figure, 1});
}
