#pragma once
// Scripts that stand below a wheel's object and serve that wheel.
#include "engine/Random.h"
#include "vehicle/BaseScript.h"
#include "vehicle/Car.h"

class LineRenderer;

class REZOWheelScript : public REZOBaseScript
{
protected:
    bool OnEnableHandler() override;                    // false when no wheel of a car is above it
    void OnDisableHandler() override { m_wheelsPosed.End(); }
    virtual void OnUpdateWheels() {}                    // each frame, after the wheels were posed

    Car& car() const { return *m_wheelAccessor->car; }
    Wheel wheel() const { return m_wheelAccessor->wheel(); }
    int wheelIndex() const { return m_wheelAccessor->wheelIndex; }

private:
    Ref<WheelAccessor> m_wheelAccessor;
    Subscription m_wheelsPosed;
};

// Tyres grip better when sliding has warmed them.
class REZOWheelWarmup : public REZOWheelScript
{
public:
    float warmupSpeed = 0.1f;
    bool isRelative = false;                            // the limits are shares of the grip that the car gives its tyre
    void SetMinFriction(float value) { m_minFriction = std::min(value, m_maxFriction); }
    void SetMaxFriction(float value) { m_maxFriction = std::max(value, m_minFriction); }

    // Spare
    float minFriction() const { return m_minFriction; }
    float maxFriction() const { return m_maxFriction; }

private:
    DESCRIBED;
    void UpdateHandler(float dt) override;

    float m_minFriction = 0.9f, m_maxFriction = 1.1f;
    float m_coldFriction = 1, m_lastFriction = 0;
    RandomSequence m_dice{1};                           // its own: roads are drawn from the global one
};

// Hangs on the wheel and does not spin with it.
class REZOBrakeCaliper : public REZOWheelScript
{
    void OnUpdateWheels() override;
};

// Shows the tyre's forces as lines, for those who tune cars.
class REZOWheelForces : public REZOWheelScript
{
    bool OnEnableHandler() override;
    void OnDisableHandler() override;
    void OnUpdateWheels() override;

    Ref<LineRenderer> m_longForceLine, m_latForceLine, m_vertForceLine;
};
