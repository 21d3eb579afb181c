#pragma once
// Pictures of glyphs and icons, each made at the size in pixels at which it is seen, side by side on one texture.
#include "engine/render/Texture.h"
#include "engine/ui/text/Fonts.h"
#include <memory>
#include <unordered_map>

class Painter;

struct AtlasGlyph
{
    Rect pixels;                       // from the glyph's origin
    Rect uv;
};

// When it is full, a new texture begins, and what is still visible moves over in the next frame. So glyphs that
// nobody shows any more are forgotten. Its lower left corner is white, for plain shapes.
class GlyphAtlas
{
public:
    static GlyphAtlas& Get();

    // size: pixels; shift: to the right, less than a pixel; outline: pixels, 0 for the glyph itself
    const AtlasGlyph& Find(const GlyphShape& shape, float size, float shift = 0, float outline = 0);
    const std::shared_ptr<const Texture>& texture();          // null before the first glyph
    void ShowNewGlyphs();                                     // before anything is drawn with the texture
    void MakeRoom();                                          // while it may take a moment, so that it isn't full soon

private:
    struct Key
    {
        GlyphShape shape;
        int size, shift, outline;      // parts of a pixel

        bool operator==(const Key&) const = default;
    };
    struct KeyHash
    {
        size_t operator()(const Key& key) const;
    };

    void StartOver();
    bool Reserve(int width, int height, int& x, int& y);

    std::shared_ptr<const Texture> m_texture;
    std::vector<uint8_t> m_pixels;     // what it is to show
    bool m_hasNewGlyphs = false;
    std::unordered_map<Key, AtlasGlyph, KeyHash> m_glyphs;
    int m_side = 0;                    // pixels
    int m_startedAt = 0, m_fullAt = -1;      // frames
    int m_texturesInFrame = 0;
    int m_x = 0, m_y = 0, m_rowHeight = 0;   // glyphs stand in rows, from the bottom up
};

// Draws a glyph with its origin at the place. Upright ones are sharp: they sit on whole pixels. With stretched, a picture
// of another size may serve, which is cheaper while the size changes.
void DrawGlyph(Painter& painter, const GlyphShape& shape, Vector2 place, float size, Color color, float outline = 0, bool stretched = false);
