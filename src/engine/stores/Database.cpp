/*
 * Wraps an SQLite connection and its prepared statements so that failures come back as false and
 * not as exceptions. Note keeps the code of the last failure, from which Error and IsOutOfReach
 * answer. A Query borrows its Database and must be gone before it, since SQLite does not close a
 * connection that still has statements. The functions at the end work on files alone and put a new
 * database into the place of a damaged one.
 */
#include "engine/stores/Database.h"
#include <fmt/format.h>
#include <sqlite3.h>

Database::Database(const std::filesystem::path& file)
{
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    constexpr int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;   // one thread at a time
    // Has to be set before Version, whose Query does nothing on a database that is not open.
    m_open = Note(sqlite3_open_v2(file.c_str(), &m_database, flags, nullptr));
    constexpr int patience = 2000;       // milliseconds, while another program writes
    sqlite3_busy_timeout(m_database, patience);
    m_version = Version();
}

Database::~Database()
{
    sqlite3_close(m_database);
}

bool Database::Run(const char* statement)
{
    return m_open && Note(sqlite3_exec(m_database, statement, nullptr, nullptr, nullptr));
}

void Database::RollBack()
{
    // Autocommit is off only inside a transaction. The result bypasses Note, which would overwrite
    // the failure that led here.
    if (!sqlite3_get_autocommit(m_database))           // on a full disk SQLite has done it already
        sqlite3_exec(m_database, "ROLLBACK", nullptr, nullptr, nullptr);
}

std::string Database::Error() const
{
    return sqlite3_errstr(m_failure);
}

bool Database::IsSound()
{
    Query check(*this, "PRAGMA integrity_check(1)");
    // The check gives the single row "ok" when it finds nothing; the 1 lets it stop at the first
    // problem.
    return check.Next() && check.Bytes(0) == "ok" && !sqlite3_db_readonly(m_database, "main");         // one bit of its head is enough for that
}

bool Database::IsOutOfReach() const
{
    // An extended code has its primary code in the lowest byte: 266, a failed read, becomes 10,
    // SQLITE_IOERR. Damage, such as SQLITE_CORRUPT, falls to the default.
    switch (m_failure & 0xff)
    {
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
    case SQLITE_CANTOPEN:
    case SQLITE_IOERR:
    case SQLITE_FULL:
    case SQLITE_READONLY:
    case SQLITE_PERM:
    case SQLITE_NOMEM:
        return true;
    default:
        return false;
    }
}

std::string Database::Version()
{
    Query version(*this, "PRAGMA main.data_version");
    return version.Next() ? std::string(version.Bytes(0)) : "";
}

bool Database::IsReplaced()
{
    int hasMoved = 0;
    sqlite3_file_control(m_database, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    const std::string version = Version();             // none: it cannot be read any more
    // m_version stays as it was at opening, so once another program has written, this remains true
    // until the file is opened anew.
    return hasMoved != 0 || (!version.empty() && version != m_version);
}

bool Database::Note(int result)
{
    if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE)
        return true;
    // A later success does not clear this, so it may be older than the last call.
    m_failure = result;
    return false;
}

Query::Query(Database& database, const char* statement)
    : m_database(database), m_good(database.m_open && database.Note(sqlite3_prepare_v2(database.m_database, statement, -1, &m_statement, nullptr)))
{
}

Query::~Query()
{
    sqlite3_finalize(m_statement);
}

bool Query::Next()
{
    if (!m_good)
        return false;
    const int result = sqlite3_step(m_statement);
    // The end of the rows is no failure: Next gives false, but m_good stays true. After a real
    // failure the query does nothing more.
    m_good = m_database.Note(result);
    return result == SQLITE_ROW;
}

std::string_view Query::Bytes(int column) const
{
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
    // SQLite gives a null pointer for an empty blob, which becomes an empty view here.
    return {bytes ? bytes : "", size_t(sqlite3_column_bytes(m_statement, column))};
}

bool Query::Run(std::initializer_list<std::string_view> parameters)
{
    if (!m_good)
        return false;
    int index = 0;
    // Parameters count from 1. SQLITE_STATIC means that SQLite makes no copy, so the values must
    // live until the step below is done.
    for (const std::string_view value : parameters)
        sqlite3_bind_blob64(m_statement, ++index, value.data(), value.size(), SQLITE_STATIC);
    Next();
    // Makes the statement ready for another Run with new values, as a loop over many rows needs.
    sqlite3_reset(m_statement);
    return m_good;
}

bool HasBytes(const std::filesystem::path& path)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    return error ? error == std::errc::permission_denied : size > 0;   // who may not look into the folder must not think it empty
}

std::filesystem::path NameForDamaged(const std::filesystem::path& file)
{
    std::filesystem::path aside;
    std::error_code error;
    // The first round runs because the name is still empty. With "a.db.damaged1" taken, the second
    // gives "a.db.damaged2".
    for (int n = 1; aside.empty() || std::filesystem::exists(aside, error); ++n)
        aside = file.string() + fmt::format(".damaged{}", n);
    return aside;
}

std::filesystem::path ReplaceDatabase(const std::filesystem::path& file, const std::filesystem::path& replacement)
{
    const std::filesystem::path aside = NameForDamaged(file);
    std::error_code error;
    for (const char* ending : {"-journal", "-wal", "-shm"})            // they must never be applied to the new one
        std::filesystem::rename(file.string() + ending, aside.string() + ending, error);
    // With a second name for the old file, the last rename can replace it in one step, and the
    // path is never without a database. The fallback leaves a short gap, in which the replacement
    // still lies beside it.
    std::filesystem::create_hard_link(file, aside, error);
    if (error)                                                         // some file systems have no links
        std::filesystem::rename(file, aside, error);
    std::filesystem::rename(replacement, file, error);
    return aside;
}
