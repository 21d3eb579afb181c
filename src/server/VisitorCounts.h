#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

// How often each visitor has done something. It begins anew after each period.
class VisitorCounts
{
public:
    explicit VisitorCounts(int64_t period) : m_period(period) {}               // seconds

    int Count(std::string_view visitor, int64_t now)   // with this time
    {
        if (now < m_since || now >= m_since + m_period)
        {
            m_since = now;
            m_counts.clear();
        }
        return ++m_counts[std::string(visitor)];
    }

private:
    int64_t m_period, m_since = 0;
    std::map<std::string, int> m_counts;
};
