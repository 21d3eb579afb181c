#pragma once
#include "engine/Resources.h"
#include "engine/render/Graphics.h"

// A part of a picture, for images and for icons inside texts.
struct Sprite
{
    std::string name;
    std::shared_ptr<const Texture> texture;
    Rect part;                       // pixels from the texture's lower left
    Vector4 border;                  // pixels that keep their size when sliced: left, bottom, right, top
    int icon = -1;                   // an icon has no texture: it is drawn from its lines, sharp at every size
    Color color;                     // an icon's own one
};
template<> std::shared_ptr<const Sprite> LoadResource<Sprite>(std::string_view path);   // "Icons/coin", or any picture

// For <sprite name=".."> in texts.
std::shared_ptr<const Sprite> FindTextSprite(std::string_view name);

Rect UvOf(const Texture& texture, const Rect& part);         // part: pixels
Rect Overlap(const Rect& a, const Rect& b);                  // empty where they share nothing

// Triangles in pixels from the lower left, in drawing order.
struct Drawing
{
    std::vector<UiVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<UiBatch> batches;
    std::vector<std::shared_ptr<const Texture>> kept;         // textures that nobody else might keep until it is drawn

    void Clear();
};

// Collects what the widgets draw. Neighbours that share texture, clip and mask become one batch; plain shapes
// join texts, so panels and labels take turns at no cost.
class Painter
{
public:
    // For widgets. Points are given in the widget's own rectangle's coordinates.
    // The vertices' colours are as they are; the widget's opacity and that of its groups come on top.
    void AddQuad(const Texture* texture, const Rect& place, const Rect& uv, Color color, UiShading shading = UiShading::Picture);
    void AddTriangles(const Texture* texture, std::span<const UiVertex> vertices, std::span<const uint32_t> indices,
                      UiShading shading = UiShading::Picture, Material* material = nullptr);
    void AddQuadInPixels(const Texture* texture, const Rect& pixels, const Rect& uv, Color color, UiShading shading);
    void Keep(const std::shared_ptr<const Texture>& texture);

    Vector2 ToPixels(Vector2 point) const;
    float PixelsPerUnit() const { return m_pixelsPerUnit; }
    bool IsUpright() const { return m_upright; }              // neither turned nor seen at an angle
    Rect Snap(const Rect& place) const;                       // with its edges on whole pixels, if upright

    // For whoever draws widgets, or draws without any.
    void SetPlace(const Matrix4& toPixels, float opacity = 1);
    void PushClip(const Rect& pixels);                        // inside the clip that is in force
    void PopClip();
    bool IsClippedAway(const Rect& pixels) const;
    void PushMask(const Texture& mask, const Rect& pixels);   // its alpha multiplies; the innermost one counts
    void PopMask();
    void Add(const Drawing& drawing);                         // once more, inside the present clip and mask
    Drawing Take() { return std::exchange(m_drawing, {}); }
    void Reuse(Drawing memory);                               // starts anew in the memory of an old drawing
    void FinishTextures() const;                              // that it draws with
    void Flush(RenderTexture* target = nullptr);              // draws and forgets

private:
    UiBatch Batch(const Texture* texture, UiShading shading, Material* material) const;
    void AddIndices(const UiBatch& batch, std::span<const uint32_t> indices, uint32_t firstVertex);

    Matrix4 m_toPixels;
    float m_opacity = 1;
    float m_pixelsPerUnit = 1;
    bool m_upright = true;
    Drawing m_drawing;
    std::vector<Rect> m_clips;
    std::vector<std::pair<const Texture*, Rect>> m_masks;
};
