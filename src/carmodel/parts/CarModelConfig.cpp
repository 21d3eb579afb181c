/*
 * Reads the table of parts and materials from JSON once, checks it, and answers questions about
 * it. The first call of config() loads the file and throws if it is unusable; later calls return
 * the same object. Parts and master materials are looked up by type, which has to be unique, while
 * a renderer's rule is found by trying patterns in order. The two Set methods hide how a shader
 * lays out its values, so callers pass plain numbers.
 */
#include "carmodel/parts/CarModelConfig.h"
#include "engine/Template.h"
#include "engine/render/MeshRenderer.h"
#include "foundation/Texts.h"

DESCRIBE_ENUM(PartDefinition::BehaviourType, Body, BlobShadow, Suspension, Rim, Tire, BrakeRotor, BrakeCaliper);
DESCRIBE_ENUM(PartMaterialDefinition::MatchMethod, Equals, Contains, StartWith, EndWith);
DESCRIBE_ENUM(MasterMaterialDefinition::Ability, PrimaryColor, SecondaryColor, ThirdColor, PaintType, Glass, Livery, Lights);
DESCRIBE(MaterialFloatProperty, FIELD(name), FIELD(componentIndex));
DESCRIBE(MaterialArrayProperty, FIELD(name), FIELD(emulated));
DESCRIBE(PartDefinition, FIELD(type), FIELD(locationFormat), FIELD(behaviourType), FIELD(useModelRoot));
DESCRIBE(PartMaterialDefinition, FIELD(namePattern), FIELD(matchMethod), FIELD(useMaterialName), FIELD(masterMaterialType),
         FIELD(maxLodLevel), FIELD(noShadows));
DESCRIBE(MasterMaterialDefinition, FIELD(type), FIELD(material), FIELD(abilities));
DESCRIBE(CarModelConfig, FIELD(materialColorProperty), FIELD(materialSecondaryColorProperty), FIELD(materialThirdColorProperty),
         FIELD(materialLiveryTextureProperty), FIELD(materialRoughnessProperty), FIELD(materialMetalnessProperty),
         FIELD(materialClearcoatProperty), FIELD(materialAlphaProperty), FIELD(tireParamsProperty),
         FIELD(wheelAngularVelocityProperty), FIELD(drivingLightsProperty), FIELD(brakingLightsProperty),
         FIELD(reversingLightsProperty), FIELD(turningLightsProperty), FIELD(drivingLightIlluminance),
         FIELD(brakingLightIlluminance), FIELD(reversingLightIlluminance), FIELD(turningLightIlluminance),
         FIELD(wheelMotionProxyMaterial), FIELD(wheelMotionAngularVelocityScale), FIELD(wheelMotionAngularVelocityMin),
         FIELD(carLayerID), FIELD(masterMaterialDefinitions), FIELD(carPaintUtility), FIELD(partDefinitions),
         FIELD(partMaterialDefinitions), FIELD(asyncLoading), FIELD(maxInstantiateTimePerUpdate), FIELD(additionalScripts),
         FIELD(lodGroupPercentages));

namespace
{
template<class Definition>
const Definition* FindDefinition(const std::vector<Definition>& definitions, TypeID type)
{
    const auto found = std::ranges::find_if(definitions, [&](const Definition& one) { return TypeID(one.type) == type; });
    // The pointer leads into the vector itself, so it holds only while that vector lives
    // unchanged.
    return found == definitions.end() ? nullptr : &*found;
}

template<class Definition>
void RequireEachTypeOnce(const std::vector<Definition>& definitions)
{
    // The search returns the first entry of a type, so a repeated one finds an address other than
    // its own: in door, hood, door the third finds the first and throws.
    for (const Definition& one : definitions)
        if (FindDefinition(definitions, TypeID(one.type)) != &one)
            throw std::logic_error("content/CarModelConfig.json defines " + one.type + " twice");
}

CarModelConfig ReadCarModelConfig()
{
    const std::shared_ptr<const CarModelConfig> config = LoadResource<CarModelConfig>("CarModelConfig");
    if (!config)
        throw std::runtime_error("content/CarModelConfig.json is missing or damaged");
    // The rules for part materials are not checked this way, since several may match one name and
    // their order decides.
    RequireEachTypeOnce(config->partDefinitions);
    RequireEachTypeOnce(config->masterMaterialDefinitions);
    return *config;
}

bool MatchesRule(const PartMaterialDefinition& rule, std::string_view partName)
{
    // Both sides are lowered, so "Door_" with StartWith matches "door_left".
    const std::string name = ToLower(partName), pattern = ToLower(rule.namePattern);
    switch (rule.matchMethod)
    {
    case PartMaterialDefinition::MatchMethod::Contains: return name.find(pattern) != name.npos;
    case PartMaterialDefinition::MatchMethod::StartWith: return name.starts_with(pattern);
    case PartMaterialDefinition::MatchMethod::EndWith: return name.ends_with(pattern);
    default: return name == pattern;
    }
}
}

void MaterialFloatProperty::Set(ShaderValues& values, float value) const
{
    if (componentIndex < 0 || componentIndex > 3)
        return values.SetFloat(name, value);
    // The other components may belong to other properties, so the vector is read, changed in one
    // place and written back: index 2 and value 9 turn (1, 2, 3, 4) into (1, 2, 9, 4).
    Vector4 vector = values.GetVector(name);
    vector[componentIndex] = value;
    values.SetVector(name, vector);
}

void MaterialArrayProperty::Set(ShaderValues& values, std::span<const Vector4> vectors) const
{
    if (!emulated)
        return values.SetVectors(name, {vectors.begin(), vectors.end()});
    // Three vectors for "lamp" go to lamp0, lamp1 and lamp2; higher numbers are not touched.
    for (size_t i = 0; i < vectors.size(); ++i)
        values.SetVector(name + std::to_string(i), vectors[i]);
}

const CarModelConfig& CarModelConfig::config()
{
    // If reading throws, nothing is kept, and the next call tries again.
    static const CarModelConfig& kept = *new CarModelConfig(ReadCarModelConfig());     // never destroyed: it holds materials
    return kept;
}

const PartDefinition* CarModelConfig::FindPart(TypeID type) const
{
    return FindDefinition(partDefinitions, type);
}

const MasterMaterialDefinition* CarModelConfig::FindMasterMaterial(TypeID type) const
{
    return FindDefinition(masterMaterialDefinitions, type);
}

const PartMaterialDefinition* CarModelConfig::FindRule(const MeshRenderer& renderer) const
{
    // Only the first material's name counts, whatever else the renderer wears.
    const std::string materialName = !renderer.materials.empty() && renderer.materials[0] ? renderer.materials[0]->name : "";
    // Narrow patterns have to stand before broad ones: a Contains rule for "door" placed first
    // would take "door_glass" from its own rule.
    for (const PartMaterialDefinition& rule : partMaterialDefinitions)
        if (MatchesRule(rule, rule.useMaterialName ? materialName : renderer.object().name))
            return &rule;
    return nullptr;
}

void CarModelConfig::AddScripts(SceneObject& part) const
{
    // Each name is compared with the whole chain of registered components; one that matches none
    // is passed over silently.
    for (const std::string& name : additionalScripts)
        for (const TemplateComponent* kind = TemplateComponent::last; kind; kind = kind->before)
            if (name == kind->name)
                kind->getOrAdd(part);
}
