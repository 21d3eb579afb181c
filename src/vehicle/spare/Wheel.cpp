/*
 * Passes questions about a wheel on to the native wheel or the car, keeping nothing itself.
 */
#include "rezo/spare/Rezo.h"
#include "vehicle/Car.h"

float Wheel::bestSlipAngle() const { return RZ_WheelGetBestSlipAngle(m_native); }
float Wheel::bestSlipRatio() const { return RZ_WheelGetBestSlipRatio(m_native); }

SceneObject* WheelAccessor::wheelObject() const
{
    return car ? car->GetWheelObject(wheelIndex) : nullptr;
}
