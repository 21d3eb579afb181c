/*
 * Turns described values into JSON text and back, guided by Type tables instead of code for each
 * class. Writer walks a value by its kind and appends to one string; Reader walks the parsed
 * JSONNodes and fills memory in place, using the type's accessors for lists, sets, maps, optionals
 * and properties. Failures travel as JsonError: when errors are skipped, Try stops them at a
 * single member or element, otherwise they end the read. The JSON functions at the end parse the
 * text and keep the nodes alive while a Reader refers to them.
 */
#include "foundation/RecordJson.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "foundation/DynamicTypes.h"
#include "foundation/RecordJsonNodes.h"
#include "foundation/SafeCall.h"
#include <charconv>
#include <cmath>

namespace
{
// Nothing checks these casts: `place` must really hold the T that the kind of its Type stands for.
template<class T> const T& Typed(const void* place) { return *static_cast<const T*>(place); }
template<class T> T& Typed(void* place) { return *static_cast<T*>(place); }

constexpr std::string_view nullMarker = "null", classKey = "__class";

// Writing

template<class Number>
void AppendWhole(std::string& out, Number number)
{
    // The longest 64-bit numbers take 20 characters with their sign, so the conversion cannot run
    // out of room.
    char digits[24];
    out.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
}

// As printf's %.7G and %.15G have it: stored numbers lose what is beyond, and always did.
template<class Number>
void AppendReal(std::string& out, Number number)
{
    constexpr int digits = std::is_same_v<Number, float> ? 7 : 15;
    constexpr Number firstWithExponent = std::is_same_v<Number, float> ? Number(1e7) : Number(1e15);
    if (std::isnan(number))
        out += "NaN";
    else if (std::isinf(number))
        out += number > 0 ? "Infinity" : "-Infinity";
    else if (std::abs(number) < firstWithExponent && number == std::trunc(number))
        AppendWhole(out, int64_t(number));           // the same text, sooner
    else
    {
        char text[40];
        char* end = std::to_chars(text, text + sizeof text, number, std::chars_format::general, digits).ptr;
        // std::to_chars writes a small e where %G has a capital one: 1e+20 becomes 1E+20.
        std::replace(text, end, 'e', 'E');
        out.append(text, end);
    }
}

void AppendEnum(std::string& out, const void* value, const Type& type)
{
    const int64_t number = EnumValue(type, value);
    // A number without a name, such as a mix of flags may be, is written as digits; ReadEnum takes
    // names and numbers.
    const std::string_view name = EnumName(type, number);
    if (name.empty())
        AppendWhole(out, number);
    else
        out += name;
}

// Without its quotes; false for what is no scalar.
bool AppendScalar(std::string& out, const void* value, const Type& type)
{
    // Quotes are left to the caller because the text also serves as a map key, which gets its
    // quotes from WriteJSONText.
    switch (type.kind)
    {
    case Kind::Bool: out += Typed<bool>(value) ? "True" : "False"; return true;
    case Kind::Byte: AppendWhole(out, int(Typed<uint8_t>(value))); return true;
    case Kind::Int: AppendWhole(out, Typed<int>(value)); return true;
    case Kind::Long: AppendWhole(out, Typed<int64_t>(value)); return true;
    case Kind::ULong: AppendWhole(out, Typed<uint64_t>(value)); return true;
    case Kind::Float: AppendReal(out, Typed<float>(value)); return true;
    case Kind::Double: AppendReal(out, Typed<double>(value)); return true;
    case Kind::DateTime: out += ToString(Typed<DateTime>(value)); return true;
    case Kind::Enum: AppendEnum(out, value, type); return true;
    default: return false;
    }
}

class Writer
{
public:
    Writer(std::string& out, bool shortNames) : m_out(out), m_shortNames(shortNames) {}

    void Write(const void* value, const Type& type)
    {
        // Scalars stand in quotes like text, so the number 5 is written as "5"; the reader tells
        // them apart by the expected type, not by the notation.
        switch (type.kind)
        {
        case Kind::Text: WriteJSONText(m_out, Typed<std::string>(value)); break;
        case Kind::Record: WriteRecord(value, type); break;
        case Kind::List: WriteList(value, type); break;
        case Kind::Set: WriteSet(value, type); break;
        case Kind::Map: WriteMap(value, type); break;
        case Kind::Optional:
            if (const void* present = type.optional->get(value))
            {
                // The value may be of a class derived from the declared one. It is written as what
                // it is, so that its own members and class name get into the text.
                const ActualValue actual = ActualOf(present, type);
                Write(actual.value, actual.type);
                break;
            }
            [[fallthrough]];
        case Kind::Reference: WriteJSONText(m_out, nullMarker); break;
        default:
            m_out += '"';
            AppendScalar(m_out, value, type);
            m_out += '"';
        }
    }

private:
    void WriteRecord(const void* record, const Type& type)
    {
        // One separator runs through both passes and the class name, so commas come out right even
        // when a pass writes nothing. The class name stands last and is there even for a record
        // without members.
        const char* separator = "";
        m_out += '{';
        WriteMembers(record, type, false, separator);
        WriteMembers(record, type, true, separator);
        WriteName(classKey, separator);
        m_out += '"';
        m_out += m_shortNames ? SimpleName(type.name) : std::string_view(type.name);
        m_out += "\"}";
    }

    // A record's own members come before those of its base; all fields before any property.
    void WriteMembers(const void* record, const Type& type, bool properties, const char*& separator)
    {
        for (uint32_t i = 0; i < type.count; ++i)
        {
            const Field& field = type.fields[i];
            // Entries for a base are left to the second loop, and those marked onlyRead are not
            // written at all. The last test picks fields in one pass and properties in the other.
            if (field.toBase || field.onlyRead || properties != (field.property != nullptr))
                continue;
            if (properties)
                WriteProperty(record, field, separator);
            else
                WriteMember(static_cast<const char*>(record) + field.offset, field, separator);
        }
        // The base part may lie elsewhere in the object, so toBase supplies its address. It takes
        // a pointer to changeable data, hence the cast; the record is only read here.
        for (uint32_t i = 0; i < type.count; ++i)
            if (const Field& field = type.fields[i]; field.toBase)
                WriteMembers(field.toBase(const_cast<void*>(record)), *field.type, properties, separator);
    }

    void WriteProperty(const void* record, const Field& field, const char*& separator)
    {
        // The getter hands its value to a callback that captures nothing, so all that the callback
        // needs travels in this context. The separator is a reference, as the members that follow
        // must see its change.
        struct Context { Writer& writer; const Field& field; const char*& separator; } context{*this, field, separator};
        field.property->get(record, &context, [](void* c, const void* value)
        {
            Typed<Context>(c).writer.WriteMember(value, Typed<Context>(c).field, Typed<Context>(c).separator);
        });
    }

    void WriteMember(const void* value, const Field& field, const char*& separator)
    {
        // Empty members are left out, name and all. In a list, by contrast, Write puts down the
        // null marker, so that the other elements keep their positions.
        if (field.type->kind == Kind::Reference || (field.type->kind == Kind::Optional && !field.type->optional->get(value)))
            return;
        WriteName(field.name, separator);
        Write(value, *field.type);
    }

    void WriteName(std::string_view name, const char*& separator)
    {
        // Gives back the former separator and leaves a comma for the next call: the first name
        // gets "", the later ones ", ".
        m_out += std::exchange(separator, ", ");
        m_out += '"';
        m_out += name;
        m_out += "\":";
    }

    void WriteList(const void* list, const Type& type)
    {
        const size_t count = type.list->size(list);
        // The elements lie side by side, and the size of the element type is the step from one to
        // the next.
        const char* elements = static_cast<const char*>(type.list->data(list));
        m_out += "[ ";
        for (size_t i = 0; i < count; ++i)
        {
            if (i > 0)
                m_out += ", ";
            Write(elements + i * type.element->size, *type.element);
        }
        m_out += " ]";
    }

    void WriteSet(const void* set, const Type& type)
    {
        struct Context { Writer& writer; const Type& element; const char* separator = ""; } context{*this, *type.element};
        m_out += "[ ";
        type.set->each(set, &context, [](void* c, const void* value)
        {
            // Bound by reference, since a copy of the separator would stay empty and no comma
            // would ever appear.
            auto& [writer, element, separator] = Typed<Context>(c);
            writer.m_out += std::exchange(separator, ", ");
            writer.Write(value, element);
        });
        m_out += " ]";
    }

    void WriteMap(const void* map, const Type& type)
    {
        struct Context { Writer& writer; const Type& type; const char* separator = ""; } context{*this, type};
        m_out += '{';
        type.map->each(map, &context, [](void* c, const void* key, const void* value)
        {
            auto& [writer, type, separator] = Typed<Context>(c);
            std::string name;
            // A key that is no scalar is taken for a std::string, so maps with keys of another
            // kind must not get here.
            if (!AppendScalar(name, key, *type.key))
                name = Typed<std::string>(key);
            writer.m_out += std::exchange(separator, ", ");
            // An empty key is replaced by a random id, so the name in the text is never empty, but
            // it also differs from the key in the map.
            WriteJSONText(writer.m_out, name.empty() ? RandomId() : name);
            writer.m_out += ':';
            writer.Write(value, *type.element);
        });
        m_out += '}';
    }

    std::string& m_out;
    bool m_shortNames;
};

// Reading

std::string_view Trimmed(std::string_view text)
{
    // For text of blanks alone `begin` becomes the size, and substr from there is empty, whatever
    // the length works out to.
    const size_t begin = std::min(text.find_first_not_of(" \t"), text.size());
    return text.substr(begin, text.find_last_not_of(" \t") + 1 - begin);
}

// The whole text must be the number.
template<class Number>
bool ReadNumber(std::string_view text, Number& number)
{
    text = Trimmed(text);
    // std::from_chars knows no leading plus, so it is taken off. "+-5" keeps it and is thus
    // refused instead of being read as -5.
    if (text.size() > 1 && text.front() == '+' && text[1] != '-')
        text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Reading must also have used up the text: "12x" yields 12 but stops before the x, which
    // counts as a failure.
    return error == std::errc() && end == text.data() + text.size();
}

template<class Number>
Number NumberOrZero(std::string_view text)
{
    Number number = 0;
    // The number is dropped on failure even if a part was read, so "12x" gives 0 and not 12.
    return ReadNumber(text, number) ? number : 0;
}

template<class Number>
Number NumberOrThrow(std::string_view text)
{
    Number number = 0;
    if (!ReadNumber(text, number))
        throw JsonError(fmt::format("'{:.80}' is no whole number", text));
    return number;
}

bool ReadBool(std::string_view text)
{
    const std::string_view word = Trimmed(text);
    // Everything but the word false, in any case of letters, is true, even "0" and an empty text.
    return !(word.size() == 5 && strncasecmp(word.data(), "false", 5) == 0);
}

bool IsNull(const JSONNode& node)
{
    // Goes by the word alone, in any case of letters, because Writer puts the null marker in
    // quotes like a text.
    return node.kind == JSONNode::Value && node.text.size() == 4 && strncasecmp(node.text.data(), "null", 4) == 0;
}

// "Red, Blue" is both flags.
bool ReadEnumNames(std::string_view text, void* to, const Type& type)
{
    // Collected aside and copied at the end, so an unknown name leaves the target as it was. With
    // Red = 1 and Blue = 2, "Red, Blue" gives 1 | 2 = 3.
    int64_t all = 0;
    while (true)
    {
        const size_t comma = text.find(',');
        int64_t value = 0;
        if (!SetEnum(type, Trimmed(text.substr(0, comma)), &value))
            return false;
        all |= value;
        if (comma == text.npos)
            break;
        text.remove_prefix(comma + 1);
    }
    std::memcpy(to, &all, type.size);                // little-endian
    return true;
}

void ReadEnum(std::string_view text, void* to, const Type& type)
{
    int number = 0;
    // A single name is tried first, then a number, then a list of names. A number is taken here
    // even when no name belongs to it; MakesSense is the stricter check.
    if (SetEnum(type, text, to))
        return;
    if (ReadNumber(text, number))
    {
        const int64_t wide = number;
        std::memcpy(to, &wide, type.size);           // little-endian
    }
    else if (!ReadEnumNames(text, to, type))
        throw JsonError(fmt::format("Wrong enum value: '{:.80}' is not defined in {} enum", text, SimpleName(type.name)));
}

// The game itself writes no value that its enumeration lacks, nor a number that is none. Where errors are skipped, both count as one.
bool MakesSense(std::string_view text, const Type& type)
{
    // "nan" is refused, whereas "abc" counts as 0 and passes, just as ReadPlainValue will read it.
    if (type.kind == Kind::Float || type.kind == Kind::Double)
        return std::isfinite(NumberOrZero<double>(text));
    int64_t value = 0;
    // Read into a local number first, so the real target stays untouched if the value is turned
    // down. A name that the type lacks already throws in ReadEnum.
    if (type.kind == Kind::Enum)
        ReadEnum(text, &value, type);
    return type.kind != Kind::Enum || !EnumName(type, EnumValue(type, &value)).empty();
}

void ReadPlainValue(std::string_view text, void* to, const Type& type)
{
    // Kinds differ in how they take bad text: Int, Byte, Float and Double become 0, while Long,
    // ULong, Enum and DateTime throw. A Byte is read as an int and keeps the low eight bits, so
    // "300" gives 44.
    switch (type.kind)
    {
    case Kind::Bool: Typed<bool>(to) = ReadBool(text); break;
    case Kind::Byte: Typed<uint8_t>(to) = uint8_t(NumberOrZero<int>(text)); break;
    case Kind::Int: Typed<int>(to) = NumberOrZero<int>(text); break;
    case Kind::Long: Typed<int64_t>(to) = NumberOrThrow<int64_t>(text); break;
    case Kind::ULong: Typed<uint64_t>(to) = NumberOrThrow<uint64_t>(text); break;
    case Kind::Float: Typed<float>(to) = NumberOrZero<float>(text); break;
    case Kind::Double: Typed<double>(to) = NumberOrZero<double>(text); break;
    case Kind::Text: Typed<std::string>(to) = text; break;
    case Kind::Enum: ReadEnum(text, to, type); break;
    case Kind::DateTime:
        if (const auto time = ParseDateTime(text))
            Typed<DateTime>(to) = *time;
        else
            throw JsonError(fmt::format("'{:.80}' is no date and time", text));
        break;
    default: break;
    }
}

const char* ScalarName(Kind kind)
{
    switch (kind)
    {
    case Kind::Bool: return "Boolean";
    case Kind::Byte: return "Byte";
    case Kind::Int: return "Int32";
    case Kind::Long: return "Int64";
    case Kind::ULong: return "UInt64";
    case Kind::Float: return "Single";
    case Kind::Double: return "Double";
    case Kind::Text: return "String";
    case Kind::DateTime: return "DateTime";
    default: return "Enum";
    }
}

// All types of the text's simple name; where there are several, only those of exactly that full name.
std::vector<const Type*> TypesNamed(std::string_view name, const Type* base)
{
    // The search goes by simple name, so a text with short class names, or with another prefix
    // before the same name, still finds its type. The base narrows the choice before the full name
    // has to decide.
    std::vector<const Type*> types = Utils::DynamicTypesManager::GetTypes(SimpleName(name));
    if (base)
        std::erase_if(types, [&](const Type* type) { return !DerivesFrom(*type, *base); });
    if (types.size() > 1)
        std::erase_if(types, [&](const Type* type) { return type->name != name; });
    return types;
}

JsonError UnknownClass(std::string_view name)
{
    return JsonError(fmt::format("Cannot find requested type to deserialize - {}", name));
}

// The class that an object's text asks for: the expected one, or one derived from it.
const Type& ClassOf(const JSONNode& node, const Type& expected)
{
    // For an object node the text is its class name. Other nodes pass with the expected type, and
    // their wrong kind is reported when the members are read.
    if (node.kind != JSONNode::Object || node.text.empty() || node.text == expected.name)
        return expected;
    const std::vector<const Type*> types = TypesNamed(node.text, &expected);
    if (types.empty())
        throw UnknownClass(node.text);
    if (types.size() > 1)
        throw JsonError(fmt::format("Not found candidate type: {}", SimpleName(expected.name)));
    return *types.front();
}

// An object that exists cannot change its class.
void CheckClass(const JSONNode& node, const Type& type)
{
    if (node.text.empty() || node.text == type.name)
        return;
    // Searched without a base, so that a class which exists but does not fit gets the mismatch
    // message with both names instead of an unknown class.
    const std::vector<const Type*> types = TypesNamed(node.text, nullptr);
    if (types.empty())
        throw UnknownClass(node.text);
    if (types.size() > 1)
    {
        std::string names;
        for (const Type* each : types)
            (names += each->name) += ' ';
        throw JsonError(fmt::format("Class name ambiguity: found {} types with names [ {}]", types.size(), names));
    }
    const std::string_view incoming = types.front()->name;
    if (!DerivesFrom(*types.front(), type))
        throw JsonError(fmt::format("Type mismatch - field with type {} cannot be assigned from incoming type {} ({})",
                                    SimpleName(type.name), incoming, SimpleName(incoming)));
}

class Reader
{
public:
    Reader(const JSONNodes& nodes, bool skipErrors, JsonLimits most = {}) : m_nodes(nodes), m_skipErrors(skipErrors), m_most(most) {}

    // `isNew`: it has its defaults. What existed before is replaced, not mixed with the text.
    void Read(const JSONNode& node, void* to, const Type& type, bool isNew)
    {
        // The type decides what is read, and the node must fit it. A Reference is passed over, as
        // Writer never stores one; what the target holds there stays.
        switch (type.kind)
        {
        case Kind::Record: ReadRecord(node, to, type, isNew); break;
        case Kind::List: ReadList(node, to, type); break;
        case Kind::Set: ReadSet(node, to, type); break;
        case Kind::Map: ReadMap(node, to, type); break;
        case Kind::Optional: ReadOptional(node, to, type); break;
        case Kind::Reference: break;
        default:
            if (node.kind != JSONNode::Value)
                throw JsonError(fmt::format("Type mismatch - expected '{}' but found {}", ScalarName(type.kind), m_nodes.ToText(node)));
            // Concerns plain values alone; the length of lists is checked in ReadList, and the
            // number of values when the text is parsed.
            if (node.text.size() > m_most.text)
                throw JsonError(fmt::format("A text of {} bytes is too long", node.text.size()));
            ReadScalar(node.text, to, type);
        }
    }

    void ReadMembers(const JSONNode& node, void* record, const Type& type, bool isNew)
    {
        CheckIsObject(node);
        uint32_t next = 0;
        m_nodes.EachIn(node, [&](const JSONNode& member)
        {
            // Starts at the record anew for each member, because FindField may move it to the base
            // part that holds the field. Names that the type does not know are passed over without
            // an error.
            void* object = record;
            if (const Field* field = FindField(type, member.name, next, object))
                Try([&] { ReadMember(member, object, *field, isNew); });
        });
    }

private:
    // One thing that may fail by itself. With skipErrors the rest is read all the same.
    template<class Action>
    bool Try(Action action)
    {
        // Without skipErrors the exception goes on to the caller, so a false result means one
        // thing: a failure that was logged and skipped. Exceptions other than JsonError pass in
        // both modes.
        if (!m_skipErrors)
        {
            action();
            return true;
        }
        try
        {
            action();
            return true;
        }
        catch (const JsonError& error)
        {
            LogWarning(fmt::format("JSON -> [silent] {}", error.what()));
            return false;
        }
    }

    void ReadScalar(std::string_view text, void* to, const Type& type) const
    {
        // Checked before anything is written, so a senseless value leaves the target with what it
        // had. Without skipErrors an enum number that has no name is accepted.
        if (m_skipErrors && !MakesSense(text, type))
            throw JsonError(fmt::format("'{:.80}' makes no sense here", text));
        ReadPlainValue(text, to, type);
    }

    static void CheckIsObject(const JSONNode& node)
    {
        if (node.kind != JSONNode::Object)
            throw JsonError(fmt::format("Type mismatch - expected a class node but found {}", node.text));
    }

    void CheckIsArray(const JSONNode& node) const
    {
        if (node.kind != JSONNode::Array)
            throw JsonError(fmt::format("Type mismatch - expected an array but found {}", m_nodes.ToText(node)));
    }

    void ReadMember(const JSONNode& node, void* object, const Field& field, bool isNew)
    {
        if (!field.property)
            return Read(node, static_cast<char*>(object) + field.offset, *field.type, isNew);
        // The setter lends a value to the callback, which fills it. It counts as one that existed,
        // since it may hold earlier content, and a record is therefore reset before it is read.
        struct Context { Reader& reader; const JSONNode& node; const Type& type; } context{*this, node, *field.type};
        field.property->set(object, &context, [](void* c, void* value)
        {
            Typed<Context>(c).reader.Read(Typed<Context>(c).node, value, Typed<Context>(c).type, false);
        });
    }

    void ReadRecord(const JSONNode& node, void* to, const Type& type, bool isNew)
    {
        // Comes before the reset: a node of the wrong kind or of an unknown class must not cost an
        // existing record its content.
        if (!IsNull(node))
        {
            CheckIsObject(node);
            ClassOf(node, type);                     // must be known; a value has room for its own class only
        }
        if (!isNew && type.reset)
            type.reset(to);
        // Null thus means the defaults: an existing record that can be reset has just been, and a
        // new one has them already. Neither gets its afterRead call.
        if (IsNull(node))
            return;
        // After a reset the members count as new, too. A type without a reset keeps old values for
        // members that the text does not name.
        ReadMembers(node, to, type, isNew || type.reset);
        if (type.afterRead)
            type.afterRead(to);
    }

    void ReadOptional(const JSONNode& node, void* to, const Type& type)
    {
        const OptionalAccess& access = *type.optional;
        if (IsNull(node))
            return access.clear(to);
        // Only records can be of a derived class. For other elements the declared type is the
        // actual one.
        const Type& actual = type.element->kind == Kind::Record ? ClassOf(node, *type.element) : *type.element;
        // The value is made in its own place when the class is the declared one, or when the
        // holder cannot take over an object made elsewhere.
        if (&actual == type.element || !access.adopt)
        {
            void* value = access.make(to);
            if (!value)
                throw UnknownClass(type.element->name);      // abstract, and the text names no other
            try
            {
                return Read(node, value, *type.element, true);
            }
            catch (const JsonError&)
            {
                // A half-read value must not stay behind, so the optional becomes empty before the
                // error goes on.
                access.clear(to);
                throw;
            }
        }
        // Owns the derived object until it is read in full. If reading throws, it is destroyed and
        // the optional keeps its former value.
        std::unique_ptr<void, void (*)(void*)> made(actual.create(), actual.destroy);
        Read(node, made.get(), actual, true);
        // The base part of an object may have another address than the object itself, so the
        // pointer is converted before the holder takes over the ownership.
        access.adopt(to, CastToBase(made.release(), actual, *type.element));
    }

    // Grows step by step: a short text must not be able to ask for much memory.
    void ReadList(const JSONNode& node, void* to, const Type& type)
    {
        CheckIsArray(node);
        size_t count = 0;
        // Emptying the list first makes each slot a fresh element, so Read may treat it as new.
        type.list->resize(to, 0);
        m_nodes.EachIn(node, [&](const JSONNode& item)
        {
            // Stands outside Try, so going beyond the limit fails the list as a whole and not just
            // one element.
            if (count >= m_most.list)
                throw JsonError("A list is too long");
            // Fetched again for each element, as growing may move the list in memory.
            void* elements = type.list->resize(to, count + 1);
            // A skipped failure adds 0, so the next element takes over the slot: with a bad second
            // of three, two remain. The last resize removes a slot left over from a failed final
            // element.
            count += Try([&] { Read(item, static_cast<char*>(elements) + count * type.element->size, *type.element, true); });
        });
        type.list->resize(to, count);
    }

    void ReadSet(const JSONNode& node, void* to, const Type& type)
    {
        CheckIsArray(node);
        type.set->clear(to);
        m_nodes.EachIn(node, [&](const JSONNode& item)
        {
            struct Context { Reader& reader; const JSONNode& item; const Type& element; } context{*this, item, *type.element};
            type.set->add(to, &context, [](void* c, void* value)
            {
                auto& [reader, item, element] = Typed<Context>(c);
                // The result tells `add` whether the value was read, so that a skipped element can
                // be left out.
                return reader.Try([&] { reader.Read(item, value, element, true); });
            });
        });
    }

    void ReadMap(const JSONNode& node, void* to, const Type& type)
    {
        // A node of the wrong kind is refused before the map is cleared, so the old entries
        // survive the error. Null is accepted and leaves the map empty.
        if (!IsNull(node))
            CheckIsObject(node);
        type.map->clear(to);
        if (IsNull(node))
            return;
        m_nodes.EachIn(node, [&](const JSONNode& member)
        {
            Try([&]
            {
                std::string text;
                int64_t number = 0;
                // Text keys need a string, while scalar keys share the number as their place. Both
                // live in this call, so `add` and `erase` see the same key.
                void* key = type.key->kind == Kind::Text ? static_cast<void*>(&text) : &number;
                ReadScalar(member.name, key, *type.key);
                void* value = type.map->add(to, key);
                try
                {
                    Read(member, value, *type.element, true);
                }
                catch (const JsonError&)
                {
                    // The entry has to exist before its value can be read into it, so a failure
                    // must take it out again. Otherwise a skipped member would leave a half-read
                    // entry.
                    type.map->erase(to, key);
                    throw;
                }
            });
        });
    }

    // Held by reference: the nodes must outlive the reader.
    const JSONNodes& m_nodes;
    bool m_skipErrors;
    JsonLimits m_most;
};
}

std::string JSON::Write(const void* object, const Type& type, bool useShortClassnames)
{
    std::string out;
    Writer(out, useShortClassnames).Write(object, type);
    return out;
}

bool JSON::Read(std::string_view text, void* newObject, const Type& type, bool skipErrors)
{
    const JSONNodes nodes(text);
    // False means that there was nothing to read. A root of the wrong kind throws even with
    // skipErrors, because Try guards members and elements, not the root.
    if (nodes.empty())
        return false;
    Reader(nodes, skipErrors).Read(nodes.Root(), newObject, type, true);
    return true;
}

void JSON::Fill(std::string_view text, void* object, const Type& type, bool skipErrors)
{
    const JSONNodes nodes(text);
    if (nodes.empty())
        return;
    Reader reader(nodes, skipErrors);
    // Anything but a record is replaced as a whole. For a record, the members that the text names
    // are read and the others keep their values.
    if (type.kind != Kind::Record)
        return reader.Read(nodes.Root(), object, type, false);
    // ReadMembers does not look at the class name, so it is compared here, before the first member
    // changes. The afterRead of the root is not called on this way, unlike in ReadRecord.
    CheckClass(nodes.Root(), type);
    reader.ReadMembers(nodes.Root(), object, type, false);
}

bool JSON::ReadMember(std::string_view text, std::string_view member, void* newObject, const Type& type, JsonLimits most)
{
    const JSONNodes nodes(text, most.values);
    const JSONNode* node = nodes.empty() ? nullptr : nodes.Find(nodes.Root(), member);
    if (!node)
        return false;
    // A failure may come after some members were filled in, so `newObject` is of use only when the
    // result is true.
    try
    {
        Reader(nodes, false, most).Read(*node, newObject, type, true);
        return true;
    }
    catch (const JsonError&)                         // only a damaged text is worth a line in the log
    {
        return false;
    }
}

std::optional<std::string> JSON::TryParseNodeValue(std::string_view text, std::string_view member, bool logError)
{
    return Guarded<std::string>(logError, [&]() -> std::optional<std::string>
    {
        const JSONNodes nodes(text);
        const JSONNode* node = nodes.empty() ? nullptr : nodes.Find(nodes.Root(), member);
        if (!node)
            return std::nullopt;
        // An object or an array gives an empty text, which differs from the missing member above,
        // where there is no result at all.
        return std::string(node->kind == JSONNode::Value ? node->text : "");
    });
}

void JSON::LogFailure(const JsonError& error)
{
    LogException(error);
}

std::string JSON::Format(std::string_view text)
{
    // Collects a line and writes it out at each bracket and comma outside quotes: {"a":"1"}
    // becomes "{", then the member indented by four spaces, then "}".
    std::string out, line;
    size_t level = 0;
    bool quoted = false, escaped = false;
    const auto emit = [&]
    {
        // Lines of nothing but blanks are dropped, so brackets and commas that follow each other
        // leave no empty lines.
        if (const std::string_view content = Trimmed(line); !content.empty())
            out.append(level * 4, ' ').append(content) += '\n';
        line.clear();
    };
    for (const char c : text)
    {
        const bool closes = !quoted && (c == '}' || c == ']');
        const bool opens = !quoted && (c == '{' || c == '[');
        if (c == '"' && !escaped)
            quoted = !quoted;
        // A backslash that is itself escaped does not escape what follows, so the quote after two
        // backslashes still ends the text.
        escaped = c == '\\' && !escaped;
        if (opens || closes)
            emit();
        // Lowered after the content has been written and before the bracket is added, so the
        // closing bracket stands one level further out. Surplus closing brackets stay at level 0.
        if (closes && level > 0)
            --level;
        line += c;
        if (opens || (!quoted && c == ','))
            emit();
        // Raised last, because the opening bracket itself still belongs to the outer level.
        level += opens;
    }
    // Writes what follows the last bracket or comma, which for a complete object is its closing
    // bracket.
    emit();
    return out;
}
