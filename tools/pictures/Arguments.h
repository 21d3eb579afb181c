#pragma once
// Whoever asks for something that there is not is told so, before anything is drawn.
#include "engine/Resources.h"
#include "render/QualityDatabase.h"
#include <cstdlib>
#include <fmt/format.h>

inline void Require(bool isThere, std::string_view kind, std::string_view name)
{
    if (isThere)
        return;
    fmt::print(stderr, "no such {}: {}\n", kind, name);
    std::exit(1);
}

inline void RequireScene(const std::string& name) { Require(FindResource("Scenes/" + name, {".json"}).has_value(), "scene", name); }

inline int RequireLevel(const char* number)            // of quality
{
    const int level = std::atoi(number);
    Require(LoadResource<QualityDatabase>("QualityDatabase")->IsValidLevel(level), "level", number);
    return level;
}
