#include "foundation/spare/Chances.h"
#include "foundation/Shuffle.h"
#include <algorithm>
#include <fmt/format.h>
#include <numeric>
#include <stdexcept>

void ChanceGenerator::Init(int wins, int attempts)
{
    if (attempts <= 0 || wins > attempts)
        throw std::out_of_range(fmt::format("Range 0 to {} ({} values), or count {} is illegal", attempts, attempts, wins));
    m_next = attempts;
    m_attempts = attempts;
    m_hits.assign(size_t(std::max(wins, 0)), 0);
}

bool ChanceGenerator::TryChance()
{
    if (m_hits.empty())
        return false;
    if (m_next >= m_attempts)                     // a new cycle
    {
        std::vector<int> all(static_cast<size_t>(m_attempts));
        std::iota(all.begin(), all.end(), 0);
        Shuffle(all);
        std::copy_n(all.begin(), m_hits.size(), m_hits.begin());
        m_next = 0;
    }
    return std::find(m_hits.begin(), m_hits.end(), m_next++) != m_hits.end();
}
