#pragma once
#include "carmodel/effects/WheelSmoke.h"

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
