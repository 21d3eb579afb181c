#pragma once
// One field list for each type that is stored or read. Next to the type's code, in its .cpp:
//
//     DESCRIBE(MoneySaveData, BASE(SaveDataBase), FIELD(money), FIELD(gold));
//     DESCRIBE_ENUM(StageType, Race, Knockout, SoloRace);
//
// The macros fill constant tables; readers and writers are ordinary functions over them (PlainJson.h and others).
// Type and field names are stored data: once players have files, they stay letter for letter. Races::Lap is stored as
// "Races.Lap"; any other stored name comes first: DESCRIBE(MoneySaveData, STORED_AS("SaveData.MoneySaveData"), FIELD(money)).
#include "engine/DateTime.h"
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

class Object;
class SceneObject;

enum class Kind : uint8_t
{
    Bool, Byte, Int, Long, ULong, Float, Double, Text, DateTime, Enum,
    Record, List, Set, Map,
    Optional,    // std::optional, std::unique_ptr or std::shared_ptr: a value that may be absent
    Reference,   // to an object or an asset, by its path; only read (Template.h)
};

struct Type;

struct PropertyAccess   // a stored value behind two functions
{
    void (*get)(const void* self, void* context, void (*use)(void* context, const void* value));
    void (*set)(void* self, void* context, void (*fill)(void* context, void* value));
};

struct Field
{
    std::string_view name;
    uint32_t offset = 0;
    const Type* type = nullptr;
    void* (*toBase)(void*) = nullptr;             // a base class instead of a field
    const PropertyAccess* property = nullptr;     // a property instead of a field
    bool onlyRead = false;                        // read when a text has it, never written
    bool isTypeName = false;                      // stands first and names the record itself
};

struct ListAccess
{
    size_t (*size)(const void* list);
    void* (*resize)(void* list, size_t size);     // returns the first element
    const void* (*data)(const void* list);
};

struct MapAccess
{
    void (*each)(const void* map, void* context, void (*visit)(void* context, const void* key, const void* value));
    void* (*add)(void* map, const void* key);     // returns the value's place
    void (*erase)(void* map, const void* key);
    void (*clear)(void* map);
};

struct SetAccess
{
    void (*each)(const void* set, void* context, void (*visit)(void* context, const void* value));
    void (*add)(void* set, void* context, bool (*fill)(void* context, void* value));   // nothing is added when fill says no
    void (*clear)(void* set);
};

struct OptionalAccess
{
    const void* (*get)(const void* optional);     // null when absent
    void* (*make)(void* optional);                // returns the value's place
    void (*clear)(void* optional);

    // Only of pointers to a class with virtual functions: the object may be of a class derived from it.
    const std::type_info& (*typeOf)(const void* value) = nullptr;
    const void* (*whole)(const void* value) = nullptr;
    void (*adopt)(void* optional, void* value) = nullptr;   // takes over what a Type's create() made
};

struct ReferenceAccess
{
    bool (*find)(void* reference, std::string_view path, SceneObject* root);   // false when nothing is there
};

struct Type
{
    Kind kind;
    uint32_t size = 0;
    const char* name = nullptr;                   // of a Record or an Enum, as stored: "SaveData.MoneySaveData"
    const Field* fields = nullptr;
    uint32_t count = 0;                           // of fields, or of an Enum's values
    const char* names = nullptr;                  // of an Enum's values: "Race, Knockout"
    const void* values = nullptr;
    const Type* key = nullptr;                    // of a Map
    const Type* element = nullptr;                // of a Map, a Set, a List or an Optional
    const ListAccess* list = nullptr;
    const SetAccess* set = nullptr;
    const MapAccess* map = nullptr;
    const OptionalAccess* optional = nullptr;
    const ReferenceAccess* reference = nullptr;
    const std::type_info* id = nullptr;           // of a Record
    void* (*create)() = nullptr;                  // a new default Record; null for scene objects and abstract classes
    void (*destroy)(void*) = nullptr;
    void (*reset)(void*) = nullptr;               // gives a Record its defaults again
    void (*afterRead)(void*) = nullptr;
};

// A record that has to work something out after a reader of the stored form has filled it.
struct IJsonPostDeserializeAsyncCallback
{
    virtual ~IJsonPostDeserializeAsyncCallback() = default;
    virtual void PostDeserialize() = 0;
};

// Every described record is listed, so that a reader can choose one by its stored name.
struct TypeEntry
{
    explicit TypeEntry(const Type& t) : type(t), before(std::exchange(last, this)) {}

    const Type& type;
    const TypeEntry* before;
    static constinit const TypeEntry* last;
};

template<class T> struct Description   // found by the linker: order and files don't matter
{
    static const Type type;
    static const TypeEntry entry;
};
template<class T> struct Fields;
template<class T> struct ContainerType;

template<class T>
constexpr const Type* TypeOf();

template<Kind K, class T>
inline constexpr Type scalarType{K, sizeof(T)};

template<class T>
inline constexpr ListAccess listAccess{
    [](const void* list) { return static_cast<const std::vector<T>*>(list)->size(); },
    [](void* list, size_t size) -> void*
    {
        auto& vector = *static_cast<std::vector<T>*>(list);
        vector.resize(size);
        return vector.data();
    },
    [](const void* list) -> const void* { return static_cast<const std::vector<T>*>(list)->data(); },
};

template<class M>
inline constexpr MapAccess mapAccess{
    [](const void* map, void* context, void (*visit)(void*, const void*, const void*))
    {
        for (const auto& [key, value] : *static_cast<const M*>(map))
            visit(context, &key, &value);
    },
    [](void* map, const void* key) -> void* { return &(*static_cast<M*>(map))[*static_cast<const typename M::key_type*>(key)]; },
    [](void* map, const void* key) { static_cast<M*>(map)->erase(*static_cast<const typename M::key_type*>(key)); },
    [](void* map) { static_cast<M*>(map)->clear(); },
};

template<class S>
inline constexpr SetAccess setAccess{
    [](const void* set, void* context, void (*visit)(void*, const void*))
    {
        for (const auto& value : *static_cast<const S*>(set))
            visit(context, &value);
    },
    [](void* set, void* context, bool (*fill)(void*, void*))
    {
        typename S::value_type value{};
        if (fill(context, &value))
            static_cast<S*>(set)->insert(std::move(value));
    },
    [](void* set) { static_cast<S*>(set)->clear(); },
};

template<class O, class T>
constexpr OptionalAccess MakeOptionalAccess()
{
    OptionalAccess access{
        [](const void* optional) -> const void*
        {
            const O& value = *static_cast<const O*>(optional);
            return value ? &*value : nullptr;
        },
        [](void* optional) -> void*
        {
            O& value = *static_cast<O*>(optional);
            if constexpr (std::is_same_v<O, std::optional<T>>)
                return &value.emplace();
            else if constexpr (std::is_abstract_v<T>)
                return nullptr;          // only adopt() can fill it
            else
                return (value = O(new T)).get();
        },
        [](void* optional) { static_cast<O*>(optional)->reset(); },
    };
    if constexpr (std::is_polymorphic_v<T> && !std::is_same_v<O, std::optional<T>>)
    {
        static_assert(std::has_virtual_destructor_v<T>, "Objects of derived classes are deleted through this one");
        access.typeOf = [](const void* value) -> const std::type_info& { return typeid(*static_cast<const T*>(value)); };
        access.whole = [](const void* value) { return dynamic_cast<const void*>(static_cast<const T*>(value)); };
        access.adopt = [](void* optional, void* value) { static_cast<O*>(optional)->reset(static_cast<T*>(value)); };
    }
    return access;
}

template<class O, class T>
inline constexpr OptionalAccess optionalAccess = MakeOptionalAccess<O, T>();

template<class O, class T>
inline constexpr Type optionalType{
    .kind = Kind::Optional, .size = sizeof(O), .element = TypeOf<T>(), .optional = &optionalAccess<O, T>};

template<class M>
inline constexpr Type mapType{.kind = Kind::Map,
                              .size = sizeof(M),
                              .key = TypeOf<typename M::key_type>(),
                              .element = TypeOf<typename M::mapped_type>(),
                              .map = &mapAccess<M>};

template<class T>
struct ContainerType<std::vector<T>>
{
    static_assert(!std::is_same_v<T, bool>, "std::vector<bool> has no addressable elements: use std::vector<uint8_t>");
    static constexpr Type type{.kind = Kind::List, .size = sizeof(std::vector<T>), .element = TypeOf<T>(), .list = &listAccess<T>};
};
template<class T>
struct ContainerType<std::set<T>>
{
    static constexpr Type type{.kind = Kind::Set, .size = sizeof(std::set<T>), .element = TypeOf<T>(), .set = &setAccess<std::set<T>>};
};
template<class K, class V> struct ContainerType<std::map<K, V>> { static constexpr const Type& type = mapType<std::map<K, V>>; };
template<class T> struct ContainerType<std::optional<T>> { static constexpr const Type& type = optionalType<std::optional<T>, T>; };
template<class T> struct ContainerType<std::unique_ptr<T>> { static constexpr const Type& type = optionalType<std::unique_ptr<T>, T>; };
template<class T> struct ContainerType<std::shared_ptr<T>> { static constexpr const Type& type = optionalType<std::shared_ptr<T>, T>; };

template<class T>
constexpr const Type* TypeOf()
{
    if constexpr (std::is_same_v<T, bool>) return &scalarType<Kind::Bool, bool>;
    else if constexpr (std::is_same_v<T, uint8_t>) return &scalarType<Kind::Byte, uint8_t>;
    else if constexpr (std::is_same_v<T, int>) return &scalarType<Kind::Int, int>;
    else if constexpr (std::is_same_v<T, int64_t>) return &scalarType<Kind::Long, int64_t>;
    else if constexpr (std::is_same_v<T, uint64_t>) return &scalarType<Kind::ULong, uint64_t>;
    else if constexpr (std::is_same_v<T, float>) return &scalarType<Kind::Float, float>;
    else if constexpr (std::is_same_v<T, double>) return &scalarType<Kind::Double, double>;
    else if constexpr (std::is_same_v<T, std::string>) return &scalarType<Kind::Text, std::string>;
    else if constexpr (std::is_same_v<T, DateTime>) return &scalarType<Kind::DateTime, DateTime>;
    else if constexpr (requires { ContainerType<T>::type; }) return &ContainerType<T>::type;
    else return &Description<T>::type;   // a record or an enumeration, described in its own .cpp
}

template<class T>
constexpr auto CreateFunction() -> void* (*)()
{
    if constexpr (std::is_default_constructible_v<T> && !std::is_base_of_v<Object, T>)
        return []() -> void* { return new T; };
    else
        return nullptr;
}

template<class T>
constexpr auto ResetFunction() -> void (*)(void*)
{
    if constexpr (std::is_default_constructible_v<T> && std::is_move_assignable_v<T> && !std::is_base_of_v<Object, T>)
        return [](void* object) { *static_cast<T*>(object) = T(); };
    else
        return nullptr;
}

template<class T>
constexpr auto AfterReadFunction() -> void (*)(void*)
{
    if constexpr (std::is_base_of_v<IJsonPostDeserializeAsyncCallback, T>)
        return [](void* object) { static_cast<T*>(object)->PostDeserialize(); };
    else
        return nullptr;
}

template<auto Get, auto Set, class Self>
inline constexpr PropertyAccess propertyAccess{
    [](const void* self, void* context, void (*use)(void*, const void*))
    {
        const auto value = (static_cast<const Self*>(self)->*Get)();
        use(context, &value);
    },
    [](void* self, void* context, void (*fill)(void*, void*))
    {
        auto value = std::decay_t<decltype((static_cast<Self*>(self)->*Get)())>((static_cast<Self*>(self)->*Get)());
        fill(context, &value);
        (static_cast<Self*>(self)->*Set)(value);
    },
};

// A stored name stands first in a list of fields, if at all.
template<size_t Count>
constexpr uint32_t FirstField(const Field (&list)[Count]) { return list[0].isTypeName ? 1 : 0; }

template<size_t Size>
struct StoredTypeName                             // "Races::Lap" becomes "Races.Lap"
{
    char text[Size] = {};

    constexpr StoredTypeName(const char (&source)[Size])
    {
        for (size_t from = 0, to = 0; from < Size; ++from)
            if (source[from] != ':')
                text[to++] = source[from];
            else if (source[from + 1] == ':')
                text[to++] = '.';
    }
};

#define DESCRIBE(T, ...)                                                                            \
    _Pragma("GCC diagnostic push") _Pragma("GCC diagnostic ignored \"-Winvalid-offsetof\"")         \
    template<> struct Fields<T>                                                                     \
    {                                                                                               \
        using Self = T;                                                                             \
        static constexpr Field list[] = {__VA_ARGS__};                                              \
        static constexpr uint32_t first = FirstField(list);                                         \
        static constexpr StoredTypeName typeName{#T};                                               \
    };                                                                                              \
    _Pragma("GCC diagnostic pop")                                                                   \
    template<> constinit const Type Description<T>::type{.kind = Kind::Record,                      \
                                                         .size = sizeof(T),                         \
                                                         .name = Fields<T>::first ? Fields<T>::list[0].name.data() : Fields<T>::typeName.text, \
                                                         .fields = Fields<T>::list + Fields<T>::first, \
                                                         .count = uint32_t(std::size(Fields<T>::list)) - Fields<T>::first, \
                                                         .id = &typeid(T),                          \
                                                         .create = CreateFunction<T>(),             \
                                                         .destroy = [](void* object) { delete static_cast<T*>(object); }, \
                                                         .reset = ResetFunction<T>(),               \
                                                         .afterRead = AfterReadFunction<T>()};      \
    template<> const TypeEntry Description<T>::entry(Description<T>::type)

#define STORED_AS(storedName) Field{.name = storedName, .isTypeName = true}
#define FIELD(member) Field{.name = #member, .offset = offsetof(Self, member), .type = TypeOf<decltype(Self::member)>()}
#define FIELD_AS(name_, member) Field{.name = name_, .offset = offsetof(Self, member), .type = TypeOf<decltype(Self::member)>()}
#define FIELD_ONLY_READ(member) Field{.name = #member, .offset = offsetof(Self, member), .type = TypeOf<decltype(Self::member)>(), .onlyRead = true}
#define BASE(B) Field{.type = &Description<B>::type, .toBase = [](void* self) -> void* { return static_cast<B*>(static_cast<Self*>(self)); }}
#define PROPERTY(name_, Get, Set)                                                                       \
    Field{.name = name_, .type = TypeOf<std::decay_t<decltype((std::declval<Self&>().*&Self::Get)())>>(), \
          .property = &propertyAccess<&Self::Get, &Self::Set, Self>}

#define DESCRIBE_ENUM(E, ...)                                                                       \
    template<> struct Fields<E>                                                                     \
    {                                                                                               \
        using enum E;                                                                               \
        static constexpr E values[] = {__VA_ARGS__};                                                \
    };                                                                                              \
    template<> constinit const Type Description<E>::type{.kind = Kind::Enum,                        \
                                                         .size = sizeof(E),                         \
                                                         .name = #E,                                \
                                                         .count = uint32_t(std::size(Fields<E>::values)), \
                                                         .names = #__VA_ARGS__,                     \
                                                         .values = Fields<E>::values}

// In a class whose fields are private.
#define DESCRIBED template<class> friend struct ::Fields

// The field or property of that name, of the record or its bases. `next` is where it is likely to be; `object` becomes the
// base that has it.
const Field* FindField(const Type& type, std::string_view name, uint32_t& next, void*& object);

// Types by name

std::string_view SimpleName(std::string_view typeName);                  // "SaveData.Outer+Inner" is "Inner"
bool DerivesFrom(const Type& type, const Type& base);                    // or is the same
void* CastToBase(void* object, const Type& type, const Type& base);      // null when it is none
const Type* FindType(const std::type_info& id);                          // of a described record

struct ActualValue
{
    const void* value;
    const Type& type;
};
ActualValue ActualOf(const void* value, const Type& optional);           // the whole object behind a pointer to a base class

// Enumerations by name

int64_t EnumValue(const Type& type, const void* value);
std::string_view EnumName(const Type& type, int64_t value);              // empty when no value has that number
bool SetEnum(const Type& type, std::string_view name, void* value);      // false when there is no such name

template<class E>
    requires std::is_enum_v<E>
std::string ToString(E value)
{
    const std::string_view name = EnumName(*TypeOf<E>(), int64_t(value));
    return name.empty() ? std::to_string(int64_t(value)) : std::string(name);
}

// Copies a record into another of the same type, list by list and text by text; references to the target stay good.
void CopyFields(void* to, const void* from, const Type& type);
