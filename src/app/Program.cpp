/*
 * Runs the game from opening the window to the exit code. RunProgram opens everything, lets
 * `start` make the first scene, repeats frames until someone asks to quit, calls `end` and closes.
 * RunFrames also drives the step clock and gathers the pictures and sound that were asked for. A
 * failed start or an output that could not be saved makes the exit code 1, whatever `end` says.
 */
#include "app/Program.h"
#include "app/DataFolder.h"
#include "app/Loop.h"
#include "app/ProgramNotice.h"
#include "app/ProgramOptions.h"
#include "audio/CarSounds.h"
#include "carmodel/effects/CarEffects.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"
#include "engine/stores/Preferences.h"
#include <fstream>
#include <malloc.h>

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
    // A frame in which the steps took no time adds nothing to stepMs, so the two lists can differ
    // in length and do not match index by index.
    for (const LoopTime& entry : LoopTimes())
        if (entry.name == std::string_view("fixed steps") && entry.milliseconds > 0)
            measured.stepMs.push_back(entry.milliseconds);
}

// A due picture leaves the list even if writing fails, so it is tried once and what remains was
// never due. Call it after the frame, as it reads the screen.
bool SaveDuePictures(std::vector<PictureRequest>& pictures)
{
    bool saved = true;
    std::erase_if(pictures, [&saved](const PictureRequest& picture)
    {
        // The margin makes up for rounding in the clock: a picture for 12.5 is taken at 12.4995,
        // since 12.5005 is not below it, but not at 12.48.
        if (PlayTime() + 0.001f < picture.time)            // half a step of rounding
            return false;
        if (!WriteOutput(picture.file, EncodePng(ReadScreen())))
        {
            LogError(fmt::format("Cannot write the picture {}: is its folder there and writable?", picture.file));
            saved = false;
        }
        return true;
    });
    return saved;
}

// A sound file comes first: such a run has a step clock too, and would otherwise get no sound at
// all.
SoundBackend SoundBackendFor(const ProgramOptions& options)
{
    if (!options.sound.empty())
        return SoundBackend::Recording;
    return options.HasStepClock() || options.window.offscreen ? SoundBackend::None : SoundBackend::Speakers;
}

bool SaveSound(const std::string& file, const std::vector<float>& samples)
{
    if (file.empty() || (HasSoundDevice() && WriteOutput(file, EncodeWav(samples, 2, recordingRate))))
        return true;
    LogError(fmt::format("Cannot write the sound {}: is its folder there and writable, and is OpenAL Soft installed?", file));
    return false;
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

bool RunFrames(const ProgramOptions& options)  // whether all pictures and the sound that were asked for are saved
{
    bool saved = true;
    FakeClocks stepClocks;
    // From here Time holds a pointer to a local object, so it has to be taken back before this
    // function returns.
    if (options.HasStepClock())
        Time::UseClocks(&stepClocks);
    // Under the step clock each frame is drawn in full, even if nothing moves.
    LetScreenRest(!options.HasStepClock());
    std::vector<PictureRequest> pictures = options.pictures;
    std::vector<float> sound;
    while (!QuitRequested())
    {
        // Before the frame, so that the frame already sees the new time. One step of sound is
        // recorded for each, so 50 frames give 1 s.
        if (options.HasStepClock())
            stepClocks.Advance(Time::FixedStep);
        if (options.report.empty())
            RunFrame();
        else
            RunMeasuredFrame();
        if (!options.sound.empty())
            std::ranges::copy(RecordSound(Time::FixedStep), std::back_inserter(sound));
        saved &= SaveDuePictures(pictures);
        // A run without pictures must not count as having seen them all, hence the look at the
        // original list. If --seconds is given, it alone decides: with 10 s and a picture at 12.5,
        // the run ends at 10 and the picture is reported as missing.
        const bool sawAll = !options.pictures.empty() && pictures.empty();
        if (options.seconds ? PlayTime() >= *options.seconds : sawAll)
            RequestQuit();
    }
    if (options.HasStepClock())
        Time::UseClocks(nullptr);
    LetScreenRest(false);
    for (const PictureRequest& picture : pictures)
        LogError(fmt::format("There is no picture {}: the game has ended before {} s", picture.file, picture.time));
    // SaveSound stands first, so the sound is written even when a picture has failed.
    return SaveSound(options.sound, sound) && saved && pictures.empty();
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

bool WriteOutput(const std::filesystem::path& path, std::string_view bytes)
{
    std::error_code error;
    // symlink_status does not follow a link, so a link is not taken for a regular file and is
    // written through below instead of being replaced.
    const std::filesystem::file_status there = std::filesystem::symlink_status(path, error);
    if (!exists(there) || is_regular_file(there))
        return WriteFileWhole(path, bytes);
    std::ofstream stream(path, std::ios::binary);
    // Without the flush, an error on the last buffered bytes would come after the result is known.
    return bool(stream << bytes << std::flush);
}

// Fresh memory pages are slow. The first two lines or none: with the first alone, each 1 MB vector costs 2 ms.
void KeepFreedMemory()
{
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    // Setting any threshold by hand stops glibc from adapting this one, which would then stay low
    // enough for a 1 MB block to get a fresh mapping each time. Up to 32 MB now comes from the
    // heap.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_ARENA_MAX, 1);                           // or each thread keeps 10 MB of its own for later
}

bool OpenProgram(const ProgramOptions& options)
{
    Random::StartRun(options.SeedOfRun());
    if (!OpenWindow(options.window))
        return false;
    StartGraphics(options.window.headless ? GraphicsBackend::None : GraphicsBackend::OpenGL);
    StartSound(SoundBackendFor(options));
    SetGameLoop();
    SetCollisionLayers();
    PlayerCar::isDrivenByAI = options.autopilot;
    return true;
}

// Scenes go first, while sound and graphics still exist, and the window outlives the graphics
// drawn in it.
void CloseProgram()
{
    UnloadAllScenes();
    SetCarsMute(false);
    SetCarsUnseen(false);
    StopSound();
    StopGraphics();
    CloseWindow();
    CloseStores();
}

int RunProgram(const ProgramOptions& options, void (*start)(const ProgramOptions& options), int (*end)(const ProgramOptions& options))
{
    // Only a player's own run claims the data folder. If another game holds it, the notice goes
    // through the same steps as a game would, and the run ends with 1.
    if (options.IsForPlayer() && !OpenDataFolder())
    {
        start = TellGameIsRunning;
        end = [](const ProgramOptions&) { return 1; };
    }
    if (!OpenProgram(options))
        return 1;
    SetCarsMute(SoundBackendFor(options) == SoundBackend::None);
    SetCarsUnseen(GetGraphicsBackend() == GraphicsBackend::None);
    const double begin = Clock();
    const bool started = Start(start, options);
    const bool savedAll = started && RunFrames(options);
    measured.wallSeconds = Clock() - begin;
    // Before CloseProgram, which unloads the scene that `end` looks at.
    const int exitCode = started ? end(options) : 1;
    CloseProgram();
    return savedAll ? exitCode : 1;
}
