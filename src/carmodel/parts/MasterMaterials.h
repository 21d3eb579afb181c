#pragma once
// The renderers of a car share their materials with all other cars. What is a car's own, such as its paint, its vinyls and its
// lamps, stands in blocks of shader values: one for each master material, in a tree of holders with the model at its root.
#include "carmodel/parts/CarPaint.h"
#include "engine/render/MeshRenderer.h"

struct MasterMaterialDefinition;

struct MaterialVectorSetupData
{
    Vector4 value;                             // a paint as hue, saturation, brightness, alpha; or a colour; or four lights
    CarPaintType type = CarPaintType::Solid;
    int index = 0;                             // which colour: 0 to 2
    std::string customShaderProperty;          // with a name, the value goes there as it is
};

inline MaterialVectorSetupData AsPaint(const CarPaintColor& color, CarPaintType type)
{
    return {.value = {color.h, color.s, color.b, color.a}, .type = type};
}

// Beside a renderer of a part: whose values it takes.
class MaterialPropertyBlockRecivier : public Component
{
public:
    TypeID masterMaterialType;
    int materialIndex = 0;

    void Take(const ShaderValues& block) const;
};

// The levels of detail in which the renderer beside it is shown.
class LODLevelPointer : public Component
{
public:
    int min = 0, max = 0;
};

class MasterMaterials
{
public:
    explicit MasterMaterials(const MasterMaterials* parent = nullptr) : m_parent(parent) {}

    // Gives the renderers of a new part their master materials, and from now on the blocks of this holder.
    void Adopt(SceneObject& part);

    // A master material that the config does not know is left alone.
    void Setup(TypeID materialType, const MaterialVectorSetupData& data);
    void SetupTexture(TypeID materialType, std::shared_ptr<const Texture> texture);    // only where it can wear a livery
    void UnsetupTexture(TypeID materialType) { m_textureMap.erase(materialType); }

    // Its own or else its parent's; null when there is none.
    const ShaderValues* TryGetBlock(TypeID materialType) const;
    std::shared_ptr<const Texture> TryGetTexture(TypeID materialType) const;

    // Spare: spare/CarModel.cpp
    void SetupCustomMatrix(TypeID materialType, std::string_view property, const Matrix4& matrix);
    void Unsetup(TypeID materialType) { m_blockMap.erase(materialType); }

private:
    ShaderValues& OwnBlock(TypeID materialType, const MasterMaterialDefinition& definition);
    void TellReceivers(TypeID materialType) const;

    const MasterMaterials* m_parent;
    std::map<TypeID, ShaderValues> m_blockMap;
    std::map<TypeID, std::shared_ptr<const Texture>> m_textureMap;
    std::vector<Ref<MaterialPropertyBlockRecivier>> m_receivers;
};
