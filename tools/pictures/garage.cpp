// The workshop from every side, each car in it, the cars' pictures, and how long its frames take:
//     pictures_garage <folder>
#include "Staging.h"
#include "app/Loop.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Layers.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "engine/sound/Sound.h"
#include "foundation/ResourcesUtils.h"
#include "garage/Garage.h"
#include "garage/workshop/CameraRotation.h"
#include <chrono>

namespace
{
// Enters the garage of the running game, turns the camera round it, shows each visible car, and
// saves pictures along the way. Measure both runs the game and times it, so its calls are also the
// waits that let a change take effect before the next Save. Visit must run between StartGame and
// EndGame.
std::string folder = ".";

// The default is evaluated at each call, so leaving the picture out reads the screen as it is at
// that moment.
void Save(const std::string& name, const Picture& picture = ReadScreen())
{
    if (!WriteFileWhole(fmt::format("{}/{}.png", folder, name), EncodePng(picture)))
        LogError(fmt::format("Cannot write to {}", folder));
}

void Measure(const char* what, int frames)
{
    std::vector<double> times;
    // On Linux this clock adds up the processor time of all threads, while the one in the loop
    // measures the time that passes. With a million ticks a second, 600000 ticks over 30 frames
    // print as 20 ms a frame.
    const std::clock_t start = std::clock();
    for (int i = 0; i < frames; ++i)
    {
        const auto begin = std::chrono::steady_clock::now();
        Run(Time::FixedStep);
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count());
    }
    // Sorting puts the median in the middle and the longest at the end; for 30 frames the median
    // is entry 15. At least one frame is needed, or there is no entry to read.
    std::ranges::sort(times);
    fmt::print("{:10} median {:5.1f} ms, longest {:5.1f} ms, all threads {:5.1f} ms a frame, {} triangles\n", what, times[times.size() / 2],
               times.back(), double(std::clock() - start) * 1000 / CLOCKS_PER_SEC / frames, LastFrame().triangles);
}

void Visit()
{
    Run(0.5f);
    Measure("before", 30);
    WorldMapRootState::OpenGarage();
    Measure("entering", 30);
    Measure("circling", 100);
    CameraRotation& camera = *FindComponent<CameraRotation>();
    // Eight stops, from 45 to 360, each turned 4 degrees less than its name: side_045 is seen at
    // 41. At 315 the second angle is 38 instead of 9.
    for (int direction = 45; direction <= 360; direction += 45)
    {
        camera.RotateToPosition({float(direction - 4), direction == 315 ? 38.0f : 9.0f}, Time::FixedStep);
        Run(0.1f);
        Save(fmt::format("side_{:03}", direction));
    }
    for (const int carId : CarServiceManager::allVisibleCarsIds())
    {
        CarSelection::Get().SetCurrentCar(carId);
        Measure("next car", 30);
        Save(fmt::format("car_{}", carId));
        const SpriteRef picture = ResourcesUtils::GetCarIcon(CarIconType::Preview, carId);
        Measure("picture", 5);
        // The cast is unchecked, so it holds only while the preview's texture is a RenderTexture.
        const auto& film = static_cast<const RenderTexture&>(*picture->texture);
        Save(fmt::format("preview_{}", carId), {film.width(), film.height(), film.Read()});
    }
    CarSelection::Get().ChangeToPrevCar();
    Measure("seen car", 30);
    GlobalEventSystem<ShowingCarUpgradesEvent>::Raise({});
    camera.RotateToPosition({38, 9}, Time::FixedStep);
    Run(1);
    Save("between_panels");
    WorldMapRootState::OpenWorldMap();
    Run(0.5f);
    Save("after");
}
}

int main(int argc, char** argv)
{
    if (argc > 1)
        folder = argv[1];
    if (!OpenWindow({.width = 1280, .height = 720, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    StartSound(SoundBackend::None);
    Time::UseClocks(&clocks);
    SetGameLoop();
    SetCollisionLayers();
    StartGame({.offline = true});
    Visit();
    EndGame({});
    UnloadAllScenes();
    StopSound();
    StopGraphics();
    CloseWindow();
}
