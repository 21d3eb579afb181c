/*
 * Keeps the pictures of glyphs on one texture and draws from it. DrawGlyph chooses a size in
 * pixels and asks Find, which returns a known picture or has RasterGlyph make one and copies it
 * into m_pixels. The texture itself gets them only in ShowNewGlyphs, which must therefore run
 * after the glyphs are found and before the texture is drawn. When no room is left, StartOver
 * begins a new texture and forgets the places on the old one.
 */
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/ui/Painter.h"

namespace
{
constexpr int usualSide = 1024, largestSide = 2048;          // pixels
constexpr float smallWindow = 800;                           // pixels high; glyphs grow with the window
constexpr float largestGlyph = 400;                          // pixels; larger ones are stretched
constexpr int shiftSteps = 4;                                // places of small glyphs within a pixel
constexpr float shiftedBelow = 40;                           // pixels; above it whole pixels are fine enough
constexpr float sizeSteps = 16;
constexpr int mostTexturesInAFrame = 4;                      // no window shows more; a server's texts may ask for it
}

GlyphAtlas& GlyphAtlas::Get()
{
    static GlyphAtlas& atlas = *new GlyphAtlas;             // never destroyed: its texture may outlive the graphics
    return atlas;
}

size_t GlyphAtlas::KeyHash::operator()(const Key& key) const
{
    const uint64_t a = uint64_t(key.shape.index) << 32 | uint64_t(key.shape.face) << 8 | uint64_t(key.shape.slanted);
    const uint64_t b = uint64_t(key.size) << 32 | uint64_t(key.outline) << 8 | uint64_t(key.shift);
    return (a * 0x9E3779B97F4A7C15u) ^ ((b * 0xC2B2AE3D27D4EB4Fu) >> 7);
}

const std::shared_ptr<const Texture>& GlyphAtlas::texture()
{
    // After the graphics have started anew, a texture from before shows nothing.
    if (m_texture && m_texture->handle() == 0 && GetGraphicsBackend() == GraphicsBackend::OpenGL)
    {
        // The flag must go with the pointer, as ShowNewGlyphs uses m_texture without a test for
        // null. Find sees the null and starts over.
        m_texture = nullptr;
        m_hasNewGlyphs = false;
        m_glyphs.clear();
    }
    return m_texture;
}

void GlyphAtlas::ShowNewGlyphs()
{
    if (std::exchange(m_hasNewGlyphs, false))
        std::const_pointer_cast<Texture>(m_texture)->Replace(std::as_bytes(std::span(m_pixels)));
}

void GlyphAtlas::StartOver()
{
    ShowNewGlyphs();                                         // somebody may still draw with this texture
    // A texture begun in frame 10 and full by frame 11 was too small for what is shown, so the
    // larger side follows; from frame 12 on the size may stay. Both this and the count below need
    // the old m_startedAt.
    const bool holdsOneFrame = m_side == 0 || Time::FrameCount() > m_startedAt + 1;
    m_side = holdsOneFrame && WindowSize().y <= smallWindow ? std::max(m_side, usualSide) : largestSide;
    m_texturesInFrame = Time::FrameCount() == m_startedAt ? m_texturesInFrame + 1 : 1;
    m_startedAt = Time::FrameCount();
    m_glyphs.clear();
    m_pixels.assign(size_t(m_side) * size_t(m_side), 0);
    m_pixels[0] = 255;
    m_texture = std::make_shared<Texture>(m_side, m_side, TextureOptions{.format = TextureFormat::R8});    // filled before it is drawn
    m_hasNewGlyphs = true;
    // Keeps glyphs off the white corner and leaves an empty pixel beside it.
    m_x = 2;
    m_y = 0;
    m_rowHeight = 2;
}

void GlyphAtlas::MakeRoom()
{
    if (texture() && m_y > m_side / 2)
        StartOver();
}

// Fills a row from the left and opens the next one above its tallest picture: at side 1024 and m_x
// = 1000, a width of 30 starts a new row. On false x and y are untouched.
bool GlyphAtlas::Reserve(int width, int height, int& x, int& y)
{
    if (m_x + width > m_side)
    {
        m_x = 0;
        m_y += m_rowHeight;
        m_rowHeight = 0;
    }
    if (m_y + height > m_side || width > m_side)
        return false;
    x = m_x;
    y = m_y;
    m_x += width;
    m_rowHeight = std::max(m_rowHeight, height);
    return true;
}

// The reference holds until the glyphs are cleared, which a later call may do, so use it before
// the next one.
const AtlasGlyph& GlyphAtlas::Find(const GlyphShape& shape, float size, float shift, float outline)
{
    const bool hasTexture = texture() != nullptr;
    const Key key{shape, int(std::lround(size * sizeSteps)), int(std::lround(shift * shiftSteps)), int(std::lround(outline * sizeSteps))};
    if (const auto known = m_glyphs.find(key); known != m_glyphs.end())
        return known->second;
    static const AtlasGlyph nothing;
    if (m_fullAt == Time::FrameCount())
        return nothing;

    // Made from the rounded key and not from the arguments, so all requests that share a key suit
    // the picture: sizes 20.01 and 20.03 both become 320 / 16 = 20.
    GlyphPicture picture = RasterGlyph(shape, float(key.size) / sizeSteps, float(key.shift) / shiftSteps, float(key.outline) / sizeSteps);
    int x = 0, y = 0;
    const int gap = 1;                                       // or neighbours would shine in when stretched
    if (!hasTexture || !Reserve(picture.width + gap, picture.height + gap, x, y))
    {
        if (m_startedAt == Time::FrameCount() && m_texturesInFrame == mostTexturesInAFrame)
        {
            m_fullAt = m_startedAt;
            return nothing;
        }
        StartOver();
        if (!Reserve(picture.width + gap, picture.height + gap, x, y))
            picture = {};                                    // larger than the whole texture
    }
    for (int row = 0; row < picture.height; ++row)
        std::copy_n(&picture.coverage[size_t(row * picture.width)], picture.width, &m_pixels[size_t((y + row) * m_side + x)]);
    // Empty pictures are stored as well, so a space or an oversized glyph isn't made again at each
    // call.
    m_hasNewGlyphs = true;
    const AtlasGlyph glyph{.pixels = Rect(picture.left, picture.bottom, picture.width, picture.height),
                           .uv = UvOf(*m_texture, Rect(x, y, picture.width, picture.height))};
    return m_glyphs.emplace(key, glyph).first->second;
}

void DrawGlyph(Painter& painter, const GlyphShape& shape, Vector2 place, float size, Color color, float outline, bool stretched)
{
    GlyphAtlas& atlas = GlyphAtlas::Get();
    const float scale = painter.PixelsPerUnit();
    float pixelSize = size * scale;
    if (pixelSize < 1)
        return;
    if (stretched || !painter.IsUpright())                   // a few sizes serve for all
        pixelSize = std::exp2(std::ceil(std::log2(pixelSize) * 2) / 2);
    else if (pixelSize <= largestGlyph)
    {
        const Vector2 origin = painter.ToPixels(place);
        const float steps = pixelSize < shiftedBelow ? shiftSteps : 1;
        // Below 40 pixels in quarters: 10.3 becomes 10.25, so the picture is made with a shift of
        // 0.25 and drawn at pixel 10.
        const float x = std::round(origin.x * steps) / steps;
        const AtlasGlyph& glyph = atlas.Find(shape, pixelSize, x - std::floor(x), outline * scale);
        const Rect pixels{std::floor(x) + glyph.pixels.x, std::round(origin.y) + glyph.pixels.y, glyph.pixels.width, glyph.pixels.height};
        // Only after Find, which may have put a new texture in place.
        painter.Keep(atlas.texture());
        if (pixels.width > 0)
            painter.AddQuadInPixels(atlas.texture().get(), pixels, glyph.uv, color, UiShading::Glyph);
        return;
    }
    pixelSize = std::min(pixelSize, largestGlyph);
    // A size of 500 at one pixel per unit is capped at 400, so a pixel covers 1.25 units and an
    // outline of 5 is made 4 pixels wide.
    const float unit = size / pixelSize;                     // of one pixel of the picture
    const AtlasGlyph& glyph = atlas.Find(shape, pixelSize, 0, outline / unit);
    painter.Keep(atlas.texture());
    if (glyph.pixels.width > 0)
        painter.AddQuad(atlas.texture().get(), {place.x + glyph.pixels.x * unit, place.y + glyph.pixels.y * unit,
                        glyph.pixels.width * unit, glyph.pixels.height * unit}, glyph.uv, color, UiShading::Glyph);
}
