#include "track/seasons/Ground.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "track/seasons/Sheets.h"
#include <ranges>

// At its joints each piece has the same ground as all others; so many metres further in it is wholly itself.
constexpr float jointLength = 22;
static float ShareFromStart(float z) { return SmoothStep(0, 1, z / jointLength); }
static float ShareFromEnd(float z) { return SmoothStep(0, 1, (pieceLength - z) / jointLength); }
static float RoughnessAt(float z) { return ShareFromStart(z) * ShareFromEnd(z); }      // share of its humps and crags

// Cliffs are not cut with a ruler: metres by which one strays, at its foot or its top.
static float CragAt(int column, float z, float side)
{
    return (SmoothNoise(float(column) * 9.7f + 31 * side, z * 0.13f) - 0.3f) * 4 * RoughnessAt(z);
}

PieceGround::PieceGround(const SeasonRecipe& season, const PieceRecipe& piece)
    : m_season(season), m_piece(piece), m_columns(season.groundAt), m_seed(float(uint32_t(TextHash(piece.name)) % 1000) * 0.37f)
{
    m_columns.insert(m_columns.end(), season.rimAt.begin(), season.rimAt.end());
}

// Its shape

float PieceGround::JoinHeight(int column, float side) const
{
    if (side > 0 && !m_season.rightHeights.empty())
        return m_season.rightHeights.at(size_t(column));
    return column < FeltColumnCount() ? m_season.groundHeights.at(size_t(column))
                                      : m_season.rimHeights.at(size_t(column - FeltColumnCount()));
}

float PieceGround::ShareAt(float z) const
{
    return (m_piece.goesOnBefore ? 1 : ShareFromStart(z)) * (m_piece.goesOnAfter ? 1 : ShareFromEnd(z));
}

float PieceGround::FeatureOf(int column, float side) const
{
    const std::vector<float>& feature = side > 0 ? m_piece.right : m_piece.left;
    return column >= 0 && column < int(feature.size()) ? feature[size_t(column)] : 0;
}

bool PieceGround::IsCliff(int column, float side) const
{
    constexpr float widest = 4, lowest = 3;    // metres
    if (column < 1 || column >= FeltColumnCount())
        return false;
    const float width = m_columns[size_t(column)] - m_columns[size_t(column) - 1];
    return width < widest && FeatureOf(column, side) - FeatureOf(column - 1, side) >= lowest;
}

// Before the first column the ground goes on as it was; so it does behind the last one where there is no rim.
Vector3 PieceGround::PointAt(int column, float z, float side) const
{
    if (column >= FeltColumnCount() && ColumnCount() > FeltColumnCount())
        return RimPointAt(column, z, side);
    constexpr float beyond = 10;               // metres from column to column there
    const int inside = std::clamp(column, 0, FeltColumnCount() - 1);
    const float away = m_columns[size_t(inside)] + float(column - inside) * beyond;
    const float own = FeatureOf(inside, side);

    const float noise = SmoothNoise(away * 0.06f + 7 * side, z * 0.07f) - 0.5f;
    const float hump = noise * 2 * m_piece.roughness * Clamp01((away - 2) / 12);       // none beside the road
    const float steeper = 1 + std::abs(own) * 0.3f;                                    // on hills and in valleys
    const float height = JoinHeight(inside, side) + own * ShareAt(z) + hump * steeper * RoughnessAt(z);
    const float crag = IsCliff(column, side) ? CragAt(column, z, side) : 0;
    return {side * (m_season.road.Edge() + away + crag), height, z};
}

// The rim is the far shore of every lake and the far side of every valley.
Vector3 PieceGround::RimPointAt(int column, float z, float side) const
{
    const int rim = std::min(column, ColumnCount() - 1);
    const float away = m_columns[size_t(rim)];
    const float hills = SmoothNoise(away * 0.11f + m_seed * side, z * 0.035f + m_seed) - 0.5f;
    const bool isWritten = (side > 0 ? m_piece.right : m_piece.left).size() > m_season.groundAt.size();
    const float besideIt = std::max(FeatureOf(FeltColumnCount() - 1, side), 0.0f);     // it rises with the land, but never sinks
    const float own = isWritten ? FeatureOf(column, side) : besideIt * 0.7f;
    const float height = JoinHeight(rim, side);
    return {side * (m_season.road.Edge() + away), height + height * hills * 1.6f * RoughnessAt(z) + own * ShareAt(z), z};
}

// Where z lies on the straight line that begins on one column, at the row before z, and ends on another, at the row behind it.
Vector3 PieceGround::PointOnEdge(int from, int to, float z, float side) const
{
    const float row = std::floor(z / groundStep) * groundStep;
    return Lerp(PointAt(from, row, side), PointAt(to, row + groundStep, side), (z - row) / groundStep);
}

// Of the ground's triangles, not of the shape that they stand for, or things would float.
float PieceGround::HeightAt(float across, float z) const
{
    const float side = Sign(across);
    if (std::abs(across) < m_season.road.Edge() + m_columns.front())
        return 0;
    const auto onEdge = [&](int from, int to) { return PointOnEdge(from, to, z, side); };
    int outer = 1;
    while (outer + 1 < ColumnCount() && std::abs(onEdge(outer, outer).x) < std::abs(across))
        ++outer;
    const int left = side > 0 ? outer - 1 : outer, right = side > 0 ? outer : outer - 1;

    // The two triangles between these columns meet in a diagonal.
    const Vector3 diagonal = onEdge(left, right), border = across < diagonal.x ? onEdge(left, left) : onEdge(right, right);
    return Lerp(diagonal.y, border.y, InverseLerp(diagonal.x, border.x, across));
}

float PieceGround::FloatingHeightAt(float across, float z) const
{
    const float ground = HeightAt(across, z);
    return m_piece.water != 0 ? std::max(ground, m_piece.water) : ground;
}

bool PieceGround::IsSteepAt(float across, float z) const
{
    constexpr float reach = 1.5f;              // metres to both sides
    constexpr float steepest = 0.7f;           // metres up for each metre
    return std::abs(HeightAt(across + reach, z) - HeightAt(across - reach, z)) > 2 * reach * steepest;
}

bool PieceGround::IsBareAt(float across, float z) const
{
    const FieldRecipe* field = FieldAt(across, z);
    return (field && field->isPaved) || (m_piece.water != 0 && HeightAt(across, z) < m_piece.water) || IsSteepAt(across, z);
}

std::shared_ptr<Mesh> PieceGround::MakeFelt() const
{
    constexpr int rows = int(pieceLength / groundStep) + 1;
    auto mesh = NewMesh("felt ground");
    const int last = FeltColumnCount() - 1;
    for (const float side : {1.0f, -1.0f})     // columns from left to right
        AddSheet(*mesh, last + 1, rows,
                 [&](int i, int row) { return PointAt(side > 0 ? i : last - i, float(row) * groundStep, side); });
    if (m_piece.isBridge)
        AddSheet(*mesh, 2, rows,
                 [&](int i, int row) { return PointAt(0, float(row) * groundStep, i > 0 ? 1.0f : -1.0f) - Up * 0.05f; });
    return mesh;
}

// Its look

const FieldRecipe* PieceGround::FieldAt(float across, float z) const
{
    const float away = std::abs(across) - m_season.road.Edge();
    for (const FieldRecipe& field : m_piece.fields)
        if (IsOn(field.side, across) && RangeF(field.across).IsInRange(away) && RangeF(field.along).IsInRange(z))
            return &field;
    return nullptr;
}

Color PieceGround::RockAt(float height, float chance) const    // a chance from 0 to 1 mixes rocks without strata
{
    if (m_season.strata.empty())
        return Lerp(m_season.rock, m_season.rockBands, chance);
    const float count = float(m_season.strata.size());
    return m_season.strata[size_t(Repeat(std::floor(height / m_season.stratum), count))];
}

Color PieceGround::ColorAt(Vector3 point, Vector3 normal, float bed) const     // `bed` is the height that chooses a stratum
{
    const float away = std::abs(point.x) - m_season.road.Edge();
    const float grain = SmoothNoise(point.x * 1.7f + m_seed, point.z * 1.3f) - 0.5f;   // no two faces are quite alike
    if (const FieldRecipe* field = FieldAt(point.x, point.z))
        return Shade(field->color, 1 + grain * 0.08f);

    const bool isVerge = away < m_columns[1], isShore = m_piece.water != 0 && point.y < m_piece.water + 0.3f;
    const float patch = (SmoothNoise(point.x * 0.05f + m_seed, point.z * 0.04f) - 0.35f) / 0.3f + grain;       // some 20 m wide
    Color color = isVerge || isShore ? m_season.verge : Lerp(m_season.ground, m_season.groundPatches, patch);
    if (away > m_season.groundAt.back())
        color = Lerp(color, m_season.rim, 0.7f + grain * 2);
    const float steepness = InverseLerp(0.9f, 0.62f, normal.y);    // bare rock from 52 degrees on, none below 26
    color = Lerp(color, RockAt(bed, 0.5f + grain * 3), steepness);
    return Shade(color, 1 + grain * 0.16f);
}

void PieceGround::AddFace(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, float bed) const
{
    AddTriangle(mesh, a, b, c, ColorAt((a + b + c) / 3.0f, Normalize(Cross(b - a, c - a)), bed));
}

std::shared_ptr<Mesh> PieceGround::MakeSeen(float step) const
{
    auto mesh = NewMesh("ground");
    const auto addRow = [&](float z, auto left, auto right)
    {
        const float bed = (left(z).y + right(z + step).y) / 2;                 // both belong to the same one
        AddFace(*mesh, left(z), left(z + step), right(z + step), bed);
        AddFace(*mesh, left(z), right(z + step), right(z), bed);
    };
    const auto line = [this](int column, float side) { return [=, this](float z) { return PointAt(column, z, side); }; };
    for (float z = 0; z < pieceLength; z += step)
    {
        for (int column = 1; column < ColumnCount(); ++column)
        {
            addRow(z, line(column - 1, 1), line(column, 1));
            addRow(z, line(column, -1), line(column - 1, -1));
        }
        if (m_piece.isBridge)
            addRow(z, line(0, -1), line(0, 1));
    }
    return mesh;
}

std::shared_ptr<Mesh> PieceGround::MakeCliffs(RandomSequence& random) const
{
    auto mesh = NewMesh("cliffs");
    for (const float side : {1.0f, -1.0f})
        for (int column = 1; column < FeltColumnCount(); ++column)
            if (IsCliff(column, side))
                AddCliff(*mesh, column, side, random);
    constexpr float lower = 1.5f;              // metres, for their shadow: or the ground right above them would be striped
    mesh->uvs[1].assign(mesh->positions.size(), {lower, 0});
    return mesh;
}

// Level beds of rock, broken into buttresses, or upright columns. Where the ground comes down, beds end one after the other.
void PieceGround::AddCliff(Mesh& mesh, int column, float side, RandomSequence& random) const
{
    constexpr float beds[] = {0, 0.3f, 0.48f, 0.8f, 1};        // where they end: shares of its greatest height
    constexpr size_t bedCount = std::size(beds);
    constexpr float boldest = 1.7f;            // metres that a buttress stands out
    const float greatest = (FeatureOf(column, side) - FeatureOf(column - 1, side)) * 1.1f;
    const bool isColumns = m_season.hasRockColumns;
    const float step = isColumns ? rowLength / 2 : rowLength;
    std::vector<Vector3> before;               // the points of the last row, from below
    for (float z = m_piece.goesOnBefore ? 0 : step; z < pieceLength + (m_piece.goesOnAfter ? 1 : 0); z += step)
    {
        RandomSequence shared(column);         // at a joint the piece that it goes on into must draw the same
        RandomSequence& chance = z == 0 || z == pieceLength ? shared : random;
        const auto draw = [&](float from, float to) { return RangeF(from, to).GetRandom(chance); };

        const Vector3 foot = PointOnEdge(column - 1, column - 1, z, side), top = PointOnEdge(column, column, z, side);
        const float height = std::max(top.y - foot.y, 0.01f);
        const float size = Clamp01(height / 3);                    // on a low cliff all stands out less
        const float buttress = draw(0.2f, boldest);
        const bool isRib = std::fmod(z, rowLength) != 0;           // of rock columns every second row stands out
        const float rib = isRib ? 1.6f + buttress * 0.4f : 0.2f;
        std::vector<Vector3> points;
        for (size_t i = 0; i < bedCount; ++i)
        {
            const float share = i + 1 == bedCount ? 1 : std::min(beds[i] * greatest * draw(0.92f, 1.08f) / height, 1.0f);
            const float jut = isColumns ? rib : buttress * (0.5f + share * 0.5f) + draw(0, 0.6f);
            const Vector3 out(-side * jut, i > 0 ? 0.3f : -0.6f, isColumns ? buttress * 0.4f : draw(-1.2f, 1.2f));
            points.push_back(Lerp(foot, top, share) + out * size);
        }
        points.push_back(top + Vector3(side * 1.2f, -0.1f, 0));                // its top runs into the ground behind

        const std::vector<Vector3>& left = side > 0 ? points : before;
        const std::vector<Vector3>& right = side > 0 ? before : points;
        for (size_t i = 0; i + 1 < before.size(); ++i)
        {
            const Color color = isColumns ? Lerp(m_season.rock, m_season.rockBands, buttress / boldest)
                                          : RockAt((left[i].y + right[i + 1].y) / 2, i % 2 ? 1 : 0);
            AddTriangle(mesh, left[i], left[i + 1], right[i + 1], Shade(color, draw(0.93f, 1.07f)));
            AddTriangle(mesh, left[i], right[i + 1], right[i], Shade(color, draw(0.93f, 1.07f)));
        }
        before = std::move(points);
    }
}

std::shared_ptr<Mesh> PieceGround::MakeWater() const
{
    constexpr float step = 20;                 // metres from row to row
    constexpr int columns = 4;                 // closer to each other near the road
    auto mesh = NewMesh("water");
    const float near = m_piece.isBridge ? 0 : m_season.road.Edge();
    const int end = ColumnCount() - 1, shore = std::min(FeltColumnCount(), end);
    for (const float side : {1.0f, -1.0f})
    {
        const auto isWet = [&](int column) { return JoinHeight(column, side) + FeatureOf(column, side) < m_piece.water; };
        if (std::ranges::none_of(std::views::iota(0, FeltColumnCount()), isWet))
            continue;
        const float far = m_season.road.Edge() + m_columns[size_t(isWet(end) ? end : shore)];     // a sea has no other shore
        AddSheet(*mesh, columns, int(pieceLength / step) + 1, [&](int column, int row)
        {
            const float out = float(side > 0 ? column : columns - 1 - column) / (columns - 1);
            return Vector3(side * LerpUnclamped(near, far, out * std::abs(out)), m_piece.water, float(row) * step);
        });
    }
    const Color deep = m_season.deepWater.value_or(m_season.water);
    for (const Vector3& point : mesh->positions)
    {
        const float depth = InverseLerp(25, 90, std::abs(point.x));
        mesh->colors.push_back(Lerp(m_season.water, deep, depth));
        mesh->uvs[0].push_back({point.x, point.z});            // where it was before the piece was bent, for the ripples
    }
    return mesh;
}

std::shared_ptr<Mesh> PieceGround::MakeFeltWater() const
{
    constexpr float depth = 0.6f;              // metres: over the hubs of a car, below its windows
    auto mesh = MakeWater();
    for (Vector3& point : mesh->positions)
        point.y -= depth;
    return mesh;
}
