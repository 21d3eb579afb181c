#pragma once
// Icons are a few lines and areas in content/Icons/<name>.json, on a grid of 24 x 24 with y down, written like the
// paths of an SVG file: M, L, H, V, C, Q, A and Z with absolute coordinates. All lines have the same weight.
#include "engine/Math.h"
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Sprite;

struct IconRecipe
{
    std::string color;                 // "#rrggbb"; without one it is drawn in the colour of what it stands in
    std::vector<std::string> lines;
    std::vector<std::string> areas;
};

inline constexpr float IconGrid = 24;
inline constexpr float IconLineWidth = 2;

struct IconPath                        // cubic curves; the first point begins, then three for each curve
{
    std::vector<Vector2> points;
    bool closed = false;
};
std::optional<std::vector<IconPath>> ParseIconPath(std::string_view path);   // empty when it is not understood

struct IconShape
{
    std::vector<IconPath> lines, areas;
};
std::shared_ptr<const Sprite> LoadIcon(std::string_view path);               // "Icons/coin"; null when missing or damaged
const IconShape& GetIconShape(int icon);

std::optional<Color> ParseColor(std::string_view text);                      // "#rrggbb" or "#rrggbbaa"
