/*
 * Moves steering and pedals a little with each call for as long as a key is pressed, at speeds
 * that come from the caller or GlobalParams.
 */
#include "driving/input/DigitalControls.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Math.h"

float SteerByButtons(float steering, bool left, bool right, float perStep)
{
    if (left == right)
        return MoveTowards(steering, 0, perStep * GlobalParams::instance().input.buttonsReturnSteeringSensitivityMultiplier);
    const float side = left ? 1 : -1;
    // With 0.1 per step, left at -0.6 gives 0.1 and not -0.5.
    return std::clamp(steering * side < 0 ? side * perStep : steering + side * perStep, -1.0f, 1.0f);
}

float Linearize(float steering, float linearity)
{
    return Lerp(steering * std::abs(steering), steering, Clamp01(linearity));
}

// Going from one pedal to the other takes the foot a step.
void Pedals::Step(bool accelerationPressed, bool brakePressed)
{
    const GlobalParams::InputParams& tuning = GlobalParams::instance().input;
    // With acceleration at 0.5, a pressed brake only clears it in this call and rises from the
    // next.
    if (!brakePressed)
        brake = 0;
    else if (acceleration > 0)
        acceleration = 0;
    else
        brake = Clamp01(brake + tuning.brakePerFrame);

    if (!accelerationPressed)
        acceleration = 0;
    else if (brake > 0)
        brake = 0;
    else
        acceleration = Clamp01(acceleration + tuning.accelerationPerFrame);
}
