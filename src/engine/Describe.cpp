#include "engine/Describe.h"
#include <cstring>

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

int64_t EnumValue(const Type& type, const void* value)
{
    return EnumAt(value, type.size);
}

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

void CopyFields(void* to, const void* from, const Type& type)
{
    switch (type.kind)
    {
    case Kind::Text:
        Assign<std::string>(to, from);
        break;
    case Kind::Record:
        for (uint32_t i = 0; i < type.count; ++i)
        {
            const Field& field = type.fields[i];
            if (field.toBase)
                CopyFields(field.toBase(to), field.toBase(const_cast<void*>(from)), *field.type);
            else if (!field.property)   // what stands behind a property is a field too
                CopyFields(static_cast<char*>(to) + field.offset, static_cast<const char*>(from) + field.offset, *field.type);
        }
        break;
    case Kind::List:
    {
        const size_t count = type.list->size(from);
        char* target = static_cast<char*>(type.list->resize(to, count));
        const char* source = static_cast<const char*>(type.list->data(from));
        for (size_t i = 0; i < count; ++i)
            CopyFields(target + i * type.element->size, source + i * type.element->size, *type.element);
        break;
    }
    case Kind::Map:
    {
        struct Context { void* to; const Type& type; } context{to, type};
        type.map->clear(to);
        type.map->each(from, &context, [](void* c, const void* key, const void* value)
        {
            const Context& context = *static_cast<Context*>(c);
            CopyFields(context.type.map->add(context.to, key), value, *context.type.element);
        });
        break;
    }
    case Kind::Optional:
        if (const void* value = type.optional->get(from))
            CopyFields(type.optional->make(to), value, *type.element);
        else
            type.optional->clear(to);
        break;
    default:
        std::memcpy(to, from, type.size);
    }
}
