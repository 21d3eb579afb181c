#pragma once
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

// Draws a mesh where its object is. Equal mesh and material are drawn as instances by themselves.
class MeshRenderer : public Component
{
public:
    MeshRenderer() = default;
    MeshRenderer(const MeshRenderer& other);                // own materials are copied, shared ones shared

    std::shared_ptr<const Mesh> mesh;
    std::vector<std::shared_ptr<const Material>> materials; // one for each sub-mesh; the last one serves the rest
    std::shared_ptr<const ShaderValues> sharedValues;       // over those of the material; who has the same is still drawn at once
    bool castsShadow = true;
    bool receivesShadow = false;                            // one that is baked for it, laid out by the mesh's second UV set
    bool worldSpace = false;                                // the mesh's points are those of the world, wherever the object is

    Material& OwnMaterial(int slot = 0);                    // a copy that no other renderer shares
    ShaderValues& Properties(int slot = 0);                 // values for this renderer only, over those of the material
    Bounds WorldBounds() const;
    bool IsVisible() const;                                 // a camera drew it in this frame or the last

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DrawList;
    friend class LodGroup;
    const Matrix4& Place() const;
    std::vector<ShaderValues> m_properties;
    bool Owns(size_t slot) const;
    std::vector<std::weak_ptr<const Material>> m_ownMaterials;   // `materials` may have been given others since
    mutable Fresh<int> m_visibleUntil;                      // number of a frame
    Fresh<size_t> m_place;                                  // in the list of live renderers
    Fresh<bool> m_hiddenByLod, m_tooFineForShadows;
};
std::optional<Bounds> WorldBoundsOf(const std::vector<MeshRenderer*>& renderers);    // around them all

// Shows one of several children by how large the whole is on the screen. The coarsest one throws the shadow.
class LodGroup : public Component
{
public:
    struct Level
    {
        float screenHeight = 0;                             // share of the picture from which it is shown
        std::vector<Ref<MeshRenderer>> renderers;
    };
    std::vector<Level> levels;                              // the finest first
    float size = 1;                                         // metres
    static inline float detail = 1;                         // 2: the finer levels are kept twice as far

    void Changed() { m_shown = levels.size() + 1; }         // after a change of the levels

    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DrawList;
    void Choose(float visible);                             // metres that fit in the picture's height, where the object is
    void Show(size_t level);
    Fresh<size_t> m_shown;
};
