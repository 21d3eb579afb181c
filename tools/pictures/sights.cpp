// Looks for pictures that show nothing: a beginner races, and once a second the program measures how much of the picture something
// before the car fills, and how much of the car it hides. Then it stays on the result screen for ten minutes.
//     build/release/pictures_sights STAGE...
//     build/release/pictures_sights beside STAGE...       he is thrown into the land beside the road, once a second
// Saves build/release/pictures/sights_STAGE_1.png and so on, 24 pictures each, the bad ones framed in red.
// It ends with 1 when there was a bad one.
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/Random.h"
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "playtester/Driver.h"
#include "race/CarsManager.h"
#include "race/Race.h"
#include "race/StandInDriver.h"
#include "raceui/RaceStates.h"
#include "render/RaceCamera.h"
#include "track/Track.h"
#include <sys/wait.h>
#include <unistd.h>

namespace
{
constexpr int width = 400, height = 225, columns = 4, rows = 6;

struct Sight
{
    float covered = 0;                                 // share of the picture's upper part in which something stands before the car
    float hidden = 0;                                  // share of the car that it hides
    bool IsGood() const { return covered < 0.4f && hidden < 0.5f; }
};

// The same view through a lens that leaves out all that is nearer than `from` metres.
Picture LookFrom(Driver& game, const Camera& camera, float from)
{
    SceneObject& eye = NewObject("eye");
    Camera& copy = eye.Add<Camera>();
    EquipRaceCamera(copy);
    copy.depth = 50;                                   // over all others
    copy.fieldOfView = camera.fieldOfView;
    copy.nearPlane = from;
    eye.transform().SetPose(camera.transform().position(), camera.transform().rotation());
    const Picture picture = game.Look();
    DestroyNow(eye);
    return picture;
}

// What changes when all before the car is left out, is what stands before it.
Sight Judge(Driver& game, const BaseCar& car)
{
    constexpr int ground = height * 2 / 5;             // the lower part of a picture always shows the road before the car
    const Camera& camera = *Camera::Main();
    const Vector3 middle = car.transform().PointToWorld(car.bounds.center);
    const Vector3 seen = camera.WorldToViewport(middle);
    const Vector3 roof = camera.WorldToViewport(middle + camera.transform().up() * car.bounds.extents.y);
    const Vector2 reach = Vector2(height, height) * std::abs(roof.y - seen.y) * 0.8f, at = Vector2(seen) * Vector2(width, height);
    Time::SetTimeScale(0);
    const Picture whole = LookFrom(game, camera, 0.1f), cut = LookFrom(game, camera, std::max(seen.z - Length(car.bounds.extents), 0.2f));
    Time::SetTimeScale(1);
    int above = 0, covered = 0, ofCar = 0, hidden = 0;
    for (int i = 0; i < width * height; ++i)
    {
        const Color32 a = whole.pixels[size_t(i)], b = cut.pixels[size_t(i)];
        const bool changes = std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 24;
        const Vector2 place(i % width, i / width);
        const bool isCar = seen.z > 0 && std::abs(place.x - at.x) < reach.x && std::abs(place.y - at.y) < reach.y;
        above += place.y > ground;
        covered += place.y > ground && changes;
        ofCar += isCar;
        hidden += isCar && changes;
    }
    return {float(covered) / float(above), ofCar > 0 ? float(hidden) / float(ofCar) : 1};
}

class Sheets
{
public:
    explicit Sheets(std::string name) : m_name(std::move(name)) {}
    ~Sheets()
    {
        if (m_taken % (columns * rows) > 0)
            Save();
    }

    void Add(Picture picture, bool isGood)
    {
        for (int i = 0; !isGood && i < width * height; ++i)
            if (const int x = i % width, y = i / width; std::min({x, y, width - 1 - x, height - 1 - y}) < 6)
                picture.pixels[size_t(i)] = {255, 0, 0, 255};
        const int place = m_taken % (columns * rows), left = place % columns * width, bottom = (rows - 1 - place / columns) * height;
        for (int y = 0; y < height; ++y)
            std::copy_n(picture.pixels.begin() + y * width, width, m_sheet.pixels.begin() + (bottom + y) * m_sheet.width + left);
        if (++m_taken % (columns * rows) == 0)
            Save();
    }

private:
    void Save()
    {
        const int number = (m_taken - 1) / (columns * rows) + 1;
        WriteFileWhole(GetFolders().made / fmt::format("../pictures/sights_{}_{}.png", m_name, number), EncodePng(m_sheet));
        std::ranges::fill(m_sheet.pixels, Color32());
    }

    std::string m_name;
    Picture m_sheet{width * columns, height * rows, std::vector<Color32>(size_t(width * columns * height * rows))};
    int m_taken = 0;
};

// At 100 km/h between the trees, the vines and the houses.
void ThrowOffRoad(Driver& game, RandomSequence& chance)
{
    constexpr float nearest = 3, farthest = 28, speed = 28;            // metres from the edge; m/s
    const auto draw = [&chance](float from, float to) { return Lerp(from, to, float(chance.NextDouble())); };
    BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
    const float along = draw(100, RaceGameCtx::instance->finishDistance - 100);
    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(*RaceGameCtx::instance->track, along);
    TrackSpline::SampleCache cache;
    const RoadFrame road = item.GetBasisVectors(along - item.distanceFromStart, cache);
    const float across = (item.GetRoadWidth() / 2 + draw(nearest, farthest)) * (chance.Next(2) ? 1.0f : -1.0f);
    const Vector3 place = road.origin + road.right * across;
    const RayHit ground = CastRay({.origin = place + Up * 60.0f, .direction = -Up, .distance = 120, .layers = MaskOf(LayerRoad)});
    const Quaternion heading = LookRotation(road.front) * Euler(0, draw(-15, 15), 0);
    car.SetSpawnPosition(ground.collider ? ground.point : place, heading, heading * Forward * speed);
    game.Run(0.7f);
}

int Race(int stage, int seed, bool isBeside)
{
    Driver game({.display = Display::Pictures, .width = width, .height = height, .autopilot = true, .stage = stage, .seed = seed});
    StandInDriver::isClumsy = true;
    game.RunUntil<RacePlayState>(60);
    Sheets sheets(fmt::format("{}{}", isBeside ? "beside_" : "", stage));
    int taken = 0, bad = 0;
    const auto look = [&](bool isResult, double time)
    {
        const Picture picture = game.Look();
        if (!RaceGameCtx::SafeGetPlayerCar())
            return;
        const BaseCar& car = *RaceGameCtx::SafeGetPlayerCar()->baseCar;
        const Sight sight = Judge(game, car);
        const PositionOnTrack& place = *car.positionOnTrack;
        const float height = Dot(car.transform().position() - place.basisOrigin, place.basisNormal);
        const bool isGood = sight.IsGood() && (!isResult || (std::abs(height) < 3 && car.state.up.y > 0.5f));
        ++taken;
        if (!isGood)
        {
            ++bad;
            fmt::print("{} {} {:.0f} s: {:.0f} % covered, {:.0f} % of the car hidden, {:.0f} m over the road, {:.0f} km/h\n", stage,
                       isResult ? "result" : "race", time, sight.covered * 100, sight.hidden * 100, height, car.curSpeedKPH());
        }
        sheets.Add(picture, isGood);
    };
    RandomSequence chance(seed);
    const double start = Time::Now();
    while (States::IsCurrent<RacePlayState>() && Time::Now() < start + 240)
    {
        if (isBeside)
            ThrowOffRoad(game, chance);
        look(false, Time::Now() - start);
        if (isBeside && taken == columns * rows)
            return fmt::print("{}: {} of {} pictures beside the road are bad\n", stage, bad, taken), bad;
        game.RunUntil([] { return !States::IsCurrent<RacePlayState>(); }, isBeside ? 0.02f : 0.94f);
    }
    if (!game.RunUntil<RaceResultState>(60))
    {
        fmt::print("{}: no result\n", stage);
        return bad;
    }
    const double end = Time::Now();
    for (const float after : {1.0f, 4.0f, 8.0f, 15.0f, 30.0f, 60.0f, 120.0f, 300.0f, 600.0f})
    {
        game.Run(after - float(Time::Now() - end));
        look(true, Time::Now() - end);
    }
    fmt::print("{}: {} of {} pictures are bad\n", stage, bad, taken);
    return bad;
}
}

int main(int argc, char** argv)
{
    const bool isBeside = argc > 1 && argv[1] == std::string_view("beside");
    const int first = isBeside ? 2 : 1;
    if (first == argc)
        return fmt::print(stderr, "which STAGE?\n"), 1;
    bool isBad = false;
    for (int i = first; i < argc; ++i)
    {
        // Each in a process of its own: the smoke of tyres has its picture only the first time that graphics start.
        if (fork() == 0)
            return Race(std::atoi(argv[i]), 7, isBeside) > 0;
        int result;
        wait(&result);
        isBad |= result != 0;
    }
    return isBad;
}
