#pragma once
#include <cstdint>
#include <string>

// What the computer itself says. Tests and races "as fast as the machine allows" put in a clock of their own.
class Clocks
{
public:
    virtual ~Clocks() = default;
    virtual double RealTime() = 0;        // seconds since the program started, sleep counted
    virtual int64_t UptimeMs() = 0;       // since the last boot, sleep counted
    virtual std::string BootId() = 0;     // another after each boot; empty when unknown
    virtual int64_t UtcTicks() = 0;       // 100 ns since 0001-01-01 00:00 UTC. Anybody can set this date at any time.
};

// A clock that only moves when told, and never while a job runs: whoever waits for one loses no time on a busy machine.
class FakeClocks : public Clocks
{
public:
    double realTime = 0;
    int64_t uptimeMs = 1'000'000;
    int64_t utcTicks = 637'000'000'000'000'000;   // in August 2019
    int boots = 1;

    void Advance(double seconds);
    void Boot();
    double RealTime() override { return realTime; }
    int64_t UptimeMs() override { return uptimeMs; }
    std::string BootId() override { return std::to_string(boots); }
    int64_t UtcTicks() override { return utcTicks; }

private:
    double m_bootedAt = -1000;
};

// The game's clocks. Scaled time stops with the pause, unscaled time does not; both stand still within a frame.
// Nobody can set any of them while the game runs.
struct Time
{
    static double Now();                  // scaled game time, seconds; inside a fixed step the time of the step
    static float Delta();                 // of this frame, or of the step while inside one
    static double UnscaledNow();
    static float UnscaledDelta();
    static double RealTime();             // runs on inside a frame
    static int64_t UptimeMs();            // sleep counted; goes on from one run to the next (core/GameClock.h)
    static int64_t UtcTicks();            // the game's own date, which goes on with the uptime; the device may have another
    static int FrameCount();

    static float GetTimeScale();          // 0 stops fixed steps, 0.01 lets them creep
    static void SetTimeScale(float scale);

    static constexpr float FixedStep = 0.02f;   // seconds
    static constexpr int MostStepsAFrame = 10;

    static void UseClocks(Clocks* clocks);      // null: the real ones. Uptime and date begin as they are there.
    static Clocks& Device();
    static void GoOnFrom(int64_t uptimeMs, int64_t utcTicks);

    // For the frame loop only.
    static void BeginFrame();
    static bool BeginFixedStep();         // false when this frame has no more steps
    static void EndFixedStep();

    // Spare
    static bool InFixedStep();
};
