// A race's physics: 1,200 wheel rays against 40 road pieces and 60 cars, compared with plain Bullet calls on the same things;
// then a step of the cars, and what a new road piece costs. The last line gives the ratio.
#include "engine/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
#include <benchmark/benchmark.h>
#include <btBulletCollisionCommon.h>
#include <chrono>
#include <fmt/format.h>

namespace
{
// Puts the same road and cars into two worlds, the engine's scene and a bare Bullet world, and
// casts the same list of rays in both. main has to build the scene before the benchmarks run, as
// they work on what they find in it. The closing ratio is timed separately by Best, after the
// benchmarks.
constexpr int pieces = 40, cars = 60;
constexpr float pieceLength = 25;

const std::shared_ptr<Mesh>& Road()                   // 200 triangles
{
    static const std::shared_ptr<Mesh> road = Shapes::Plane(15, pieceLength, 10);
    return road;
}

Vector3 CarPlace(int car)
{
    // Three lanes at x -4, 0 and 4, with the cars spread evenly over 40 * 25 = 1000 of road: car 1
    // stands at x 0, z 16.7. The product starts with a float, so no fraction is lost.
    return {float(car % 3 - 1) * 4, 0.9f, float(car) * pieces * pieceLength / cars};
}

const std::vector<Ray>& WheelRays()
{
    static const std::vector<Ray> rays = []
    {
        std::vector<Ray> made;
        for (int car = 0; car < cars; ++car)
            for (int i = 0; i < 20; ++i)
            {
                // Odd rays are on one side, even ones on the other, and i / 2 drops the fraction
                // to give ten places along the car, z -1.4 to 1.3. Ray 7 gets x 0.8 and z 3 * 0.3
                // - 1.4 = -0.5.
                const Vector3 wheel(i % 2 ? 0.8f : -0.8f, 0, float(i / 2) * 0.3f - 1.4f);
                // The ray starts inside the car's own box; the mask has only bit 20, the road's
                // layer, so the cars in layer 8 don't count.
                made.push_back({CarPlace(car) + wheel, -Up, 1.2f, 1u << 20});
            }
        return made;
    }();
    return rays;
}

void BuildRace()
{
    for (int i = 0; i < pieces; ++i)
    {
        SceneObject& piece = NewObject("road");
        piece.SetLayer(20);
        piece.Add<MeshCollider>().mesh = std::make_shared<Mesh>(*Road());   // bent pieces are all different
        piece.transform().SetPosition({0, 0, float(i) * pieceLength});
    }
    for (int i = 0; i < cars; ++i)
    {
        SceneObject& car = NewObject("car");
        car.SetLayer(8);
        car.Add<BoxCollider>().size = {1.8f, 1, 4};
        RigidBody& body = car.Add<RigidBody>();
        body.mass = 1200;
        body.useGravity = false;
        car.transform().SetPosition(CarPlace(i));
    }
}

void OurRays()
{
    static std::array<RayHit, 512> hits;
    const std::span<const Ray> rays = WheelRays();
    // 1,200 rays go in batches of 512, 512 and 176. Each batch writes over the hits of the one
    // before, as only the time matters here.
    for (size_t i = 0; i < rays.size(); i += hits.size())
        CastRays(rays.subspan(i, std::min(hits.size(), rays.size() - i)), hits);
    benchmark::DoNotOptimize(hits);
}

struct PlainBullet
{
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    // The world keeps pointers to the three members above, so they must be declared before it:
    // they are then built earlier and destroyed later.
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
    btTriangleMesh triangles;
    std::unique_ptr<btBvhTriangleMeshShape> road;
    // Bullet takes half the size: this is the 1.8 by 1 by 4 box of BuildRace.
    btBoxShape box{{0.9f, 0.5f, 2}};
    std::vector<std::unique_ptr<btCollisionObject>> objects;

    PlainBullet()
    {
        const auto corner = [](size_t i)
        {
            const Vector3 p = Road()->positions[Road()->subMeshes[0][i]];
            return btVector3(p.x, p.y, p.z);
        };
        for (size_t i = 0; i < Road()->subMeshes[0].size(); i += 3)
            triangles.addTriangle(corner(i), corner(i + 1), corner(i + 2));
        // The shape builds its tree from the triangles here, so they must all have been added, and
        // it goes on pointing to them. One shape serves all pieces.
        road = std::make_unique<btBvhTriangleMeshShape>(&triangles, true);
        for (int i = 0; i < pieces; ++i)
            Add(*road, {0, 0, float(i) * pieceLength}, 1 << 20);
        for (int i = 0; i < cars; ++i)
            Add(box, CarPlace(i), 1 << 8);
    }
    void Add(btCollisionShape& shape, Vector3 place, int layer)
    {
        objects.push_back(std::make_unique<btCollisionObject>());
        objects.back()->setCollisionShape(&shape);
        objects.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), {place.x, place.y, place.z}));
        // The layer is passed as a bit, not as a number, and -1 accepts every partner, so the mask
        // of the ray alone decides what it meets.
        world.addCollisionObject(objects.back().get(), layer, -1);
    }
    ~PlainBullet()
    {
        // The objects are destroyed before the world, which would otherwise still hold pointers to
        // them while it is taken down.
        for (const auto& object : objects)
            world.removeCollisionObject(object.get());
    }
};

void BulletRays()
{
    // Built in the first call and never destroyed. That call is much longer than the others, but
    // Best keeps only the shortest.
    static PlainBullet& bullet = *new PlainBullet;
    for (const Ray& ray : WheelRays())
    {
        const btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z);
        const btVector3 to = from + btVector3(ray.direction.x, ray.direction.y, ray.direction.z) * ray.distance;
        // A new one for each ray, as it remembers the nearest hit so far and would ignore farther
        // ones of the next ray.
        btCollisionWorld::ClosestRayResultCallback hit(from, to);
        hit.m_collisionFilterMask = int(ray.layers);
        bullet.world.rayTest(from, to, hit);
        benchmark::DoNotOptimize(hit);
    }
}

void WheelRaysOfARace(benchmark::State& state)
{
    for (auto _ : state)
        OurRays();
}
BENCHMARK(WheelRaysOfARace)->Unit(benchmark::kMicrosecond);

void PlainBulletRays(benchmark::State& state)
{
    for (auto _ : state)
        BulletRays();
}
BENCHMARK(PlainBulletRays)->Unit(benchmark::kMicrosecond);

void StepOfSixtyCars(benchmark::State& state)
{
    const std::vector<RigidBody*> bodies = FindComponents<RigidBody>();
    int step = 0;
    for (auto _ : state)
    {
        // Ten steps forward, then ten back: steps 0 to 9 get 50, steps 10 to 19 get -50. However
        // many steps are run, the cars stay near their places.
        const float speed = step++ / 10 % 2 ? -50 : 50;   // to and fro
        for (RigidBody* body : bodies)
            body->SetVelocity({0, 0, speed});
        StepPhysics();
        RaiseContacts();
    }
}
BENCHMARK(StepOfSixtyCars)->Unit(benchmark::kMicrosecond);

void NewRoadPiece(benchmark::State& state)
{
    for (auto _ : state)
    {
        SceneObject& piece = NewObject("road");
        piece.Add<MeshCollider>().mesh = Road();
        piece.transform().SetPosition({0, -50, 0});
        CastRay({});                                  // the simulation takes it in
        // Taking the piece away is part of the measured time; without it the pieces would pile up
        // and each turn would meet a larger world.
        DestroyNow(piece);
        FreeDestroyed();
    }
}
BENCHMARK(NewRoadPiece)->Unit(benchmark::kMicrosecond);

double Best(void (*work)())                           // seconds
{
    double best = 1e9;
    for (int i = 0; i < 2000; ++i)
    {
        const auto start = std::chrono::steady_clock::now();
        work();
        // The shortest run counts, since interruptions by other programs only lengthen one.
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}
}

int main(int argc, char** argv)
{
    BuildRace();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    const double ours = Best(OurRays), bullet = Best(BulletRays);
    fmt::print("1,200 rays: {:.0f} us, plain Bullet {:.0f} us, {:.2f} times as long\n", ours * 1e6, bullet * 1e6, ours / bullet);
    UnloadAllScenes();
}
