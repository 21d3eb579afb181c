#include "server/DatabaseRepair.h"
#include "engine/Log.h"
#include "engine/stores/Database.h"
#include <fmt/format.h>
#include <string>
#include <unistd.h>

namespace
{
// The names are those of our own tables.
void CopyReadableRows(Database& database, const std::string& table)
{
    const std::string copy = fmt::format("INSERT OR IGNORE INTO main.{0} SELECT * FROM damaged.{0}", table);
    if (database.Run(copy.c_str()))
        return;
    for (const char* order : {"ASC", "DESC"})          // from both ends up to the damaged page
    {
        Query rows(database, fmt::format("SELECT rowid FROM damaged.{} ORDER BY rowid {}", table, order).c_str());
        while (rows.Next())
            database.Run(fmt::format("{} WHERE rowid = {}", copy, rows.Bytes(0)).c_str());
    }
}
}

bool RepairDatabase(const std::filesystem::path& file, const std::vector<const char*>& tables)
{
    std::error_code error;
    if (!std::filesystem::exists(file, error) || access(file.c_str(), W_OK) != 0)
        return false;
    if (Database present(file); present.IsSound() || present.IsOutOfReach())
        return false;
    const std::filesystem::path beside = file.string() + ".new";
    std::filesystem::remove(beside, error);            // of a run that was cut off
    {
        Database made(beside);
        made.Run("PRAGMA journal_mode = MEMORY");
        for (const char* statements : tables)
            made.Run(statements);
        std::vector<std::string> names;
        Query tableNames(made, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY rowid");
        while (tableNames.Next())
            names.emplace_back(tableNames.Bytes(0));
        Query(made, "ATTACH ? AS damaged").Run({file.native()});
        Transaction transaction(made);
        for (const std::string& name : names)
            CopyReadableRows(made, name);
        if (!transaction.Commit())
            return false;                              // no room: the server says so itself
    }
    const std::filesystem::path aside = ReplaceDatabase(file, beside);
    LogWarning(fmt::format("The server's database {} was damaged. It was kept as {}, and all that could be read is in a new one",
                           file.string(), aside.filename().string()));
    return true;
}
