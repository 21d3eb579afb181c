/*
 * Keeps a database below a set number of pages by forgetting whole accounts once it is full.
 * NoteVisit gathers what the choice needs: days of visits and the last address. After a failed
 * write, MakeRoomFor ranks the accounts by these notes and by the bytes they hold, and
 * ForgetAccount deletes one after another. MakeRoomFor opens a transaction of its own, so the
 * failed one must be rolled back before.
 */
#include "server/AccountRoom.h"
#include "engine/Log.h"
#include <fmt/format.h>

const char* const accountRoomTables = R"(
    CREATE TABLE IF NOT EXISTS visits  (account INTEGER PRIMARY KEY, days INTEGER NOT NULL, lastDay INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS origins (account INTEGER PRIMARY KEY, address TEXT NOT NULL);
)";

// Every table that holds something of an account names it so.
void ForgetAccount(Sql& sql, int64_t account)
{
    // A table's name can't be bound like a value, so it is formatted in; it comes from the schema,
    // not from a request.
    for (const SqlRow& table : sql.Rows("SELECT tables.name FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns "
                                        "WHERE tables.type = 'table' AND columns.name = 'account'"))
        sql.Script(fmt::format("DELETE FROM {} WHERE account = {}", table.Text(0), account).c_str());
    sql.Run("DELETE FROM accounts WHERE id = ?", account);
}

void LimitDatabase(Sql& sql, int64_t mostBytes)
{
    sql.Script(fmt::format("PRAGMA max_page_count = {}", mostBytes / sql.Row("PRAGMA page_size")->Long(0)).c_str());
}

void NoteVisit(Sql& sql, int64_t account, std::string_view address, int64_t now)
{
    // A second visit on the same day fails the WHERE and changes no row, so the address stays as
    // well. Second 90000 is in day 1, as 90000 / 86400 = 1.
    if (sql.Run("INSERT INTO visits (account, days, lastDay) VALUES (?1, 1, ?2) "
                "ON CONFLICT DO UPDATE SET days = days + 1, lastDay = ?2 WHERE lastDay < ?2", account, now / (24 * 3600)) > 0)
        sql.Run("REPLACE INTO origins (account, address) VALUES (?, ?)", account, address);
}

bool MakeRoomFor(Sql& sql, int64_t account)
{
    constexpr int64_t pagesNeeded = 2048;              // 8 MB, twice as much as a request may bring
    constexpr int64_t bytesOfRest = 1 << 20;           // about what an account can hold beside what is counted
    constexpr int mostAtOnce = 200;
    // With a limit of 10000 pages, a file of 7951 could still have grown: 9999 < 10000, so the
    // limit was not the cause.
    if (sql.Row("PRAGMA page_count")->Long(0) + pagesNeeded < sql.Row("PRAGMA max_page_count")->Long(0))
        return false;
    int forgotten = 0;
    sql.Script("BEGIN");
    // Each comes when his address holds the most: what he and those hold who are seen there more than he.
    for (const SqlRow& other : sql.Rows(
             "SELECT id FROM (SELECT id, address, days, lastDay, ? + ifnull((SELECT length(state) FROM copies WHERE account = id), 0) + "
             "ifnull((SELECT sum(length(bytes)) FROM files WHERE account = id), 0) + "
             "ifnull((SELECT sum(100 + 2 * length(transactionId)) FROM purchases WHERE account = accounts.id), 0) AS held FROM accounts "
             "JOIN visits ON visits.account = id JOIN origins ON origins.account = id WHERE id != ?) "
             "ORDER BY sum(held) OVER (PARTITION BY address ORDER BY days DESC, lastDay DESC, id DESC) DESC LIMIT ?",
             bytesOfRest, account, mostAtOnce))
    {
        // Deleted rows leave free pages inside the file, which later inserts use, so these are
        // counted and not the file's size.
        if (sql.Row("PRAGMA freelist_count")->Long(0) >= pagesNeeded)
            break;
        ForgetAccount(sql, other.Long(0));
        ++forgotten;
    }
    sql.Script("COMMIT");
    LogInfo(fmt::format("[Server] The database is full: forgot {} accounts, from where most of it came", forgotten));
    return true;
}
