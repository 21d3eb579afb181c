#pragma once
// What one camera sees, in the order in which it is drawn. For the files of this folder.
#include "engine/render/MeshRenderer.h"
#include "engine/render/OpenGl.h"

std::vector<MeshRenderer*>& LiveRenderers();
std::vector<LodGroup*>& LiveLodGroups();
std::vector<Camera*>& LiveCameras();
Bounds MoveBounds(const Bounds& bounds, const Matrix4& place);

struct View
{
    Matrix4 view, projection;
    Vector3 position, forward;
    float farPlane = 1000;
    uint32_t layers = ~0u;
    const std::array<float, 32>* layerDistance = nullptr;   // 0: the far plane
    const std::string* shader = nullptr;           // drawn in place of everybody's own
    const std::string* tag = nullptr;              // only materials that have it
    const SceneObject* subject = nullptr;          // only what stands below it
    Drawn drawn = Drawn::All;
    bool coarsest = false;                         // of the levels of detail, whatever is shown
    bool sortsByDistance = false;
};

class DrawList
{
public:
    void Collect(const View& view);                // culls whole objects and sorts the rest
    void DrawOpaque() { Draw(m_opaque, {m_items.data(), m_firstTransparent}); }
    void DrawTransparent() { Draw(m_transparent, {m_items.data() + m_firstTransparent, m_items.size() - m_firstTransparent}); }
    static void ChooseLods(const Camera& camera);

    struct Seen                                    // one sub-mesh of one renderer
    {
        const Mesh* mesh;
        const Material* material;
        const ShaderValues* properties;            // null: none
        const ShaderValues* shared;
        const Matrix4* place;
        int subMesh;
        int group;
    };
    std::span<const Seen> seen() const { return m_seen; }   // in any order

private:
    struct Item
    {
        uint64_t order;                            // queue, distance, place in m_seen
        bool operator<(const Item& other) const { return order < other.order; }
    };

    struct Group                                   // what one call draws
    {
        const Mesh* mesh;
        const Material* material;
        const ShaderValues* properties;
        const ShaderValues* shared;
        int subMesh;
        int count = 0;
        int first = 0;                             // of its instances
        bool Takes(const Seen& seen) const;
    };

    struct Slot                                    // finds the group of a mesh and a material
    {
        uint32_t pass = 0;
        int group = 0;
    };

    void Add(const MeshRenderer& renderer, const View& view, float distance);
    void MakeGroups(std::vector<Group>& groups, std::span<const Item> items, bool anyOrder);
    int GroupFor(const Seen& seen, std::vector<Group>& groups, bool anyOrder);
    void Draw(const std::vector<Group>& groups, std::span<const Item> items);

    std::vector<Seen> m_seen;
    std::vector<Item> m_items;
    size_t m_firstTransparent = 0;
    std::vector<Group> m_opaque, m_transparent;
    std::vector<Slot> m_slots;
    uint32_t m_pass = 0;
    std::vector<Instance> m_instances;
    const std::string* m_shader = nullptr;
};
