// A wheel's talk with the outside: its ray, the ground under it, its pose.
#include "rezo/RezoCar.h"

const RezoMaterial& RezoWheel::Ground() const
{
    static const RezoMaterial asphalt;
    // The life number must still equal the one stored with the ray result. A material that was
    // destroyed, or whose number has changed since, counts as plain asphalt although the pointer
    // is not null.
    return material && material->alive && material->life == materialLife ? *material : asphalt;
}

bool RZ_WheelIsEnabled(const RezoWheel* wheel)
{
    return wheel && wheel->enabled;
}

// Disabling clears the three flags at once, so the patch, user data and smoke calls report nothing
// without waiting for a simulation step. Enabling sets no flag: ground must first come from a new
// ray result.
void RZ_WheelSetEnable(RezoWheel* wheel, bool enabled)
{
    if (!wheel)
        return;
    wheel->enabled = enabled;
    if (!enabled)
        wheel->hasGround = wheel->hasPatch = wheel->smokes = false;
}

void RZ_WheelGetTopPos(const RezoWheel* wheel, RZ_Vec3& position)
{
    position = wheel ? wheel->topPosition : Vec3{};
}

void RZ_WheelSetTopPos(RezoWheel* wheel, const RZ_Vec3& position)
{
    if (wheel && IsFinite(position))
        wheel->topPosition = position;
}

bool RZ_WheelGetRayTraceInfo(const RezoWheel* wheel, RZ_Vec3& origin, RZ_Vec3& direction, float& distance)
{
    // Cleared first, so that a refused call still leaves defined values.
    origin = direction = {};
    distance = 0;
    if (!wheel || !wheel->enabled)
        return false;
    const RezoBody& body = wheel->car->body;
    // The ray starts one radius above the top position and ends one radius below the wheel centre
    // at full spring length. With radius 0.3 and spring 0.2 it is 0.8 long and reaches 0.3 + 0.2 =
    // 0.5 below the top position.
    origin = body.LocalPointToWorld(wheel->topPosition) + body.up * wheel->radius;
    direction = -body.up;
    distance = 2 * wheel->radius + wheel->maxSpringLen;
    return true;
}

void RZ_WheelSetRayTraceRes(RezoWheel* wheel, bool missed, const RayTraceInfo& info)
{
    if (!wheel)
        return;
    // How far away the ground is shows in the step: a tracer may report hits well beyond the ray.
    wheel->hasGround = !missed && IsFinite(info.target) && IsFinite(info.normal) && Dot(info.normal, info.normal) > 0.25f;
    // After a miss the old point, normal and material stay stored; hasGround alone tells that they
    // no longer count.
    if (!wheel->hasGround)
        return;
    wheel->groundPoint = info.target;
    // The test above lets through normals longer than 0.5, so the length is brought to 1 here.
    wheel->groundNormal = Normalized(info.normal, {0, 1, 0});
    wheel->material = info.material;
    // Ground() compares this number later, so it must be stored together with the pointer.
    wheel->materialLife = info.material ? info.material->life : 0;
    wheel->userData = info.userdata;
}

bool RZ_WheelHasPatch(const RezoWheel* wheel)
{
    return wheel && wheel->hasPatch;
}

bool RZ_WheelGetPatch(const RezoWheel* wheel, RZ_Vec3& left, RZ_Vec3& right, RZ_Vec3& center, RZ_Vec3& normal)
{
    left = right = center = normal = {};
    if (!wheel || !wheel->hasPatch)
        return false;
    center = wheel->patchCenter;
    normal = wheel->patchNormal;
    // The ends lie half a width to either side of the centre: 0.1 each for a width of 0.2.
    left = center - wheel->patchRight * (wheel->width / 2);
    right = center + wheel->patchRight * (wheel->width / 2);
    return true;
}

// From the car's axes to those of the turning wheel.
static Vec3 ToWheel(const RezoWheel& wheel, const Vec3& v)
{
    // For a left-handed wheel x and z both change sign, which is a half turn about y. It matches
    // the turn by pi in RZ_WheelGetLocalPositionAndRotation, so change the two together. The lean
    // about z is left out here.
    const float side = wheel.leftHanded ? -1 : 1;
    const float sine = std::sin(wheel.steerAngle);
    const float cosine = std::cos(wheel.steerAngle);
    const Vec3  steered = {side * (v.x * cosine + v.z * sine), v.y, side * (v.z * cosine - v.x * sine)};
    const float turnSine = std::sin(wheel.rollAngle);
    const float turnCosine = std::cos(wheel.rollAngle);
    return {steered.x, steered.y * turnCosine + steered.z * turnSine, steered.z * turnCosine - steered.y * turnSine};
}

bool RZ_WheelGetDeform(const RezoWheel* wheel, RZ_Vec3& patchCenter, RZ_Vec3& lateral, RZ_Vec3& longitudinal, RZ_Plane& ground)
{
    patchCenter = lateral = longitudinal = {};
    ground = {};
    if (!wheel || !wheel->hasPatch)
        return false;
    constexpr float sidewall = 1.f / 180000;   // m/N, how far forces push the tread aside
    const RezoBody& body = wheel->car->body;
    // The loaded radius: 0.3 with a deflection of 0.02 leaves 0.28. It places both the patch
    // centre and the ground plane.
    const float     height = wheel->radius - wheel->deflection;
    // Straight below the axle before rolling. After a quarter turn of rollAngle, (0, -0.28, 0)
    // comes out as (0, 0, 0.28).
    patchCenter = ToWheel(*wheel, {0, -height, 0});
    // Forces become shifts in metres: 1800 N push the tread 0.01 m aside.
    lateral = ToWheel(*wheel, body.ToLocal(wheel->latForce) * sidewall);
    longitudinal = ToWheel(*wheel, body.ToLocal(wheel->longForce) * sidewall);
    ground.normal = ToWheel(*wheel, body.ToLocal(wheel->patchNormal));
    // The sign fits a plane where normal · p + distance = 0: with an upright normal the patch
    // centre gives -0.28 + 0.28.
    ground.distance = height;
    return true;
}

bool RZ_WheelGetUserData(const RezoWheel* wheel, int& userData)
{
    const bool has = wheel && wheel->hasPatch;
    // A stored value may itself be 0, so only the return value tells whether there is a patch.
    userData = has ? wheel->userData : 0;
    return has;
}

int RZ_WheelGetSurfaceType(const RezoWheel* wheel)
{
    return wheel && wheel->hasPatch ? wheel->Ground().type : 0;
}

RezoMaterial* RZ_WheelGetPatchMaterial(const RezoWheel* wheel)
{
    // Comparing addresses finds out whether Ground() fell back to asphalt. The answer is then
    // null, while RZ_WheelGetSurfaceType still gives the asphalt's type.
    return wheel && wheel->hasPatch && &wheel->Ground() == wheel->material ? wheel->material : nullptr;
}

bool RZ_WheelGetSmoke(const RezoWheel* wheel)
{
    return wheel && wheel->smokes;
}

void RZ_WheelGetSmokeVel(const RezoWheel* wheel, RZ_Vec3& velocity)
{
    velocity = wheel ? wheel->smokeVelocity : Vec3{};
}

void RZ_WheelGetLongForce(const RezoWheel* wheel, RZ_Vec3& force)
{
    force = wheel ? wheel->longForce : Vec3{};
}

void RZ_WheelGetLatForce(const RezoWheel* wheel, RZ_Vec3& force)
{
    force = wheel ? wheel->latForce : Vec3{};
}

void RZ_WheelGetVertForce(const RezoWheel* wheel, RZ_Vec3& force)
{
    force = wheel ? wheel->vertForce : Vec3{};
}

float RZ_WheelGetSA(const RezoWheel* wheel)
{
    // The wheel stores the tangent of its slip angle, so a stored 1 reads as 45 degrees.
    return wheel ? std::atan(wheel->slipTangent) / degree : 0;
}

void RZ_WheelGetLocalPositionAndRotation(const RezoWheel* wheel, RZ_Vec3& position, RZ_Quat& rotation)
{
    position = {};
    rotation = {};
    if (!wheel)
        return;
    // Mirrors offset and lean, so that equal camber tilts wheels left and right of the body's
    // centre in opposite ways.
    const float side = wheel->topPosition.x < wheel->car->body.localCenter.x ? -1 : 1;
    position = wheel->topPosition;
    position.x -= side * wheel->deformOffset;
    position.y -= wheel->extension + wheel->deflection;

    // A positive turn about z lifts the right side, so the top leans left.
    const float lean = side * (wheel->camber * degree - wheel->deformAngle);
    rotation = Multiply(Rotation({0, 1, 0}, -wheel->steerAngle), Rotation({0, 0, 1}, -lean));
    if (wheel->leftHanded)
        rotation = Multiply(rotation, Rotation({0, 1, 0}, pi));
    // Rolling comes last, after steering, lean and half turn, so that the wheel spins about its
    // own tilted axle.
    rotation = Multiply(rotation, Rotation({1, 0, 0}, wheel->rollAngle));
}
