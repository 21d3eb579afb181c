// What callers of the car dynamics rely on.
#include "TrialCar.h"
#include "rezo/spare/Rezo.h"

#include <algorithm>
#include <doctest/doctest.h>
#include <memory>
#include <random>
#include <string>
#include <thread>
#include <vector>

// Goes through the interface with null handles. Getters have to return zero, false or null, and
// the remaining calls have to come back without a crash.
TEST_CASE("calls without a car, wheel, material or manager do nothing")
{
    RezoCar*      car = nullptr;
    RezoWheel*    wheel = nullptr;
    RezoMaterial* material = nullptr;
    RezoManager*  manager = nullptr;
    // Outputs start at 1, so they differ from the zero that an empty answer would bring.
    float a = 1, b = 1, c = 1, d = 1, e = 1, f = 1, g = 1, h = 1;
    int   n = 1, m = 1;
    Vec3  v, w, x, y;
    RZ_Quat       turn;
    RZ_Plane      plane;
    RigidBodyDesc body;
    Inertia       inertia;

// Sets 1 and expects to read 0, so a setter that stored the value somewhere shared would be
// noticed. PAIR(Car, car, Gear) becomes RZ_CarSetGear(car, 1) and a check of RZ_CarGetGear(car).
#define PAIR(kind, handle, name) RZ_##kind##Set##name(handle, 1); CHECK(RZ_##kind##Get##name(handle) == 0);
// These adapters have the parameters that the property lists pass to them, and use just the name.
// A property added to a list is thereby tested here without a new line.
#define CAR_PAIR(type, name, field, initial) PAIR(Car, car, name)
#define WHEEL_PAIR(type, name, field, initial) PAIR(Wheel, wheel, name)
#define MATERIAL_PAIR(type, name, field, initial) PAIR(Material, material, name)
#define CAR_READOUT(type, name, field) CHECK(RZ_CarGet##name(car) == 0);
#define WHEEL_READOUT(type, name, field) CHECK(RZ_WheelGet##name(wheel) == 0);
// One expansion for each axle in the list; the name of the axle is pasted into the names of the
// functions. The index is not used.
#define AXLE(Axle, index)                          \
    RZ_CarSet##Axle(car, 0, 1);                    \
    RZ_CarSet##Axle##TyreType(car, 0, 225, 60);    \
    CHECK(RZ_CarGet##Axle##TyreType(car) == 0);    \
    CHECK(RZ_CarGet##Axle##TyreWidth(car) == 0);   \
    CHECK(RZ_CarGet##Axle##TyreProfile(car) == 0); \
    PAIR(Car, car, Axle##StabSpringCoef)           \
    PAIR(Car, car, Axle##SuspensionType)
    RZ_CAR_PROPERTIES(CAR_PAIR)
    RZ_WHEEL_PROPERTIES(WHEEL_PAIR)
    RZ_MATERIAL_PROPERTIES(MATERIAL_PAIR)
    RZ_CAR_READOUTS(CAR_READOUT)
    RZ_WHEEL_READOUTS(WHEEL_READOUT)
    RZ_AXLES(AXLE)
    PAIR(Car, car, IntegrationSteps)
    PAIR(Car, car, NumGears)
    PAIR(Car, car, RPM)
    PAIR(Car, car, Gear)

    CHECK(RZ_CreateCar(manager) == nullptr);
    RZ_DestroyCar(manager, car);
    RZ_DestroyMaterial(material);
    RZ_DestroyManager(manager);
    RZ_SetGravity(manager, v);
    CHECK_FALSE(RZ_SetParamInt(manager, 1, 1));
    CHECK_FALSE(RZ_GetParamInt(manager, 1, n));
    CHECK_FALSE(RZ_SetParamFloat(manager, 1, 1));
    CHECK_FALSE(RZ_GetParamFloat(manager, 1, a));
    RZ_SetDriftMode(manager, true);
    CHECK_FALSE(RZ_IsDriftMode(manager));
    RZ_SetThreadsNum(manager, 2);
    CHECK(RZ_GetThreadsNum(manager) == 0);
    RZ_SetJointIterationCount(manager, 2);
    CHECK(RZ_GetJointIterationCount(manager) == 0);
    // The output arrays are null as well, although their sizes are given as 200 and 100. A null
    // result also ends the loop of a caller who walks through the lists.
    CHECK(RZ_GetProcessLists(manager, nullptr, nullptr, nullptr, 200, 100, n, m) == nullptr);
    RZ_ProcessCar(car, 0.02f, 50);
    RZ_Update(manager, 0.02f);

    CHECK(RZ_CarGetWheel(car, 0) == nullptr);
    RZ_CarSetActive(car, true);
    RZ_CarCalcCenterMassLocalSpace(car, 50, true, 60, true, 25, v, w, x);
    RZ_CarCalcInertia(car, 1, 1, 1, 1, inertia);
    RZ_CarSetFrontSuspStabPar(car, 1, 1);
    RZ_CarGetFrontSuspStabPar(car, a, b);
    RZ_CarSetRearSuspStabPar(car, 1, 1);
    RZ_CarGetRearSuspStabPar(car, a, b);
    RZ_CarSetEngineMaxTorque(car, 1, 1);
    CHECK(RZ_CarGetEngineMaxTorque(car) + RZ_CarGetEngineRPMAtMaxTorque(car) == 0);
    RZ_CarSetEngineTorqueCurveNumSamples(car, 1);
    RZ_CarSetEngineTorqueCurveSample(car, 0, 1, 1);
    RZ_CarSetEngineTorqueCurveFinalize(car);
    RZ_CarSetEngineTurboParams(car, 1);
    RZ_CarGetEngineTurboParams(car, a, b, c);
    RZ_CarSetClutchMapCurveNumSamples(car, 1);
    RZ_CarSetClutchMapCurveSample(car, 0, 1, 1);
    RZ_CarSetClutchMapCurveFinalize(car);
    CHECK(RZ_CarGetClutchMap(car, 1) == 0);
    RZ_CarSetGearRatio(car, 1, 1);
    CHECK(RZ_CarGetGearRatio(car, 1) == 0);
    RZ_CarSetTrailerJoint(car, {});
    RZ_CarSteerAbsolute(car, 1, 1, 0.02f);
    RZ_CarSteerAssistent(car, 1, 1, 0.02f);
    RZ_CarSteerAssistent2(car, 1, 1, 0.02f, true);
    CHECK(RZ_CarGetSteerAngle(car) == 0);
    RZ_CarGearUp(car);
    RZ_CarGearDown(car);
    RZ_CarResetTransmission(car);
    RZ_CarShutdownEngine(car);
    // The inner brackets are needed: doctest takes a check apart at its operators and does not
    // accept a bare || in it.
    CHECK_FALSE((RZ_CarIsShifting(car) || RZ_CarIsEngineWorks(car) || RZ_CarIsRevCut(car)));
    RZ_CarSetRigidBody(car, body);
    RZ_CarGetRigidBody(car, body);
    RZ_CarGetTotals(car, v, w);
    RZ_CarGetVelocity(car, v);
    RZ_CarGetAngularVelocity(car, v);
    CHECK(RZ_CarCalcTopSpeed(car) + RZ_CarCalcAccelTime(car, 0, 28) == 0);
    RZ_CarCalcMaxPowerMaxTorque(car, a, b, c, d);
    RZ_CarGetDynoGraphAtRPM(car, 3000, a, b, c, d);
    RZ_CarCalcMaxAccel(car, 1, 1, v, w, x, a, b, c, d, e, f, g, h);
    CHECK(RZ_CarGetOptimalGear(car, 10, 0, 1, false) == 0);

    RZ_WheelSetEnable(wheel, true);
    RZ_WheelSetTopPos(wheel, v);
    RZ_WheelGetTopPos(wheel, v);
    RZ_WheelSetRayTraceRes(wheel, false, {});
    RZ_WheelGetSmokeVel(wheel, v);
    RZ_WheelGetLongForce(wheel, v);
    RZ_WheelGetLatForce(wheel, v);
    RZ_WheelGetVertForce(wheel, v);
    RZ_WheelGetLocalPositionAndRotation(wheel, v, turn);
    CHECK_FALSE((RZ_WheelIsEnabled(wheel) || RZ_WheelHasPatch(wheel) || RZ_WheelGetSmoke(wheel)));
    CHECK_FALSE(RZ_WheelGetPatch(wheel, v, w, x, y));
    CHECK_FALSE(RZ_WheelGetRayTraceInfo(wheel, v, w, a));
    CHECK_FALSE((RZ_WheelGetDeform(wheel, v, w, x, plane) || RZ_WheelGetUserData(wheel, n)));
    CHECK(RZ_WheelGetPatchMaterial(wheel) == nullptr);
    CHECK(RZ_WheelGetSurfaceType(wheel) == 0);
    CHECK(RZ_WheelGetSA(wheel) + RZ_WheelGetBestSlipAngle(wheel) + RZ_WheelGetBestSlipRatio(wheel) == 0);
}

TEST_CASE("a wheel in the air is not held by a road far below")
{
    TrialCar trial;
    trial.Place({0, 3, 0});
    trial.Step();
    CHECK_FALSE(RZ_WheelHasPatch(RZ_CarGetWheel(trial.car, 0)));
    // After one step the fall is exactly gravity times the step. A spring that pulled or pushed at
    // any of the wheels would show up in this number.
    CHECK(trial.body.velocity.y == doctest::Approx(-9.81f * trial.step));
}

TEST_CASE("a car put on the road at speed rolls on")
{
    TrialCar trial;
    trial.Run(1);
    // The wheels are standing when the body gets its 30 m/s, so the road has to spin them up. That
    // may cost less than 1 m/s.
    trial.body.velocity = {0, 0, 30};
    trial.Run(0.5f);
    CHECK(trial.Speed() > 29);
}

TEST_CASE("naming the present gear does not disturb a shift")
{
    TrialCar trial;
    // With automatic shifting the gearbox could choose a gear of its own and spoil the count.
    RZ_CarSetGearShifting(trial.car, RZ_SHIFT_MANUAL);
    RZ_CarGearUp(trial.car);
    float shifting = 0;
    // If naming the gear started the shift anew, it would not end; the limit of 2 s then stops the
    // loop, and the check of the duration fails.
    for (; RZ_CarIsShifting(trial.car) && shifting < 2; shifting += trial.step)
    {
        // The new gear is reported from the start of the shift, not from its end.
        CHECK(RZ_CarGetGear(trial.car) == 2);
        RZ_CarSetGear(trial.car, RZ_CarGetGear(trial.car));
        trial.Step();
    }
    CHECK(shifting == doctest::Approx(0.25f).epsilon(0.1));
    // Resets in the middle of a shift: both the target gear and the shift under way have to be
    // dropped.
    RZ_CarGearUp(trial.car);
    RZ_CarResetTransmission(trial.car);
    CHECK(RZ_CarGetGear(trial.car) == 1);
    CHECK_FALSE(RZ_CarIsShifting(trial.car));
}

TEST_CASE("reverse drives backwards and the brake stops it")
{
    TrialCar trial;
    RZ_CarSetGear(trial.car, -1);
    RZ_CarSetAccel(trial.car, 1);
    trial.Run(3);
    CHECK(trial.Speed() < -4);
    RZ_CarSetAccel(trial.car, 0);
    // The speed is negative here. A brake that took forward motion for granted would push the car
    // on instead of stopping it.
    RZ_CarSetBrake(trial.car, 1);
    trial.Run(3);
    CHECK(std::fabs(trial.Speed()) < 0.01f);
}

TEST_CASE("a stalled engine runs again when it is given revs")
{
    TrialCar trial;
    RZ_CarShutdownEngine(trial.car);
    trial.Run(0.5f);
    CHECK_FALSE(RZ_CarIsEngineWorks(trial.car));
    // 400 revs are well below idling speed, but enough for the engine to catch; it then has to
    // climb to about 1000 by itself.
    RZ_CarSetRPM(trial.car, 400);
    trial.Run(2);
    CHECK(RZ_CarIsEngineWorks(trial.car));
    CHECK(RZ_CarGetRPM(trial.car) == doctest::Approx(1000).epsilon(0.1));

    RZ_CarShutdownEngine(trial.car);
    // The second way back: no revs are given, the starter has to bring them.
    RZ_CarSetStarter(trial.car, 1);
    trial.Run(1);
    CHECK(RZ_CarIsEngineWorks(trial.car));
}

TEST_CASE("a new peak scales the whole torque curve")
{
    TrialCar trial;
    const auto torqueAt = [&](float rpm)
    {
        float torque, other;
        // One variable takes the three outputs that are not wanted.
        RZ_CarGetDynoGraphAtRPM(trial.car, rpm, torque, other, other, other);
        return torque;
    };
    const float before = torqueAt(3000);
    RZ_CarSetEngineTorqueCurveNumSamples(trial.car, 4);
    // Pairs of revs and torque.
    const float samples[][2] = {{6000, 200}, {1000, 100}, {4000, 300}, {2000, 200}};   // in any order
    for (int i = 0; i < 4; ++i)
        RZ_CarSetEngineTorqueCurveSample(trial.car, i, samples[i][0], samples[i][1]);
    // Samples that have been handed in do not count until the curve is finalized; up to then the
    // engine keeps its old one.
    CHECK(torqueAt(3000) == before);
    RZ_CarSetEngineTorqueCurveFinalize(trial.car);
    // Sorted, 3000 lies midway between 2000 with 200 and 4000 with 300, which gives 250. At 5000
    // it is midway between 300 and 200.
    CHECK(torqueAt(3000) == doctest::Approx(250).epsilon(0.02));
    CHECK(torqueAt(5000) == doctest::Approx(250).epsilon(0.02));

    // The peak was 300 at 4000. Doubling its torque doubles the 250 at 3000 to 500.
    RZ_CarSetEngineMaxTorque(trial.car, 600, 4000);
    CHECK(torqueAt(3000) == doctest::Approx(500).epsilon(0.02));
    // Now the peak moves to half the revs, and the curve is squeezed along with it: 1500 reads
    // what the samples had at 3000, again 250.
    RZ_CarSetEngineMaxTorque(trial.car, 300, 2000);
    CHECK(torqueAt(1500) == doctest::Approx(250).epsilon(0.02));
}

TEST_CASE("ground under a wheel: edited while driven on, then destroyed")
{
    RezoMaterial* sand = RZ_CreateMaterial();
    TrialCar trial({}, Plane({0, 1, 0}, sand));
    RezoWheel* wheel = RZ_CarGetWheel(trial.car, 0);
    trial.Roll(20);
    trial.Run(2);
    // Up to here the material has its default values, so it drives like ordinary road.
    const float onAsphalt = trial.Speed();

    // The car is standing on this material while it changes. The wheels have to pick up the new
    // values without being told.
    RZ_MaterialSetType(sand, 2);
    RZ_MaterialSetWheelRollFric(sand, 0.13f);
    trial.Run(2);
    // Rolling resistance slows the car by coefficient times gravity: 0.13 * 9.81 * 2 s is about
    // 2.55 m/s. doctest adds 1 to the value before it applies epsilon, so the margin is about 0.9.
    CHECK(onAsphalt - trial.Speed() == doctest::Approx(0.13f * 9.81f * 2).epsilon(0.25));
    CHECK(RZ_WheelGetSurfaceType(wheel) == 2);
    CHECK(RZ_WheelGetPatchMaterial(wheel) == sand);

    // No step may follow this line, as the ground of the car was built with this material.
    RZ_DestroyMaterial(sand);
    // If the new material gets the old address, a wheel that kept its pointer would report type 5
    // as its surface. Both checks below expect it to have forgotten the ground.
    RezoMaterial* ice = RZ_CreateMaterial();   // may take the same place
    RZ_MaterialSetType(ice, 5);
    CHECK(RZ_WheelGetSurfaceType(wheel) == 0);
    CHECK(RZ_WheelGetPatchMaterial(wheel) == nullptr);
    RZ_DestroyMaterial(ice);
}

TEST_CASE("a car gets away on every surface")
{
    // Taken as in the test with sand, the 0.8 of deep snow would slow a car by 7.8 m/s². Full
    // throttle has to get it moving all the same.
    const struct { std::string name; float roll, friction, bump; } cases[] = {
        {"grass", 0.1f, 1, 0.03f}, {"deep snow", 0.8f, 1, 0.03f}, {"ice", 0.01f, 0.2f, 0.01f}};
    for (const auto& c : cases)
    {
        INFO(c.name);
        RezoMaterial* ground = RZ_CreateMaterial();
        RZ_MaterialSetWheelRollFric(ground, c.roll);
        RZ_MaterialSetFrictionMultiplier(ground, c.friction);
        RZ_MaterialSetBumpMin(ground, -c.bump);
        RZ_MaterialSetBumpMax(ground, c.bump);
        RZ_MaterialSetBumpScale(ground, 8);
        TrialCar trial({}, Plane({0, 1, 0}, ground));
        RZ_CarSetAccel(trial.car, 1);
        trial.Run(8);
        CHECK(trial.Speed() > 5);
        // The car lives on until the end of the block, so it has to bear losing the ground it
        // stands on.
        RZ_DestroyMaterial(ground);
    }
}

TEST_CASE("active cars are handed out in runs")
{
    RezoManager* manager = RZ_CreateManager();
    // Every ninth car is inactive: 50 of 450, which leaves 400.
    for (int i = 0; i < 450; ++i)
        RZ_CarSetActive(RZ_CreateCar(manager), i % 9 != 0);
    std::vector<RezoCar*> seen;
    RezoCar* cars[200];
    RezoCar* joints[100];
    void*    cursor = nullptr;
    // A null cursor means both the beginning and the end, so the test for it has to come after the
    // first call. With room for 200 cars, 400 take at least two calls.
    do
    {
        int count;
        int jointCount;
        cursor = RZ_GetProcessLists(manager, cursor, cars, joints, 200, 100, count, jointCount);
        REQUIRE(count <= 200);
        seen.insert(seen.end(), cars, cars + count);
    } while (cursor);
    // Sorting brings equal pointers together, so a car that was handed out twice shows up as a
    // pair of neighbours.
    std::ranges::sort(seen);
    CHECK(seen.size() == 400);
    CHECK(std::ranges::adjacent_find(seen) == seen.end());
    RZ_DestroyManager(manager);
}

TEST_CASE("one thread and four give the same run")
{
    // Runs twelve cars for 300 steps and returns where they end up. Every step has three phases:
    // all cars send their state, the threads calculate, all cars receive the result. Only the
    // middle one runs in parallel.
    const auto race = [](int threads)
    {
        std::vector<std::unique_ptr<TrialCar>> cars;
        for (int i = 0; i < 12; ++i)
        {
            cars.push_back(std::make_unique<TrialCar>(i % 2 ? SportsCar() : TrialSetup()));
            // Throttles from 0.5 to 0.94 keep the cars apart, so results that were mixed up
            // between them would be noticed.
            RZ_CarSetAccel(cars[i]->car, 0.5f + 0.04f * i);
        }
        for (int step = 0; step < 300; ++step)
        {
            for (auto& trial : cars)
            {
                RZ_CarSteerAssistent(trial->car, std::sin(step * 0.03f), trial->lock, trial->step);
                trial->Send();
            }
            std::vector<std::jthread> workers;
            for (int t = 0; t < threads; ++t)
                workers.emplace_back([&, t]
                {
                    // Thread t takes every car whose index leaves t as remainder. With four
                    // threads, number 1 has cars 1, 5 and 9, and no car belongs to two threads.
                    for (size_t i = t; i < cars.size(); i += threads)
                        RZ_ProcessCar(cars[i]->car, TrialCar::step, 1 / TrialCar::step);
                });
            // Destroying a jthread joins it. This has to happen before Receive, or results would
            // be read while they are still being written.
            workers.clear();
            for (auto& trial : cars)
                trial->Receive();
        }
        std::vector<float> places;
        for (auto& trial : cars)
            places.insert(places.end(), trial->body.localToWorldMatrix, trial->body.localToWorldMatrix + 16);
        return places;
    };
    // Compared without tolerance, number by number: the division among threads must not change
    // even a rounding.
    CHECK(race(1) == race(4));
}

TEST_CASE("no car explodes, falls through or goes mad, however odd it is")
{
    // The fixed seed brings the same series of numbers in every run, so the index of a failed car
    // is enough to find it again. An additional draw anywhere shifts all that follow.
    std::mt19937 random(5);
    // Both ends can occur: the remainder goes from 0 to 9999 and is divided by 9999.
    const auto between = [&](float low, float high) { return low + (high - low) * static_cast<float>(random() % 10000) / 9999; };
    for (int i = 0; i < 1000; ++i)
    {
        INFO("car " << i);
        TrialSetup setup;
        setup.mass = between(300, 9000);
        // Springs and dampers grow with the mass, so that a car of 9000 kg does not simply sink
        // through. For damping, 1100 kg counts as 1 and 2200 kg as 2.
        setup.stiffness = setup.mass * between(15, 120);
        setup.damping = setup.mass / 1100 * between(0.2f, 3);
        setup.friction = between(0.3f, 3);
        setup.torque = between(30, 1500);
        setup.gearType = static_cast<int>(random() % 10);
        setup.tyreType = static_cast<int>(random() % 5);
        setup.tractionControl = random() % 2;
        setup.brakeTorque = between(500, 20000);
        if (random() % 4 == 0)
        {
            setup.boxMin = {-0.5f, -0.5f, -0.5f};   // the box that nobody filled in
            setup.boxMax = {0.5f, 0.5f, 0.5f};
        }
        // Cars with an even number get a flat road, the others hills of random size.
        const float hills = i % 2 ? between(0, 3) : 0;
        TrialCar trial(setup, Hills(hills));
        RZ_CarSetIntegrationSteps(trial.car, random() % 2 ? 3 : 6);
        RZ_CarSetSimModeTraffic(trial.car, random() % 2);
        // About one car in eight has to do without one of its wheels.
        if (random() % 8 == 0)
            RZ_WheelSetEnable(RZ_CarGetWheel(trial.car, random() % 4), false);
        // The z part is 1 against 0.3 at most for the others, so the car points roughly forward,
        // with its nose up or down a little.
        trial.Place({0, between(0.2f, 4), 0}, Normalized({between(-0.3f, 0.3f), between(-0.3f, 0.3f), 1}, {0, 0, 1}));
        trial.body.velocity = {between(-30, 30), between(-5, 5), between(-20, 90)};
        trial.body.angularVelocity = {between(-1, 1), between(-4, 4), between(-1, 1)};
        const float start = Length(trial.body.velocity);

        // Height above the ground right below the car, not above zero, since hills move the ground
        // up and down.
        const auto height = [&] { return trial.Position().y - HillHeight(hills, trial.Position()); };
        float fastest = 0;
        // Stops when the car's up axis leans by more than about 53 degrees, where its y falls to
        // 0.6.
        for (int step = 0; step < 250 && trial.Axis(1).y > 0.6f; ++step)   // on its side, a car lies on its body
        {
            const float heightBefore = height();
            RZ_CarSetAccel(trial.car, between(0, 1));
            RZ_CarSetBrake(trial.car, random() % 3 == 0);
            RZ_CarSetHandBrake(trial.car, random() % 5 == 0);
            RZ_CarSteerAssistent2(trial.car, between(-1, 1), trial.lock, trial.step, true);
            trial.Step();
            fastest = std::max(fastest, Length(trial.body.velocity));
            // No spring takes a crash into a hillside at 10 m/s. That is for the body, which a trial car does not have.
            if (heightBefore >= 0 && height() < 0 && heightBefore - height() > 10 * trial.step)
                break;
        }
        // The checks also hold for a car whose run was cut short. Finite numbers come first, as
        // REQUIRE ends the test there.
        REQUIRE(IsFinite(trial.Position()));
        REQUIRE(std::isfinite(RZ_CarGetRPM(trial.car)));
        CHECK(height() > -1.2f);
        // Compared with the speed at the start, which is itself random and may be above 90 m/s.
        CHECK(fastest < start + 70);
        CHECK(Length(trial.body.angularVelocity) < 60);
    }
}

TEST_CASE("wheels of both sides roll forward, and stand on the road")
{
    TrialCar trial;
    trial.Roll(5);
    for (int slot = 0; slot < 2; ++slot)
    {
        INFO("wheel " << slot);
        RezoWheel* wheel = RZ_CarGetWheel(trial.car, slot);
        // Turns a vector by the wheel's rotation, as q * v * q⁻¹. For a unit quaternion the
        // inverse is just the negated x, y and z.
        const auto turned = [&](const Vec3& v)
        {
            Vec3    position;
            RZ_Quat q;
            RZ_WheelGetLocalPositionAndRotation(wheel, position, q);
            const RZ_Quat r = Multiply(Multiply(q, {v.x, v.y, v.z, 0}), {-q.x, -q.y, -q.z, q.w});
            return Vec3{r.x, r.y, r.z};
        };
        CHECK(turned({1, 0, 0}).x == doctest::Approx(slot == 0 ? -1 : 1));   // the left wheel's model looks the other way
        // The tread that is on top moves forward.
        RZ_WheelSetRollAngle(wheel, 0);
        // The angle was set to zero, so this is the point on top before the wheel rolls.
        const float before = turned({0, 1, 0}).z;
        trial.Step();
        // For a unit vector that starts upright, z is the sine of the angle turned; 0.05 is about
        // 3 degrees. On the mirrored left wheel the roll has to be applied the other way round to
        // pass.
        CHECK(turned({0, 1, 0}).z > before + 0.05f);

        Vec3    position;
        RZ_Quat rotation;
        RZ_WheelGetLocalPositionAndRotation(wheel, position, rotation);
        // Height of the body plus the wheel's place in it, less the radius, is the bottom of the
        // tyre. It may be about 2 cm off the road.
        CHECK(trial.Position().y + position.y - RZ_WheelGetRadius(wheel) == doctest::Approx(0).epsilon(0.02));
        // Rolling without slip means speed divided by radius, with the same sign on both sides: a
        // radius of 0.3 m would give 16.7 rad/s at 5 m/s.
        CHECK(RZ_WheelGetW(wheel) == doctest::Approx(5 / RZ_WheelGetRadius(wheel)).epsilon(0.05));
    }
}
