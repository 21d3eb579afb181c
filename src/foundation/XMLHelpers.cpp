/*
 * Reads XML into described records, led by their Type alone, and lists the elements that such a
 * reading passes over. Read parses the text, checks the root's name and hands the tree to
 * ReadElement, which goes down through ReadMembers and ReadList until ReadXmlScalar writes single
 * values straight into the object's memory. A wrong value in an element comes back up as a
 * WrongValue with its place, which Read turns into a line number. AddMisspelt walks such a tree
 * without an object.
 */
#include "foundation/XMLHelpers.h"
#include "foundation/Texts.h"
#include <pugixml.hpp>

// These names are part of the format: ReadList finds items by them, and Read checks the root
// against them. An optional is named like its content; a list of int is ArrayOfint.
std::string XMLHelpers::ElementName(const Type& type)
{
    switch (type.kind)
    {
    case Kind::Bool: return "boolean";
    case Kind::Byte: return "unsignedByte";
    case Kind::Int: return "int";
    case Kind::Long: return "long";
    case Kind::ULong: return "unsignedLong";
    case Kind::Float: return "float";
    case Kind::Double: return "double";
    case Kind::Text: return "string";
    case Kind::DateTime: return "dateTime";
    case Kind::Enum:
    case Kind::Record: return std::string(SimpleName(type.name));
    case Kind::Optional: return ElementName(*type.element);
    default: return "ArrayOf" + (type.element ? ElementName(*type.element) : "");
    }
}

namespace
{
template<class T> T& As(void* place) { return *static_cast<T*>(place); }

template<class Number>
void ReadNumber(std::string_view text, void* to)
{
    const std::optional<Number> number = ParseNumber<Number>(text);
    if (!number)
        throw XmlError(fmt::format("'{:.80}' is no number, or too large", text));
    As<Number>(to) = *number;
}

void ReadBool(std::string_view text, void* to)
{
    if (text != "true" && text != "false" && text != "1" && text != "0")
        throw XmlError(fmt::format("'{:.80}' is neither true nor false", text));
    As<bool>(to) = text == "true" || text == "1";
}

void ReadElement(const pugi::xml_node& element, void* to, const Type& type);

void ReadXmlScalar(std::string_view whole, void* to, const Type& type)
{
    // Text keeps its spaces, the other kinds are read from the trimmed part. For two blanks begin
    // is 2 and the length 0 - 2 wraps round to a huge one, which substr cuts down to nothing.
    const size_t begin = std::min(whole.find_first_not_of(" \t\r\n"), whole.size());
    const std::string_view text = whole.substr(begin, whole.find_last_not_of(" \t\r\n") + 1 - begin);
    switch (type.kind)
    {
    case Kind::Text: As<std::string>(to) = whole; break;
    case Kind::Bool: ReadBool(text, to); break;
    case Kind::Byte: ReadNumber<uint8_t>(text, to); break;
    case Kind::Int: ReadNumber<int>(text, to); break;
    case Kind::Long: ReadNumber<int64_t>(text, to); break;
    case Kind::ULong: ReadNumber<uint64_t>(text, to); break;
    case Kind::Float: ReadNumber<float>(text, to); break;
    case Kind::Double: ReadNumber<double>(text, to); break;
    case Kind::Enum:
        if (!SetEnum(type, text, to))
            throw XmlError(fmt::format("'{:.80}' is no {}", text, type.name));
        break;
    case Kind::DateTime:
        if (const auto time = ParseDateTime(text))
            As<DateTime>(to) = *time;
        else
            throw XmlError(fmt::format("'{:.80}' is no date and time", text));
        break;
    // This is about the described type and not about the text, hence no XmlError: it passes the
    // handlers of ReadElement and Read.
    default: throw std::logic_error("XML has no form for a map or a set");
    }
}

void ReadAttribute(const pugi::xml_attribute& attribute, void* to, const Type& type)
{
    if (type.kind == Kind::Optional)
        return ReadAttribute(attribute, type.optional->make(to), *type.element);
    if (type.kind == Kind::Record || type.kind == Kind::List || type.kind == Kind::Set || type.kind == Kind::Map)
        throw XmlError(fmt::format("{:.80} must be an element, not an attribute", attribute.name()));
    ReadXmlScalar(attribute.value(), to, type);
}

// Each element or attribute that is named like a field of the record.
template<auto Read, class Members>
void ReadMembers(const Members& members, void* record, const Type& type)
{
    uint32_t next = 0;
    for (const auto& member : members)
    {
        void* object = record;
        const Field* field = FindField(type, member.name(), next, object);
        if (!field)
            continue;
        auto read = [&](void* to) { Read(member, to, *field->type); };
        // A property is not written at an offset. Its set gets the reader as an untyped context,
        // and the plain function beside it restores the type and runs it on the place it is given.
        // The reader lives on this stack, so set must not keep it.
        if (field->property)
            field->property->set(object, &read, [](void* context, void* value) { As<decltype(read)>(context)(value); });
        else
            read(static_cast<char*>(object) + field->offset);
    }
}

void ReadList(const pugi::xml_node& element, void* to, const Type& type)
{
    const std::string name = XMLHelpers::ElementName(*type.element);
    size_t count = 0;
    // Emptied first, so of a list that comes twice only the last element's items stay.
    type.list->resize(to, 0);
    for (const pugi::xml_node& item : element.children(name.c_str()))
    {
        // Growing may move the items, so their start is taken anew each time. With items of 16
        // bytes the third is read at byte 32.
        char* items = static_cast<char*>(type.list->resize(to, count + 1));
        ReadElement(item, items + count++ * type.element->size, *type.element);
    }
}

// Not derived from XmlError, so that the handler in Read is the one that takes it. It carries a
// place because the text for counting lines is known only there.
struct WrongValue
{
    std::string what;
    ptrdiff_t place;                                   // its element's, in bytes
};

void ReadElement(const pugi::xml_node& element, void* to, const Type& type)
{
    if (type.kind == Kind::List)
        return ReadList(element, to, type);
    if (type.kind == Kind::Optional)
        return ReadElement(element, type.optional->make(to), *type.element);
    if (type.kind != Kind::Record)
        try
        {
            // An element without text gives an empty string here: fine for a text, an error for a
            // number.
            return ReadXmlScalar(element.child_value(), to, type);
        }
        catch (const XmlError& error)
        {
            throw WrongValue{fmt::format("{:.80}: {}", element.name(), error.what()), element.offset_debug()};
        }
    // Attributes come first, so where both name the same field the element wins.
    ReadMembers<ReadAttribute>(element.attributes(), to, type);
    ReadMembers<ReadElement>(element.children(), to, type);
}
}

void XMLHelpers::Read(std::string_view text, void* object, const Type& type)
{
    constexpr size_t mostBytes = 1 << 20;              // ours have some thousand; each element takes many times its text
    if (text.size() > mostBytes)
        throw XmlError("The text is too long");
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    const auto lineOf = [text](ptrdiff_t place) { return 1 + std::ranges::count(text.substr(0, size_t(place)), '\n'); };   // of UTF-16 it may lie behind the end
    if (!result)
        throw XmlError(fmt::format("in line {} the XML is damaged: {}", lineOf(result.offset), result.description()));
    const std::string name = ElementName(type);
    const pugi::xml_node root = document.document_element();
    if (root.name() != name)
        throw XmlError(fmt::format("The root element is {:.80}, not {}", root.name(), name));
    try
    {
        // Values read before a wrong one stay in the object.
        ReadElement(root, object, type);
    }
    catch (const WrongValue& wrong)
    {
        throw XmlError(fmt::format("in line {} {}", lineOf(wrong.place), wrong.what));
    }
}

// Takes the same turns as ReadElement. An unknown element is listed but not entered, and below a
// single value each element counts as unknown. Attributes are not looked at.
static void AddMisspelt(const pugi::xml_node& element, const Type& type, std::vector<std::string>& misspelt)
{
    if (type.kind == Kind::Optional)
        return AddMisspelt(element, *type.element, misspelt);
    for (const pugi::xml_node& child : element.children())
    {
        uint32_t next = 0;
        void* object = nullptr;
        if (child.type() != pugi::node_element)
            continue;
        if (type.kind == Kind::List && child.name() == XMLHelpers::ElementName(*type.element))
            AddMisspelt(child, *type.element, misspelt);
        else if (const Field* field = type.kind == Kind::Record ? FindField(type, child.name(), next, object) : nullptr)
            AddMisspelt(child, *field->type, misspelt);
        else
            misspelt.push_back(child.name());
    }
}

// The root's name is not compared here. Of damaged text the part that pugixml could parse is
// walked; without a root the list is empty.
std::vector<std::string> XMLHelpers::FindMisspelt(std::string_view text, const Type& type)
{
    pugi::xml_document document;
    document.load_buffer(text.data(), text.size());
    std::vector<std::string> misspelt;
    AddMisspelt(document.document_element(), type, misspelt);
    return misspelt;
}
