#include "app/Program.h"
#include "app/Loop.h"
#include "app/ProgramOptions.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"
#include "engine/stores/Preferences.h"

namespace
{
double playStart = 0;
FrameTimes measured;

double Clock()                                 // seconds, whatever the game's clocks say
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void RunMeasuredFrame()
{
    const double before = Clock();
    RunFrame();
    measured.frameMs.push_back(float((Clock() - before) * 1000));
    for (const LoopTime& entry : LoopTimes())
        if (entry.name == std::string_view("fixed steps") && entry.milliseconds > 0)
            measured.stepMs.push_back(entry.milliseconds);
}

void SavePictures(std::vector<PictureRequest>& pictures)
{
    std::erase_if(pictures, [](const PictureRequest& picture)
    {
        if (PlayTime() + 0.001f < picture.time)            // half a step of rounding
            return false;
        if (!WriteFileWhole(picture.file, EncodePng(ReadScreen())))
            LogError(fmt::format("Cannot write the picture {}: is its folder there and writable?", picture.file));
        return true;
    });
}

bool Start(void (*start)(const ProgramOptions& options), const ProgramOptions& options)
{
    try
    {
        start(options);
        return true;
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("The game cannot start: {}", error.what()));
        return false;
    }
}

void RunFrames(const ProgramOptions& options)
{
    FakeClocks stepClocks;
    if (options.HasStepClock())
        Time::UseClocks(&stepClocks);
    std::vector<PictureRequest> pictures = options.pictures;
    while (!QuitRequested())
    {
        if (options.HasStepClock())
            stepClocks.Advance(Time::FixedStep);
        if (options.report.empty())
            RunFrame();
        else
            RunMeasuredFrame();
        SavePictures(pictures);
        const bool sawAll = !options.pictures.empty() && pictures.empty();
        if (options.seconds ? PlayTime() >= *options.seconds : sawAll)
            RequestQuit();
    }
    Time::UseClocks(nullptr);
}
}

const FrameTimes& MeasuredFrames()
{
    return measured;
}

float PlayTime()
{
    return float(Time::Now() - playStart);
}

void RestartPlayTime()
{
    playStart = Time::Now();
}

int RunProgram(const ProgramOptions& options, void (*start)(const ProgramOptions& options), int (*end)(const ProgramOptions& options))
{
    if (options.IsForPlayer())
    {
        OpenStores(GetFolders().data);
        LogToFile((GetFolders().data / "racing.log").string());
    }
    if (!OpenWindow(options.window))
        return 1;
    StartGraphics(options.window.headless ? GraphicsBackend::None : GraphicsBackend::OpenGL);
    StartSound(options.IsForPlayer() ? SoundBackend::Speakers : SoundBackend::None);
    SetGameLoop();
    SetCollisionLayers();
    PlayerCar::isDrivenByAI = options.autopilot;
    const double begin = Clock();
    const bool started = Start(start, options);
    if (started)
        RunFrames(options);
    measured.wallSeconds = Clock() - begin;
    const int exitCode = started ? end(options) : 1;

    UnloadAllScenes();
    StopSound();
    StopGraphics();
    CloseWindow();
    CloseStores();
    return exitCode;
}
