/*
 * Lets the smoothed steering follow the wanted one by spreading each remaining difference over one
 * to four updates, more for a larger one.
 */
#include "driving/input/SteeringSmoother.h"
#include <cmath>

static std::span<const float> AmplitudesFor(float step)
{
    static constexpr float amps1[] = {1}, amps2[] = {0.25f, 0.75f}, amps3[] = {0.1f, 0.3f, 0.6f}, amps4[] = {0.05f, 0.1f, 0.3f, 0.55f};
    if (step > 0.2f)
        return amps4;
    if (step > 0.1f)
        return amps3;
    if (step > 0.05f)
        return amps2;
    return amps1;
}

float SteeringSmoother::DampedOscillation::NextValue(float deltaTime)
{
    constexpr float invSmoothFactor = 10;
    // For a step of 0.15 and 0.02 s the first share is 0.15 * 10 * 0.6 * 0.02 = 0.018.
    const float value = step * invSmoothFactor * amplitudes.back() * deltaTime;
    amplitudes = amplitudes.first(amplitudes.size() - 1);
    return value;
}

void SteeringSmoother::UpdateValue(float steer, float deltaTime)
{
    if (deltaTime <= 0)
        return;
    if (!m_smoothedSteer)
        m_smoothedSteer = steer;
    if (const float step = steer - *m_smoothedSteer; step != 0)
        m_oscillations.push_back({step, AmplitudesFor(std::abs(step))});
    for (DampedOscillation& oscillation : m_oscillations)
        *m_smoothedSteer += oscillation.NextValue(deltaTime);
    // NextValue takes the last amplitude, so an entry without any must not stay for the next
    // update.
    std::erase_if(m_oscillations, [](const DampedOscillation& oscillation) { return oscillation.amplitudes.empty(); });
}
