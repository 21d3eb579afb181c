#pragma once
#include "engine/Math.h"

enum class CarLightGroup { Main, Brake, Turn, Reverse };

// Fades the lamps of a car in and out.
class CarLightsController
{
public:
    void SetDuration(float seconds, CarLightGroup group) { m_groups[size_t(group)].duration = seconds; }
    void SetState(bool enabled, CarLightGroup group);  // ends its blinking
    void Blink(int count, CarLightGroup group) { m_groups[size_t(group)].blinks = count; }

    bool Update(float dt);                     // whether any has changed
    Vector4 intensities() const;               // 0 to 1, by group

private:
    struct Group
    {
        int blinks = 0;                        // still to come
        bool isOn = false;
        float intensity = 0;
        float duration = 0;                    // seconds from dark to bright
    };

    Group m_groups[4];
};
