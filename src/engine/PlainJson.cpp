/*
 * Turns described objects into JSON text and back, guided at run time by their Type. Writing
 * recurses through WritePlainJson, which appends to one string and hands records, sets and maps to
 * helpers that return to it for their contents. Reading builds no tree: the parser calls Reader,
 * which keeps a stack of open places, works out where the next value goes and lets the Store
 * functions convert it to the kind found there. FindMisspelt does build a tree and walks it beside
 * the type, without touching an object.
 */
#include "engine/PlainJson.h"
#include <charconv>
#include <cmath>
#include <cstring>
#include <fmt/format.h>
#include <limits>
#include <nlohmann/json.hpp>

namespace
{
template<class T> const T& As(const void* place) { return *static_cast<const T*>(place); }
template<class T> T& As(void* place) { return *static_cast<T*>(place); }

// The test for control characters goes through unsigned char because UTF-8 bytes above 127 are
// negative where char is signed; this way they pass unchanged.
void WriteText(std::string& out, std::string_view text)
{
    out += '"';
    for (const char c : text)
    {
        if (c == '"' || c == '\\')
            (out += '\\') += c;
        else if (c == '\n')
            out += "\\n";
        else if (static_cast<unsigned char>(c) < 32)
        {
            char code[8];
            std::snprintf(code, sizeof code, "\\u%04x", c);
            out += code;
        }
        else
            out += c;
    }
    out += '"';
}

template<class N>
void WriteNumber(std::string& out, N number)
{
    if constexpr (std::is_floating_point_v<N>)
        if (!std::isfinite(number))
            number = 0;                      // JSON has no such numbers
    char digits[40];
    out.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}

// Writes fields without braces, so that those of a base, reached by recursion, land in the same
// JSON object as the derived ones. All levels share first, or the comma where base and derived
// fields meet would go wrong.
void WriteMembers(std::string& out, const void* object, const Type& type, bool& first)
{
    for (uint32_t i = 0; i < type.count; ++i)
    {
        const Field& field = type.fields[i];
        if (field.toBase)
        {
            WriteMembers(out, field.toBase(const_cast<void*>(object)), *field.type, first);
            continue;
        }
        if (!std::exchange(first, false))
            out += ',';
        WriteText(out, field.name);
        out += ':';
        if (!field.property)
        {
            WritePlainJson(out, static_cast<const char*>(object) + field.offset, *field.type);
            continue;
        }
        // The callback captures nothing, so the output and the type reach it through the void
        // pointer.
        struct Context { std::string& out; const Type& type; } context{out, *field.type};
        field.property->get(object, &context, [](void* c, const void* value)
        {
            WritePlainJson(As<Context>(c).out, value, As<Context>(c).type);
        });
    }
}

// Only texts, numbers and enumerations are keys.
void WriteKey(std::string& out, const void* key, const Type& type)
{
    std::string text;
    WritePlainJson(text, key, type);
    // JSON wants texts as keys. A text or a named enumeration has its quotes by now; a number gets
    // them here, 7 becoming "7".
    if (text.starts_with('"'))
        out += text;
    else
        WriteText(out, text);
}

void WriteSet(std::string& out, const void* set, const Type& type)
{
    struct Context { std::string& out; const Type& element; bool first = true; } context{out, *type.element};
    out += '[';
    type.set->each(set, &context, [](void* c, const void* value)
    {
        Context& context = As<Context>(c);
        if (!std::exchange(context.first, false))
            context.out += ',';
        WritePlainJson(context.out, value, context.element);
    });
    out += ']';
}

void WriteMap(std::string& out, const void* map, const Type& type)
{
    struct Context { std::string& out; const Type& type; bool first = true; } context{out, type};
    out += '{';
    type.map->each(map, &context, [](void* c, const void* key, const void* value)
    {
        Context& context = As<Context>(c);
        if (!std::exchange(context.first, false))
            context.out += ',';
        WriteKey(context.out, key, *context.type.key);
        context.out += ':';
        WritePlainJson(context.out, value, *context.type.element);
    });
    out += '}';
}

template<class N>
void Store(void* to, double number)          // out of range gives the nearest end, never undefined behaviour
{
    using Limits = std::numeric_limits<N>;
    // NaN fails every comparison and would reach the cast, so it goes first. The upper test is >=
    // because double(INT64_MAX) rounds up to 2^63, which no longer fits. For a byte, 300 gives
    // 255, -4 gives 0 and 3.9 gives 3.
    if (std::isnan(number))
        As<N>(to) = 0;
    else if (number <= double(Limits::lowest()))
        As<N>(to) = Limits::lowest();
    else if (number >= double(Limits::max()))
        As<N>(to) = Limits::max();
    else
        As<N>(to) = N(number);
}

template<class N>
void StoreInteger(void* to, N number, const Type& type)
{
    switch (type.kind)
    {
    // N is int64_t or uint64_t, so only an unsigned value above INT64_MAX can fail to fit here,
    // and only a negative one in the next case.
    case Kind::Long: As<int64_t>(to) = std::in_range<int64_t>(number) ? int64_t(number) : INT64_MAX; break;
    case Kind::ULong: As<uint64_t>(to) = std::in_range<uint64_t>(number) ? uint64_t(number) : 0; break;
    case Kind::Bool: As<bool>(to) = number != 0; break;
    case Kind::Byte: Store<uint8_t>(to, double(number)); break;
    case Kind::Int: Store<int>(to, double(number)); break;
    case Kind::Float: As<float>(to) = float(number); break;
    case Kind::Double: As<double>(to) = double(number); break;
    case Kind::Text: As<std::string>(to) = std::to_string(number); break;
    case Kind::Enum: std::memcpy(to, &number, type.size); break;   // little-endian
    default: break;
    }
}

void StoreReal(void* to, double number, const Type& type)
{
    if (type.kind == Kind::Float)
        As<float>(to) = float(number);
    else if (type.kind == Kind::Double)
        As<double>(to) = number;
    else
    {
        // The fraction is dropped towards zero, -2.7 becoming -2; StoreInteger then applies the
        // range of the target itself.
        int64_t whole;
        Store<int64_t>(&whole, number);
        StoreInteger(to, whole, type);
    }
}

// Moves the text away when the target is a text, so the caller must not use it afterwards. What
// cannot be converted leaves the target as it was, except that a Bool turns false.
void StoreText(void* to, std::string& text, const Type& type)
{
    const char* begin = text.data();
    const char* end = begin + text.size();
    if (type.kind == Kind::Text)
        As<std::string>(to) = std::move(text);
    else if (type.kind == Kind::DateTime)
        As<DateTime>(to) = ParseDateTime(text).value_or(As<DateTime>(to));
    else if (type.kind == Kind::Bool)
        As<bool>(to) = text == "true" || text == "True" || text == "1";
    else if (type.kind == Kind::Float || type.kind == Kind::Double)
    {
        // from_chars stops at the first character that does not belong: "1.5px" gives 1.5, and
        // "px" gives an error and stores nothing.
        double number = 0;
        if (std::from_chars(begin, end, number).ec == std::errc())
            StoreReal(to, number, type);
    }
    else if (type.kind != Kind::Enum || !SetEnum(type, text, to))
    {
        // An enumeration comes here only when SetEnum rejects the name, so a number in quotes
        // still works: "3" stores 3.
        int64_t number = 0;
        if (std::from_chars(begin, end, number).ec == std::errc())
            StoreInteger(to, number, type);
    }
}

// Follows the parser from event to event. Where the next value goes is on the stack; there is no tree in between.
class Reader
{
public:
    Reader(void* object, const Type& type, SceneObject* root) : m_target(object), m_type(&type), m_root(root) {}

    bool null()
    {
        if (m_skip || m_property)
            return true;
        const Type* type;
        // Target and not Present, which would make an absent value just to clear it. In a list a
        // null still uses up a position: [1, null, 3] has three elements.
        void* to = Target(type);
        if (to && type->kind == Kind::Optional)
            type->optional->clear(to);
        return true;
    }
    bool boolean(bool value) { return Value([&](void* to, const Type& type) { StoreInteger(to, int64_t(value), type); }); }
    bool number_integer(int64_t value) { return Value([&](void* to, const Type& type) { StoreInteger(to, value, type); }); }
    bool number_unsigned(uint64_t value) { return Value([&](void* to, const Type& type) { StoreInteger(to, value, type); }); }
    bool number_float(double value, const std::string&) { return Value([&](void* to, const Type& type) { StoreReal(to, value, type); }); }
    bool string(std::string& value)
    {
        return Value([&](void* to, const Type& type)
        {
            if (type.kind != Kind::Reference)
                StoreText(to, value, type);
            else if (!type.reference->find(to, value, m_root))
                error += "nothing is at '" + value + "'; ";
        });
    }
    bool binary(std::vector<uint8_t>&) { return true; }

    bool key(std::string& name)
    {
        if (m_skip)
            return true;
        Place& place = m_stack.back();
        if (place.type->kind == Kind::Map)
        {
            AddToMap(place, name);
            return true;
        }
        void* object = place.object;
        const Field* field = FindField(*place.type, name, place.next, object);
        m_type = field ? field->type : nullptr;
        m_property = field && field->property ? field : nullptr;
        // Null for an unknown key, so the value after it is dropped. A property gets the object
        // itself, because its setter works on that and not on an offset.
        m_target = !field ? nullptr : m_property ? object : static_cast<char*>(object) + field->offset;
        return true;
    }

    bool start_object(size_t) { return Open(false); }
    bool start_array(size_t) { return Open(true); }
    bool end_object() { return Close(); }
    bool end_array() { return Close(); }

    template<class Error>
    bool parse_error(size_t position, const std::string&, const Error& what)
    {
        // Replaces whatever was collected about references; returning false ends the parsing.
        error = "at byte " + std::to_string(position) + ": " + what.what();
        return false;
    }

    std::string error;

private:
    struct Place
    {
        // Points into the parent's storage. It stays valid because a parent list or map gets its
        // next element only after this place is closed.
        void* object;
        const Type* type;
        uint32_t next;   // element of a list; field that is likely to come next
        bool isList;
    };
    static constexpr size_t deepest = 64;
    static constexpr size_t mostBytesOfLists = 8 << 20;    // of all their elements: two bytes of a text can make one of a thousand

    // Runs before the element is made, adds up over the whole read and counts map entries too.
    // With elements of 1000 bytes the 8389th throws, as 8389000 exceeds 8388608. It throws because
    // a null from Target already means an unwanted value; ReadPlainJson catches it.
    void TakeRoom(const Type& element)
    {
        if ((m_bytesOfLists += element.size) > mostBytesOfLists)
            throw std::length_error("its lists are too long");
    }

    void AddToMap(Place& place, std::string& name)
    {
        const Type& key = *place.type->key;
        m_property = nullptr;
        m_type = place.type->element;
        TakeRoom(*m_type);
        if (key.kind == Kind::Text)
            m_target = place.type->map->add(place.object, &name);
        else
        {
            // Eight bytes have room for a number or an enumeration in its own form; a number that
            // cannot be parsed leaves the key 0.
            int64_t value = 0;
            StoreText(&value, name, key);
            m_target = place.type->map->add(place.object, &value);
        }
    }

    void NextOfList(Place& place)
    {
        // Moves on even when the value finds no target, so a field that is passed over does not
        // shift those behind it.
        const uint32_t index = place.next++;
        m_target = nullptr;
        if (place.type->kind == Kind::List)
        {
            m_type = place.type->element;
            TakeRoom(*m_type);
            // Resizing may move the elements, so the address is worked out afresh: index 2 with
            // elements of 12 bytes lies 24 bytes from the start.
            m_target = static_cast<char*>(place.type->list->resize(place.object, index + 1)) + m_type->size * index;
        }
        else if (place.type->kind == Kind::Record && index < place.type->count)
        {
            const Field& field = place.type->fields[index];
            m_type = field.type;
            if (!field.toBase && !field.property)
                m_target = static_cast<char*>(place.object) + field.offset;
        }
    }

    // The place of the next value; null when nobody wants it. Makes an absent optional value.
    void* Target(const Type*& type)
    {
        // Each call uses up a position of the open list, so it must run just once per value; a
        // second call would leave a hole.
        if (!m_stack.empty() && m_stack.back().isList)
            NextOfList(m_stack.back());
        type = m_type;
        return m_target;
    }

    void* Present(const Type*& type)
    {
        void* to = Target(type);
        // A loop, since an optional may hold another; type ends as that of the innermost value.
        while (to && type->kind == Kind::Optional)
        {
            to = type->optional->make(to);
            type = type->element;
        }
        return to;
    }

    template<class Use>
    bool Value(Use use)
    {
        if (m_skip)
            return true;
        // An element of a set has no address before its value is known, so add gives the callback
        // something to fill. This must come before Present, which finds no target in a set.
        if (!m_stack.empty() && m_stack.back().type->kind == Kind::Set)
        {
            const Place& place = m_stack.back();
            struct Context { Use& use; const Type& type; } context{use, *place.type->element};
            place.type->set->add(place.object, &context, [](void* c, void* value)
            {
                As<Context>(c).use(value, As<Context>(c).type);
                return true;
            });
            return true;
        }
        if (m_property)
        {
            struct Context { Use& use; const Type& type; } context{use, *m_type};
            m_property->property->set(m_target, &context, [](void* c, void* value)
            {
                As<Context>(c).use(value, As<Context>(c).type);
            });
            return true;
        }
        const Type* type;
        if (void* to = Present(type))
            use(to, *type);
        return true;
    }

    bool Open(bool isList)
    {
        if (m_skip)
        {
            ++m_skip;
            return true;
        }
        const Type* type;
        void* to = m_property ? nullptr : Present(type);
        // Bool stands for having no target, as it fits neither kind of bracket. After a property
        // type is not even set, so it may be read only when to is not null.
        const Kind kind = to ? type->kind : Kind::Bool;
        const bool fits = isList ? kind == Kind::List || kind == Kind::Set || (kind == Kind::Record && !type->fields->toBase)
                                 : kind == Kind::Record || kind == Kind::Map;
        if (!fits)
        {
            // Counts this bracket; inner ones add to it and Close subtracts, so {"a": [1]} under
            // an unknown key runs 1, 2, 1, 0.
            m_skip = 1;
            return true;
        }
        // Lists and sets are replaced by what the text holds. A map is not emptied, so entries
        // that the text does not name stay.
        if (kind == Kind::List)
            type->list->resize(to, 0);
        if (kind == Kind::Set)
            type->set->clear(to);
        m_stack.push_back({to, type, 0, isList});
        // The 65th open place ends the reading; skipped brackets take no place and do not count.
        if (m_stack.size() <= deepest)
            return true;
        error = "nested too deeply";
        return false;
    }

    bool Close()
    {
        if (m_skip)
            --m_skip;
        else
            m_stack.pop_back();
        return true;
    }

    std::vector<Place> m_stack;
    // Starts as the whole object, so the outermost bracket opens it like any nested value.
    void* m_target;
    const Type* m_type;
    SceneObject* m_root;
    const Field* m_property = nullptr;
    int m_skip = 0;      // depth inside a value that nobody wants
    size_t m_bytesOfLists = 0;
};
}

void WritePlainJson(std::string& out, const void* object, const Type& type)
{
    switch (type.kind)
    {
    case Kind::Bool: out += As<bool>(object) ? "true" : "false"; break;
    case Kind::Byte: WriteNumber(out, int(As<uint8_t>(object))); break;
    case Kind::Int: WriteNumber(out, As<int>(object)); break;
    case Kind::Long: WriteNumber(out, As<int64_t>(object)); break;
    case Kind::ULong: WriteNumber(out, As<uint64_t>(object)); break;
    case Kind::Float: WriteNumber(out, As<float>(object)); break;
    case Kind::Double: WriteNumber(out, As<double>(object)); break;
    case Kind::Text: WriteText(out, As<std::string>(object)); break;
    case Kind::DateTime: WriteText(out, ToString(As<DateTime>(object))); break;
    case Kind::Enum:
    {
        const int64_t value = EnumValue(type, object);
        const std::string_view name = EnumName(type, value);
        // A value without a name is written as a number, which StoreInteger takes back.
        if (name.empty())
            WriteNumber(out, value);
        else
            WriteText(out, name);
        break;
    }
    case Kind::Record:
    {
        bool first = true;
        out += '{';
        WriteMembers(out, object, type, first);
        out += '}';
        break;
    }
    case Kind::List:
    {
        const size_t count = type.list->size(object);
        const char* elements = static_cast<const char*>(type.list->data(object));
        out += '[';
        for (size_t i = 0; i < count; ++i)
        {
            if (i > 0)
                out += ',';
            WritePlainJson(out, elements + i * type.element->size, *type.element);
        }
        out += ']';
        break;
    }
    case Kind::Set: WriteSet(out, object, type); break;
    case Kind::Map: WriteMap(out, object, type); break;
    case Kind::Optional:
        if (const void* value = type.optional->get(object))
            WritePlainJson(out, value, *type.element);
        else
            out += "null";
        break;
    // A reference is not stored. Reading this null back leaves the one in the object alone, since
    // null() clears only optionals.
    case Kind::Reference: out += "null"; break;
    }
}

bool ReadPlainJson(std::string_view text, void* object, const Type& type, std::string* error, SceneObject* root)
{
    Reader reader(object, type, root);
    bool read = false;
    try
    {
        // The two flags demand that nothing follows the value and allow comments in the text.
        read = nlohmann::json::sax_parse(text.begin(), text.end(), &reader, nlohmann::json::input_format_t::json, true, true);
    }
    catch (const std::length_error& tooLong)
    {
        reader.error = tooLong.what();
    }
    // Also set when reading succeeds: empty, or naming the references that led nowhere.
    if (error)
        *error = reader.error;
    return read;
}

// Descends through the text and the type in step. An unknown key is reported once, without a look
// at what lies below it; keys of a map are not checked, only their values.
static void AddMisspelt(const nlohmann::json& written, const Type& type, const std::string& path, std::vector<std::string>& misspelt)
{
    const auto placeOf = [&path](const std::string& key) { return path.empty() ? key : path + "." + key; };
    if (type.kind == Kind::Optional)
        AddMisspelt(written, *type.element, path, misspelt);
    else if (int64_t value = 0; type.kind == Kind::Enum && written.is_string() && !SetEnum(type, written.get<std::string>(), &value))
        misspelt.push_back(fmt::format("{}: {} is not in DESCRIBE_ENUM({}, {})", path, written.get<std::string>(), type.name,
                                       type.names));
    else if (type.kind == Kind::List || type.kind == Kind::Set || type.kind == Kind::Map)
        for (const auto& [key, element] : written.items())             // of a list: its indices
            AddMisspelt(element, *type.element, placeOf(key), misspelt);
    else if (type.kind == Kind::Record && written.is_object())
        for (const auto& [key, field] : written.items())
        {
            // FindField asks for a position and an object; only the type of the field matters
            // here, so both are throwaways.
            uint32_t next = 0;
            void* object = nullptr;
            if (const Field* known = FindField(type, key, next, object))
                AddMisspelt(field, *known->type, placeOf(key), misspelt);
            else
                misspelt.push_back(placeOf(key));
        }
}

std::vector<std::string> FindMisspelt(std::string_view text, const Type& type)
{
    std::vector<std::string> misspelt;
    // Unlike ReadPlainJson, this throws when the text is damaged.
    AddMisspelt(nlohmann::json::parse(text, nullptr, true, true), type, "", misspelt);
    return misspelt;
}
