#include "engine/render/Shadows.h"
#include "engine/render/DrawList.h"

namespace
{
struct Shadows
{
    std::shared_ptr<Texture> map;                  // as large as what throws them needs; its border is empty
    Matrix4 toMap;                                 // from the world, 0 to 1
    float depth = 1;                               // metres
    float strength = 0;                            // 0: there are none now
};
Shadows& shadows = *new Shadows;                   // never destroyed: it holds a texture

Quaternion ShadowsFall(const SceneLight& light)
{
    const Vector3 way = Normalize(light.sunDirection);
    if (-way.y >= std::sin(light.lowestShadowSun * DegToRad))
        return LookRotation(way);
    return Euler(light.lowestShadowSun, std::atan2(way.x, way.z) * RadToDeg, 0);
}

// Moves in whole pixels of the map, or edges would crawl while the camera drives.
Vector3 MiddleOf(const Camera& camera, Quaternion fromSun, float size, Vector2 pixels)
{
    const Vector3 forward = camera.transform().forward();
    const Vector3 wanted = camera.transform().position() + Normalize(Vector3(forward.x, 0, forward.z)) * size * 0.3f;
    const Vector2 pixel = Vector2(size, size) / pixels;
    const Vector3 seen = Inverse(fromSun) * wanted;
    return fromSun * Vector3(glm::round(Vector2(seen) / pixel) * pixel, seen.z);
}

// What the painter needs: twice as many as the map has. A low sun draws each pixel out over the ground: then there are more of them that way, and fewer across.
Vector2 MapSize(const SceneLight& light, Quaternion fromSun)
{
    const float length = std::sqrt(-(fromSun * Forward).y);
    return 2.0f * glm::round(std::clamp(float(light.shadowPixels), 16.0f, 2048.0f) * Vector2(length, 1 / length));
}

View SeenFromSun(const Camera& camera, const SceneLight& light, Quaternion fromSun, Vector2 pixels)
{
    const Vector3 middle = MiddleOf(camera, fromSun, light.shadowSize, pixels);
    Matrix4 flip;
    flip[2][2] = -1;
    View view{.view = flip * InverseOf(Pose(middle, fromSun)), .position = middle, .forward = fromSun * Forward};
    view.projection[0][0] = view.projection[1][1] = 2 / light.shadowSize;
    view.projection[2][2] = -1 / light.shadowSize;
    view.layers = light.shadowLayers;
    view.drawn = Drawn::ShadowCasters;
    view.coarsest = true;
    return view;
}

// Paints what stands in the sun's way, and how far from it. The card could do it too, but a driver without one would have to
// finish all that it still draws before it could look at such a map, several times a frame.
class MapPainter
{
public:
    static constexpr float farthest = 254;

    void Begin(int width, int height)
    {
        if (m_width != width || m_height != height)
        {
            m_width = width;
            m_height = height;
            m_nearest.assign(size_t(width) * size_t(height), nothing);
            m_columnCover = CoverAlong(width / 2);
            m_rowCover = CoverAlong(height / 2);
        }
        m_painted.assign(size_t(height / 2), {});
    }

    void Paint(const Mesh& mesh, int subMesh, const Matrix4& toMap)
    {
        const std::vector<uint32_t>& indices = mesh.subMeshes[size_t(subMesh)];
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
            Paint(TransformPoint(toMap, mesh.positions[indices[i]]), TransformPoint(toMap, mesh.positions[indices[i + 1]]),
                  TransformPoint(toMap, mesh.positions[indices[i + 2]]));
    }

    // The part with something in it, and an empty pixel around. Each pixel is the mean of four, or edges would have teeth. The sides
    // are odd: llvmpipe compiles all shaders anew when one becomes a power of two.
    std::shared_ptr<Texture> Take(Rect& part)
    {
        Span columns, rows;
        for (int y = 0; y < m_height / 2; ++y)
            if (const auto [first, last] = m_painted[size_t(y)]; first <= last)
            {
                columns.Add(first, last);
                rows.Add(y, y);
            }
        if (rows.first > rows.last)
            return nullptr;
        const int left = columns.first - 1, low = rows.first - 1, width = (columns.last - left + 2) | 1, height = (rows.last - low + 2) | 1;
        m_pixels.assign(size_t(2 * width * height), 0);
        for (int y = rows.first; y <= rows.last; ++y)
        {
            const auto [first, last] = m_painted[size_t(y)];
            const int count = last - first + 1;
            if (count <= 0)
                continue;
            uint8_t* lower = &m_nearest[size_t(2 * y * m_width + 2 * first)];
            Convert(lower, lower + m_width, &m_columnCover[size_t(first)], m_rowCover[size_t(y)],
                    &m_pixels[size_t(2 * ((y - low) * width + first - left))], count);
            std::fill_n(lower, 2 * count, nothing);
            std::fill_n(lower + m_width, 2 * count, nothing);
        }
        part = {2 * float(left), 2 * float(low), 2 * float(width), 2 * float(height)};
        return std::make_shared<Texture>(width, height, TextureOptions{.format = TextureFormat::Rg8}, std::as_bytes(std::span(m_pixels)));
    }

private:
    static constexpr uint8_t nothing = 255;

    struct Span                                    // of whole pixels
    {
        int first = INT_MAX, last = -1;
        void Add(int from, int to) { first = std::min(first, from), last = std::max(last, to); }
    };

    // Towards the map's edge a shadow fades, so that a car drives into it unnoticed.
    static std::vector<uint8_t> CoverAlong(int pixels)
    {
        std::vector<uint8_t> cover;
        for (int i = 0; i < pixels; ++i)
            cover.push_back(uint8_t(255 * (1 - glm::smoothstep(0.75f, 1.0f, std::abs((float(i) + 0.5f) / float(pixels) * 2 - 1)))));
        return cover;
    }

    // Each pixel has its cover, and its depth times that.
    static void Convert(const uint8_t* lower, const uint8_t* upper, const uint8_t* covers, uint8_t mostCover, uint8_t* pixels, int count)
    {
        constexpr uint64_t allNothing = ~uint64_t();
        for (int i = 0; i < count; ++i)
        {
            if (i + 4 <= count && std::memcmp(lower + 2 * i, &allNothing, 8) == 0 && std::memcmp(upper + 2 * i, &allNothing, 8) == 0)
            {
                i += 3;                                            // as most are
                continue;
            }
            int found = 0, depth = 0;
            for (const uint8_t nearest : {lower[2 * i], lower[2 * i + 1], upper[2 * i], upper[2 * i + 1]})
                if (nearest != nothing)
                {
                    ++found;
                    depth += nearest;
                }
            const int cover = std::min(covers[i], mostCover);
            pixels[2 * i] = uint8_t(cover * found / 4);
            pixels[2 * i + 1] = uint8_t(cover * depth / (4 * 255));
        }
    }

    void Paint(Vector3 a, Vector3 b, Vector3 c)
    {
        const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        if (area >= 0)                                     // what faces away from the sun lies behind something else
            return;
        for (Vector3* corner : {&a, &b, &c})
            corner->z = std::clamp(corner->z, 0.0f, farthest);
        const Vector3 low = glm::min(a, glm::min(b, c)), high = glm::max(a, glm::max(b, c));
        const int left = std::max(int(std::ceil(low.x - 0.5f)), 2), right = std::min(int(std::floor(high.x - 0.5f)), m_width - 3);
        const int bottom = std::max(int(std::ceil(low.y - 0.5f)), 2), top = std::min(int(std::floor(high.y - 0.5f)), m_height - 3);
        if (left > right || bottom > top)
            return;
        // How much of each corner a pixel has, and how that changes from pixel to pixel. Inside, all three are above 0.
        const Vector2 bStep = Vector2(c.y - a.y, a.x - c.x) / area, cStep = Vector2(a.y - b.y, b.x - a.x) / area;
        const float steps[] = {bStep.x, cStep.x, -bStep.x - cStep.x}, depthStep = bStep.x * (b.z - a.z) + cStep.x * (c.z - a.z);
        const float widths[] = {1 / steps[0], 1 / steps[1], 1 / steps[2]};
        for (int y = bottom; y <= top; ++y)
        {
            const Vector2 way(float(left) + 0.5f - a.x, float(y) + 0.5f - a.y);
            const float ofB = Dot(way, bStep), ofC = Dot(way, cStep), shares[] = {ofB, ofC, 1 - ofB - ofC};
            float first = 0, last = float(right - left);
            for (int i = 0; i < 3; ++i)
                if (steps[i] > 0)
                    first = std::max(first, -shares[i] * widths[i]);
                else if (steps[i] < 0)
                    last = std::min(last, -shares[i] * widths[i]);
                else if (shares[i] < 0)
                    last = -1;
            if (first > last)                              // maybe by more than an int holds
                continue;
            const int from = int(std::ceil(first)), to = int(std::floor(last));
            if (from > to)
                continue;
            const float depth = a.z + ofB * (b.z - a.z) + ofC * (c.z - a.z) + depthStep * float(from);
            PaintRow(&m_nearest[size_t(y * m_width + left + from)], to - from + 1, depth, depthStep);
            m_painted[size_t(y / 2)].Add((left + from) / 2, (left + to) / 2);
        }
    }

    // In 1/65536 of a depth, and sixteen pixels at once: of a loop whose length it knows the compiler makes a few instructions.
    static void PaintRow(uint8_t* nearest, int count, float depth, float change)
    {
        constexpr int atOnce = 16, one = 1 << 16;
        int here = int(depth * one);
        const int step = int(change * one);
        const auto paint = [&](int i) { nearest[i] = std::min(nearest[i], uint8_t((here + i * step) >> 16)); };
        for (; count >= atOnce; count -= atOnce, nearest += atOnce, here += atOnce * step)
            for (int i = 0; i < atOnce; ++i)
                paint(i);
        for (int i = 0; i < count; ++i)
            paint(i);
    }

    int m_width = 0, m_height = 0;                 // pixels, twice as many as the map has
    std::vector<uint8_t> m_nearest;                // to the sun
    std::vector<uint8_t> m_columnCover, m_rowCover;
    std::vector<Span> m_painted;                   // of each row of the map
    std::vector<uint8_t> m_pixels;                 // two bytes each
};
}

void DrawShadows(const Camera& camera)
{
    static DrawList& casters = *new DrawList;
    static MapPainter& painter = *new MapPainter;
    const SceneLight& light = Light();
    shadows.strength = 0;                          // while nobody is near
    if (light.shadowLayers && light.shadowStrength > 0 && Graphics::Session())
    {
        const Quaternion fromSun = ShadowsFall(light);
        const Vector3 pixels(MapSize(light, fromSun), MapPainter::farthest);
        const View view = SeenFromSun(camera, light, fromSun, Vector2(pixels) / 2.0f);
        const Matrix4 toPixels = Pose(pixels * 0.5f, {}, pixels * 0.5f) * view.projection * view.view;
        casters.Collect(view);
        painter.Begin(int(pixels.x), int(pixels.y));
        for (const DrawList::Seen& caster : casters.seen())
            painter.Paint(*caster.mesh, caster.subMesh, toPixels * *caster.place);
        Rect part;
        if (std::shared_ptr<Texture> map = painter.Take(part))
        {
            shadows = {std::move(map), Pose({-part.x / part.width, -part.y / part.height, 0}, {},
                                            {1 / part.width, 1 / part.height, 1 / pixels.z}) * toPixels,
                       light.shadowSize * 2, light.shadowStrength};
            ShaderGlobals().SetTexture("_NearShadows", shadows.map);
        }
    }
    SetGlobalKeyword("SHADOWS", light.shadowLayers != 0);          // also then, or the race would stand still for shaders without it
}

void ForgetShadows()
{
    shadows.strength = 0;
}

void SetShadows(FrameValues& values)
{
    constexpr float begin = 0.4f;                  // metres: a car must not darken itself
    const float share = begin / shadows.depth;
    values.shadowMatrix = Pose({0, 0, -share}, {}) * shadows.toMap;
    values.shadowRange = {share, 0, 0, 0};
    values.screen.w = shadows.strength;
}
