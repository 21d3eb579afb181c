/*
 * Turns characters into glyphs with HarfBuzz, and glyphs or icons into grey pictures with
 * FreeType. ShapeRun cuts a text into stretches of one typeface and shapes each; the GlyphShape of
 * a result later goes to RasterGlyph, which makes its picture at a size in pixels. Both take their
 * typefaces from the one Fonts object, which opens a file when it is first asked for. FreeType's
 * library and stroker and the HarfBuzz buffer are shared without a lock, so calls must not
 * overlap.
 */
#include "engine/ui/text/Fonts.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/ui/Icons.h"
#include <ft2build.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace
{
struct FontFile
{
    const char* name;
    const char* folder;                // of Debian, where content/Fonts has none
    const char* package;
    bool bold = false;
};

// In the order in which they are asked for a character.
const FontFile fontFiles[] = {
    {"Play-Regular.ttf", "/usr/share/fonts/truetype/play", "fonts-play"},
    {"Play-Bold.ttf", "/usr/share/fonts/truetype/play", "fonts-play", true},
    {"NotoSans-Regular.ttf", "/usr/share/fonts/truetype/noto", "fonts-noto-core"},
    {"NotoSans-Bold.ttf", "/usr/share/fonts/truetype/noto", "fonts-noto-core", true},
    {"NotoSansSymbols-Regular.ttf", "/usr/share/fonts/truetype/noto", "fonts-noto-core"},
    {"NotoSansSymbols2-Regular.ttf", "/usr/share/fonts/truetype/noto", "fonts-noto-core"},
};
constexpr int faceCount = int(std::size(fontFiles));

// Open sets shapes and font together or leaves both null, so a test of either tells whether the
// file could be used.
struct Face
{
    // Neither library copies them, so the string must stay unchanged and in place while shapes and
    // font are in use.
    std::string bytes;                 // of the file: both libraries read from it
    FT_Face shapes = nullptr;
    hb_font_t* font = nullptr;
    float unitsPerSize = 1000;
};

std::optional<std::string> ReadFontFile(const FontFile& file)
{
    if (auto bytes = ReadFile(GetFolders().content / "Fonts" / file.name))
        return bytes;
    return ReadFile(std::filesystem::path(file.folder) / file.name);
}

class Fonts
{
public:
    static Fonts& Get()
    {
        static Fonts& fonts = *new Fonts;                    // never destroyed: static objects may draw text to the end
        return fonts;
    }

    Fonts()
    {
        if (FT_Init_FreeType(&m_library) != 0)
            throw std::runtime_error("FreeType does not start");
        FT_Stroker_New(m_library, &m_stroker);
    }

    // Read when it is first needed; without shapes when it is missing.
    const Face& At(int index)
    {
        Face& face = m_faces[size_t(index)];
        // Marked before the attempt, so a missing or damaged file is tried once and not again for
        // each character.
        if (!std::exchange(m_opened[size_t(index)], true))
            Open(face, fontFiles[index]);
        return face;
    }

    bool Has(int index, char32_t character)
    {
        hb_codepoint_t glyph = 0;
        const Face& face = At(index);
        return face.font && hb_font_get_nominal_glyph(face.font, character, &glyph);
    }

    // Asks the faces of the wanted weight in the order of the table, then the others: for bold 1
    // and 3, then 0, 2, 4 and 5.
    int FaceFor(char32_t character, bool bold)
    {
        for (int i = 0; i < faceCount; ++i)
            if (fontFiles[i].bold == bold && Has(i, character))
                return i;
        for (int i = 0; i < faceCount; ++i)                  // rather the wrong weight than nothing
            if (fontFiles[i].bold != bold && Has(i, character))
                return i;
        // Places of the two NotoSans files in fontFiles; they must follow when the table changes
        // its order.
        return bold ? 3 : 2;                                 // whose sign for what it lacks can be seen
    }

    FT_Library library() const { return m_library; }
    FT_Stroker stroker() const { return m_stroker; }

private:
    void Open(Face& face, const FontFile& file)
    {
        std::optional<std::string> bytes = ReadFontFile(file);
        if (!bytes)
            return LogOnce(LogLevel::Error, fmt::format("The typeface {} is missing: install the package {}", file.name, file.package));
        face.bytes = std::move(*bytes);
        const auto* data = reinterpret_cast<const FT_Byte*>(face.bytes.data());
        if (FT_New_Memory_Face(m_library, data, FT_Long(face.bytes.size()), 0, &face.shapes) != 0)
            return LogOnce(LogLevel::Error, fmt::format("The typeface {} is damaged: install the package {} again", file.name, file.package));
        hb_blob_t* blob = hb_blob_create(face.bytes.data(), unsigned(face.bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
        hb_face_t* tables = hb_face_create(blob, 0);
        face.font = hb_font_create(tables);                  // measures in the file's own units
        face.unitsPerSize = float(hb_face_get_upem(tables));
        hb_face_destroy(tables);
        hb_blob_destroy(blob);
    }

    FT_Library m_library = nullptr;
    FT_Stroker m_stroker = nullptr;
    std::array<Face, faceCount> m_faces;
    std::array<bool, faceCount> m_opened{};
};

// Without this an accent such as U+0301 could be cut off from its letter, and HarfBuzz could not
// place it there.
bool StaysWithTheOneBefore(char32_t c)   // marks, joiners, spaces: they never change the typeface
{
    return c <= ' ' || c == 0xA0 || c == 0xAD || (c >= 0x300 && c <= 0x36F) || (c >= 0x2000 && c <= 0x200F) || c == 0x202F || c == 0xFE0F;
}

void ShapeWithFace(std::u32string_view characters, int begin, int end, int faceIndex, std::vector<RunGlyph>& glyphs)
{
    const Face& face = Fonts::Get().At(faceIndex);
    if (!face.font)
        return;
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    const auto* text = reinterpret_cast<const uint32_t*>(characters.data());
    // Given the whole text and a range, HarfBuzz counts clusters from the start of the text: with
    // begin 5 the first character has cluster 5, as RunGlyph::character needs it.
    hb_buffer_add_utf32(buffer, text, int(characters.size()), unsigned(begin), end - begin);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(face.font, buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    // After shaping, codepoint holds the glyph's index in the file. A ligature is one glyph with
    // the cluster of its first character, so glyphs and characters need not match in number.
    for (unsigned i = 0; i < count; ++i)
        glyphs.push_back({.shape = {.index = infos[i].codepoint, .face = uint8_t(faceIndex)},
                          .character = int(infos[i].cluster),
                          .advance = float(places[i].x_advance) / face.unitsPerSize,
                          .offset = Vector2(places[i].x_offset, places[i].y_offset) / face.unitsPerSize});
}

// Outlines

constexpr float fixedPoint = 64;       // FreeType's parts of a pixel

// Icons count y downward, FreeType upward, hence the flip: at size 32 a point with y = 0 lands at
// 32 * 64 = 2048, the top edge.
FT_Vector IconPoint(Vector2 point, float size)
{
    const float scale = size / IconGrid * fixedPoint;
    return {FT_Pos(std::lround(point.x * scale)), FT_Pos(std::lround((IconGrid - point.y) * scale))};
}

// FreeType passes over steps of less than two of its parts, and overwrites foreign memory when nothing else is in a path.
bool IsTooSmallToStroke(const std::vector<FT_Vector>& points)
{
    // A path with no point or a single one has no step either, so StrokePath returns before it
    // takes points[0] of an empty list.
    const auto isStep = [](FT_Vector a, FT_Vector b) { return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)) >= 2; };
    return std::ranges::adjacent_find(points, isStep) == points.end();
}

void StrokePath(FT_Stroker stroker, const IconPath& path, float size)
{
    std::vector<FT_Vector> points;
    for (const Vector2& point : path.points)
        points.push_back(IconPoint(point, size));
    if (IsTooSmallToStroke(points))
        return;
    FT_Stroker_BeginSubPath(stroker, &points[0], !path.closed);
    // After the start point each curve takes two controls and an end: 7 points make two curves, at
    // i = 1 and 4.
    for (size_t i = 1; i + 2 < points.size(); i += 3)
        FT_Stroker_CubicTo(stroker, &points[i], &points[i + 1], &points[i + 2]);
    FT_Stroker_EndSubPath(stroker);
}

// The counts in value start at 0, and whoever fills it moves them on. FreeType's export doesn't
// check the room, so points and contours must be counted beforehand.
class GlyphLines                        // owns its memory, unlike FreeType's
{
public:
    GlyphLines(int points, int contours) : m_points(size_t(points)), m_tags(size_t(points)), m_contours(size_t(contours))
    {
        value.points = m_points.data();
        value.tags = m_tags.data();
        value.contours = m_contours.data();
        value.flags = FT_OUTLINE_OVERLAP;
    }
    GlyphLines(const GlyphLines&) = delete;

    FT_Outline value{};

private:
    std::vector<FT_Vector> m_points;
    std::vector<char> m_tags;
    std::vector<short> m_contours;
};

// Widens the outline's box to whole pixels and fills it: xMin = -70 and xMax = 130 parts give left
// = -2 and a width of 5. The outline is moved in place. One without points, such as a space, gives
// an empty picture.
GlyphPicture Raster(FT_Outline& outline)
{
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    GlyphPicture picture;
    picture.left = int(std::floor(float(box.xMin) / fixedPoint));
    picture.bottom = int(std::floor(float(box.yMin) / fixedPoint));
    picture.width = int(std::ceil(float(box.xMax) / fixedPoint)) - picture.left;
    picture.height = int(std::ceil(float(box.yMax) / fixedPoint)) - picture.bottom;
    if (outline.n_points == 0 || picture.width <= 0 || picture.height <= 0)
        return {};
    picture.coverage.resize(size_t(picture.width) * size_t(picture.height));
    FT_Outline_Translate(&outline, -picture.left * int(fixedPoint), -picture.bottom * int(fixedPoint));
    FT_Bitmap bitmap{};
    bitmap.width = unsigned(picture.width);
    bitmap.rows = unsigned(picture.height);
    bitmap.pitch = -picture.width;     // the bottom row first
    bitmap.buffer = picture.coverage.data();
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    bitmap.num_grays = 256;
    FT_Outline_Get_Bitmap(Fonts::Get().library(), &outline, &bitmap);
    return picture;
}

// The glyph grown by the width on all sides.
GlyphPicture RasterGrown(FT_Outline& outline, float width)
{
    FT_Stroker stroker = Fonts::Get().stroker();
    // Setting the stroker also drops the paths of the call before.
    FT_Stroker_Set(stroker, FT_Fixed(width * fixedPoint), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    if (FT_Stroker_ParseOutline(stroker, &outline, false) != 0)
        return {};
    // Which border is outside depends on the direction of the file's contours. Filled, the outer
    // border covers the glyph too, so the picture holds both.
    const FT_StrokerBorder outside = FT_Outline_GetOutsideBorder(&outline);
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetBorderCounts(stroker, outside, &points, &contours);
    GlyphLines grown{int(points), int(contours)};
    FT_Stroker_ExportBorder(stroker, outside, &grown.value);
    return Raster(grown.value);
}

GlyphPicture RasterIcon(int icon, float size, float shift, float outline)
{
    const IconShape& shape = GetIconShape(icon);
    FT_Stroker stroker = Fonts::Get().stroker();
    const float width = IconLineWidth * size / IconGrid / 2 + outline;
    FT_Stroker_Set(stroker, FT_Fixed(width * fixedPoint), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    for (const IconPath& line : shape.lines)
        StrokePath(stroker, line, size);
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetCounts(stroker, &points, &contours);
    size_t areaPoints = 0;
    for (const IconPath& area : shape.areas)
        areaPoints += area.points.size();
    GlyphLines whole{int(points + areaPoints), int(contours + shape.areas.size())};
    // Must come before the areas: it moves the counts on, and they are appended behind the
    // strokes.
    FT_Stroker_Export(stroker, &whole.value);
    for (const IconPath& area : shape.areas)
    {
        for (size_t i = 0; i < area.points.size(); ++i)
        {
            whole.value.points[whole.value.n_points] = IconPoint(area.points[i], size);
            // Points 0, 3, 6 and so on lie on the curve, the two between are its controls.
            whole.value.tags[whole.value.n_points++] = i % 3 == 0 ? FT_CURVE_TAG_ON : FT_CURVE_TAG_CUBIC;
        }
        // A contour is noted by its last point: an area of 7 points behind 20 of the strokes ends
        // at 26.
        whole.value.contours[whole.value.n_contours++] = short(whole.value.n_points - 1);
    }
    FT_Outline_Translate(&whole.value, FT_Pos(shift * fixedPoint), 0);
    return Raster(whole.value);
}
}

// Each stretch is shaped by itself, so there is no kerning between two of them. If the letters
// have one face and a star another, "a *b" with that star gives three: "a " with its space, the
// star, and "b".
std::vector<RunGlyph> ShapeRun(std::u32string_view characters, bool bold)
{
    std::vector<RunGlyph> glyphs;
    glyphs.reserve(characters.size());
    const int count = int(characters.size());
    for (int begin = 0, end; begin < count; begin = end)
    {
        const int face = Fonts::Get().FaceFor(characters[size_t(begin)], bold);
        for (end = begin + 1; end < count; ++end)
        {
            const char32_t next = characters[size_t(end)];
            if (!StaysWithTheOneBefore(next) && Fonts::Get().FaceFor(next, bold) != face)
                break;
        }
        ShapeWithFace(characters, begin, end, face, glyphs);
    }
    return glyphs;
}

// Measured once from the first file of the table; if that can't be opened, the values in
// FontMetrics stay for good.
const FontMetrics& GetFontMetrics()
{
    static const FontMetrics metrics = []
    {
        FontMetrics found;
        const Face& face = Fonts::Get().At(0);
        if (!face.shapes)
            return found;
        found.ascent = float(face.shapes->ascender) / face.unitsPerSize;
        found.descent = -float(face.shapes->descender) / face.unitsPerSize;
        hb_codepoint_t glyph = 0;
        hb_glyph_extents_t extents;
        if (hb_font_get_nominal_glyph(face.font, 'H', &glyph) && hb_font_get_glyph_extents(face.font, glyph, &extents))
            found.capitals = float(extents.y_bearing) / face.unitsPerSize;
        return found;
    }();
    return metrics;
}

GlyphPicture RasterGlyph(const GlyphShape& shape, float size, float shift, float outline)
{
    if (shape.face == GlyphShape::Icon)
        return RasterIcon(int(shape.index), size, shift, outline);
    const Face& face = Fonts::Get().At(shape.face);
    // At 72 dots per inch a point is a pixel, so the size counts in pixels; a width of 0 means the
    // same as the height.
    if (!face.shapes || FT_Set_Char_Size(face.shapes, 0, FT_F26Dot6(std::lround(size * fixedPoint)), 72, 72) != 0)
        return {};
    // Light hinting puts base line and capitals on whole rows of pixels and leaves the widths alone.
    if (FT_Load_Glyph(face.shapes, shape.index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0)
        return {};
    // The slot's own outline, changed in place below; the next FT_Load_Glyph writes it anew, so
    // nothing carries over.
    FT_Outline& lines = face.shapes->glyph->outline;
    if (shape.slanted)
    {
        // In 16.16 fixed point: 0x3000 is 0.1875, so a point 16 pixels above the base line moves 3
        // to the right.
        const FT_Matrix slant{0x10000, 0x3000, 0, 0x10000};
        FT_Outline_Transform(&lines, &slant);
    }
    FT_Outline_Translate(&lines, FT_Pos(shift * fixedPoint), 0);
    return outline > 0 ? RasterGrown(lines, outline) : Raster(lines);
}
