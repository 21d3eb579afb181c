#pragma once
// From a text with tags to glyphs with places. Nothing here depends on the window: a text breaks into the same lines
// at every size, and only the drawing rounds to whole pixels.
#include "engine/render/Texture.h"
#include "engine/ui/text/Fonts.h"

struct Sprite;

enum class TextAlign : uint8_t { Left, Center, Right };
enum class TextVerticalAlign : uint8_t { Top, Middle, Bottom };
enum class TextOverflow : uint8_t { Overflow, Ellipsis };

struct TextStyle
{
    float fontSize = 32;                                      // units of the canvas
    float smallestSize = 0;                                   // above 0: shrinks down to it until the text fits
    bool bold = false, wraps = true, richText = true;
    bool capitals = false;                                    // of Latin and Cyrillic letters
    float lineSpacing = 1;                                    // 1 is the typeface's own
    float letterSpacing = 0;                                  // of the font size
    TextAlign align = TextAlign::Left;
    TextVerticalAlign verticalAlign = TextVerticalAlign::Middle;   // of the capitals, which looks right for labels
    TextOverflow overflow = TextOverflow::Overflow;
    Color outline{0, 0, 0, 0};                                // drawn around the glyphs when visible
    float outlineWidth = 0.05f;                               // of the font size

    bool operator==(const TextStyle&) const = default;
};

inline constexpr float TextPictureSize = 1.25f;               // of the font size: a picture has more air around it than an icon

// One glyph or sprite. Lengths are for font size 1.
struct TextGlyph
{
    GlyphShape shape;
    std::shared_ptr<const Sprite> sprite;
    float size = 1;                                           // by a tag
    float advance = 0;
    Vector2 offset;
    std::optional<Color> color;                               // by a tag; its alpha multiplies that of the text

    enum class Break : uint8_t { None, After, Hyphen, Line };
    Break breakAfter = Break::None;                           // whether a line may end here, or must
    bool isSpace = false;
};

// Costs some microseconds, so widgets keep it until the text changes.
struct ShapedText
{
    std::vector<TextGlyph> glyphs;
    TextGlyph hyphen, ellipsis;
};
ShapedText ShapeText(std::string_view text, const TextStyle& style);

struct PlacedGlyph
{
    TextGlyph glyph;
    Vector2 place;                                            // its origin on the base line, from the upper left of the room, y up
};

struct TextLayout
{
    std::vector<PlacedGlyph> glyphs;
    int lineCount = 0;
    float fontSize = 0;                                       // after shrinking
    Vector2 size;                                             // of the whole text
};
TextLayout LayOutText(const ShapedText& text, const TextStyle& style, Vector2 room);
