/*
 * Turns the machine's date into the server's time: At adds to the last time what TicksPassedByDate
 * makes of the step between two dates, and Keep stores both as one row, from which the constructor
 * goes on.
 */
#include "server/ServerClock.h"
#include "engine/PlainJson.h"
#include "server/Sql.h"

struct KeptServerTime
{
    int64_t time = 0, date = 0;                        // ticks
};
DESCRIBE(KeptServerTime, FIELD(time), FIELD(date));

ServerClock::ServerClock(Sql& sql)
{
    const std::optional<SqlRow> row = sql.Row("SELECT value FROM settings WHERE name = 'clock'");
    KeptServerTime last;
    if (row && FromPlainJson(row->Text(0), last))
    {
        m_time = {last.time};
        m_date = {last.date};
    }
}

DateTime ServerClock::At(DateTime date)
{
    // Zero ticks mean that no time was kept, so the first date is taken as it stands.
    m_time = m_time.ticks == 0 ? date : DateTime{m_time.ticks + TicksPassedByDate(m_time, m_date, date)};
    m_date = date;
    return m_time;
}

void ServerClock::Keep(Sql& sql) const
{
    sql.Run("REPLACE INTO settings (name, value) VALUES ('clock', ?)", ToPlainJson(KeptServerTime{m_time.ticks, m_date.ticks}));
}
