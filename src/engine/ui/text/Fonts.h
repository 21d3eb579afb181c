#pragma once
// The typefaces: which glyphs stand for a text, and what each looks like at a size in pixels.
#include "engine/Math.h"
#include <cstdint>
#include <string_view>
#include <vector>

// A glyph of one of the typefaces, or an icon.
struct GlyphShape
{
    static constexpr uint8_t Icon = 255;

    uint32_t index = 0;                // in its font file, or of the icon
    uint8_t face = 0;
    bool slanted = false;

    bool operator==(const GlyphShape&) const = default;
};

struct RunGlyph
{
    GlyphShape shape;
    int character = 0;                 // the first one it stands for
    float advance = 0;                 // lengths for font size 1
    Vector2 offset;
};

// The glyphs of characters in one style, with kerning. What Play lacks comes from other typefaces.
std::vector<RunGlyph> ShapeRun(std::u32string_view characters, bool bold);

struct FontMetrics                     // of Play, for font size 1
{
    float ascent = 0.93f, descent = 0.23f;   // above and below the base line
    float capitals = 0.7f;                   // their height

    float LineHeight() const { return ascent + descent; }
};
const FontMetrics& GetFontMetrics();

struct GlyphPicture
{
    int left = 0, bottom = 0;          // pixels from the glyph's origin to the picture's lower left
    int width = 0, height = 0;
    std::vector<uint8_t> coverage;     // from the bottom row up
};

// size: pixels; shift: to the right, less than a pixel; outline: pixels, 0 for the glyph itself
GlyphPicture RasterGlyph(const GlyphShape& shape, float size, float shift, float outline);
