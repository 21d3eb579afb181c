/*
 * Keeps the baked maps of one road piece and hands them to its renderers and to the cars on it.
 * The baker fills the renderer sets one after another through Finalize, and requireComputing falls
 * once the last has had its turn; Invalidate starts the round again. Cars hold the piece's
 * ShaderValues object itself, so it is refilled or cleared in place and never replaced.
 */
#include "render/ShadowmapObject.h"
#include "render/TrackRender.h"

void ShadowmapObject::RendererSet::BindShadowMap(std::shared_ptr<RenderTexture> shadowmap)
{
    if (m_shadowmap || !shadowmap || !renderer)
        return;
    m_shadowmap = std::move(shadowmap);
    m_shown = 0;
    m_values = std::make_shared<ShaderValues>();
    m_values->SetTexture("_ShadowMap", m_shadowmap);
    for (MeshRenderer* shows : renderer->object().GetAllInChildren<MeshRenderer>(true))
        shows->sharedValues = m_values;
}

std::shared_ptr<RenderTexture> ShadowmapObject::RendererSet::UnbindShadowMap()
{
    // The renderers still point to these values, so emptying them takes the map away from all of
    // them at once.
    if (m_values)
        std::exchange(m_values, nullptr)->Clear();
    return std::exchange(m_shadowmap, nullptr);
}

// At the start of a race the pieces are baked before the player's eyes.
void ShadowmapObject::RendererSet::FadeIn()
{
    constexpr float frames = 12;
    if (!m_values || m_shown == 1)
        return;
    m_shown = MoveTowards(m_shown, 1, 1 / frames);
    m_values->SetFloat("_ShadowMapShown", m_shown);
}

// Ground reaches much further from the road than its map does.
static void AddMappedPart(const MeshRenderer& renderer, const Matrix4& fromWorld, std::optional<Bounds>& bounds)
{
    constexpr float halfMap = 0.53f;               // a little more, for corners that stray
    const Mesh& mesh = *renderer.mesh;
    const Matrix4 toBox = fromWorld * renderer.transform().ToWorld();
    for (size_t i = 0; i < mesh.uvs[1].size(); ++i)
    {
        // Keeps vertices whose second set of coordinates has an x from -0.03 to 1.03; one at 1.2
        // lies off the map and would only swell the box.
        if (std::abs(mesh.uvs[1][i].x - 0.5f) > halfMap)
            continue;
        const Vector3 point = TransformPoint(toBox, mesh.positions[i]);
        if (!bounds)
            bounds = Bounds{point, {}};
        bounds->Add(point);
    }
}

ShadowmapObject::ShadowmapObject(const std::vector<MeshRenderer*>& renderers)
{
    constexpr float margin = 4;                    // metres: cars stand above the road, and reach over the ends of a piece
    for (MeshRenderer* renderer : renderers)
        if (renderer->receivesShadow && renderer->mesh)
            m_sets.emplace_back(*renderer);
    // boundsMatrix reads the first set, so an object without sets must stop here.
    if (m_sets.empty())
        return;
    const Matrix4 fromWorld = InverseOf(boundsMatrix());
    std::optional<Bounds> mapped;
    for (const RendererSet& set : m_sets)
        AddMappedPart(*set.renderer, fromWorld, mapped);
    m_bounds = mapped.value_or(Bounds());
    m_bounds.extents += margin;
}

bool ShadowmapObject::HasReceivers() const
{
    // A reference turns null when its renderer is destroyed. One lost renderer rules out the whole
    // piece, as the baker and Contains use them unchecked.
    return !m_sets.empty() && std::ranges::all_of(m_sets, [](const RendererSet& set) { return bool(set.renderer); });
}

bool ShadowmapObject::Contains(Vector3 position) const
{
    const Vector3 way = glm::abs(m_sets.front().renderer->transform().PointFromWorld(position) - m_bounds.center);
    return way.x <= m_bounds.extents.x && way.y <= m_bounds.extents.y && way.z <= m_bounds.extents.z;
}

void ShadowmapObject::Finalize(RendererSet& set, std::shared_ptr<RenderTexture> shadowmap)
{
    set.BindShadowMap(std::move(shadowmap));
    // With three sets, the first two calls move the index to 1 and 2, and the third ends the
    // baking. The index then stays at 2 until Invalidate.
    if (m_currentSetIndex + 1 < m_sets.size())
        ++m_currentSetIndex;
    else
        requireComputing = false;
}

void ShadowmapObject::FadeIn()
{
    for (RendererSet& set : m_sets)
        set.FadeIn();
}

void ShadowmapObject::Invalidate(RenderTextureFactory& factory)
{
    for (RendererSet& set : m_sets)
        factory.Release(set.UnbindShadowMap().get());
    m_projectedShadow->Clear();
    factory.Release(std::exchange(m_projectedShadowmap, nullptr).get());
    m_currentSetIndex = 0;
    requireComputing = true;
}

void ShadowmapObject::SetProjectedShadow(std::shared_ptr<RenderTexture> shadowmap, const Matrix4& fromWorld)
{
    m_projectedShadowmap = std::move(shadowmap);
    m_projectedShadowMatrix = fromWorld;
    m_projectedShadow->SetTexture("_GlobalShadowMap", m_projectedShadowmap);
    m_projectedShadow->SetMatrix("_GlobalShadowMtx", m_projectedShadowMatrix);
}

void ShadowmapObject::MoveProjectedShadowMatrix(Vector3 offset)
{
    // Points are now given from the new origin, so the offset is added back before the old matrix
    // applies: after a move of 1000 m, a point at 1005 is at 5, and 5 + 1000 finds its old place
    // in the map.
    if (m_projectedShadowmap)
        SetProjectedShadow(m_projectedShadowmap, m_projectedShadowMatrix * Pose(offset, {}));
}

// Receivers

void ShadowmapReciever::OnEnable()
{
    if (TrackRender* render = TrackRender::instance())
        render->shadowmapSystem.Register(*this);
}

void ShadowmapReciever::OnDisable()
{
    if (TrackRender* render = TrackRender::instance())
        render->shadowmapSystem.Unregister(*this);
}

void ShadowmapReciever::SetProjectedShadow(const ShadowmapObject* shadowmapObject)
{
    std::shared_ptr<const ShaderValues> values = shadowmapObject ? shadowmapObject->projectedShadow() : nullptr;
    // Only a change of piece reaches the renderers; a new bake of the same piece arrives through
    // the shared values.
    if (values == m_bound)
        return;
    for (MeshRenderer* renderer : Renderers())
        renderer->sharedValues = values;
    m_bound = std::move(values);
}
