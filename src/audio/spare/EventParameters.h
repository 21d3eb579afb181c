#pragma once
// Events without a script, and parameters that are kept by themselves.
#include "audio/EventScript.h"

class FMODEventParameter
{
public:
    FMODEventParameter(std::string parameter, FMODEventNode& node) : name(std::move(parameter)), m_node(node) {}

    const std::string name;
    float value() const { return m_node.GetParameterValue(name); }         // 0 when the event has no such parameter
    void SetValue(float value) { m_node.SetParameter(name, value); }

private:
    FMODEventNode& m_node;
};

// A parameter that all events may follow.
struct FMODGlobalEventParameter
{
    std::string name;

    float value() const { return GetGlobalSoundParameter(name); }
    void SetValue(float value) const { SetGlobalSoundParameter(name, value); }
};

struct FMODSoundManager
{
    static std::shared_ptr<SoundEvent> PlayOneShot(std::string_view eventLink, Vector3 position);   // null when there is none
};
