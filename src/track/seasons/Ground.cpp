#include "track/seasons/Ground.h"
#include "engine/Random.h"
#include "track/seasons/Sheets.h"

static float ShareAt(float z)                  // of what is the piece's own: 0 where pieces join
{
    constexpr float slope = 22;                // metres
    return SmoothStep(0, 1, z / slope) * SmoothStep(0, 1, (pieceLength - z) / slope);
}

float PieceGround::FeatureOf(int column, float side) const
{
    const std::vector<float>& feature = side > 0 ? m_piece.right : m_piece.left;
    return column >= 0 && column < int(feature.size()) ? feature[size_t(column)] : 0;
}

bool PieceGround::IsCliff(int column, float side) const
{
    if (column < 1 || column >= ColumnCount())
        return false;
    const float width = m_season.groundAt[size_t(column)] - m_season.groundAt[size_t(column) - 1];
    return width < 4 && FeatureOf(column, side) - FeatureOf(column - 1, side) >= 3;
}

// Beyond the first and the last column the ground goes on as it was.
Vector3 PieceGround::PointAt(int column, float z, float side) const
{
    const int inside = std::clamp(column, 0, ColumnCount() - 1);
    const float away = m_season.groundAt[size_t(inside)] + float(column - inside) * 10;
    const float own = FeatureOf(inside, side);
    const float hump = (SmoothNoise(away * 0.06f + 7 * side, z * 0.07f) - 0.5f) * 2 * m_piece.roughness * Clamp01((away - 2) / 12);
    const float height = m_season.groundHeights[size_t(inside)] + (own + hump * (1 + std::abs(own) * 0.3f)) * ShareAt(z);

    float crag = 0;                            // cliffs are not cut with a ruler
    if (IsCliff(column, side))
        crag = (SmoothNoise(float(column) * 9.7f + 31 * side, z * 0.13f) - 0.3f) * 4 * ShareAt(z);
    return {side * (m_season.road.Edge() + away + crag), height, z};
}

Color PieceGround::ColorAt(int column, float z, float side) const
{
    const Vector3 before = PointAt(column - 1, z, side), here = PointAt(column, z, side), after = PointAt(column + 1, z, side);
    const float slope = std::abs(after.y - before.y) / std::max(std::abs(after.x - before.x), 0.1f);
    const float away = m_season.groundAt[size_t(column)];
    const float patches = SmoothStep(0, 1, (EndlessNoise(away + 60 * side, z) - 0.3f) / 0.4f);
    const Color earth = Lerp(m_season.verge, Lerp(m_season.ground, m_season.groundPatches, patches), (away - 1) / 6);
    const Color& rock = std::sin(here.y * 2.1f) > 0 ? m_season.rockBands : m_season.rock;
    return Lerp(earth, rock, (slope - 0.35f) / 0.3f);
}

std::shared_ptr<Mesh> PieceGround::Make() const
{
    auto mesh = NewMesh("ground");
    const int last = ColumnCount() - 1;
    for (const float side : {1.0f, -1.0f})
    {
        const auto column = [&](int i) { return side > 0 ? i : last - i; };    // from left to right
        AddSheet(*mesh, ColumnCount(), int(pieceLength / groundStep) + 1,
                 [&](int i, int row) { return PointAt(column(i), float(row) * groundStep, side); },
                 [&](int i, int row) -> Color32 { return ColorAt(column(i), float(row) * groundStep, side); });
    }
    if (m_piece.isBridge)
        AddBed(*mesh);
    return mesh;
}

void PieceGround::AddBed(Mesh& mesh) const     // below the road
{
    const auto at = [&](int column, int row)
    {
        return PointAt(0, float(row) * groundStep, column > 0 ? 1.0f : -1.0f) - Up * 0.05f;
    };
    AddSheet(mesh, 2, int(pieceLength / groundStep) + 1, at, [&](int, int) -> Color32 { return Shade(m_season.ground, 0.6f); });
}

// Layers of rock like uneven stairs. Each quad has a face and a colour of its own, and they leave no gap.
void PieceGround::AddRocks(Mesh& mesh, RandomSequence& random) const
{
    for (const float side : {1.0f, -1.0f})
        for (int column = 1; column < ColumnCount(); ++column)
            if (IsCliff(column, side))
                AddCliff(mesh, column, side, random);
}

void PieceGround::AddCliff(Mesh& mesh, int column, float side, RandomSequence& random) const
{
    constexpr int layers = 4, rows = int(pieceLength / groundStep);
    const auto draw = [&random](float from, float to) { return RangeF(from, to).GetRandom(random); };
    float stands[layers + 1][rows + 1] = {};   // metres before the ground; none above the last layer and at the cliff's ends
    for (int layer = 0; layer < layers; ++layer)
        for (int row = 2; row < rows - 1; ++row)
            stands[layer][row] = (layer % 2 ? 0.25f : 0.8f) + draw(0, 0.5f);
    const auto corner = [&](int row, int edge, int layer)
    {
        const float z = float(row) * groundStep, share = float(edge) / layers;
        const Vector3 onGround = LerpUnclamped(PointAt(column - 1, z, side), PointAt(column, z, side), share);
        return onGround + Vector3(-side * (stands[layer][row] + 0.05f), 0, 0);
    };
    for (int row = 1; row < rows - 1; ++row)
        for (int layer = 0; layer < layers; ++layer)
        {
            const int left = side > 0 ? row : row + 1, right = side > 0 ? row + 1 : row;   // seen from the road
            const Color color = Shade(layer % 2 ? m_season.rockBands : m_season.rock, draw(0.9f, 1.1f));
            const Vector3 topLeft = corner(left, layer + 1, layer), topRight = corner(right, layer + 1, layer);
            AddQuad(mesh, corner(left, layer, layer), corner(right, layer, layer), topRight, topLeft, color);
            const Vector3 backRight = corner(right, layer + 1, layer + 1), backLeft = corner(left, layer + 1, layer + 1);
            AddQuad(mesh, topLeft, topRight, backRight, backLeft, Shade(color, 1.08f));
            AddQuad(mesh, backLeft, backRight, topRight, topLeft, Shade(color, 0.7f));     // seen where the next layer hangs over
        }
}

std::shared_ptr<Mesh> PieceGround::MakeWater() const
{
    constexpr float step = rowLength * 4;
    auto mesh = NewMesh("water");
    const float near = m_piece.isBridge ? 0 : m_season.road.Edge();
    const float far = m_season.road.Edge() + m_season.groundAt.back();
    for (const float side : {1.0f, -1.0f})
    {
        const auto isFar = [side](int column) { return (column > 0) == (side > 0); };
        AddSheet(*mesh, 2, int(pieceLength / step) + 1,
                 [&](int column, int row)
                 {
                     return Vector3(side * (isFar(column) ? far : near), m_piece.water, float(row) * step);
                 },
                 [&](int column, int) -> Color32 { return Shade(m_season.water, isFar(column) ? 1.15f : 0.8f); });
    }
    return mesh;
}

// Of the ground's triangles, not of the shape that they stand for, or things would float.
float PieceGround::HeightAt(float across, float z) const
{
    const float side = Sign(across), away = std::abs(across) - m_season.road.Edge();
    const std::vector<float>& columns = m_season.groundAt;
    if (away < columns.front())
        return 0;
    int i = 1;
    while (i + 1 < ColumnCount() && columns[size_t(i)] < away)
        ++i;
    const float t = (away - columns[size_t(i) - 1]) / (columns[size_t(i)] - columns[size_t(i) - 1]);
    const auto heightIn = [&](float row)
    {
        return LerpUnclamped(PointAt(i - 1, row * groundStep, side).y, PointAt(i, row * groundStep, side).y, t);
    };
    const float row = std::floor(z / groundStep);
    return Lerp(heightIn(row), heightIn(row + 1), z / groundStep - row);
}

bool PieceGround::IsSteepAt(float across, float z) const
{
    constexpr float reach = 1.5f;              // metres to both sides
    return std::abs(HeightAt(across + reach, z) - HeightAt(across - reach, z)) > reach;
}
