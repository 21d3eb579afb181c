#pragma once
// With --clumsy: a beginner at the keyboard. He knows where he wants to go as well as the autopilot does, but he only taps keys,
// a fifth of a second late, misjudges bends, and presses the wrong key now and then.
#include "driving/input/DigitalControls.h"
#include "engine/Random.h"
#include <deque>

class PlayerCar;

class ClumsyHands
{
public:
    ClumsyHands(PlayerCar& car, int seed) : m_car(car), m_chance(seed) {}
    void Drive();                                      // for one step, in place of the AI

private:
    struct Keys
    {
        bool left = false, right = false, brake = false;
    };

    Keys Decide();
    float GetSpeedLimit() const;                       // m/s
    float GetTurn() const;                             // radians from where the car is heading to where he wants to be, positive left
    void MakeMistakes(Keys& keys);
    float Draw(float from, float to) { return from + (to - from) * float(m_chance.NextDouble()); }

    PlayerCar& m_car;
    RandomSequence m_chance;
    std::deque<Keys> m_decided;                        // and not yet done
    Keys m_keys;                                       // as last decided
    float m_steering = 0;
    Pedals m_pedals;
    float m_courage = 1;                               // how fast he thinks the next bend can be taken: 1 is right
    float m_untilMistake = 5;                          // seconds; below 0 he is making it
};
