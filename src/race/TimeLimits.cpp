/*
 * Counts the racers' time down and ends the race for whoever has none left. Init sets the limits
 * on the racers already in the race context, so they must be there before it; Update then gathers
 * the expired, spends the common delay and fails them together once it is used up.
 */
#include "race/TimeLimits.h"
#include "driving/RacerCar.h"
#include "race/RaceManager.h"

void TimeLimits::Init(float timeLimit, float endRaceDelay)
{
    m_endRaceDelay = endRaceDelay;
    m_hasDelay = endRaceDelay > 0;
    m_isTimeOver = false;
    for (RacerCarRaceInfo& info : RaceGameCtx::instance->racers)
        if (!info.failed)
            info.timeLimit = timeLimit;
}

void TimeLimits::Update(float delta)
{
    std::vector<Ref<RacerCar>> expired;
    bool isDelayRunning = false;
    for (RacerCarRaceInfo& info : RaceGameCtx::instance->racers)
    {
        if (info.failed || info.finished())
            continue;
        const bool hadTime = info.timeLimit > 0;
        if (!hadTime && !m_hasDelay)
            continue;                                  // began without a limit
        if (hadTime)
            info.timeLimit = std::max(info.timeLimit - delta, 0.0f);
        if (info.timeLimit > 0)
            continue;
        m_isTimeOver = true;
        // The delay starts to run one update after the time ends, and once spent it stays spent,
        // so whoever expires later fails at once.
        isDelayRunning |= !hadTime;
        expired.push_back(info.racerCar);
    }
    if (isDelayRunning)                                // once for all of them, or the last would get less
        m_endRaceDelay -= delta;
    if (m_endRaceDelay > 0)
        return;
    for (const Ref<RacerCar>& car : expired)           // all first: the player's end lets whoever still races finish
        RaceGameCtx::GetRaceInfo(*car)->failed = true;
    for (const Ref<RacerCar>& car : expired)
        m_manager.EndRaceForOneCar(*car);
}

float TimeLimits::GetPlayerTimeLimit() const
{
    // Zero stands both for time that is up and for a player without race info.
    const RacerCarRaceInfo* info = m_manager.GetPlayerCarRaceInfo();
    return info ? info->timeLimit : 0;
}
