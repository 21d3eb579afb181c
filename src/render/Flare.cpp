/*
 * Turns a flare recipe into one mesh and hangs it on a renderer. Each glow becomes a quad whose
 * corners share one position, with its sizes, brightness and directions packed into the other
 * vertex lists for the shader to spread. The component keeps its data until Start finds or adds a
 * renderer, and from then on SetFlareData changes that renderer directly.
 */
#include "render/Flare.h"
#include "engine/Template.h"

DESCRIBE(SingleFlareData, FIELD(color), FIELD(isHqFlare), FIELD(boundsSize), FIELD(zOffset), FIELD(distance),
         FIELD(nearBrightness), FIELD(farBrightness), FIELD(nearSize), FIELD(farSize), FIELD(offset), FIELD(angle),
         FIELD(directional), FIELD(directionalFadeOffset), FIELD(anamorphic), FIELD(xAxisSymmetry));
DESCRIBE(CompoundFlareData, FIELD(material), FIELD(flares));
DESCRIBE(Flare, FIELD(m_flareData));
TEMPLATE_COMPONENT(Flare);

// All four corners stand on the lamp. Flare.glsl says what the other lists mean.
static void AddFlareQuad(Mesh& mesh, const SingleFlareData& flare, float side)
{
    constexpr float toAllSides = -2;               // no cosine is below it
    const Vector3 stretch = flare.anamorphic ? Vector3(1, 0.1f, 0) : Vector3(1, 1, 0);
    // The indices come before the corners, while the size of positions is still the number of the
    // quad's first corner: a second quad gets 4, 5, 6, 4, 6, 7.
    for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
        mesh.subMeshes[0].push_back(uint32_t(mesh.positions.size()) + corner);
    for (const Vector2& corner : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)})
    {
        mesh.positions.emplace_back(flare.offset.x * side, flare.offset.y, 0.0f);
        mesh.colors.push_back(flare.color);
        mesh.tangents.emplace_back(flare.distance, flare.zOffset, flare.directional ? flare.directionalFadeOffset : toAllSides,
                                   flare.isHqFlare ? 1.0f : 0.0f);
        mesh.uvs[0].push_back(corner);
        // Stretched first and turned after, so a streak stays thin across its own length. The
        // angle changes sign with the side, which makes the pair mirror each other.
        mesh.uvs[1].emplace_back(Euler(0, 0, flare.angle * side) * (Vector3(corner, 0) * stretch));
        mesh.uvs[2].emplace_back(flare.nearSize, flare.farSize);
        mesh.uvs[3].emplace_back(flare.nearBrightness, flare.farBrightness);
    }
}

FlareData::FlareData(const CompoundFlareData& recipe) : material(recipe.material)
{
    auto quads = std::make_shared<Mesh>();
    quads->subMeshes.resize(1);
    float reach = 0;
    for (const SingleFlareData& flare : recipe.flares)
    {
        AddFlareQuad(*quads, flare, 1);
        if (flare.xAxisSymmetry)
            AddFlareQuad(*quads, flare, -1);
        reach = std::max(reach, flare.boundsSize);
    }
    quads->Changed();
    // The corners sit on the lamps, so their own box is far smaller than the glow. A pair at 0.7
    // to each side with a boundsSize of 3 gets a half width of 3.7.
    quads->SetBounds({quads->bounds().center, quads->bounds().extents + reach});
    mesh = quads;
}

template<>
std::shared_ptr<const FlareData> LoadResource<FlareData>(std::string_view path)
{
    return LoadOnce<FlareData>(path, [](std::string_view name) -> std::shared_ptr<const FlareData>
    {
        const std::shared_ptr<const CompoundFlareData> recipe = LoadResource<CompoundFlareData>(name);
        return recipe ? std::make_shared<FlareData>(*recipe) : nullptr;
    });
}

void Flare::SetFlareData(std::shared_ptr<const FlareData> data)
{
    m_flareData = std::move(data);
    if (!m_meshRenderer)
        return;
    // Without data the renderer stays but has nothing to draw.
    m_meshRenderer->mesh = m_flareData ? m_flareData->mesh : nullptr;
    m_meshRenderer->materials = {m_flareData ? m_flareData->material : nullptr};
}

void Flare::Start()
{
    if (m_meshRenderer || !m_flareData)
        return;
    // A renderer already on the object is taken over, and OnDestroy removes that one too.
    m_meshRenderer = Get<MeshRenderer>() ? *Get<MeshRenderer>() : object().Add<MeshRenderer>();
    m_meshRenderer->castsShadow = false;
    SetFlareData(m_flareData);
}

void Flare::OnEnable()
{
    // Only a renderer that OnDisable hid is shown again; m_isOff starts false, so the first call
    // changes nothing.
    if (std::exchange(m_isOff, false) && m_meshRenderer)
        m_meshRenderer->SetEnabled(true);
}

// An object that is switched off hides its renderer by itself. Who hides the renderer meanwhile, as a car that blinks does, finds it
// hidden when the object comes back.
void Flare::OnDisable()
{
    m_isOff = !enabled();
    if (m_isOff && m_meshRenderer)
        m_meshRenderer->SetEnabled(false);
}

void Flare::OnDestroy()
{
    if (m_meshRenderer)
        Destroy(*m_meshRenderer);
}
