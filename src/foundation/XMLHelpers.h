#pragma once
// Described records as XML: an element for each field, named like it; a list's items are named after their type.
//
//     <TuningData><wheelRims><WheelRimMeta><id>3</id></WheelRimMeta></wheelRims></TuningData>
//
// A single value is also read from an attribute: <WheelRimMeta id="3"/>.
#include "engine/Describe.h"
#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct XmlError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

struct XMLHelpers
{
    // Throws an XmlError for damaged text, another root element, and values that don't fit. What is missing keeps its
    // default; elements that nobody knows are passed over.
    template<class T>
    static T LoadXMLData(std::string_view text)
    {
        T object;
        Read(text, &object, *TypeOf<T>());
        return object;
    }

    static void Read(std::string_view text, void* object, const Type& type);
    static std::string ElementName(const Type& type);                          // of a list's item, and of the root
    static std::vector<std::string> FindMisspelt(std::string_view text, const Type& type);     // elements that Read passes over

    // Spare: spare/XMLHelpers.cpp
    template<class T>
    static void SaveXMLData(const T& object, std::filesystem::path fileName)   // ".xml" is added where it lacks
    {
        Save(&object, *TypeOf<T>(), std::move(fileName));
    }
    static void Save(const void* object, const Type& type, std::filesystem::path fileName);
};
