/*
 * Counts what happens to the racers and turns a race into a JSON report. The constructor of
 * RaceLog subscribes to the collisions and resets of each racer's car, and the handlers raise two
 * counters. Report joins these with the standings, the outcome and the measured frame times, and
 * Write puts the result into a file. The race context has to exist both when the log is made and
 * when it reports.
 */
#include "app/RaceReport.h"
#include "app/Program.h"
#include "core/Layers.h"
#include "data/records/StageRecords.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "engine/PlainJson.h"
#include "engine/physics/Physics.h"
#include "race/RaceManager.h"
#include "race/RaceScores.h"
#include "track/road/CurveTrack.h"
#include <sys/resource.h>

DESCRIBE(RacerReport, FIELD(name), FIELD(place), FIELD(time), FIELD(distance));
DESCRIBE(TimesReport, FIELD(median), FIELD(p99));
DESCRIBE(RaceReport, FIELD(stage), FIELD(seed), FIELD(finished), FIELD(won), FIELD(raceTime), FIELD(standings), FIELD(contacts), FIELD(resets),
         FIELD(frames), FIELD(frameMs), FIELD(stepMs), FIELD(wallSeconds), FIELD(peakMemoryMB));

// The cars must be there already, since one that joins later is not counted. The handlers keep the
// address of this log, so it must not be moved or copied while they are subscribed.
RaceLog::RaceLog()
{
    const CarsManager& cars = *RaceGameCtx::instance->carsManager;
    for (int i = 0; i < cars.racerCarsCount(); ++i)
    {
        RacerCar& racer = *cars.GetRacerCar(i);
        m_events += racer.baseCar->CollisionEnterEvent.Subscribe([this](const Collision& collision)
        {
            m_contacts += collision.layer != LayerRoad;
        });
        CarResetToTrack& reset = *racer.Get<CarResetToTrack>();
        // Resets that the component itself ignores for the given reason add 0.
        m_events += reset.ResetEvent.Subscribe([this, &reset](CarResetToTrack::ResetType reason) { m_resets += !reset.IsIgnored(reason); });
    }
}

// Takes a copy, so sorting does not disturb the order of the measured frames.
static TimesReport Summarize(std::vector<float> times)
{
    if (times.empty())
        return {};
    std::ranges::sort(times);
    // With 200 times these are the entries 100 and 198, with a single one both are entry 0. The
    // second index stays below the size for whatever is not empty.
    return {times[times.size() / 2], times[times.size() * 99 / 100]};
}

RaceReport RaceLog::Report() const
{
    const RaceGameCtx& context = *RaceGameCtx::instance;
    const RaceManager& race = *context.raceManager;
    const RaceSummary* summary = CurrentSummary();
    // There may be no summary, so it is tested before it is read, and a race still going on is not
    // won.
    RaceReport report{.stage = context.stageMeta->id(), .seed = context.stageMeta->levelSeed,
                      .won = race.raceEnded() && summary && summary->isCompletionSuccessful, .raceTime = race.raceTime(),
                      .contacts = m_contacts, .resets = m_resets};
    for (int i = 0; i < race.cars.racerCarsCount(); ++i)
    {
        const RacerCar& racer = *race.cars.GetRacerCar(i);
        const RacerCarRaceInfo& info = *RaceGameCtx::GetRaceInfo(racer);
        const bool isPlayer = RaceGameCtx::IsPlayerCar(racer), hasFinished = race.HasCrossedFinish(info);
        report.finished |= isPlayer && hasFinished;
        // The index keeps apart rivals whose objects have the same name. A racer still on the road
        // has a place and a distance but no time.
        report.standings.push_back({.name = isPlayer ? "Player" : fmt::format("{} {}", racer.object().name, i), .place = info.position,
                                    .time = hasFinished ? std::optional(info.finishTime) : std::nullopt,
                                    .distance = racer.baseCar->positionOnTrack->distanceFromStart});
    }
    // Stable, so racers with an equal place keep the order of the cars and the report does not
    // vary for that reason.
    std::ranges::stable_sort(report.standings, {}, &RacerReport::place);

    const FrameTimes& times = MeasuredFrames();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    report.frames = int(times.frameMs.size());
    report.frameMs = Summarize(times.frameMs);
    report.stepMs = Summarize(times.stepMs);
    report.wallSeconds = times.wallSeconds;
    // Linux gives ru_maxrss in kilobytes, so 524288 becomes 512.
    report.peakMemoryMB = int(usage.ru_maxrss / 1024);
    return report;
}

bool RaceLog::Write(const std::string& file) const
{
    return WriteOutput(file, ToPlainJson(Report()) + "\n");
}
