#pragma once
#include "carmodel/effects/WheelSmoke.h"

struct REZOWheelsBurnoutData : REZOWheelsParticlesData
{
    REZOWheelsBurnoutData()
    {
        emissionRate = 60;
        minSize = 0.3f, maxSize = 0.4f;
        minLifeTime = 0.8f, maxLifeTime = 1.6f;
        minAngularVelocity = 0, maxAngularVelocity = 1000;
        colorCustomization = true;
    }
};

// Smoke that circles with a tyre which spins on the spot, on asphalt.
class WheelBurnout : public BaseWheelSmoke
{
public:
    void Init(const REZOWheelsBurnoutData& data, WheelAccessor& wheel);

private:
    bool OnEnableHandler() override;
    void Emit(const Wheel& wheel, Vector3 hub, Vector3 axle);
    void CircleWithTyre(Vector3 hub, Vector3 axle);

    std::optional<REZOWheelsBurnoutData> m_data;
    Ref<WheelAccessor> m_wheelAccessor;
    float m_elapsed = 0, m_noBurnoutTime = 0;  // seconds
    float m_burnoutProgress = 0;               // degrees around the tyre that the smoke has come
    float m_radius = 0.3f, m_spinSign = 1;     // of the tyre when it last smoked
};
