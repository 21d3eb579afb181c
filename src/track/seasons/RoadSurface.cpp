/*
 * Builds what the road of one piece is drawn with and felt by: its paint, a near and a far band,
 * rails near and far, and plain sheets for the felt road, middle and rails. Everything is laid out
 * from the RoadRecipe's cross-section in rows along z, from 0 towards the piece's length, and far
 * shapes take steps twice as long. Drawn and felt rails share RailPlace, so they stay together
 * when a rail is moved.
 */
#include "track/seasons/RoadSurface.h"
#include "engine/render/Material.h"
#include "render/Render.h"
#include "track/seasons/Asphalt.h"
#include "track/seasons/Sheets.h"

// Rounded down: the piece's length has to be a multiple of the row's, or the last row stops short
// of the next piece.
constexpr int rows = int(pieceLength / rowLength);

std::shared_ptr<const Material> MakeRoadPaint(const SeasonRecipe& season)
{
    // The painter holds `season` by reference, so the season has to live until the painting is
    // done.
    auto paint = PaintedMaterial("Ground", TextureFilter::Bilinear, [&] { return PaintAsphalt(season.road, season.verge); });
    paint->tags = {sceneryTag, drivenOnTag};
    paint->renderQueue = groundQueue;
    return paint;
}

static std::shared_ptr<Mesh> MakeBand(const char* name, const RoadRecipe& road, int columns, float step)
{
    auto mesh = NewMesh(name);
    AddSheet(*mesh, columns + 1, int(pieceLength / step) + 1, [&](int column, int row)
    {
        // Runs from -Edge() to +Edge(): with 4 columns and an edge at 12.5 m, x is -12.5, -6.25,
        // 0, 6.25 and 12.5.
        return Vector3(road.Edge() * (float(column * 2) / float(columns) - 1), 0, float(row) * step);
    });
    // The paint spans the band exactly once each way, from 0 at the left edge to 1 at the right,
    // so near and far roads show the same picture whatever their columns.
    for (const Vector3& point : mesh->positions)
        mesh->uvs[0].push_back({point.x / road.Edge() / 2 + 0.5f, point.z / pieceLength});
    return mesh;
}

std::shared_ptr<Mesh> MakeRoad(const RoadRecipe& road)
{
    return MakeBand("road", road, 4, rowLength);               // with fewer columns, lines would waver where the road banks
}

std::shared_ptr<Mesh> MakeFarRoad(const RoadRecipe& road)
{
    return MakeBand("far road", road, 1, rowLength * 2);
}

std::shared_ptr<Mesh> MakeFeltRoad(const RoadRecipe& road)
{
    return MakeBand("felt road", road, 1, rowLength);
}

std::shared_ptr<Mesh> MakeFeltMiddle(const RoadRecipe& road)
{
    // The sheet keeps `lines` away from the lanes on both sides, so it is `middle` - 0.6 m wide:
    // 0.2 m for the default 0.8. A strip of 0.6 m or less leaves no width for it.
    constexpr float lines = 0.3f, height = 0.02f;              // metres
    auto mesh = NewMesh("felt middle");
    AddSheet(*mesh, 2, rows + 1, [&](int column, int row)
    {
        return Vector3(column > 0 ? road.LanesBegin() - lines : road.LanesBackBegin() + lines, height, float(row) * rowLength);
    });
    return mesh;
}

// Rails

float RailPlace(RailKind kind)
{
    // A parapet stands 0.1 m inside the road's edge, the others 0.3 m outside it.
    return kind == RailKind::Parapet ? -0.1f : 0.3f;
}

namespace
{
struct RailFace                                // metres outwards from the rail's place, and up
{
    Vector2 from, to;
    float shade;
};

// `side` is 1 for the right and -1 for the left; it mirrors x and also picks the order of the
// corners. The mesh may already hold other faces, as long as it has one color for each position.
void AddRailFaces(Mesh& mesh, const RoadRecipe& road, RailKind kind, float side, std::span<const RailFace> faces, float step)
{
    const Color color = kind == RailKind::Parapet ? Color{0.78f, 0.74f, 0.67f, 1}
                        : kind == RailKind::Timber ? Color{0.55f, 0.4f, 0.27f, 1} : Color{0.76f, 0.78f, 0.8f, 1};
    for (const RailFace& face : faces)
    {
        const size_t first = mesh.positions.size();
        AddSheet(mesh, 2, int(pieceLength / step) + 1, [&](int column, int row)
        {
            const Vector2 corner = (column > 0) != (side > 0) ? face.from : face.to;           // on the left the other way round
            return Vector3((road.Edge() + RailPlace(kind) + corner.x) * side, corner.y, float(row) * step);
        });
        // Two vertices make a row, so i / 2 is the row, and each odd one is darker by 8 percent.
        for (size_t i = 0; first + i < mesh.positions.size(); ++i)
            mesh.colors.push_back(Shade(color, face.shade * (i / 2 % 2 ? 0.92f : 1)));         // light flickers along it at speed
    }
}
}

void AddRail(Mesh& mesh, const RoadRecipe& road, RailKind kind, float side)
{
    // Each list goes up the side towards the road, then over and down the back, every face
    // starting where the last one ended.
    static const RailFace guard[] = {{{0, 0.42f}, {0.07f, 0.56f}, 0.95f}, {{0.07f, 0.56f}, {0, 0.66f}, 0.72f},
                                     {{0, 0.66f}, {0.07f, 0.78f}, 1}, {{0.07f, 0.78f}, {0.07f, 0.42f}, 0.7f}};
    static const RailFace wall[] = {{{-0.12f, -0.05f}, {0, 0.25f}, 0.8f}, {{0, 0.25f}, {0, 0.95f}, 0.95f},
                                    {{0, 0.95f}, {0.35f, 0.95f}, 1.05f}, {{0.35f, 0.95f}, {0.35f, -1.2f}, 0.9f}};
    static const RailFace beam[] = {{{0, 0.4f}, {0, 0.72f}, 1}, {{0, 0.72f}, {0.16f, 0.72f}, 1.25f},
                                    {{0.16f, 0.72f}, {0.16f, 0.4f}, 0.8f}};
    // Any kind but Parapet and Timber gets the guard's faces, None included, so whether there is a
    // rail at all is decided before the call.
    const std::span<const RailFace> faces = kind == RailKind::Parapet  ? std::span<const RailFace>(wall)
                                            : kind == RailKind::Timber ? std::span<const RailFace>(beam) : guard;
    AddRailFaces(mesh, road, kind, side, faces, rowLength);
}

void AddFarRail(Mesh& mesh, const RoadRecipe& road, RailKind kind, float side)
{
    const Vector2 foot(0, kind == RailKind::Parapet ? -1.2f : 0.42f), top(0, kind == RailKind::Parapet ? 0.95f : 0.78f);
    // The same upright face twice, wound in opposite ways, so that it has a front towards the road
    // and one away from it, but no thickness.
    const RailFace faces[] = {{foot, top, 0.9f}, {top, foot, 0.8f}};
    AddRailFaces(mesh, road, kind, side, faces, rowLength * 2);
}

std::shared_ptr<Mesh> MakeFeltRail(const RoadRecipe& road, RailKind kind, float side)
{
    const float x = (road.Edge() + RailPlace(kind)) * side;
    auto mesh = NewMesh("felt rail");
    AddSheet(*mesh, 2, rows + 1, [&](int column, int row)
    {
        // The columns swap with the side as in AddRailFaces, so the sheet faces the same way as
        // the road side of the drawn rail.
        const bool isHigh = (column > 0) == (side > 0);
        return Vector3(x, isHigh ? 1.2f : -0.3f, float(row) * rowLength);
    });
    return mesh;
}
