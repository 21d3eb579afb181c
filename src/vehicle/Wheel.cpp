/*
 * Fetches from the Rezo wheel what comes back through output arguments and turns it into the
 * engine's own types. Nothing is cached, so the answers are those of the native wheel at the
 * moment of the call. Where the native call can fail, the result is an empty optional and the
 * unset vectors never reach the caller.
 */
#include "vehicle/Car.h"

static Vector3 Ask(void (*get)(const RezoWheel*, RZ_Vec3&), const RezoWheel* wheel)
{
    RZ_Vec3 answer;
    get(wheel, answer);
    return FromRezo(answer);
}

Vector3 Wheel::topPos() const { return Ask(RZ_WheelGetTopPos, m_native); }
Vector3 Wheel::longForce() const { return Ask(RZ_WheelGetLongForce, m_native); }
Vector3 Wheel::latForce() const { return Ask(RZ_WheelGetLatForce, m_native); }
Vector3 Wheel::vertForce() const { return Ask(RZ_WheelGetVertForce, m_native); }
Vector3 Wheel::smokeVelocity() const { return Ask(RZ_WheelGetSmokeVel, m_native); }

std::optional<WheelPatch> Wheel::GetPatch() const
{
    RZ_Vec3 left, right, center, normal;
    if (!RZ_WheelGetPatch(m_native, left, right, center, normal))
        return {};
    return WheelPatch{FromRezo(left), FromRezo(right), FromRezo(center), FromRezo(normal)};
}

std::optional<WheelDeform> Wheel::GetDeform() const
{
    RZ_Vec3 center, lateral, longitudinal;
    RZ_Plane ground;
    if (!RZ_WheelGetDeform(m_native, center, lateral, longitudinal, ground))
        return {};
    return WheelDeform{FromRezo(center), FromRezo(lateral), FromRezo(longitudinal), FromRezo(ground.normal), ground.distance};
}

std::optional<int> Wheel::GetUserData() const
{
    int userData = 0;
    if (!RZ_WheelGetUserData(m_native, userData))
        return {};
    return userData;
}

void WheelAccessor::Init(Car* owner, int index)
{
    car = owner;
    wheelIndex = index;
}

Wheel WheelAccessor::wheel() const
{
    // Looked up by index at each call, so the accessor holds no handle of its own. Without a car
    // the result is a Wheel whose isValid() is false.
    return car ? car->GetWheel(wheelIndex) : Wheel();
}
