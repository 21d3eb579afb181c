// The engine's torque, for the race and for the calculators alike.
#pragma once

#include "rezo/RezoMath.h"

constexpr float engineInertia = 0.15f;   // kg m², of an engine with inertia ratio 1

struct RezoSample
{
    float x = 0;
    float y = 0;
};

class RezoEngine
{
public:
    static constexpr int maxSamples = 64;

    RezoEngine() { TakePlainShape(); }

    void SetMaxTorque(float torque, float rpm);          // a curve keeps its shape
    void SetSampleCount(int count);
    void SetSample(int index, float rpm, float torque);
    void ApplySamples();                                 // until then the old curve works
    void SetTurbo(float maxPressure) { m_maxPressure = maxPressure > 0 ? maxPressure : 0; }

    float MaxTorque() const { return m_maxTorque; }
    float MaxTorqueRPM() const { return m_maxTorqueRPM; }
    float MaxPressure() const { return m_maxPressure; }

    // Without a turbo, Nm.
    float Torque(float rpm) const
    {
        const float place = Clamp(rpm * m_stepsPerRPM, 0, shapeSteps - 0.001f);
        const int   step = static_cast<int>(place);
        return m_maxTorque * Mix(m_shape[step], m_shape[step + 1], place - step);
    }

    // What the turbo reaches when the throttle stays open.
    float SteadyPressure(float rpm) const { return m_maxPressure * Clamp01(rpm / m_maxTorqueRPM * 1.6f - 0.35f); }
    float FullTorque(float rpm) const { return Torque(rpm) * (1 + SteadyPressure(rpm)); }

private:
    void TakePlainShape();
    void SetReach(float reach);

    static constexpr int shapeSteps = 64;

    float m_maxTorque = 120;
    float m_maxTorqueRPM = 3400;
    float m_maxPressure = 0;
    float m_reach = 3;                 // the shape ends at this many times the rpm of the peak
    float m_stepsPerRPM = 0;
    float m_shape[shapeSteps + 1];     // share of the peak torque

    int        m_sampleCount = 0;
    RezoSample m_samples[maxSamples];
};

// Straight lines between samples sorted by x, ends held.
float SampledValue(const RezoSample* samples, int count, float x);
