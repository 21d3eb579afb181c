/*
 * Finds described types by their simple name. The first call walks the chain of TypeEntry records
 * once and builds a map; later calls only look names up, and an unknown name gets a shared empty
 * list.
 */
#include "foundation/DynamicTypes.h"

namespace
{
using TypesByName = std::map<std::string_view, std::vector<const Type*>>;

const TypesByName& AllTypes()                 // complete once main() runs; never changed
{
    static const TypesByName types = []
    {
        TypesByName all;
        // Types without a create function are left out; those with equal simple names share one
        // list.
        for (const TypeEntry* entry = TypeEntry::last; entry; entry = entry->before)
            if (entry->type.create)
                all[SimpleName(entry->type.name)].push_back(&entry->type);
        for (auto& [name, same] : all)
            std::ranges::reverse(same);       // the list begins with the last one
        return all;
    }();
    return types;
}
}

namespace Utils
{
const std::vector<const Type*>& DynamicTypesManager::GetTypes(std::string_view simpleName)
{
    static const std::vector<const Type*> none;
    const auto found = AllTypes().find(simpleName);
    return found == AllTypes().end() ? none : found->second;
}
}
