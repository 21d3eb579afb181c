/*
 * Walks the chained type entries from the last back and collects the creatable types that derive
 * from a base, without the base itself.
 */
#include "foundation/DynamicTypes.h"

std::vector<const Type*> Utils::DynamicTypesManager::GetInterfacedTypes(const Type& base)
{
    std::vector<const Type*> found;
    for (const TypeEntry* entry = TypeEntry::last; entry; entry = entry->before)
        if (entry->type.create && &entry->type != &base && DerivesFrom(entry->type, base))
            found.push_back(&entry->type);
    return found;
}
