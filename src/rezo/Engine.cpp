/*
 * Resamples rpm and torque samples into an evenly spaced table of shares of the peak torque, which
 * the inline Torque() reads. SetSampleCount and SetSample only fill a buffer, and ApplySamples
 * turns it into the table. The steps per rpm depend on m_maxTorqueRPM, so SetReach has to follow
 * each change of it.
 */
#include "rezo/Engine.h"

#include <algorithm>

float SampledValue(const RezoSample* samples, int count, float x)
{
    if (x <= samples[0].x)
        return samples[0].y;
    // Samples with equal x cause no division by zero: the pair found has samples[i - 1].x <= x <
    // samples[i].x.
    for (int i = 1; i < count; ++i)
        if (x < samples[i].x)
            return Mix(samples[i - 1].y, samples[i].y, (x - samples[i - 1].x) / (samples[i].x - samples[i - 1].x));
    return samples[count - 1].y;
}

// Without samples: a smooth hump that pulls from low down and fades above its peak.
void RezoEngine::TakePlainShape()
{
    SetReach(3);
    for (int i = 0; i <= shapeSteps; ++i)
    {
        const float off = m_reach * i / shapeSteps - 1;
        m_shape[i] = std::max(0.f, 1 - (off < 0 ? 0.5f : 0.42f) * off * off);
    }
}

void RezoEngine::SetReach(float reach)
{
    m_reach = reach;
    m_stepsPerRPM = shapeSteps / (m_reach * m_maxTorqueRPM);
}

void RezoEngine::SetMaxTorque(float torque, float rpm)
{
    m_maxTorque = torque;
    m_maxTorqueRPM = std::max(rpm, 1.f);
    SetReach(m_reach);
}

void RezoEngine::SetSampleCount(int count)
{
    m_sampleCount = std::clamp(count, 0, maxSamples);
}

void RezoEngine::SetSample(int index, float rpm, float torque)
{
    if (index >= 0 && index < m_sampleCount)
        m_samples[index] = {rpm, torque};
}

void RezoEngine::ApplySamples()
{
    if (m_sampleCount == 0)
        return TakePlainShape();
    std::stable_sort(m_samples, m_samples + m_sampleCount, [](auto& a, auto& b) { return a.x < b.x; });
    const RezoSample* peak = std::max_element(m_samples, m_samples + m_sampleCount, [](auto& a, auto& b) { return a.y < b.y; });
    if (peak->y <= 0 || peak->x <= 0)
        return;

    m_maxTorque = peak->y;
    m_maxTorqueRPM = peak->x;
    // Comes before the loop, which needs the new steps: with the peak at 4000 and the last sample
    // at 6400 rpm the reach is 1.6 and one step 100 rpm.
    SetReach(m_samples[m_sampleCount - 1].x / m_maxTorqueRPM);
    for (int i = 0; i <= shapeSteps; ++i)
        m_shape[i] = SampledValue(m_samples, m_sampleCount, i / m_stepsPerRPM) / m_maxTorque;
}
