#pragma once
// The tables of game data: read when the program starts, read-only afterwards, so that pointers to records stay good.
//
//     const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(500001);     // null for an unknown id
//     for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
//
// Records are plain: struct NitroSetupMeta : DbItem { float min = 0; ... }; described with DESCRIBE.
#include "data/Tables.h"
#include "engine/Describe.h"
#include <unordered_map>

// What every record has. A record whose id follows from other fields has an id() of its own.
struct DbItem
{
    int m_id = 0;

    int id() const { return m_id; }
    void SetId(int id) { m_id = id; }
};

// What all tables have in common, for code that loads and checks them.
class ISchema
{
public:
    virtual ~ISchema() = default;
    virtual const Type& RecordType() const = 0;
    virtual const Type& StoredType() const = 0;               // of a file: its records and more
    virtual int Count() const = 0;
    virtual const void* At(int index) const = 0;              // a record
    virtual bool ContainsElementById(int id) const = 0;

    // Overwrites a copy with the stored form {"nextItemId":n,"m_database":[...]} and swaps it in whole:
    // a damaged text changes nothing, and is told in `error`.
    virtual bool Overwrite(std::string_view json, std::string& error) = 0;
};

bool ReadTable(std::string_view json, void* table, const Type& type, std::string& error);

template<class SchemaType>
class BaseSchema : public ISchema
{
public:
    const Type& RecordType() const override { return *TypeOf<SchemaType>(); }
    const Type& StoredType() const override { return rowsType; }
    int Count() const override { return int(m_rows.m_database.size()); }
    const void* At(int index) const override { return &m_rows.m_database.at(size_t(index)); }
    bool ContainsElementById(int id) const override { return m_indexById.contains(id); }
    const SchemaType* GetElementById(int id) const            // the first one with that id
    {
        const auto found = m_indexById.find(id);
        return found == m_indexById.end() ? nullptr : &m_rows.m_database[found->second];
    }
    const std::vector<SchemaType>& GetItems() const { return m_rows.m_database; }

    bool Overwrite(std::string_view json, std::string& error) override
    {
        Rows rows = m_rows;
        if (!ReadTable(json, &rows, rowsType, error))
            return false;
        m_rows = std::move(rows);
        IndexById();
        return true;
    }

    // For records that stand in no table file, like rims of the car tuning.
    void Fill(std::vector<SchemaType> records)
    {
        m_rows.m_database = std::move(records);
        IndexById();
    }

    // Appends the other's records under new ids, from the next free one. Ids that follow from other fields stay.
    void Add(const BaseSchema& other)
    {
        for (SchemaType record : std::vector<SchemaType>(other.GetItems()))
        {
            const int id = m_rows.nextItemId++;
            if constexpr (requires { record.SetId(id); })
                record.SetId(id);
            m_rows.m_database.push_back(std::move(record));
        }
        IndexById();
    }

private:
    void IndexById()
    {
        m_indexById.clear();
        for (size_t i = 0; i < m_rows.m_database.size(); ++i)
            m_indexById.emplace(m_rows.m_database[i].id(), i);
    }

    struct Rows
    {
        int nextItemId = 1;
        std::vector<SchemaType> m_database;
    };
    static constexpr Field rowsFields[] = {
        {.name = "nextItemId", .offset = offsetof(Rows, nextItemId), .type = TypeOf<int>()},
        {.name = "m_database", .offset = offsetof(Rows, m_database), .type = TypeOf<std::vector<SchemaType>>()},
    };
    static constexpr Type rowsType{.kind = Kind::Record, .size = sizeof(Rows), .name = "Table", .fields = rowsFields, .count = 2};

    Rows m_rows;
    std::unordered_map<int, size_t> m_indexById;
};

template<class T>
BaseSchema<T>& TableOf()
{
    static BaseSchema<T>& table = *new BaseSchema<T>;
    return table;
}

const std::vector<ISchema*>& AllTables();                     // in the order of Tables.h

// The facade that game code asks.
struct BaseModel
{
    template<class T>
    static const T* GetById(int id)
    {
        return TableOf<T>().GetElementById(id);
    }

    template<class T, class Predicate>
    static const T* Get(Predicate predicate)                  // the first that matches, in table order
    {
        for (const T& record : QueryAll<T>())
            if (predicate(record))
                return &record;
        return nullptr;
    }

    template<class T>
    static const std::vector<T>& QueryAll()
    {
        return TableOf<T>().GetItems();
    }

    // `choose` gets the best record so far and the next one that passes, and points to the better. Null when none passes.
    template<class T, class Filter, class Choose>
    static const T* FilteredAggregate(Filter passes, Choose choose)
    {
        const T* best = nullptr;
        for (const T& record : QueryAll<T>())
            if (passes(record))
                best = best ? choose(best, &record) : &record;
        return best;
    }

    // Spare
    template<class T, class Choose>
    static const T* Aggregate(Choose choose)
    {
        return FilteredAggregate<T>([](const T&) { return true; }, choose);
    }
};

// A field that points to a record of another table. Stored as {"recordId":n}.
struct TableRecordRefBase
{
    int recordId = 0;
};

template<class T>
struct TableRef : TableRecordRefBase
{
    const T* Get() const { return BaseModel::GetById<T>(recordId); }
    bool Has() const { return Get() != nullptr; }
};

template<class T>
struct ContainerType<TableRef<T>>
{
    static constexpr Field fields[] = {{.name = "recordId", .offset = 0, .type = TypeOf<int>()}};
    static constexpr Type type{.kind = Kind::Record, .size = sizeof(TableRef<T>), .name = "TableRef", .fields = fields, .count = 1, .element = TypeOf<T>()};
};

// "#500001: #stage_name_500001", for the log.
template<class Record>
    requires requires(const Record& record) { record.id(); }
std::string ToString(const Record& record)
{
    if constexpr (requires { record.Label(); })
        return "#" + std::to_string(record.id()) + ": " + record.Label();
    else
        return "#" + std::to_string(record.id()) + ": " + record.name;
}

#define DECLARE_TABLE(Record)                        \
    struct Record;                                   \
    using Record##Database = BaseSchema<Record>;     \
    using Record##TableRef = TableRef<Record>;
FOR_EACH_TABLE(DECLARE_TABLE)
#undef DECLARE_TABLE

// Reads every table from content/DB; downloaded ones may overwrite them afterwards. Names what is wrong, and goes on.
bool LoadTables();
