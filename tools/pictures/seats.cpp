// What the player sees from the driver's seat: a row for each car, stock, in both kits, and in the last one as the police.
//     build/release/pictures_seats [CAR...]
// Saves build/release/pictures/seats.png.
#include "Arguments.h"
#include "carmodel/CarFactory.h"
#include "carmodel/looks/CarCustomization.h"
#include "driving/Driving.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "playtester/Driver.h"
#include "race/Race.h"
#include "render/CameraSwitch.h"
#include "render/CockpitCamera.h"
#include "render/RaceCamera.h"

namespace
{
constexpr int width = 480, height = 270, looks = 4;

// Builds the car where `standsFor` is, takes one picture from its driver's seat and destroys it
// again. A null kit means the police car.
std::vector<Color32> LookOut(Driver& game, int carId, const CarBodyKitItem* kit, BaseCar& standsFor)
{
    // Before the car is made, since it is built with the kit installed for its id.
    if (kit)
        CarCustomization::TryInstall(carId, *kit);
    PlayerCar& car = *CarFactory::CreatePlayerCar(carId, nullptr, !kit);
    car.object().Send(&ISpawned::OnSpawn);
    car.baseCar->SetSpawnPosition(standsFor.transform().position(), standsFor.transform().rotation(), {});
    car.Get<CarCameraSwitchHandler>()->OnChangeCameraView(false);
    game.Run(0.1f);

    // A child of the car, so it moves with it and goes when the car is destroyed.
    Camera& camera = NewObject("eye", &car.object()).Add<Camera>();
    EquipRaceCamera(camera);
    // Without a tag no search by tag can take this camera for the one of the race.
    camera.object().tag.clear();
    camera.nearPlane = 0.1f;
    camera.fieldOfView = 54;
    const Transform& seat = car.object().FindInChildrenByTag("driver")->transform();
    // The height comes from a CockpitCamera made just for this, so the picture follows when its
    // default changes.
    camera.transform().SetLocalPosition(seat.localPosition() + Up * CockpitCamera().height);
    camera.target = std::make_shared<RenderTexture>(width, height, TextureOptions(), 24, 4);
    camera.Render();
    // The pixels are copied out while the camera and its target still exist.
    const std::vector<Color32> seen = camera.target->Read();
    DestroyNow(car.object());
    return seen;
}
}

int main(int argc, char** argv)
{
    LoadTables();
    // Sorted by name, which gives the order of the rows. With std::less<> a string_view can be
    // looked up without making a string.
    std::map<std::string, int, std::less<>> cars;                  // their ids, since the game reads its tables anew
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (CarCustomization::GetConfig(car.id()))
            cars[car.prefabName] = car.id();
    const std::vector<std::string_view> wanted(argv + 1, argv + argc);
    for (const std::string_view name : wanted)
        Require(cars.contains(name), "car of parts", name);
    // With no names given, all cars stay.
    std::erase_if(cars, [&](const auto& car) { return !wanted.empty() && !std::ranges::count(wanted, car.first); });

    Driver game({.display = Display::Pictures, .autopilot = true, .stage = 500011, .seed = 7});
    if (!game.RunUntil([] { return RaceGameCtx::instance && RaceGameCtx::instance->isPlaying; }, 30))
        return 1;
    game.Look();
    BaseCar& own = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    // Hidden so that it does not fill the place where the others are put; its transform still
    // tells them where that is.
    own.object().SetActive(false);
    Picture sheet{width * looks, height * int(cars.size())};
    sheet.pixels.resize(size_t(sheet.width * sheet.height));
    // Row 0 of the pixels is the lowest, so filling goes downwards: with three cars the rows start
    // at 540, 270 and 0, and the first name is on top.
    int bottom = sheet.height;
    for (const auto& [name, id] : cars)
    {
        bottom -= height;
        std::vector<const CarBodyKitItem*> kits = CarCustomization::GetConfig(id)->GetSortedBodyKits();
        // Always four entries: with three kits, resize adds one null.
        kits.resize(looks);                    // the last one is null: the police
        for (int column = 0; column < looks; ++column)
        {
            const std::vector<Color32> seen = LookOut(game, id, kits[size_t(column)], own);
            // Line y of column 1 goes to (bottom + y) * 1920 + 480.
            for (int y = 0; y < height; ++y)
                std::copy_n(seen.begin() + y * width, width, sheet.pixels.begin() + (bottom + y) * sheet.width + column * width);
        }
    }
    // Opaque throughout, whatever alpha the drawing left, or the PNG could be see-through.
    for (Color32& pixel : sheet.pixels)
        pixel.a = 255;
    WriteFileWhole(GetFolders().made / "../pictures/seats.png", EncodePng(sheet));
    // The sheet is written even when the game had errors; only the exit code tells of them.
    return game.errors > 0;
}
