#include "track/seasons/Sheets.h"

std::shared_ptr<Mesh> NewMesh(const char* name)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->name = name;
    mesh->subMeshes.resize(1);
    return mesh;
}

Color Shade(const Color& color, float brightness)
{
    return {color.r * brightness, color.g * brightness, color.b * brightness, 1};
}

float EndlessNoise(float across, float z)
{
    constexpr float scale = 0.05f;
    const float x = across * scale;
    return Lerp(SmoothNoise(x, z * scale), SmoothNoise(x, (z - pieceLength) * scale), SmoothStep(0, 1, z / pieceLength));
}

void AddQuad(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color32 color)
{
    const uint32_t first = uint32_t(mesh.positions.size());
    mesh.positions.insert(mesh.positions.end(), {a, b, c, d});
    mesh.normals.insert(mesh.normals.end(), 4, Normalize(Cross(b - a, d - a)));
    mesh.colors.insert(mesh.colors.end(), 4, color);
    mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}
