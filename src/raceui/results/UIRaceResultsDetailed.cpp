/*
 * Plays the result of a race as one coroutine over a screen that is laid out beforehand.
 * OnActivate takes the summary, Prepare picks the panel and fills the parts unseen, and
 * ShowSequence reveals them in order. A hurried player makes the same sequence run faster, whereas
 * a screen enabled again after an interruption is set to its end by ShowAll. ShowButtons is
 * reached on each of these ways but acts only once, and m_isAnimationFinished tells the ad button
 * that the counting is over.
 */
#include "raceui/results/UIRaceResultsDetailed.h"
#include "audio/Audio.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/player/PlayerManager.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "guidance/Guidance.h"
#include "race/Race.h"
#include "race/RaceSummary.h"
#include "raceui/RaceTexts.h"
#include "raceui/RaceUI.h"
#include "store/Store.h"

HANDLERS(UIRaceResultsDetailed, HANDLER(OnSkipAnimations), HANDLER(OnTapToContinue), HANDLER(OnReplay), HANDLER(OnClickToGarage));

namespace
{
struct ResultTiming                                    // seconds
{
    static constexpr float showData = 0.3f, countLine = 0.4f, afterScore = 0.1f, showLoot = 0.3f, longestExperience = 0.8f, end = 0.3f;
    static constexpr float experienceSpeed = 150;      // points a second
    static constexpr float failSpeedup = 0.6f;         // a loss takes this share of the time
    static constexpr float skipTimeScale = 5;
};

// Lives in the frame of ShowSequence, so it also acts when that coroutine is dropped at one of its
// waits.
struct TimeScaleReset                                  // however the show ends, the game goes on at its own pace
{
    ~TimeScaleReset() { Time::SetTimeScale(1); }
};

// The loop sounds as long as the object lives, which is the length of the counting coroutine that
// holds it, dropped or run to its end.
struct CountingSound
{
    CountingSound() { SoundFxManager::PlayUISoundLooped(SoundFxType::Counting); }
    ~CountingSound() { SoundFxManager::StopUISoundLooped(SoundFxType::Counting); }
};

// Calls `show` with 0 to 1.
template<class Show>
Tween TweenShare(Object& owner, float seconds, Show show)
{
    // Starts at 0 every time and hangs on `owner`, where KillTweens in ShowAll can find it.
    return TweenValue(owner, [] { return 0.0f; }, show, 1, seconds);
}

std::string ResultCaption()                            // "Texas · Dust and asphalt"
{
    const auto* chapter = BaseModel::GetById<RaceChainMetaVask>(RaceContextData::lastStage->raceChainId);
    return chapter && LocDB::HasKey(chapter->name) ? LocDB::Get(chapter->name) + " · " + RaceName() : RaceName();
}

std::string VipBoostText()
{
    const std::optional<int> boost = VIPService::currentSoftIncomeBoost();
    return boost ? fmt::format("VIP +{}%", *boost) : "";
}

SpriteRef ResultCup(const RaceSummary& summary)
{
    // Rank 2 of a successful race loads cup_2; a loss, rank 0 or rank 4 has no cup.
    const bool hasOne = summary.isCompletionSuccessful && summary.finishRank >= 1 && summary.finishRank <= 3;
    return hasOne ? LoadResource<Sprite>(fmt::format("Art/Finish/cup_{}", summary.finishRank)) : nullptr;
}
}

void UIRaceResultsDetailed::OnActivate()
{
    if (m_summary)                                     // back from the preview
        return;
    // Kept for the life of the screen: it also marks that the setup is done, and a new race's
    // summary does not replace it here.
    m_summary = RaceSummary::current;
    if (m_summary->isCompletionSuccessful && RaceContextData::IsLastRaceSpecial())
        VIPService::OnSpecialRaceWin(RaceContextData::lastRaceType);   // now, or who leaves early would lose the gift
    Prepare();
    // Returns at its first wait, so a skip below is noted before the sequence asks m_isHurried,
    // and the picture is then not animated at all.
    ShowSequence();
    if (s_skipAnimationsOnActivate)
        OnSkipAnimations();
}

// The sequence ends when the screen is put away, and nothing is played twice: who comes back finds it all counted.
void UIRaceResultsDetailed::OnEnable()
{
    if (m_summary && !m_isAnimationFinished)
        ShowAll();
}

void UIRaceResultsDetailed::OnDeactivate()
{
    if (RaceContextData::IsFreeRace())
        FreeRaceManager::ClearNewRecord(RaceContextData::lastStage->order);
}

FinishAnimationBase& UIRaceResultsDetailed::GetFinishAnimation(bool isWin, bool isFreeRace) const
{
    if (isFreeRace)
        return *m_finishFreeRaceAnimation;
    if (isWin)
        return *m_finishWinAnimation;
    return *m_finishFailAnimation;
}

void UIRaceResultsDetailed::Prepare()
{
    Time::SetTimeScale(1);
    const bool isFreeRace = RaceContextData::IsFreeRace(), isWin = m_summary->isCompletionSuccessful;
    m_curAnimation = GetFinishAnimation(isWin, isFreeRace);
    m_curPanel = isFreeRace ? m_freeRacePanel : isWin ? m_winPanel : m_failPanel;
    m_effectTimeScale = isFreeRace || isWin ? 1 : ResultTiming::failSpeedup;
    m_curPanel->Prepare(ResultCaption(), RaceResultRemark(), ResultCup(*m_summary));
    const FreeRaceInfo* freeRace = isFreeRace ? FreeRaceManager::GetFreeRaceInfo(RaceContextData::lastStage->order) : nullptr;
    m_newRecordBadge->SetActive(freeRace && freeRace->isNewRecord);
    m_freeRaceCardPanel->object().SetActive(freeRace != nullptr);
    if (freeRace)
        m_freeRaceCardPanel->Set(*freeRace);
    if (isFreeRace && !isWin)                          // what he has reached counts, but it is no finish
    {
        m_finishFreeRaceAnimation->HideFlag();
        m_freeRacePanel->SetVerdict("#ui_race_popup_over");
    }

    // All takes its room now, unseen, so that the panel keeps its size while it fills.
    m_bonusGroup->alpha = m_gachaGroup->alpha = m_expGroup->alpha = 0;
    MakeLines();
    ShowTotals(0, 0);
    m_gold->SetActive(m_summary->goldReward > 0);
    m_gachaItems->Fill(m_summary->inventoryItems);
    m_gachaGroup->object().SetActive(!m_gachaItems->items().empty());
    m_endExpValue = Service<PlayerManager>().GetCurrentExperience();
    // The reward is in the player's total already, so the bar starts below it: 1200 now with 150
    // gained starts at 1050, and never under 0.
    m_startExpValue = std::max(m_endExpValue - m_summary->experienceReward, 0);
    m_experience->Show(m_startExpValue, m_startExpValue);
}

void UIRaceResultsDetailed::MakeLines()
{
    const RaceSummary& race = *m_summary;
    const auto times = [](int count) { return fmt::format("×{}", count); };
    // Whole seconds only: 0.5 becomes 0, and the line then comes without a time.
    const int slid = race.driftBonusSeconds;           // a slide of half a second pays, too
    // The order here is the order on screen. The race bonus must stay first, since ShowScore takes
    // m_lines.front() for it; sources without coins get no line.
    const struct { const char* label; int coins; std::string secondValue; } sources[] = {
        {"#race_result_bonus",        race.raceBonusValue,          ""},
        {"#ui_eRacePointsBonus",      race.racePointsValue,         times(race.racePointsGathered)},
        {"#ui_eRisks",                race.overtakesValue,          times(race.overtakesCount)},
        {"#ui_eRisksX2",              race.overtakesX2Value,        times(race.overtakesX2Count)},
        {"#ui_eDriftBonus",           race.driftBonusValue,         slid > 0 ? FormatText(LocDB::Get("#race_result_seconds"), slid) : ""},
        {"#ui_eNitroBonus",           race.nitroBonusValue,         ""},
        {"#ui_eCleanRide",            race.cleanBonusValue,         ""},
        {"#ui_free_race_checkpoints", race.checkpointsReachedValue, times(race.checkpointsReachedCount)},
    };
    int coinsAbove = 0;
    for (const auto& source : sources)
        if (source.coins > 0)
        {
            m_lines.emplace_back(NewWidget("raceResultLine", *m_bonusPanel, "line").Get<RaceResultLine>());
            // Coins of 350, 35 and 20 give 0, 350 and 385 as `coinsAbove`. The size already counts
            // the new line, so the first, third and fifth are shaded.
            m_lines.back()->Set(source.label, source.coins, coinsAbove, source.secondValue, m_lines.size() % 2 == 1);
            coinsAbove += source.coins;
        }
    m_noCoins->SetActive(m_lines.empty());

    constexpr float referenceBonusHeight = 304;        // units; many lines move closer together
    for (const Ref<RaceResultLine>& line : m_lines)
    {
        RectTransform& rect = RectOf(*line);
        // Eight lines get at most 304 / 8 = 38 units each; few lines keep their own height. An
        // empty list never gets to the division.
        rect.SetSizeDelta({rect.sizeDelta().x, std::min(rect.sizeDelta().y, referenceBonusHeight / float(m_lines.size()))});
    }
}

Task UIRaceResultsDetailed::ShowSequence()
{
    const TimeScaleReset reset;
    co_await Seconds(0.1f);
    m_curAnimation->object().SetActive(true);
    if (m_isHurried)
        m_curAnimation->ForceFinish();
    else
        co_await m_curAnimation->Animate();
    m_curPanel->ShowHeading();
    // Not awaited: its 0.18 s end within the 0.3 s of the score's fade.
    TweenAlpha(*m_expGroup, 1, ResultTiming::showData * 0.6f).Ease(Ease::OutExpo);
    co_await TweenAlpha(*m_bonusGroup, 1, ResultTiming::showData).Ease(Ease::OutExpo);

    co_await ShowScore();
    if (!m_gachaItems->items().empty())
        co_await m_gachaItems->PlayAppearAnimation(m_gachaGroup, ApplyTimeScale(ResultTiming::showLoot));
    if (m_endExpValue > m_startExpValue)
        co_await CountExperience();
    ShowButtons();
    co_await Seconds(ResultTiming::end);
    // Set before the events are updated, since they wait for it.
    m_isAnimationFinished = true;
    GameNotifyManager::ForceUpdateEvents();
}

Task UIRaceResultsDetailed::ShowScore()
{
    if (VIPService::currentSoftIncomeBoost())
    {
        co_await Seconds(0.5f);
        m_vipPercent->SetText(VipBoostText());
    }
    // Index of the first line after the race bonus, which is shown and counted alone: 1 with a
    // bonus, 0 without.
    const size_t firstTrick = m_summary->raceBonusValue > 0 ? 1 : 0;
    if (firstTrick > 0)
    {
        co_await m_lines.front()->BringIn(m_effectTimeScale);
        co_await CountLines(0, firstTrick);
    }
    for (size_t i = firstTrick; i < m_lines.size(); ++i)
        co_await m_lines[i]->BringIn(m_effectTimeScale);
    co_await Seconds(0.1f);
    if (firstTrick < m_lines.size())
    {
        co_await CountLines(firstTrick, m_lines.size());
        co_await Seconds(0.1f);
    }
    if (m_summary->totalCoinsReward > 0)
        SoundFxManager::PlayUI(SoundFxType::CashStop);
    // Written from the summary over the counted sum, so the show ends on the same figure as
    // ShowAll.
    m_totalMoneyValue->SetText(FormatCash(m_summary->totalCoinsReward));
    if (m_summary->goldReward > 0)
    {
        const auto show = [this](float share) { m_totalGoldValue->SetText(FormatCash(int(double(m_summary->goldReward) * share))); };
        co_await TweenShare(*this, ResultTiming::countLine, show);
    }
    co_await Seconds(ResultTiming::afterScore);
}

// Counts the lines from `first` up to but not including `end` at the same time. Lines before
// `first` keep what they have and only add to the total: with 350 there and a line of 120 halfway,
// the text reads 410 if no VIP bonus comes on top.
Task UIRaceResultsDetailed::CountLines(size_t first, size_t end)
{
    const CountingSound sound;
    const auto show = [this, first = uint32_t(first), end = uint32_t(end)](float share)
    {
        int total = 0;
        for (size_t i = 0; i < end; ++i)
        {
            if (i >= first)
                m_lines[i]->Count(share);
            total += m_lines[i]->counted();
        }
        m_totalMoneyValue->SetText(FormatCash(total));
    };
    co_await TweenShare(*this, ApplyTimeScale(ResultTiming::countLine), show);
}

Task UIRaceResultsDetailed::CountExperience()
{
    const CountingSound sound;
    const int gain = m_endExpValue - m_startExpValue;
    const auto show = [this, gain](float share) { m_experience->Show(m_startExpValue, m_startExpValue + int(double(gain) * share)); };
    // 90 points take 0.6 s; from 120 points on it stays at 0.8 s. A loss shortens these through
    // ApplyTimeScale, to 0.36 s and 0.48 s.
    const float seconds = std::min(ResultTiming::longestExperience, float(gain) / ResultTiming::experienceSpeed);
    co_await TweenShare(*this, ApplyTimeScale(seconds), show);
}

void UIRaceResultsDetailed::ShowButtons()
{
    if (!m_skipControls->activeSelf())                 // they came with the hurry, and the player may have moved on among them
        return;
    // This also marks the buttons as shown, so that Link runs once and the offer's countdown is
    // not started again.
    m_skipControls->SetActive(false);
    m_curPanel->ShowButtons();
    if (m_summary->isCompletionSuccessful && RaceContextData::IsLastRaceSpecial())
        m_finishAdButton->Link(*this, m_summary->totalCoinsReward, m_summary->goldReward);
    Focus::Set(nullptr);
}

void UIRaceResultsDetailed::ShowTotals(int coins, int gold)
{
    m_totalMoneyValue->SetText(FormatCash(coins));
    m_totalGoldValue->SetText(FormatCash(gold));
}

void UIRaceResultsDetailed::ShowAll()
{
    m_isAnimationFinished = true;
    // Ends a count still under way, which would otherwise write over the final figures.
    KillTweens(*this);
    m_curAnimation->object().SetActive(true);
    m_curAnimation->ForceFinish();
    m_curPanel->ShowHeading();
    m_bonusGroup->alpha = m_gachaGroup->alpha = m_expGroup->alpha = 1;
    for (const Ref<RaceResultLine>& line : m_lines)
        line->ShowAll();
    m_vipPercent->SetText(VipBoostText());
    ShowTotals(m_summary->totalCoinsReward, m_summary->goldReward);
    m_experience->Show(m_startExpValue, m_endExpValue);
    ShowButtons();
}

void UIRaceResultsDetailed::Update()
{
    StepBackForSpeakers();
    if (Input::AnyKeyPressed())
        OnSkipAnimations();
}

// The story is told over the road, not over a tally of coins.
void UIRaceResultsDetailed::StepBackForSpeakers()
{
    constexpr float fade = 0.25f;                      // seconds
    const GameNotifyEvent* shown = GameNotifyManager::currentEvent();
    // A full fade takes 0.25 s, so a frame of 0.025 s moves alpha by 0.1; without an event the
    // screen comes back.
    const float change = Time::UnscaledDelta() / fade * (shown && GameStoryManager::GetHintOf(*shown) ? -1.0f : 1.0f);
    float& alpha = Get<CanvasGroup>()->alpha;
    alpha = Clamp01(alpha + change);
}

void UIRaceResultsDetailed::OnSkipAnimations()
{
    if (m_isAnimationFinished || std::exchange(m_isHurried, true))
        return;
    ShowButtons();
    // The sequence is not cut short but runs five times as fast, so a count of 0.4 s takes 0.08 s.
    // TimeScaleReset brings the pace back.
    Time::SetTimeScale(ResultTiming::skipTimeScale);
    m_curAnimation->ForceFinish();
}

void UIRaceResultsDetailed::OnTapToContinue()
{
    // Captures nothing, so it can be called after this screen is gone.
    const auto goOn = []
    {
        s_skipAnimationsOnActivate = false;
        WorldMapRootState::OpenWorldMap();
    };
    m_gachaItems->Hide();
    const int rank = m_summary->finishRank, monologueId = RaceContextData::lastStage->endMonologueId;
    const int lastWinningRank = GlobalParams::instance().general.raceMaxSuccessPosition(RaceContextData::lastRaceType);
    const bool isWon = rank >= 1 && rank <= lastWinningRank;
    // With a monologue, `goOn` is left to it; a lost race, or ShowMonologue returning false, goes
    // on at once.
    if (!isWon || !MonologueManager::ShowMonologue(*owner, monologueId, goOn, MonologueCharacterOrientation::Right))
        goOn();
}

void UIRaceResultsDetailed::OnReplay()
{
    s_skipAnimationsOnActivate = false;
    // m_summary stays set, so coming back from the preview does not play the result again.
    RacePreview::ShowForReplay(*owner);
}

void UIRaceResultsDetailed::OnClickToGarage()
{
    // Static, so it outlives this screen and hurries the next result, until the player leaves one
    // by another way.
    s_skipAnimationsOnActivate = true;
    WorldMapRootState::OpenGarage();
}
