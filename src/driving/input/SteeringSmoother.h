#pragma once
// How far the car's front wheels are turned, for hands and steering wheels: each turn of the wheels is spread over a few frames.
#include <optional>
#include <span>
#include <vector>

class SteeringSmoother
{
public:
    void UpdateValue(float steer, float deltaTime);    // once a frame, with the share of full lock
    float GetSmoothSteer(float steer) const { return m_smoothedSteer.value_or(steer); }

private:
    struct DampedOscillation
    {
        float step;                                    // that is spread
        std::span<const float> amplitudes;             // what is left of it, the last one comes next

        float NextValue(float deltaTime);
    };

    std::optional<float> m_smoothedSteer;
    std::vector<DampedOscillation> m_oscillations;
};
