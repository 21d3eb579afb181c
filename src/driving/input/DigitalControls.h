#pragma once
// Keys and buttons are pressed or not, hands and feet move. Each call is one step of physics.

// Positive to the left. Steering to the other side starts there at once.
float SteerByButtons(float steering, bool left, bool right, float perStep);

// Below 1 the middle gets gentler, at 0 half the steering is a quarter.
float Linearize(float steering, float linearity);

struct Pedals
{
    float acceleration = 0, brake = 0;                 // 0 to 1

    void Step(bool accelerationPressed, bool brakePressed);
};
