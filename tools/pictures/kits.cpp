// Saves sheets of the player's cars. For each car: a row for each kit and for the police, from five sides and with its wheels at
// full bump. Then all rims, the kinds of paint, and the lamps one by one. With names it shows only those cars:
//     pictures_kits Pico
#include "Arguments.h"
#include "carmodel/CarFactory.h"
#include "carmodel/CarShape.h"
#include "carmodel/CustomizableCar.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "track/scenery/Environment.h"
#include <chrono>

namespace
{
// Renders show cars into an offscreen target and pastes the results into contact sheets. main
// picks the cars, sets up light, ground and camera, calls SaveKits for each car and SaveDetails
// once for the last one shown. Both functions pose a car, add shots to a ContactSheet and save it
// at the end. The camera's target must be exactly one cell in size, because the sheet copies that
// many pixels from each shot.
constexpr int cellWidth = 640, cellHeight = 360;

struct Shot
{
    float yaw, pitch, distance = 6;            // degrees, metres
    Vector3 at{0, 0.6f, 0};
};

class ContactSheet
{
public:
    ContactSheet(Camera& camera, int columns) : m_camera(camera), m_columns(columns) {}

    // Yaw and pitch say where the camera looks, not where it stands: it steps back from the aimed
    // point against that direction, so the point stays in the centre. The pixels are read back at
    // once, since the next shot draws over the same target.
    void Add(const Shot& shot)
    {
        const Quaternion look = Euler(shot.pitch, shot.yaw, 0);
        m_camera.transform().SetPose(shot.at - look * Forward * shot.distance, look);
        m_camera.Render();
        m_cells.push_back(m_camera.target->Read());
    }

    void Save(const std::string& name) const
    {
        // Rounds up, so a last row that is not full still gets its place: 7 cells in 3 columns
        // make (7 + 2) / 3 = 3 rows.
        const int rows = (int(m_cells.size()) + m_columns - 1) / m_columns;
        Picture sheet{m_columns * cellWidth, rows * cellHeight};
        sheet.pixels.resize(size_t(sheet.width * sheet.height));
        // Pixel rows run from the bottom up, so the first cells must go to the highest rows. With
        // 3 columns and 3 rows, cell 4 is in row 1 and column 1, and starts at x = 640 and y =
        // 360.
        for (int i = 0; i < int(m_cells.size()); ++i)
            for (int y = 0; y < cellHeight; ++y)
                std::copy_n(m_cells[size_t(i)].begin() + y * cellWidth, cellWidth,
                            sheet.pixels.begin() + ((rows - 1 - i / m_columns) * cellHeight + y) * sheet.width + i % m_columns * cellWidth);
        for (Color32& pixel : sheet.pixels)
            pixel.a = 255;
        WriteFileWhole(GetFolders().made.parent_path() / "pictures" / (name + ".png"), EncodePng(sheet));
    }

private:
    Camera& m_camera;
    int m_columns;
    std::vector<std::vector<Color32>> m_cells;
};

void SaveKits(const PlayerCarMetaVask& record, Camera& camera)
{
    const std::shared_ptr<const CarSharedConfig> config = CarCustomization::GetConfig(record.id());
    std::vector<const CarBodyKitItem*> kits = config->GetSortedBodyKits();
    kits.push_back(nullptr);                   // the police
    // Each kit adds six shots, five views and one with raised wheels, so it fills two full rows of
    // three.
    ContactSheet sheet(camera, 3);
    for (const CarBodyKitItem* kit : kits)
    {
        SceneObject& car = *CarFactory::CreateShowCar(record.id(), nullptr, !kit);
        CustomizableCar& parts = *car.Get<CustomizableCar>();
        // Times the fitting of the kit and the first update, but not the creation of the car.
        const auto start = std::chrono::steady_clock::now();
        if (kit)
            parts.PreviewBodyKitBodyParts(*kit);
        parts.Update();
        const std::chrono::duration<double, std::milli> fitting = std::chrono::steady_clock::now() - start;
        int triangles = 0;
        // Counts the first level of detail, which must exist. Parts without a mesh count as
        // nothing.
        for (const Ref<MeshRenderer>& part : car.GetInChildren<LodGroup>()->levels.front().renderers)
            triangles += part->mesh ? part->mesh->TriangleCount() : 0;
        LogInfo(fmt::format("{}, {}: {} triangles, fitted in {:.1f} ms", record.prefabName, kit ? kit->icon : "police", triangles,
                            fitting.count()));
        for (const Shot& shot : {Shot{-145, 8}, {-38, 10, 6.6f}, {90, 3, 6.8f}, {0, 9, 6.4f}, {130, 32, 7}})
            sheet.Add(shot);
        // Lifts each wheel by 0.09 to show it at full bump; the update that follows brings the
        // model in line before the shot.
        for (const std::unique_ptr<CarWheelModel>& wheel : parts.carModel()->carWheels())
            wheel->physical->transform().SetLocalPosition(wheel->physical->transform().localPosition() + Up * 0.09f);
        parts.Update();
        sheet.Add({-120, 16});
        // Removed at once, because no frames run here and the next car stands on the same spot.
        DestroyNow(car);
    }
    sheet.Save("kits-" + record.prefabName);
}

// Rims and paints are saved under names without the car's, so a second call would write over them.
// This is why main calls it for one car.
void SaveDetails(const PlayerCarMetaVask& record, Camera& camera, FakeClocks& clocks)
{
    SceneObject& car = *CarFactory::CreateShowCar(record.id(), nullptr);
    CarModel& model = *car.Get<CustomizableCar>()->carModel();
    const Shot ofWheel{-105, 6, 1.9f, model.carWheels()[1]->physical->transform().position()};
    ContactSheet rims(camera, 3), paints(camera, 3), lamps(camera, 2);
    for (const WheelPartItem& rim : CarCustomization::rimConfig()->wheelParts)
    {
        model.LoadWheel(CarWheelID::AllWheels, "Rim", rim.prefab);
        model.Update();
        rims.Add(ofWheel);
    }
    // One more shot of the last rim, now with the wheels turning. The speed goes back to 0 after
    // it, so the lamps and paints are shown with still wheels.
    model.SetupAngularVelocityAngle(CarWheelID::AllWheels, 80, Time::FixedStep);
    model.Update();
    rims.Add(ofWheel);
    rims.Save("rims");
    model.SetupAngularVelocityAngle(CarWheelID::AllWheels, 0, Time::FixedStep);

    for (const CarLightGroup lit : {CarLightGroup::Main, CarLightGroup::Brake, CarLightGroup::Turn, CarLightGroup::Reverse})
    {
        model.SetLightsState(true, lit);
        // No game loop runs here, so time moves only when the clocks are advanced and a frame is
        // begun by hand. Thirty such steps let the lamps reach their new state.
        for (int frame = 0; frame < 30; ++frame)
        {
            clocks.Advance(Time::FixedStep);
            Time::BeginFrame();
            model.Update();
        }
        lamps.Add({-165, 8, 5.5f});
        lamps.Add({-15, 8, 5.5f});
        // Switched off again, so that the next pair of shots lights its own group alone.
        model.SetLightsState(false, lit);
    }
    lamps.Save("lamps-" + record.prefabName);

    // Goes through the values from 0 to Satin, so a kind of paint added after Satin would not be
    // shown.
    for (int type = 0; type <= int(CarPaintType::Satin); ++type)
    {
        model.SetBodyPaint(CarPaintColor(car.Get<CustomizeCar>()->GetCarColor()), CarPaintType(type));
        paints.Add({-135, 14});
    }
    paints.Save("paints");
    DestroyNow(car);
}
}

int main(int argc, char** argv)
{
    LoadTables();
    std::vector<const PlayerCarMetaVask*> cars;
    // Cars without a customization config are left out, since SaveKits reads its kits from there.
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        if (CarCustomization::GetConfig(car.id()))
            cars.push_back(&car);
    const std::vector<std::string_view> wanted(argv + 1, argv + argc);
    // Names must match a prefabName exactly. They are checked before the window is opened and
    // anything is drawn.
    for (const std::string_view name : wanted)
        Require(std::ranges::count(cars, name, &PlayerCarMetaVask::prefabName) > 0, "car of parts", name);
    if (!OpenWindow({.width = cellWidth, .height = cellHeight, .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    Environment& light = NewObject("light").Add<Environment>();
    light.sun = {28, -62, 0};
    light.Apply();
    Camera& camera = NewObject("camera").Add<Camera>();
    camera.nearPlane = 0.1f;
    camera.fieldOfView = 28;
    camera.target = std::make_shared<RenderTexture>(cellWidth, cellHeight, TextureOptions(), 24, 4);
    const std::shared_ptr<Mesh> plane = Shapes::Plane(2000, 2000, 40);
    // The colours need one entry for each point, hence the size taken from the positions.
    plane->colors.assign(plane->positions.size(), Color32(140, 138, 136));
    plane->Changed();
    MeshRenderer& ground = NewObject("ground").Add<MeshRenderer>();
    ground.mesh = plane;
    ground.materials = {std::make_shared<Material>("Lit")};

    // Lives to the end of main, so it is in force for every car created below.
    const LoadingPartsAtOnce atOnce;
    const PlayerCarMetaVask* last = nullptr;
    for (const PlayerCarMetaVask* car : cars)
        if (wanted.empty() || std::ranges::count(wanted, car->prefabName))
            SaveKits(*(last = car), camera);
    if (last)
        SaveDetails(*last, camera, clocks);
}
