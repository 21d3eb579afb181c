/*
 * Keeps the lists of live renderers and detail groups, and tells for a renderer where it is,
 * whether it was seen lately and which materials are its own. OnEnable() enters a component in its
 * list and OnDisable() takes it out. A material is shared until OwnMaterial() puts a private copy
 * in the slot. Choose() picks a level from the size on the screen and hands it to Show(), which
 * leaves the result as flags in the renderers.
 */
#include "engine/render/MeshRenderer.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/render/Assets.h"
#include "engine/render/DrawList.h"

DESCRIBE(MeshRenderer, FIELD(mesh), FIELD(materials), FIELD(castsShadow), FIELD(receivesShadow));
TEMPLATE_COMPONENT(MeshRenderer);

DESCRIBE(LodGroup::Level, FIELD(screenHeight), FIELD(renderers));
DESCRIBE(LodGroup, FIELD(levels), FIELD(size));
TEMPLATE_COMPONENT(LodGroup);

MeshRenderer::MeshRenderer(const MeshRenderer& other)
    : Component(other), mesh(other.mesh), materials(other.materials), castsShadow(other.castsShadow),
      receivesShadow(other.receivesShadow), worldSpace(other.worldSpace), m_properties(other.m_properties),
      m_ownMaterials(other.m_ownMaterials)
{
    // The weak pointers copied above still name the other renderer's materials, so Owns() tells
    // here which slots need a copy; the rest stay shared.
    for (size_t i = 0; i < materials.size(); ++i)
        if (Owns(i))
            m_ownMaterials[i] = materials[i] = std::make_shared<Material>(*materials[i]);
}

bool MeshRenderer::Owns(size_t slot) const
{
    // An expired pointer locks to null, so an empty slot must be ruled out first or it would count
    // as owned.
    return slot < m_ownMaterials.size() && materials[slot] && m_ownMaterials[slot].lock() == materials[slot];
}

Material& MeshRenderer::OwnMaterial(int slot)
{
    if (materials.empty() || slot < 0)
        throw std::logic_error("A renderer without materials cannot get one of its own");
    const size_t place = size_t(slot);
    while (materials.size() <= place)              // the last one served the rest
        materials.push_back(materials.back());
    m_ownMaterials.resize(materials.size());
    if (!Owns(place))
        m_ownMaterials[place] = materials[place] = std::make_shared<Material>(*materials[place]);
    return const_cast<Material&>(*materials[place]);   // made right here, for this renderer alone
}

ShaderValues& MeshRenderer::Properties(int slot)
{
    if (m_properties.size() <= size_t(slot))
        m_properties.resize(size_t(slot) + 1);
    return m_properties[size_t(slot)];
}

Bounds MeshRenderer::WorldBounds() const
{
    return mesh ? MoveBounds(mesh->bounds(), Place()) : Bounds{transform().position(), {}};
}

std::optional<Bounds> WorldBoundsOf(const std::vector<MeshRenderer*>& renderers)
{
    std::optional<Bounds> all;
    for (const MeshRenderer* renderer : renderers)
        if (all)
            all->Add(renderer->WorldBounds());
        else
            all = renderer->WorldBounds();
    return all;
}

bool MeshRenderer::IsVisible() const
{
    return Time::FrameCount() < m_visibleUntil;
}

const Matrix4& MeshRenderer::Place() const
{
    static const Matrix4 world;
    return worldSpace ? world : transform().ToWorld();
}

void MeshRenderer::OnEnable()
{
    m_place = LiveRenderers().size();
    LiveRenderers().push_back(this);
}

void MeshRenderer::OnDisable()
{
    std::vector<MeshRenderer*>& live = LiveRenderers();
    // The last one fills the gap, so nothing is searched but the order changes: of five, when
    // place 1 leaves, the one from 4 moves to 1.
    live[m_place] = live.back();
    live[m_place]->m_place.value = m_place.value;  // a Fresh that is assigned keeps its own
    live.pop_back();
}

// LodGroup

void LodGroup::OnEnable()
{
    LiveLodGroups().push_back(this);
    m_shown = levels.size() + 1;                   // none yet, not even "nothing"
}

void LodGroup::OnDisable()
{
    std::erase(LiveLodGroups(), this);
    for (const Level& level : levels)
        for (const Ref<MeshRenderer>& renderer : level.renderers)
            if (renderer)
                renderer->m_hiddenByLod = renderer->m_tooFineForShadows = false;
}

void LodGroup::Choose(float visible)
{
    const Vector3 scale = transform().localScale();
    const float height = size * std::max({scale.x, scale.y, scale.z}) * detail;
    size_t level = 0;
    // Size 2 at scale and detail 1, with 10 metres visible and levels from 0.5 and 0.1: 2 < 5 goes
    // on, 2 < 1 does not, so level 1. With 40 metres visible 2 < 4 goes on as well, and
    // levels.size() means that nothing is shown.
    while (level < levels.size() && height < levels[level].screenHeight * visible)
        ++level;
    Show(level);
}

void LodGroup::Show(size_t shown)
{
    if (shown == m_shown)
        return;
    m_shown = shown;
    for (size_t i = 0; i < levels.size(); ++i)     // a renderer may stand in two levels: hide first, then show
        for (const Ref<MeshRenderer>& renderer : levels[i].renderers)
            if (renderer)
            {
                renderer->m_hiddenByLod = true;
                // Set for all levels but the last, whichever is shown; a renderer in two levels
                // keeps what the later one says.
                renderer->m_tooFineForShadows = i + 1 < levels.size();
            }
    if (shown < levels.size())
        for (const Ref<MeshRenderer>& renderer : levels[shown].renderers)
            if (renderer)
                renderer->m_hiddenByLod = false;
}
