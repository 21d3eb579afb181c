#pragma once
// The server's database. Values go in as parameters, never as part of a statement; a failure throws.
//
//     sql.Run("UPDATE players SET rating = rating + ? WHERE account = ?", gain, call.account);
//     if (const std::optional<SqlRow> row = sql.Row("SELECT name, rating FROM players WHERE account = ?", call.account))
//         Show(row->Text(0), row->Int(1));
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

struct SqlError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

struct SqlFull : SqlError              // the disk, or the size that the database may have
{
    using SqlError::SqlError;
};

struct SqlBlob                         // bytes that are no text
{
    std::string_view bytes;
};

struct SqlRow                          // NULL reads as 0 or as empty
{
    struct Cell
    {
        std::string bytes;
        int64_t whole = 0;
        double real = 0;
    };
    std::vector<Cell> cells;

    const std::string& Text(size_t column) const { return cells.at(column).bytes; }    // also of a blob
    int Int(size_t column) const { return int(Long(column)); }
    int64_t Long(size_t column) const { return cells.at(column).whole; }
    double Real(size_t column) const { return cells.at(column).real; }
};

class Sql                              // one thread at a time
{
public:
    explicit Sql(const std::filesystem::path& file);
    Sql(const Sql&) = delete;
    ~Sql();

    void Script(const char* statements);

    // Statements are literals: each is prepared once. Values are numbers, enumerations, texts and SqlBlob.
    template<class... Values>
    std::vector<SqlRow> Rows(const char* statement, const Values&... values)
    {
        return Execute(statement, {ToValue(values)...});
    }

    template<class... Values>
    std::optional<SqlRow> Row(const char* statement, const Values&... values)          // the first
    {
        std::vector<SqlRow> rows = Rows(statement, values...);
        return rows.empty() ? std::nullopt : std::optional(std::move(rows.front()));
    }

    template<class... Values>
    int Run(const char* statement, const Values&... values)                            // how many rows it changed
    {
        Rows(statement, values...);
        return changedRows();
    }

    int64_t lastRowId() const;         // of the last INSERT
    int64_t rowsChangedEver() const;   // since it was opened, also where that was undone
    void RollBack();                   // the transaction that is open, if any

    std::function<void(const char* why)> onDamage;     // the file has turned out to be damaged: hears of it before the failure is thrown

private:
    using Value = std::variant<int64_t, double, std::string_view, SqlBlob>;

    template<class T>
    static Value ToValue(const T& value)
    {
        if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            return int64_t(value);
        else if constexpr (std::is_floating_point_v<T>)
            return double(value);
        else if constexpr (std::is_same_v<T, SqlBlob>)
            return value;
        else
            return std::string_view(value);
    }

    std::vector<SqlRow> Execute(const char* statement, std::initializer_list<Value> values);
    int changedRows() const;
    void Check(int result) const;

    sqlite3* m_database = nullptr;
    std::map<std::string, sqlite3_stmt*, std::less<>> m_prepared;
};
