#include "playtester/FrameWatch.h"
#include "app/Loop.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "flow/LoadSceneState.h"
#include "raceui/RaceStates.h"
#include <fmt/format.h>

void FrameWatch::AfterFrame()
{
    std::timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    const std::timespec before = std::exchange(m_before, now);
    SetFramesDrawn(States::IsCurrent<LoadRaceState, RaceRootState, RaceStartState, RacePlayState>());      // menus would take longer than the races
    if (LoadingScreen::isShown() || !States::IsCurrent<RaceStartState, RacePlayState>())
        return;
    LoopTime longest{"", 0};
    for (const LoopTime& step : LoopTimes())
        if (step.milliseconds > longest.milliseconds && step.name != std::string_view("fixed steps"))      // these are listed one by one
            longest = step;
    const double milliseconds = double(now.tv_sec - before.tv_sec) * 1e3 + double(now.tv_nsec - before.tv_nsec) / 1e6;
    m_frames.push_back({float(milliseconds), longest.name, longest.milliseconds});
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
    for (size_t i = firstSecond; i < frames.size(); ++i)
        if (const Frame& frame = frames[i]; frame.milliseconds > 3 * median)
        {
            ++count;
            jerks += fmt::format("\n    after {:6.2f} s {:4.0f} ms, most of it {} ({:.0f})", float(i) * Time::FixedStep, frame.milliseconds,
                                 frame.longestStep, frame.ofStep);
        }
    fmt::print("{}: {} frames, median {:.1f} ms, longest {:.1f}, {} above three times the median{}\n", name, frames.size(), median,
               sorted.back(), count, jerks);
    std::fflush(stdout);
    return count;
}
