/*
 * Measures the processor time that the game's thread spends on each frame of a race, and prints
 * the frames that stand out from the median. AfterFrame takes the difference between two readings
 * of the thread's clocks and collects it in m_frames. PrintRace empties that list, so each call
 * covers what was gathered since the last one.
 */
#include "playtester/FrameWatch.h"
#include "app/Loop.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "flow/LoadSceneState.h"
#include "raceui/RaceStates.h"
#include <ctime>
#include <fmt/format.h>
#include <fstream>

FrameWatch::ThreadTime FrameWatch::ReadThreadTime()
{
    std::timespec ran{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &ran);
    double ranRoughly = 0, waited = 0;             // nanoseconds
    // The first number is read only to get to the second. If the file cannot be read, waited stays
    // 0 and no frame gets the doubled allowance.
    std::ifstream("/proc/thread-self/schedstat") >> ranRoughly >> waited;
    return {double(ran.tv_sec) * 1e3 + double(ran.tv_nsec) / 1e6, waited / 1e6};
}

void FrameWatch::AfterFrame()
{
    // Before any return, so that the first frame counted after a loading screen does not carry the
    // time of the menus.
    const ThreadTime now = ReadThreadTime(), before = std::exchange(m_before, now);
    SetFramesDrawn(States::IsCurrent<LoadRaceState, RaceRootState, RaceStartState, RacePlayState>());      // menus would take longer than the races
    if (LoadingScreen::isShown() || !States::IsCurrent<RaceStartState, RacePlayState>())
        return;
    LoopTime longest{"", 0};
    for (const LoopTime& step : LoopTimes())
        if (step.milliseconds > longest.milliseconds && step.name != std::string_view("fixed steps"))      // these are listed one by one
            longest = step;
    m_frames.push_back({float(now.ran - before.ran), longest.name, longest.milliseconds, now.waited - before.waited > 1});
}

int FrameWatch::PrintRace(const std::string& name)
{
    constexpr size_t firstSecond = size_t(1 / Time::FixedStep);
    const std::vector<Frame> frames = std::exchange(m_frames, {});
    if (frames.size() <= firstSecond)
        return 0;
    std::vector<float> sorted;
    for (size_t i = firstSecond; i < frames.size(); ++i)
        sorted.push_back(frames[i].milliseconds);
    std::ranges::sort(sorted);
    const float median = sorted[sorted.size() / 2];
    std::string jerks;
    int count = 0;
    // With a median of 4 ms, a frame counts above 12 ms, or above 24 ms when the thread had
    // waited.
    for (size_t i = firstSecond; i < frames.size(); ++i)
        if (const Frame& frame = frames[i]; frame.milliseconds > (frame.hasWaited ? 6 : 3) * median)
        {
            ++count;
            jerks += fmt::format("\n    after {:6.2f} s {:4.0f} ms, most of it {} ({:.0f})", float(i) * Time::FixedStep, frame.milliseconds,
                                 frame.longestStep, frame.ofStep);
        }
    fmt::print("{}: {} frames, median {:.1f} ms, longest {:.1f}, {} jerks{}\n", name, frames.size(), median,
               sorted.back(), count, jerks);
    std::fflush(stdout);
    return count;
}
