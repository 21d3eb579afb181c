#pragma once
#include "engine/render/Texture.h"

// Triangles, readable on the CPU. After changing the lists call Changed(); the next draw brings them to the card.
// Front faces run clockwise, seen in our left-handed axes.
class Mesh : public Object
{
public:
    std::string name;
    std::vector<Vector3> positions;
    std::vector<Vector3> normals;                  // each list is empty or as long as positions
    std::vector<Vector4> tangents;                 // w is the side of the bitangent
    std::vector<Color32> colors;
    std::vector<Vector2> uvs[4];
    std::vector<std::vector<uint32_t>> subMeshes;  // indices of triangles; one material each

    Mesh() = default;
    Mesh(const Mesh& other);                       // a private copy
    ~Mesh() override;

    void Changed(bool oftenFromNowOn = false);     // recalculates the bounds
    const Bounds& bounds() const { return m_bounds; }
    void SetBounds(const Bounds& bounds) { m_bounds = bounds; }   // after Changed(), when a shader moves the vertices
    int TriangleCount() const;
    int Layout() const;                            // a number for the lists that it has: drivers compile shaders for each
    const char* FindFault() const;                 // what keeps it from being drawn; null when all is well
    void RecalculateNormals();
    void Append(const Mesh& other, const Matrix4& place, int intoSubMesh = 0);   // merges all its sub-meshes

private:
    friend struct Graphics;
    Bounds m_bounds;
    mutable unsigned m_vertexArray = 0, m_vertices = 0, m_indices = 0, m_session = 0;
    mutable std::vector<std::pair<uint32_t, uint32_t>> m_parts;   // where each sub-mesh's indices begin, and how many
    mutable int m_layout = 0;                      // that the vertex array knows
    mutable bool m_dirty = true;
    bool m_changesOften = false;
};

template<> std::shared_ptr<const Mesh> LoadResource<Mesh>(std::string_view path);   // engine/render/Assets.h

namespace Shapes   // unit sized, centre at the origin, for tests and simple things
{
std::shared_ptr<Mesh> Box(Vector3 size = {1, 1, 1});
std::shared_ptr<Mesh> Plane(float width, float length, int pieces = 1);   // lies in x and z, looks up
std::shared_ptr<Mesh> Cylinder(float radius, float height, int sides = 16);
std::shared_ptr<Mesh> Sphere(float radius, int sides = 16);
}
