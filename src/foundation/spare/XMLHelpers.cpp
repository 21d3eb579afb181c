/*
 * Writes an object as an XML file by walking its type description. Records become elements with a
 * child per written member, lists become elements with a child per item, and scalars become text;
 * the functions for elements and members call each other until only scalars are left. The document
 * is built in memory before the file is touched. The object comes as a bare pointer, so its Type
 * has to be the right one.
 */
#include "foundation/XMLHelpers.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "foundation/Texts.h"
#include <pugixml.hpp>
#include <sstream>

namespace
{
template<class T> const T& As(const void* place) { return *static_cast<const T*>(place); }
template<class T> T& As(void* place) { return *static_cast<T*>(place); }

void WriteElement(pugi::xml_node parent, const std::string& name, const void* value, const Type& type);

std::string ScalarText(const void* value, const Type& type)
{
    // Raw, since pugixml escapes text itself and the JSON form would add its own quotes and
    // escapes.
    if (type.kind == Kind::Text)
        return As<std::string>(value);
    std::string text;
    WritePlainJson(text, value, type);                    // the same numbers, names and truth values
    if (type.kind == Kind::DateTime)
        std::ranges::replace(text, ' ', 'T');
    return text.starts_with('"') ? text.substr(1, text.size() - 2) : text;
}

void WriteMembers(pugi::xml_node element, const void* record, const Type& type)
{
    // Members of a base go straight into this element, without one of their own.
    for (uint32_t i = 0; i < type.count; ++i)
        if (type.fields[i].toBase)                   // those of the base come first
            WriteMembers(element, type.fields[i].toBase(const_cast<void*>(record)), *type.fields[i].type);
    for (uint32_t i = 0; i < type.count; ++i)
    {
        const Field& field = type.fields[i];
        if (field.toBase || field.onlyRead)
            continue;
        if (!field.property)
        {
            WriteElement(element, std::string(field.name), static_cast<const char*>(record) + field.offset, *field.type);
            continue;
        }
        // The callback captures nothing; what it needs travels through the void pointer.
        struct Context { pugi::xml_node element; const Field& field; } context{element, field};
        field.property->get(record, &context, [](void* c, const void* value)
        {
            WriteElement(As<Context>(c).element, std::string(As<Context>(c).field.name), value, *As<Context>(c).field.type);
        });
    }
}

void WriteElement(pugi::xml_node parent, const std::string& name, const void* value, const Type& type)
{
    if (type.kind == Kind::Optional)
    {
        // An empty optional leaves no element at all, and a filled one adds no level of its own;
        // in a list the empty ones just drop out.
        if (const void* present = type.optional->get(value))
            WriteElement(parent, name, present, *type.element);
        return;
    }
    pugi::xml_node element = parent.append_child(name.c_str());
    if (type.kind == Kind::Record)
        WriteMembers(element, value, type);
    else if (type.kind == Kind::List)
        for (size_t i = 0; i < type.list->size(value); ++i)
            WriteElement(element, XMLHelpers::ElementName(*type.element),
                         static_cast<const char*>(type.list->data(value)) + i * type.element->size, *type.element);
    else
        element.text().set(ScalarText(value, type).c_str());
}
}

void XMLHelpers::Save(const void* object, const Type& type, std::filesystem::path fileName)
{
    pugi::xml_document document;
    WriteElement(document, ElementName(type), object, type);
    std::ostringstream text;
    document.save(text, "\t");
    // Appended, not replaced: a.json becomes a.json.xml, while a.XML stays.
    if (ToLower(fileName.extension().string()) != ".xml")
        fileName += ".xml";
    if (!WriteFileWhole(fileName, text.str()))
        throw XmlError("Cannot write " + fileName.string());
}
