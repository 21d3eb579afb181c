/*
 * Checks the car shapes that are built from code: their cost, their clearances, how long their
 * resources are kept and where marks on the skin end up. Names from the tables lead to a CarShape,
 * from which bodies, wheels and drivers are built at several levels of detail. For the skin, a ray
 * is sent at the finished mesh and the texel that it hits is compared with the colour that was
 * drawn there.
 */
#include "carmodel/CarDriver.h"
#include "carmodel/CarInterior.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarSkin.h"
#include "data/records/CarRecords.h"
#include "engine/render/Mesh.h"
#include <doctest/doctest.h>

namespace
{
std::set<std::string> AllCars()
{
    LoadTables();
    // A set, because several records can share a prefab and each body needs to be built only once.
    std::set<std::string> names{"Hatchback", "Saloon", "Cab", "Police", "Interceptor", "Van", "Truck", "Bus", "RoadTrain",
                                "PoliceRussia", "InterceptorRussia", "TruckRussia", "BusRussia"};
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        names.insert(car.prefabName);
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
        names.insert(car.prefabName);
    return names;
}

// The texel of the skin that someone sees who looks at the car along a line.
std::optional<Color32> Seen(const Mesh& mesh, const Picture& skin, Vector3 from, Vector3 direction)
{
    std::optional<Color32> seen;
    float nearest = INFINITY;
    // Only the first sub-mesh is searched, so what lies in another one neither hides the skin nor
    // is seen.
    const std::vector<uint32_t>& indices = mesh.subMeshes[0];
    for (size_t i = 0; i < indices.size(); i += 3)
    {
        const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        const Vector3 ab = mesh.positions[b] - mesh.positions[a], ac = mesh.positions[c] - mesh.positions[a];
        const Vector3 to = from - mesh.positions[a];
        // Positive when the front of the triangle looks towards the viewer. For a ray along its
        // plane it is 0 and the divisions below give no usable number.
        const float facing = -Dot(direction, Cross(ab, ac));
        const float s = Dot(to, Cross(direction, ac)) / facing, t = Dot(to, Cross(ab, direction)) / facing;
        const float distance = Dot(to, Cross(ab, ac)) / facing;
        // facing is tested first and drops those cases. s and t are the weights of b and c, and 1
        // - s - t is that of a; the point is inside while none of them is negative.
        if (facing <= 0 || s < 0 || t < 0 || s + t > 1 || distance > nearest)
            continue;
        nearest = distance;
        const Vector2 uv = mesh.uvs[0][a] * (1 - s - t) + mesh.uvs[0][b] * s + mesh.uvs[0][c] * t;
        // Texels are stored row by row: at v = 0.5 and a height of 512 it is row 256. Nothing is
        // blended, so colours can be compared exactly.
        seen = skin.pixels.at(size_t(int(uv.y * float(skin.height)) * skin.width + int(uv.x * float(skin.width))));
    }
    return seen;
}
}

TEST_CASE("every car of the tables has a body that stands on its wheels and costs little")
{
    for (const std::string& name : AllCars())
    {
        INFO(name);
        const std::shared_ptr<const CarShape> shape = LoadCarShape(name);
        REQUIRE(shape);
        CHECK(LoadCarShape(name) == shape);            // made once, also where it is like another's
        const CarFaces near = BuildCarBody(*shape, CarDetail::Near);
        CHECK(near.all.size() + 4 * BuildWheel(*shape, CarDetail::Near).all.size() < 2000);
        CHECK(BuildCarBody(*shape, CarDetail::Far).all.size() < 300);
        CHECK(BuildCarBody(*shape, CarDetail::Tiny).all.size() < 150);
        const size_t driver = BuildDriver(*shape, CarDetail::Near).all.size();
        CHECK((driver > 20 && driver < 130));          // a window shows him
        const Vector3 eye = DriversEye(*shape) * Vector3(-1, 1, 1);                   // BuildCabinWall builds the right half
        // The driver must see the front of no pane. One at x = 0.7 with its normal to the right,
        // seen from x = 0.35, gives 0.35 and turns its back to him.
        for (const CarFace& pane : BuildCabinWall(*shape, CarDetail::Near).all)
            CHECK(Dot(pane.Normal(), pane.corners[0].position - eye) > -1e-5f);       // or he would see it from inside
        for (const CarFace& face : near.all)
            for (const CarCorner& corner : face.corners)
            {
                const Vector3 p = corner.position;
                REQUIRE(p.y > 0.08f);                                                 // clear of the road
                REQUIRE(p.z < shape->Front() + 0.12f);
                REQUIRE(std::abs(Length(corner.normal) - 1) < 0.01f);

                // The wheels turn freely: nothing of the body stands where a tyre is.
                const Vector2 fromHub(std::abs(p.z) - shape->wheelbase / 2, p.y - shape->wheelRadius);
                // The absolute values fold all four wheels into one, so a single test covers them.
                if (std::abs(std::abs(p.x) - shape->WheelX()) < shape->wheelWidth / 2)
                    REQUIRE(Length(fromHub) > shape->wheelRadius * 0.99f);
            }
    }
}

TEST_CASE("a race after a look at all cars keeps its own; after another race, those that may come again too")
{
    // Fills the store with every car, so that the first call of MakeRoom has something to drop.
    for (const std::string& name : AllCars())
        CarResourceProvider::Get(name, *LoadCarShape(name));
    CarResourceProvider::MakeRoom({"Pico", "Saloon"});
    CHECK(CarResourceProvider::IsReady("Pico"));
    CHECK(CarResourceProvider::IsReady("Saloon"));
    CHECK_FALSE(CarResourceProvider::IsReady("Bandit"));

    CarResourceProvider::Get("Bandit", *LoadCarShape("Bandit"));
    // The same two names as before, but now only one car beyond them has been fetched since the
    // last call, and it has to stay.
    CarResourceProvider::MakeRoom({"Pico", "Saloon"});
    CHECK(CarResourceProvider::IsReady("Bandit"));
}

TEST_CASE("what is drawn on a car is seen where it was drawn, near and far")
{
    // A copy, since the loaded shape is shared with whoever else asks for this car and its marks
    // are replaced here.
    CarShape shape = *LoadCarShape("Saloon");
    // In the finished skin a mark has alpha 0 and bare paint has 255, although the marks are given
    // with alpha 1.
    const Color32 red(Color{1, 0, 0, 0}), green(Color{0, 1, 0, 0}), paint(0, 0, 0, 255);
    shape.marks = {{.on = CarView::Tail, .box = {0.8f, 0.8f, 0.6f, 0.1f}, .reach = 0.4f, .color = Color{1, 0, 0, 1}},
                   {.on = CarView::Top, .box = {-0.4f, 0.3f, 0.4f, 0.2f}, .color = Color{0, 1, 0, 1}}};
    // The rays start 9 m out, beyond the whole car. The lamp reaches 0.4 m around the corner, so
    // the side is red 0.33 m from the rear and plain paint at 0.5 m.
    const struct { const char* name; Vector3 from, direction; Color32 seen; } cases[] = {
        {"a lamp on the tail",       {0.58f, 0.8f, -9},                Forward,  red},
        {"its twin on the left",     {-0.58f, 0.8f, -9},               Forward,  red},
        {"around the corner",        {9, 0.8f, shape.Rear() + 0.33f},  -Right,   red},
        {"no farther than it reaches", {9, 0.8f, shape.Rear() + 0.5f}, -Right,   paint},
        {"beside it",                {0.4f, 0.8f, -9},                 Forward,  paint},
        {"not through to the nose",  {0.58f, 0.8f, 9},                 -Forward, paint},
        {"on the roof",              {-0.3f, 9, -0.4f},                -Up,      green},
    };
    // Made and painted once, from the near body. The far mesh has to find the same marks in the
    // same picture.
    const CarSkin skin(shape, BuildCarBody(shape, CarDetail::Near));
    const Picture colors = skin.Paint().colors;
    for (const CarDetail detail : {CarDetail::Near, CarDetail::Far})
        for (const auto& c : cases)
        {
            INFO(std::string(c.name), ", far: ", detail == CarDetail::Far);
            CHECK(Seen(*skin.MakeMesh(BuildCarBody(shape, detail)), colors, c.from, c.direction) == c.seen);
        }
}
