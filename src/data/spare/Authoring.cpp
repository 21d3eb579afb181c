/*
 * Supports authoring tools with default settings, conversions between the names of types, table
 * references and databases, and lookup of described types by name. The type lookups walk the chain
 * of TypeEntry from the last one back, so they find only what is registered there or used by a
 * registered field.
 */
#include "data/spare/Authoring.h"

DESCRIBE(VaskSettings, FIELD(subpaths), FIELD(namespaces));

void VaskSettings::OnEnable()
{
    // Only empty lists are filled, so settings that someone has made survive.
    if (subpaths.empty())
        subpaths = {"DB/Enums", "DB/Meta"};
    if (namespaces.empty())
        namespaces = {DataPathHelper::DATABASE_CLASS_NAMESPACE};
}

std::string TableRecordRefsUtils::TypeToTableReferenceType(std::string_view type)
{
    // A name that already has the postfix comes back unchanged, so converting twice does no harm.
    return std::string(type).append(IsTableReferenceType(type) ? "" : NAME_POSTFIX);
}

std::string TableRecordRefsUtils::TypeFromTableReferenceType(std::string_view type)
{
    // A name that is nothing but the postfix stays whole, as it would otherwise become empty.
    if (IsTableReferenceType(type) && type != NAME_POSTFIX)
        type.remove_suffix(NAME_POSTFIX.size());
    return std::string(type);
}

std::string TableRecordRefsUtils::UnqualifiedDBName(std::string_view qName, bool appendDatabase)
{
    // Without a dot, rfind gives npos, and adding 1 wraps to 0, so the whole name is kept.
    // "Meta.Car" becomes "Car", or "CarDatabase" with the suffix.
    return std::string(qName.substr(qName.rfind('.') + 1)).append(appendDatabase ? "Database" : "");
}

const Type* GenericUtils::GetTypeAtAnyPrice(std::string_view qualifiedName)
{
    std::vector<const Type*> named;
    for (const TypeEntry* entry = TypeEntry::last; entry; entry = entry->before)
    {
        named.push_back(&entry->type);
        // Enums are collected from the fields that use them, and the inner loop follows nested
        // lists down to their element. Repeats don't matter, since the search stops at the first
        // match.
        for (const Field& field : std::span(entry->type.fields, entry->type.count))
            for (const Type* type = field.type; type; type = type->element)    // also in lists
                if (type->kind == Kind::Enum)
                    named.push_back(type);
    }
    auto found = std::ranges::find(named, qualifiedName, [](const Type* type) { return std::string_view(type->name); });
    // Only when no full name matches does the last segment decide; among equals, the entry met
    // first wins.
    if (found == named.end())
        found = std::ranges::find(named, SimpleName(qualifiedName), [](const Type* type) { return SimpleName(type->name); });
    return found == named.end() ? nullptr : *found;
}

const Type* GenericUtils::GetListOfTType(std::string_view typeName)
{
    const Type* element = GetTypeAtAnyPrice(typeName);
    // A list type is known only through a field that has it, so null can also mean that no
    // described type holds such a list.
    for (const TypeEntry* entry = TypeEntry::last; entry && element; entry = entry->before)
        for (const Field& field : std::span(entry->type.fields, entry->type.count))
            if (field.type && field.type->kind == Kind::List && field.type->element == element)
                return field.type;
    return nullptr;
}

std::shared_ptr<void> GenericUtils::MakeDefault(const Type& type)
{
    // The shared pointer to void can't tell how to delete its object, so it carries the type's own
    // destroy.
    return type.create ? std::shared_ptr<void>(type.create(), type.destroy) : nullptr;
}
