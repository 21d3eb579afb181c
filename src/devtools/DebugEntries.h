#pragma once
// What the pages of the debug menu are made of. Plain data; DebuggerUI draws it.
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Debugging                    // the interface has a Button of its own
{
class IContainer;

class DebugEntry
{
public:
    explicit DebugEntry(std::string name) : displayName(std::move(name)) {}
    DebugEntry(const DebugEntry&) = delete;
    virtual ~DebugEntry() = default;

    std::string displayName;
    std::string queryPath;             // " -> VBox -> Speed", as it was when the entry was added
    IContainer* parent = nullptr;      // who added it last

    void GenerateQueryPath();
    virtual uint32_t State() const;    // changes with what the menu must be built anew for; not with values

    // Spare: spare/Debugger.cpp
    void RemoveSelf();
};
using Entry = std::shared_ptr<DebugEntry>;
using Entries = std::vector<Entry>;

class IContainer
{
public:
    virtual ~IContainer();

    bool isActive = false;             // only a page ever is
    Entries children;

    void Add(Entry entry);
    void Add(const Entries& entries);
    virtual std::string_view pathOfChildren() const = 0;

    // Spare: spare/Debugger.cpp
    void Remove(const Entry& entry);   // not from the groups within
    void Remove(const Entries& entries);

protected:
    uint32_t Fold(const std::string& displayName) const;
};

class Collection : public IContainer   // a page
{
public:
    Collection(std::string name, bool wide) : displayName(std::move(name)), isWide(wide) {}

    std::string displayName;
    bool isWide;

    uint32_t State() const { return Fold(displayName); }
    std::string_view pathOfChildren() const override { return {}; }

    // Spare: spare/Debugger.cpp
    void RemoveAt(int index);
};

class Container : public DebugEntry, public IContainer
{
public:
    uint32_t State() const override { return Fold(displayName); }
    std::string_view pathOfChildren() const override { return queryPath; }

protected:
    Container(std::string name, const Entries& entries) : DebugEntry(std::move(name)) { Add(entries); }
};

struct HBox : Container { explicit HBox(const Entries& entries) : Container("HBox", entries) {} };
struct VBox : Container { explicit VBox(const Entries& entries) : Container("VBox", entries) {} };
struct Label : DebugEntry { using DebugEntry::DebugEntry; };

struct Button : DebugEntry
{
    Button(std::string name, std::function<void()> onClick) : DebugEntry(std::move(name)), action(std::move(onClick)) {}

    std::function<void()> action;
};

struct Value : DebugEntry
{
    Value(std::string name, std::function<std::string()> get, float seconds)
        : DebugEntry(std::move(name)), getter(std::move(get)), refreshRate(seconds) {}

    std::function<std::string()> getter;
    float refreshRate;                 // seconds between two looks; 0: only the first

    std::string GetValue() const { return getter(); }
};

struct LogValue : Value
{
    LogValue(std::string name, std::function<std::string()> get, size_t characters, float seconds)
        : Value(std::move(name), std::move(get), seconds), capacity(characters) {}

    size_t capacity;                   // characters that are shown, from the end
};

template<class T>
struct Field : DebugEntry
{
    Field(std::string name, std::function<T()> get, std::function<void(T)> set = {})
        : DebugEntry(std::move(name)), getter(std::move(get)), setter(std::move(set)) {}

    std::function<T()> getter;
    std::function<void(T)> setter;     // none: it can only be read
    std::function<T()> min, max;       // where they cross, max holds
    float refreshRate = 0.5f;          // seconds

    T GetValue() const { return getter ? getter() : T(); }

    T ValidateValue(T value) const
    {
        if (min)
            value = std::max(value, min());
        return max ? std::min(value, max()) : value;
    }

    void SetValue(T value)
    {
        value = ValidateValue(std::move(value));
        if (setter && value != GetValue())
            setter(std::move(value));
    }
};
using BoolField = Field<bool>;
using IntField = Field<int>;
using FloatField = Field<float>;
using StringField = Field<std::string>;

class ProfilingSampler : public DebugEntry
{
public:
    using DebugEntry::DebugEntry;

    bool isSampled = false;            // measured, and not yet shown

    void Reset();
    float GetSampledMilliseconds() const { return m_elapsed.count(); }

    // Spare: spare/Debugger.cpp
    void Begin();
    void End();

private:
    std::chrono::steady_clock::time_point m_begin;
    std::chrono::duration<float, std::milli> m_elapsed{};
};

// The pages, and the menu with a button for each. At most one of them all is open.
class DebugManager
{
public:
    DebugManager() = default;
    DebugManager(const DebugManager&) = delete;

    Collection mainCollection{"Menu", false};
    const std::vector<std::unique_ptr<Collection>>& collections() const { return m_collections; }

    Collection* GetCollection(std::string_view displayName, bool isWide = false, bool createIfNull = false);
    void ChangePanelsActive(Collection& page, bool isActive);
    void ToggleMenu() { ChangePanelsActive(mainCollection, !mainCollection.isActive); }

    uint32_t GetCollectionsState() const;
    uint32_t GetMainCollectionState() const;

    // Spare: spare/Debugger.cpp
    void RemoveCollection(const Collection* page);
    void RemoveCollection(std::string_view displayName) { RemoveCollection(GetCollection(displayName)); }

private:
    std::vector<std::unique_ptr<Collection>> m_collections;
};
}
