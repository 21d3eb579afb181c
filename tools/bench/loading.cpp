// How long the window stands still while something loads, in the real game: bench_loading [draw]
// Entering a race may take 300 ms in one go. With `draw` the graphics card's share is in the figures too.
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/records/StageRecords.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "flow/LoadSceneState.h"
#include "race/Race.h"
#include "raceui/RaceFlow.h"
#include <fmt/format.h>

// The milliseconds of each frame until the loading picture has gone; for a long one also what took most of them.
static void PrintLoad(FakeClocks& clocks, const std::string& name)
{
    std::string line;
    for (int frame = 0; frame < 500 && LoadingScreen::isShown(); ++frame)
    {
        clocks.Advance(Time::FixedStep);
        RunFrame();
        const std::vector<LoopTime> times = LoopTimes();
        float sum = 0;
        for (const LoopTime& time : times)
            sum += time.milliseconds;
        const LoopTime longest = std::ranges::max(times, {}, &LoopTime::milliseconds);
        line += fmt::format(" {:.0f}{}", sum, sum > 50 ? fmt::format(" ({} {:.0f})", longest.name, longest.milliseconds) : "");
    }
    fmt::print("{:12}{}\n", name, line);
}

int main(int argc, char** argv)
{
    KeepFreedMemory();
    const ProgramOptions options{.window = {.width = 320, .height = 180, .offscreen = true, .headless = argc < 2}};
    if (!OpenProgram(options))
        return 1;
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    StartGame(options);
    PrintLoad(clocks, "start");
    for (const int id : {500001, 500002, 500005, 500007, 500011})
    {
        const StageMetaVask& stage = *BaseModel::GetById<StageMetaVask>(id);
        RaceContextData::RememberRace(std::make_shared<StageMetaWrapper>(stage),
                                      CampaignsIds::ChapterIdToCampaignIdFast(stage.raceChainId));
        LoadRace();
        PrintLoad(clocks, fmt::format("stage {}", id));
        States::Change<WorldMapRootState>();
        PrintLoad(clocks, "and back");
    }
    EndGame(options);
    CloseProgram();
    Time::UseClocks(nullptr);
}
