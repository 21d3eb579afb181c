/*
 * Makes the materials and the mesh parts that the pieces of a road are built from. The three
 * shared paints are made once, at their first call, while PaintedMaterial makes a new material
 * each time. A mesh starts in NewMesh, whose single submesh takes the indices that AddTriangle
 * appends. LayOutShadowMap reads the finished positions, so it has to come after the last point is
 * added.
 */
#include "track/seasons/Sheets.h"
#include "engine/render/Graphics.h"
#include "render/Render.h"

static std::shared_ptr<const Material> TaggedMaterial(const char* shader, std::vector<std::string> tags,
                                                      int queue = int(RenderQueue::Geometry))
{
    auto material = std::make_shared<Material>(shader, RenderQueue(queue));
    material->tags = std::move(tags);
    return material;
}

const std::shared_ptr<const Material>& RoadsidePaint()
{
    // The pointer lives on the heap and is not deleted, so the material outlasts other static
    // objects when the program ends.
    static const auto& paint = *new std::shared_ptr<const Material>(TaggedMaterial("Roadside", {sceneryTag}));
    return paint;
}

const std::shared_ptr<const Material>& ShadowlessPaint()
{
    static const auto& paint = *new std::shared_ptr<const Material>(std::make_shared<Material>("Roadside"));
    return paint;
}

const std::shared_ptr<const Material>& GroundPaint()
{
    static const auto& paint = *new std::shared_ptr<const Material>(TaggedMaterial("Ground", {sceneryTag, drivenOnTag}, groundQueue));
    return paint;
}

std::shared_ptr<Material> PaintedMaterial(const char* shader, TextureFilter filter, const std::function<Picture()>& paint,
                                          TextureWrap wrap)
{
    auto material = std::make_shared<Material>(shader);
    // Returning before paint() saves the work of drawing a picture that would have no texture to
    // go to.
    if (GetGraphicsBackend() == GraphicsBackend::None)
        return material;
    const Picture picture = paint();
    const TextureOptions options{.filter = filter, .wrap = wrap, .mipmaps = true};
    const auto pixels = std::as_bytes(std::span(picture.pixels));
    material->SetTexture("_MainTex", std::make_shared<Texture>(picture.width, picture.height, options, pixels));
    return material;
}

std::shared_ptr<Mesh> NewMesh(const char* name)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->name = name;
    mesh->subMeshes.resize(1);
    return mesh;
}

void LayOutShadowMap(Mesh& mesh, float reach)
{
    // Clearing first lets a second call replace the old coordinates, one for each position. With a
    // reach of 20, x = -20 gives 0, the middle 0.5 and x = 20 gives 1; z = 50 gives 0.5.
    mesh.uvs[1].clear();
    for (const Vector3& point : mesh.positions)
        mesh.uvs[1].emplace_back(0.5f + point.x / (2 * reach), point.z / pieceLength);
}

Color Shade(const Color& color, float brightness)
{
    return {color.r * brightness, color.g * brightness, color.b * brightness, 1};
}

void AddTriangle(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, Color32 color)
{
    const Vector3 across = Cross(b - a, c - a);
    // The cross product is twice the triangle's area long, so less than 0.00025 square metres is
    // dropped, before Normalize meets a vector near zero.
    if (Length(across) < 0.0005f)
        return;
    // Taken before the corners go in, as the indices count from it. Corners are not shared between
    // triangles, so each face keeps its own flat normal.
    const uint32_t first = uint32_t(mesh.positions.size());
    mesh.positions.insert(mesh.positions.end(), {a, b, c});
    mesh.normals.insert(mesh.normals.end(), 3, Normalize(across));
    mesh.colors.insert(mesh.colors.end(), 3, color);
    mesh.subMeshes[0].insert(mesh.subMeshes[0].end(), {first, first + 1, first + 2});
}
