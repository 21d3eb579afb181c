/*
 * Walks the constant tables filled by DESCRIBE and DESCRIBE_ENUM, to find fields, types and enum
 * names and to copy values whose C++ type isn't known here. CopyFields picks a copier by kind, and
 * those for records and containers call it again for what they hold. Where a base is involved,
 * toBase moves the object pointer first, since a base need not start where the object does. Types
 * are compared by address, so a Type must not be copied. The access functions can't capture
 * anything, so the callbacks given to them get their state through a context.
 */
#include "engine/Describe.h"
#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <typeindex>
#include <unordered_map>

// The start value is a constant, so the head of the list is ready before the entries of other
// files put themselves in front of it at start-up.
constinit const TypeEntry* TypeEntry::last = nullptr;

namespace
{
int64_t EnumAt(const void* value, uint32_t size)
{
    switch (size)
    {
    case 1: return *static_cast<const int8_t*>(value);
    case 2: return *static_cast<const int16_t*>(value);
    case 4: return *static_cast<const int32_t*>(value);
    default: return *static_cast<const int64_t*>(value);
    }
}

// Calls visit(index, name) until it returns true.
template<class Visit>
bool FindName(const Type& type, Visit visit)
{
    // `names` is the argument list as it was written, in the order of `values`. In "Hold, Loop"
    // the comma is at 4 and the next name starts at 6.
    std::string_view rest = type.names;
    for (uint32_t i = 0; i < type.count; ++i)
    {
        const size_t end = rest.find(',');
        if (visit(i, rest.substr(0, end)))
            return true;
        if (end != rest.npos)
            rest.remove_prefix(std::min(rest.find_first_not_of(' ', end + 1), rest.size()));
    }
    return false;
}

const char* ValueAt(const Type& type, uint32_t index)
{
    return static_cast<const char*>(type.values) + index * type.size;
}

template<class T>
void Assign(void* to, const void* from)
{
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}
}

const Field* FindField(const Type& type, std::string_view name, uint32_t& next, void*& object)
{
    for (uint32_t n = 0; n < type.count; ++n)
    {
        // The search starts at the hint and goes round: with 3 fields and next = 2 it tries 2, 0,
        // 1. Bases come only after that, so a field hides one of the same name in a base.
        const uint32_t i = (next + n) % type.count;
        const Field& field = type.fields[i];
        if (!field.toBase && name == field.name)
        {
            next = i + 1;
            return &field;
        }
    }
    for (uint32_t i = 0; i < type.count; ++i)
        if (type.fields[i].toBase)
        {
            void* base = type.fields[i].toBase(object);
            uint32_t first = 0;
            if (const Field* field = FindField(*type.fields[i].type, name, first, base))
            {
                object = base;
                return field;
            }
        }
    return nullptr;
}

std::string_view SimpleName(std::string_view typeName)
{
    return typeName.substr(typeName.find_last_of(".+:") + 1);
}

void* CastToBase(void* object, const Type& type, const Type& base)
{
    if (&type == &base)
        return object;
    for (uint32_t i = 0; i < type.count; ++i)
        if (const Field& field = type.fields[i]; field.toBase)
            if (void* found = CastToBase(field.toBase(object), *field.type, base))
                return found;
    return nullptr;
}

bool DerivesFrom(const Type& type, const Type& base)
{
    if (&type == &base)
        return true;
    return std::any_of(type.fields, type.fields + type.count, [&](const Field& field)
    {
        return field.toBase && DerivesFrom(*field.type, base);
    });
}

const Type* FindType(const std::type_info& id)
{
    // Built once, on the first call. That call must not come before the entries have registered at
    // start-up, or the later ones would be missing for good.
    static const auto types = []
    {
        std::unordered_map<std::type_index, const Type*> all;
        for (const TypeEntry* entry = TypeEntry::last; entry; entry = entry->before)
            all.emplace(*entry->type.id, &entry->type);
        return all;
    }();
    const auto found = types.find(id);
    return found == types.end() ? nullptr : found->second;
}

ActualValue ActualOf(const void* value, const Type& optional)
{
    const OptionalAccess& access = *optional.optional;
    if (!access.typeOf)
        return {value, *optional.element};
    // The value must not be null, as typeid looks into the object for its class. whole() then
    // gives the start of the complete object, which may differ from the address of its base.
    const std::type_info& id = access.typeOf(value);
    if (const Type* type = FindType(id))
        return {access.whole(value), *type};
    throw std::logic_error(std::string("A class without DESCRIBE, behind a pointer to ") + optional.element->name + ": " + id.name());
}

int64_t EnumValue(const Type& type, const void* value)
{
    return EnumAt(value, type.size);
}

// The result is a slice of the table's own text: it stays valid, but don't count on a zero after
// it. Of two names with one number, the first wins.
std::string_view EnumName(const Type& type, int64_t value)
{
    std::string_view found;
    FindName(type, [&](uint32_t i, std::string_view name)
    {
        if (EnumAt(ValueAt(type, i), type.size) != value)
            return false;
        found = name;
        return true;
    });
    return found;
}

bool SetEnum(const Type& type, std::string_view wanted, void* value)
{
    return FindName(type, [&](uint32_t i, std::string_view name)
    {
        if (name != wanted)
            return false;
        std::memcpy(value, ValueAt(type, i), type.size);
        return true;
    });
}

static void CopyOptional(void* to, const void* from, const Type& type)
{
    const OptionalAccess& access = *type.optional;
    const void* value = access.get(from);
    if (!value)
        return access.clear(to);
    const ActualValue actual = ActualOf(value, type);
    // make() can only build the element type itself. Its null for abstract classes doesn't matter
    // here, because no object has exactly such a class.
    if (&actual.type == type.element)
        return CopyFields(access.make(to), value, *type.element);
    void* copy = actual.type.create();
    CopyFields(copy, actual.value, actual.type);
    // adopt() casts straight to the element type, so it needs the address of that base and not
    // that of the whole object.
    access.adopt(to, CastToBase(copy, actual.type, *type.element));
}

static void CopyProperty(void* to, const void* from, const Field& field)
{
    struct Context { void* to; const Field& field; const void* value; } context{to, field, nullptr};
    field.property->get(from, &context, [](void* c, const void* value)
    {
        Context& context = *static_cast<Context*>(c);
        // `value` is a local variable of the getter and is gone once this callback returns, so the
        // setter has to run inside it.
        context.value = value;
        context.field.property->set(context.to, &context, [](void* c, void* place)
        {
            const Context& context = *static_cast<Context*>(c);
            CopyFields(place, context.value, *context.field.type);
        });
    });
}

static void CopyRecord(void* to, const void* from, const Type& type)
{
    // Fields are copied in the order of the list, so a property's setter finds those listed before
    // it already in place.
    for (uint32_t i = 0; i < type.count; ++i)
    {
        const Field& field = type.fields[i];
        if (field.toBase)
            CopyFields(field.toBase(to), field.toBase(const_cast<void*>(from)), *field.type);
        else if (field.property)
            CopyProperty(to, from, field);
        else
            CopyFields(static_cast<char*>(to) + field.offset, static_cast<const char*>(from) + field.offset, *field.type);
    }
}

static void CopyList(void* to, const void* from, const Type& type)
{
    const size_t count = type.list->size(from);
    // Resizing may move the elements, so their address is taken from its result. Elements already
    // there are kept and written over.
    char* target = static_cast<char*>(type.list->resize(to, count));
    const char* source = static_cast<const char*>(type.list->data(from));
    for (size_t i = 0; i < count; ++i)
        CopyFields(target + i * type.element->size, source + i * type.element->size, *type.element);
}

static void CopySet(void* to, const void* from, const Type& type)
{
    struct Context { void* to; const Type& type; const void* value; } context{to, type, nullptr};
    type.set->clear(to);
    type.set->each(from, &context, [](void* c, const void* value)
    {
        Context& context = *static_cast<Context*>(c);
        context.value = value;
        // Elements inside a std::set are constant and placed by their value, so add() has a loose
        // value filled first and inserts it afterwards.
        context.type.set->add(context.to, &context, [](void* c, void* place)
        {
            const Context& context = *static_cast<Context*>(c);
            CopyFields(place, context.value, *context.type.element);
            return true;
        });
    });
}

static void CopyMap(void* to, const void* from, const Type& type)
{
    struct Context { void* to; const Type& type; } context{to, type};
    type.map->clear(to);
    type.map->each(from, &context, [](void* c, const void* key, const void* value)
    {
        const Context& context = *static_cast<Context*>(c);
        CopyFields(context.type.map->add(context.to, key), value, *context.type.element);
    });
}

void CopyFields(void* to, const void* from, const Type& type)
{
    switch (type.kind)
    {
    case Kind::Text: Assign<std::string>(to, from); break;
    case Kind::Record: CopyRecord(to, from, type); break;
    case Kind::List: CopyList(to, from, type); break;
    case Kind::Set: CopySet(to, from, type); break;
    case Kind::Map: CopyMap(to, from, type); break;
    case Kind::Optional: CopyOptional(to, from, type); break;
    case Kind::Reference: break;         // only templates have them, and those are copied by Instantiate
    // What is left are numbers, enums and DateTime, whose bytes are the whole value. A text copied
    // this way could share its buffer with the source, and both would free it.
    default: std::memcpy(to, from, type.size);
    }
}
