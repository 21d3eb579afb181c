#include "carmodel/CarShape.h"
#include "engine/Json.h"
#include "engine/Resources.h"
#include <numeric>

DESCRIBE(CarExtra, FIELD(on), FIELD(part), FIELD(at), FIELD(size), FIELD(turn), FIELD(color), FIELD(slant));
DESCRIBE(CarShape, FIELD(wheelbase), FIELD(frontOverhang), FIELD(rearOverhang), FIELD(width), FIELD(clearance), FIELD(wheelRadius),
         FIELD(wheelWidth), FIELD(spokes), FIELD(shoulder), FIELD(flare), FIELD(top), FIELD(plan), FIELD(rearGlass), FIELD(roofRear),
         FIELD(roofFront), FIELD(windscreen), FIELD(roof), FIELD(roofWidth), FIELD(crown), FIELD(sideGlass), FIELD(extras));

std::shared_ptr<const CarShape> LoadCarShape(std::string_view name)
{
    std::shared_ptr<const CarShape> shape = LoadResource<CarShape>("Cars/" + std::string(name));
    return shape && shape->top.size() >= 2 && shape->plan.size() >= 2 ? shape : nullptr;
}

namespace
{
// Smooth through its points, level at both ends.
float Follow(const std::vector<Vector2>& line, float z)
{
    if (z <= line.front().x)
        return line.front().y;
    for (size_t i = 1; i < line.size(); ++i)
        if (z <= line[i].x)
            return LerpUnclamped(line[i - 1].y, line[i].y, (z - line[i - 1].x) / (line[i].x - line[i - 1].x));
    return line.back().y;
}

// Collects faces that share corners, and gives each corner one normal for each smooth surface that meets there.
class BodyBuilder
{
public:
    void AddFace(CarPart part, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color32 color)     // clockwise from outside
    {
        AddTriangle(part, a, b, c, color);
        AddTriangle(part, a, c, d, color);
    }

    void AddTriangle(CarPart part, Vector3 a, Vector3 b, Vector3 c, Color32 color)
    {
        const Vector3 normal = Cross(b - a, c - a);
        if (Length(normal) > 1e-7f)
            m_triangles.push_back({part, {a, b, c}, normal, color});
    }

    void AddBox(CarPart part, const Matrix4& place, Vector3 size, float slant, Color32 color)
    {
        const auto corner = [&](int i)
        {
            const float y = i & 2 ? 0.5f : -0.5f;
            const float z = (i & 4 ? 0.5f : -0.5f) * (y > 0 ? slant : 1);
            return TransformPoint(place, Vector3(i & 1 ? 0.5f : -0.5f, y, z) * size);
        };
        constexpr int faces[6][4] = {{0, 2, 3, 1}, {5, 7, 6, 4}, {4, 6, 2, 0}, {1, 3, 7, 5}, {2, 6, 7, 3}, {4, 0, 1, 5}};
        for (const auto& f : faces)
            AddFace(part, corner(f[0]), corner(f[1]), corner(f[2]), corner(f[3]), color);
    }

    std::shared_ptr<Mesh> Build(float creaseDegrees) const
    {
        auto mesh = std::make_shared<Mesh>();
        mesh->subMeshes.resize(CarPartCount);
        std::map<std::array<int, 3>, std::vector<size_t>> atCorner;        // triangles that meet in a point
        const auto key = [](Vector3 p) { return std::array<int, 3>{int(std::lround(p.x * 2000)), int(std::lround(p.y * 2000)), int(std::lround(p.z * 2000))}; };
        for (size_t i = 0; i < m_triangles.size(); ++i)
            for (const Vector3& corner : m_triangles[i].corners)
                atCorner[key(corner)].push_back(i);
        std::map<std::tuple<std::array<int, 3>, std::array<int, 3>, int, uint32_t>, uint32_t> known;
        for (const Triangle& triangle : m_triangles)
            for (const Vector3& corner : triangle.corners)
            {
                Vector3 normal;
                for (const size_t other : atCorner[key(corner)])
                    if (Angle(m_triangles[other].normal, triangle.normal) < creaseDegrees)
                        normal += m_triangles[other].normal;               // a large face counts more
                normal = Normalize(normal * 1000.0f);
                const Color32 c = triangle.color;
                const auto vertex = std::tuple(key(corner), key(normal), int(triangle.part), uint32_t(c.r << 16 | c.g << 8 | c.b));
                const auto [place, isNew] = known.emplace(vertex, uint32_t(mesh->positions.size()));
                if (isNew)
                {
                    mesh->positions.push_back(corner);
                    mesh->normals.push_back(normal);
                    mesh->colors.push_back(c);
                }
                mesh->subMeshes[size_t(triangle.part)].push_back(place->second);
            }
        mesh->Changed();
        return mesh;
    }

private:
    struct Triangle
    {
        CarPart part;
        Vector3 corners[3];
        Vector3 normal;
        Color32 color;
    };
    std::vector<Triangle> m_triangles;
};

constexpr Color32 dark{26, 26, 29}, white{255, 255, 255};

Color32 Shaded(float light)                    // paint, darker where little light comes
{
    const uint8_t c = uint8_t(Clamp01(light) * 255);
    return {c, c, c};
}

// A surface through cross-sections from the tail to the nose. Each runs from the middle below over the right side to the middle
// above; the left side is its mirror image.
struct Section
{
    float z;
    std::vector<Vector2> points;
};

template<class PartOf>
void AddLoft(BodyBuilder& builder, const std::vector<Section>& sections, PartOf partOf)
{
    for (size_t s = 0; s + 1 < sections.size(); ++s)
        for (size_t p = 0; p + 1 < sections[s].points.size(); ++p)
        {
            const auto at = [&](size_t section, size_t point, float side)
            {
                const Section& from = sections[section];
                return Vector3(from.points[point].x * side, from.points[point].y, from.z);
            };
            const auto [part, color] = partOf(s, p);
            builder.AddFace(part, at(s, p, 1), at(s, p + 1, 1), at(s + 1, p + 1, 1), at(s + 1, p, 1), color);
            builder.AddFace(part, at(s, p, -1), at(s + 1, p, -1), at(s + 1, p + 1, -1), at(s, p + 1, -1), color);
        }
}

void AddCap(BodyBuilder& builder, const Section& end, bool isNose, Color32 color)
{
    const Vector3 middle(0, (end.points.front().y + end.points.back().y) / 2, end.z);
    for (size_t p = 0; p + 1 < end.points.size(); ++p)
    {
        const Vector3 a(end.points[p], end.z), b(end.points[p + 1], end.z), mirror(-1, 1, 1);
        const Vector3 right[] = {isNose ? b : a, isNose ? a : b};
        builder.AddTriangle(PaintPart, middle, right[1], right[0], color);
        builder.AddTriangle(PaintPart, middle, right[0] * mirror, right[1] * mirror, color);
    }
}

// The lower body

class LowerBody
{
public:
    LowerBody(const CarShape& shape, CarDetail detail) : m_shape(shape), m_isNear(detail == CarDetail::Near) {}

    void AddTo(BodyBuilder& builder) const
    {
        std::vector<Section> sections;
        for (const auto& [z, inArch] : Places())
            sections.push_back(At(z, inArch));
        const auto partOf = [&](size_t, size_t point) -> std::pair<CarPart, Color32>
        {
            if (point < 3)                     // floor and wheel housings
                return {TrimPart, dark};
            constexpr float light[] = {0.55f, 0.8f, 0.94f, 1, 1};
            return {PaintPart, Shaded(light[std::min(point - 3, size_t(4))])};
        };
        AddLoft(builder, sections, partOf);
        AddCap(builder, sections.front(), false, Shaded(0.85f));
        AddCap(builder, sections.back(), true, Shaded(0.9f));
    }

    float ArchRadius() const { return m_shape.wheelRadius + 0.055f; }

    // Where the nose or tail is at that height and so far from the middle.
    float EndAt(float x, float y, bool isNose) const
    {
        float outside = isNose ? m_shape.Front() + 0.001f : m_shape.Rear() - 0.001f, inside = 0;
        for (int i = 0; i < 14; ++i)
        {
            const float z = (outside + inside) / 2;
            (IsInside(x, y, z) ? inside : outside) = z;
        }
        return inside;
    }

private:
    bool IsInside(float x, float y, float z) const
    {
        const std::vector<Vector2> outline = At(z, false).points;
        for (size_t i = 4; i < outline.size(); ++i)
        {
            const Vector2 low = outline[i - 1], high = outline[i];
            if (y >= low.y && y <= high.y)
                return std::abs(x) <= LerpUnclamped(low.x, high.x, (y - low.y) / std::max(high.y - low.y, 1e-4f));
        }
        return false;
    }

    // Where to cut. The rim of a wheel arch is there twice: outside and inside of it.
    std::vector<std::pair<float, bool>> Places() const
    {
        const CarShape& s = m_shape;
        std::vector<std::pair<float, bool>> places;
        for (const std::vector<Vector2>& line : {s.top, s.plan})
            for (const Vector2& point : line)
                places.emplace_back(point.x, false);
        for (const float end : {s.Rear(), s.Front()})
            places.emplace_back(end, false);
        if (m_isNear)
            for (const float axle : {-s.wheelbase / 2, s.wheelbase / 2})
            {
                const float r = ArchRadius();
                std::erase_if(places, [&](const auto& place) { return std::abs(place.first - axle) < r + 0.04f; });
                for (const float share : {-1.0f, -0.87f, -0.5f, 0.0f, 0.5f, 0.87f, 1.0f})
                    places.emplace_back(axle + share * r, true);
                places.emplace_back(axle - r - 0.0001f, false);
                places.emplace_back(axle + r + 0.0001f, false);
            }
        std::sort(places.begin(), places.end());
        const float apart = m_isNear ? 0.03f : 0.6f;
        places.erase(std::unique(places.begin(), places.end(), [apart](const auto& a, const auto& b)
                                 { return a.second == b.second && std::abs(a.first - b.first) < apart; }), places.end());
        std::erase_if(places, [&](const auto& place) { return place.first < s.Rear() - 0.001f || place.first > s.Front() + 0.001f; });
        return places;
    }

    Section At(float z, bool inArch) const
    {
        const CarShape& s = m_shape;
        const float top = Follow(s.top, z), half = s.width / 2 * Follow(s.plan, z);
        const float toEnd = std::min(z - s.Rear(), s.Front() - z);
        const float floor = s.clearance + 0.1f * Square(Clamp01(1 - toEnd / 0.45f));
        const float axle = z > 0 ? s.wheelbase / 2 : -s.wheelbase / 2;
        const float r = ArchRadius(), away = std::abs(z - axle);
        const float arch = inArch ? s.wheelRadius + std::sqrt(std::max(r * r - away * away, 0.0f)) : floor;
        const float flare = s.flare * Clamp01(1.35f - away / r);
        const float shoulder = std::min(std::max(s.shoulder, arch + 0.03f), top - 0.09f);
        const float side = std::max(arch + 0.015f, LerpUnclamped(floor, shoulder, 0.42f));
        const float housing = half - s.wheelWidth - 0.09f;
        if (!m_isNear)
            return {z, {{0, floor}, {half, floor}, {half, floor}, {half, floor}, {half, shoulder}, {half - 0.08f, top}, {0, top + 0.02f}}};
        return {z, {{0, floor},
                    {housing, floor},
                    {housing, arch},
                    {half + flare - 0.035f, arch},
                    {half + flare, std::min(side, shoulder - 0.01f)},
                    {half + flare * 0.5f, shoulder},
                    {half - 0.045f, top - 0.05f},
                    {half - 0.13f, top},
                    {0, top + 0.025f}}};
    }

    const CarShape& m_shape;
    bool m_isNear;
};

// The cabin: a loft whose faces are glass between the pillars

class Cabin
{
public:
    Cabin(const CarShape& shape, CarDetail detail) : m_shape(shape), m_isNear(detail == CarDetail::Near) {}

    void AddTo(BodyBuilder& builder) const
    {
        const std::vector<float> places = Places();
        std::vector<Section> sections;
        for (const float z : places)
            sections.push_back(At(z));
        AddLoft(builder, sections, [&](size_t section, size_t point) -> std::pair<CarPart, Color32>
        {
            const float z = (places[section] + places[section + 1]) / 2;
            const bool isScreen = (z > m_shape.roofFront + pillar && z < m_shape.windscreen - pillar * 1.5f) ||
                                  (z < m_shape.roofRear - pillar && z > m_shape.rearGlass + pillar * 1.5f);
            const bool isGlass = point == 4 ? isScreen : point == 1 && IsSideGlass(z);
            return isGlass ? std::pair(GlassPart, white) : std::pair(PaintPart, Shaded(point == 0 ? 0.8f : 1));
        });
    }

private:
    static constexpr float pillar = 0.055f;

    bool IsSideGlass(float z) const
    {
        if (!m_isNear)
            return !m_shape.sideGlass.empty() && z > m_shape.sideGlass.front().x && z < m_shape.sideGlass.back().y;
        return std::any_of(m_shape.sideGlass.begin(), m_shape.sideGlass.end(), [z](Vector2 window) { return z > window.x && z < window.y; });
    }

    std::vector<float> Places() const
    {
        const CarShape& s = m_shape;
        std::vector<float> places{s.rearGlass, s.roofRear, s.roofFront, s.windscreen};
        if (!m_isNear && !s.sideGlass.empty())                 // one long window is enough from afar
            places.insert(places.end(), {s.sideGlass.front().x, s.sideGlass.back().y});
        for (const Vector2& window : s.sideGlass)
            if (m_isNear)
                places.insert(places.end(), {window.x, window.y});
        if (m_isNear)
            for (const float z : {s.rearGlass + pillar * 1.5f, s.roofRear - pillar, s.roofFront + pillar, s.windscreen - pillar * 1.5f,
                                  (s.roofRear + s.roofFront) / 2})
                places.push_back(z);
        std::sort(places.begin(), places.end());
        places.erase(std::unique(places.begin(), places.end(), [](float a, float b) { return b - a < 0.012f; }), places.end());
        return places;
    }

    Section At(float z) const
    {
        const CarShape& s = m_shape;
        const float belt = Follow(s.top, z) - 0.01f;
        float up = 1;                          // share of the roof's height
        if (z > s.roofFront)
            up = (s.windscreen - z) / (s.windscreen - s.roofFront);
        else if (z < s.roofRear)
            up = (z - s.rearGlass) / (s.roofRear - s.rearGlass);
        up = Clamp01(up);
        const float half = s.width / 2 * Follow(s.plan, z) - 0.12f;
        const float roofHalf = std::min(s.width / 2 * s.roofWidth, half);
        const float middle = (s.roofRear + s.roofFront) / 2;
        const float arc = 0.025f * (1 - Square((z - middle) / (s.roofFront - s.roofRear + 0.01f)));    // the roof is a shallow curve
        const float top = LerpUnclamped(belt, s.roof - 0.03f + std::max(arc, 0.0f), up);
        const auto side = [&](float share) { return Vector2(LerpUnclamped(half, LerpUnclamped(half, roofHalf, up), share), LerpUnclamped(belt, top, share)); };
        const Vector2 edge = side(1);
        return {z, {side(0), side(0.1f), side(0.88f), edge, {edge.x - 0.07f, edge.y + 0.018f * up}, {0, edge.y + s.crown * up + 0.005f}}};
    }

    const CarShape& m_shape;
    bool m_isNear;
};

// Lies a few millimetres over the body; at.z lifts it over what lies there already.
void AddFlat(BodyBuilder& builder, const LowerBody& body, const CarExtra& extra, CarDetail detail, float side, CarPart part, Color32 color)
{
    const int across = detail == CarDetail::Near ? 4 : 1, up = detail == CarDetail::Near ? 2 : 1;
    const bool isNose = extra.on == "nose";
    const float out = (isNose ? 1.0f : -1.0f) * (0.012f + extra.at.z);
    Vector3 points[5][3];
    for (int i = 0; i <= across; ++i)
        for (int j = 0; j <= up; ++j)
        {
            const float narrower = j == up ? extra.slant : 1;
            const float x = extra.at.x + (float(i) / float(across) - 0.5f) * extra.size.x * narrower;
            const float y = extra.at.y + (float(j) / float(up) - 0.5f) * extra.size.y + x * std::tan(extra.turn.z * DegToRad) * (extra.at.x != 0);
            points[i][j] = {x * side, y + std::abs(out) * 0.6f, body.EndAt(x, y, isNose) + out};
        }
    const bool turned = isNose == (side > 0);
    for (int i = 0; i < across; ++i)
        for (int j = 0; j < up; ++j)
        {
            const Vector3 a = points[i][j], b = points[i][j + 1], c = points[i + 1][j + 1], d = points[i + 1][j];
            if (turned)
                builder.AddFace(part, d, c, b, a, color);
            else
                builder.AddFace(part, a, b, c, d, color);
        }
}

void AddExtras(BodyBuilder& builder, const CarShape& shape, CarDetail detail)
{
    const LowerBody body(shape, detail);
    for (const CarExtra& extra : shape.extras)
    {
        const float size = extra.size.x * extra.size.y + extra.size.y * extra.size.z + extra.size.z * extra.size.x;
        if (detail == CarDetail::Far && size < 0.12f && extra.part != "stopLight")
            continue;
        const CarPart part = extra.part == "paint" ? PaintPart : extra.part == "glass" ? GlassPart : extra.part == "stopLight" ? StopLightPart : TrimPart;
        const Color32 color = part == TrimPart || part == StopLightPart ? Color32(extra.color) : white;
        for (const float side : {1.0f, -1.0f})
        {
            if (side < 0 && extra.at.x == 0)
                break;
            if (!extra.on.empty())
            {
                AddFlat(builder, body, extra, detail, side, part, color);
                continue;
            }
            const Vector3 turn(extra.turn.x, extra.turn.y * side, extra.turn.z * side);
            builder.AddBox(part, Pose({extra.at.x * side, extra.at.y, extra.at.z}, Euler(turn)), extra.size, extra.slant, color);
        }
    }
}
}

std::shared_ptr<Mesh> BuildCarBody(const CarShape& shape, CarDetail detail)
{
    BodyBuilder builder;
    LowerBody(shape, detail).AddTo(builder);
    if (shape.roof > 0)
        Cabin(shape, detail).AddTo(builder);
    AddExtras(builder, shape, detail);
    return builder.Build(36);
}

std::shared_ptr<Mesh> BuildWheel(const CarShape& shape, CarDetail detail)
{
    BodyBuilder builder;
    const int sides = detail == CarDetail::Near ? 14 : 7;
    const float r = shape.wheelRadius, half = shape.wheelWidth / 2, rim = r * 0.68f;
    constexpr Color32 rubber{30, 30, 32}, metal{186, 188, 194}, hub{96, 97, 102};
    const auto at = [&](float radius, float x, float turn) { return Vector3(x, std::cos(turn) * radius, std::sin(turn) * radius); };
    for (int i = 0; i < sides; ++i)
    {
        const float a = float(i) / float(sides) * 2 * Pi, b = float(i + 1) / float(sides) * 2 * Pi;
        const auto ring = [&](float r1, float x1, float r2, float x2, Color32 color)     // from the inside to the outside
        {
            builder.AddFace(TrimPart, at(r1, x1, a), at(r1, x1, b), at(r2, x2, b), at(r2, x2, a), color);
        };
        ring(r, -half, r, half * 0.8f, rubber);
        if (detail == CarDetail::Far)
        {
            ring(r, half * 0.8f, 0, half, hub);
            continue;
        }
        ring(r, half * 0.8f, rim, half, rubber);
        ring(rim, half, rim * 0.96f, half * 0.3f, metal);
        ring(rim * 0.96f, half * 0.3f, 0, half * 0.3f, dark);
    }
    if (detail == CarDetail::Near)
        for (int i = 0; i < shape.spokes; ++i)
        {
            const float turn = float(i) / float(shape.spokes) * 360;
            const Matrix4 spoke = Pose({}, Euler(turn, 0, 0)) * Pose({half * 0.72f, rim * 0.52f, 0}, {});
            builder.AddBox(TrimPart, spoke, {half * 0.4f, rim * 0.94f, rim * (shape.spokes > 6 ? 0.16f : 0.26f)}, 0.75f, metal);
        }
    return builder.Build(40);
}
