/*
 * Looks up the values for an assistent and a steering type and writes them to the Simulator, or
 * else those of the default assistent.
 */
#include "driving/input/ControlsSetup.h"

DESCRIBE(ControlsSetup::FloatPair, FIELD(paramType), FIELD(value));
DESCRIBE(ControlsSetup::IntPair, FIELD(paramType), FIELD(value));
DESCRIBE(ControlsSetup::Setup, FIELD(steeringMode), FIELD(floatParams), FIELD(intParams));
DESCRIBE(ControlsSetup::Assistent, FIELD(assistentType), FIELD(setups));
DESCRIBE(ControlsSetup, FIELD(defaultAssistentType), FIELD(assistents));

void ControlsSetup::ApplyValues(SteeringAssistentType assistent, SteeringType steeringMode) const
{
    // If the default has none for this steering type either, the Simulator keeps what it has.
    if (!TrySetParameters(assistent, steeringMode))
        SetDefaults(steeringMode);
}

bool ControlsSetup::TrySetParameters(SteeringAssistentType type, SteeringType steeringMode) const
{
    const auto assistent = std::ranges::find(assistents, type, &Assistent::assistentType);
    if (assistent == assistents.end())
        return false;
    const auto setup = std::ranges::find(assistent->setups, steeringMode, &Setup::steeringMode);
    // Checked before the first value is written, so a failed search changes nothing. A list that
    // is there but empty is accepted.
    if (setup == assistent->setups.end() || !setup->floatParams || !setup->intParams)
        return false;
    for (const FloatPair& pair : *setup->floatParams)
        Simulator::SetParamFloat(pair.paramType, pair.value);
    for (const IntPair& pair : *setup->intParams)
        Simulator::SetParamInt(pair.paramType, pair.value);
    return true;
}
