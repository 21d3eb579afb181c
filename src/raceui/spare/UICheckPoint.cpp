/*
 * Writes a checkpoint's number and state as text; the state's value is the index into the names.
 */
#include "raceui/freerace/UICheckPointsPanel.h"
#include <fmt/format.h>

std::string UICheckPoint::ToString() const
{
    constexpr const char* names[] = {"Completed", "Current", "Next", "Locked"};
    return fmt::format("[UICheckPoint: number: {}, state: {}]", m_checkPointNumber, names[size_t(m_state)]);
}
