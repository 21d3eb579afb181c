/*
 * Static switches and questions for the one simulator. Those that touch its members go through
 * instance() and do nothing while there is none; the others hand Native() to the library.
 */
#include "rezo/spare/Rezo.h"
#include "vehicle/Simulator.h"

void Simulator::SetGlobalRayTracer(IRayTracer* tracer)
{
    // Null brings back the built-in tracer. Only the pointer is kept, so the tracer must outlive
    // its use.
    if (Simulator* simulator = instance())
        simulator->m_rayTracer = tracer ? tracer : &simulator->m_defaultTracer;
}

void Simulator::SetSelfFixedUpdate(bool on)
{
    if (Simulator* simulator = instance())
        simulator->selfFixedUpdate = on;
}

void Simulator::UpdateSimulator()
{
    if (Simulator* simulator = instance())
        simulator->FixedUpdateSimulator();
}

float Simulator::GetParamFloat(ParamFloat parameter)
{
    // Stays 0 if the library does not fill it in.
    float value = 0;
    RZ_GetParamFloat(Native(), int(parameter), value);
    return value;
}

bool Simulator::driftMode()
{
    return RZ_IsDriftMode(Native());
}

void Simulator::SetDriftMode(bool on)
{
    RZ_SetDriftMode(Native(), on);
}

int Simulator::jointIterationCount()
{
    return RZ_GetJointIterationCount(Native());
}

void Simulator::SetJointIterationCount(int count)
{
    RZ_SetJointIterationCount(Native(), count);
}
