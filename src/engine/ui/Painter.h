#pragma once
#include "engine/render/Graphics.h"

class RectTransform;

// A part of a picture, for images and for icons inside texts.
struct Sprite
{
    std::string name;
    std::shared_ptr<const Texture> texture;
    Rect part;                       // pixels from the texture's lower left
    Vector4 border;                  // pixels that keep their size when sliced: left, bottom, right, top
};

// Collects what the widgets draw, in drawing order, and joins neighbours that share texture and clip into one batch.
class Painter
{
public:
    // The widget that draws: points are given in its own rectangle's coordinates.
    void SetPlace(const Matrix4& toPixels, float opacity);
    void PushClip(const Rect& pixels);                        // inside the clip that is in force
    void PopClip();
    void PushMask(const Texture& mask, const Rect& pixels);
    void PopMask();

    void AddQuad(const Texture* texture, const Rect& place, const Rect& uv, Color color, UiShading shading = UiShading::Picture);
    void AddTriangles(const Texture* texture, std::span<const UiVertex> vertices, std::span<const uint32_t> indices,
                      UiShading shading = UiShading::Picture, Material* material = nullptr);

    void Flush(RenderTexture* target);                        // draws and forgets
    int BatchCount() const { return int(m_batches.size()); }

private:
    UiBatch& BatchFor(const Texture* texture, UiShading shading, Material* material);

    Matrix4 m_toPixels;
    float m_opacity = 1;
    std::vector<UiVertex> m_vertices;
    std::vector<uint32_t> m_indices;
    std::vector<UiBatch> m_batches;
    std::vector<Rect> m_clips;
    std::vector<std::pair<const Texture*, Rect>> m_masks;
};
