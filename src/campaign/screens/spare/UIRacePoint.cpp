/*
 * Writes a race point out as text, with its state, stage and boss.
 */
#include "campaign/screens/UIRacePoint.h"
#include "data/records/StageRecords.h"
#include <fmt/format.h>

std::string UIRacePoint::ToString() const
{
    // Indexed by m_state, so the order here must follow the values of that enum.
    constexpr const char* names[] = {"Completed", "Current", "Locked"};
    return fmt::format("[UIRacePoint: state={}, stage={}, bossId={}]", names[size_t(m_state)], m_stage->name, m_stage->bossId);
}
