// A car and what it tows. Each takes its own step; then the hitch adds to the impulses of both.
#include "rezo/RezoCar.h"

#include <algorithm>

void Unhitch(RezoCar& car)
{
    RZ_CarSetTrailerJoint(&car, {});
    RZ_CarSetTrailerJoint(car.towedBy, {});
}

void RZ_CarSetTrailerJoint(RezoCar* car, const TrailerJoint& joint)
{
    if (!car)
        return;
    for (const RezoCar* ahead = car; ahead; ahead = ahead->towedBy)
        if (ahead == joint.trailer)
            return;
    if (car->hitch.trailer)
        car->hitch.trailer->towedBy = nullptr;
    if (joint.trailer)
    {
        RZ_CarSetTrailerJoint(joint.trailer->towedBy, {});
        joint.trailer->towedBy = car;
    }
    car->hitch = joint;
}

namespace
{
// One of the two cars at a hitch.
struct HitchEnd
{
    RezoCar& car;
    RezoBody start;     // before the step; from there the game moves the body with its new speed
    Vec3     arm;       // of the hitch from the centre of mass, world axes

    HitchEnd(RezoCar& car, const Vec3& joint) : car(car), start(car.body), arm(start.ToWorld(joint - start.localCenter)) {}

    Vec3 Velocity() const { return car.body.velocity + Cross(car.body.spin, arm); }

    Vec3 SpinFrom(const Vec3& angularImpulse) const
    {
        const Vec3 local = start.ToLocal(angularImpulse);
        const auto over = [](float impulse, float inertia) { return inertia > 1e-3f ? impulse / inertia : 0; };
        const Inertia& inertia = start.inertia;
        return start.ToWorld({over(local.x, inertia.Ixx), over(local.y, inertia.Iyy), over(local.z, inertia.Izz)});
    }

    // m/s that the hitch gains in this direction for each N s.
    float Yield(const Vec3& direction) const
    {
        const Vec3 lever = Cross(arm, direction);
        return 1 / start.mass + Dot(lever, SpinFrom(lever));
    }

    void Turn(const Vec3& angularImpulse)
    {
        car.body.spin += SpinFrom(angularImpulse);
        car.angularImpulse += angularImpulse;
    }

    void Push(const Vec3& impulse)
    {
        car.body.velocity += impulse * (1 / start.mass);
        car.impulse += impulse;
        Turn(Cross(arm, impulse));
    }
};
}

// Spring and damper along one direction, solved for the speeds after the step so that no stiffness makes them shake.
// given: N s that earlier rounds of this step have passed on.
static void PullHitch(HitchEnd& ahead, HitchEnd& behind, const Vec3& direction, float& given, float dt)
{
    const TrailerJoint& joint = ahead.car.hitch;
    const float gap = Dot(ahead.start.position + ahead.arm - behind.start.position - behind.arm, direction);
    const float opening = Dot(ahead.Velocity() - behind.Velocity(), direction);
    const float firmness = dt * (joint.damper + dt * joint.spring);
    const float yield = ahead.Yield(direction) + behind.Yield(direction);
    const float more = (dt * joint.spring * gap + firmness * opening - given) / (1 + firmness * yield);
    given += more;
    behind.Push(direction * more);
    ahead.Push(direction * -more);
}

// angle: radians that the trailer is turned about the axis against the car.
static void StopAtLimit(HitchEnd& ahead, HitchEnd& behind, const Vec3& axis, float angle, float limit, float dt)
{
    constexpr float comesBack = 0.2f;      // share of the way beyond the limit, in each step
    const auto  fastest = [dt](float room) { return (room > 0 ? room : comesBack * room) / dt; };
    const float turning = Dot(behind.car.body.spin - ahead.car.body.spin, axis);
    const float tooFast = turning - Clamp(turning, -fastest(limit + angle), fastest(limit - angle));
    const float yield = Dot(axis, ahead.SpinFrom(axis) + behind.SpinFrom(axis));
    if (yield <= 0)
        return;
    behind.Turn(axis * (-tooFast / yield));
    ahead.Turn(axis * (tooFast / yield));
}

void StepWithTrailers(RezoCar& car, float dt, float rcpDt)
{
    const TrailerJoint& joint = car.hitch;
    if (!joint.trailer || !joint.trailer->active)
        return StepAlone(car, dt, rcpDt);

    HitchEnd ahead(car, joint.loc1);
    HitchEnd behind(*joint.trailer, joint.loc2);
    StepAlone(car, dt, rcpDt);
    StepWithTrailers(behind.car, dt, rcpDt);

    const RezoBody& first = ahead.start;
    const RezoBody& second = behind.start;
    const float swing = std::atan2(Dot(second.front, first.right), Dot(second.front, first.front));
    const float roll = std::asin(Clamp(Dot(second.right, first.up), -1, 1));
    const float pitch = -std::asin(Clamp(Dot(second.front, first.up), -1, 1));
    Vec3 given;
    for (int round = 0; round < std::max(1, JointIterationsOf(car)); ++round)
    {
        StopAtLimit(ahead, behind, first.up, swing, joint.horAngLimit, dt);
        StopAtLimit(ahead, behind, second.front, roll, joint.screwAngLimit, dt);
        StopAtLimit(ahead, behind, second.right, pitch, joint.hillAngLimit, dt);
        PullHitch(ahead, behind, first.right, given.x, dt);
        PullHitch(ahead, behind, first.up, given.y, dt);
        PullHitch(ahead, behind, first.front, given.z, dt);
    }
}
