#pragma once
#include "engine/DateTime.h"

class Sql;

// The time of a server for several players. It follows the machine's date, but never goes back. So a machine that boots with a date of
// long ago, until its network tells today's, ends no event and no season.
class ServerClock
{
public:
    explicit ServerClock(Sql& sql);                    // goes on from the last time that was kept

    DateTime At(DateTime date);                        // the machine's, now
    void Keep(Sql& sql) const;

private:
    DateTime m_time, m_date;
};
