#pragma once
// What happened in a race, for people who tune it and for tests.
#include "engine/Signal.h"
#include <optional>
#include <string>
#include <vector>

struct RacerReport
{
    std::string name;
    int place = 0;                         // 1 is first
    std::optional<float> time;             // seconds; none before the finish
    float distance = 0;                    // metres
};

struct TimesReport                         // milliseconds
{
    float median = 0, p99 = 0;
};

struct RaceReport
{
    int stage = 0, seed = 0;
    bool finished = false;                 // the player has crossed the line
    bool won = false;                      // a pursuit before the line, by stopping the last rival
    float raceTime = 0;                    // seconds
    std::vector<RacerReport> standings;
    int contacts = 0;                      // of racers with anything but the road
    int resets = 0;                        // of racers who were stuck
    int frames = 0;

    // These differ from run to run
    TimesReport frameMs, stepMs;
    double wallSeconds = 0;
    int peakMemoryMB = 0;
};

class RaceLog                              // counts, from its creation on
{
public:
    RaceLog();
    RaceReport Report() const;
    bool Write(const std::string& file) const;

private:
    int m_contacts = 0, m_resets = 0;
    Subscriptions m_events;
};
