// What the wheels stand on, and what they leave there.
#include "TestCar.h"
#include "track/PositionOnTrack.h"
#include "track/SimpleCarRayTracer.h"
#include "vehicle/CurvedGround.h"
#include "vehicle/Skidmarks.h"
#include "vehicle/Surfaces.h"
#include <doctest/doctest.h>

namespace
{
// doctest builds the fixture anew for each run of a test, so its end clears the scenes before the
// next one begins. Unloading comes first, so that what it destroys is freed as well.
struct GroundWorld
{
    ~GroundWorld()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }
};

// Half a kilometre of rolling hills in straight pieces of the given length.
std::shared_ptr<Mesh> HillyRoad(float piece)
{
    // The piece has to be above zero. The count is cut to a whole number: 5 m gives 100 pieces,
    // while a length that does not divide 500 gives slightly longer ones.
    auto road = Shapes::Plane(10, 500, int(500 / piece));
    // A crest every 105 m (2 pi / 0.06), 3 m from trough to crest, nowhere steeper than 1.5 * 0.06
    // = 9 percent.
    for (Vector3& point : road->positions)
        point.y = 1.5f * std::cos((point.z + 250) * 0.06f);
    // The heights have moved, so the old normals no longer fit. Both edits come before Changed().
    road->RecalculateNormals();
    road->Changed();
    return road;
}
}

TEST_CASE_FIXTURE(GroundWorld, "each wheel feels the ground below it")
{
    // The two planes are 10 m wide and meet at x = 0, between wheels that stand at -0.75 and 0.75.
    MakeGround(10, 200, 20, {-5, 0, 50}).Add<REZOSurface>().SetTemplate("asphalt");
    MakeGround(10, 200, 20, {5, 0, 50}).Add<REZOSurface>().SetTemplate("gravel");
    Car& car = MakeCar();                                    // left wheels on one, right wheels on the other
    StepCars(1);
    for (int i = 0; i < 4; ++i)
    {
        INFO(i);
        const REZOSurfaceTemplate* ground = RezoSurfaceManager::Get(car.GetWheel(i).GetUserData().value_or(-1));
        // Ends the test before a missing surface is dereferenced below.
        REQUIRE(ground);
        CHECK(ground->name == (WheelIndex::IsLeft(i) ? "asphalt" : "gravel"));
        CHECK(car.GetWheel(i).surfaceType() == ground->rezoPhysicMaterial.surfaceType);
        CHECK(car.GetWheel(i).patchMaterial().friction() == ground->rezoPhysicMaterial.friction);
    }
    CHECK(RezoSurfaceManager::GetAllForCurrentScene().size() == 2);
    CHECK(RezoSurfaceManager::Get("marble") == nullptr);
}

TEST_CASE("a curved triangle goes through its corners and follows their normals")
{
    // The ball's centre is the origin, so a point's own direction is its normal. That makes both
    // checks below simple: length 10, and normal along the point. x and z have to stay within the
    // radius.
    const auto onBall = [](float x, float z)                 // of 10 m radius
    {
        const Vector3 out = Normalize({x, std::sqrt(100 - x * x - z * z), z});
        return GroundPoint{out * 10.0f, out};
    };
    const GroundPoint a = onBall(0, 0), b = onBall(0, 2), c = onBall(2, 0);
    // Weights of the three corners, with a sum of 1: the corners, two edges, the inside, and a
    // place a hair outside with a negative weight.
    const Vector3 places[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0.5f, 0.5f, 0}, {0, 0.5f, 0.5f}, {0.4f, 0.3f, 0.3f}, {1.0001f, -0.0001f, 0}};
    for (const Vector3& place : places)
    {
        INFO(place.x, " ", place.y, " ", place.z);
        const GroundPoint smooth = CurvedPoint(a, b, c, place);
        // Approx adds 1 to the compared size, so this allows 0.0005 * 11, or about 5.5 mm.
        CHECK(Length(smooth.point) == doctest::Approx(10).epsilon(0.0005));        // flat it would be 7 cm lower in the middle
        CHECK(Angle(smooth.normal, smooth.point) < 0.5f);
    }
}

TEST_CASE_FIXTURE(GroundWorld, "a car rolls over a hilly road without knocking at the joints of its triangles")
{
    // Sums how much the vertical acceleration changes from step to step. Knocks make it jump,
    // while the hills themselves change it slowly. Without a surface the wheels meet the bare
    // triangles.
    const auto roughness = [](bool isSmooth)
    {
        SceneObject& ground = NewObject("ground");
        ground.Add<MeshCollider>().mesh = HillyRoad(5);
        if (isSmooth)
            ground.Add<REZOSurface>().SetTemplate("asphalt");
        Car& car = MakeCar({0, 1.5f, -220});
        SetRolling(car, 15);
        float sum = 0, before = car.vertAccel();
        for (int i = 0; i < 800; ++i)
        {
            // Holds 15 m/s: full throttle up to 14, then less and less, none from 15 on.
            car.SetAccelerate(Clamp01(15 - car.speedMPS()));
            // Steers back to the middle of the road, harder the further the car has strayed: 0.1
            // at 1 m.
            car.SetSteer(car.transform().position().x * 0.1f, true, Time::FixedStep);
            StepCars();
            sum += std::abs(car.vertAccel() - before);
            before = car.vertAccel();
        }
        // Both runs have to get 200 m down the road, or a car that got stuck would pass for a
        // smooth one.
        CHECK(car.transform().position().z > -20);
        // The lambda runs twice in one world, and a ground left behind would lie under the second
        // car too.
        DestroyNow(car.object());
        DestroyNow(ground);
        return sum;
    };
    const float smooth = roughness(true), flat = roughness(false);
    CHECK(smooth < flat * 0.3f);
}

TEST_CASE_FIXTURE(GroundWorld, "a car on a road without colliders stands on its plane")
{
    // Members are built in the order they are declared, so the state and dimensions have to stand
    // before the position that is given them.
    struct Road
    {
        CarState state;
        CarDimensions dimensions;
        PositionOnTrack position{nullptr, state, dimensions};
    } road;
    road.position.basisNormal = Up;
    road.position.basisOrigin = {0, 2, 0};
    SimpleCarRayTracer tracer(road.position);
    Car& car = MakeCar({0, 3.5f, 0});
    car.SetRayTracer(&tracer);
    // In 0.1 s it falls about 5 cm of the 1.5 m down to the plane.
    StepCars(0.1f);
    CHECK(!car.GetWheel(0).HasPatch());                      // it falls first: hits far below do not hold it
    StepCars(3);
    CHECK(car.transform().position().y == doctest::Approx(2).epsilon(0.03));
    CHECK(car.GetWheel(0).HasPatch());
}

TEST_CASE_FIXTURE(GroundWorld, "marks lie in strips that fade in, and the oldest points go first")
{
    SceneObject& object = NewObject("marks");
    object.Add<MeshRenderer>();
    SkidmarkTrail& trail = object.Add<SkidmarkTrail>();
    float z = 0;
    // z is shared by all calls, so each slide goes on where the last one ended.
    const auto slide = [&](int points, float step)
    {
        for (int i = 0; i < points; ++i, z += step)
            trail.AddMark({{-0.1f, 0, z}, {0.1f, 0, z}, {0, 0, z}, Up}, {10, 10, 10, 200});
    };
    const auto quads = [&] { return trail.mesh().positions.size() / 4; };

    slide(2, 0.3f);
    CHECK(quads() == 0);                                     // too short to see
    trail.StopMark();
    slide(20, 0.3f);
    // A strip of n points has n - 1 quads; the two points before StopMark added none.
    REQUIRE(quads() == 19);
    const std::vector<Color32>& colors = trail.mesh().colors;
    CHECK(colors.front().a == 0);
    CHECK(colors[4 * 10].a == 200);                          // from the eleventh point on
    CHECK(colors.back().a == 0);
    // The corners run round so that the face looks up.
    CHECK(Dot(Cross(trail.mesh().positions[1] - trail.mesh().positions[2], trail.mesh().positions[0] - trail.mesh().positions[2]), Up) > 0);

    // The first point lies 0.3 m beyond the strip's last one and is kept. Of the four behind it,
    // 0.04 to 0.16 m further on, one more is.
    slide(5, 0.04f);                                         // nearly standing: three of them are dropped
    CHECK(quads() == 21);
    trail.AddMark({{-0.1f, 0, 90}, {0.1f, 0, 90}, {0, 0, 90}, Up}, {});
    CHECK(quads() == 21);                                    // the car was put elsewhere: no mark leads there

    trail.StopMark();
    slide(300, 0.3f);
    // One strip has to fill the whole store: with points of an older strip still in it, there
    // would be a quad less.
    CHECK(quads() == SkidmarkTrail::MarkMax - 1);
    // A copy, since the shift rewrites the positions in place.
    const Vector3 first = trail.mesh().positions[0];
    trail.OnChangeWorldOrigin({0, 0, 1000});
    CHECK(trail.mesh().positions[0] == first - Vector3{0, 0, 1000});
}
