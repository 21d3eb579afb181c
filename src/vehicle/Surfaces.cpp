/*
 * Loads the kinds of ground and ties them to colliders. The first call of
 * RezoSurfaceManager::GetAll reads the files, makes a native material for each kind and fixes
 * their order; from then on a kind is known by its index, which travels with ray hits to the
 * wheels. REZOSurface looks its kind up by name, sets the collider's friction and, where the kind
 * allows it, works out smooth normals for the wheel rays. REZOMaterialDataProvider stands apart: a
 * table in the scene, searched by surface type.
 */
#include "vehicle/Surfaces.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
#include "engine/sound/Sound.h"

DESCRIBE_ENUM(SurfaceType, Asphalt, Grass, Sand, Earth, Snow, Ice);
DESCRIBE(REZOPhysicMaterialProperties, FIELD(surfaceType), FIELD(friction), FIELD(rollFriction), FIELD(drag), FIELD(bumpMin), FIELD(bumpMax), FIELD(bumpScale));
DESCRIBE(PhysicMaterial, FIELD(friction), FIELD(bounciness));
DESCRIBE(REZOWheelsSoundEffects, FIELD(rollSound), FIELD(skidSound), FIELD(skidSoundWearout), FIELD(rollSoundEvent), FIELD(skidSoundEvent));
DESCRIBE(REZOWheelsParticlesData, FIELD(particles), FIELD(emissionRate), FIELD(minSize), FIELD(maxSize), FIELD(minLifeTime), FIELD(maxLifeTime),
         FIELD(minAngularVelocity), FIELD(maxAngularVelocity), FIELD(maxStartRotationAngle), FIELD(velocityScale), FIELD(inheritVelocity),
         FIELD(maxDistance), FIELD(velocityNormalFactor), FIELD(splash), FIELD(color), FIELD(colorCustomization));
DESCRIBE(REZOWheelsBurnoutData, BASE(REZOWheelsParticlesData));
DESCRIBE(REZOWheelTiresSparkData, BASE(REZOWheelsParticlesData));
DESCRIBE(REZOWheelsVisualEffects, FIELD(skidmarkColor), FIELD(particleData), FIELD(burnoutData), FIELD(wheelTiresSparkData));
DESCRIBE(REZOSurfaceTemplate, FIELD(enginePhysicMaterial), FIELD(rezoPhysicMaterial), FIELD(wheelSfxData), FIELD(wheelVfxData), FIELD(emitSmoke),
         FIELD(allowMeshSmooth), FIELD(isTrack));
DESCRIBE(REZOSurface, FIELD(m_templateName));
DESCRIBE(REZOMaterialDataProvider::MaterialData, FIELD(surface), FIELD(emitSmoke), FIELD(smokeColor), FIELD(tyreRollClip), FIELD(tyreSkidClip));
DESCRIBE(REZOMaterialDataProvider, FIELD(m_materialsData));
TEMPLATE_COMPONENT(REZOSurface);
TEMPLATE_COMPONENT(REZOMaterialDataProvider);

static constexpr struct UsualSurface
{
    SurfaceType type;
    float rollFriction, bumpMin, bumpMax, bumpScale;
} usualSurfaces[] = {
    {SurfaceType::Asphalt, 0.007f, 0,      0,     30},
    {SurfaceType::Grass,   0.1f,   -0.03f, 0.03f, 8},
    {SurfaceType::Sand,    0.13f,  -0.03f, 0.03f, 8},
    {SurfaceType::Earth,   0.06f,  -0.03f, 0.03f, 8},
    {SurfaceType::Snow,    0.8f,   -0.03f, 0.03f, 8},
    {SurfaceType::Ice,     0.01f,  -0.01f, 0.01f, 8},
};

static const UsualSurface& UsualOf(SurfaceType type)
{
    // A type without a row gets row 0, so asphalt must stay first in the table.
    const auto found = std::ranges::find(usualSurfaces, type, &UsualSurface::type);
    return found == std::end(usualSurfaces) ? usualSurfaces[0] : *found;
}

// Values the file leaves empty come from the surface type: grass alone gives roll friction 0.1 and
// bumps from -0.03 to 0.03 m, 8 m apart. A 0 written in the file counts as given and stays 0.
static RezoMaterial* MakeNative(const REZOPhysicMaterialProperties& properties)
{
    const UsualSurface& usual = UsualOf(properties.surfaceType);
    RezoMaterial* native = RZ_CreateMaterial();
    RZ_MaterialSetType(native, int(properties.surfaceType));
    RZ_MaterialSetFrictionMultiplier(native, properties.friction);
    RZ_MaterialSetWheelRollFric(native, properties.rollFriction.value_or(usual.rollFriction));
    RZ_MaterialSetDrag(native, properties.drag);
    RZ_MaterialSetBumpMin(native, properties.bumpMin.value_or(usual.bumpMin));
    RZ_MaterialSetBumpMax(native, properties.bumpMax.value_or(usual.bumpMax));
    RZ_MaterialSetBumpScale(native, properties.bumpScale.value_or(usual.bumpScale));
    return native;
}

static std::vector<REZOSurfaceTemplate> LoadAll()
{
    std::vector<std::string> names;
    // With the error code a missing folder gives an empty list instead of an exception.
    std::error_code missing;
    for (const auto& file : std::filesystem::directory_iterator(GetFolders().content / "Materials/Surfaces", missing))
        if (file.path().extension() == ".json")
            names.push_back(file.path().stem().string());
    std::ranges::sort(names);                                // their numbers are the same on every machine
    std::vector<REZOSurfaceTemplate> all;
    for (const std::string& name : names)
        if (const auto loaded = LoadResource<REZOSurfaceTemplate>("Materials/Surfaces/" + name))
        {
            all.push_back(*loaded);
            all.back().name = name;
            all.back().native = MakeNative(loaded->rezoPhysicMaterial);
        }
    return all;
}

const std::vector<REZOSurfaceTemplate>& RezoSurfaceManager::GetAll()
{
    static const auto& all = *new std::vector<REZOSurfaceTemplate>(LoadAll());   // for the whole run: wheels hold on to them
    return all;
}

const REZOSurfaceTemplate* RezoSurfaceManager::Get(std::string_view name)
{
    const auto found = std::ranges::find(GetAll(), name, &REZOSurfaceTemplate::name);
    return found == GetAll().end() ? nullptr : &*found;
}

const REZOSurfaceTemplate* RezoSurfaceManager::Get(int index)
{
    return index >= 0 && index < allTemplatesCount() ? &GetAll()[size_t(index)] : nullptr;
}

// Counts from the start of GetAll's vector, so it takes only pointers into that vector, not copies
// of a template.
int RezoSurfaceManager::IndexOf(const REZOSurfaceTemplate* surface)
{
    return surface ? int(surface - GetAll().data()) : -1;
}

// An unknown name is kept but leaves the surface without a kind: index -1, no smooth normals, and
// the collider as it was. The normals are worked out only here, so call it again after the
// collider's mesh is replaced.
void REZOSurface::SetTemplate(std::string_view name)
{
    const REZOSurfaceTemplate* kind = RezoSurfaceManager::Get(name);
    if (!kind)
        LogOnce(LogLevel::Warning, fmt::format("There is no surface named '{}': add it to content/Materials/Surfaces", name));
    m_templateName = name;
    m_templateIndex = RezoSurfaceManager::IndexOf(kind);
    // Done before any return, or the normals of the former kind would outlive it.
    m_smoothNormals.clear();
    Collider* collider = Get<Collider>();
    if (!kind || !collider)
        return;
    if (kind->enginePhysicMaterial)
    {
        collider->friction = kind->enginePhysicMaterial->friction;
        collider->bounciness = kind->enginePhysicMaterial->bounciness;
        collider->Changed();
    }
    const MeshCollider* mesh = Get<MeshCollider>();
    if (!kind->allowMeshSmooth || !mesh || !mesh->mesh)
        return;
    // Worked out on a copy, so the collider keeps its own normals. SmoothHit picks from the result
    // with the mesh's own indices, so it must have one normal for each point, in the same order.
    Mesh smooth(*mesh->mesh);
    smooth.RecalculateNormals();
    m_smoothNormals = std::move(smooth.normals);
}

void REZOSurface::OnEnable()
{
    // Passes a copy, since SetTemplate takes a view and assigns to this very string.
    if (!m_templateName.empty())
        SetTemplate(std::string(m_templateName));
}

static Ref<REZOMaterialDataProvider>& Provider()
{
    static auto& provider = *new Ref<REZOMaterialDataProvider>;
    return provider;
}

REZOMaterialDataProvider* REZOMaterialDataProvider::instance()
{
    return Provider().get();
}

void REZOMaterialDataProvider::Awake()
{
    // With several providers, the last one to wake is the one instance() gives.
    Provider() = this;
}

int REZOMaterialDataProvider::GetMaterialIndexBySurface(SurfaceType surface) const
{
    // The first match counts when a surface is listed twice.
    const auto found = std::ranges::find(m_materialsData, surface, &MaterialData::surface);
    return found == m_materialsData.end() ? -1 : int(found - m_materialsData.begin());
}

const REZOMaterialDataProvider::MaterialData* REZOMaterialDataProvider::GetMaterialDataByIndex(int index) const
{
    return index >= 0 && index < totalMaterialDataCount() ? &m_materialsData[size_t(index)] : nullptr;
}
