/*
 * Paints a sign into a picture in memory, mark after mark, so that later marks cover earlier ones.
 * A mark is either text, which goes through SignPainter::Write, or a shape, which PolygonsOf turns
 * into polygons for Fill. Both end in Blend, which mixes a color into one pixel by the share of it
 * that is covered and ignores what lies outside the picture. Coordinates run down from the top
 * until Blend turns them over for storage.
 */
#include "track/seasons/Signs.h"
#include "engine/ui/Icons.h"
#include "engine/ui/text/Fonts.h"
#include "engine/ui/text/TextLayout.h"
#include "engine/ui/text/TextTags.h"
#include <fmt/format.h>

namespace
{
using Polygon = std::vector<Vector2>;

// The points are a start followed by three for each cubic curve, whose last one also starts the
// next curve. Seven points are two curves and give 1 + 2 * 8 = 17 corners. The path must have at
// least one point.
Polygon Flatten(const IconPath& path)
{
    constexpr int steps = 8;
    Polygon polygon{path.points.front()};
    for (size_t i = 0; i + 3 < path.points.size(); i += 3)
        for (int step = 1; step <= steps; ++step)
        {
            const float t = float(step) / steps, u = 1 - t;
            const Vector2* p = &path.points[i];
            polygon.push_back(p[0] * (u * u * u) + p[1] * (3 * u * u * t) + p[2] * (3 * u * t * t) + p[3] * (t * t * t));
        }
    return polygon;
}

// x and y of the disc are its middle, z is its radius. The first corner is not repeated at the
// end, because Crossings joins the last one to it.
Polygon Circle(Vector3 disc)
{
    constexpr int sides = 40;
    Polygon polygon;
    for (int i = 0; i < sides; ++i)
    {
        const float angle = float(i) * 2 * Pi / sides;
        polygon.push_back(Vector2(disc) + Vector2(std::cos(angle), std::sin(angle)) * disc.z);
    }
    return polygon;
}

class SignPainter                              // y runs down
{
public:
    explicit SignPainter(Picture& picture) : m_picture(picture) {}

    // Where polygons overlap they leave a hole.
    void Fill(const std::vector<Polygon>& polygons, Vector2 shift, Color32 color)
    {
        constexpr int lines = 4;               // through each row of pixels, for smooth edges
        // The range starts from a real point, so that zero does not slip into it. This needs a
        // first polygon with at least one corner.
        RangeF rows(polygons.front().front().y, polygons.front().front().y);
        for (const Polygon& polygon : polygons)
            for (const Vector2& point : polygon)
                rows.Add(point.y);
        std::vector<float> cover;
        for (int y = int(rows.min + shift.y); y <= int(rows.max + shift.y); ++y)
        {
            cover.assign(size_t(m_picture.width), 0);
            for (int line = 0; line < lines; ++line)
            {
                // The lines run at 1/8, 3/8, 5/8 and 7/8 of the pixel row. The polygons stay
                // unshifted, so the shift is taken off the line here and added to x below.
                const std::vector<float> edges = Crossings(polygons, float(y) + (float(line) + 0.5f) / lines - shift.y);
                // Sorted crossings pair up as entry and exit, over all polygons together. That is
                // what makes an inner outline a hole.
                for (size_t i = 0; i + 1 < edges.size(); i += 2)
                {
                    const float from = std::max(edges[i] + shift.x, 0.0f);
                    const float to = std::min(edges[i + 1] + shift.x, float(m_picture.width));
                    // Each line adds a quarter of the width it covers in a pixel. A span from 2.25
                    // to 4.5 adds 0.75 / 4 to pixel 2, 1 / 4 to pixel 3 and 0.5 / 4 to pixel 4.
                    for (int x = int(from); float(x) < to; ++x)
                        cover[size_t(x)] += (std::min(to, float(x + 1)) - std::max(from, float(x))) / lines;
                }
            }
            for (int x = 0; x < m_picture.width; ++x)
                Blend(x, y, color, cover[size_t(x)]);
        }
    }

    // Words too long for the picture become smaller.
    void Write(const std::string& text, Vector2 middle, float height, Color32 color)
    {
        constexpr float air = 0.04f;           // share of the picture that stays free on either side
        const MarkedText marked = ReadTags(text, {});
        std::vector<RunGlyph> glyphs = ShapeRun(marked.characters, true);
        float length = 0;
        for (const RunGlyph& glyph : glyphs)
            length += glyph.advance;
        // Text is centred, so the nearer side decides the room. In a picture 200 wide with its
        // middle at 60, that is 2 * (60 - 8) = 104.
        const float width = float(m_picture.width), room = 2 * (std::min(middle.x, width - middle.x) - air * width);
        // The height asked for is that of capitals, while glyph advances are shares of the font
        // size, hence the two divisions.
        const float size = std::min(height / GetFontMetrics().capitals, room / length);
        // Computed again because the size may have shrunk; otherwise small text would not stand in
        // the middle vertically.
        height = size * GetFontMetrics().capitals;
        float x = middle.x - length * size / 2;
        for (RunGlyph& glyph : glyphs)
        {
            glyph.shape.slanted = marked.marks[size_t(marked.markOf[size_t(glyph.character)])].slanted;
            // The fraction of x goes into the raster and its whole part into `left`, so letters
            // keep their spacing to less than a pixel.
            const GlyphPicture shape = RasterGlyph(glyph.shape, size, x - std::floor(x), 0);
            const int left = int(std::floor(x)) + shape.left, bottom = int(middle.y + height / 2) - 1 - shape.bottom;
            // Coverage rows are taken from the bottom up, so a later row goes to a smaller y.
            for (int i = 0; i < int(shape.coverage.size()); ++i)
                Blend(left + i % shape.width, bottom - i / shape.width, color, float(shape.coverage[size_t(i)]) / 255);
            x += glyph.advance * size;
        }
    }

private:
    static std::vector<float> Crossings(const std::vector<Polygon>& polygons, float y)
    {
        std::vector<float> crossings;
        for (const Polygon& polygon : polygons)
            for (size_t i = 0; i < polygon.size(); ++i)
            {
                const Vector2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
                // An end exactly on the line counts as above it. An outline passing through a
                // corner there is thus counted once, a tip twice or not at all, and the number of
                // crossings stays even. Level edges never pass the test, so the division has no
                // zero below it.
                if ((a.y <= y) != (b.y <= y))
                    crossings.push_back(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y));
            }
        std::ranges::sort(crossings);
        return crossings;
    }

    void Blend(int x, int y, Color32 color, float cover)
    {
        if (cover <= 0 || x < 0 || y < 0 || x >= m_picture.width || y >= m_picture.height)
            return;
        // The picture is stored bottom row first: in one 64 high, y = 0 lands in row 63.
        Color32& pixel = m_picture.pixels[size_t((m_picture.height - 1 - y) * m_picture.width + x)];
        // Adding 0.5 rounds to the nearest value where the cast alone would cut off. Alpha is
        // mixed like the colors.
        const auto mix = [cover](uint8_t from, uint8_t to) { return uint8_t(Lerp(from, to, cover) + 0.5f); };
        pixel = {mix(pixel.r, color.r), mix(pixel.g, color.g), mix(pixel.b, color.b), mix(pixel.a, color.a)};
    }

    Picture& m_picture;
};

std::vector<Polygon> PolygonsOf(const SignMark& mark, const std::string& sign)
{
    // A disc with a radius wins over a path, which is then not parsed at all.
    if (mark.disc.z > 0)
        return {Circle(mark.disc)};
    const auto paths = ParseIconPath(mark.path);
    if (!paths || paths->empty())
        throw std::runtime_error(fmt::format("Sign {}: '{}' is no path", sign, mark.path));
    std::vector<Polygon> polygons;
    for (const IconPath& path : *paths)
        polygons.push_back(Flatten(path));
    return polygons;
}
}

Picture PaintSign(const SignRecipe& recipe)
{
    Color32 clear = recipe.marks.empty() ? Color() : recipe.marks.front().color;       // it shows at the edges of a far sign
    clear.a = 0;
    Picture picture{recipe.width, recipe.height, std::vector<Color32>(size_t(recipe.width * recipe.height), clear)};
    SignPainter painter(picture);
    for (const SignMark& mark : recipe.marks)
    {
        Color32 color = mark.color;
        // Blend carries this zero into the picture: where a lit mark covers a pixel fully, its
        // color stands there with alpha 0, even over an opaque mark.
        if (mark.isLit)
            color.a = 0;                       // Wall.glsl
        if (!mark.text.empty())
            painter.Write(mark.text, mark.at, mark.height, color);
        else
            for (int i = 0; i < mark.count * mark.rows; ++i)
                painter.Fill(PolygonsOf(mark, recipe.name),
                             mark.step * float(i % mark.count) + mark.rowStep * float(i / mark.count), color);
    }
    return picture;
}
