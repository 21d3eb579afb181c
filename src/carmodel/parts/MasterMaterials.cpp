/*
 * Keeps one block of shader values per master material and hands it to the renderers that wear
 * that material. Adopt gives a new part its materials and receivers, Setup and SetupTexture change
 * a block, and TellReceivers passes it on. Lookups fall back to the parent, so a wheel can wear
 * what was set for the car until it has a block of its own. Such a block hides the parent's
 * completely; the two are not merged.
 */
#include "carmodel/parts/MasterMaterials.h"
#include "carmodel/parts/CarModelConfig.h"

void MaterialPropertyBlockRecivier::Take(const ShaderValues& block) const
{
    MeshRenderer& renderer = *Get<MeshRenderer>();
    // The whole block is replaced, along with values that others wrote there. Whoever adds their
    // own, as the tyre does with its deformation, has to write them again afterwards.
    renderer.Properties(materialIndex) = block;
    const bool hasLivery = block.GetTexture(CarModelConfig::config().materialLiveryTextureProperty) != nullptr;
    if (!renderer.materials.empty() && hasLivery != renderer.materials[0]->keywords().contains("LIVERY"))
        renderer.OwnMaterial(materialIndex).SetKeyword("LIVERY", hasLivery);           // bare paint reads one texture less
}

void MasterMaterials::Adopt(SceneObject& part)
{
    const CarModelConfig& config = CarModelConfig::config();
    for (MeshRenderer* renderer : part.GetAllInChildren<MeshRenderer>(true))
    {
        const PartMaterialDefinition* rule = config.FindRule(*renderer);
        // A renderer without a rule keeps the materials and shadows of its template.
        if (!rule)
            continue;
        SceneObject& object = renderer->object();
        const TypeID type(rule->masterMaterialType);
        if (const MasterMaterialDefinition* master = config.FindMasterMaterial(type); master && master->material)
            renderer->materials = {master->material};
        // A rule can only take the shadow away; it does not give one to a renderer that had none.
        renderer->castsShadow &= !rule->noShadows;
        object.Add<MaterialPropertyBlockRecivier>().masterMaterialType = type;
        // A pointer that the template already carries wins over the rule's level.
        if (!object.Get<LODLevelPointer>())
            object.Add<LODLevelPointer>().max = rule->maxLodLevel;
    }
    // Receivers of destroyed parts are dropped here, or the list would grow with each change of
    // part.
    std::erase_if(m_receivers, [](const Ref<MaterialPropertyBlockRecivier>& receiver) { return !receiver; });
    for (MaterialPropertyBlockRecivier* receiver : part.GetAllInChildren<MaterialPropertyBlockRecivier>(true))
    {
        m_receivers.emplace_back(*receiver);
        // What was set before the part arrived reaches it here. A block may come from the parent,
        // but later changes there are not sent on by this object's TellReceivers.
        if (const ShaderValues* block = TryGetBlock(receiver->masterMaterialType))
            receiver->Take(*block);
    }
}

ShaderValues& MasterMaterials::OwnBlock(TypeID materialType, const MasterMaterialDefinition& definition)
{
    const auto [place, isNew] = m_blockMap.try_emplace(materialType);
    // A new block starts empty, not as a copy of the parent's, so a livery that is already known
    // has to be put in by hand.
    if (isNew && definition.Has(MasterMaterialDefinition::Ability::Livery))
        if (const std::shared_ptr<const Texture> livery = TryGetTexture(materialType))
            place->second.SetTexture(CarModelConfig::config().materialLiveryTextureProperty, livery);
    return place->second;
}

void MasterMaterials::TellReceivers(TypeID materialType) const
{
    for (const Ref<MaterialPropertyBlockRecivier>& receiver : m_receivers)
        if (receiver && receiver->masterMaterialType == materialType)
            receiver->Take(m_blockMap.at(materialType));
}

static void WriteByAbilities(ShaderValues& block, const MasterMaterialDefinition& master, const MaterialVectorSetupData& data)
{
    using enum MasterMaterialDefinition::Ability;
    const CarModelConfig& config = CarModelConfig::config();
    const Vector4 v = data.value;
    // Glass must be asked first, since a painted glass would also pass the test for paint. For
    // either of them the index is not looked at.
    if (master.Has(PrimaryColor) && master.Has(PaintType) && master.Has(Glass))
        config.carPaintUtility.ApplyToGlass(block, {v.x, v.y, v.z, v.w}, data.type, true);
    else if (master.Has(PrimaryColor) && master.Has(PaintType))
        config.carPaintUtility.ApplyTo(block, {v.x, v.y, v.z, v.w}, data.type);
    else if (master.Has(PrimaryColor) && data.index == 0)
        block.SetVector(config.materialColorProperty, v);
    // Comes after the paint, so a value with index 1 replaces the secondary colour that the paint
    // has just derived.
    if (master.Has(SecondaryColor) && data.index == 1)
        block.SetVector(config.materialSecondaryColorProperty, v);
    if (master.Has(ThirdColor) && data.index == 2)
        block.SetVector(config.materialThirdColorProperty, v);
    if (master.Has(Lights))                    // in the order of CarLightGroup
    {
        // All four groups are written each time: a value of 1, 0, 0, 0 sets the driving lights to
        // their full illuminance and the other three to zero.
        config.drivingLightsProperty.Set(block, v.x * config.drivingLightIlluminance);
        config.brakingLightsProperty.Set(block, v.y * config.brakingLightIlluminance);
        config.turningLightsProperty.Set(block, v.z * config.turningLightIlluminance);
        config.reversingLightsProperty.Set(block, v.w * config.reversingLightIlluminance);
    }
}

void MasterMaterials::Setup(TypeID materialType, const MaterialVectorSetupData& data)
{
    const MasterMaterialDefinition* master = CarModelConfig::config().FindMasterMaterial(materialType);
    if (!master)
        return;
    ShaderValues& block = OwnBlock(materialType, *master);
    // A named property bypasses the abilities: the value is written as it is, without paint or
    // scaling.
    if (data.customShaderProperty.empty())
        WriteByAbilities(block, *master, data);
    else
        block.SetVector(data.customShaderProperty, data.value);
    TellReceivers(materialType);
}

void MasterMaterials::SetupTexture(TypeID materialType, std::shared_ptr<const Texture> texture)
{
    const CarModelConfig& config = CarModelConfig::config();
    const MasterMaterialDefinition* master = config.FindMasterMaterial(materialType);
    if (!master || !master->Has(MasterMaterialDefinition::Ability::Livery))
        return;
    if (texture)
        OwnBlock(materialType, *master);       // what is not painted yet wears it too
    // A null texture makes no block, but it does clear the picture from one that exists, and Take
    // then switches the keyword off.
    if (const auto block = m_blockMap.find(materialType); block != m_blockMap.end())
    {
        block->second.SetTexture(config.materialLiveryTextureProperty, texture);
        TellReceivers(materialType);
    }
    if (texture)
        m_textureMap[materialType] = std::move(texture);
    else
        UnsetupTexture(materialType);
}

const ShaderValues* MasterMaterials::TryGetBlock(TypeID materialType) const
{
    const auto own = m_blockMap.find(materialType);
    // Null means that neither this object nor any parent above it has a block for the type.
    return own != m_blockMap.end() ? &own->second : m_parent ? m_parent->TryGetBlock(materialType) : nullptr;
}

std::shared_ptr<const Texture> MasterMaterials::TryGetTexture(TypeID materialType) const
{
    const auto own = m_textureMap.find(materialType);
    return own != m_textureMap.end() ? own->second : m_parent ? m_parent->TryGetTexture(materialType) : nullptr;
}
