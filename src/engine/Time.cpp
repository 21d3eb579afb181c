/*
 * Keeps the game's time in a few variables that the frame loop moves and everybody else reads.
 * BeginFrame comes first in a frame, then BeginFixedStep until it says false, with EndFixedStep
 * after each true. Uptime and date are the device's uptime plus offsets, so setting the device's
 * date does not move them.
 */
#include "engine/Time.h"
#include "engine/jobs/Jobs.h"
#include <algorithm>
#include <chrono>
#include <ctime>
#include <fstream>

namespace
{
double Seconds(clockid_t clock)
{
    timespec time;
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

class RealClocks : public Clocks
{
public:
    // CLOCK_BOOTTIME also counts the time the device sleeps, which CLOCK_MONOTONIC leaves out on
    // Linux.
    double RealTime() override { return Seconds(CLOCK_BOOTTIME) - m_start; }
    int64_t UptimeMs() override { return int64_t(Seconds(CLOCK_BOOTTIME) * 1000); }

    std::string BootId() override
    {
        std::string id;
        // If the file cannot be opened, the text stays empty, which means unknown.
        std::getline(std::ifstream("/proc/sys/kernel/random/boot_id"), id);
        return id;
    }

    int64_t UtcTicks() override
    {
        const auto sinceUnixEpoch = std::chrono::system_clock::now().time_since_epoch();
        constexpr int64_t unixEpoch = 621'355'968'000'000'000;   // 1970 in ticks
        return unixEpoch + std::chrono::duration_cast<std::chrono::nanoseconds>(sinceUnixEpoch).count() / 100;
    }

private:
    double m_start = Seconds(CLOCK_BOOTTIME);
};

constexpr float longestFrame = 0.333f;   // seconds; after a hang the game goes on, it does not catch up

constexpr int64_t ticksPerMs = 10'000;

RealClocks realClocks;
Clocks* clocks = &realClocks;
int64_t uptimeAhead = 0;                 // of the device's, milliseconds
// Reads realClocks, so it must stay below it: initialisation follows the order within the file.
int64_t bootDate = realClocks.UtcTicks() - realClocks.UptimeMs() * ticksPerMs;     // when the game's uptime was 0, by its own date

double now = 0, unscaledNow = 0, lastRealTime = 0;
float delta = 0, unscaledDelta = 0, timeScale = 1;
double stepNow = 0;                      // time of the last fixed step, at most one step behind
int frameCount = 0, stepsThisFrame = 0;
bool inStep = false;
}

void FakeClocks::Advance(double seconds)
{
    WaitForJobs();
    realTime += seconds;
    // Worked out from the total, so rounding does not add up over many calls. At the start, 0 -
    // (-1000) seconds give the 1'000'000 ms of the header.
    uptimeMs = int64_t((realTime - m_bootedAt) * 1000 + 0.5);
    utcTicks += int64_t(seconds * 1e7 + 0.5);
}

void FakeClocks::Boot()
{
    ++boots;
    m_bootedAt = realTime;
    uptimeMs = 0;
}

double Time::Now() { return inStep ? stepNow : now; }
float Time::Delta() { return inStep ? FixedStep : delta; }
double Time::UnscaledNow() { return unscaledNow; }
float Time::UnscaledDelta() { return unscaledDelta; }
double Time::RealTime() { return clocks->RealTime(); }
int64_t Time::UptimeMs() { return clocks->UptimeMs() + uptimeAhead; }
int64_t Time::UtcTicks() { return bootDate + UptimeMs() * ticksPerMs; }
int Time::FrameCount() { return frameCount; }
bool Time::InFixedStep() { return inStep; }
float Time::GetTimeScale() { return timeScale; }
void Time::SetTimeScale(float scale) { timeScale = std::max(scale, 0.0f); }

void Time::UseClocks(Clocks* other)
{
    clocks = other ? other : &realClocks;
    // Otherwise the next frame would take the difference between the two clocks for its length.
    lastRealTime = clocks->RealTime();
    GoOnFrom(clocks->UptimeMs(), clocks->UtcTicks());
}

Clocks& Time::Device()
{
    return *clocks;
}

void Time::GoOnFrom(int64_t uptimeMs, int64_t utcTicks)
{
    // If the device says 5000 ms and the game goes on from 8000, uptimeAhead is 3000. The date
    // then counts from 8000 ms before utcTicks, so UtcTicks answers utcTicks now.
    uptimeAhead = uptimeMs - clocks->UptimeMs();
    bootDate = utcTicks - uptimeMs * ticksPerMs;
}

void Time::BeginFrame()
{
    const double real = clocks->RealTime();
    unscaledDelta = float(std::max(real - lastRealTime, 0.0));
    lastRealTime = real;
    unscaledNow += unscaledDelta;
    // Cut before scaling: after a hang of 2 s, delta is 0.333 at normal speed and 0.666 at double
    // speed, while unscaledDelta stays 2.
    delta = std::min(unscaledDelta, longestFrame) * timeScale;
    now += delta;
    ++frameCount;
    stepsThisFrame = 0;
}

bool Time::BeginFixedStep()
{
    constexpr double rounding = 1e-6;    // a frame of exactly one step must give one step, whatever the sum rounds to
    if (timeScale == 0 || now - stepNow < FixedStep - rounding)
        return false;
    // A frame of 0.333 s gets 10 steps, 0.2 s in all; the other 0.133 s are never simulated.
    if (stepsThisFrame == MostStepsAFrame)   // too slow for real time: drop what is left
    {
        stepNow = now;
        return false;
    }
    ++stepsThisFrame;
    stepNow += FixedStep;
    inStep = true;
    return true;
}

void Time::EndFixedStep()
{
    inStep = false;
}
