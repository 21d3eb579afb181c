/*
 * Turns text with tags into placed glyphs, in two stages. ShapeText reads characters and marks,
 * splits them into runs and shapes these into glyphs measured for font size 1. LayOutText then
 * picks the font size, divides the room by it, breaks and cuts lines in that measure, and
 * multiplies by the font size again as it places the glyphs. Lines refer to glyphs by index and to
 * a hyphen or ellipsis by pointer, so the ShapedText must outlive them. Places count from the
 * room's upper left corner, with y falling below 0.
 */
#include "engine/ui/TextLayout.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Painter.h"

namespace
{
// A sprite takes up one character of its own, so that characters and markOf stay equally long.
constexpr char32_t spriteCharacter = 0xFFFC, softHyphen = 0xAD;

// What tags say about a stretch of the text.
struct Mark
{
    bool bold = false, slanted = false;
    // A share of the font size, not units of the canvas.
    float size = 1;
    std::optional<Color> color;
    std::shared_ptr<const Sprite> sprite;
};

// Each entry of markOf is an index into marks, and neighbours under the same tags share one mark.
struct MarkedText
{
    std::u32string characters;
    std::vector<int> markOf;                                 // for each character
    std::vector<Mark> marks;
};

// One character of UTF-8 from the front of the text; what is damaged becomes the replacement character.
char32_t TakeCharacter(std::string_view& text)
{
    // Past the end this gives 0, which is no continuation byte, so a sequence that is cut short
    // counts as damaged.
    const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0u; };
    const unsigned first = byte(0);
    // Length 0 marks bytes that cannot begin a character: 0x80 to 0xBF only continue one, and 0xC0
    // and 0xC1 could only begin an overlong form.
    const size_t length = first < 0x80 ? 1 : first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC2 ? 2 : 0;
    // The bytes C3 A9 have length 2: C3 & 1F is 3, and the loop makes 3 << 6 | 29 = E9 (all in
    // hex), which is é.
    char32_t character = length == 1 ? first : first & (0x7Fu >> length);
    bool damaged = length == 0 || first > 0xF4;
    for (size_t i = 1; i < length && !damaged; ++i)
    {
        damaged = (byte(i) & 0xC0) != 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    // The least value that needs each length. E0 80 80 would decode to 0, which is below 0x800,
    // and so is refused.
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    damaged = damaged || character < smallest[length] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000);
    // Only one byte goes when damaged, so a good character right after it is still read: E2 41
    // gives the replacement character and then A. At least one byte is taken, so the reader's loop
    // comes to an end.
    text.remove_prefix(damaged ? 1 : length);
    return damaged ? 0xFFFD : character;
}

// The value of name=value or name="value" in a tag.
std::string_view Attribute(std::string_view tag, std::string_view name)
{
    const size_t found = tag.find(std::string(name) + "=");
    if (found == tag.npos)
        return {};
    std::string_view value = tag.substr(found + name.size() + 1);
    const bool quoted = value.starts_with('"');
    if (quoted)
        value.remove_prefix(1);
    // An unquoted value ends at a space, a quoted one at the next quote. If that is not found, the
    // value runs to the end of the tag.
    return value.substr(0, value.find(quoted ? '"' : ' '));
}

// Holds the state of the open tags while it walks through the text: bold and slanted are counted,
// colours and sizes are stacked, so that nested tags give back the outer value when they close.
// Good for one Read, which moves the result out.
class TagReader
{
public:
    MarkedText Read(std::string_view text, const TextStyle& style)
    {
        m_bold = style.bold;
        m_fontSize = style.fontSize;
        // The first mark must be there before any character, since Add points to the last mark and
        // AddSprite copies it.
        UpdateMark();
        while (!text.empty())
        {
            if (style.richText && text.front() == '<' && ReadTag(text))
                continue;
            const char32_t character = TakeCharacter(text);
            // Dropping the carriage return makes a break of two characters count as one line.
            if (character != '\r')
                Add(character == '\t' ? U' ' : character);
        }
        return std::move(m_result);
    }

private:
    void Add(char32_t character)
    {
        m_result.characters += character;
        m_result.markOf.push_back(int(m_result.marks.size()) - 1);
    }

    void UpdateMark()
    {
        Mark mark{.bold = m_bold || m_boldTags > 0, .slanted = m_slantedTags > 0};
        if (!m_sizes.empty())
            mark.size = m_sizes.back();
        if (!m_colors.empty())
            mark.color = m_colors.back();
        // A new mark is added and the last one left as it is, because earlier characters still
        // point to it.
        m_result.marks.push_back(mark);
    }

    // False when it is no tag but text.
    bool ReadTag(std::string_view& text)
    {
        // The closing bracket is looked for among the first 100 bytes only; a lone < with none so
        // near stays text.
        const size_t end = text.substr(0, 100).find('>');
        if (end == text.npos || !Apply(text.substr(1, end - 1)))
            return false;
        text.remove_prefix(end + 1);
        // Needed after a sprite too: AddSprite leaves its own mark at the end, and the text that
        // follows must not inherit the sprite.
        UpdateMark();
        return true;
    }

    // False leaves the whole tag visible as text, as for an unknown tag or an unreadable colour or
    // size. A sprite that is not found still counts as a tag and simply disappears. Closing tags
    // without an opening one change nothing, and </b> cannot switch off the bold of the style.
    bool Apply(std::string_view tag)
    {
        if (tag == "b" || tag == "/b")
            m_boldTags = std::max(0, m_boldTags + (tag == "b" ? 1 : -1));
        else if (tag == "i" || tag == "/i")
            m_slantedTags = std::max(0, m_slantedTags + (tag == "i" ? 1 : -1));
        else if (tag.starts_with("color="))
            return Begin(m_colors, ParseColor(Attribute(tag, "color")));
        else if (tag == "/color")
            End(m_colors);
        else if (tag.starts_with("size="))
            return Begin(m_sizes, ParseSize(Attribute(tag, "size")));
        else if (tag == "/size")
            End(m_sizes);
        else if (tag.starts_with("sprite "))
            AddSprite(tag);
        else
            return false;
        return true;
    }

    template<class T>
    static bool Begin(std::vector<T>& values, const std::optional<T>& value)
    {
        if (value)
            values.push_back(*value);
        return value.has_value();
    }

    template<class T>
    static void End(std::vector<T>& values)
    {
        if (!values.empty())
            values.pop_back();
    }

    // Units of the canvas, or a share of the font size: "40", "120%".
    std::optional<float> ParseSize(std::string_view text) const
    {
        // At font size 32, "40" gives 1.25, and "120%" gives 1.2 at any font size. Unreadable text
        // parses as 0 and is refused by the range below.
        const float value = std::strtof(std::string(text).c_str(), nullptr);
        const float size = value / (text.ends_with('%') ? 100 : m_fontSize);
        return size > 0 && size < 20 ? std::optional(size) : std::nullopt;
    }

    void AddSprite(std::string_view tag)
    {
        // The copy brings along the size and colour of the surrounding tags; the colour is kept
        // only if none of the cases below applies.
        Mark mark = m_result.marks.back();
        mark.sprite = FindTextSprite(Attribute(tag, "name"));
        if (!mark.sprite)
            return;
        if (const auto color = ParseColor(Attribute(tag, "color")))
            mark.color = color;
        else if (mark.sprite->icon < 0)
            mark.color = Color();                            // pictures keep their colours
        else if (mark.sprite->color != Color())
            mark.color = mark.sprite->color;
        m_result.marks.push_back(mark);
        Add(spriteCharacter);
    }

    MarkedText m_result;
    bool m_bold = false;
    float m_fontSize = 1;
    int m_boldTags = 0, m_slantedTags = 0;
    std::vector<Color> m_colors;
    std::vector<float> m_sizes;
};

// Where a line may end

bool IsSpace(char32_t c)
{
    return c == ' ' || c == 0x200B || (c >= 0x2000 && c <= 0x200A && c != 0x2007);   // not the ones that hold words together
}

bool IsDash(char32_t c)
{
    return c == '-' || c == 0x2010 || c == 0x2013 || c == 0x2014;
}

bool IsLetter(char32_t c)
{
    // The subtraction is unsigned, so characters below 'a' wrap to huge values and one comparison
    // tests both ends. Digits do not count as letters.
    return (c | 32) - 'a' < 26 || (c >= 0xC0 && c < 0x2000);
}

// Tells whether a line may end behind character i. Among several spaces only the last one allows
// it, so the next line does not begin with a space.
TextGlyph::Break BreakAfter(std::u32string_view text, size_t i)
{
    const char32_t c = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
    if (c == '\n')
        return TextGlyph::Break::Line;
    if (c == softHyphen)
        return TextGlyph::Break::Hyphen;
    // A dash between spaces stays with the word before it: no line begins with one.
    if (IsSpace(c) && !IsSpace(next) && !(IsDash(next) && i + 2 < text.size() && IsSpace(text[i + 2])))
        return TextGlyph::Break::After;
    // "well-known" may break behind its dash, but "-5" and "5-7" stay whole, as letters must stand
    // on both sides.
    if ((IsDash(c) || c == '/') && i > 0 && IsLetter(text[i - 1]) && IsLetter(next))
        return TextGlyph::Break::After;
    return TextGlyph::Break::None;
}

TextGlyph SpriteGlyph(const Mark& mark)
{
    const Rect& part = mark.sprite->part;
    const float width = part.height > 0 ? part.width / part.height : 1;
    // With capitals 0.7 high the middle is 0.35 and the offset -0.15, so the sprite reaches from
    // -0.15 to 0.85 around it.
    const float middle = GetFontMetrics().capitals / 2;      // icons stand beside the middle of capitals
    return {.sprite = mark.sprite, .size = mark.size, .advance = width, .offset = {0, middle - 0.5f}, .color = mark.color};
}

// Expects a range in which bold does not change, or a single sprite. Size, colour and slant may
// change inside it and are taken from the mark of each glyph's first character.
void AddRun(const MarkedText& text, size_t begin, size_t end, ShapedText& result)
{
    const Mark& first = text.marks[size_t(text.markOf[begin])];
    if (first.sprite)
    {
        result.glyphs.push_back(SpriteGlyph(first));
        result.glyphs.back().breakAfter = BreakAfter(text.characters, begin);
        return;
    }
    const auto run = ShapeRun(std::u32string_view(text.characters).substr(begin, end - begin), first.bold);
    for (size_t i = 0; i < run.size(); ++i)
    {
        const size_t character = begin + size_t(run[i].character);
        // A glyph may stand for several characters. If the next one begins two characters later,
        // this one covers both, and the break is decided by the last of them. Several glyphs of
        // one character do not count as together.
        const bool together = i + 1 < run.size() && run[i + 1].character > run[i].character;
        const size_t last = together ? begin + size_t(run[i + 1].character) - 1 : character;
        const Mark& mark = text.marks[size_t(text.markOf[character])];
        const char32_t c = text.characters[character];
        TextGlyph glyph{.shape = run[i].shape, .size = mark.size, .advance = run[i].advance, .offset = run[i].offset, .color = mark.color};
        glyph.shape.slanted = mark.slanted;
        glyph.breakAfter = BreakAfter(text.characters, last);
        glyph.isSpace = IsSpace(c) || c == '\n' || c == softHyphen;
        // These characters only steer line breaks, so they take no width, whatever the font gives
        // them.
        if (c == '\n' || c == softHyphen || c == 0x200B)
            glyph.advance = 0;
        result.glyphs.push_back(glyph);
    }
}

TextGlyph SingleGlyph(char32_t character, bool bold)
{
    const auto run = ShapeRun(std::u32string_view(&character, 1), bold);
    return run.empty() ? TextGlyph{} : TextGlyph{.shape = run[0].shape, .advance = run[0].advance};
}

// Lines. Lengths are for font size 1 here.

constexpr float tolerance = 1.0001f;                         // a text fits into the width it asked for

// Covers the glyphs from begin up to, but not including, end; the glyph of a line break belongs to
// no line.
struct LineOfText
{
    size_t begin = 0, end = 0;
    float width = 0;                                         // without spaces at its end
    float size = 1;                                          // the largest by tags
    const TextGlyph* tail = nullptr;                         // a hyphen or an ellipsis
    bool cutsWord = false;
};

class LineBreaker
{
public:
    // The width is in font sizes, not canvas units. Without wrapping it is so large that only line
    // breaks end a line.
    LineBreaker(const ShapedText& text, const TextStyle& style, float width)
        : m_text(text), m_spacing(style.letterSpacing), m_width(style.wraps ? width * tolerance : 1e30f)
    {
    }

    // Gives at least one line, which the height functions rely on when they read the first. A line
    // break at the very end adds an empty line: "a" and a break make two.
    std::vector<LineOfText> Break() const
    {
        std::vector<LineOfText> lines;
        const auto& glyphs = m_text.glyphs;
        size_t begin = 0;
        bool more = true;
        while (more)
        {
            LineOfText line = NextLine(begin);
            Measure(line);
            lines.push_back(line);
            const bool newLine = line.end < glyphs.size() && glyphs[line.end].breakAfter == TextGlyph::Break::Line;
            begin = line.end + newLine;
            more = newLine || begin < glyphs.size();
        }
        return lines;
    }

    const ShapedText& text() const { return m_text; }

    float Advance(const TextGlyph& glyph) const
    {
        // Glyphs without an advance, such as soft hyphens, get no letter spacing either, so they
        // cannot widen a word.
        return glyph.advance > 0 ? (glyph.advance + m_spacing) * glyph.size : 0;
    }

    void Measure(LineOfText& line) const
    {
        float x = 0;
        line.width = 0;
        // An empty line counts with size 1, so that it still takes up height.
        line.size = line.begin < line.end ? 0 : 1;
        for (size_t i = line.begin; i < line.end; ++i)
        {
            x += Advance(m_text.glyphs[i]);
            if (!m_text.glyphs[i].isSpace)
                line.width = x;
            line.size = std::max(line.size, m_text.glyphs[i].size);
        }
        if (line.tail)
            line.width += Advance(*line.tail);
    }

    // Takes glyphs off the end until the line fits together with its tail and does not end in a
    // space. With width 5, eight glyphs of advance 1 and an ellipsis of 1, four glyphs remain. If
    // nothing fits, only the tail is left. Any hyphen from the line break is replaced.
    void Cut(LineOfText& line, float width, bool withEllipsis) const
    {
        line.tail = withEllipsis ? &m_text.ellipsis : nullptr;
        Measure(line);
        while (line.end > line.begin && (line.width > width || m_text.glyphs[line.end - 1].isSpace))
        {
            --line.end;
            Measure(line);
        }
    }

private:
    LineOfText NextLine(size_t begin) const
    {
        const auto& glyphs = m_text.glyphs;
        // Remembers the last place where a break was allowed, to go back to when a later glyph is
        // too wide.
        LineOfText best{.begin = begin, .end = begin};       // up to the last place where it may end
        float x = 0;
        for (size_t i = begin; i < glyphs.size(); ++i)
        {
            const TextGlyph& glyph = glyphs[i];
            if (glyph.breakAfter == TextGlyph::Break::Line)
                return {.begin = begin, .end = i};
            x += Advance(glyph);
            // With width 5 and advances of 1, "abc defg" overflows at the e and goes back to the
            // break behind the space. If there was no such place, the word itself is cut. Spaces
            // may hang over the edge, and the test on i leaves at least one glyph in the line, or
            // Break would never finish.
            if (x > m_width && !glyph.isSpace && i > begin)
                return best.end > begin ? best : LineOfText{.begin = begin, .end = i, .cutsWord = true};
            // A soft hyphen is a possible end only if the visible hyphen fits too.
            const bool hyphen = glyph.breakAfter == TextGlyph::Break::Hyphen;
            if (glyph.breakAfter == TextGlyph::Break::After || (hyphen && x + Advance(m_text.hyphen) <= m_width))
                best = {.begin = begin, .end = i + 1, .tail = hyphen ? &m_text.hyphen : nullptr};
        }
        return {.begin = begin, .end = glyphs.size()};
    }

    const ShapedText& m_text;
    float m_spacing, m_width;
};

float LineStep(const TextStyle& style)
{
    return GetFontMetrics().LineHeight() * style.lineSpacing;
}

// From the first line's base line down to the last one's.
float BaseLineSpan(std::span<const LineOfText> lines, const TextStyle& style)
{
    // A step down belongs to the lower line, so the first one adds nothing: sizes 1, 2 and 1 with
    // a step of 1.2 give 2.4 + 1.2 = 3.6.
    float span = 0;
    for (size_t i = 1; i < lines.size(); ++i)
        span += lines[i].size * LineStep(style);
    return span;
}

// A line counts as high as its font size here: accents may reach out of a tight label.
bool FitsInHeight(std::span<const LineOfText> lines, const TextStyle& style, float height)
{
    return lines[0].size + BaseLineSpan(lines, style) <= height * tolerance;
}

// A cut word counts as not fitting, so that FittingSize tries a smaller font before it accepts
// one.
bool Fits(std::span<const LineOfText> lines, const TextStyle& style, Vector2 room)
{
    for (const LineOfText& line : lines)
        if (line.cutsWord || line.width > room.x * tolerance)
            return false;
    return FitsInHeight(lines, style, room.y);
}

float FittingSize(const ShapedText& text, const TextStyle& style, Vector2 room)
{
    const auto fits = [&](float size)
    {
        // A smaller font makes the room larger in its own measure: 300 units are 10 wide at size
        // 30 and 15 at size 20.
        return Fits(LineBreaker(text, style, room.x / size).Break(), style, room / size);
    };
    if (style.smallestSize <= 0 || style.smallestSize >= style.fontSize || fits(style.fontSize))
        return style.fontSize;
    // Halves the span between a size taken as good and one known to be too large, until they are
    // within a hundredth of the font size: from 10 and 40 that takes seven rounds. The smallest
    // size is not tested, so it may come back although the text does not fit.
    float good = style.smallestSize, bad = style.fontSize;
    while (bad - good > style.fontSize / 100)
    {
        const float middle = (good + bad) / 2;
        (fits(middle) ? good : bad) = middle;
    }
    return good;
}

// Leaves out lines that do not fit below, and the ends of those that are too wide.
void CutToRoom(std::vector<LineOfText>& lines, const LineBreaker& breaker, const TextStyle& style, Vector2 room)
{
    const size_t all = lines.size();
    while (lines.size() > 1 && !FitsInHeight(lines, style, room.y))
        lines.pop_back();
    // The last line left is cut even if it fits when others were dropped below it, so that an
    // ellipsis can show that text is missing.
    for (size_t i = 0; i < lines.size(); ++i)
        if (lines[i].width > room.x * tolerance || (i + 1 == lines.size() && lines.size() < all))
            breaker.Cut(lines[i], room.x, style.overflow == TextOverflow::Ellipsis);
}

float Share(TextAlign align)                                 // of the free width that stands on the left
{
    return align == TextAlign::Left ? 0 : align == TextAlign::Center ? 0.5f : 1;
}

void PlaceLine(const LineOfText& line, const LineBreaker& breaker, Vector2 pen, TextLayout& layout)
{
    const auto place = [&](const TextGlyph& glyph)
    {
        if (!glyph.isSpace)
            layout.glyphs.push_back({glyph, (pen + glyph.offset * glyph.size) * layout.fontSize});
        // Spaces move the pen although they are not stored. The advance is the one Measure adds
        // up, so places and line widths agree.
        pen.x += breaker.Advance(glyph);
    };
    for (size_t i = line.begin; i < line.end; ++i)
        place(breaker.text().glyphs[i]);
    if (line.tail)
        place(*line.tail);
}

float FirstBaseLine(std::span<const LineOfText> lines, const TextStyle& style, float height)
{
    const FontMetrics& font = GetFontMetrics();
    const float span = BaseLineSpan(lines, style);
    switch (style.verticalAlign)
    {
    case TextVerticalAlign::Top: return -font.ascent * lines[0].size;
    // Centres the stretch from the top of the first line's capitals to the last base line. With
    // height 4, capitals 0.7 and span 1.2 the first base line is at -1.75, which leaves 1.05 free
    // above and below.
    case TextVerticalAlign::Middle: return -(height + font.capitals * lines[0].size - span) / 2;
    // The last base line stands one descent above the lower edge, and the first one a span higher.
    case TextVerticalAlign::Bottom: return -height + font.descent * lines.back().size + span;
    }
    return 0;
}
}

ShapedText ShapeText(std::string_view text, const TextStyle& style)
{
    const MarkedText marked = TagReader().Read(text, style);
    ShapedText result;
    // Shaped along with the text, since lines of any layout point to these two; they take bold
    // from the style and nothing from tags.
    result.hyphen = SingleGlyph('-', style.bold);
    result.ellipsis = SingleGlyph(0x2026, style.bold);
    const auto mark = [&](size_t i) -> const Mark& { return marked.marks[size_t(marked.markOf[i])]; };
    for (size_t begin = 0, end; begin < marked.characters.size(); begin = end)
    {
        // Runs end only at a sprite or a change of bold, so letters are still shaped together
        // across a change of colour or size.
        for (end = begin + 1; end < marked.characters.size(); ++end)
            if (mark(begin).sprite || mark(end).sprite || mark(end).bold != mark(begin).bold)
                break;
        AddRun(marked, begin, end, result);
    }
    return result;
}

TextLayout LayOutText(const ShapedText& text, const TextStyle& style, Vector2 room)
{
    TextLayout layout{.fontSize = FittingSize(text, style, room)};
    if (layout.fontSize <= 0 || text.glyphs.empty())
        return layout;
    // From here on lengths are in font sizes; the check above has ruled out a division by 0.
    room /= layout.fontSize;
    const LineBreaker breaker(text, style, room.x);
    std::vector<LineOfText> lines = breaker.Break();
    if (style.overflow != TextOverflow::Overflow)
        CutToRoom(lines, breaker, style, room);

    float y = FirstBaseLine(lines, style, room.y);
    for (size_t i = 0; i < lines.size(); ++i)
    {
        if (i > 0)
            y -= lines[i].size * LineStep(style);
        // A line of 6 in a room of 10 starts at 2 when centred. If it is wider than the room, the
        // free width is negative and it sticks out evenly on both sides.
        PlaceLine(lines[i], breaker, {(room.x - lines[i].width) * Share(style.align), y}, layout);
        layout.size.x = std::max(layout.size.x, lines[i].width * layout.fontSize);
    }
    // Uses the full line height for the first line, unlike FitsInHeight, so the size reported can
    // exceed a room that the text was found to fit.
    layout.size.y = (GetFontMetrics().LineHeight() * lines[0].size + BaseLineSpan(lines, style)) * layout.fontSize;
    layout.lineCount = int(lines.size());
    return layout;
}
