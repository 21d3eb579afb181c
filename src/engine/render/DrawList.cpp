/*
 * Selects what one View sees, sorts it and draws it in instanced calls. Collect drops whole
 * renderers, lets Add note each remaining sub-mesh as a Seen with a sortable Item, and splits the
 * sorted items into opaque and transparent groups. Draw then fills one instance per item and
 * issues one call per group. The list holds plain pointers to meshes, materials and places, so
 * these must stay alive and in place from Collect until the drawing is done.
 */
#include "engine/render/DrawList.h"
#include "engine/Optimizations.h"
#include "engine/Time.h"
#include "engine/render/Shader.h"
#include <bit>

std::vector<MeshRenderer*>& LiveRenderers()
{
    // Allocated and not freed, so the list still exists while other statics are being destroyed.
    static auto& live = *new std::vector<MeshRenderer*>;
    return live;
}

std::vector<LodGroup*>& LiveLodGroups()
{
    static auto& live = *new std::vector<LodGroup*>;
    return live;
}

std::vector<Camera*>& LiveCameras()
{
    static auto& live = *new std::vector<Camera*>;
    return live;
}

Bounds MoveBounds(const Bounds& bounds, const Matrix4& place)
{
    // The columns are the box's axes after the move, scale included. Their absolute values add up
    // to an upright box around the turned one: extents (2, 1, 1) turned by 90 degrees about y
    // become (1, 1, 2).
    const Vector3 x(place[0]), y(place[1]), z(place[2]);
    return {TransformPoint(place, bounds.center),
            glm::abs(x) * bounds.extents.x + glm::abs(y) * bounds.extents.y + glm::abs(z) * bounds.extents.z};
}

namespace
{
const int colorNumber = PropertyNumber("_Color");
constexpr int firstBlended = 2500;                 // render queues from here on are sorted far to near

// Positive floats keep their order as whole numbers.
uint64_t OrderOf(int queue, float distance, size_t seen)
{
    // Without a sign 31 bits matter, and dropping 7 leaves the 24 that fit the key: 1.0 gives
    // 0x7F0000 and 2.0 gives 0x800000. Negative distances count as 0.
    uint32_t depth = std::bit_cast<uint32_t>(std::max(distance, 0.0f)) >> 7;
    if (queue >= firstBlended)
        depth = 0xFFFFFF - depth;
    // From the top: 16 bits of queue, 24 of depth, 24 of index into m_seen. The index must stay
    // below 2^24 or it would spill into the depth. It also makes keys unique, so equal depths keep
    // the order of collection.
    return uint64_t(std::clamp(queue, 0, 0xFFFF)) << 48 | uint64_t(depth & 0xFFFFFF) << 24 | seen;
}

bool IsWithin(const SceneObject* object, const SceneObject* whole)
{
    // The object counts as within itself; running out of parents means it is not.
    while (object && object != whole)
        object = object->parent();
    return object != nullptr;
}

bool IsAskedFor(const MeshRenderer& renderer, const View& view)
{
    if (view.drawn != Drawn::All && !(view.drawn == Drawn::ShadowCasters ? renderer.castsShadow : renderer.receivesShadow))
        return false;
    return !view.subject || IsWithin(&renderer.object(), view.subject);
}
}

void DrawList::ChooseLods(const Camera& camera)
{
    const Vector3 eye = camera.transform().position();
    // Together with the distance below this gives the height of the view at the group, in metres:
    // at 90 degrees the opening is 2, so 10 m away it is 20 m. An orthographic view has the same
    // height everywhere, hence the 0.
    const float opening = camera.orthographicSize > 0 ? 0 : 2 * std::tan(camera.fieldOfView * DegToRad / 2);
    // A camera detail of twice the general one halves the height passed on, as if the group were
    // nearer.
    const float coarser = camera.detail > 0 ? LodGroup::detail / camera.detail : 1;
    for (LodGroup* group : LiveLodGroups())
        group->Choose((camera.orthographicSize * 2 + opening * Distance(group->transform().position(), eye)) * coarser);
}

void DrawList::Collect(const View& view)
{
    m_seen.clear();
    m_items.clear();
    // Only the pointer is kept, so the string has to outlive the draw calls.
    m_shader = view.shader;
    FrustumPlanes frustum;
    Optimizations::CalculateFrustumPlanes(frustum, view.projection * view.view);
    int culled = 0;
    for (const MeshRenderer* renderer : LiveRenderers())
    {
        const int layer = renderer->object().layer();
        const bool hidden = view.coarsest ? renderer->m_tooFineForShadows : renderer->m_hiddenByLod;
        // Renderers rejected here do not count as culled; that number covers only those too far
        // away or outside the frustum.
        if (hidden || !renderer->mesh || !(view.layers >> layer & 1) || !IsAskedFor(*renderer, view))
            continue;
        const Bounds bounds = MoveBounds(renderer->mesh->bounds(), renderer->Place());
        const Vector3 way = bounds.center - view.position;
        const float distance = view.sortsByDistance ? Length(way) : Dot(way, view.forward);
        const float most = view.layerDistance ? (*view.layerDistance)[size_t(layer)] : 0;
        // Measured to the near side of a sphere around the box: with a limit of 100 m, a centre at
        // 110 m and a radius of 15 m still pass, since 95 is not above 100.
        const bool tooFar = most > 0 && Distance(bounds.center, view.position) - Length(bounds.extents) > most;
        if (tooFar || !Optimizations::Touches(frustum, bounds))
            ++culled;
        else
            Add(*renderer, view, distance);
    }
    Graphics::Counting().culled += culled;
    std::sort(m_items.begin(), m_items.end());
    // The smallest key that queue 2500 can have, so lower_bound finds the first blended item, or
    // the end if there is none.
    const Item blended{uint64_t(firstBlended) << 48};
    m_firstTransparent = size_t(std::lower_bound(m_items.begin(), m_items.end(), blended) - m_items.begin());
    MakeGroups(m_opaque, {m_items.data(), m_firstTransparent}, true);
    MakeGroups(m_transparent, {m_items.data() + m_firstTransparent, m_items.size() - m_firstTransparent}, false);
}

void DrawList::Add(const MeshRenderer& renderer, const View& view, float distance)
{
    renderer.m_visibleUntil = Time::FrameCount() + 2;
    // Without materials nothing is drawn, and the size() - 1 below cannot wrap round.
    const size_t count = renderer.materials.empty() ? 0 : renderer.mesh->subMeshes.size();
    for (size_t i = 0; i < count; ++i)
    {
        // Sub-meshes beyond the last material share it: three sub-meshes with two materials use 0,
        // 1, 1.
        const size_t slot = std::min(i, renderer.materials.size() - 1);
        const Material* material = renderer.materials[slot].get();
        if (!material || (view.tag && !material->HasTag(*view.tag)))
            continue;
        const ShaderValues* properties = slot < renderer.m_properties.size() ? &renderer.m_properties[slot] : nullptr;
        if (properties && properties->IsEmpty())
            properties = nullptr;
        // Must come before the push to m_seen, whose size is the index of the entry about to be
        // added.
        m_items.push_back({OrderOf(material->renderQueue, distance, m_seen.size())});
        m_seen.push_back({renderer.mesh.get(), material, properties, renderer.sharedValues.get(), &renderer.Place(), int(i), 0});
    }
}

// A colour of its own travels with the instance; other values of its own need a call of their own.
bool DrawList::Group::Takes(const Seen& seen) const
{
    // Tested on both sides, so a group begun with other values of its own stays at one member.
    // Shared values are compared by address, not by content.
    const auto onlyColored = [](const ShaderValues* values) { return !values || values->HasOnly(colorNumber); };
    return mesh == seen.mesh && material == seen.material && subMesh == seen.subMesh && shared == seen.shared &&
           onlyColored(properties) && onlyColored(seen.properties);
}

int DrawList::GroupFor(const Seen& seen, std::vector<Group>& groups, bool anyOrder)
{
    const auto add = [&]
    {
        groups.push_back({seen.mesh, seen.material, seen.properties, seen.shared, seen.subMesh});
        return int(groups.size()) - 1;
    };
    // Here the order must hold, so only the last group may grow: A, B, A makes three groups.
    if (!anyOrder)
        return !groups.empty() && groups.back().Takes(seen) ? int(groups.size()) - 1 : add();
    // Shared and own values are not in the hash. Items that differ only there start at the same
    // slot, and the search moves on until Takes agrees or a slot is free.
    size_t hash = (reinterpret_cast<size_t>(seen.mesh) >> 4) * 0x9E3779B97F4A7C15u + (reinterpret_cast<size_t>(seen.material) >> 4);
    hash = (hash + size_t(seen.subMesh)) * 0xC2B2AE3D27D4EB4Fu >> 32;
    for (size_t i = hash;; ++i)
    {
        Slot& slot = m_slots[i & (m_slots.size() - 1)];
        if (slot.pass == m_pass && !groups[size_t(slot.group)].Takes(seen))
            continue;
        // A slot from an earlier pass counts as free. The table has at least twice as many slots
        // as there are items, so the search finds one.
        if (slot.pass != m_pass)
            slot = {m_pass, add()};
        return slot.group;
    }
}

// The first member of an opaque group is its nearest one, so groups come near first by themselves.
void DrawList::MakeGroups(std::vector<Group>& groups, std::span<const Item> items, bool anyOrder)
{
    groups.clear();
    // A power of two lets GroupFor wrap with a mask; 100 items get 256 slots.
    if (m_slots.size() < m_items.size() * 2)
        m_slots.assign(std::bit_ceil(m_items.size() * 2), {});
    // Empties the table without touching it, as all slots now belong to older passes.
    ++m_pass;
    for (const Item& item : items)
    {
        Seen& seen = m_seen[item.order & 0xFFFFFF];
        seen.group = GroupFor(seen, groups, anyOrder);
        ++groups[size_t(seen.group)].count;
    }
    // Gives each group its own stretch of instances: counts of 3, 1 and 2 start at 0, 3 and 4.
    int first = 0;
    for (Group& group : groups)
    {
        group.first = first;
        first += group.count;
    }
}

namespace
{
Color ColorOf(const ShaderValues* properties, const Material& material)
{
    const ShaderValues::Value* value = properties ? properties->Find(colorNumber) : nullptr;
    // The material is asked only if the renderer has no value at all. A value that is no Vector4
    // ends in the default colour.
    if (!value)
        value = material.Find(colorNumber);
    const Vector4* color = value ? std::get_if<Vector4>(value) : nullptr;
    return color ? Color{color->x, color->y, color->z, color->w} : Color{};
}
}

void DrawList::Draw(const std::vector<Group>& groups, std::span<const Item> items)
{
    if (!Graphics::Session() || items.empty())
        return;
    m_instances.resize(items.size());
    // Holds the next free instance of each group. Being static it keeps its memory between calls,
    // but all lists share it, so Draw belongs on one thread.
    static std::vector<int> next;
    next.clear();
    for (const Group& group : groups)
        next.push_back(group.first);
    for (const Item& item : items)
    {
        const Seen& seen = m_seen[item.order & 0xFFFFFF];
        m_instances[size_t(next[size_t(seen.group)]++)] = Instance(*seen.place, ColorOf(seen.properties, *seen.material));
    }
    for (const Group& group : groups)
        Graphics::Upload(*group.mesh);
    Graphics::SetInstances(m_instances);
    for (const Group& group : groups)
    {
        Program& program = Program::For(*group.material, m_shader);
        // A colour alone already travels in the instances, so the program gets own values only
        // when there are others.
        const bool hasOwnValues = group.properties && !group.properties->HasOnly(colorNumber);
        program.Use(*group.material, hasOwnValues ? group.properties : nullptr, group.shared);
        Graphics::Set(program.state());
        Graphics::Draw(*group.mesh, group.subMesh, size_t(group.first), group.count);
    }
}
