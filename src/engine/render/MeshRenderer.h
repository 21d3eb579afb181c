#pragma once
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

// Draws a mesh where its object is. Equal mesh and material are drawn as instances by themselves.
class MeshRenderer : public Component
{
public:
    std::shared_ptr<const Mesh> mesh;
    std::vector<std::shared_ptr<Material>> materials;       // one for each sub-mesh; the last one serves the rest
    bool castsShadow = true;

    Material& OwnMaterial(int slot = 0);                    // a copy that no other renderer shares
    ShaderValues& Properties(int slot = 0);                 // values for this renderer only, over those of the material
    Bounds WorldBounds() const;

    void OnEnable() override;
    void OnDisable() override;

private:
    std::vector<ShaderValues> m_properties;
    std::vector<uint8_t> m_ownsMaterial;
};

// Shows one of several children by how large the whole is on the screen.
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

    void OnEnable() override;
    void OnDisable() override;
};
