#pragma once
// The engine's JSON: layouts, tables, tuning and settings, as a person writes them. Numbers are plain, enumerations
// stand by name. The stored form of the game's own records is another one: foundation/RecordJson.h.
#include "engine/Describe.h"
#include <string_view>

void WritePlainJson(std::string& out, const void* object, const Type& type);

// Absent keys keep their value and unknown keys are ignored; both dialects are understood (numbers may stand in quotes).
// A record may also be a list of its fields: a place is {"x": 1, "y": 2, "z": 3} or [1, 2, 3].
// False when the text is damaged; the object may then be half filled, so read into a copy. References lead to objects
// below root; one that leads nowhere is reported in error, and the rest is read.
bool ReadPlainJson(std::string_view text, void* object, const Type& type, std::string* error = nullptr, SceneObject* root = nullptr);

// What reading would pass over, each with the way to it: keys that no field has, "roads.TexasPlain.lanez", and names that
// no value of an enumeration has, "type: Raec is not in DESCRIBE_ENUM(StageType, Race, Knockout)". In a file that a person
// writes they are misspelt.
std::vector<std::string> FindMisspelt(std::string_view text, const Type& type);

template<class T>
std::string ToPlainJson(const T& object)
{
    std::string out;
    WritePlainJson(out, &object, *TypeOf<T>());
    return out;
}

template<class T>
bool FromPlainJson(std::string_view text, T& object, std::string* error = nullptr)
{
    return ReadPlainJson(text, &object, *TypeOf<T>(), error);
}
