/*
 * Turns the ride's events and the distance to a rival into bars, a countdown and badges that go
 * after a few seconds. It also drives the ride: a full start bar calls TryStartDuel, the end of
 * the countdown calls StartDuel, and a full finish bar calls DuelEnd. The event handlers set flags
 * and timers; Update moves the bars on, runs the timers down and then shows or hides the widgets
 * by what is left of them.
 */
#include "raceui/UIFreeRideRaceOverlayContext.h"
#include "audio/Audio.h"
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "core/Service.h"
#include "data/records/SideModeRecords.h"
#include "data/texts/LocDB.h"
#include "driving/Driving.h"
#include "economy/fuel/FuelService.h"
#include "economy/money/MoneyManager.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ScreenSample.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "persistence/UserSettings.h"
#include "race/modes/FreeRideRace.h"
#include "raceui/PauseScreens.h"
#include "raceui/RaceStates.h"
#include "raceui/UIRaceWindowContext.h"
#include "store/Store.h"

static constexpr float passingTime = 0.5f;             // seconds beside a rival that mean nothing

static void SpringUp(const Component& widget)
{
    // A spring that still runs on this widget is stopped first, or two tweens would set its scale
    // at once.
    KillTweens(widget.object());
    widget.transform().SetLocalScale({1.4f, 1.4f, 1});
    TweenScale(widget, 1, 0.25f).Ease(Ease::OutCubic);
}

void UIFreeRideRaceOverlayContext::Awake()
{
    FreeRideRace* ride = FreeRideRace::instance();
    // Without a ride nothing is subscribed and no text is written; Update gives up in the same
    // way.
    if (!ride)
        return;
    m_subscriptions += ride->CarReadyToStartDuelEvent.Subscribe([this] { OnCarReadyToStartDuel(); });
    m_subscriptions += ride->CarDenyStartDuelEvent.Subscribe([this] { OnDenyStartDuel(); });
    m_subscriptions += ride->FreeRideDuelStartEvent.Subscribe([this]
    {
        m_purseTime = 4;
        // The bet appears with a minus when the duel starts; a win shows its payout with a plus in
        // OnFreeRideDuelEnd.
        ShowBetAndFuelBadge("-", FreeRideManager::GetCurrentDifficultyMeta()->BetAmount);
    });
    // FillFinishBar only adds to this value, so each finish countdown has to start it from 0.
    m_subscriptions += ride->StartFinishCountdownEvent.Subscribe([this](bool) { m_finishBarFillPercentage = 0; });
    m_subscriptions += ride->FreeRideDuelEndEvent.Subscribe([this](bool isWin) { OnFreeRideDuelEnd(isWin); });
    m_subscriptions += Service<FuelService>().CountChangedEvent.Subscribe([this](int, int) { UpdateMoneyAndFuelInfo(); });
    m_subscriptions += MoneyManager::main().SoftChangedEvent.Subscribe([this](int) { UpdateMoneyAndFuelInfo(); });
    UpdateMoneyAndFuelInfo();
}

bool UIFreeRideRaceOverlayContext::TryGoBack()
{
    return UIRaceWindowContext::instance && UIRaceWindowContext::instance->TryGoBack();
}

// All of it runs on the game's clock, so a pause holds it where it is.
void UIFreeRideRaceOverlayContext::Update()
{
    FreeRideRace* ride = FreeRideRace::instance();
    if (!ride)
        return;
    // These three can call into the ride and change its state, so isDuel is asked only after them.
    FillStartBar(*ride);
    CountDown(*ride);
    FillFinishBar(*ride);
    if (ride->isDuel())
        ShowDuel(ride->GetDistanceBetweenPlayerAndRival());
    else
        ShowDistance();
    // Handlers start a timer by writing its full length; here it runs down and stops at 0.
    for (float* time : {&m_goTime, &m_purseTime, &m_betTime, &m_resultTime})
        *time = std::max(*time - Time::Delta(), 0.0f);
    m_duel->SetActive(ride->isDuel());
    // In a duel the purse stays for the first four seconds, while the bet is being shown, and then
    // makes room.
    m_purse->SetActive(GlobalParams::instance().freeRideParams.isRivalsAvailable && (!ride->isDuel() || m_purseTime > 0));
    // After "go" the countdown already stands at -1, and m_goTime keeps the word on the screen for
    // two seconds more.
    m_counterToStart->object().SetActive(m_secondsToStartDuel >= 0 || m_goTime > 0);
    m_currentBet->object().SetActive(m_betTime > 0);
    m_resultBadge->SetActive(m_resultTime > 0);
}

// The way to a duel

void UIFreeRideRaceOverlayContext::OnCarReadyToStartDuel()
{
    // Only a fresh approach with an empty bar has to wait. If the bar is still sinking from the
    // last approach, it rises again at once from where it is, and repeated events while he holds
    // the distance do not renew the wait.
    if (!m_isPlayerHoldDistance && m_startBarFillPercentage == 0)
        m_startBarDelay = passingTime;
    m_isPlayerHoldDistance = true;
}

void UIFreeRideRaceOverlayContext::OnDenyStartDuel()
{
    m_isPlayerHoldDistance = false;
    // Falling back also breaks off a countdown that has begun.
    m_secondsToStartDuel = -1;
}

void UIFreeRideRaceOverlayContext::FillStartBar(FreeRideRace& ride)
{
    if (m_isPlayerHoldDistance && m_startBarDelay > 0)
    {
        m_startBarDelay -= Time::Delta();
        return;
    }
    const GlobalParams::FreeRideParams& params = GlobalParams::instance().freeRideParams;
    // Filling and emptying have their own durations, held to at least 0.01 so that a setting of 0
    // does not divide by zero. With 2 seconds to fill, a frame of 0.1 seconds adds 0.05 to the
    // bar.
    const float seconds = std::max(m_isPlayerHoldDistance ? params.timeToFillUpStartBar : params.timeToFillDownStartBar, 0.01f);
    m_startBarFillPercentage = MoveTowards(m_startBarFillPercentage, m_isPlayerHoldDistance ? 1 : 0, Time::Delta() / seconds);
    if (m_startBarFillPercentage >= 1)
    {
        // The bar is emptied whatever TryStartDuel answers, so a refused duel needs a new
        // CarReadyToStartDuelEvent before the bar can fill again.
        m_startBarFillPercentage = 0;
        m_isPlayerHoldDistance = false;
        if (ride.TryStartDuel())
            m_secondsToStartDuel = float(params.secondsToStartDuel);
    }
    if (m_startBarFillPercentage > 0)
        m_challenge->SetText(FormatText(LocDB::Get("#ui_freeRide_challenge"), FormatCash(FreeRideManager::GetCurrentDifficultyMeta()->BetAmount)));
    // TellWhatIsMissing is asked only when the bar is empty; otherwise it could write over the
    // challenge set just above.
    m_fillBar->SetActive(m_startBarFillPercentage > 0 || TellWhatIsMissing(ride));
    m_fillImage->SetFillAmount(m_startBarFillPercentage);
}

bool UIFreeRideRaceOverlayContext::TellWhatIsMissing(const FreeRideRace& ride)
{
    const bool isMissing = ride.state() == FreeRideRace::PlayerRaceState::Default && ride.IsPlayerChallenging() && !FreeRideManager::IsDuelPossible();
    // Each call that finds nothing missing starts the time again from 0.
    m_wantsDuelFor = isMissing ? m_wantsDuelFor + Time::Delta() : 0;
    if (m_wantsDuelFor < passingTime)
        return false;
    const int bet = FreeRideManager::GetCurrentDifficultyMeta()->BetAmount;
    // Coins are looked at first: if both coins and fuel are short, only the coins are named.
    m_challenge->SetText(MoneyManager::main().totalSoft() < bet
                             ? FormatText(LocDB::Get("#ui_freeRide_needs_coins"), FormatCash(bet))
                             : FormatText(LocDB::Get("#ui_freeRide_needs_fuel"), GlobalParams::instance().fuelParams.fuelForFreeRideDuel));
    return true;
}

void UIFreeRideRaceOverlayContext::CountDown(FreeRideRace& ride)
{
    if (m_secondsToStartDuel < 0)
        return;
    m_secondsToStartDuel -= Time::Delta();
    const bool isGo = m_secondsToStartDuel <= 0;
    // Rounded up, so 2.3 seconds left reads "3" and 2.0 reads "2".
    const std::string word = isGo ? LocDB::Get("#ui_race_popup_go") : std::to_string(int(std::ceil(m_secondsToStartDuel)));
    // The text on the widget serves as the memory of the last word, so the spring and the sound
    // come once for each new word and not in every frame.
    if (word != m_counterToStart->text())
    {
        SpringUp(*m_counterToStart);
        SoundFxManager::PlayUI(isGo ? SoundFxType::StartRace : SoundFxType::CountDown);
    }
    m_counterToStart->SetText(word);
    if (!isGo)
        return;
    // Back to -1 so that the next frame leaves at the top and StartDuel is called once for each
    // countdown.
    m_secondsToStartDuel = -1;
    m_goTime = 2;
    ride.StartDuel();
}

// The duel

void UIFreeRideRaceOverlayContext::FillFinishBar(FreeRideRace& ride)
{
    const bool isFilling = ride.state() == FreeRideRace::PlayerRaceState::DuelEnd;
    m_finishBar->SetActive(isFilling);
    if (!isFilling)
        return;
    // With a setting of 4 seconds the bar gains a quarter each second.
    m_finishBarFillPercentage += Time::Delta() / std::max(float(GlobalParams::instance().freeRideParams.secondsForHoldDistance), 0.01f);
    m_finishBarImage->SetFillAmount(m_finishBarFillPercentage);
    // A gap below 0 means that the player is in front. It decides only the colour here; the
    // verdict arrives with FreeRideDuelEndEvent.
    m_finishBarImage->SetColor(StyleColor(ride.GetDistanceBetweenPlayerAndRival() < 0 ? "gain" : "hudLoss"));
    if (m_finishBarFillPercentage >= 1)
        ride.DuelEnd();
}

void UIFreeRideRaceOverlayContext::OnFreeRideDuelEnd(bool isWin)
{
    m_resultTime = 4;
    m_verdict->SetTag(isWin ? "#ui_freeRide_duel_win" : "#ui_freeRide_duel_lose");
    m_resultBadge->SetColor(StyleColor(isWin ? "gain" : "hudLoss"));
    SpringUp(*m_resultBadge);
    SoundFxManager::PlayUI(SoundFxType::FinishRace);
    // The condition is isWin; the part before it only fetches the record. After a defeat no badge
    // appears, since the bet was already shown as spent at the start. A bet of 500 with a
    // multiplier of 2 shows 1000.
    if (const FreeRideRivalsDifficultyMeta* duel = FreeRideManager::GetCurrentDifficultyMeta(); isWin)
        ShowBetAndFuelBadge("+", duel->BetMultiplier * duel->BetAmount);
}

// What is written

void UIFreeRideRaceOverlayContext::ShowDistance()
{
    const bool inMiles = UserSettings::isSpeedMph();
    // A tenth of the metres is the distance in hundredths of a kilometre, rounded before it is
    // written. 1230 metres give 123 and so 1.23 kilometres; in miles 76.38 becomes 76 and so 0.76.
    const double hundredths = std::nearbyint(RaceGameCtx::instance->carsManager->GetPlayerDistance() / 10 * (inMiles ? 0.621f : 1));
    const std::string number = FormatNumber(hundredths / 100, 15, ".##", SpacingFormatProvider::GetCurrentLocalizedNumberFormat());
    m_distanceCaption->SetText(LocDB::Get("#ui_race_hud_progress"));
    m_distanceText->SetText(fmt::format("{} {}", number, LocDB::Get(inMiles ? "#units_miles" : "#units_kilometers")));
}

void UIFreeRideRaceOverlayContext::ShowDuel(float gap)
{
    // The limit is at least 1, as the slider divides by it. At a limit of 100 a gap of 30 sets the
    // slider to -0.3 with "2/2" and "30 / 100"; a gap of -30 sets it to 0.3 with "1/2" and the
    // same distance.
    const int limit = std::max(GlobalParams::instance().freeRideParams.distanceToEndDuel, 1), metres = std::abs(int(std::ceil(gap)));
    m_distanceSlider->SetValueQuietly(gap / float(-limit));
    m_positionText->SetText(gap > 0 ? "2/2" : "1/2");
    m_distanceCaption->SetText(LocDB::Get("#ui_freeRide_gap"));
    m_distanceText->SetText(fmt::format("{} / {}", metres, limit));
}

void UIFreeRideRaceOverlayContext::UpdateMoneyAndFuelInfo()
{
    const FuelService& fuel = Service<FuelService>();
    m_currentMoney->SetText(FormatCash(MoneyManager::main().totalSoft()));
    m_fuelText->SetText(fuel.isFreeFuel() ? SubscriptionManager::INFINITE_TEXT : fmt::format("{}/{}", fuel.currentFuel(), fuel.maxFuel()));
}

void UIFreeRideRaceOverlayContext::ShowBetAndFuelBadge(const char* prefix, int coins)
{
    m_betTime = 3;
    m_currentBet->SetText(fmt::format("{}{} {}", prefix, FormatCash(coins), UIUtils::SOFT_TAG));
    SpringUp(*m_currentBet);
    UpdateMoneyAndFuelInfo();
}

// Samples

static Task RideSampleUntil(ScreenSample& sample, FreeRideRace::PlayerRaceState state, float secondsMore)
{
    PlayerCar::isDrivenByAI = true;
    FreeRideManager::CreateRace(*FreeRideManager::GetFreeRideInfo(1))->StartRace();
    co_await Until([] { return States::IsCurrent<RacePlayState>(); });
    // The ride is used here without a check, so this wait has to follow the one for RacePlayState.
    co_await Until([state] { return FreeRideRace::instance()->state() == state; });
    sample.settleSeconds = secondsMore;
}

SCREEN_SAMPLE_TASK(UIFreeRideRaceOverlayContext, Challenge) { return RideSampleUntil(sample, FreeRideRace::PlayerRaceState::DuelWaiting, 1.2f); }
SCREEN_SAMPLE_TASK(UIFreeRideRaceOverlayContext, Duel) { return RideSampleUntil(sample, FreeRideRace::PlayerRaceState::Duel, 1.5f); }
SCREEN_SAMPLE_TASK(UIFreeRideRaceOverlayContext, NoCoins)
{
    co_await RideSampleUntil(sample, FreeRideRace::PlayerRaceState::DuelWaiting, 1);
    // The coins go only after the ride has reached DuelWaiting; the duel is then asked for
    // directly, without waiting for the bar.
    MoneyManager::main().SetSoft(0);
    FreeRideRace::instance()->TryStartDuel();
}

SCREEN_SAMPLE_TASK(UIInGameMenuWindowContext, Duel)
{
    co_await RideSampleUntil(sample, FreeRideRace::PlayerRaceState::Duel, 1);
    UIRaceWindowContext::instance->Pause();
}
