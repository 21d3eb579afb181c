/*
 * Builds what covers the ground beside the road, in a piece's own coordinates, with x across and z
 * along. Grass and strips are appended to the caller's mesh. Their heights come from the ground
 * and their strays from a random sequence that the caller passes in, so the order of the calls
 * decides the result. A plain sheet without strays can be made for a strip that has to be felt.
 */
#include "track/seasons/GroundCover.h"
#include "engine/Random.h"
#include "track/seasons/Sheets.h"

// Blades are single triangles across the road. They are lit like the ground that they grow from.
void AddGrass(Mesh& mesh, const GrassRecipe& grass, const PieceGround& ground, RandomSequence& random)
{
    const auto draw = [&random](RangeF range) { return range.GetRandom(random); };
    for (int i = 0; i < grass.count; ++i)
    {
        // A draw of 0.5 becomes 0.25, so half of the tufts stand in the nearest quarter of the
        // range.
        const float away = RangeF(grass.across).Lerp(Square(draw({0, 1})));    // most grow near
        const float across = (ground.roadEdge() + away) * (i % 2 ? 1.0f : -1.0f);
        const float z = draw({0, pieceLength}), height = draw(grass.height), tone = draw({0.88f, 1.1f});
        if (ground.IsBareAt(across, z))
            continue;
        const Vector3 root(across, ground.HeightAt(across, z) - 0.04f, z), side = Euler(0, Sign(across) * 25, 0) * Right;
        for (int blade = 0; blade < grass.blades; ++blade)
        {
            // Each blade gets its own part of the fan from -1 to 1 and strays within it: the
            // middle one of three, at a draw of 0.5, has (1 + 0.5) / 3 * 2 - 1 = 0 and stands
            // upright.
            const float lean = (float(blade) + draw({0.2f, 0.8f})) / float(grass.blades) * 2 - 1;
            const Vector3 foot = root + side * (lean * height * 0.25f), half = side * (height * grass.width / 2);
            const Vector3 tip = foot + (side * lean * 0.6f + Up * (1 - 0.4f * std::abs(lean))) * height;
            const size_t first = mesh.positions.size();
            AddTriangle(mesh, foot - half, tip, foot + half, Shade(grass.color, tone));
            for (size_t k = first; k < mesh.positions.size(); ++k)
            {
                mesh.normals[k] = Up;
                if (k == first + 1)
                    mesh.colors[k] = Shade(grass.topColor, tone);
            }
        }
    }
}

// Sets the outline at steps + 1 places and joins each to the one before, so `steps` must be at
// least 1.
static void AddStrip(Mesh& mesh, const StripRecipe& strip, Vector2 from, Vector2 to, const PieceGround& ground,
                     RandomSequence& random)
{
    const auto stray = [&] { return RangeF(-strip.rough, strip.rough).GetRandom(random); };
    // Needs two different ends. Towards +z this is +x on both sides of the road, so a strip on the
    // left keeps its winding.
    const Vector3 right = Cross(Up, Normalize(Vector3(to.x - from.x, 0, to.y - from.y)));
    const float first = ground.HeightAt(from.x, from.y), last = ground.HeightAt(to.x, to.y);
    const float highest = std::ranges::max(strip.outline, {}, [](Vector2 point) { return point.y; }).y;
    const Color topColor = strip.topColor.value_or(strip.color);
    std::vector<Vector3> before;
    for (int step = 0; step <= strip.steps; ++step)
    {
        const float t = float(step) / float(strip.steps);
        const Vector2 place = Lerp(from, to, t);
        // The parabola is 0 at both ends and 1 in the middle: a sag of 0.5 m lowers the wire by
        // 0.375 m at a quarter of its way. The ground between the ends is not asked.
        const float hanging = Lerp(first, last, t) - strip.sag * 4 * t * (1 - t);
        const float height = strip.sag > 0 ? hanging : ground.HeightAt(place.x, place.y);
        std::vector<Vector3> points;
        for (const Vector2& point : strip.outline)
        {
            // What lies at or below the ground line keeps its depth, or a stray could lift the
            // edge into sight.
            const float out = point.x + stray(), up = point.y + (point.y > 0 ? stray() : 0);
            points.push_back(Vector3(place.x, height + up, place.y) + right * out);
        }
        const auto add = [&](Vector3 a, Vector3 b, Vector3 c, std::array<size_t, 3> corners)
        {
            const size_t start = mesh.colors.size();
            const float tone = 1 + stray() * 0.4f;
            AddTriangle(mesh, a, b, c, {});
            for (size_t k = 0; start + k < mesh.colors.size(); ++k)
            {
                const float up = strip.outline[corners[k]].y;
                Color color = Shade(Lerp(strip.color, topColor, up / highest), tone);
                if (strip.isPlanted)
                    color.a = 0.45f - std::max(up, 0.0f) / 5;          // Roadside.glsl lays it down
                mesh.colors[start + k] = color;
            }
        };
        for (size_t i = 0; i + 1 < before.size(); ++i)
        {
            add(before[i], points[i], points[i + 1], {i, i, i + 1});
            add(before[i], points[i + 1], before[i + 1], {i, i + 1, i + 1});
        }
        // Fans close both ends, the last wound the other way round to face outwards too. They need
        // an outline that its first point can see whole.
        for (size_t i = 1; i + 1 < points.size() && step == 0; ++i)
            add(points[0], points[i], points[i + 1], {0, i, i + 1});
        for (size_t i = 1; i + 1 < points.size() && step == strip.steps; ++i)
            add(points[0], points[i + 1], points[i], {0, i + 1, i});
        before = std::move(points);
    }
}

void AddStrips(Mesh& mesh, const StripRecipe& strip, const PieceGround& ground, RandomSequence& random)
{
    for (const float side : {1.0f, -1.0f})
        for (int i = 0; i < strip.count && IsOn(strip.side, side); ++i)
        {
            const Vector2 shift = strip.step * float(i) + Vector2(ground.roadEdge(), 0), mirror(side, 1);
            AddStrip(mesh, strip, (strip.from + shift) * mirror, (strip.to + shift) * mirror, ground, random);
        }
}

std::shared_ptr<Mesh> MakeFeltStrip(const StripRecipe& strip, const PieceGround& ground, float side)
{
    // Follows the first copy at from.x alone: step, sag and to.x are not looked at.
    const float top = std::ranges::max(strip.outline, {}, [](Vector2 point) { return point.y; }).y;
    const float x = (ground.roadEdge() + strip.from.x) * side;
    auto mesh = NewMesh("felt strip");
    AddSheet(*mesh, 2, strip.steps + 1, [&](int column, int row)
    {
        const float z = LerpUnclamped(strip.from.y, strip.to.y, float(row) / float(strip.steps));
        // The columns change places on the left, so the two sheets are mirror images in their
        // winding as well.
        const bool isHigh = (column > 0) == (side > 0);
        return Vector3(x, ground.HeightAt(x, z) + (isHigh ? top : -0.3f), z);
    });
    return mesh;
}
