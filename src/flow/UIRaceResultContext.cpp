/*
 * Shows the outcome of the current RaceSummary, which must exist when the screen is activated, and
 * offers to race again or leave.
 */
#include "flow/UIRaceResultContext.h"
#include "data/LocDB.h"
#include "engine/ui/Handlers.h"
#include "flow/RaceFlow.h"
#include "flow/UIUtils.h"
#include "persistence/UserSettings.h"
#include "race/RaceSummary.h"

HANDLERS(UIRaceResultContext, HANDLER(Again), HANDLER(Leave));

void UIRaceResultContext::OnActivate()
{
    const RaceSummary& race = *RaceSummary::current;
    m_title->SetText(LocDB::Get(race.isCompletionSuccessful ? "#race_result_won" : "#race_result_lost"));
    // A rank of 0 or less means no place and gives a dash.
    m_place->SetText(race.finishRank > 0 ? LocDB::Get(fmt::format("#ui_race_position_{}", race.finishRank)) : "–");
    // A time of zero gives "--:--.---" and not "00:00.000".
    m_time->SetText(race.timeSpent > 0 ? UIUtils::FormatTime(race.timeSpent) : UIUtils::FormatTime({}));
    const bool inKmh = UserSettings::isSpeedKmh();
    // The summary is in km/h: 200 is shown as 200, or as 124 in miles.
    m_speed->SetText(fmt::format("{:.0f} {}", race.maxSpeedKph * (inKmh ? 1 : 0.621371f), LocDB::Get(inKmh ? "#ui_setSpeedUnitKMH" : "#ui_setSpeedUnitMPH")));
}

void UIRaceResultContext::Again()
{
    RestartRace();
}

void UIRaceResultContext::Leave()
{
    LeaveRace();
}
