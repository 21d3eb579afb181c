/*
 * Shapes, lays out and paints text, for the widget and for code without one. The widget keeps two
 * results: the shaped glyphs, which hold for one text and style, and the layout, which also
 * depends on the room. Layout goes through Shaped first, so a stale shape is replaced, and the
 * layout dropped, before either is used.
 */
#include "engine/ui/Text.h"
#include "engine/ui/GlyphAtlas.h"

namespace
{
constexpr Vector2 endless{1e6f, 1e6f};

void DrawSprite(Painter& painter, const Sprite& sprite, Vector2 place, float size, Color color)
{
    if (sprite.icon >= 0 || !sprite.texture)
        return;
    const Vector2 whole(sprite.texture->width(), sprite.texture->height());
    const Rect uv{sprite.part.x / whole.x, sprite.part.y / whole.y, sprite.part.width / whole.x, sprite.part.height / whole.y};
    // The height is the font size and the width follows the picture: a part of 64 x 32 at size 20
    // is drawn 40 wide.
    const float width = size * sprite.part.width / std::max(1.0f, sprite.part.height);
    painter.Keep(sprite.texture);
    painter.AddQuad(sprite.texture.get(), painter.Snap({place.x, place.y, width, size}), uv, color);
}

// corner: the upper left one of the text's room
void DrawLayout(Painter& painter, const TextLayout& layout, Vector2 corner, Color color, float outline, bool stretched)
{
    for (const PlacedGlyph& placed : layout.glyphs)
    {
        const TextGlyph& glyph = placed.glyph;
        // A colour from a tag replaces the text's own but is still faded by its alpha: 0.5 in both
        // gives 0.25. The outline pass has one colour for all glyphs.
        Color own = glyph.color && outline == 0 ? *glyph.color : color;
        if (glyph.color && outline == 0)
            own.a *= color.a;
        const float size = glyph.size * layout.fontSize;
        if (glyph.sprite && glyph.sprite->icon < 0)
        {
            if (outline == 0)
                DrawSprite(painter, *glyph.sprite, corner + placed.place, size, own);
            continue;
        }
        const GlyphShape shape = glyph.sprite ? GlyphShape{uint32_t(glyph.sprite->icon), GlyphShape::Icon} : glyph.shape;
        DrawGlyph(painter, shape, corner + placed.place, size, own, outline, stretched);
    }
}
}

void Text::SetText(std::string_view text)
{
    if (text == m_text)
        return;
    m_text = text;
    m_shaped.reset();
    m_layout.reset();
    Changed();
}

const ShapedText& Text::Shaped() const
{
    // The style is compared on each call, so a field that was written directly is noticed here
    // without a setter.
    if (!m_shaped || m_shapedStyle != *this)
    {
        m_shaped = ShapeText(m_text, *this);
        m_shapedStyle = *this;
        // Layout compares only the room, so a layout made for the old style has to go here.
        m_layout.reset();
    }
    return *m_shaped;
}

const TextLayout& Text::Layout() const
{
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
    // Shrinking and cutting are switched off, so the answer is for the full font size. The height
    // is that of the text wrapped at the present width, the width that of unwrapped lines.
    TextStyle free = *this;
    free.overflow = TextOverflow::Overflow;
    free.smallestSize = 0;
    const float height = LayOutText(Shaped(), free, {rectTransform().size().x, endless.y}).size.y;
    free.wraps = false;
    return {LayOutText(Shaped(), free, endless).size.x, height};
}

void Text::Draw(Painter& painter)
{
    const Rect room = rectTransform().rect();
    const Vector2 corner{room.x, room.YMax()};
    const float scale = painter.PixelsPerUnit();
    // The first draw has no earlier scale and does not count. A step from 1 to 1.01 counts, one
    // from 1 to 1.0005 does not.
    m_resizing = m_drawnScale != 0 && std::abs(scale - m_drawnScale) > 1e-3f * scale;
    m_drawnScale = scale;
    m_drawnStyle = *this;
    // The outline goes first, so that the glyphs lie over it.
    if (outline.a > 0)
        DrawLayout(painter, Layout(), corner, {outline.r, outline.g, outline.b, outline.a * color().a}, outlineWidth, m_resizing);
    DrawLayout(painter, Layout(), corner, color(), 0, m_resizing);
}

Vector2 MeasureText(std::string_view text, float size, bool bold)
{
    float width = 0;
    for (const TextGlyph& glyph : ShapeText(text, {.bold = bold, .richText = false}).glyphs)
        width += glyph.advance;
    // Advances are for font size 1 and are scaled here. The height is that of one line, even if
    // the text holds line breaks.
    return Vector2(width, GetFontMetrics().LineHeight()) * size;
}

void DrawText(Painter& painter, std::string_view text, Vector2 lowerLeft, float size, Color color, bool bold)
{
    // The room is empty, so wrapping must be off, and aligning to the bottom makes the text stand
    // on the given corner.
    const TextStyle style{.fontSize = size, .bold = bold, .wraps = false, .richText = false, .verticalAlign = TextVerticalAlign::Bottom};
    DrawLayout(painter, LayOutText(ShapeText(text, style), style, {}), lowerLeft, color, 0, false);
}
