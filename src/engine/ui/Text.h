#pragma once
#include "engine/ui/Graphic.h"

enum class TextAlign : uint8_t { Left, Center, Right };
enum class TextVerticalAlign : uint8_t { Top, Middle, Bottom };
enum class TextOverflow : uint8_t { Overflow, Ellipsis, Truncate };

// UTF-8 in the typeface Play, with Noto for what it lacks. Tags: <b>, <i>, <size=..>, <color=#rrggbb[aa]>,
// <sprite name=".." color=#..>; anything else in angle brackets is text.
class Text : public Graphic
{
public:
    const std::string& text() const { return m_text; }
    void SetText(std::string_view text);

    float fontSize = 32;                                      // units of the canvas
    float smallestSize = 0;                                   // above 0: shrinks down to it until the text fits
    bool bold = false, wraps = true, richText = true;
    float lineSpacing = 1, letterSpacing = 0;
    TextAlign align = TextAlign::Left;
    TextVerticalAlign verticalAlign = TextVerticalAlign::Middle;
    TextOverflow overflow = TextOverflow::Overflow;
    Color outline{0, 0, 0, 0};                                // drawn around the glyphs when visible

    int LineCount() const;
    void Draw(Painter& painter) override;
    Vector2 PreferredSize() const override;

private:
    std::string m_text;
};

void RegisterTextSprite(Sprite sprite);                       // for <sprite name="..">

// For code that draws text without a widget: debug figures, pictures of signs and plates.
Vector2 MeasureText(std::string_view text, float size, bool bold = false);
void DrawText(Painter& painter, std::string_view text, Vector2 lowerLeft, float size, Color color, bool bold = false);
