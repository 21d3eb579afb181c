/*
 * Makes and trims lists of points, and turns them into triangles whose edges fade out, over one
 * pixel for all but shadows. The drawing functions first drop repeated points, then work out how
 * far each point moves when its edges shift, and hand the result to the painter. Offsets are in
 * units and the pixel's size comes from PixelsPerUnit, so the painter's place must be set before.
 * Outward is left of the direction of travel, which is why closed outlines have to run clockwise.
 */
#include "engine/ui/Outline.h"

namespace
{
constexpr float halfPixel = 0.5f;

Vector2 LeftOf(Vector2 direction)                            // outward, for a clockwise outline
{
    return {-direction.y, direction.x};
}

// How far a point moves when both its edges move outward by one.
Vector2 Corner(Vector2 firstNormal, Vector2 secondNormal)
{
    // At a right angle the normals (-1, 0) and (0, 1) give (-1, 1), which moves both edges by
    // exactly one. The bound of 0.3 keeps sharp corners from shooting out, and prevents a division
    // by zero where a path turns straight back.
    return (firstNormal + secondNormal) / std::max(0.3f, 1 + Dot(firstNormal, secondNormal));
}

std::vector<Vector2> CornersOf(std::span<const Vector2> points)
{
    const size_t count = points.size();
    std::vector<Vector2> corners(count);
    for (size_t i = 0; i < count; ++i)
    {
        const Vector2 before = Normalize(points[i] - points[(i + count - 1) % count]);
        const Vector2 after = Normalize(points[(i + 1) % count] - points[i]);
        corners[i] = Corner(LeftOf(before), LeftOf(after));
    }
    return corners;
}

// A line parallel to the outline, that far outside of it. Colours blend from one to the next.
struct Ring
{
    float offset = 0;
    float alpha = 1;
};

void AddRings(Painter& painter, std::span<const Vector2> points, std::span<const Vector2> corners, std::span<const Ring> rings,
              Color color, bool closed)
{
    // They keep their memory between calls, so only one call may run at a time. AddTriangles
    // copies what is in them.
    static std::vector<UiVertex> vertices;
    static std::vector<uint32_t> indices;
    vertices.clear();
    indices.clear();
    const uint32_t count = uint32_t(points.size()), width = uint32_t(rings.size());
    for (uint32_t i = 0; i < count; ++i)
        for (const Ring& ring : rings)
            vertices.push_back({points[i] + corners[i] * ring.offset, {}, Color(color.r, color.g, color.b, color.a * ring.alpha)});
    // An open line stops one point early, or a piece would join its end to its start.
    for (uint32_t i = 0; i + !closed < count; ++i)
        for (uint32_t ring = 0; ring + 1 < width; ++ring)
        {
            // Each point has its vertices in a row, one per ring: with four rings, point 2 starts
            // at vertex 8.
            const uint32_t a = i * width + ring, b = (i + 1) % count * width + ring;
            indices.insert(indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    painter.AddTriangles(nullptr, vertices, indices);
}

// Equal neighbours have no direction between them.
Outline WithoutRepeats(std::span<const Vector2> points, bool closed)
{
    Outline result;
    for (const Vector2& point : points)
        if (result.empty() || Distance(result.back(), point) > 1e-4f)
            result.push_back(point);
    while (closed && result.size() > 1 && Distance(result.front(), result.back()) <= 1e-4f)
        result.pop_back();
    return result;
}
}

Outline RectOutline(const Rect& rect, float corner, bool cutCorners)
{
    // Larger corners would overlap their neighbours: on a rectangle of 50 by 20, a corner of 30
    // becomes 10.
    corner = std::min({corner, rect.width / 2, rect.height / 2});
    if (corner <= 0)
        return {{rect.x, rect.y}, {rect.x, rect.YMax()}, {rect.XMax(), rect.YMax()}, {rect.XMax(), rect.y}};
    const Vector2 centers[] = {{rect.x + corner, rect.y + corner}, {rect.x + corner, rect.YMax() - corner},
                               {rect.XMax() - corner, rect.YMax() - corner}, {rect.XMax() - corner, rect.y + corner}};
    const int steps = cutCorners ? 1 : std::clamp(int(corner / 2), 3, 12);
    Outline outline;
    for (int side = 0; side < 4; ++side)
        for (int i = 0; i <= steps; ++i)
        {
            // Side 0 is the lower left corner: its arc runs from 180 degrees, straight down, to
            // 270, straight left. Each further side starts where the last one ended.
            const float angle = (180 + 90 * float(side) + 90 * float(i) / float(steps)) * DegToRad;   // clockwise from the top
            outline.push_back(centers[side] + Vector2(std::sin(angle), std::cos(angle)) * corner);
        }
    return WithoutRepeats(outline, true);
}

Outline CutAtLine(const Outline& outline, Vector2 point, Vector2 inward)
{
    Outline result;
    for (size_t i = 0; i < outline.size(); ++i)
    {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        const float da = Dot(a - point, inward), db = Dot(b - point, inward);
        if (da >= 0)
            result.push_back(a);
        // The edge crosses the line, so the crossing becomes a point: distances of 3 and -1 put it
        // three quarters of the way from a to b. One distance is negative and the other is not, so
        // the divisor cannot be 0.
        if ((da >= 0) != (db >= 0))
            result.push_back(a + (b - a) * (da / (da - db)));
    }
    return result;
}

Outline CutSector(const Outline& outline, Vector2 center, float from, float sweep)
{
    if (sweep >= 360 || outline.size() < 3)
        return outline;
    const auto edgePoint = [&](float angle)
    {
        const Vector2 ray(std::sin(angle * DegToRad), std::cos(angle * DegToRad));
        for (size_t i = 0; i < outline.size(); ++i)
        {
            const Vector2 a = outline[i] - center, b = outline[(i + 1) % outline.size()] - center;
            const float da = Dot(a, LeftOf(ray)), db = Dot(b, LeftOf(ray));
            if (da >= 0 && db < 0)                           // clockwise, so the ray leaves here
                return center + a + (b - a) * (da / (da - db));
        }
        return center;
    };
    std::vector<std::pair<float, Vector2>> between;
    for (const Vector2& point : outline)
    {
        // Measured from the sector's start, so one that passes the top needs no special case: with
        // from at 300, a point at 30 degrees gets 90. Points exactly on either end are left out,
        // as edgePoint supplies those.
        const float angle = Repeat(std::atan2(point.x - center.x, point.y - center.y) * RadToDeg - from, 360);
        if (angle > 0 && angle < sweep)
            between.emplace_back(angle, point);
    }
    std::ranges::sort(between, {}, &std::pair<float, Vector2>::first);
    // The centre comes first because FillOutline spreads its triangles from the first point. That
    // keeps sectors of more than 180 degrees right, although they are not convex.
    Outline sector{center, edgePoint(from)};
    for (const auto& [angle, point] : between)
        sector.push_back(point);
    sector.push_back(edgePoint(from + sweep));
    return sector;
}

void FillOutline(Painter& painter, const Outline& outline, Color color, const OutlineTexture& fill)
{
    const Outline points = WithoutRepeats(outline, true);
    const uint32_t count = uint32_t(points.size());
    if (count < 3)
        return;
    const std::vector<Vector2> corners = CornersOf(points);
    const float edge = halfPixel / painter.PixelsPerUnit();
    std::vector<UiVertex> vertices;
    std::vector<uint32_t> indices;
    const auto add = [&](Vector2 point, float cover)
    {
        const Rect& place = fill.place;
        const Vector2 share = place.height > 0 ? (point - Vector2(place.x, place.y)) / Vector2(place.width, place.height) : Vector2();
        const Color tint = Lerp(fill.bottomTint, fill.topTint, Clamp01(share.y));
        const Color shade{color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a * cover};
        vertices.push_back({point, {fill.uv.x + share.x * fill.uv.width, fill.uv.y + share.y * fill.uv.height}, shade});
    };
    for (uint32_t i = 0; i < count; ++i)
    {
        // Two vertices per point: the even one lies half a pixel inside with full alpha, the odd
        // one half a pixel outside with none.
        add(points[i] - corners[i] * edge, 1);
        add(points[i] + corners[i] * edge, 0);
        const uint32_t a = i * 2, b = (i + 1) % count * 2;
        indices.insert(indices.end(), {a, a + 1, b + 1, a, b + 1, b});
        // The inside is a fan around vertex 0; four points give two triangles, for i = 1 and 2.
        if (i > 0 && i + 1 < count)
            indices.insert(indices.end(), {0, a, b});
    }
    painter.AddTriangles(fill.texture, vertices, indices, fill.shading, fill.material);
}

void DrawBorder(Painter& painter, const Outline& outline, float width, Color color)
{
    const Outline points = WithoutRepeats(outline, true);
    const float edge = halfPixel / painter.PixelsPerUnit();
    // Whole pixels keep the line evenly sharp. At 2 pixels per unit a width of 1.2 is 2.4 pixels,
    // is rounded to 2, and so becomes 1 unit.
    const float pixels = std::max(1.0f, std::round(width * painter.PixelsPerUnit()));
    width = pixels * edge * 2;
    const Ring rings[] = {{edge, 0}, {-edge, 1}, {edge - width, 1}, {-edge - width, 0}};
    if (points.size() > 2)
        AddRings(painter, points, CornersOf(points), rings, color, true);
}

void DrawShadow(Painter& painter, const Outline& outline, float width, Color color)
{
    const Outline points = WithoutRepeats(outline, true);
    // The alpha is about the square of the distance left to the rim: halfway out, 0.5 squared is
    // 0.25. Blending between five rings comes close to that curve.
    const Ring rings[] = {{0, 1}, {width * 0.25f, 0.56f}, {width * 0.5f, 0.25f}, {width * 0.75f, 0.06f}, {width, 0}};
    if (points.size() > 2)
        AddRings(painter, points, CornersOf(points), rings, color, true);
}

void DrawLine(Painter& painter, std::span<const Vector2> path, float width, Color color, bool closed)
{
    const Outline points = WithoutRepeats(path, closed);
    const size_t count = points.size();
    if (count < 2)
        return;
    Outline placed;
    std::vector<Vector2> corners;
    for (size_t i = 0; i < count; ++i)
    {
        const bool first = i == 0 && !closed, last = i + 1 == count && !closed;
        // The ends of an open line have one edge only and use its normal alone, which cuts them
        // off square.
        const Vector2 after = last ? Vector2() : LeftOf(Normalize(points[(i + 1) % count] - points[i]));
        const Vector2 before = first ? after : LeftOf(Normalize(points[i] - points[(i + count - 1) % count]));
        const bool sharp = !first && !last && Dot(before, after) < 0;   // would shoot out far: flatten it
        placed.push_back(points[i]);
        corners.push_back(last || sharp ? before : first ? after : Corner(before, after));
        // The point is placed twice, once with the normal of each edge. The piece between the two
        // copies fills the outer side of the bend with a flat end instead of a spike.
        if (sharp)
        {
            placed.push_back(points[i]);
            corners.push_back(after);
        }
    }
    const float edge = halfPixel / painter.PixelsPerUnit();
    const float half = std::max(width / 2, edge);            // thinner ones would vanish
    const Ring rings[] = {{half + edge, 0}, {half - edge, 1}, {edge - half, 1}, {-half - edge, 0}};
    AddRings(painter, placed, corners, rings, color, closed);
}
