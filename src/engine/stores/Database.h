#pragma once
// A thin hand on SQLite. Values go in as parameters, never as part of a statement.
// For files that may be damaged: a failure is an answer, and what was read before it counts. The server's own, Sql, throws.
#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

class Database
{
public:
    explicit Database(const std::filesystem::path& file);    // made when missing
    Database(const Database&) = delete;
    ~Database();

    bool Run(const char* statement);
    void RollBack();                // the open transaction; the failure that led to it stays the last one
    std::string Error() const;
    bool IsSound();                 // nothing in it would stop a later statement; reads all of it
    bool IsOutOfReach() const;      // the last failure was a full disk, a missing right or another program, not the file's content

    bool IsReplaced();              // another file lies in its place, or none, or somebody else has written into it

private:
    friend class Query;
    bool Note(int result);          // false for a failure
    std::string Version();          // changes when others write, never by what is written here

    sqlite3* m_database = nullptr;
    int m_failure = 0;
    bool m_open;
    std::string m_version;
};

// Bytes are good until the next row.
class Query
{
public:
    Query(Database& database, const char* statement);
    Query(const Query&) = delete;
    ~Query();

    bool Next();
    bool Succeeded() const { return m_good; }
    std::string_view Bytes(int column) const;
    bool Run(std::initializer_list<std::string_view> parameters);

private:
    Database& m_database;
    sqlite3_stmt* m_statement = nullptr;
    bool m_good;
};

class Transaction                   // undone at its end, unless committed
{
public:
    explicit Transaction(Database& database) : m_database(database), m_open(database.Run("BEGIN IMMEDIATE")) {}
    Transaction(const Transaction&) = delete;
    ~Transaction()
    {
        if (m_open)
            m_database.RollBack();
    }

    bool Commit()
    {
        if (!m_open || !m_database.Run("COMMIT"))
            return false;
        m_open = false;
        return true;
    }

private:
    Database& m_database;
    bool m_open;
};

bool HasBytes(const std::filesystem::path& path);                             // a power cut can leave a file that has none
std::filesystem::path NameForDamaged(const std::filesystem::path& file);      // the first free one: "a.db.damaged1"

// Puts a new database into the place of a damaged one, which is kept. Returns its new name. Killed at any moment, one of them is there.
std::filesystem::path ReplaceDatabase(const std::filesystem::path& file, const std::filesystem::path& replacement);
