#pragma once
// The baked shadows of one road piece, and what brings them onto the cars that drive on it. ShadowmapSystem.h bakes them.
#include "engine/render/MeshRenderer.h"

class RenderTextureFactory;

class ShadowmapObject
{
public:
    // A renderer that receives shadows. Those below it show its map too: its grass, and its coarser self.
    class RendererSet
    {
    public:
        Ref<MeshRenderer> renderer;

        explicit RendererSet(MeshRenderer& receiver) : renderer(receiver) {}
        void BindShadowMap(std::shared_ptr<RenderTexture> shadowmap);
        std::shared_ptr<RenderTexture> UnbindShadowMap();          // null when it had none
        void FadeIn();                                             // one frame's share

    private:
        std::shared_ptr<RenderTexture> m_shadowmap;
        std::shared_ptr<ShaderValues> m_values;
        float m_shown = 0;                                         // 0 to 1
    };

    bool requireComputing = true;

    explicit ShadowmapObject(const std::vector<MeshRenderer*>& renderers);

    // The box around all that its maps cover, in the piece's own axes; and the way from those to the world.
    const Bounds& bounds() const { return m_bounds; }
    const Matrix4& boundsMatrix() const { return m_sets.front().renderer->transform().ToWorld(); }
    bool HasReceivers() const;
    bool Contains(Vector3 position) const;

    RendererSet& GetCurrentRendererSet() { return m_sets[m_currentSetIndex]; }
    void Finalize(RendererSet& set, std::shared_ptr<RenderTexture> shadowmap);
    void FadeIn();
    void Invalidate(RenderTextureFactory& factory);                // unbaked again; cars that are bound to it lose their shadows

    // The shadows on its ground as the sun sees them, for cars. They share these values, so they follow every change.
    void SetProjectedShadow(std::shared_ptr<RenderTexture> shadowmap, const Matrix4& fromWorld);
    void MoveProjectedShadowMatrix(Vector3 offset);
    std::shared_ptr<const ShaderValues> projectedShadow() const { return m_projectedShadow; }

private:
    std::vector<RendererSet> m_sets;
    size_t m_currentSetIndex = 0;
    Bounds m_bounds;
    std::shared_ptr<RenderTexture> m_projectedShadowmap;
    Matrix4 m_projectedShadowMatrix;
    std::shared_ptr<ShaderValues> m_projectedShadow = std::make_shared<ShaderValues>();
};

// On something that moves: it is given the shadows of the piece on which it is, and keeps them between baked pieces.
class ShadowmapReciever : public Component
{
public:
    virtual Vector3 position() const { return transform().position(); }
    void SetProjectedShadow(const ShadowmapObject* shadowmapObject);   // null: none

    void OnEnable() override;
    void OnDisable() override;

protected:
    virtual std::vector<MeshRenderer*> Renderers() const = 0;

private:
    Fresh<std::shared_ptr<const ShaderValues>> m_bound;
};

// For all that is drawn below its object: a car.
class ShadowmapRendererReciever : public ShadowmapReciever
{
    std::vector<MeshRenderer*> Renderers() const override { return object().GetAllInChildren<MeshRenderer>(true); }
};
