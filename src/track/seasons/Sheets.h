#pragma once
// Helpers for the meshes of a road piece.
#include "engine/render/Mesh.h"
#include <functional>

class Material;

constexpr float pieceLength = 100;             // metres
constexpr float rowLength = 5;                 // bending only moves points, so there must be enough of them
constexpr float groundStep = 10;

// The ground is drawn after what stands on it: its pixels cost most, so none is painted only to be covered.
constexpr int groundQueue = 2400;

const std::shared_ptr<const Material>& RoadsidePaint();        // for what throws a shadow
const std::shared_ptr<const Material>& ShadowlessPaint();      // the same for what does not
const std::shared_ptr<const Material>& GroundPaint();          // for what shadows fall on

// With what `paint` gives as its picture. Without a screen it is not asked.
std::shared_ptr<Material> PaintedMaterial(const char* shader, TextureFilter filter, const std::function<Picture()>& paint,
                                          TextureWrap wrap = TextureWrap::Clamp);

std::shared_ptr<Mesh> NewMesh(const char* name);

// The second UV set of a straight piece: its baked shadows, seen from above, up to `reach` metres from the middle of the road.
void LayOutShadowMap(Mesh& mesh, float reach);

Color Shade(const Color& color, float brightness);

// Clockwise, seen from its front. One without an area is left out.
void AddTriangle(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, Color32 color);

// Quads between rows and columns: at(column, row) gives a corner. It is also asked for the neighbours of the outermost ones,
// so that light goes on from piece to piece.
template<class At>
void AddSheet(Mesh& mesh, int columns, int rows, At at)
{
    const uint32_t first = uint32_t(mesh.positions.size()), width = uint32_t(columns);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            const Vector3 along = at(column, row + 1) - at(column, row - 1);
            const Vector3 across = at(column + 1, row) - at(column - 1, row);
            mesh.positions.push_back(at(column, row));
            mesh.normals.push_back(Normalize(Cross(along, across)));
        }
    for (uint32_t row = 0; row + 1 < uint32_t(rows); ++row)
        for (uint32_t column = 0; column + 1 < width; ++column)
        {
            const uint32_t i = first + row * width + column;
            mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {i, i + width, i + width + 1, i, i + width + 1, i + 1});
        }
}
