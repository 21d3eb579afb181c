#pragma once
// What the rest of the game may ask of the screen that is shown during a race.

class UIRaceWindowContext
{
public:
    static inline UIRaceWindowContext* instance = nullptr;     // null outside a race

    virtual ~UIRaceWindowContext() = default;
    virtual bool isActive() const = 0;
    virtual void Pause() = 0;
    virtual void OnClickCameraButton() = 0;            // the next camera
};
