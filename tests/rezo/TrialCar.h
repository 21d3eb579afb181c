// A car on a proving ground: the least rigid body that can carry the car dynamics, and a ground to drive on.
// Used by the tests and by the programs in tools/bench.
#pragma once

#include "rezo/RezoMath.h"
#include <functional>

// SportsCar fills this with designated initialisers, which C++ wants in declared order, so a field
// moved here must move there too. TrialCar::Apply passes the values on once, at construction;
// changing a setup afterwards does nothing to the car.
struct TrialSetup
{
    float mass = 1100;
    Vec3  boxMin = {-0.87f, 0.15f, -2.15f};
    Vec3  boxMax = {0.87f, 1.4f, 2.15f};
    float track = 1.5f;
    float frontAxle = 1.3f;           // metres ahead of the car's origin
    float rearAxle = -1.3f;
    float stiffness = 45000;
    float torque = 120;
    float torqueRPM = 3400;
    float revLimiter = 8000;
    int   gearType = RZ_GEAR_FRONT;
    int   tyreType = RZ_TYRE_SPORT;
    float friction = 1;
    float brakeTorque = 2000;
    float gearUpRPM = 3800;
    float gearDownRPM = 2300;
    float finalDrive = 3.9f;
    float downforce = 10;
    float damping = 1;                // times the usual values
    bool  tractionControl = false;
};

// Fields not named here keep the defaults of TrialSetup, among them track, axles, tyres and
// friction.
inline TrialSetup SportsCar()
{
    return {.mass = 1450, .stiffness = 65000, .torque = 430, .torqueRPM = 4600, .revLimiter = 7400, .gearType = RZ_GEAR_REAR,
            .brakeTorque = 3200, .gearUpRPM = 7000, .gearDownRPM = 3600, .finalDrive = 3.6f, .downforce = 30, .damping = 1.5f,
            .tractionControl = true};
}

// A miss can be written as {.hit = false}: the other fields keep their defaults, and Send still
// hands them to the wheel.
struct Hit
{
    bool          hit = true;
    Vec3          point;
    Vec3          normal = {0, 1, 0};
    RezoMaterial* material = nullptr;
};

using Ground = std::function<Hit(const Vec3& origin, const Vec3& direction)>;

// A plane through a point; hits count at any distance, as the road's own tracer reports them.
inline Ground Plane(Vec3 normal = {0, 1, 0}, RezoMaterial* material = nullptr)
{
    // The captures are copies, so the function can outlive this call, but the material is only a
    // pointer and must live as long as the function is used.
    return [=](const Vec3& origin, const Vec3& direction) -> Hit
    {
        // The plane goes through the world origin. From height 1 looking straight down, facing is
        // -1 and way is 1; from 0.5 below, way is -0.5 and counts as a miss. Rays nearly parallel
        // to the plane leave before the division.
        const float facing = Dot(normal, direction);
        if (std::fabs(facing) < 1e-4f)
            return {.hit = false};
        const float way = -Dot(normal, origin) / facing;
        return {way > 0, origin + direction * way, normal, material};
    };
}

// Hills of the given height, one every 70 metres.
inline float HillHeight(float height, const Vec3& at) { return height * std::sin(at.x * 0.09f) * std::sin(at.z * 0.09f); }

inline Ground Hills(float height)
{
    return [=](const Vec3& origin, const Vec3& direction) -> Hit
    {
        const auto over = [&](const Vec3& at) { return at.y - HillHeight(height, at); };
        // Level, rising and very flat rays miss, which keeps the divisor below at 0.1 or more. A
        // start under the surface misses as well.
        if (direction.y > -0.1f || over(origin) < 0)
            return {.hit = false};
        // Each round moves along the ray by the height still left, as if the ground were level. A
        // vertical ray 2 m above the hill arrives in the first round; a slanted one needs more, as
        // the height changes under it.
        Vec3 point = origin;
        for (int i = 0; i < 8; ++i)
            point += direction * (over(point) / -direction.y);
        // The slope is measured over 0.1 m. A rise of 0.01 eastwards and none northwards gives
        // (-0.01, 0.1, 0) before scaling, so the normal leans downhill.
        const float east = HillHeight(height, point + Vec3{0.1f, 0, 0}) - HillHeight(height, point);
        const float north = HillHeight(height, point + Vec3{0, 0, 0.1f}) - HillHeight(height, point);
        return {true, point, Normalized({-east, 0.1f, -north}, {0, 1, 0})};
    };
}

class TrialCar
{
public:
    static constexpr float step = 0.02f;

    // Must stay declared before car: members are initialised in this order, and the car is made
    // from the manager.
    RezoManager*  manager = RZ_CreateManager();
    RezoCar*      car = RZ_CreateCar(manager);
    RigidBodyDesc body;
    Ground        ground;
    float         lock = 30 * degree;

    explicit TrialCar(const TrialSetup& setup = {}, Ground ground = Plane()) : ground(std::move(ground)) { Apply(setup); }
    // A copy would hold the same manager and destroy it a second time.
    TrialCar(const TrialCar&) = delete;
    ~TrialCar() { RZ_DestroyManager(manager); }

    Vec3 Position() const { return {body.localToWorldMatrix[12], body.localToWorldMatrix[13], body.localToWorldMatrix[14]}; }
    // The matrix is stored in columns of four floats: 0 is right, 1 up, 2 front, and the fourth
    // holds the position.
    Vec3 Axis(int column) const
    {
        const float* m = body.localToWorldMatrix + 4 * column;
        return {m[0], m[1], m[2]};
    }
    float Speed() const { return Dot(body.velocity, Axis(2)); }
    // Degrees between where the car points and where it goes, positive when the nose points left.
    float BodySlip() const { return std::atan2(Dot(body.velocity, Axis(0)), Speed()) / degree; }

    // Front is used as given and must have unit length. Up need not be square to it: right is
    // taken from both, then up is rebuilt from front and right. Velocities stay as they were.
    void Place(const Vec3& position, const Vec3& front = {0, 0, 1}, const Vec3& up = {0, 1, 0})
    {
        const Vec3 right = Normalized(Cross(up, front), {1, 0, 0});
        SetPose(position, right, Cross(front, right), front);
    }

    // Already rolling: wheels and engine turn as they should.
    void Roll(float speed)
    {
        body.velocity = Axis(2) * speed;
        body.angularVelocity = {};
        // These are 120 full steps, 2.4 s, so the car also travels: at 20 m/s it ends about 48 m
        // ahead of where it was placed.
        for (int i = 0; i < 120; ++i)
        {
            RZ_CarSetAccel(car, 0.2f);
            Step();
            // Forward speed is put back after each step and sideways drift dropped, while the
            // vertical part is kept so that the body can still settle on its springs.
            body.velocity = Axis(2) * speed + Axis(1) * Dot(body.velocity, Axis(1));
        }
        RZ_CarSetAccel(car, 0);
    }

    void Send()
    {
        RZ_CarSetRigidBody(car, body);
        // Apply enables only the first four wheels; the other slots are skipped. The ray variables
        // have no value until the call has filled them, so they may be used only after this test.
        for (int i = 0; i < 8; ++i)
        {
            RezoWheel* wheel = RZ_CarGetWheel(car, i);
            Vec3  origin;
            Vec3  direction;
            float distance;
            if (!RZ_WheelIsEnabled(wheel) || !RZ_WheelGetRayTraceInfo(wheel, origin, direction, distance))
                continue;
            const Hit hit = ground(origin, direction);
            // The second argument is true for a miss, the opposite of Hit::hit.
            RZ_WheelSetRayTraceRes(wheel, !hit.hit, {.target = hit.point, .normal = hit.normal, .material = hit.material});
        }
    }

    // Turns the totals of the last RZ_ProcessCar into motion. They are impulses, so they are not
    // multiplied by the step, and no gravity is added here. Speeds change first, and the pose then
    // moves with the new speeds.
    void Receive()
    {
        Vec3 impulse;
        Vec3 angular;
        RZ_CarGetTotals(car, impulse, angular);
        // The inertia is known along the car's own axes only, so the angular impulse is split
        // along them, divided, and put together again in world space.
        const Vec3 turn = {Dot(angular, Axis(0)) / body.inertia.Ixx, Dot(angular, Axis(1)) / body.inertia.Iyy,
                           Dot(angular, Axis(2)) / body.inertia.Izz};
        body.velocity += impulse * (1 / body.mass);
        body.angularVelocity += Axis(0) * turn.x + Axis(1) * turn.y + Axis(2) * turn.z;

        // The centre of mass is what moves and what the body turns about. The car's origin is
        // found from it at the end, through the turned axes.
        const Vec3  center = Center() + body.velocity * step;
        const float angle = Length(body.angularVelocity) * step;
        // Without rotation the axis is arbitrary, but the angle is 0 and turned() returns its
        // argument unchanged.
        const Vec3  axis = Normalized(body.angularVelocity, {0, 1, 0});
        const auto  turned = [&](const Vec3& v)
        {
            return v * std::cos(angle) + Cross(axis, v) * std::sin(angle) + axis * (Dot(axis, v) * (1 - std::cos(angle)));
        };
        // The axes are made square and of unit length again in each step; otherwise rounding would
        // slowly skew the matrix.
        const Vec3 front = Normalized(turned(Axis(2)), {0, 0, 1});
        const Vec3 right = Normalized(Cross(turned(Axis(1)), front), {1, 0, 0});
        const Vec3 up = Cross(front, right);
        const Vec3& c = body.localCenterMass;
        SetPose(center - (right * c.x + up * c.y + front * c.z), right, up, front);
    }

    void Step()
    {
        Send();
        RZ_ProcessCar(car, step, 1 / step);
        Receive();
    }

    // A part of a step counts as a whole one: 1 s makes 50 steps, 0.03 s makes 2.
    void Run(float seconds)
    {
        for (int i = 0; i < seconds / step; ++i)
            Step();
    }

private:
    Vec3 Center() const
    {
        const Vec3& c = body.localCenterMass;
        return Position() + Axis(0) * c.x + Axis(1) * c.y + Axis(2) * c.z;
    }

    void SetPose(const Vec3& position, const Vec3& right, const Vec3& up, const Vec3& front)
    {
        const Vec3 columns[] = {right, up, front, position};
        for (int i = 0; i < 4; ++i)
        {
            body.localToWorldMatrix[4 * i] = columns[i].x;
            body.localToWorldMatrix[4 * i + 1] = columns[i].y;
            body.localToWorldMatrix[4 * i + 2] = columns[i].z;
            // Gives 1 for the position and 0 for the three axes.
            body.localToWorldMatrix[4 * i + 3] = i == 3;
        }
    }

    void Apply(const TrialSetup& setup)
    {
        RZ_CarSetActive(car, true);
        RZ_CarSetIntegrationSteps(car, 6);
        // Tyre types come before the loop, which reads the wheel width to derive radius and mass.
        RZ_CarSetFrontTyreType(car, setup.tyreType, 225, 60);
        RZ_CarSetRearTyreType(car, setup.tyreType, 225, 60);
        for (int i = 0; i < 4; ++i)
        {
            RezoWheel* wheel = RZ_CarGetWheel(car, i);
            const float width = RZ_WheelGetWidth(wheel);
            // Half of a 16 inch rim plus a tyre wall of 60% of the width. A width of 0.225 gives
            // 0.2032 + 0.135 = 0.338 m, and below a mass of about 25.7.
            const float radius = 16 * 0.5f * 0.0254f + width * 0.6f;
            RZ_WheelSetEnable(wheel, true);
            RZ_WheelSetLeftHanded(wheel, i % 2 == 0);
            RZ_WheelSetRadius(wheel, radius);
            RZ_WheelSetMass(wheel, 1000 * radius * radius * width);
            // Odd wheels are on the right, and the first two are in front: with a track of 1.5,
            // wheel 1 sits at x 0.75 on the front axle.
            const float side = (i % 2 ? 0.5f : -0.5f) * setup.track;
            RZ_WheelSetTopPos(wheel, {side, radius + 0.09f, i < 2 ? setup.frontAxle : setup.rearAxle});
            RZ_WheelSetSpringCoef(wheel, setup.stiffness);
            RZ_WheelSetSlowBump(wheel, 4000 * setup.damping);
            RZ_WheelSetFastBump(wheel, 2000 * setup.damping);
            RZ_WheelSetSlowRebound(wheel, 5000 * setup.damping);
            RZ_WheelSetFastRebound(wheel, 4000 * setup.damping);
            RZ_WheelSetFrictionMultiplier(wheel, setup.friction);
        }
        RZ_CarSetEngineMaxTorque(car, setup.torque, setup.torqueRPM);
        RZ_CarSetEngineRevLimiter(car, setup.revLimiter);
        RZ_CarSetGearType(car, setup.gearType);
        RZ_CarSetBrakeTorque(car, setup.brakeTorque);
        RZ_CarSetGearBoxUpLimitRPM(car, setup.gearUpRPM);
        RZ_CarSetGearBoxDownLimitRPM(car, setup.gearDownRPM);
        RZ_CarSetFinaldrive(car, setup.finalDrive);
        RZ_CarSetAeroFrontDownforce(car, setup.downforce);
        RZ_CarSetAeroRearDownforce(car, setup.downforce);
        RZ_CarSetTC(car, setup.tractionControl);

        // Mass, centre of mass, inertia and pose must all be filled in before the body is handed
        // over; Receive later divides by the mass and the inertia.
        const Vec3 size = setup.boxMax - setup.boxMin;
        body.mass = setup.mass;
        RZ_CarCalcCenterMassLocalSpace(car, 50, true, 60, true, 25, setup.boxMin, setup.boxMax, body.localCenterMass);
        RZ_CarCalcInertia(car, setup.mass, size.x, size.y, size.z, body.inertia);
        Place({0, 0, 0});
        RZ_CarSetRigidBody(car, body);
    }
};
