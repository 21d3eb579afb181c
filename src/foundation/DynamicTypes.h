#pragma once
// Described records by their stored name, for texts that say which class they hold.
#include "engine/Describe.h"

namespace Utils
{
struct DynamicTypesManager
{
    // By the name without namespace; in the order in which they came into being. Abstract classes and scene objects are
    // never listed, so no text can ask for one.
    static const std::vector<const Type*>& GetTypes(std::string_view simpleName);

    // Spare
    static std::vector<const Type*> GetInterfacedTypes(const Type& base);    // all that derive from it
    template<class T>
    static const Type* GetFirstDerivedType(std::string_view simpleName)     // T itself does not count
    {
        for (const Type* type : GetTypes(simpleName))
            if (type != TypeOf<T>() && DerivesFrom(*type, *TypeOf<T>()))
                return type;
        return nullptr;
    }
};
}
