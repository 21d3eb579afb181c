// How long the window stands still while something loads, in the real game: bench_loading [draw | press | press window | cars]
// Entering a race may take 300 ms in one go. With `draw` the graphics card's share is in the figures too. With `press` a player
// presses Start, and the time until he sees his race is taken by the real clock; `window` opens one on the desktop. With `cars` he
// looks at the list of cars for the first time and in the next run, and at the next car in the garage with and without its skin.
#include "../../tests/support/Folder.h"
#include "app/Loop.h"
#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "carmodel/CarModel.h"
#include "carmodel/CarResourceProvider.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "economy/fuel/FuelService.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "flow/LoadSceneState.h"
#include "garage/Garage.h"
#include "playtester/Driver.h"
#include "race/Race.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"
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

// The game's own time goes on as if nothing had happened.
static void GoBy(Clocks* clocks)
{
    const int64_t uptime = Time::UptimeMs(), date = Time::UtcTicks();
    Time::UseClocks(clocks);
    Time::GoOnFrom(uptime, date);
}

// Of this thread: others who use the machine meanwhile hardly change it.
static double ProcessorTime()
{
    std::timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

static void PrintPress(Driver& game, const std::string& name)
{
    Service<FuelService>().SetFuelFull();
    game.Run(1);
    if (Driver::IsOpen("UIModalWindowContext"))        // his car is too slow for that stage
        game.Press("ok");
    game.Press("start");
    GoBy(nullptr);
    LetScreenRest(true);
    const double begun = Time::RealTime();
    double loading = 0, seen = 0, work = 0, longestWait = 0, longestLoad = 0;      // seconds
    for (double before = begun; seen == 0 && before < begun + 60; before = Time::RealTime())
    {
        const double workBefore = ProcessorTime();
        RunFrame();
        const double now = Time::RealTime();
        if (loading == 0 && LoadingScreen::isShown())
            loading = now;
        if (loading != 0)
            work += ProcessorTime() - workBefore;
        double& longest = loading == 0 ? longestWait : longestLoad;
        longest = std::max(longest, now - before);
        if (States::IsCurrent<RaceStartState>() && !LoadingScreen::isShown())
            seen = now;
    }
    LetScreenRest(false);
    GoBy(&game.clocks);
    fmt::print("{:12} {:.2f} s, {:.2f} of them behind the loading picture ({:3.0f} ms of work); longest frame {:3.0f} ms before it, "
               "{:3.0f} behind it\n", name, seen - begun, seen - loading, work * 1000, longestWait * 1000, longestLoad * 1000);
    std::fflush(stdout);
}

static void PrintPresses(bool inWindow)
{
    Driver game({.display = inWindow ? Display::Window : Display::EveryFrame, .autopilot = true});
    for (const int id : {500001, 500002, 500005, 500007, 500011})
    {
        const StageMetaVask& stage = *BaseModel::GetById<StageMetaVask>(id);
        const auto race = std::make_shared<StageMetaWrapper>(stage);
        RacePreview::Show(*ContextOwner::current(), race, race->campaignId());
        PrintPress(game, fmt::format("stage {}", id));
        if (!game.RunUntil<RacePlayState>(60))
            throw std::runtime_error("The race does not start");
        game.Run(1);
        game.Type("escape");
        game.Press("restart");
        PrintPress(game, "  restart");
        States::Change<WorldMapRootState>();
        game.RunUntil([] { return ContextOwner::current() && !LoadingScreen::isShown(); }, 20);
        game.Run(1);
    }
}

// The real frames of so many seconds: how long the screen stood still beyond their median, and when the wanted thing was there.
static void PrintFrames(Driver& game, const std::string& name, double seconds, const std::function<bool()>& isThere = {})
{
    GoBy(nullptr);
    std::vector<double> frames;                        // seconds
    const double begun = Time::RealTime();
    double there = 0, longest = 0;
    std::string cause;
    for (double before = begun; before < begun + seconds;)
    {
        RunFrame();
        const double now = Time::RealTime();
        frames.push_back(now - before);
        if (now - before > longest)
        {
            longest = now - before;
            cause = std::ranges::max(LoopTimes(), {}, &LoopTime::milliseconds).name;
        }
        before = now;
        if (there == 0 && isThere && isThere())
            there = now - begun;
    }
    GoBy(&game.clocks);
    std::vector<double> sorted = frames;
    std::ranges::sort(sorted);
    const double usual = sorted[sorted.size() / 2];
    double slow = 0;
    for (const double frame : frames)
        slow += frame > 2 * usual ? frame - usual : 0;
    fmt::print("{:36} a frame {:3.0f} ms, the longest {:4.1f} of them ({}); slow for {:3.0f} ms{}\n", name, usual * 1000, longest / usual, cause,
               slow * 1000, there > 0 ? fmt::format("; there after {:.0f} ms", there * 1000) : "");
    std::fflush(stdout);
}

static void PrintCars()
{
    const TemporaryFolder shaders;                     // none yet, as after a fresh installation
    setenv("MESA_SHADER_CACHE_DIR", shaders.path.c_str(), 1);
    Driver game({.display = Display::EveryFrame});
    const struct { const char* name; bool hasChangedAll = false; } visits[] = {
        {"the list of cars"}, {"  in the next run"}, {"  of a player who has changed each", true}};
    for (const auto& [name, hasChangedAll] : visits)
    {
        if (hasChangedAll)
            for (const int car : CarServiceManager::currentVisibleCarsIds())           // as CarPreviews does after a change
            {
                constexpr size_t head = 16;            // of the album's files
                const std::filesystem::path photographs = GetFolders().data / CarPreviews::PREVIEWS_PATH;
                std::filesystem::create_directories(photographs);
                if (const auto file = ReadFile(GetFolders().data / fmt::format("cache/cars/Preview{}.car", car)))
                    WriteFileWhole(photographs / fmt::format("{}.png", car), file->substr(head));
            }
        game.Press("garage");
        game.RunUntil([] { return bool(CarSelection::Get().visibleCar); }, 20);
        game.Run(1);
        game.Press("carList");
        PrintFrames(game, name, 4);
        game.Restart();
        CarResourceProvider::MakeRoom({});             // another process would know no skins
    }
    game.Press("garage");
    game.RunUntil([] { return bool(CarSelection::Get().visibleCar); }, 20);
    game.Run(1);
    CarSelection& garage = CarSelection::Get();
    const std::vector<int> cars = CarServiceManager::currentVisibleCarsIds();
    for (const size_t car : {4, 5, 6, 9, 10, 11})
    {
        garage.SetCurrentCar(cars.at(car));
        PrintFrames(game, car % 5 == 4 ? "a car from the list" : "the next car", 2, [&] { return bool(garage.visibleCar); });
    }
}

int main(int argc, char** argv)
{
    KeepFreedMemory();
    if (argc > 1 && argv[1] == std::string_view("cars"))
    {
        PrintCars();
        return 0;
    }
    if (argc > 1 && argv[1] == std::string_view("press"))
    {
        PrintPresses(argc > 2);
        return 0;
    }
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
