/*
 * Keeps things beside the road turning or swinging. Both movers note their rotation in Start and
 * build each frame's rotation from that and one angle, so no error adds up; both begin at an angle
 * from DrawAngle.
 */
#include "track/scenery/Roadside.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"

DESCRIBE_ENUM(LevelObjectCategoryType, NotSet, Barrel, WindTurbine, Bridge, Castle, Funicular, Hut, Repository, Pipe, PromZone,
              Billboard, BigBridge, Stones, DesertBridge, Signs, Rocks, Viaduk, Train, Trees, Tutorial, Baloons, Sat,
              Entertainment);
DESCRIBE(LevelObjectCategory, FIELD(category));
TEMPLATE_COMPONENT(LevelObjectCategory);
DESCRIBE_ENUM(ttRotate::Axis, axisX, axisY, axisZ);
DESCRIBE(ttRotate, FIELD(speed), FIELD(updateWhilePaused), FIELD(axis), FIELD(totalAngle), FIELD(autostart));
TEMPLATE_COMPONENT(ttRotate);
DESCRIBE(Swinging, FIELD(speed), FIELD(reach));
TEMPLATE_COMPONENT(Swinging);

static float DrawAngle()                       // degrees, so that equal things do not move in step
{
    static RandomSequence& random = *new RandomSequence(1);    // only for the eye, so not the race's generator
    return float(random.NextDouble() * 360);
}

void ttRotate::Start()
{
    m_startRotation = transform().localRotation();
    if (autostart)
        Play();
}

void ttRotate::Play()
{
    if (m_speed == 0)
        m_speed = speed;
    m_angle = DrawAngle();
}

void ttRotate::Update()
{
    if (m_speed == 0)
        return;
    // At speed 1 this adds 6.28 degrees a second, so a whole turn takes about 57 seconds.
    m_angle += (updateWhilePaused ? Time::UnscaledDelta() : Time::Delta()) * m_speed * 2 * Pi;
    // The sign of the speed gives the side from which the end is reached, so turning backwards
    // needs a negative totalAngle.
    const bool isAtEnd = totalAngle != 0 && (m_speed > 0 ? m_angle >= totalAngle : m_angle <= totalAngle);
    if (isAtEnd)
        m_angle = totalAngle;
    const Vector3 axes[] = {-Right, Up, Forward};
    transform().SetLocalRotation(m_startRotation * AngleAxis(m_angle, axes[int(axis)]));
    if (!isAtEnd)
        return;
    // Stop comes before OnEnd, or it would undo a Play called from there.
    Stop();
    if (OnEnd)
        OnEnd(*this);
}

void Swinging::Start()
{
    m_startRotation = transform().localRotation();
    m_phase = DrawAngle();
}

void Swinging::Update()
{
    // Wrapped at 360 so that the phase stays small and exact. With reach 10, phase 90 gives 10
    // degrees and 270 gives -10.
    m_phase = Repeat(m_phase + Time::Delta() * speed * 2 * Pi, 360);
    transform().SetLocalRotation(m_startRotation * AngleAxis(std::sin(m_phase * DegToRad) * reach, Forward));
}
