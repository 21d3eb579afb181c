#pragma once
#include <cstdint>

// Where the time comes from. Tests and races "as fast as the machine allows" put in a clock of their own.
class Clocks
{
public:
    virtual ~Clocks() = default;
    virtual double RealTime() = 0;        // seconds since the program started
    virtual int64_t UptimeMs() = 0;       // since the device was switched on, sleep counted
    virtual int64_t UtcTicks() = 0;       // 100 ns since 0001-01-01 00:00 UTC
};

// A clock that only moves when told.
class FakeClocks : public Clocks
{
public:
    double realTime = 0;
    int64_t uptimeMs = 1'000'000;
    int64_t utcTicks = 637'000'000'000'000'000;   // in August 2019

    void Advance(double seconds);
    double RealTime() override { return realTime; }
    int64_t UptimeMs() override { return uptimeMs; }
    int64_t UtcTicks() override { return utcTicks; }
};

// The game's clocks. Scaled time stops with the pause, unscaled time does not; both stand still within a frame.
struct Time
{
    static double Now();                  // scaled game time, seconds; inside a fixed step the time of the step
    static float Delta();                 // of this frame, or of the step while inside one
    static double UnscaledNow();
    static float UnscaledDelta();
    static double RealTime();             // runs on inside a frame
    static int64_t UptimeMs();
    static int64_t UtcTicks();
    static int FrameCount();
    static bool InFixedStep();

    static float GetTimeScale();          // 0 stops fixed steps, 0.01 lets them creep
    static void SetTimeScale(float scale);

    static constexpr float FixedStep = 0.02f;   // seconds
    static constexpr int MostStepsAFrame = 10;

    static void UseClocks(Clocks* clocks);      // null: the real ones

    // For the frame loop only.
    static void BeginFrame();
    static bool BeginFixedStep();         // false when this frame has no more steps
    static void EndFixedStep();
};
