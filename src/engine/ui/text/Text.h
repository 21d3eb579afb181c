#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/text/TextLayout.h"

// UTF-8 in the typeface Play, with Noto for what it lacks. Tags: <b>, <i>, <size=..>, <color=#rrggbb[aa]>,
// <sprite name=".." color=#..>; anything else in angle brackets is text. Sprites are icons, or what was registered.
class Text : public Graphic, public TextStyle
{
public:
    const std::string& text() const { return m_text; }
    void SetText(std::string_view text);

    void Draw(Painter& painter) override;
    Vector2 PreferredSize() const override;                   // the width without wrapping, the height at the present width

protected:
    bool HasChanged() override { return m_drawnStyle != *this; }

private:
    const ShapedText& Shaped() const;
    const TextLayout& Layout() const;

    std::string m_text;
    TextStyle m_drawnStyle;
    mutable TextStyle m_shapedStyle;                          // what the two below were made for
    mutable Vector2 m_room;
    mutable Fresh<std::optional<ShapedText>> m_shaped;
    mutable Fresh<std::optional<TextLayout>> m_layout;
    mutable Fresh<std::optional<Vector2>> m_preferred;        // groups ask for it each frame
    mutable float m_preferredWidth = 0;                       // the width that it was worked out for
};

// One line without tags, for carets, debug figures, signs and plates. Spaces at its end count.
Vector2 MeasureText(std::string_view text, float size, bool bold = false);
void DrawText(Painter& painter, std::string_view text, Vector2 lowerLeft, float size, Color color);
