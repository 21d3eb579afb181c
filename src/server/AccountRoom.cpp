#include "server/AccountRoom.h"
#include "engine/Log.h"
#include <fmt/format.h>

const char* const accountRoomTables =
    "CREATE TABLE IF NOT EXISTS visits (account INTEGER PRIMARY KEY, days INTEGER NOT NULL, lastDay INTEGER NOT NULL)";

// Every table that holds something of an account names it so.
static void ForgetAccount(Sql& sql, int64_t account)
{
    for (const SqlRow& table : sql.Rows("SELECT tables.name FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns "
                                        "WHERE tables.type = 'table' AND columns.name = 'account'"))
        sql.Script(fmt::format("DELETE FROM {} WHERE account = {}", table.Text(0), account).c_str());
    sql.Run("DELETE FROM accounts WHERE id = ?", account);
}

void LimitDatabase(Sql& sql, int64_t mostBytes)
{
    sql.Script(fmt::format("PRAGMA max_page_count = {}", mostBytes / sql.Row("PRAGMA page_size")->Long(0)).c_str());
}

void NoteVisit(Sql& sql, int64_t account, int64_t now)
{
    sql.Run("INSERT INTO visits VALUES (?1, 1, ?2) ON CONFLICT DO UPDATE SET days = days + 1, lastDay = ?2 WHERE lastDay < ?2",
            account, now / (24 * 3600));
}

bool MakeRoomFor(Sql& sql, int64_t account)
{
    constexpr int64_t pagesNeeded = 2048;              // 8 MB, twice as much as a request may bring
    constexpr int mostAtOnce = 200;
    if (sql.Row("PRAGMA page_count")->Long(0) + pagesNeeded < sql.Row("PRAGMA max_page_count")->Long(0))
        return false;
    int forgotten = 0;
    sql.Script("BEGIN");
    for (const SqlRow& other : sql.Rows("SELECT id FROM accounts LEFT JOIN visits ON account = id WHERE id != ? "
                                        "ORDER BY days, lastDay, id LIMIT ?", account, mostAtOnce))
    {
        if (sql.Row("PRAGMA freelist_count")->Long(0) >= pagesNeeded)
            break;
        ForgetAccount(sql, other.Long(0));
        ++forgotten;
    }
    sql.Script("COMMIT");
    LogInfo(fmt::format("[Server] The database is full: forgot {} accounts that came least", forgotten));
    return true;
}
