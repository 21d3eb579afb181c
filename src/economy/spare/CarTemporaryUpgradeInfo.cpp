/*
 * Keeps the highest level given for each kind and lists the result as text, one line for each
 * kind.
 */
#include "economy/spare/CarTemporaryUpgradeInfo.h"
#include <fmt/format.h>

void CarTemporaryUpgradeInfo::AddUpgrade(UpgradeName kind, int level)
{
    // A new kind starts from 0; after levels 3 and 2 it stays at 3.
    m_installedUpgrades[kind] = std::max(m_installedUpgrades[kind], level);
}

std::vector<std::string> CarTemporaryUpgradeInfo::isntalledUpgradesInfo() const
{
    std::vector<std::string> lines;
    for (const auto& [kind, level] : m_installedUpgrades)
        lines.push_back(fmt::format("{}: {}", ToString(kind), level));
    return lines;
}
