/*
 * Deals out a fixed number of wins per cycle of attempts. Init must come first; it draws the
 * winning positions, and TryChance checks each attempt against them, drawing anew when a cycle is
 * used up.
 */
#include "foundation/spare/Chances.h"
#include "engine/Log.h"
#include "foundation/Shuffle.h"
#include <algorithm>
#include <fmt/format.h>
#include <numeric>
#include <stdexcept>

void ChanceGenerator::Init(int wins, int attempts)
{
    if (attempts <= 0 || wins > attempts)
        throw std::out_of_range(fmt::format("Range 0 to {} ({} values), or count {} is illegal", attempts, attempts, wins));
    m_attempts = attempts;
    // A negative number of wins counts as none.
    m_hits.resize(size_t(std::max(wins, 0)));
    BeginCycle();
}

void ChanceGenerator::BeginCycle()
{
    std::vector<int> all(static_cast<size_t>(m_attempts));
    std::iota(all.begin(), all.end(), 0);
    Shuffle(all);
    // The first few of a shuffled row are distinct. With 2 wins in 5 and the row 3 0 4 1 2,
    // attempts 0 and 3 win.
    std::copy_n(all.begin(), m_hits.size(), m_hits.begin());
    m_next = 0;
}

bool ChanceGenerator::TryChance()
{
    if (m_hits.empty())
        return false;
    if (m_next >= m_attempts)
        BeginCycle();
    return std::find(m_hits.begin(), m_hits.end(), m_next++) != m_hits.end();
}

void TestChanceGenerator::Test()
{
    chanceGenerator.Init(wins, attemps);
    LogInfo(fmt::format("ChanceGenerator: {}/{} : {}", wins, attemps, fmt::join(chanceGenerator.GetHitsArray(), ",")));
    std::string chances = "Chances: ";
    for (int i = 0; i < attemps; ++i)
        chances += chanceGenerator.TryChance() ? "1 " : "0 ";
    LogInfo(chances);
}
