/*
 * Turns a text with tags into glyphs, and glyphs into placed lines. Shaping reads the tags, splits
 * the characters into runs of one weight with each sprite by itself, and notes after each glyph
 * whether a line may end there. Layout finds a font size by trial, breaks the glyphs into lines,
 * cuts what sticks out if the style asks for it, and places the rest. The line code measures in
 * font sizes: the room is divided by the font size beforehand, and places are multiplied by it at
 * the end.
 */
#include "engine/ui/text/TextLayout.h"
#include "engine/Utf8.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/TextTags.h"

namespace
{
constexpr char32_t softHyphen = 0xAD;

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
    // The subtraction is unsigned, so what lies below 'a' wraps to a huge number and fails: 'Q'
    // gives 16, '3' gives billions.
    return (c | 32) - 'a' < 26 || (c >= 0xC0 && c < 0x2000);
}

bool IsDigit(char32_t c)
{
    return c - '0' < 10;
}

// Of several spaces in a row only the last allows a break. In "a - b" the space before the dash
// allows none and the one after it does.
TextGlyph::Break BreakAfter(std::u32string_view text, size_t i)
{
    // The 0 past the end counts as neither letter, digit nor space, so a space that ends the text
    // still allows a break.
    const char32_t c = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
    if (c == '\n')
        return TextGlyph::Break::Line;
    if (c == softHyphen)
        return TextGlyph::Break::Hyphen;
    if (c == ' ' && i > 0 && IsDigit(text[i - 1]) && IsDigit(next))        // 7 500
        return TextGlyph::Break::None;
    // A dash between spaces stays with the word before it: no line begins with one.
    if (IsSpace(c) && !IsSpace(next) && !(IsDash(next) && i + 2 < text.size() && IsSpace(text[i + 2])))
        return TextGlyph::Break::After;
    // Letters are needed on both sides: "and/or" may break after the slash, while "3-4" and "-5"
    // stay whole.
    if ((IsDash(c) || c == '/') && i > 0 && IsLetter(text[i - 1]) && IsLetter(next))
        return TextGlyph::Break::After;
    return TextGlyph::Break::None;
}

TextGlyph SpriteGlyph(const TextMark& mark)
{
    const Rect& part = mark.sprite->part;
    const float height = mark.sprite->icon < 0 ? TextPictureSize : 1;
    // A picture of 200 by 100 is 1.25 high and 2.5 wide. Without a height it counts as square.
    const float width = height * (part.height > 0 ? part.width / part.height : 1);
    const float middle = GetFontMetrics().capitals / 2;      // icons stand beside the middle of capitals
    return {.sprite = mark.sprite, .size = mark.size, .advance = width, .offset = {0, middle - height / 2}, .color = mark.color};
}

// Expects a range of one boldness, or a single sprite character, as ShapeText cuts them. Size,
// slant and colour may change within it and are taken from each glyph's own mark.
void AddRun(const MarkedText& text, size_t begin, size_t end, ShapedText& result)
{
    const TextMark& first = text.marks[size_t(text.markOf[begin])];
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
        // One glyph may stand for several characters, as a ligature does. If the next glyph
        // belongs to character 2 and this one to 0, this one covers 0 and 1, and the break is
        // judged after 1.
        const bool together = i + 1 < run.size() && run[i + 1].character > run[i].character;
        const size_t last = together ? begin + size_t(run[i + 1].character) - 1 : character;
        const TextMark& mark = text.marks[size_t(text.markOf[character])];
        const char32_t c = text.characters[character];
        TextGlyph glyph{.shape = run[i].shape, .size = mark.size, .advance = run[i].advance, .offset = run[i].offset, .color = mark.color};
        glyph.shape.slanted = mark.slanted;
        glyph.breakAfter = BreakAfter(text.characters, last);
        glyph.isSpace = IsSpace(c) || c == '\n' || c == softHyphen;
        // These take no room whatever the typeface says. Where a line does end at a soft hyphen,
        // the separate hyphen glyph is drawn as its tail.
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

// Covers the glyphs from begin up to but not including end. The tail points into the ShapedText,
// which must outlive the line.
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
    // The width is in font sizes. Without wrapping no real line reaches the limit, and only line
    // breaks in the text end one.
    LineBreaker(const ShapedText& text, const TextStyle& style, float width)
        : m_text(text), m_spacing(style.letterSpacing), m_width(style.wraps ? width * tolerance : 1e30f)
    {
    }

    // Gives at least one line, even for no glyphs; the code below relies on that when it takes the
    // first or the last.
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
            // The line break itself belongs to no line and is skipped. "a\n" gives two lines, the
            // second empty, because newLine asks for another even at the end.
            const bool newLine = line.end < glyphs.size() && glyphs[line.end].breakAfter == TextGlyph::Break::Line;
            begin = line.end + newLine;
            more = newLine || begin < glyphs.size();
        }
        return lines;
    }

    const ShapedText& text() const { return m_text; }

    float Advance(const TextGlyph& glyph) const
    {
        // Glyphs without an advance get no letter spacing either. An advance of 0.5 with spacing
        // 0.1 at size 2 gives 1.2.
        return glyph.advance > 0 ? (glyph.advance + m_spacing) * glyph.size : 0;
    }

    void Measure(LineOfText& line) const
    {
        float x = 0;
        line.width = 0;
        // Starting from 0 lets a line that is small throughout count as small; an empty line keeps
        // the height of plain text.
        line.size = line.begin < line.end ? 0 : 1;
        for (size_t i = line.begin; i < line.end; ++i)
        {
            x += Advance(m_text.glyphs[i]);
            // Spaces move x, but only a visible glyph moves the width up to it, so spaces at the
            // end do not shift centred or right-aligned lines.
            if (!m_text.glyphs[i].isSpace)
                line.width = x;
            line.size = std::max(line.size, m_text.glyphs[i].size);
        }
        if (line.tail)
            line.width += Advance(*line.tail);
    }

    // Leaves the longest beginning that fits, without spaces at its end.
    void Cut(LineOfText& line, float width) const
    {
        line.tail = &m_text.ellipsis;
        // The ellipsis is counted first, so its room is kept free. With an ellipsis of 1, glyphs
        // of 0.5 and a width of 2.2, two glyphs stay. If nothing fits beside it, the ellipsis
        // stands alone.
        float x = Advance(m_text.ellipsis);
        size_t end = line.begin;
        for (size_t i = line.begin; i < line.end; ++i)
        {
            x += Advance(m_text.glyphs[i]);
            if (x > width)
                break;
            if (!m_text.glyphs[i].isSpace)
                end = i + 1;
        }
        line.end = end;
        Measure(line);
    }

private:
    // Goes on until a glyph sticks out, then returns to the last place that allowed a break. With
    // 0.5 for each glyph and a width of 3, "one two" reaches 3.5 at its last letter, so the line
    // ends after the space, at 4.
    LineOfText NextLine(size_t begin) const
    {
        const auto& glyphs = m_text.glyphs;
        LineOfText best{.begin = begin, .end = begin};       // up to the last place where it may end
        float x = 0;
        for (size_t i = begin; i < glyphs.size(); ++i)
        {
            const TextGlyph& glyph = glyphs[i];
            if (glyph.breakAfter == TextGlyph::Break::Line)
                return {.begin = begin, .end = i};
            x += Advance(glyph);
            // Spaces may stick out, as they are not drawn. A line takes at least one glyph however
            // narrow the room is, or Break would never get ahead. A word without a place to break
            // is cut here and marked, which makes Fits reject the size.
            if (x > m_width && !glyph.isSpace && i > begin)
                return best.end > begin ? best : LineOfText{.begin = begin, .end = i, .cutsWord = true};
            const bool hyphen = glyph.breakAfter == TextGlyph::Break::Hyphen;
            // A soft hyphen counts only if the hyphen that it would show still fits.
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
    float span = 0;
    // Each line steps down by its own size, so the first adds nothing: sizes 1, 2 and 1 make three
    // steps.
    for (size_t i = 1; i < lines.size(); ++i)
        span += lines[i].size * LineStep(style);
    return span;
}

// A line counts as high as its font size here: accents may reach out of a tight label.
float HeightOf(std::span<const LineOfText> lines, const TextStyle& style)
{
    return lines[0].size + BaseLineSpan(lines, style);
}

bool Fits(std::span<const LineOfText> lines, const TextStyle& style, Vector2 room)
{
    for (const LineOfText& line : lines)
        if (line.cutsWord || line.width > room.x * tolerance)
            return false;
    return HeightOf(lines, style) <= room.y * tolerance;
}

float FittingSize(const ShapedText& text, const TextStyle& style, Vector2 room)
{
    const auto fits = [&](float size)
    {
        // The lines must be broken anew for each size, since a smaller one gets more glyphs into
        // the same room.
        return Fits(LineBreaker(text, style, room.x / size).Break(), style, room / size);
    };
    if (style.smallestSize <= 0 || style.smallestSize >= style.fontSize || fits(style.fontSize))
        return style.fontSize;
    float good = style.smallestSize, bad = style.fontSize;
    // Halves the range until it is within a hundredth of the font size: from 16 to 32 that takes
    // six trials. bad is a size that did not fit; good is one that did, or the smallest allowed,
    // which is returned even if the text does not fit at it.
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
    float height = HeightOf(lines, style);
    // The first line stays even if it is too high. Three lines of size 1 with a step of 1.2 need
    // 3.4; in a room of 2.5 the last one goes and 2.2 remain.
    while (lines.size() > 1 && height > room.y * tolerance)
    {
        height -= lines.back().size * LineStep(style);
        lines.pop_back();
    }
    // If lines were dropped, the last one left gets an ellipsis even when it is narrow enough, to
    // show that more followed.
    for (size_t i = 0; i < lines.size(); ++i)
        if (lines[i].width > room.x * tolerance || (i + 1 == lines.size() && lines.size() < all))
            breaker.Cut(lines[i], room.x);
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
        pen.x += breaker.Advance(glyph);
    };
    for (size_t i = line.begin; i < line.end; ++i)
        place(breaker.text().glyphs[i]);
    if (!line.tail)
        return;
    TextGlyph tail = *line.tail;
    // A hyphen or ellipsis takes the colour of the glyph before it, so a coloured word stays in
    // one colour.
    if (line.end > line.begin)
        tail.color = breaker.text().glyphs[line.end - 1].color;
    place(tail);
}

// The top of the room is 0 and y goes down into the negative.
float FirstBaseLine(std::span<const LineOfText> lines, const TextStyle& style, float height)
{
    const FontMetrics& font = GetFontMetrics();
    const float span = BaseLineSpan(lines, style);
    switch (style.verticalAlign)
    {
    case TextVerticalAlign::Top: return -font.ascent * lines[0].size;
    // Centres the stretch from the top of the first line's capitals to the last base line. For a
    // height of 3, capitals of 0.7 and one line this gives -1.85: the capitals reach up to -1.15,
    // and their middle is -1.5.
    case TextVerticalAlign::Middle: return -(height + font.capitals * lines[0].size - span) / 2;
    case TextVerticalAlign::Bottom: return -height + font.descent * lines.back().size + span;
    }
    return 0;
}
}

ShapedText ShapeText(std::string_view text, const TextStyle& style)
{
    const MarkedText marked = ReadTags(text.substr(0, longestText), style);
    ShapedText result;
    result.hyphen = SingleGlyph('-', style.bold);
    result.ellipsis = SingleGlyph(0x2026, style.bold);
    const auto mark = [&](size_t i) -> const TextMark& { return marked.marks[size_t(marked.markOf[i])]; };
    for (size_t begin = 0, end; begin < marked.characters.size(); begin = end)
    {
        // Only sprites and boldness end a run, so a change of colour, size or slant inside a word
        // does not split its shaping.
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
    // Such a layout has no lines and no size, and the code below can count on a positive font
    // size.
    if (layout.fontSize <= 0 || text.glyphs.empty())
        return layout;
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
        // A line wider than the room makes the free width negative: centred, it sticks out equally
        // on both sides.
        PlaceLine(lines[i], breaker, {(room.x - lines[i].width) * Share(style.align), y}, layout);
        layout.size.x = std::max(layout.size.x, lines[i].width * layout.fontSize);
    }
    // Unlike the height used for fitting, this counts the first line with the typeface's full line
    // height.
    layout.size.y = (GetFontMetrics().LineHeight() * lines[0].size + BaseLineSpan(lines, style)) * layout.fontSize;
    layout.lineCount = int(lines.size());
    return layout;
}
