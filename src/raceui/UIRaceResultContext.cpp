/*
 * Fills the result screen from the race summary and the race context, then offers two ways out:
 * the same race again or the world map. Everything is read once, on activation, so the summary,
 * the race manager and the player's entry must still exist at that moment. Both buttons and the
 * back action end in a change of state.
 */
#include "raceui/UIRaceResultContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "engine/Tween.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/UIUtils.h"
#include "foundation/MathHelpers.h"
#include "persistence/UserSettings.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "raceui/SampleRace.h"

HANDLERS(UIRaceResultContext, HANDLER(Again), HANDLER(Leave));

static std::string SpeedText(float kph)
{
    // One flag picks both the conversion and the unit, so the figure and its label cannot
    // disagree.
    const bool inMph = !UserSettings::isSpeedKmh();
    return fmt::format("{:.0f} {}", ConvertToMphIfNeeded(kph, inMph), LocDB::Get(inMph ? "#ui_setSpeedUnitMPH" : "#ui_setSpeedUnitKMH"));
}

void UIRaceResultContext::OnActivate()
{
    const RaceSummary& result = *RaceSummary::current;
    const RaceManager& race = *RaceGameCtx::instance->raceManager;
    const RacerCarRaceInfo& player = *race.GetPlayerCarRaceInfo();
    m_stage->SetText(LocDB::Get(RaceGameCtx::instance->stageMeta->name));
    m_title->SetText(LocDB::Get(result.isCompletionSuccessful ? "#race_result_won" : "#race_result_lost"));
    m_placeRow->SetActive(race.racersCount() > 1);
    m_place->SetText(fmt::format("{} / {}", player.position, race.racersCount()));
    // A time of zero or less is handed over as no value, which leaves the look of a missing time
    // to FormatTime.
    m_time->SetText(UIUtils::FormatTime(result.timeSpent > 0 ? std::optional(result.timeSpent) : std::nullopt));
    m_speed->SetText(SpeedText(result.maxSpeedKph));
    Focus::Set((result.isCompletionSuccessful ? m_leave : m_again).get());

    // The layout's own position is where the slide ends, so it is read before the window is moved
    // out to minus its own width.
    const Vector2 place = m_window->anchoredPosition();
    m_window->SetAnchoredPosition({-m_window->sizeDelta().x, place.y});
    TweenAnchoredX(*m_window, place.x, 0.25f).Ease(Ease::OutCubic);
}

bool UIRaceResultContext::TryGoBack()
{
    Leave();
    return true;
}

void UIRaceResultContext::Again()
{
    States::Change<RaceReloadState>();
}

void UIRaceResultContext::Leave()
{
    States::Change<WorldMapRootState>();
}

SCREEN_SAMPLE_TASK(UIRaceResultContext, Duel)
{
    co_await DriveSampleRace(sample, StageType::Duel);
    co_await Until([] { return States::IsCurrent<RaceResultState>(); });
}
