// Set and get calls over a car's stored values.
#include "rezo/RezoCar.h"

#include <algorithm>

// Without an object the getter returns type(), which is zero for numbers and false for bool.
#define RZ_DEFINE_GET(Kind, type, name, field) \
    type RZ_##Kind##Get##name(const Rezo##Kind* from) { return from ? from->field : type(); }
// NaN and infinity leave the old value in place. The cast lets the same check compile for whole
// numbers and bool as well.
#define RZ_DEFINE_PAIR(Kind, type, name, field)              \
    RZ_DEFINE_GET(Kind, type, name, field)                   \
    void RZ_##Kind##Set##name(Rezo##Kind* to, type value)    \
    {                                                        \
        if (to && std::isfinite(static_cast<float>(value)))  \
            to->field = value;                               \
    }
// The property lists also carry an initial value, which these adapters accept and drop.
#define RZ_DEFINE_CAR_PAIR(type, name, field, initial) RZ_DEFINE_PAIR(Car, type, name, field)
#define RZ_DEFINE_WHEEL_PAIR(type, name, field, initial) RZ_DEFINE_PAIR(Wheel, type, name, field)
#define RZ_DEFINE_MATERIAL_PAIR(type, name, field, initial) RZ_DEFINE_PAIR(Material, type, name, field)
// Readouts get no setter.
#define RZ_DEFINE_CAR_READOUT(type, name, field) RZ_DEFINE_GET(Car, type, name, field)
#define RZ_DEFINE_WHEEL_READOUT(type, name, field) RZ_DEFINE_GET(Wheel, type, name, field)

// Each list entry becomes functions here: a car entry named X gives RZ_CarGetX and RZ_CarSetX.
RZ_CAR_PROPERTIES(RZ_DEFINE_CAR_PAIR)
RZ_WHEEL_PROPERTIES(RZ_DEFINE_WHEEL_PAIR)
RZ_MATERIAL_PROPERTIES(RZ_DEFINE_MATERIAL_PAIR)
RZ_CAR_READOUTS(RZ_DEFINE_CAR_READOUT)
RZ_WHEEL_READOUTS(RZ_DEFINE_WHEEL_READOUT)

// ---- Axles ----

static void SetAxleWheels(RezoCar* car, int axle, int left, int right)
{
    // One bad index leaves both wheels as they were. SetTyre relies on this check, since it uses
    // left and right without looking at them again.
    if (!car || left < 0 || left >= wheelCount || right < 0 || right >= wheelCount)
        return;
    car->axles[axle].left = left;
    car->axles[axle].right = right;
}

// Stores the tyre together with what follows from it, so type, width and profile have to change
// through here or the derived values go stale.
static void SetTyre(RezoCar* car, int index, int type, float widthMm, float profilePercent)
{
    if (!car || !std::isfinite(widthMm) || !std::isfinite(profilePercent))
        return;
    RezoAxle& axle = car->axles[index];
    axle.tyreType = type;
    axle.tyreWidth = widthMm;
    axle.tyreProfile = profilePercent;
    // In mm, as the profile is a percentage of the width: 225 with profile 45 gives 101.25.
    axle.sidewall = Clamp(widthMm * profilePercent / 100, 0, 200);
    axle.widthGrip = WidthGrip(widthMm);
    axle.bestSlipAngle = BestSlipAngle(axle.sidewall);
    // Reaches only the wheels that the axle has now, in metres. Choose the axle's wheels before
    // its tyre, or the new wheels keep their old width.
    car->wheels[axle.left].width = car->wheels[axle.right].width = widthMm / 1000;
}

// RZ_AXLES supplies the name and the index. The index goes into car->axles unchecked, so it must
// be a valid one.
#define RZ_DEFINE_AXLE(Axle, index)                                                                                        \
    void  RZ_CarSet##Axle(RezoCar* car, int left, int right) { SetAxleWheels(car, index, left, right); }                   \
    void  RZ_CarSet##Axle##TyreType(RezoCar* car, int type, float width, float profile)                                    \
    {                                                                                                                      \
        SetTyre(car, index, type, width, profile);                                                                         \
    }                                                                                                                      \
    void  RZ_CarSet##Axle##StabSpringCoef(RezoCar* car, float value)                                                       \
    {                                                                                                                      \
        if (car && std::isfinite(value))                                                                                   \
            car->axles[index].stabilizer = value;                                                                          \
    }                                                                                                                      \
    void  RZ_CarSet##Axle##SuspensionType(RezoCar* car, int type)                                                          \
    {                                                                                                                      \
        if (car)                                                                                                           \
            car->axles[index].suspensionType = type;                                                                       \
    }

RZ_AXLES(RZ_DEFINE_AXLE)

static void SetStab(RezoCar* car, int first, int last, float longitudinal, float lateral)
{
    // The null check sits in the loop condition. Unlike the other setters, a broken value does not
    // keep the old one but counts as 0, and so does a negative one.
    for (int i = first; car && i <= last; ++i)
    {
        car->axles[i].longStab = std::isfinite(longitudinal) ? std::max(0.f, longitudinal) : 0;
        car->axles[i].latStab = std::isfinite(lateral) ? std::max(0.f, lateral) : 0;
    }
}

void RZ_CarSetFrontSuspStabPar(RezoCar* car, float longitudinal, float lateral) { SetStab(car, 0, 0, longitudinal, lateral); }
// One pair of values serves axles 1 to 3.
void RZ_CarSetRearSuspStabPar(RezoCar* car, float longitudinal, float lateral) { SetStab(car, 1, 3, longitudinal, lateral); }

// ---- Engine and clutch ----

void RZ_CarSetEngineMaxTorque(RezoCar* car, float torque, float rpm)
{
    if (car && std::isfinite(torque) && std::isfinite(rpm))
        car->engine.SetMaxTorque(torque, rpm);
}

float RZ_CarGetEngineMaxTorque(const RezoCar* car) { return car ? car->engine.MaxTorque() : 0; }
float RZ_CarGetEngineRPMAtMaxTorque(const RezoCar* car) { return car ? car->engine.MaxTorqueRPM() : 0; }

// A new curve takes three steps in this order: the count, the samples, then Finalize. A sample
// whose index is not below the count is dropped, so samples sent before the count can get lost.
void RZ_CarSetEngineTorqueCurveNumSamples(RezoCar* car, int count)
{
    if (car)
        car->engine.SetSampleCount(count);
}

void RZ_CarSetEngineTorqueCurveSample(RezoCar* car, int index, float rpm, float torque)
{
    if (car && std::isfinite(rpm) && std::isfinite(torque))
        car->engine.SetSample(index, rpm, torque);
}

void RZ_CarSetEngineTorqueCurveFinalize(RezoCar* car)
{
    if (car)
        car->engine.ApplySamples();
}

void RZ_CarSetEngineTurboParams(RezoCar* car, float maxPressure)
{
    // Needs no check for NaN: SetTurbo turns it into 0, as it does a negative pressure.
    if (car)
        car->engine.SetTurbo(maxPressure);
}

void RZ_CarGetEngineTurboParams(const RezoCar* car, float& maxPressure, float& pressure, float& blowOff)
{
    maxPressure = car ? car->engine.MaxPressure() : 0;
    pressure = car ? car->turboPressure : 0;
    blowOff = car ? car->blowOff : 0;
}

void RZ_CarSetClutchMapCurveNumSamples(RezoCar* car, int count)
{
    // Goes to a pending set, so the clutch keeps using its present map until Finalize.
    if (car)
        car->pendingClutchSamples = std::clamp(count, 0, maxClutchSamples);
}

void RZ_CarSetClutchMapCurveSample(RezoCar* car, int index, float pedal, float remapped)
{
    if (car && index >= 0 && index < car->pendingClutchSamples && std::isfinite(pedal) && std::isfinite(remapped))
        car->pendingClutch[index] = {pedal, remapped};
}

void RZ_CarSetClutchMapCurveFinalize(RezoCar* car)
{
    if (!car)
        return;
    // Only the copy is sorted. The pending samples keep their indices, so one of them can be
    // replaced and the map finalized again.
    car->clutchSampleCount = car->pendingClutchSamples;
    std::copy_n(car->pendingClutch, car->clutchSampleCount, car->clutchMap);
    std::stable_sort(car->clutchMap, car->clutchMap + car->clutchSampleCount, [](auto& a, auto& b) { return a.x < b.x; });
}

float RZ_CarGetClutchMap(const RezoCar* car, float pedal)
{
    if (!car)
        return 0;
    // SampledValue reads the first sample at once and must not be called with none; without a map
    // the pedal passes unchanged. With samples (0, 0), (0.5, 0.2) and (1, 1), a pedal at 0.75
    // gives 0.6, and SetClutch leaves 0.4 of the clutch's torque.
    return car->clutchSampleCount > 0 ? SampledValue(car->clutchMap, car->clutchSampleCount, pedal) : pedal;
}

float RZ_CarGetRPM(const RezoCar* car) { return car ? car->engineSpeed * rpmPerRadian : 0; }

void RZ_CarSetRPM(RezoCar* car, float rpm)
{
    if (!car || !std::isfinite(rpm))
        return;
    car->engineSpeed = std::max(0.f, rpm) / rpmPerRadian;
    // Starts or stops the engine at once, without the starter. The limit is the one below which
    // RunEngineState would stop it again in the next step.
    car->running = car->ignition && rpm >= car->cutRPM;
}

void RZ_CarShutdownEngine(RezoCar* car)
{
    if (!car)
        return;
    car->running = false;
    car->engineSpeed = 0;
}

bool RZ_CarIsEngineWorks(const RezoCar* car) { return car && car->running; }

// ---- Gears ----

void RZ_CarSetNumGears(RezoCar* car, int count)
{
    if (!car)
        return;
    car->gearCount = std::clamp(count, 1, maxGears);
    // A car in a gear that no longer exists drops to the highest one left, without the delay of a
    // shift. Neutral and reverse stay.
    car->gear = std::min(car->gear, car->gearCount);
}

int RZ_CarGetNumGears(const RezoCar* car) { return car ? car->gearCount : 0; }

void RZ_CarSetGearRatio(RezoCar* car, int index, float ratio)
{
    // maxGears itself is a valid index, so the array must hold one more ratio than maxGears.
    if (car && index >= 0 && index <= maxGears && std::isfinite(ratio))
        car->gearRatios[index] = ratio;
}

int  RZ_CarGetGear(const RezoCar* car) { return car ? car->gear : 0; }
bool RZ_CarIsShifting(const RezoCar* car) { return car && car->shiftLeft > 0; }

void RZ_CarSetGear(RezoCar* car, int gear)
{
    // StartShift limits the gear to -1..gearCount and ignores the gear that is already in, so
    // shifting up from the top gear or down from reverse changes nothing and costs no delay.
    if (car)
        StartShift(*car, gear);
}

void RZ_CarGearUp(RezoCar* car) { RZ_CarSetGear(car, RZ_CarGetGear(car) + 1); }
void RZ_CarGearDown(RezoCar* car) { RZ_CarSetGear(car, RZ_CarGetGear(car) - 1); }

void RZ_CarResetTransmission(RezoCar* car)
{
    if (!car)
        return;
    car->gear = 1;
    car->shiftLeft = car->limiterTime = 0;
    // Counts as a shift one second ago, so the automatic box need not wait out its 0.3 s plus the
    // shifting delay, as long as that delay is at most 0.7 s.
    car->sinceShift = 1;
    car->clutch = 0;
}

// ---- Body ----

void RZ_CarSetIntegrationSteps(RezoCar* car, int steps)
{
    if (car)
        car->integrationSteps = std::clamp(steps, 1, 100);
}

void RZ_CarCalcCenterMassLocalSpace(const RezoCar* car, float rightPercent, bool rightFromWheels, float frontPercent,
                                    bool frontFromWheels, float upPercent, const RZ_Vec3& boxMin, const RZ_Vec3& boxMax,
                                    RZ_Vec3& center)
{
    center = {};
    if (!car)
        return;
    // Each percentage runs from boxMin to boxMax: with x from -1 to 1, 50 gives 0.
    center = {Mix(boxMin.x, boxMax.x, rightPercent / 100), Mix(boxMin.y, boxMax.y, upPercent / 100),
              Mix(boxMin.z, boxMax.z, frontPercent / 100)};
    // The bounds start inside out, so the first enabled wheel sets both of them.
    Vec3 low = {1e9f, 0, 1e9f};
    Vec3 high = {-1e9f, 0, -1e9f};
    for (const RezoWheel& wheel : car->wheels)
        if (wheel.enabled)
        {
            low = {std::min(low.x, wheel.topPosition.x), 0, std::min(low.z, wheel.topPosition.z)};
            high = {std::max(high.x, wheel.topPosition.x), 0, std::max(high.z, wheel.topPosition.z)};
        }
    // Still inside out means that no wheel is enabled, and the centre taken from the box stands.
    if (high.x < low.x)
        return;
    // The middle between the outermost wheels replaces the percentage on this axis. Height has no
    // such choice and comes from the box.
    if (rightFromWheels)
        center.x = (low.x + high.x) / 2;
    if (frontFromWheels)
        center.z = (low.z + high.z) / 2;
}

void RZ_CarCalcInertia(const RezoCar* car, float mass, float width, float height, float length, Inertia& inertia)
{
    // Inertia of a solid box about its middle, where each axis takes the two sides across it. For
    // 1200 kg, 2 wide, 1.5 high and 4 long the share is 100, which gives 1825, 2000 and 625. The
    // car only decides between this and zero.
    const float share = car ? mass / 12 : 0;
    inertia = {share * (height * height + length * length), share * (width * width + length * length),
               share * (width * width + height * height)};
}

void RZ_CarSetRigidBody(RezoCar* car, const RigidBodyDesc& desc)
{
    if (!car || !(desc.mass > 0))
        return;
    // The matrix is stored axis by axis: right, up, front and origin start at 0, 4, 8 and 12. The
    // fourth number of each group is not read.
    const float* m = desc.localToWorldMatrix;
    const Vec3   right = {m[0], m[1], m[2]};
    const Vec3   up = {m[4], m[5], m[6]};
    const Vec3   front = {m[8], m[9], m[10]};
    const Vec3   origin = {m[12], m[13], m[14]};
    // A broken body is not taken over; the car goes on from where it was.
    if (!IsFinite(right + up + front) || !IsFinite(origin) || !IsFinite(desc.velocity) || !IsFinite(desc.angularVelocity) ||
        !IsFinite(desc.localCenterMass))
        return;
    RezoBody& body = car->body;
    // Normalizing drops any scale in the matrix. The axes and localCenter have to be set before
    // ToWorld is used for the position below.
    body.right = Normalized(right, {1, 0, 0});
    body.up = Normalized(up, {0, 1, 0});
    body.front = Normalized(front, {0, 0, 1});
    body.localCenter = desc.localCenterMass;
    // The body's position is its centre of mass, not the origin of the matrix; RZ_CarGetRigidBody
    // takes the offset off again.
    body.position = origin + body.ToWorld(desc.localCenterMass);
    // A car that was put on the road at speed, or hit hard, must not have to spin its wheels up first.
    const bool thrown = Length(desc.velocity - body.velocity) > 6;
    // Must stay below the comparison above, which needs the velocity from before this call.
    body.velocity = desc.velocity;
    body.spin = desc.angularVelocity;
    body.mass = desc.mass;
    body.inertia = desc.inertia;
    // Wheels get the spin of free rolling at the new forward speed: 20 m/s on a radius of 0.3 m
    // gives about 67 rad/s. Sideways speed adds nothing, and the least radius of 0.05 keeps the
    // division sound.
    if (thrown)
        for (RezoWheel& wheel : car->wheels)
            wheel.spin = Dot(body.velocity, body.front) / std::max(0.05f, wheel.radius);
}

void RZ_CarGetRigidBody(const RezoCar* car, RigidBodyDesc& desc)
{
    desc = {};
    if (!car)
        return;
    const RezoBody& body = car->body;
    const Vec3      origin = body.position - body.ToWorld(body.localCenter);
    const Vec3      columns[] = {body.right, body.up, body.front, origin};
    for (int i = 0; i < 4; ++i)
    {
        desc.localToWorldMatrix[4 * i] = columns[i].x;
        desc.localToWorldMatrix[4 * i + 1] = columns[i].y;
        desc.localToWorldMatrix[4 * i + 2] = columns[i].z;
    }
    // Completes the origin's group. Numbers 3, 7 and 11 keep what the reset at the top gave them.
    desc.localToWorldMatrix[15] = 1;
    desc.mass = body.mass;
    desc.inertia = body.inertia;
    desc.localCenterMass = body.localCenter;
    desc.velocity = body.velocity;
    desc.angularVelocity = body.spin;
}

void RZ_CarGetTotals(const RezoCar* car, RZ_Vec3& impulse, RZ_Vec3& angularImpulse)
{
    // Both results are written even without a car, as zero, so the caller never reads old values;
    // the two velocity getters below do the same.
    impulse = car ? car->impulse : Vec3{};
    angularImpulse = car ? car->angularImpulse : Vec3{};
}

void RZ_CarGetVelocity(const RezoCar* car, RZ_Vec3& velocity) { velocity = car ? car->body.velocity : Vec3{}; }
void RZ_CarGetAngularVelocity(const RezoCar* car, RZ_Vec3& angular) { angular = car ? car->body.spin : Vec3{}; }
