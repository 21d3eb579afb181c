/*
 * Keeps the display of a running free race up to date and sells more time when the clock runs out.
 * The race's time event drives nearly all of it: each one redraws the clock and the distance and,
 * once time is over, counts down and watches for a held key, button or finger that buys seconds.
 * Checkpoint events start a popup and a reward panel that fades by itself. A FreeRace must exist
 * before the screen is activated, and the subscriptions last until it is deactivated. The samples
 * at the end drive a race by AI to bring up single states.
 */
#include "raceui/freerace/UIFreeRaceContext.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "driving/input/InputControlManager.h"
#include "economy/RewardManager.h"
#include "economy/money/MoneyManager.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/ui/controls/Reach.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "race/RaceEvents.h"
#include "race/modes/FreeRace.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"

void UIFreeRaceContext::Awake()
{
    m_limitColorMin = StyleColor("hudLoss");
    m_limitColorMax = StyleColor("gain");
}

void UIFreeRaceContext::OnActivate()
{
    FreeRace& race = *FreeRace::instance();
    m_subscriptions += race.TimeChangedEvent.Subscribe([this](float value, float maxValue) { OnTimeChanged(value, maxValue); });
    m_subscriptions += race.CheckPointReachedEvent.Subscribe([this](int number, bool before) { OnCheckPointReached(number, before); });
    // At the end the offer of more time goes away and the distance is brought up to date once
    // more.
    m_subscriptions += GlobalEventSystem<RaceEndedEvent>::Subscribe([this, &race](auto&)
    {
        m_timeOver->SetActive(false);
        UpdateStates(race);
    });
    m_checkpointRewardPanel->object().SetActive(false);
    UpdateStates(race);
}

bool UIFreeRaceContext::TryGoBack()
{
    // Back is passed on to the race window; without one it counts as not handled.
    return UIRaceWindowContext::instance && UIRaceWindowContext::instance->TryGoBack();
}

// The clock and the way

void UIFreeRaceContext::OnTimeChanged(float value, float maxValue)
{
    constexpr float shortTime = 5;                     // seconds
    const FreeRace& race = *FreeRace::instance();
    // With 15 of 60 seconds left the share is 0.25: the bar is a quarter full and its colour a
    // quarter of the way from loss to gain.
    const float share = InverseLerp(0, maxValue, value);
    m_limitTimer->SetTime(value);
    m_limitTimer->SetUrgent(value < shortTime);
    m_limitImage->SetFillAmount(share);
    m_limitImage->SetColor(Lerp(m_limitColorMin, m_limitColorMax, share));
    UpdateStates(race);

    const bool isOver = race.isTimeOver() && RaceGameCtx::instance->isPlaying;
    // Adds one frame per event, so it is right only while the event comes once a frame. It falls
    // back to 0 as soon as there is time again, so a later shortage starts a full count.
    m_timeOverFor = isOver ? m_timeOverFor + Time::Delta() : 0;
    m_timeOver->SetActive(isOver);
    if (isOver)
        ShowTimeOver(race);
    else
        m_heldFor = 0;
}

void UIFreeRaceContext::UpdateStates(const FreeRace& race)
{
    // Rounded up to whole tens of metres: 1234 m gives 124, shown as 1240 m. A negative distance
    // counts as 0.
    const int distance = int(std::ceil(std::max(race.GetDistanceToNextCheckpoint(), 0.0f) / 10));
    // Stores the new step and compares it with the old one, so the texts are rebuilt only when the
    // step changes. The first call gets through since -1 can't be a distance here.
    if (distance == std::exchange(m_shownDistance, distance))
        return;
    m_nextCaption->SetText(FormatText(LocDB::Get("#free_race_hud_next"), FreeRaceInfo::DistanceUnit()));
    m_nextDistanceText->SetText(FreeRaceInfo::FormatDistance(float(distance) * 10, ".00"));
    m_currentCheckpointsText->SetText(UIUtils::IntToStringNonAlloc(race.lastCheckPointNumber()));
    m_totalCheckpointsText->SetText(fmt::format("/ {}", race.totalCheckPointsCount()));
}

// More time

void UIFreeRaceContext::ShowTimeOver(const FreeRace& race)
{
    // Both parts are cut to whole seconds: a delay of 10 with 3.6 seconds gone shows 7. At 0 and
    // below the badge is blank.
    const int count = int(GlobalParams::instance().freeRaceParams.endRaceDelay) - int(m_timeOverFor);
    m_additionalTimeBadge->Set(count > 0 ? UIUtils::IntToStringNonAlloc(count) : "");
    // The price below is dereferenced without a check of its own, so it must stay behind this one.
    const bool mayBuy = race.CheckBuySeconds() == BuyTimeRefusal::None;
    m_additionalTimeBuyBadge->SetActive(mayBuy);
    if (!mayBuy)
        return;
    m_additionalTimeBuyBadge->Set(FormatText(UIUtils::ConvertTagsToTextIcons(LocDB::Get("#ui_race_free_buy_time")),
                                             FreeRace::GetSecondsToAddForGold(), *race.GetPriceForNextBuyTime()));
    HoldToBuy(*m_additionalTimeBuyBadge->Get<Selectable>());
}

// Who taps only wants to get on or to brake, and who has chosen the key for driving drives.
void UIFreeRaceContext::HoldToBuy(Selectable& buy)
{
    constexpr float longEnough = 0.7f;                 // seconds
    const auto isAny = [](auto asks)
    {
        return (asks("<Keyboard>/enter") && !InputControlManager::IsForDriving("<Keyboard>/enter")) || asks("<Gamepad>/select");
    };
    // A press that begins in this frame is kept apart from one that is merely held, because only
    // the first may start the count. Enter is left out where it is bound to driving.
    bool begins = isAny(Input::WasPressed), holds = isAny([](auto key) { return Input::Value(key) > 0; });
    for (const Finger& finger : Input::Fingers())
        if (TakesTouchesAt(buy.object(), finger.position))
        {
            begins |= finger.phase == FingerPhase::Began;
            holds = true;
        }
    // Letting go or another screen on top clears the count. A finger that slides onto the button,
    // or a key held since before, never starts it; a count once begun goes on while held. At 0.02
    // seconds a frame it takes about 35 frames.
    if (!holds || IsUnderAnotherScreen(buy.object()))
        m_heldFor = 0;
    else if (m_heldFor > 0 || (begins && !buy.IsTooNew()))
        m_heldFor += Time::Delta();
    m_heldBar->SetFillAmount(m_heldFor / longEnough);
    if (m_heldFor >= longEnough)
        OnClickBuySeconds();
}

void UIFreeRaceContext::OnClickBuySeconds()
{
    // Back to 0 first, so holding on doesn't buy again: the next purchase needs a new press.
    m_heldFor = 0;
    FreeRace::instance()->AddBuyedSeconds();
    m_timeOver->SetActive(false);
}

// A checkpoint

void UIFreeRaceContext::OnCheckPointReached(int number, bool wasReachedBefore)
{
    m_checkPointReachedAnimator->PlaySequence(LocDB::Get(wasReachedBefore ? "#ui_free_race_checkpoint_reached"
                                                                          : "#ui_free_race_new_checkpoint_reached"));
    // The older task must end before the new one starts; else, with two checkpoints a second
    // apart, it would fade and hide the panel while the second reward is shown.
    m_reward.Stop();
    m_reward = ShowReward(number);
}

Task UIFreeRaceContext::ShowReward(int number)
{
    constexpr float fadeTime = 0.5f, stayTime = 2;     // seconds
    CanvasGroup& group = *m_checkpointRewardPanel->Get<CanvasGroup>();
    // Clears fades left on the group and makes it transparent before it is activated, so the panel
    // doesn't flash up at full strength.
    KillTweens(group);
    group.alpha = 0;
    group.object().SetActive(true);
    m_checkpointRewardPanel->Link(RewardManager::GetFreeRaceCheckPointReward(RaceContextData::lastStage->order, number));
    co_await TweenAlpha(group, 1, fadeTime).Unscaled();
    // Half a second in, two seconds of rest and half a second out: three seconds, unscaled, so
    // slowed game time doesn't stretch them.
    co_await TweenAlpha(group, 0, fadeTime).Delay(stayTime).Unscaled();
    group.object().SetActive(false);
}

// Samples

static Task DriveSampleFreeRace(ScreenSample&)
{
    PlayerCar::isDrivenByAI = true;
    RaceContextData::RememberRace(FreeRaceManager::GetFreeRaceInfo(1)->CreateRaceMetaWrapper(), CampaignsIds::FREE);
    LoadRace();
    co_await Until([] { return States::IsCurrent<RacePlayState>(); });
    co_await Seconds(4);
}

SCREEN_SAMPLE_TASK(UIFreeRaceContext, Checkpoint)
{
    co_await DriveSampleFreeRace(sample);
    FreeRace::instance()->CheckPointReachedEvent.Raise(4, false);
}

SCREEN_SAMPLE_TASK(UIFreeRaceContext, Ghost)
{
    co_await DriveSampleFreeRace(sample);
    // The four seconds driven before this serve as the earlier run that the ghost repeats.
    RestartRace();
    co_await Until([] { return States::IsCurrent<RacePlayState>(); });
    RigidBody& player = *RaceGameCtx::SafeGetPlayerCar()->baseCar->cachedRigidbody;
    player.SetVelocity(player.velocity() * 0.7f);      // so that the first run pulls ahead
    co_await Seconds(1);
}

SCREEN_SAMPLE_TASK(UIFreeRaceContext, TimeOver)
{
    // Money comes before the time runs out, since ShowTimeOver shows the buy button only when
    // CheckBuySeconds gives no refusal.
    MoneyManager::main().AddHard(20);
    co_await DriveSampleFreeRace(sample);
    FreeRace::instance()->SetTimeLimit(0.1f, true);
}
