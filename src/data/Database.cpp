/*
 * Fills the registry of tables from the built-in JSON resources. LoadTables walks AllTables and
 * hands each table to ReadBuiltIn, which finds the file by the record type's name and lets the
 * table swap in its own rows.
 */
#include "data/Database.h"
#include "data/BuiltIn.h"
#include "data/records/CarRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/RewardRecords.h"
#include "data/records/RivalRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/records/UpgradeRecords.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"

DESCRIBE(DbItem, FIELD(m_id));

bool ReadTable(std::string_view json, void* table, const Type& type, std::string& error)
{
    return ReadPlainJson(json, table, type, &error);
}

const std::vector<ISchema*>& AllTables()
{
#define TABLE(Record) &TableOf<Record>(),
    // The registry holds pointers to the tables that TableOf creates, so it sees later changes to
    // their rows.
    static const std::vector<ISchema*> tables{FOR_EACH_TABLE(TABLE)};
#undef TABLE
    return tables;
}

bool ReadBuiltIn(ISchema& table)
{
    const std::string path = std::string("DB/") + table.RecordType().name;
    const std::optional<std::string> text = ReadResource(path, {".json"});
    // Logged as it stands when ReadResource finds nothing, because Overwrite is then not called.
    std::string error = "the file is missing";
    if (text && table.Overwrite(*text, error))
        return true;
    LogError(fmt::format("Cannot read the table {}: {}", path, error));
    return false;
}

bool LoadTables()
{
    bool complete = true;
    // The &= does not short-circuit, so one bad table still lets the following ones load.
    for (ISchema* table : AllTables())
        complete &= ReadBuiltIn(*table);
    return complete;
}
