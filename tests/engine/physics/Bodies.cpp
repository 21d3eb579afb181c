/*
 * Steps the physics world by hand and checks bodies, contacts, triggers, layers, world shifts and
 * interpolation against values worked out beforehand. World builds simple scenes and its Run does
 * what a frame would: step, raise contacts, free what was destroyed. Listener writes down the
 * callbacks as a short string, so their order and number can be compared. One step lasts 0.02 s,
 * which the expected numbers rely on. Scenes, gravity and the table of colliding layers are global
 * and carry over between tests unless they are put back.
 */
#include "engine/physics/Physics.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include <doctest/doctest.h>

namespace
{
// Used as a fixture, so its destructor leaves an empty world with normal gravity for the next
// test. It does not restore SetLayersCollide; a test that changes layers has to do that itself.
struct World
{
    ~World()
    {
        UnloadAllScenes();
        SetGravity({0, -9.81f, 0});
    }

    static SceneObject& Ground()
    {
        SceneObject& ground = NewObject("ground");
        // The slab is 1 thick, so half of it below 0 puts its surface at y = 0. It has no
        // RigidBody and therefore stays fixed.
        ground.transform().SetPosition({0, -0.5f, 0});
        ground.Add<BoxCollider>().size = {100, 1, 100};
        return ground;
    }

    static RigidBody& Box(Vector3 position, float mass = 1)
    {
        SceneObject& object = NewObject("box");
        object.Add<BoxCollider>();
        RigidBody& body = object.Add<RigidBody>();
        body.mass = mass;
        object.transform().SetPosition(position);
        return body;
    }

    // RaiseContacts comes after the step, so callbacks may destroy objects without disturbing it.
    // FreeDestroyed is last, when no callback needs them any more.
    static void Run(int steps)
    {
        for (int i = 0; i < steps; ++i)
        {
            StepPhysics();
            RaiseContacts();
            FreeDestroyed();
        }
    }
};

// Writes "[" when a contact begins and "]" when it ends, or "}" if the other object no longer
// exists. Triggers add "(" with the name of the other object, and ")".
class Listener : public Component
{
public:
    std::string heard;
    Vector3 impulse, normal;
    std::vector<SceneObject*> victims;      // destroyed on the first contact

    void OnCollisionEnter(const Collision& collision) override
    {
        heard += '[';
        // Summed over the first contact and all that follow, so the total can be compared with the
        // whole change of momentum.
        impulse += collision.impulse;
        normal = collision.points[0].normal;
        // The list is taken out of the member first: the victims may include this listener's own
        // object, and a later contact must not destroy them again.
        for (SceneObject* victim : std::exchange(victims, {}))
            DestroyNow(*victim);
    }
    void OnCollisionStay(const Collision& collision) override { impulse += collision.impulse; }
    void OnCollisionExit(const Collision& collision) override { heard += collision.object ? ']' : '}'; }
    void OnTriggerEnter(Collider& other) override { heard += '(' + other.object().name; }
    void OnTriggerExit(Collider&) override { heard += ')'; }
};
}

TEST_CASE_FIXTURE(World, "a stack comes to rest, sleeps, and falls when its support goes")
{
    Ground();
    std::vector<RigidBody*> boxes;
    // The boxes start 0.05 apart and have to settle until they touch, box i with its centre at 0.5
    // + i.
    for (int i = 0; i < 6; ++i)
        boxes.push_back(&Box({0, 0.55f + 1.05f * float(i), 0}));
    Run(400);
    for (int i = 0; i < 6; ++i)
    {
        INFO(i);
        CHECK(boxes[size_t(i)]->IsSleeping());
        CHECK(boxes[size_t(i)]->position().y == doctest::Approx(0.5f + float(i)).epsilon(0.02));
    }
    DestroyNow(boxes[0]->object());
    Run(200);
    // Sleeping boxes must wake when the lowest one vanishes; the top one sinks by one box, from
    // 5.5 to 4.5.
    CHECK(boxes[5]->position().y == doctest::Approx(4.5f).epsilon(0.02));
}

TEST_CASE_FIXTURE(World, "a contact tells the impulse that changed the velocity")
{
    SetGravity({});
    RigidBody& light = Box({0, 0, 0}, 2);
    // Set off to the side, so the hit also makes both boxes spin and the impulse is not simply
    // along z.
    RigidBody& heavy = Box({0.3f, 0.2f, 3}, 50);
    Listener& hearsLight = light.object().Add<Listener>();
    Listener& hearsHeavy = heavy.object().Add<Listener>();
    // Drag would change the velocities without any contact, and the sums below would no longer
    // agree.
    light.drag = light.angularDrag = heavy.drag = heavy.angularDrag = 0;
    light.Get<BoxCollider>()->bounciness = heavy.Get<BoxCollider>()->bounciness = 0.8f;
    light.SetVelocity({0, 0, 10});
    Run(60);
    CHECK(hearsLight.heard == "[]");
    CHECK(Distance(hearsLight.impulse, (light.velocity() - Vector3(0, 0, 10)) * 2.0f) < 0.01f);
    CHECK(Distance(hearsHeavy.impulse, heavy.velocity() * 50.0f) < 0.01f);
    // A central hit would give (2 - 0.8 * 50) / 52 * 10, about -7.3. Off centre some of that goes
    // into spin, hence the loose limit.
    CHECK(light.velocity().z < -2);
    CHECK(hearsHeavy.normal.z > 0.9f);      // points to who is told
}

TEST_CASE_FIXTURE(World, "the origin need not be the centre of mass")
{
    SetGravity({});
    RigidBody& body = Box({10, 5, 0}, 100);
    body.SetCenterOfMass({0, -0.5f, 1});
    body.SetInertia({50, 60, 70});
    body.angularDrag = 0;
    body.object().transform().SetRotation(Euler(0, 90, 0));
    // Turned by 90 degrees, the local z axis points along x, so the offset (0, -0.5, 1) becomes
    // (1, -0.5, 0).
    CHECK(Distance(body.WorldCenterOfMass(), {11, 4.5f, 0}) < 1e-5f);
    body.AddAngularImpulse({0, 60, 0});
    // An impulse of 60 over an inertia of 60 about y gives 1 radian per second.
    CHECK(body.angularVelocity().y == doctest::Approx(1));
    // The point lies 1 along z from the centre of mass, and the y axis crossed with z gives x.
    CHECK(Distance(body.VelocityAt({11, 4.5f, 1}), {1, 0, 0}) < 1e-5f);
    Run(50);
    CHECK(Distance(body.WorldCenterOfMass(), {11, 4.5f, 0}) < 1e-4f);        // turns about it
    // 50 steps make one second and so one radian. The origin circles the centre at a distance of 1
    // and ends about 0.96 from where it was.
    CHECK(Distance(body.position(), {10, 5, 0}) > 0.4f);
    const float yaw = EulerAngles(body.object().transform().rotation()).y;
    CHECK(yaw == doctest::Approx(90 + RadToDeg).epsilon(0.001));             // positive yaw turns right
}

TEST_CASE_FIXTURE(World, "drag, frozen axes, limits and explosions")
{
    SetGravity({});
    RigidBody& body = Box({0, 0, 0}, 10);
    body.drag = 5;
    body.angularDrag = 0;
    body.freezePosition.y = true;
    body.freezeRotation = {true, false, true};
    body.maxAngularVelocity = 3;
    body.SetVelocity({1, 1, 0});
    Run(1);
    // One step of drag: 1 - 5 * 0.02 = 0.9.
    CHECK(body.velocity().x == doctest::Approx(0.9f));
    CHECK(body.velocity().y == 0);
    body.AddAngularImpulse({100, 100, 100});
    Run(1);
    // The frozen axes take nothing of the impulse, and the free one is cut to the limit of 3.
    CHECK(body.angularVelocity() == Vector3(0, 3, 0));

    RigidBody& pushed = Box({5, 0, 0}, 10);
    pushed.drag = 0;
    pushed.AddExplosion(100, {4.25f, 0, 0}, 1);
    // The strength falls off with the distance to the surface, not the centre: 100 * (1 - 0.25) /
    // 10 = 7.5.
    CHECK(Distance(pushed.velocity(), {7.5f, 0, 0}) < 1e-4f);                // its side is a quarter of the radius away
    pushed.AddExplosion(100, {2, 0, 0}, 1);
    // From here the near side is 2.5 away, beyond the radius of 1, so nothing may be added.
    CHECK(pushed.velocity().x < 7.6f);
}

TEST_CASE_FIXTURE(World, "a kinematic body pushes what is in its way, but not when it is put somewhere")
{
    SetGravity({});
    RigidBody& pusher = Box({0, 0, 0});
    pusher.isKinematic = true;
    RigidBody& box = Box({0, 0, 1.05f});
    pusher.transform().SetPose({0, 0, 0.01f}, {});
    Run(2);
    CHECK(box.velocity() == Vector3{});
    // The gap is 0.05, so the pusher reaches the box in the second step and then carries it along
    // at its own speed.
    for (int i = 1; i <= 25; ++i)
    {
        pusher.MoveTo({0, 0, 0.04f * float(i)}, {});                         // 2 m/s
        Run(1);
    }
    CHECK(pusher.position().z == 1);
    CHECK(box.velocity().z == doctest::Approx(2).epsilon(0.1));

    RigidBody& driven = Box({9, 0, 0});                                      // something else works out its motion
    // Velocity and MoveTo describe the same motion, 10 * 0.02 = 0.2 per step. Were both applied,
    // the body would go 0.4.
    for (int i = 1; i <= 5; ++i)
    {
        driven.SetVelocity({0, 0, 10});
        driven.MoveTo({9, 0, 0.2f * float(i)}, {});
        Run(1);
        CHECK(driven.position().z == doctest::Approx(0.2f * float(i)));
    }
}

TEST_CASE_FIXTURE(World, "triggers tell who comes and goes, on the layers they see")
{
    SetGravity({});
    SceneObject& car = NewObject("car");
    car.Add<RigidBody>().useGravity = false;
    car.Add<BoxCollider>();
    SceneObject& sensor = NewObject("sensor", &car);
    sensor.transform().SetLocalPosition({2, 0, 0});
    sensor.Add<BoxCollider>().isTrigger = true;
    sensor.SetLayer(18);
    Listener& hears = sensor.Add<Listener>();
    Listener& carHears = car.Add<Listener>();
    // The sensor no longer sees layer 0, so the box standing inside it from the start goes
    // unheard.
    SetLayersCollide(18, 0, false);

    RigidBody& unseen = Box({2, 0, 0});
    RigidBody& other = Box({2, 0, -3});
    other.object().name = "traffic";
    other.object().SetLayer(17);
    other.drag = 0;
    other.SetVelocity({0, 0, 5});
    // Lets the moving box pass through the unseen one, so that its speed stays 5.
    SetLayersCollide(17, 0, false);
    // 60 steps at 5 m/s make 6 m, from z = -3 to 3, in at one side of the sensor and out at the
    // other.
    Run(60);
    CHECK(hears.heard == "(traffic)");
    // The body's object is told too, though the trigger belongs to its child.
    CHECK(carHears.heard == "(traffic)");
    CHECK(other.velocity().z == doctest::Approx(5));
    CHECK(unseen.velocity() == Vector3{});

    other.transform().SetPose({2, 0, 0}, {});
    Run(1);
    // A collider that is switched off inside the trigger still has to be told as leaving.
    other.object().SetActive(false);
    Run(1);
    CHECK(hears.heard == "(traffic)(traffic)");
    SetLayersCollide(18, 0, true);
    SetLayersCollide(17, 0, true);
}

TEST_CASE_FIXTURE(World, "what has long stood lets others through once it is on another layer")
{
    SetLayersCollide(18, 0, false);
    SceneObject& ground = Ground();
    const RigidBody& box = Box({0, 0.5f, 0});
    Run(50);
    CHECK(box.position().y == doctest::Approx(0.5f).epsilon(0.02));
    // The resting contact already exists and the box may be asleep; the new layer must end the one
    // and wake the other.
    ground.SetLayer(18);
    Run(50);
    CHECK(box.position().y < -1);
    SetLayersCollide(18, 0, true);
}

TEST_CASE_FIXTURE(World, "anything may be destroyed inside a contact")
{
    Ground();
    RigidBody& first = Box({0, 0.6f, 0});
    RigidBody& second = Box({3, 0.6f, 0});
    RigidBody& witness = Box({6, 0.6f, 0});
    RigidBody& onTop = Box({6, 1.7f, 0});
    witness.object().Add<Listener>();
    Listener& hears = onTop.object().Add<Listener>();
    Listener& killer = first.object().Add<Listener>();
    // The first contact destroys its own listener and a box that may have contacts waiting in the
    // same round.
    killer.victims = {&first.object(), &second.object()};
    Run(30);
    CHECK(hears.heard == "[");
    DestroyNow(witness.object());
    Run(1);
    // The curly bracket shows that the exit was raised with no object to name.
    CHECK(hears.heard == "[}");
    DestroyNow(*onTop.Get<Collider>());                                      // the one that touches, while its body stays
    onTop.object().Add<SphereCollider>();
    Run(3);
    DestroyNow(*FindObject("ground"));
    Run(100);
    // Without ground, 100 steps of free fall are about 19 m.
    CHECK(onTop.position().y < -5);
}

namespace
{
// Boxes tumble over each other. The history before differs, the race must not.
std::vector<Vector3> Tumble()
{
    World::Ground();
    std::vector<RigidBody*> boxes;
    for (int i = 0; i < 40; ++i)
    {
        // Many neighbours overlap a little at the start, being 0.9 apart in height, and push each
        // other aside. All values come from i, so both runs start alike.
        boxes.push_back(&World::Box({float(i % 3) * 0.6f, 1 + float(i) * 0.9f, float(i % 5) * 0.4f}, 1 + float(i % 7)));
        boxes.back()->AddAngularImpulse({0.1f * float(i % 4), 0, 0.2f});
    }
    World::Run(300);
    std::vector<Vector3> result;
    for (const RigidBody* box : boxes)
        result.push_back(box->position());
    // Cannot be left to the fixture, as the next Tumble in the same test needs an empty world.
    UnloadAllScenes();
    return result;
}
}

TEST_CASE_FIXTURE(World, "the same calls give the same result to the last digit")
{
    const std::vector<Vector3> first = Tumble();
    // Leaves traces of another scene behind, so that a result depending on earlier bodies or their
    // order in memory would differ.
    for (int i = 0; i < 30; ++i)
        Box({float(i), 0, 0});
    Ground();
    Run(7);
    UnloadAllScenes();
    // Compared exactly, without tolerance.
    CHECK(Tumble() == first);
}

TEST_CASE_FIXTURE(World, "the world can be shifted in the middle of a contact")
{
    SceneObject& ground = Ground();
    RigidBody& resting = Box({1, 0.5f, 0});
    RigidBody& sliding = Box({1, 0.5f, 3});
    Listener& hears = resting.object().Add<Listener>();
    Run(20);
    sliding.SetVelocity({0, 0, 20});
    Run(1);
    const Vector3 velocity = sliding.velocity();
    const float height = sliding.position().y;
    const Vector3 offset{-1234.5f, 0, -987.25f};
    for (SceneObject* object : {&ground, &resting.object(), &sliding.object()})
        object->transform().SetPosition(object->transform().position() + offset);
    // The caller moves the transforms and ShiftWorld then tells the physics that this was no real
    // motion. Speeds and contacts go on, so the listener hears neither an end nor a second start.
    ShiftWorld(offset);
    CHECK(sliding.velocity() == velocity);
    Run(1);
    CHECK(hears.heard == "[");
    CHECK(Distance(resting.position(), Vector3(1, 0.5f, 0) + offset) < 0.01f);
    // Two steps at 20 m/s make 2 * 0.4. The tolerance is relative, about 0.1 this far out, which
    // leaves room for friction.
    CHECK(sliding.position().z == doctest::Approx(3 + 2 * 0.4f + offset.z).epsilon(1e-4));
    CHECK(sliding.position().y == doctest::Approx(height).epsilon(0.002));
    // The ray starts at 5 and meets the top of the resting box at 1, so queries have moved along
    // too.
    CHECK(CastRay({.origin = Vector3(1, 5, 0) + offset, .direction = -Up}).distance == doctest::Approx(4).epsilon(0.01));
}

TEST_CASE_FIXTURE(World, "between two steps an interpolated body is shown between its places")
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    SetGravity({});
    RigidBody& body = Box({});
    body.interpolate = true;
    body.drag = 0;
    body.SetVelocity({0, 0, 10});
    const Transform& shown = body.object().transform();
    clocks.Advance(0.05);                   // two or three steps, as earlier frames left it
    Time::BeginFrame();
    double stepTime = 0;
    while (Time::BeginFixedStep())
    {
        // Puts the true pose back before the step, which must not start from the one that was only
        // shown.
        EndInterpolation();
        StepPhysics();
        stepTime = Time::Now();
        Time::EndFixedStep();
    }
    const float reached = body.position().z;
    InterpolateBodies();
    // The body is shown one step late: 0.01 s after the last step it is 10 * (0.02 - 0.01) = 0.1
    // behind.
    CHECK(shown.position().z == doctest::Approx(reached - 10 * (0.02 - (Time::Now() - stepTime))));
    CHECK(body.position().z == reached);
    EndInterpolation();
    CHECK(shown.position().z == body.position().z);
    // The clocks are local, so Time must not keep them past this test.
    Time::UseClocks(nullptr);
}

TEST_CASE("a body that does not touch what is fixed still meets other bodies, and the ground again when told so")
{
    World world;
    World::Ground();
    RigidBody& passing = World::Box({0, 0.6f, 0});
    passing.SetTouchesFixed(false);
    World::Run(40);
    // 40 steps of free fall are about 3 m, straight through the ground.
    CHECK(passing.position().y < -1.5f);

    RigidBody& met = World::Box({20, 0.5f, 0});
    // With nothing to stand on it would sink below the other box before reaching it.
    passing.useGravity = false;
    passing.transform().SetPose({10, 0.5f, 0}, {});
    passing.SetVelocity({80, 0, 0});                   // further in a step than both are long
    World::Run(10);
    CHECK(met.velocity().x > 10);

    passing.SetTouchesFixed(true);
    passing.useGravity = true;
    passing.transform().SetPose({0, 2, 0}, {});
    // The speeds left from the hit are cleared, so it drops straight down and comes to rest on the
    // ground.
    passing.SetVelocity({});
    passing.SetAngularVelocity({});
    World::Run(100);
    CHECK(passing.position().y == doctest::Approx(0.5f).epsilon(0.05));
}

TEST_CASE_FIXTURE(World, "a body that is changed and moved between two steps keeps its true place")
{
    SetGravity({});
    RigidBody& body = Box({});
    body.interpolate = true;
    body.drag = 0;
    body.SetVelocity({0, 0, 50});
    Run(3);
    Transform& place = body.object().transform();

    SUBCASE("put elsewhere")
    {
        place.SetPosition({100, 0, 0});
        // Changing the body must not bring back the place that the last step reached, z = 3.
        body.SetTouchesFixed(false);
        CHECK(Distance(body.position(), {100, 0, 0}) < 0.001f);
    }
    SUBCASE("shifted with the world while it is shown a little behind")
    {
        const Vector3 reached = body.position(), offset{-1000, 0, 0};
        InterpolateBodies();
        // Without this lag the check at the end could not tell the shown place from the true one.
        REQUIRE(Distance(place.position(), reached) > 0.01f);
        place.SetPosition(place.position() + offset);
        // Falls between moving the transform and ShiftWorld, when the shown place is shifted but
        // the physics does not know of it yet. The distance it was shown behind must not be lost
        // from the true position.
        body.SetTouchesFixed(false);
        ShiftWorld(offset);
        CHECK(Distance(body.position(), reached + offset) < 0.001f);
    }
}
