/*
 * Lays a strip of quads on the road behind a wheel while it slides. REZOWheelSkidmark decides at
 * each wheel update whether there is a mark to lay, and either gives its trail the patch and the
 * colour of the ground or ends the strip. SkidmarkTrail keeps the points in world space in a ring
 * and builds the whole mesh anew when they change, since points drop out at one end as they join
 * at the other.
 */
#include "vehicle/Skidmarks.h"
#include "engine/Template.h"
#include "vehicle/Surfaces.h"

DESCRIBE(REZOWheelSkidmark, FIELD(material));
TEMPLATE_COMPONENT(REZOWheelSkidmark);

void SkidmarkTrail::Awake()
{
    // At most 127 gaps between 128 points, each a quad with four corners of its own: 508 corners
    // and 762 indices.
    constexpr size_t most = 4 * (MarkMax - 1);           // corners
    m_mesh = std::make_shared<Mesh>();
    m_mesh->subMeshes.resize(1);
    m_mesh->subMeshes[0].reserve(most * 6 / 4);
    for (std::vector<Vector3>* list : {&m_mesh->positions, &m_mesh->normals})
        list->reserve(most);
    m_mesh->colors.reserve(most);
    m_mesh->uvs[0].reserve(most);
    Get<MeshRenderer>()->mesh = m_mesh;
    Get<MeshRenderer>()->SetEnabled(false);
}

void SkidmarkTrail::AddMark(const WheelPatch& patch, Color32 color)
{
    const float moved = m_isOpen ? Distance(m_lastCenter, patch.center) : 0;
    // m_lastCenter stays put here, so slow creeping adds up until it makes 10 cm.
    if (m_isOpen && moved < 0.1f)
        return;
    if (moved > 5)                                       // the car was put elsewhere
        m_isOpen = false;
    // When the ring is full its start moves on one slot, and the slot it leaves turns into the
    // last one, which is overwritten below.
    if (m_count == MarkMax)
        m_oldest = (m_oldest + 1) % MarkMax;
    else
        ++m_count;
    const float before = m_isOpen ? At(m_count - 2).length : 0;
    At(m_count - 1) = {.left = patch.left, .right = patch.right, .normal = patch.normal, .length = m_isOpen ? before + moved : 0,
                       .color = color, .isFirst = !m_isOpen};
    m_isOpen = true;
    m_lastCenter = patch.center;
    RebuildMesh();
}

void SkidmarkTrail::RebuildMesh()
{
    Mesh& mesh = *m_mesh;
    mesh.positions.clear();
    mesh.normals.clear();
    mesh.colors.clear();
    mesh.uvs[0].clear();
    mesh.subMeshes[0].clear();
    // Index 0 begins a strip whether or not it is marked isFirst: the ring may have dropped the
    // real start.
    for (int first = 0, next; first < m_count; first = next)
    {
        for (next = first + 1; next < m_count && !At(next).isFirst;)
            ++next;
        // Of two points the first has fade 0 and the last is clear, so nothing would show.
        if (next - first > 2)
            AddQuads(first, next - first);
    }
    mesh.Changed(true);
    Get<MeshRenderer>()->SetEnabled(!mesh.positions.empty());
}

// A strip fades in over ten points and ends clear.
void SkidmarkTrail::AddQuads(int first, int count)
{
    Mesh& mesh = *m_mesh;
    const auto addCorners = [&](int i)
    {
        const Mark& mark = At(first + i);
        const float fade = i == count - 1 ? 0 : std::min(0.1f * float(i), 1.0f);
        Color32 color = mark.color;
        color.a = uint8_t(float(color.a) * fade);
        mesh.positions.insert(mesh.positions.end(), {mark.left, mark.right});
        mesh.normals.insert(mesh.normals.end(), 2, mark.normal);
        mesh.colors.insert(mesh.colors.end(), 2, color);
        mesh.uvs[0].insert(mesh.uvs[0].end(), {{0, mark.length * 0.5f}, {1, mark.length * 0.5f}});
    };
    for (int i = 1; i < count; ++i)
    {
        const uint32_t a = uint32_t(mesh.positions.size());
        // a and a + 1 are left and right of the earlier point, a + 2 and a + 3 of the later.
        addCorners(i - 1);
        addCorners(i);
        mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {a + 2, a + 1, a, a + 3, a + 1, a + 2});
    }
}

void SkidmarkTrail::OnChangeWorldOrigin(Vector3 delta)
{
    for (int i = 0; i < m_count; ++i)
    {
        At(i).left -= delta;
        At(i).right -= delta;
    }
    // Without this the next AddMark would take the shift for driving, and beyond 5 m break the
    // strip.
    m_lastCenter -= delta;
    RebuildMesh();
}

// The wheel

bool REZOWheelSkidmark::OnEnableHandler()
{
    if (!REZOWheelScript::OnEnableHandler())
        return false;
    SceneObject& object = NewObject("Skidmark");
    object.SetLayer(this->object().layer());
    // Added before the trail, whose Awake looks for the renderer.
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.worldSpace = true;
    renderer.castsShadow = false;
    renderer.materials = {material ? material : LoadResource<Material>("Materials/Skidmark")};
    m_trail = object.Add<SkidmarkTrail>();
    return true;
}

void REZOWheelSkidmark::OnDisableHandler()
{
    REZOWheelScript::OnDisableHandler();
    if (m_trail)
        Destroy(m_trail->object());
}

void REZOWheelSkidmark::OnUpdateWheels()
{
    const bool slides = wheel().saVol() > 1.5f || wheel().srVol() > 0.8f;
    std::optional<WheelPatch> patch = slides ? wheel().GetPatch() : std::nullopt;
    if (!m_trail)                                        // gone with its scene
        return;
    if (!patch)
        return m_trail->StopMark();
    // Lifted 1 cm off the road so that the two do not flicker through each other.
    for (Vector3* point : {&patch->left, &patch->right, &patch->center})
        *point += 0.01f * patch->normal;
    const REZOSurfaceTemplate* ground = RezoSurfaceManager::Get(wheel().GetUserData().value_or(-1));
    m_trail->AddMark(*patch, Color32(ground ? ground->wheelVfxData.skidmarkColor : Color{0, 0, 0, 1}));
}
