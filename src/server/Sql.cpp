/*
 * Runs the server's statements on one SQLite connection. Execute prepares a statement at its first
 * use, binds the values, steps through the rows and copies them out; Rows, Row and Run of the
 * header all end there. Failures pass through Check, which picks the exception. Prepared
 * statements stay in m_prepared until the destructor.
 */
#include "server/Sql.h"
#include <memory>
#include <sqlite3.h>

Sql::Sql(const std::filesystem::path& file)
{
    const int result = sqlite3_open_v2(file.c_str(), &m_database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    if (result == SQLITE_OK)
        return;
    // SQLite may hand out a connection even when opening fails, and the destructor does not run
    // after a throw here, so it is closed by hand.
    sqlite3_close(m_database);
    throw SqlError(file.string() + ": " + sqlite3_errstr(result));
}

Sql::~Sql()
{
    // The statements go first: sqlite3_close refuses to close a connection that still has some.
    for (const auto& [text, statement] : m_prepared)
        sqlite3_finalize(statement);
    sqlite3_close(m_database);
}

void Sql::Check(int result) const
{
    if (result == SQLITE_OK || result == SQLITE_DONE)
        return;
    if (result == SQLITE_FULL || sqlite3_extended_errcode(m_database) == SQLITE_IOERR_WRITE)
        throw SqlFull(sqlite3_errmsg(m_database));
    if (onDamage && (result == SQLITE_CORRUPT || result == SQLITE_NOTADB))
        onDamage(sqlite3_errmsg(m_database));
    throw SqlError(sqlite3_errmsg(m_database));
}

void Sql::Script(const char* statements)
{
    Check(sqlite3_exec(m_database, statements, nullptr, nullptr, nullptr));
}

int64_t Sql::lastRowId() const
{
    return sqlite3_last_insert_rowid(m_database);
}

int64_t Sql::rowsChangedEver() const
{
    return sqlite3_total_changes64(m_database);
}

int Sql::changedRows() const
{
    return sqlite3_changes(m_database);
}

void Sql::RollBack()
{
    // After some errors SQLite has ended the transaction by itself, and a second ROLLBACK would
    // fail.
    if (!sqlite3_get_autocommit(m_database))
        sqlite3_exec(m_database, "ROLLBACK", nullptr, nullptr, nullptr);
}

static SqlRow ReadSqlRow(sqlite3_stmt* statement)
{
    SqlRow row;
    for (int column = 0; column < sqlite3_column_count(statement); ++column)
    {
        SqlRow::Cell& cell = row.cells.emplace_back();
        cell.whole = sqlite3_column_int64(statement, column);
        cell.real = sqlite3_column_double(statement, column);
        // The length is asked after the bytes, since reading a number as bytes turns it into text
        // first.
        if (const void* bytes = sqlite3_column_blob(statement, column))
            cell.bytes.assign(static_cast<const char*>(bytes), size_t(sqlite3_column_bytes(statement, column)));
    }
    return row;
}

std::vector<SqlRow> Sql::Execute(const char* text, std::initializer_list<Value> values)
{
    auto prepared = m_prepared.find(text);
    if (prepared == m_prepared.end())
    {
        sqlite3_stmt* made = nullptr;
        Check(sqlite3_prepare_v2(m_database, text, -1, &made, nullptr));
        prepared = m_prepared.emplace(text, made).first;
    }
    sqlite3_stmt* statement = prepared->second;
    // A reset keeps old bindings, so a value too few would silently reuse that of an earlier call.
    if (int(values.size()) != sqlite3_bind_parameter_count(statement))
        throw std::logic_error(std::string("Wrong number of values for ") + text);
    // Resets on a throw too, or the kept statement would stay half run. The values are bound
    // without a copy, so they must outlive the steps below.
    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_reset)> resetAtEnd(statement, sqlite3_reset);

    const auto start = [](std::string_view bytes) { return bytes.empty() ? "" : bytes.data(); };       // a null pointer would be NULL
    int index = 0;
    for (const Value& value : values)
    {
        ++index;
        if (const auto* whole = std::get_if<int64_t>(&value))
            Check(sqlite3_bind_int64(statement, index, *whole));
        else if (const auto* real = std::get_if<double>(&value))
            Check(sqlite3_bind_double(statement, index, *real));
        else if (const auto* words = std::get_if<std::string_view>(&value))
            Check(sqlite3_bind_text64(statement, index, start(*words), words->size(), SQLITE_STATIC, SQLITE_UTF8));
        else if (const auto* blob = std::get_if<SqlBlob>(&value))
            Check(sqlite3_bind_blob64(statement, index, start(blob->bytes), blob->bytes.size(), SQLITE_STATIC));
    }
    std::vector<SqlRow> rows;
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW)
        rows.push_back(ReadSqlRow(statement));
    Check(result);
    return rows;
}
