#include "track/seasons/RoadSurface.h"
#include "engine/Random.h"
#include "track/seasons/Sheets.h"

namespace
{
constexpr float dashWidth = 0.14f, edgeLineWidth = 0.18f, middleLineWidth = 0.14f;
constexpr int rows = int(pieceLength / rowLength);

struct Band                                    // from left to right, on the right half of the road
{
    float from, to;

    Band On(float side) const { return side > 0 ? *this : Band{-to, -from}; }
    float At(int column) const { return column > 0 ? to : from; }
};

void AddBand(Mesh& mesh, Band band, float step, const Color& color)
{
    const auto at = [&](int column, int row) { return Vector3(band.At(column), 0, float(row) * step); };
    const auto paint = [&](int column, int row) -> Color32
    {
        return Shade(color, 0.94f + 0.12f * EndlessNoise(band.At(column) * 7, float(row) * step));
    };
    AddSheet(mesh, 2, int(pieceLength / step) + 1, at, paint);
}

// Each row has a colour of its own.
template<class ColorOf>
void AddRows(Mesh& mesh, Band band, ColorOf colorOf)
{
    for (int row = 0; row < rows; ++row)
    {
        const float from = float(row) * rowLength, to = from + rowLength;
        AddQuad(mesh, {band.from, 0, from}, {band.from, 0, to}, {band.to, 0, to}, {band.to, 0, from}, colorOf(row));
    }
}

// At speed the mended patches fly by.
void AddLane(Mesh& mesh, Band band, const Color& asphalt, RandomSequence& random)
{
    constexpr int patches = 12;                // one in so many rows
    AddRows(mesh, band, [&](int)
    {
        return Shade(asphalt, random.Next(patches) == 0 ? 0.88f : 0.97f + 0.06f * float(random.NextDouble()));
    });
}

void AddEdge(Mesh& mesh, const RoadRecipe& road, float side, float step)
{
    const float end = road.LanesEnd();
    AddBand(mesh, Band{end, end + edgeLineWidth}.On(side), step, road.line);
    AddBand(mesh, Band{end + edgeLineWidth, road.Edge()}.On(side), step, road.shoulderColor);
}
}

std::shared_ptr<Mesh> MakeRoad(const RoadRecipe& road, RandomSequence& random)
{
    auto mesh = NewMesh("road");
    AddBand(*mesh, {-road.middle + middleLineWidth, road.middle - middleLineWidth}, rowLength, road.asphalt);
    for (const float side : {-1.0f, 1.0f})
    {
        AddBand(*mesh, Band{road.middle - middleLineWidth, road.middle}.On(side), rowLength, road.middleLine);
        for (int k = 1; k <= road.lanes; ++k)
        {
            const float from = road.middle + road.laneWidth * float(k - 1) + (k > 1 ? dashWidth / 2 : 0);
            const float to = road.middle + road.laneWidth * float(k) - (k < road.lanes ? dashWidth / 2 : 0);
            AddLane(*mesh, Band{from, to}.On(side), road.asphalt, random);
            if (k < road.lanes)
                AddRows(*mesh, Band{to, to + dashWidth}.On(side), [&](int row) { return row % 2 ? road.asphalt : road.line; });
        }
        AddEdge(*mesh, road, side, rowLength);
    }
    return mesh;
}

std::shared_ptr<Mesh> MakeFarRoad(const RoadRecipe& road)
{
    constexpr float step = rowLength * 2;
    auto mesh = NewMesh("far road");
    AddBand(*mesh, {-road.middle / 2, road.middle / 2}, step, road.middleLine);
    for (const float side : {-1.0f, 1.0f})
    {
        AddBand(*mesh, Band{road.middle / 2, road.LanesEnd()}.On(side), step, road.asphalt);
        AddEdge(*mesh, road, side, step);
    }
    return mesh;
}

std::shared_ptr<Mesh> MakeFeltRoad(const RoadRecipe& road)
{
    auto mesh = NewMesh("felt road");
    AddBand(*mesh, {-road.Edge(), road.Edge()}, rowLength, road.asphalt);
    return mesh;
}

// Rails

float RailPlace(const RoadRecipe& road, RailKind kind)
{
    return road.Edge() + (kind == RailKind::Parapet ? -0.1f : 0.3f);
}

std::shared_ptr<Mesh> MakeRail(const RoadRecipe& road, RailKind kind, float side)
{
    const bool isWall = kind == RailKind::Parapet;
    const float x = RailPlace(road, kind), thick = isWall ? 0.35f : 0.12f;
    const float foot = isWall ? -1.2f : 0.42f, top = isWall ? 0.95f : 0.76f;
    const Color color = isWall ? Color{0.72f, 0.69f, 0.63f, 1} : Color{0.7f, 0.72f, 0.74f, 1};
    const Vector2 outline[] = {{x, foot}, {x, top}, {x + thick, top}, {x + thick, foot}};
    auto mesh = NewMesh("rail");
    for (int face = 0; face < 3; ++face)       // towards the road, top, away from it
    {
        const auto at = [&](int column, int row)
        {
            const bool isFirst = (column > 0) != (side > 0);   // on the left everything runs the other way round
            const Vector2 corner = outline[isFirst ? face : face + 1];
            return Vector3(corner.x * side, corner.y, float(row) * rowLength);
        };
        const auto paint = [&](int column, int row) -> Color32
        {
            return Shade(color, !isWall && at(column, row).y < 0.6f ? 0.75f : 1);
        };
        AddSheet(*mesh, 2, rows + 1, at, paint);
    }
    return mesh;
}

std::shared_ptr<Mesh> MakeFeltRail(const RoadRecipe& road, RailKind kind, float side)
{
    const float x = RailPlace(road, kind) * side;
    auto mesh = NewMesh("felt rail");
    const auto at = [&](int column, int row)
    {
        const bool isHigh = (column > 0) == (side > 0);
        return Vector3(x, isHigh ? 1.2f : -0.3f, float(row) * rowLength);
    };
    AddSheet(*mesh, 2, rows + 1, at, [](int, int) { return Color32(); });
    return mesh;
}
