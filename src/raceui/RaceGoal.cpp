/*
 * Fills a small race display with caption, figure and bar for the goal that Link sets. Update
 * reads drift points and the knockout's next gate from the race each frame, while touches arrive
 * by event and are only kept until Update shows them. All three kinds pass through Show, which
 * compares with m_shown, so texts and colors are set again only after a change.
 */
#include "raceui/RaceGoal.h"
#include "data/texts/LocDB.h"
#include "driving/RacerCar.h"
#include "engine/Template.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "persistence/UserSettings.h"
#include "race/RaceEvents.h"
#include "race/modes/BaseRace.h"

DESCRIBE(RaceGoal, FIELD(goodColor), FIELD(badColor));
TEMPLATE_COMPONENT(RaceGoal);

void RaceGoal::Awake()
{
    m_touches = GlobalEventSystem<CleanrideTouchesChangeEvent>::Subscribe([this](const CleanrideTouchesChangeEvent& event)
    {
        m_touchesAllowed = event.touchesLeft - 1;      // the last touch ends the race
    });
}

void RaceGoal::Link(StageKind::Goal goal)
{
    // The goal's number is the index, so the order here must match StageKind::Goal. The null entry
    // hides the whole display.
    constexpr const char* captions[] = {nullptr, "#ui_race_hud_gate", "#ui_race_hud_touches", "#ui_race_hud_drift"};
    const char* caption = captions[size_t(goal)];
    m_goal = goal;
    // The figure of -1 in an empty Standing equals no real count, so the first one after a new
    // link gets through Show.
    m_shown = {};
    object().SetActive(caption);
    if (caption)
        m_caption->SetText(LocDB::Get(caption));
    m_bar->object().parent()->SetActive(goal != StageKind::Goal::Touches);
}

void RaceGoal::Update()
{
    const RaceManager* race = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
    if (!race || !race->currentRace())
        return;
    if (m_goal == StageKind::Goal::DriftPoints)
        UpdateDrift(*race);
    if (m_goal == StageKind::Goal::NextGate && !race->raceEnded())
        UpdateKnockout(*race);
    // One touch left gives 0 allowed, shown in white; none left gives -1, shown as 0 in badColor.
    if (m_goal == StageKind::Goal::Touches)
        Show({.figure = std::max(m_touchesAllowed, 0), .mood = m_touchesAllowed < 0 ? -1 : 0});
}

bool RaceGoal::Show(Standing standing)
{
    // Stores the new standing and compares it with the old one in a single step.
    if (standing == std::exchange(m_shown, standing))
        return false;
    const Color color = standing.mood > 0 ? goodColor : standing.mood < 0 ? badColor : Color{1, 1, 1, 1};
    m_figure->SetText(UIUtils::IntToStringAvoidAlloc(standing.figure));
    m_figure->SetColor(color);
    m_bar->SetColor(color);
    return true;
}

void RaceGoal::UpdateDrift(const RaceManager& race)
{
    const auto* drift = dynamic_cast<const DriftRace*>(race.currentRace());
    if (!drift)
        return;
    const int points = int(drift->currentTotalDriftPoints), target = drift->targetPoints();
    // The third value turns into mood 1 once the target is reached; points > 0 keeps a target of 0
    // from counting as reached at the start.
    if (!Show({points, target, points > 0 && points >= target}))
        return;
    m_beside->SetText(fmt::format("/ {}", target));
    m_bar->SetFillAmount(InverseLerp(0, float(target), float(points)));
}

// The last one is out as soon as the one before him passes the gate, so it is that car's way that counts.
void RaceGoal::UpdateKnockout(const RaceManager& race)
{
    const std::vector<CheckPointInfo>& gates = race.currentRace()->checkPoints;
    const int lastPlace = race.activeRacersCount();
    const RacerCarRaceInfo *player = race.GetPlayerCarRaceInfo(), *decisive = race.GetRaceInfoByPosition(lastPlace - 1);
    if (!player || !decisive || gates.empty())
        return;
    // An index of -1 leads to gate 0, measured from the start; past the last gate the index stays
    // on the last one.
    const size_t next = std::min(size_t(decisive->lastPassedCheckpointIndex + 1), gates.size() - 1);
    const float from = next > 0 ? gates[next - 1].distanceRatio : 0, to = gates[next].distanceRatio;
    const float progress = race.GetRaceProgress(*decisive->racerCar);
    const float metres = std::max(to - progress, 0.0f) * RaceGameCtx::instance->finishDistance;
    const bool inMiles = UserSettings::isSpeedMph();
    // Rounded up, so 0 appears only at the gate: 437 metres give 43.7, so 44 steps and "440", or
    // 27.1, so 28 hundredths of a mile.
    const int steps = int(std::ceil(metres * (inMiles ? 0.0621f : 0.1f)));     // hundredths of a mile, or tens of metres
    const bool isLast = player->position >= lastPlace;
    // Set before Show can return, because the bar moves smoothly while the figure stays on one
    // step.
    m_bar->SetFillAmount(1 - InverseLerp(from, to, progress));
    if (!Show({steps, lastPlace, isLast ? -1 : 0}))
        return;
    // Show has just written the bare number of steps; here the distance replaces it.
    m_figure->SetText(inMiles ? FormatNumber(steps / 100.0, 15, ".00", SpacingFormatProvider::GetCurrentLocalizedNumberFormat())
                              : std::to_string(steps * 10));
    m_beside->SetText(LocDB::Get(inMiles ? "#units_miles" : "#ui_race_hud_metres"));
    m_caption->SetText(isLast ? LocDB::Get("#ui_race_hud_gate_you") : FormatText(LocDB::Get("#ui_race_hud_gate"), lastPlace));
    m_caption->SetColor(isLast ? badColor : m_beside->color());
}
