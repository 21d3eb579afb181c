#pragma once
// How much the car helps with steering, from content/ControlsSetup.json: for each assistent and steering type a set of
// values for the car dynamics. rezo/Rezo.h says what each of them does.
#include "core/Singletons.h"
#include "persistence/InputControlSaveData.h"
#include "vehicle/Simulator.h"

class ControlsSetup : public ScriptableSingleton<ControlsSetup>
{
public:
    struct FloatPair { ParamFloat paramType{}; float value = 0; };
    struct IntPair { ParamInt paramType{}; int value = 0; };

    struct Setup
    {
        SteeringType steeringMode{};
        std::optional<std::vector<FloatPair>> floatParams;     // without one of the lists it is no setup
        std::optional<std::vector<IntPair>> intParams;
    };

    struct Assistent
    {
        SteeringAssistentType assistentType{};
        std::vector<Setup> setups;
    };

    SteeringAssistentType defaultAssistentType = SteeringAssistentType::QuillonRun2;
    std::vector<Assistent> assistents;

    void ApplyValues(SteeringAssistentType assistent, SteeringType steeringMode) const;    // else those of the default one
    void SetDefaults(SteeringType steeringMode) const { TrySetParameters(defaultAssistentType, steeringMode); }

    // Spare
    float brakesDuringAccelerationMultiplier = 0.2f;

private:
    bool TrySetParameters(SteeringAssistentType type, SteeringType steeringMode) const;
};
