// Bodies and rays on road meshes.
#include "engine/physics/Physics.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/render/Mesh.h"
#include <doctest/doctest.h>

namespace
{
// A piece has no RigidBody, so it is the fixed part of a scene. Pieces built from one mesh share
// it through the pointer.
SceneObject& Piece(const std::shared_ptr<Mesh>& mesh, Vector3 position, Quaternion rotation = {})
{
    SceneObject& piece = NewObject("piece");
    piece.Add<MeshCollider>().mesh = mesh;
    piece.transform().SetPose(position, rotation);
    return piece;
}

// The box is 1.2 high and 4 long, so on ground at y 0 the centre rests at 0.6 and the nose is 2
// ahead of it. Many limits in the tests follow from these halves.
RigidBody& Car(Vector3 position)
{
    SceneObject& object = NewObject("car");
    object.Add<BoxCollider>().size = {1.8f, 1.2f, 4};
    object.Get<BoxCollider>()->friction = -0.6f;      // the ground's 0.6 makes it slide freely
    RigidBody& body = object.Add<RigidBody>();
    body.mass = 1200;
    body.drag = body.angularDrag = 0;
    object.transform().SetPosition(position);
    return body;
}

// Clears the scenes after each test case, so that its colliders are not in the way of the next
// one.
struct Ground
{
    ~Ground() { UnloadAllScenes(); }
};
}

TEST_CASE_FIXTURE(Ground, "a body slides over the joints of triangles and pieces without a bump")
{
    const auto road = Shapes::Plane(10, 10, 7);
    const auto rail = Shapes::Plane(2, 10, 3);
    for (int i = 0; i < 30; ++i)
    {
        // Pieces are 10 long and 10 apart, so their edges meet at z 5, 15, 25 and so on, where a
        // body could catch.
        Piece(road, {0, 0, float(i) * 10});
        Piece(rail, {3, 1, float(i) * 10}, Euler(0, 0, 90));   // looks to the left
    }
    for (const float speed : {5.0f, 20.0f, 60.0f})
    {
        INFO(speed);
        RigidBody& car = Car({0, 0.6f, 0});
        car.AddVelocity({0, 0, speed});
        float top = 0, slowest = speed, turn = 0;
        for (int i = 0; i < 220; ++i)
        {
            // A force of 3000 over one step: on a mass of 1200 it adds 2.5 of sideways speed per
            // second, whatever the step length.
            car.AddImpulse({3000 * Time::FixedStep, 0, 0});    // leans on the rail
            StepPhysics();
            top = std::max(top, car.position().y);
            slowest = std::min(slowest, car.velocity().z);
            turn = std::max(turn, Angle(car.rotation(), Quaternion()));
        }
        // The rail stands at x 3 and the car is 1.8 wide, so it leans with its centre at 3 - 0.9 =
        // 2.1.
        CHECK(car.position().x == doctest::Approx(2.1f).epsilon(0.02));
        CHECK(top < 0.605f);
        CHECK(slowest > speed * 0.999f);
        CHECK(turn < 0.5f);                                    // degrees
        // The next car starts at the same place, so this one has to be gone first.
        DestroyNow(car.object());
    }
}

TEST_CASE_FIXTURE(Ground, "a fast car does not get through a wall, unless it comes from behind")
{
    const auto wall = Shapes::Plane(20, 20, 4);
    Piece(wall, {0, 0, 0});
    Piece(wall, {0, 0, 10}, Euler(-90, 0, 0));                 // looks back at who comes
    RigidBody& car = Car({0, 0.6f, 0});
    car.SetVelocity({0, 0, 90});
    RigidBody& falling = Car({5, 30, 0});
    // Starts beyond the wall and drives at its back, which must let it through with its speed
    // unchanged.
    RigidBody& behind = Car({-5, 0.6f, 14});
    behind.SetVelocity({0, 0, -30});
    for (int i = 0; i < 30; ++i)
        StepPhysics();
    CHECK(behind.velocity().z == doctest::Approx(-30));
    for (int i = 0; i < 200; ++i)
        StepPhysics();
    // With the wall at z 10 and the nose 2 ahead, the centre may come to 8; 0.1 more is allowed
    // for sinking in.
    CHECK(car.position().z < 8.1f);
    CHECK(falling.position().y == doctest::Approx(0.6f).epsilon(0.02));
}

TEST_CASE_FIXTURE(Ground, "a crash stops a car and does not throw it about")
{
    const auto wall = Shapes::Plane(20, 20, 4);
    for (int i = -2; i <= 2; ++i)
    {
        Piece(wall, {float(i) * 20, 0, 0});
        Piece(wall, {float(i) * 20, 0, 10}, Euler(-90, 0, 0));
    }
    // The last number, less 1, is the least speed in x that must remain. At speed 40 and yaw 60
    // the part along the wall is 40 * sin 60 = 34.6, so a limit of 24 lets friction take some.
    const struct { const char* name; float speed, yaw, along; } cases[] = {
        {"head-on in town", 15, 0, 0},
        {"head-on on the motorway", 60, 0, 0},
        {"steeply", 40, 60, 25},                               // keeps some of its way along the wall
        {"scraping", 80, 85, 75},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // Starts 0.25 apart vary how far the car is from the wall in the step before it hits, so
        // the result does not hang on one distance.
        for (int start = 0; start < 5; ++start)
        {
            RigidBody& car = Car({-30, 0.6f, -4 + float(start) * 0.25f});
            // Replaces the -0.6 from Car, so here the friction of ground and wall does count.
            car.Get<BoxCollider>()->friction = 0;
            car.transform().SetPose(car.position(), Euler(0, c.yaw, 0));
            car.SetVelocity(car.rotation() * Vector3(0, 0, c.speed));
            float top = 0, deepest = 0;
            for (int i = 0; i < 40; ++i)
            {
                StepPhysics();
                top = std::max(top, car.position().y);
                deepest = std::max(deepest, car.position().z);
            }
            CHECK(top < 1);
            // A car turned flat against the wall has its centre 0.9 from it, at z 9.1, so this
            // limit leaves 0.2 for sinking in.
            CHECK(deepest < 9.3f);
            CHECK(car.velocity().x >= c.along - 1);
            DestroyNow(car.object());
        }
    }

    RigidBody& one = Car({0, 0.6f, -9});
    // Being 0.5 to the side, the boxes overlap by 1.3 of their 1.8, which makes the blow
    // off-centre.
    RigidBody& other = Car({0.5f, 0.6f, 8});
    one.Get<BoxCollider>()->friction = other.Get<BoxCollider>()->friction = 0.3f;
    one.SetVelocity({0, 0, 55});
    other.SetVelocity({0, 0, -55});
    for (int i = 0; i < 40; ++i)
        StepPhysics();
    // Cars that had passed through each other would be in the opposite order, and the sum of their
    // speeds alone would not show it.
    CHECK(one.position().z < other.position().z - 1.5f);
    CHECK(Length(one.velocity() + other.velocity()) < 2);      // all their motion met
    CHECK(std::max(one.position().y, other.position().y) < 1.5f);
}

TEST_CASE_FIXTURE(Ground, "rays find the nearest front face on their layers")
{
    SceneObject& road = Piece(Shapes::Plane(10, 10, 2), {100, 1, 0}, Euler(0, 90, 0));
    road.SetLayer(20);
    SceneObject& car = NewObject("car");
    car.Add<RigidBody>();
    car.SetLayer(8);
    SceneObject& roof = NewObject("roof", &car);
    roof.SetLayer(9);
    roof.transform().SetLocalPosition({0, 1, 0});
    roof.Add<BoxCollider>();
    car.Add<SphereCollider>();
    car.transform().SetPosition({100, 3, 0});
    const int roadId = road.Get<Collider>()->Id(), roofId = roof.Get<Collider>()->Id(), carId = car.Get<SphereCollider>()->Id();

    // Collider 0 and distance 0 stand for no hit. The roof's centre is at y 4 and its top at 4.5,
    // hence 10 - 4.5 = 5.5; the sphere's top is at 3.5 and the road at 1. A ray of 8.9 ends just
    // short of the road.
    const struct { const char* name; Ray ray; int collider; float distance; } cases[] = {
        {"the roof first", {{100, 10, 0}, -Up, 50}, roofId, 5.5f},
        {"not the roof", {{100, 10, 0}, -Up, 50, ~(1u << 9)}, carId, 6.5f},
        {"only the road", {{100, 10, 0}, -Up, 50, 1u << 20}, roadId, 9},
        {"not so far", {{100, 10, 0}, -Up, 8.9f, 1u << 20}, 0, 0},
        {"the back of the road", {{100, -10, 0}, Up, 50, 1u << 20}, 0, 0},
        {"past it", {{106, 10, 0}, -Up, 50}, 0, 0},
        {"from inside the roof", {{100, 4.1f, 0}, -Up, 50, 1u << 9}, 0, 0},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const RayHit hit = CastRay(c.ray);
        CHECK(hit.collider == c.collider);
        CHECK(hit.distance == doctest::Approx(c.distance).epsilon(1e-4));
        if (hit.collider != 0)
            CHECK(Distance(hit.normal, Up) < 0.01f);
    }
    CHECK(Collider::ById(roadId) == road.Get<Collider>());

    // Hits away from the middle of the turned road, so that a wrong triangle, weight or rotation
    // would move the rebuilt point. Triangle 2, for example, uses indices 6, 7 and 8.
    const RayHit hit = CastRay({{101, 5, 3}, -Up, 50});
    const Mesh& mesh = *road.Get<MeshCollider>()->mesh;
    Vector3 point;
    for (int i = 0; i < 3; ++i)
        point += mesh.positions[mesh.subMeshes[0][size_t(hit.triangle) * 3 + size_t(i)]] * hit.barycentric[i];
    CHECK(Distance(road.transform().PointToWorld(point), {101, 1, 3}) < 1e-3f);

    // The distance is that of the sphere's centre, which stops at y 1.5 after 8.5, while the point
    // lies on the road itself.
    const RayHit sphere = CastSphere({{100, 10, 0}, -Up, 50, 1u << 20}, 0.5f);
    CHECK(sphere.collider == roadId);
    CHECK(sphere.distance == doctest::Approx(8.5f).epsilon(0.002));
    CHECK(Distance(sphere.point, {100, 1, 0}) < 0.02f);
}

// No physics step runs between the changes and the rays, so a query has to take them in by itself.
TEST_CASE_FIXTURE(Ground, "a ray sees at once what the game moved, scaled or changed")
{
    SceneObject& parent = NewObject("parent");
    SceneObject& box = NewObject("box", &parent);
    box.Add<BoxCollider>();
    const auto down = [] { return CastRay({{0, 10, 0}, -Up, 50}).distance; };
    CHECK(down() == doctest::Approx(9.5f));
    parent.transform().SetPosition({0, 2, 0});
    CHECK(down() == doctest::Approx(7.5f));
    parent.transform().SetLocalScale({1, 4, 1});
    // The parent's scale stretches the half height from 0.5 to 2 around y 2, so the top is at 4.
    CHECK(down() == doctest::Approx(6));
    box.Get<BoxCollider>()->size.y = 2;
    // The size is a plain field, so the collider is told of the write. Half of 2 times the scale
    // of 4 puts the top at 2 + 4 = 6.
    box.Get<BoxCollider>()->Changed();
    CHECK(down() == doctest::Approx(4));
    CHECK(box.Get<BoxCollider>()->WorldBounds().Max().y == doctest::Approx(6));
    parent.SetActive(false);
    CHECK(down() == 0);
}
