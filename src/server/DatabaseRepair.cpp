#include "server/DatabaseRepair.h"
#include "engine/Log.h"
#include "engine/stores/Database.h"
#include <fmt/format.h>
#include <numeric>
#include <string>
#include <unistd.h>

namespace
{
constexpr uintmax_t mostBytesCopied = 100 << 20;       // whoever runs a server for so many players has a backup of his own

void KeepCopy(const std::filesystem::path& file, const std::filesystem::path& copy)
{
    const std::filesystem::path beside = copy.string() + ".new";
    std::error_code error;
    if (std::filesystem::file_size(file, error) <= mostBytesCopied &&
        std::filesystem::copy_file(file, beside, std::filesystem::copy_options::overwrite_existing, error))
        std::filesystem::rename(beside, copy, error);
    std::filesystem::remove(beside, error);
}

// Nothing for one that is out of reach.
std::optional<bool> IsSound(const std::filesystem::path& file)
{
    Database database(file);
    const bool isSound = database.IsSound();
    return !isSound && database.IsOutOfReach() ? std::nullopt : std::optional(isSound);
}

std::vector<std::string> MakeTables(Database& made, const std::vector<const char*>& tables)
{
    for (const char* statements : tables)
        made.Run(statements);
    std::vector<std::string> names;
    Query query(made, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY rowid");
    while (query.Next())
        names.emplace_back(query.Bytes(0));
    return names;
}

struct KnownTables : Database                          // `main` has them as they must be, `source` as they are in the file
{
    KnownTables(const std::filesystem::path& file, const std::vector<const char*>& tables) : Database(":memory:")
    {
        Run("PRAGMA writable_schema = ON");            // also reads on after an entry that makes no sense
        MakeTables(*this, tables);
        Query(*this, "ATTACH ? AS source").Run({file.native()});
    }
};

// One changed bit in what the file says of a table hides all of its rows, or renames a column. But what it must say is known.
bool MendTableTexts(KnownTables known)
{
    std::vector<std::string> changes;
    Query pairs(known, "WITH known AS (SELECT rowid AS row, type || name || tbl_name || ifnull(sql, '') AS text FROM main.sqlite_master), "
                       "found AS (SELECT rowid AS row, type || name || tbl_name || ifnull(sql, '') AS text FROM source.sqlite_master) "
                       "SELECT known.row, found.row, known.text, found.text FROM known, found "
                       "WHERE known.text NOT IN (SELECT text FROM found) AND found.text NOT IN (SELECT text FROM known)");
    while (pairs.Next())
    {
        const std::string_view right = pairs.Bytes(2), found = pairs.Bytes(3);
        if (right.size() == found.size() && std::inner_product(right.begin(), right.end(), found.begin(), 0, std::plus(), std::not_equal_to()) == 1)
            changes.push_back(fmt::format("UPDATE source.sqlite_master SET (type, name, tbl_name, sql) = (SELECT type, name, tbl_name, sql "
                                          "FROM main.sqlite_master WHERE rowid = {}) WHERE rowid = {}", pairs.Bytes(0), pairs.Bytes(1)));
    }
    for (const std::string& change : changes)
        known.Run(change.c_str());
    return !changes.empty();
}

// An older file's tables get the columns that they have by now.
void AddNewColumns(KnownTables known)
{
    std::vector<std::string> changes;
    Query columns(known, "SELECT format('ALTER TABLE source.%s ADD COLUMN %s %s', tables.name, columns.name, columns.type) || "
                         "iif(\"notnull\", ' NOT NULL', '') || ifnull(' DEFAULT ' || dflt_value, '') "
                         "FROM main.sqlite_master AS tables JOIN pragma_table_info(tables.name, 'main') AS columns "
                         "WHERE tables.type = 'table' AND tables.name IN (SELECT name FROM source.sqlite_master) "
                         "AND columns.name NOT IN (SELECT name FROM pragma_table_info(tables.name, 'source'))");
    while (columns.Next())
        changes.emplace_back(columns.Bytes(0));
    for (const std::string& change : changes)
        if (!known.Run(change.c_str()))
            LogError(fmt::format("[Server] The database lacks a column, so some requests will fail: {}: {}", change, known.Error()));
}

void AddReadableRows(Database& made, const std::string& table)
{
    Query common(made, fmt::format("SELECT group_concat(name) FROM pragma_table_info('{0}', 'main') "
                                   "WHERE name IN (SELECT name FROM pragma_table_info('{0}', 'source'))", table).c_str());
    common.Next();
    // Without the WHERE, SQLite copies the damaged indexes together with the table.
    const std::string add = fmt::format("INSERT OR IGNORE INTO main.{0} ({1}) SELECT {1} FROM source.{0} NOT INDEXED WHERE true", table,
                                        common.Bytes(0));
    if (made.Run(add.c_str()))
        return;
    for (const char* order : {"ASC", "DESC"})          // from both ends up to the damaged page
    {
        std::vector<std::string> ids;
        Query rows(made, fmt::format("SELECT rowid FROM source.{} NOT INDEXED ORDER BY rowid {}", table, order).c_str());
        while (rows.Next())
            ids.emplace_back(rows.Bytes(0));
        for (const std::string& id : ids)
            made.Run(fmt::format("{} AND rowid = {}", add, id).c_str());
    }
}
}

bool RepairDatabase(const std::filesystem::path& file, const std::vector<const char*>& tables)
{
    const std::filesystem::path copy = file.string() + ".good", beside = file.string() + ".new";
    std::error_code error;
    const bool hasVanished = !HasBytes(file) && HasBytes(copy);            // an empty file would be sound
    if (!hasVanished && (!std::filesystem::exists(file, error) || access(file.c_str(), W_OK) != 0))
        return false;
    std::optional<bool> isSound = hasVanished ? false : IsSound(file);
    if (isSound && MendTableTexts({file, tables}))
        isSound = IsSound(file);
    if (isSound == true)
    {
        KeepCopy(file, copy);
        AddNewColumns({file, tables});
    }
    if (isSound != false)
        return false;

    // Without a transaction: in one, the first damaged page spoils all that is read after it.
    Database made(":memory:");
    const std::vector<std::string> names = MakeTables(made, tables);
    for (const std::filesystem::path& source : {file, copy})
    {
        Query(made, "ATTACH ? AS source").Run({source.native()});
        for (const std::string& name : names)
            if (source == file || name != "copies")    // a game brings its profile itself, and would take an old one for another's
                AddReadableRows(made, name);
        made.Run("DETACH source");
    }
    std::filesystem::remove(beside, error);            // of a run that was cut off
    if (!Query(made, "VACUUM INTO CAST(? AS TEXT)").Run({beside.native()}))
        return false;                                  // no room: the server says so itself
    const std::filesystem::path aside = ReplaceDatabase(file, beside);
    LogWarning(fmt::format("The server's database {} was damaged or gone. What was left is {}, and all that could be read is in a new one",
                           file.string(), aside.filename().string()));
    return true;
}
