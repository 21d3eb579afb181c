#pragma once
// How the player tells the car what to do, whatever he holds in his hands.
#include "engine/Signal.h"

struct InputControlProfile;

class IControlScheme
{
public:
    virtual ~IControlScheme() = default;

    virtual float GetSteering() = 0;                   // -1 to 1, positive to the left
    virtual float GetAcceleration() = 0;               // pedals 0 to 1
    virtual float GetBrake() = 0;
    virtual float GetHandBrake() = 0;
    virtual bool GetNitro() = 0;                       // wanted now
    virtual bool IsAutoShift() = 0;
    virtual bool IsAutoAcceleration() = 0;
    virtual bool GetForceSteeringAssist() = 0;
    virtual void LoadFlexControlsState(const InputControlProfile& profile) = 0;   // where the player put his controls
    virtual void DeactivateNitro() = 0;

    Signal<> GearUpEvent, GearDownEvent;
};

// Race modes may change what the player does before the car hears of it.
struct ICarControlModifier
{
    virtual ~ICarControlModifier() = default;
    virtual void PlayerCarControlModify(IControlScheme& scheme, float& steering, float& acceleration, float& brake, float& handbrake,
                                        bool& activateNitro) = 0;
};
