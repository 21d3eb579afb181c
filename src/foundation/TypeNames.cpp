/*
 * Makes readable, dotted names of C++ types; the short name is cut from the full one.
 */
#include "foundation/TypeNames.h"
#include <cxxabi.h>
#include <memory>

std::string FullNameOf(const std::type_info& type)
{
    int status = 0;
    // The demangler allocates with malloc, hence free.
    const std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    std::string name = status == 0 ? demangled.get() : type.name();
    for (size_t colons = name.find("::"); colons != name.npos; colons = name.find("::", colons))
        name.replace(colons, 2, 1, '.');
    return name;
}

std::string ShortNameOf(const std::type_info& type)
{
    const std::string name = FullNameOf(type);
    // Without a dot rfind gives npos, and npos + 1 is 0: the whole name.
    return name.substr(name.rfind('.') + 1);
}
