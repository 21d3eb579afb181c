// What car dynamics cost: one physics step of 0.02 s, against Bullet's ray-cast vehicle with as many sub-steps.
#include "../../tests/rezo/TrialCar.h"

#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>
#include <BulletDynamics/Vehicle/btRaycastVehicle.h>
#include <memory>
#include <vector>

static constexpr float step = TrialCar::step;

// Six sub-steps for a full car and three for traffic are also the counts that BulletVehicle is run
// with. Half throttle and a little steering keep the tyres at work, so the step is not measured on
// a car that only coasts.
static std::unique_ptr<TrialCar> RollingCar(bool traffic)
{
    auto trial = std::make_unique<TrialCar>();
    RZ_CarSetSimModeTraffic(trial->car, traffic);
    RZ_CarSetIntegrationSteps(trial->car, traffic ? 3 : 6);
    trial->Roll(25);
    RZ_CarSetAccel(trial->car, 0.5f);
    RZ_CarSteerAbsolute(trial->car, 0.1f, trial->lock, step);
    trial->Send();
    return trial;
}

// One iteration steps the whole group, so the time is that of all its cars together: with {6, 60},
// cars 0 to 5 are full, 6 to 65 are traffic, and the result is for 66 cars.
static void Cars(benchmark::State& state)
{
    std::vector<std::unique_ptr<TrialCar>> cars;
    for (int i = 0; i < state.range(0) + state.range(1); ++i)
        cars.push_back(RollingCar(i >= state.range(0)));
    for (auto _ : state)
        for (auto& trial : cars)
        {
            RZ_CarSetRigidBody(trial->car, trial->body);   // the same moment of driving again
            RZ_ProcessCar(trial->car, step, 1 / step);
        }
}
BENCHMARK(Cars)->ArgNames({"full", "traffic"})->Args({1, 0})->Args({0, 1})->Args({6, 60})->Unit(benchmark::kMicrosecond);

// Answers at once, so that only the vehicle itself is measured: ours gets its ground handed in as well.
struct FlatGround : btVehicleRaycaster
{
    btRigidBody* body = nullptr;

    void* castRay(const btVector3& from, const btVector3& to, btVehicleRaycasterResult& result) override
    {
        // Share of the ray at which it meets the plane y = 0. A wheel below starts at 0.55 and
        // reaches 0.3 + 0.338 down, to -0.088, which gives 0.55 / 0.638 = 0.86. Outside 0 to 1 the
        // ray misses the plane, and null tells Bullet that the wheel has no ground.
        const btScalar way = from.y() / (from.y() - to.y());
        if (way < 0 || way > 1)
            return nullptr;
        result.m_distFraction = way;
        result.m_hitPointInWorld = from + (to - from) * way;
        result.m_hitNormalInWorld = {0, 1, 0};
        return body;
    }
};

static void BulletVehicle(benchmark::State& state)
{
    btBoxShape  box({0.9f, 0.6f, 2.1f});
    btVector3   inertia;
    box.calculateLocalInertia(1100, inertia);
    btRigidBody chassis(1100, nullptr, &box, inertia);
    // Zero mass makes it static. It may share the box, as castRay reckons with a plane and does
    // not ask for a shape.
    btRigidBody road(0, nullptr, &box);
    FlatGround  ground;
    ground.body = &road;
    btRaycastVehicle::btVehicleTuning tuning;
    btRaycastVehicle vehicle(tuning, &chassis, &ground);
    vehicle.setCoordinateSystem(0, 1, 2);
    for (int i = 0; i < 4; ++i)
        vehicle.addWheel({i % 2 ? 0.75f : -0.75f, 0, i < 2 ? 1.3f : -1.3f}, {0, -1, 0}, {-1, 0, 0}, 0.3f, 0.338f, tuning, i < 2);
    vehicle.applyEngineForce(500, 0);
    vehicle.applyEngineForce(500, 1);

    btTransform start = btTransform::getIdentity();
    start.setOrigin({0, 0.55f, 0});
    const int steps = static_cast<int>(state.range(0));
    for (auto _ : state)
    {
        chassis.setWorldTransform(start);
        chassis.setLinearVelocity({0, 0, 25});
        chassis.setAngularVelocity({0, 0, 0});
        for (int i = 0; i < steps; ++i)
        {
            // No dynamics world is there to move the chassis, so the loop does it: the wheels
            // change its velocity first, then the body follows. Six sub-steps of 0.0033 s make up
            // the one step.
            vehicle.updateVehicle(step / steps);
            chassis.integrateVelocities(step / steps);
            btTransform next;
            chassis.predictIntegratedTransform(step / steps, next);
            chassis.proceedToTransform(next);
        }
    }
}
BENCHMARK(BulletVehicle)->ArgNames({"steps"})->Arg(6)->Arg(3)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
