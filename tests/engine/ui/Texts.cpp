/*
 * Checks how texts become glyphs and how these are laid out in a room, without a screen or a
 * canvas. Most results are compared by glyph numbers: the expected text is shaped as well, and its
 * numbers must match those of the text under test. The widths of rooms are mostly measured from
 * sample texts, so the cases need no numbers that depend on the typeface.
 */
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/Text.h"
#include <doctest/doctest.h>
#include <filesystem>

namespace
{
// Rich text is off, so tags in an expected text count as letters. Spaces are left out, as they are
// among the placed glyphs of a layout.
std::vector<uint32_t> ShapesOf(std::string_view text)        // of what is visible
{
    std::vector<uint32_t> shapes;
    for (const TextGlyph& glyph : ShapeText(text, {.richText = false}).glyphs)
        if (!glyph.isSpace)
            shapes.push_back(glyph.shape.index);
    return shapes;
}

// A glyph with another y than the one before starts a new line. Glyphs stand below the top, at
// negative y, so the initial 1 differs from the first and lines.back() has a line to add to. Empty
// lines have no glyphs and do not show up.
std::vector<std::vector<uint32_t>> ShapesOfLines(const TextLayout& layout)
{
    std::vector<std::vector<uint32_t>> lines;
    float y = 1;
    for (const PlacedGlyph& placed : layout.glyphs)
    {
        if (placed.place.y != std::exchange(y, placed.place.y))
            lines.emplace_back();
        lines.back().push_back(placed.glyph.shape.index);
    }
    return lines;
}

TextLayout LayOut(std::string_view text, const TextStyle& style, Vector2 room)
{
    return LayOutText(ShapeText(text, style), style, room);
}
}

TEST_CASE("an endless text costs no more than a long one")
{
    CHECK(ShapeText(std::string(1'000'000, 'x'), {}).glyphs.size() == longestText);
}

TEST_CASE("texts break into lines")
{
    // The room is as wide as the third text, often one letter more than may fit: "One two thre"
    // has no place for all of "three", which goes to the next line. With "Wait 30 00" a break
    // inside the number would leave "Wait 30" on the first line; the number moves down whole
    // instead.
    const struct { std::string_view name, text, widest; std::vector<std::string_view> lines; } cases[] = {
        {"between words", "One two three four", "One two thre", {"One two", "three four"}},
        {"where the text says", "One\ntwo\n\nthree", "One two three", {"One", "two", "three"}},
        {"never at a hard space", "Wait 30\u00A0000 coins", "Wait 30 00", {"Wait", "30\u00A0000", "coins"}},
        {"never within a number", "Wait 30 000 coins", "Wait 30 00", {"Wait", "30 000", "coins"}},
        {"a dash stays with the word before it", "Техас — это там", "Техас — э", {"Техас —", "это там"}},
        {"after a hyphen", "Kraftfahrzeug-Haftpflicht", "Kraftfahrzeug-H", {"Kraftfahrzeug-", "Haftpflicht"}},
        {"a minus stays with its number", "Now -15 less", "Now -1", {"Now", "-15", "less"}},
        {"at a soft hyphen, which shows then", "Höchst\u00ADgeschwindig\u00ADkeit", "Höchstgeschwindig-", {"Höchstgeschwindig-", "keit"}},
        {"a soft hyphen does not show within a line", "Höchst\u00ADtempo", "Höchsttempo!", {"Höchsttempo"}},
        {"a word wider than the room is cut", "Rindfleisch", "Rindfl", {"Rindfl", "eisch"}},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const TextStyle style{.fontSize = 20};
        const float width = MeasureText(c.widest, style.fontSize).x;
        std::vector<std::vector<uint32_t>> expected;
        for (const std::string_view line : c.lines)
            expected.push_back(ShapesOf(line));
        CHECK(ShapesOfLines(LayOut(c.text, style, {width, 500})) == expected);
    }
}

TEST_CASE("tags that are none are text")
{
    // An opening tag with a bad value, such as a colour of four digits or a size of 0, is shown as
    // text. A closing tag of a known name vanishes even if nothing is open.
    const struct { std::string_view text, shows; } cases[] = {
        {"<b>bold</b> <i>slanted</i>", "bold slanted"},
        {"<color=#f79605>4.5</color>", "4.5"},
        {"<color=#f796>4.5</color>", "<color=#f796>4.5"},
        {"1 < 2, 3 > 2", "1 < 2, 3 > 2"},
        {"<Nick> won</b></size>", "<Nick> won"},
        {"<size=0>x</size>", "<size=0>x"},
    };
    for (const auto& c : cases)
    {
        INFO(c.text);
        std::vector<uint32_t> shapes;
        for (const TextGlyph& glyph : ShapeText(c.text, {}).glyphs)
            if (!glyph.isSpace && glyph.shape.face == 0)
                shapes.push_back(glyph.shape.index);
        if (c.text.starts_with("<b>"))     // Play Bold has other numbers
            CHECK(ShapeText(c.text, {}).glyphs.size() == c.shows.size());
        else
            CHECK(shapes == ShapesOf(c.shows));
    }
}

TEST_CASE("tags colour what they enclose")
{
    // Colours nest: after the inner tag closes, d is red again, and after the outer one e has
    // none. The sprite's colour is its own. The last two digits are alpha, 80 being 128 of 255.
    const ShapedText text = ShapeText("a<color=#ff0000>b<color=#00ff0080>c</color>d</color>e<sprite name=\"star\" color=#0000ff>", {});
    REQUIRE(text.glyphs.size() == 6);
    const std::optional<Color> none, red = Color{1, 0, 0}, green = Color{0, 1, 0, 128 / 255.0f}, blue = Color{0, 0, 1};
    const std::optional<Color> expected[] = {none, red, green, red, none, blue};
    for (size_t i = 0; i < 6; ++i)
        CHECK(text.glyphs[i].color == expected[i]);
    CHECK(text.glyphs[5].sprite);
}

TEST_CASE("damaged UTF-8 shows as replacement characters")
{
    // In turn: a sequence that breaks off, a byte that UTF-8 does not use, a zero in two bytes
    // instead of one, half of a surrogate pair, and a number above 10FFFF. How many replacement
    // characters follow the a is left open.
    for (const std::string_view text : {"a\xC3", "a\xFF", "a\xC0\x80", "a\xED\xA0\x80", "a\xF4\x90\x80\x80"})
    {
        const ShapedText shaped = ShapeText(text, {});
        REQUIRE(shaped.glyphs.size() >= 2);
        CHECK(shaped.glyphs[1].shape == ShapeText("\uFFFD", {}).glyphs[0].shape);
    }
}

TEST_CASE("a text that does not fit")
{
    const std::string_view text = "Rally through the night";
    const float size = 30;
    const Vector2 whole = MeasureText(text, size);
    SUBCASE("shrinks until it does")
    {
        const TextStyle style{.fontSize = size, .smallestSize = 10, .wraps = false};
        const TextLayout layout = LayOut(text, style, {whole.x / 2, 100});
        // Half the width needs about half the size, 15. The lower bound of 0.48 * 30 = 14.4 keeps
        // it from shrinking much further than it must. With a width of 1 it stops at the smallest
        // size, though the text still does not fit.
        CHECK(layout.size.x <= whole.x / 2 * 1.001f);
        CHECK(layout.fontSize > size * 0.48f);
        CHECK(LayOut(text, style, {whole.x, 100}).fontSize == size);
        CHECK(LayOut(text, style, {1, 100}).fontSize == doctest::Approx(10).epsilon(0.02));
    }
    SUBCASE("ends with dots, without a space before them")
    {
        const TextStyle style{.fontSize = size, .wraps = false, .overflow = TextOverflow::Ellipsis};
        const TextLayout layout = LayOut(text, style, {MeasureText("Rally …", size).x, 100});
        CHECK(ShapesOfLines(layout)[0] == ShapesOf("Rally…"));
    }
    SUBCASE("loses the lines that have no room")
    {
        const TextStyle style{.fontSize = size, .overflow = TextOverflow::Ellipsis};
        // The height of 33 has room for one line of size 30, while the text needs two at this
        // width.
        const TextLayout layout = LayOut(text, style, {MeasureText("Rally through", size).x, size * 1.1f});
        CHECK(layout.lineCount == 1);
        CHECK(ShapesOfLines(layout)[0].back() == ShapesOf("…")[0]);
    }
}

TEST_CASE("a measured text counts its last space and takes tags as they are")
{
    CHECK(MeasureText("a ", 20).x > MeasureText("a", 20).x);
    // Were the tag obeyed, only a single bold letter would be measured.
    CHECK(MeasureText("<b>a", 20).x > 2 * MeasureText("a", 20).x);
}

TEST_CASE("capitals stand in the middle of a label")
{
    const float height = 100, size = 40;
    const TextLayout layout = LayOut("H", {.fontSize = size}, {200, height});
    // The glyph's y is its baseline, counted from the top and negative. If capitals were 0.7 of
    // the size, they would be 28 high, and a baseline at -64 would leave 100 - 64 = 36 below and
    // 64 - 28 = 36 above.
    const float below = height + layout.glyphs[0].place.y, above = -layout.glyphs[0].place.y - GetFontMetrics().capitals * size;
    CHECK(below == doctest::Approx(above));
}

TEST_CASE("what Play lacks comes from another typeface")
{
    const ShapedText text = ShapeText("A★Ж", {});
    REQUIRE(text.glyphs.size() == 3);
    CHECK(text.glyphs[0].shape.face == text.glyphs[2].shape.face);
    CHECK(text.glyphs[1].shape.face != text.glyphs[0].shape.face);
    // Glyph 0 of a typeface is the sign for a missing character.
    CHECK(text.glyphs[1].shape.index != 0);
}

TEST_CASE("an icon can be drawn in any size, also where its lines are shorter than a part of a pixel")
{
    for (const auto& file : std::filesystem::directory_iterator(GetFolders().content / "Icons"))
    {
        if (file.is_directory())
            continue;
        CAPTURE(file.path().stem().string());
        const auto icon = LoadIcon("Icons/" + file.path().stem().string());
        REQUIRE(icon);
        const GlyphShape shape{.index = uint32_t(icon->icon), .face = GlyphShape::Icon};
        // The small sizes only have to come back from the call; a picture is demanded at 24 alone.
        for (const float size : {0.05f, 0.3f, 1.0f, 2.0f, 5.0f})
            RasterGlyph(shape, size, 0, 0);
        CHECK(RasterGlyph(shape, 24, 0, 0).width > 0);
    }
}
