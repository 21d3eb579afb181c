/*
 * Gathers triangles into one Drawing, which Flush hands to DrawUi. SetPlace has to come before a
 * widget draws: AddTriangles and AddQuad use its matrix and opacity to get pixels from units,
 * while AddQuadInPixels uses the opacity alone. Each of them then has Batch combine the look with
 * the clip and mask in force, and AddIndices extends the last batch or opens another. Clips and
 * masks are stacks, so every push needs its pop.
 */
#include "engine/ui/Painter.h"
#include "engine/ui/LateTexture.h"
#include "engine/ui/text/GlyphAtlas.h"

namespace
{
constexpr Rect everywhere{0, 0, 16384, 16384};               // pixels, larger than any target

// The corner of the glyph atlas is white, so plain shapes, whose texture coordinates are 0, can be drawn with it.
bool IsPlain(const UiBatch& batch)
{
    return !batch.texture && batch.shading == UiShading::Picture;
}

bool LooksAlike(const UiBatch& a, const UiBatch& b)
{
    if (IsPlain(a) && b.shading == UiShading::Glyph)
        return true;
    if (IsPlain(b) && a.shading == UiShading::Glyph)
        return true;
    return a.texture == b.texture && a.shading == b.shading && a.material == b.material;
}

bool CanJoin(const UiBatch& a, const UiBatch& b)
{
    return LooksAlike(a, b) && a.clip == b.clip && a.mask == b.mask && a.maskRect == b.maskRect;
}

constexpr uint32_t quadIndices[] = {0, 1, 2, 0, 2, 3};

std::array<UiVertex, 4> Quad(const Rect& place, const Rect& uv, Color32 color)
{
    return {UiVertex{{place.x, place.y}, {uv.x, uv.y}, color}, UiVertex{{place.x, place.YMax()}, {uv.x, uv.YMax()}, color},
            UiVertex{{place.XMax(), place.YMax()}, {uv.XMax(), uv.YMax()}, color},
            UiVertex{{place.XMax(), place.y}, {uv.XMax(), uv.y}, color}};
}
}

Rect Overlap(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.XMax(), b.XMax()) - x), std::max(0.0f, std::min(a.YMax(), b.YMax()) - y)};
}

Rect UvOf(const Texture& texture, const Rect& part)
{
    const float width = float(texture.width()), height = float(texture.height());
    return {part.x / width, part.y / height, part.width / width, part.height / height};
}

void Drawing::Clear()
{
    vertices.clear();
    indices.clear();
    batches.clear();
    kept.clear();
}

void Painter::SetPlace(const Matrix4& toPixels, float opacity)
{
    m_toPixels = toPixels;
    m_opacity = opacity;
    const Vector2 origin = ToPixels({0, 0});
    const Vector2 right = ToPixels({1, 0}) - origin, up = ToPixels({0, 1}) - origin;
    // The scale is measured along the widget's up axis, so a widget stretched sideways still
    // reports its vertical scale.
    m_pixelsPerUnit = Length(up);
    const float slant = std::abs(right.y) + std::abs(up.x);
    const float depthSlant = std::abs(toPixels[0].w) + std::abs(toPixels[1].w);   // one side is nearer than the other
    // A mirrored widget does not count as upright either, since right.x or up.y is then negative.
    // Snap relies on that, as it divides by both scales.
    m_upright = right.x > 0 && up.y > 0 && slant < 1e-4f * (right.x + up.y) && depthSlant < 1e-4f * toPixels[3].w;
}

Vector2 Painter::ToPixels(Vector2 point) const
{
    const Vector4 place = m_toPixels * Vector4(point, 0, 1);
    return Vector2(place) / place.w;
}

Rect Painter::Snap(const Rect& place) const
{
    if (!m_upright || place.width <= 0 || place.height <= 0)
        return place;
    const Vector2 origin = ToPixels({0, 0});
    const Vector2 scale = ToPixels({1, 1}) - origin;
    // Goes to pixels, rounds, and comes back: with a factor of 2 and an offset of 0.5, 3.1 lies at
    // pixel 6.7, is rounded to 7 and returns as 3.25.
    const auto snap = [](float value, float offset, float factor) { return (std::round(value * factor + offset) - offset) / factor; };
    const float left = snap(place.x, origin.x, scale.x), right = snap(place.XMax(), origin.x, scale.x);
    const float bottom = snap(place.y, origin.y, scale.y), top = snap(place.YMax(), origin.y, scale.y);
    // What is thinner than a pixel still shows.
    return {left, bottom, std::max(right - left, 1 / scale.x), std::max(top - bottom, 1 / scale.y)};
}

void Painter::PushClip(const Rect& pixels)
{
    // Each entry is already cut by those below it, so the last one alone is the whole clip.
    m_clips.push_back(m_clips.empty() ? pixels : Overlap(m_clips.back(), pixels));
}

void Painter::PopClip()
{
    m_clips.pop_back();
}

bool Painter::IsClippedAway(const Rect& pixels) const
{
    const Rect seen = m_clips.empty() ? pixels : Overlap(m_clips.back(), pixels);
    return seen.width <= 0 || seen.height <= 0;
}

void Painter::PushMask(const Texture& mask, const Rect& pixels)
{
    // Only the address is stored, and batches copy it, so the texture has to live until the
    // drawing has been drawn.
    m_masks.emplace_back(&mask, pixels);
}

void Painter::PopMask()
{
    m_masks.pop_back();
}

UiBatch Painter::Batch(const Texture* texture, UiShading shading, Material* material) const
{
    UiBatch batch{.texture = texture, .shading = material ? UiShading::Custom : shading, .material = material};
    batch.clip = m_clips.empty() ? everywhere : m_clips.back();
    if (!m_masks.empty())
        std::tie(batch.mask, batch.maskRect) = m_masks.back();
    return batch;
}

void Painter::AddIndices(const UiBatch& batch, std::span<const uint32_t> indices, uint32_t firstVertex)
{
    std::vector<UiBatch>& batches = m_drawing.batches;
    // Only the last batch is tried. Joining an earlier one would draw these triangles beneath what
    // was added in between.
    if (batches.empty() || !CanJoin(batches.back(), batch))
    {
        batches.push_back(batch);
        batches.back().firstIndex = uint32_t(m_drawing.indices.size());
        batches.back().indexCount = 0;
    }
    else if (IsPlain(batches.back()))
    {
        // A plain batch takes on the look of whatever joins it. Once it draws glyphs it stays that
        // way, as later plain shapes join it without passing here.
        batches.back().texture = batch.texture;
        batches.back().shading = batch.shading;
    }
    batches.back().indexCount += uint32_t(indices.size());
    const size_t before = m_drawing.indices.size();
    m_drawing.indices.resize(before + indices.size());
    // Indices arrive counted from 0 for each call: with 40 vertices already stored, 0, 1, 2 become
    // 40, 41, 42.
    std::ranges::transform(indices, m_drawing.indices.begin() + ptrdiff_t(before), [=](uint32_t index) { return index + firstVertex; });
}

void Painter::AddTriangles(const Texture* texture, std::span<const UiVertex> vertices, std::span<const uint32_t> indices,
                           UiShading shading, Material* material)
{
    const uint32_t first = uint32_t(m_drawing.vertices.size());
    for (UiVertex vertex : vertices)
    {
        vertex.position = ToPixels(vertex.position);
        vertex.color.a = uint8_t(std::lround(float(vertex.color.a) * m_opacity));
        // FillOutline fills in coordinates even without a texture. Left in place, they would make
        // a plain shape pick up parts of the glyph atlas once it shares a batch with text. A
        // material may still need them.
        if (!texture && !material)
            vertex.uv = {};
        m_drawing.vertices.push_back(vertex);
    }
    AddIndices(Batch(texture, shading, material), indices, first);
}

void Painter::AddQuad(const Texture* texture, const Rect& place, const Rect& uv, Color color, UiShading shading)
{
    AddTriangles(texture, Quad(place, uv, color), quadIndices, shading);
}

void Painter::AddQuadInPixels(const Texture* texture, const Rect& pixels, const Rect& uv, Color color, UiShading shading)
{
    const uint32_t first = uint32_t(m_drawing.vertices.size());
    color.a *= m_opacity;
    const auto quad = Quad(pixels, uv, color);
    m_drawing.vertices.insert(m_drawing.vertices.end(), quad.begin(), quad.end());
    AddIndices(Batch(texture, shading, nullptr), quadIndices, first);
}

void Painter::Keep(const std::shared_ptr<const Texture>& texture)
{
    // Compares with the last one only, which catches runs of the same texture cheaply; other
    // repeats just hold it once more.
    if (m_drawing.kept.empty() || m_drawing.kept.back() != texture)
        m_drawing.kept.push_back(texture);
}

void Painter::Add(const Drawing& drawing)
{
    for (const auto& texture : drawing.kept)
        Keep(texture);
    const uint32_t first = uint32_t(m_drawing.vertices.size());
    m_drawing.vertices.insert(m_drawing.vertices.end(), drawing.vertices.begin(), drawing.vertices.end());
    // The vertices were copied as they are, already in pixels and with their opacity applied, so
    // the present place has no effect on them. The clip and mask stored in the old batches are
    // dropped for those in force now.
    for (const UiBatch& part : drawing.batches)
        AddIndices(Batch(part.texture, part.shading, part.material),
                   std::span(drawing.indices).subspan(part.firstIndex, part.indexCount), first);
}

void Painter::Reuse(Drawing memory)
{
    m_drawing = std::move(memory);
    m_drawing.Clear();
}

void Painter::FinishTextures() const
{
    GlyphAtlas::Get().ShowNewGlyphs();
    // All decoding is started before the first wait, so that pictures whose pixels were freed can
    // be decoded side by side instead of one after another.
    for (const auto prepare : {LateTexture::Begin, LateTexture::Finish})
        for (const UiBatch& batch : m_drawing.batches)
            for (const Texture* texture : {batch.texture, batch.mask})
                prepare(texture);
}

void Painter::Flush(RenderTexture* target)
{
    FinishTextures();
    if (!m_drawing.batches.empty())
        DrawUi(m_drawing.vertices, m_drawing.indices, m_drawing.batches, target);
    // Comes after DrawUi because it lets go of the kept textures, to which the batches hold bare
    // pointers.
    m_drawing.Clear();
}
