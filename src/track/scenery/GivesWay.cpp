/*
 * Lets things beside the road fall over or run away when a car comes. Enabled things stand in one
 * shared list, and Touch checks those of the given piece against the car's path. It stores the
 * pose of whatever is hit and starts Fall or Run, which goes on frame by frame. The stored pose
 * also marks a thing as used up until OnDisable puts it back.
 */
#include "track/scenery/GivesWay.h"
#include "core/Layers.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Events.h"
#include "track/PositionOnTrack.h"

FastList<GivesWay*>& GivesWay::Live()
{
    static FastList<GivesWay*>& live = *new FastList<GivesWay*>;
    return live;
}

void GivesWay::OnEnable()
{
    m_piece = object().GetInParents<TrackItem>();
    Live().Add(this);
}

void GivesWay::OnDisable()
{
    Live().RemoveSwapBack(this);
    // Stopped before the pose is restored, or the task could go on moving the thing. Clearing
    // m_before lets it be hit again.
    m_moving.Stop();
    if (m_before)
        transform().SetLocalPose(m_before->position, m_before->rotation);
    m_before.reset();
}

Vector3 GivesWay::NearestTo(Vector3 point) const
{
    // Clamped in the thing's own axes, so a long fence is met at its nearest part and not at its
    // middle.
    const Vector3 place = transform().PointFromWorld(point), from = foot.Min(), to = foot.Max();
    return transform().PointToWorld({std::clamp(place.x, from.x, to.x), 0, std::clamp(place.z, from.z, to.z)});
}

void GivesWay::Touch(const TrackItem& piece, const CarState& car, const CarDimensions& size)
{
    constexpr float slowest = 0.5f, highest = 2;               // m/s; metres that a car flies over things
    constexpr float sees = 0.9f, shyness = 1;                  // seconds ahead of a car, and metres beside it, for whoever runs
    const Vector3 velocity(car.velocity.x, 0, car.velocity.z);
    const float speed = Length(velocity);
    // Also keeps the division by speed below away from zero.
    if (speed < slowest)
        return;
    const Vector3 way = velocity / speed, right = Cross(Up, way);
    for (GivesWay* thing : Live())
    {
        if (thing->m_piece != &piece || thing->m_before)
            continue;
        const Vector3 there = thing->NearestTo(car.position) - car.position;
        const float ahead = Dot(there, way), across = Dot(there, right);
        // At 20 m/s a runner notices the car 18 m sooner.
        const float front = size.lengthFront + (thing->runs ? sees * speed : 0);
        const float side = size.width / 2 + (thing->runs ? shyness : 0);
        if (ahead < -size.lengthRear || ahead > front || std::abs(across) > side || std::abs(there.y) > highest)
            continue;
        // Stored before the task starts, because both tasks turn the thing.
        thing->m_before = Place{thing->transform().localPosition(), thing->transform().localRotation()};
        thing->m_moving = thing->runs ? thing->Run(right * Sign(across)) : thing->Fall(way, speed);
    }
}

static void SoundFall(Vector3 place, float speed)
{
    if (const std::shared_ptr<SoundEvent> thud = SoundEvent::Create("event:/GameEvents/Crash/Post"))
    {
        thud->SetPlace(place, {});
        thud->SetParameter("Velocity", speed);
        thud->Start();
    }
}

// As fast as the car comes over it, and over its long side: a fence that is grazed does not stand up on its end.
Task GivesWay::Fall(Vector3 way, float speed)
{
    constexpr float lying = 86, slowest = 4;                   // degrees, m/s
    SoundFall(transform().position(), speed);
    const Quaternion upright = transform().rotation();
    // Dividing by the size favours the thin side. For extents of 3 and 0.1, a push of (0.9, 0.44)
    // becomes about (0.3, 2.9), so the fence tips across its length. The 0.05 avoids dividing by
    // zero.
    const Vector3 push = transform().DirectionFromWorld(way) / (foot.extents + 0.05f);
    const Vector3 axis = Normalize(Cross(Up, transform().DirectionToWorld({push.x, 0, push.z})));
    for (float angle = 0; angle < lying;)
    {
        // The top moves about as fast as the car: 10 m/s at a height of 2 m is 5 radians a second,
        // and it lies after 0.3 seconds.
        angle = std::min(angle + std::max(speed, slowest) / height * RadToDeg * Time::Delta(), lying);
        transform().SetRotation(AngleAxis(angle, axis) * upright);
        co_await NextFrame();
    }
}

Task GivesWay::Run(Vector3 way)
{
    constexpr float speed = 9, seconds = 1.2f, leap = 0.3f, leaps = 3;     // m/s; metres high, a second
    transform().SetRotation(LookRotation(way));
    for (float time = 0; time < seconds; time += Time::Delta())
    {
        constexpr float above = 5;
        const Vector3 next = transform().position() + way * (speed * Time::Delta());
        const RayHit ground = CastRay({next + Up * above, -Up, 2 * above, MaskOf(LayerRoad)});
        // Where there is no road layer within 5 m above or below, the run ends on the spot.
        if (!ground.collider)
            co_return;
        // Height is counted from the ground found, so leaps do not pile up.
        transform().SetPosition(ground.point + Up * (leap * std::abs(std::sin(time * leaps * Pi))));
        co_await NextFrame();
    }
}
