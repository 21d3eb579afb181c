#pragma once
// Reads the tags of a text: <b>, <i>, <size=..>, <color=#rrggbb[aa]>, <sprite name=".." color=#..>.
#include "engine/Math.h"
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct Sprite;
struct TextStyle;

// What tags say about a stretch of the text.
struct TextMark
{
    bool bold = false, slanted = false;
    float size = 1;
    std::optional<Color> color;
    std::shared_ptr<const Sprite> sprite;
};

struct MarkedText
{
    std::u32string characters;
    std::vector<int> markOf;                                 // for each character
    std::vector<TextMark> marks;
};

MarkedText ReadTags(std::string_view text, const TextStyle& style);
