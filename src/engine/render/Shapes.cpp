/*
 * Builds simple shapes as triangle meshes, centred on the origin. A builder starts with an empty
 * mesh of one submesh and fills positions, normals and texture coordinates so that one index means
 * the same vertex in the three arrays. Triangles are listed clockwise as seen from the side that
 * shows. Vertices are doubled where normals or texture coordinates must differ, as at the edges of
 * a box or where a round side closes. Changed() comes last, once the arrays are full.
 */
#include "engine/render/Mesh.h"

namespace
{
// Four corners clockwise, seen from the front.
void AddQuad(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, Vector3 d)
{
    // Taken before the corners are added: the second quad of a box gets 4 here, and the triangles
    // 4, 5, 6 and 4, 6, 7.
    const uint32_t first = uint32_t(mesh.positions.size());
    // With clockwise corners this product points towards the viewer, so a wrong order would turn
    // both the face and its light around.
    const Vector3 normal = Normalize(Cross(b - a, c - a));
    mesh.positions.insert(mesh.positions.end(), {a, b, c, d});
    mesh.normals.insert(mesh.normals.end(), 4, normal);
    mesh.uvs[0].insert(mesh.uvs[0].end(), {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

std::shared_ptr<Mesh> NewMesh(const char* name)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->name = name;
    mesh->subMeshes.resize(1);
    return mesh;
}
}

std::shared_ptr<Mesh> Shapes::Box(Vector3 size)
{
    auto mesh = NewMesh("Box");
    const Vector3 h = size * 0.5f;
    // Takes signs, -1 or 1: for a size of 2, 4, 6, corner(1, -1, 1) is 1, -2, 3.
    const auto corner = [&](int x, int y, int z) { return Vector3(float(x), float(y), float(z)) * h; };
    AddQuad(*mesh, corner(-1, -1, -1), corner(-1, 1, -1), corner(1, 1, -1), corner(1, -1, -1));   // back
    AddQuad(*mesh, corner(1, -1, 1), corner(1, 1, 1), corner(-1, 1, 1), corner(-1, -1, 1));       // front
    AddQuad(*mesh, corner(-1, -1, 1), corner(-1, 1, 1), corner(-1, 1, -1), corner(-1, -1, -1));   // left
    AddQuad(*mesh, corner(1, -1, -1), corner(1, 1, -1), corner(1, 1, 1), corner(1, -1, 1));       // right
    AddQuad(*mesh, corner(-1, 1, -1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1));       // top
    AddQuad(*mesh, corner(-1, -1, 1), corner(-1, -1, -1), corner(1, -1, -1), corner(1, -1, 1));   // bottom
    mesh->Changed();
    return mesh;
}

std::shared_ptr<Mesh> Shapes::Plane(float width, float length, int pieces)
{
    auto mesh = NewMesh("Plane");
    // With 0 pieces the division below would be 0 / 0.
    pieces = std::max(pieces, 1);
    for (int z = 0; z <= pieces; ++z)
        for (int x = 0; x <= pieces; ++x)
        {
            const Vector2 uv(float(x) / float(pieces), float(z) / float(pieces));
            mesh->positions.emplace_back((uv.x - 0.5f) * width, 0.0f, (uv.y - 0.5f) * length);
            mesh->uvs[0].push_back(uv);
        }
    mesh->normals.assign(mesh->positions.size(), Up);
    // A row has one vertex more than pieces: with 2 pieces it has 3, and the first cell uses 0, 3,
    // 4 and 0, 4, 1.
    const uint32_t row = uint32_t(pieces) + 1;
    for (uint32_t z = 0; z + 1 < row; ++z)
        for (uint32_t x = 0; x + 1 < row; ++x)
        {
            const uint32_t a = z * row + x;
            mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {a, a + row, a + row + 1, a, a + row + 1, a + 1});
        }
    mesh->Changed();
    return mesh;
}

std::shared_ptr<Mesh> Shapes::Cylinder(float radius, float height, int sides)
{
    auto mesh = NewMesh("Cylinder");
    sides = std::max(sides, 3);
    std::vector<uint32_t>& indices = mesh->subMeshes[0];
    const auto around = [&](int i) { return Vector3(std::cos(float(i) * 2 * Pi / float(sides)), 0, std::sin(float(i) * 2 * Pi / float(sides))); };
    const auto add = [&](Vector3 position, Vector3 normal, Vector2 uv)
    {
        mesh->positions.push_back(position);
        mesh->normals.push_back(normal);
        mesh->uvs[0].push_back(uv);
    };
    // One step more than there are sides: the last pair lies where the first does but has u = 1,
    // or the last side would squeeze the whole picture in backwards. Even indices are at the
    // bottom, odd ones at the top.
    for (int i = 0; i <= sides; ++i)
        for (const float end : {-0.5f, 0.5f})
            add(around(i) * radius + Up * (end * height), around(i), {float(i) / float(sides), end + 0.5f});
    for (uint32_t i = 0; i < uint32_t(sides); ++i)
        indices.insert(indices.end(), {i * 2, i * 2 + 1, i * 2 + 3, i * 2, i * 2 + 3, i * 2 + 2});
    for (const float end : {-0.5f, 0.5f})
    {
        // The caps cannot share the vertices of the side, because their normals point along the
        // axis.
        const uint32_t middle = uint32_t(mesh->positions.size());
        add(Up * (end * height), Up * Sign(end), {0.5f, 0.5f});
        for (int i = 0; i <= sides; ++i)
            add(around(i) * radius + Up * (end * height), Up * Sign(end), Vector2(around(i).x, around(i).z) * 0.5f + 0.5f);
        // Rim vertex i - 1 has the index middle + i. The comparisons add 0 or 1, which swaps the
        // two rim vertices for the top, so that both caps face outwards.
        for (uint32_t i = 1; i <= uint32_t(sides); ++i)
            indices.insert(indices.end(), {middle, middle + i + (end > 0), middle + i + (end < 0)});
    }
    mesh->Changed();
    return mesh;
}

std::shared_ptr<Mesh> Shapes::Sphere(float radius, int sides)
{
    auto mesh = NewMesh("Sphere");
    sides = std::max(sides, 4);
    const int rings = std::max(sides / 2, 2);
    for (int ring = 0; ring <= rings; ++ring)
        for (int i = 0; i <= sides; ++i)
        {
            // Here height is an angle, from -90 degrees at the lowest ring to 90 at the highest.
            const float height = (float(ring) / float(rings) - 0.5f) * Pi, angle = float(i) * 2 * Pi / float(sides);
            const Vector3 normal(std::cos(height) * std::cos(angle), std::sin(height), std::cos(height) * std::sin(angle));
            mesh->positions.push_back(normal * radius);
            mesh->normals.push_back(normal);
            mesh->uvs[0].emplace_back(float(i) / float(sides), float(ring) / float(rings));
        }
    const uint32_t row = uint32_t(sides) + 1;
    for (uint32_t ring = 0; ring < uint32_t(rings); ++ring)
        for (uint32_t i = 0; i < uint32_t(sides); ++i)
        {
            const uint32_t a = ring * row + i;
            // At the lowest ring a and a + 1 meet in the pole, so this triangle would have no
            // area; the other one has none at the highest ring. So 8 sides with 4 rings give 48
            // triangles, not 64.
            if (ring > 0)
                mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {a, a + row + 1, a + 1});
            if (ring + 1 < uint32_t(rings))
                mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {a, a + row, a + row + 1});
        }
    mesh->Changed();
    return mesh;
}
