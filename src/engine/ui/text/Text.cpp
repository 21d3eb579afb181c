/*
 * Carries a widget's text through three stages, each made on demand from the one before: the
 * string is shaped into glyphs, the glyphs are laid out for the present room, and the placed
 * glyphs are drawn. Drawing and measuring both go through the shaping step, which drops the kept
 * layout and preferred size when the string or the style has changed. The free functions at the
 * end run the same stages without keeping anything.
 */
#include "engine/ui/text/Text.h"
#include "engine/ui/text/GlyphAtlas.h"

namespace
{
constexpr Vector2 endless{1e6f, 1e6f};

Color ColorOf(const TextGlyph& glyph, Color text)            // what a tag colours still fades with its text
{
    if (!glyph.color)
        return text;
    return {glyph.color->r, glyph.color->g, glyph.color->b, glyph.color->a * text.a};
}

void DrawPicture(Painter& painter, const Sprite& sprite, Vector2 place, float height, Color color)
{
    if (!sprite.texture)
        return;
    // A part of 200 by 100 at height 40 becomes 80 wide. The lower bound keeps a part without
    // height from dividing by zero.
    const float width = height * sprite.part.width / std::max(1.0f, sprite.part.height);
    painter.Keep(sprite.texture);
    painter.AddQuad(sprite.texture.get(), painter.Snap({place.x, place.y, width, height}), UvOf(*sprite.texture, sprite.part), color);
}

struct TextPen
{
    Painter& painter;
    Vector2 corner;                                          // the upper left one of the text's room
    bool stretched = false;                                  // see DrawGlyph

    // outline: of the font size, 0 for the glyphs themselves
    void Draw(const TextLayout& layout, Color color, float outline = 0) const
    {
        for (const auto& [glyph, place] : layout.glyphs)
        {
            const float size = glyph.size * layout.fontSize;
            const Color shade = outline > 0 ? color : ColorOf(glyph, color);
            const bool isPicture = glyph.sprite && glyph.sprite->icon < 0;
            const GlyphShape shape = glyph.sprite ? GlyphShape{uint32_t(glyph.sprite->icon), GlyphShape::Icon} : glyph.shape;
            // Pictures get no outline: only the pass with outline 0 draws them, and they leave
            // shape unused. For the rest the outline grows with the glyph: 0.05 at size 32 is 1.6
            // units, under a tag of 200% it is 3.2.
            if (!isPicture)
                DrawGlyph(painter, shape, corner + place, size, shade, outline * size, stretched);
            else if (outline == 0)
                DrawPicture(painter, *glyph.sprite, corner + place, size * TextPictureSize, shade);
        }
    }
};
}

void Text::SetText(std::string_view text)
{
    if (text == m_text)
        return;
    m_text = text;
    // m_preferred may stay: PreferredSize asks Shaped first, which finds nothing shaped and drops
    // it.
    m_shaped.reset();
    m_layout.reset();
    Changed();
}

const ShapedText& Text::Shaped() const
{
    // The style's fields are public and change without a call, so only this comparison notices.
    if (!m_shaped || m_shapedStyle != *this)
    {
        m_shaped = ShapeText(m_text, *this);
        m_shapedStyle = *this;
        m_layout.reset();
        m_preferred.reset();
    }
    return *m_shaped;
}

const TextLayout& Text::Layout() const
{
    // Must come before the look at m_layout, since it may throw that away.
    const ShapedText& shaped = Shaped();
    const Vector2 room = rectTransform().size();
    if (!m_layout || m_room != room)
    {
        m_layout = LayOutText(shaped, *this, room);
        m_room = room;
    }
    return *m_layout;
}

Vector2 Text::PreferredSize() const
{
    const ShapedText& shaped = Shaped();
    const float width = rectTransform().size().x;
    if (m_preferred && m_preferredWidth == width)
        return *m_preferred;
    TextStyle free = *this;
    free.overflow = TextOverflow::Overflow;
    free.smallestSize = 0;
    // Shrinking and cutting are off, so this is the height that the whole text wants at the
    // present width.
    const float height = LayOutText(shaped, free, {width, endless.y}).size.y;
    free.wraps = false;
    m_preferred = Vector2(LayOutText(shaped, free, endless).size.x, height);
    m_preferredWidth = width;
    return *m_preferred;
}

void Text::Draw(Painter& painter)
{
    const Rect room = rectTransform().rect();
    m_drawnStyle = *this;
    const TextPen pen{painter, {room.x, room.YMax()}, isResizing()};
    // The outline goes first, so that the glyphs lie on top of it.
    if (outline.a > 0 && outlineWidth > 0)
        pen.Draw(Layout(), {outline.r, outline.g, outline.b, outline.a * color().a}, outlineWidth);
    pen.Draw(Layout(), color());
}

Vector2 MeasureText(std::string_view text, float size, bool bold)
{
    float width = 0;
    for (const TextGlyph& glyph : ShapeText(text, {.bold = bold, .richText = false}).glyphs)
        width += glyph.advance;
    return Vector2(width, GetFontMetrics().LineHeight()) * size;
}

void DrawText(Painter& painter, std::string_view text, Vector2 lowerLeft, float size, Color color)
{
    const TextStyle style{.fontSize = size, .wraps = false, .richText = false, .verticalAlign = TextVerticalAlign::Bottom};
    // In a room without size, the alignment to the bottom puts the base line one descent above the
    // given point.
    TextPen{painter, lowerLeft}.Draw(LayOutText(ShapeText(text, style), style, {}), color);
}
