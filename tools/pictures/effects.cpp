// Smoke, flames, lamps, police lights and a ghost, in a real race: build/release/pictures_effects [STAGE] [SEED]
// Each moment is saved as the player sees it and from close by: build/release/pictures/effects_STAGE_SEED_<moment>[_close].png.
#include "carmodel/CarFactory.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CurrentVisualSetup.h"
#include "driving/Driving.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/render/Effects.h"
#include "engine/render/Graphics.h"
#include "playtester/Driver.h"
#include "race/CarsManager.h"
#include "race/Race.h"

namespace
{
// Plays a race on autopilot and saves pictures of its visual effects. Once the race is running,
// main hands one reporter and the player's car to the Show functions in turn. They stage a ghost,
// a police car, and the player's own flames, lamps and skids, let the game run briefly, then call
// Save. For each moment Save writes the game's own picture and a close one from a temporary
// camera. ShowDriving comes last because it takes over the car's controls and hides the traffic,
// and puts neither back.
struct EffectsReporter
{
    Driver& game;
    std::string prefix;

    // yaw: degrees to the right of where the car looks
    void Save(const char* moment, const Component& car, float yaw, float distance = 7) const
    {
        const auto fileOf = [&](const char* ending) { return GetFolders().made / fmt::format("../pictures/{}_{}{}.png", prefix, moment, ending); };
        game.SavePicture(fileOf(""));
        Camera& camera = NewObject("reporter").Add<Camera>();
        camera.fieldOfView = 35;
        camera.target = std::make_shared<RenderTexture>(960, 540, TextureOptions(), 24, 4);
        // Takes only the heading from the car, so slopes and body roll do not tilt the picture.
        // With a heading of 90 and a yaw of -40 the camera looks along 50, always 11 degrees
        // downwards.
        const Quaternion look = Euler(11, EulerAngles(car.transform().rotation()).y + yaw, 0);
        camera.transform().SetPose(car.transform().position() + Up * 0.6f - look * Forward * distance, look);
        camera.Render();
        Picture close{camera.target->width(), camera.target->height(), camera.target->Read()};
        // The alpha left by rendering would make parts of the PNG see-through.
        for (Color32& pixel : close.pixels)
            pixel.a = 255;
        WriteFileWhole(fileOf("_close"), EncodePng(close));
        // Removed at once, so that this camera takes no part in the game's next frame.
        DestroyNow(camera.object());
    }
};

void ShowPolice(const EffectsReporter& reporter, const BaseCar& player)
{
    CarsManager& cars = *RaceGameCtx::instance->carsManager;
    BaseCar& cop = *CarFactory::CreateTrafficCarFromPrefab("Prefabs/Cars/Police");
    cars.trafficCars.push_back(cop);
    cop.object().Send(&ISpawned::OnSpawn);
    // Starts 12 ahead in the player's own axes and at the player's velocity, so the two keep
    // roughly together while the game runs on.
    cop.SetSpawnPosition(player.transform().PointToWorld({0, 0.1f, 12}), player.transform().rotation(), player.state.velocity);
    reporter.game.Run(0.5f);
    reporter.Save("police-1", cop, -40);
    reporter.game.Run(0.33f);
    reporter.Save("police-2", cop, -150);
    std::erase_if(cars.trafficCars, [&cop](const Ref<BaseCar>& car) { return car == &cop; });      // the race recycles only its own
    Destroy(cop.object());
}

void ShowGhost(const EffectsReporter& reporter, const BaseCar& player, const char* moment, float ahead)
{
    CurrentVisualSetup look = CarFactory::GetSavedLook(RaceGameCtx::playerCarId());
    look.vinylLayers = {{.rawId = 3, .isSymmetry = true, .position = {0.85f, 0.58f, 0}, .rotation = LookRotation(-Right), .scale = {1.7f, 0.5f}}};
    BaseCar& ghost = *CarFactory::CreateGhostCar(RaceGameCtx::playerCarId(), &look);
    ghost.SetGhostMode(true);
    ghost.object().Send(&ISpawned::OnSpawn);
    ghost.Get<CustomizeCar>()->SetCarColor(Color{0.1f, 0.35f, 0.9f, 1});
    ghost.SetSpawnPosition(player.transform().PointToWorld({2.6f, 0, ahead}), player.transform().rotation(), player.state.velocity);
    reporter.game.Run(0.2f);
    reporter.Save(moment, ghost, 50);
    Destroy(ghost.object());
}

// Shows the car's effects one after another. Controls stay as set until changed, so each block
// starts from what the one before it left.
void ShowDriving(const EffectsReporter& reporter, PlayerCar& player)
{
    Driver& game = reporter.game;
    Car& car = *player.baseCar->car;
    const auto pops = [&] { return !car.object().FindInChildren("exhaust flame")->Get<ParticleSystem>()->particles().empty(); };
    // Each try gives the AI half a second to gain speed, then lifts off and waits up to 0.2 s for
    // a flame. After 30 tries, about 21 s of game time, the picture is taken even without one.
    for (int lift = 0; lift < 30 && !pops(); ++lift)
    {
        player.baseCar->aiAgent->SetEnabled(true);
        game.Run(0.5f);
        // The AI and the player's component are both switched off, so that the accelerator stays
        // where the next lines put it.
        player.baseCar->aiAgent->SetEnabled(false);
        player.SetEnabled(false);
        car.SetAccelerate(0);
        game.RunUntil(pops, 0.2f);
    }
    game.Step();
    reporter.Save("backfire", car, 35, 6);

    // Goes over a copy of the list, so the loop stays valid if hiding a car changes the original.
    for (const Ref<BaseCar>& traffic : std::vector(RaceGameCtx::instance->carsManager->trafficCars))
        if (traffic)
            traffic->object().SetActive(false);        // nobody looks ahead from here on
    // Sets the car down where it is with a speed of 26 straight ahead, so braking starts alike
    // whatever the backfire tries did.
    player.baseCar->SetSpawnPosition(car.transform().position(), car.transform().rotation(), car.transform().forward() * 26.0f);
    car.SetSteer(0, false, 1);
    car.SetBrake(0.3f);
    game.Run(0.3f);
    reporter.Save("brake", car, -25);

    car.SetBrake(0);
    car.SetAccelerate(1);
    car.SetHandbrake(1);
    car.SetSteer(-0.3f, false, 1);
    game.Run(0.8f);
    reporter.Save("drift", car, -60, 11);

    car.SetAccelerate(0);
    // An empty velocity stops the car, which was still sliding from the drift, before it goes into
    // reverse.
    player.baseCar->SetSpawnPosition(car.transform().position(), car.transform().rotation(), {});
    car.SetGearShifting(GearShiftType::Manual);
    car.SetGear(-1);
    game.Run(0.5f);
    reporter.Save("reverse", car, 20);
    reporter.Save("front", car, 155, 9);
}
}

int main(int argc, char** argv)
{
    const int stage = argc > 1 ? std::atoi(argv[1]) : 500011, seed = argc > 2 ? std::atoi(argv[2]) : 7;
    Driver game({.display = Display::Pictures, .autopilot = true, .stage = stage, .seed = seed});
    // The instance is null until a race exists, so it is tested first. Without a race within 30 s
    // there is nothing to picture.
    if (!game.RunUntil([] { return RaceGameCtx::instance && RaceGameCtx::instance->isPlaying; }, 30))
        return 1;
    fmt::print("{}\n", ActiveScene().name);
    const EffectsReporter reporter{game, fmt::format("effects_{}_{}", stage, seed)};
    PlayerCar& player = *RaceGameCtx::SafeGetPlayerCar();
    game.Run(2);
    game.Look();
    reporter.Save("speed", player, -80);
    if (const std::vector<RivalCar*> rivals = FindComponents<RivalCar>(); !rivals.empty())
        reporter.Save("rival", *rivals.front(), 75);
    ShowGhost(reporter, *player.baseCar, "ghost-near", 6);
    ShowGhost(reporter, *player.baseCar, "ghost-far", 15);
    ShowPolice(reporter, *player.baseCar);
    ShowDriving(reporter, player);
    // Errors counted during the run make the exit code 1, although the pictures have been saved.
    return game.errors > 0;
}
