/*
 * Splits a text into characters and marks, where a mark says how the characters that refer to it
 * look. The reader takes the text from the front: a tag that it understands changes its counters
 * or stacks and starts a new mark, and anything else becomes a character with the index of the
 * newest mark. A tag that it cannot read stays in the text as it was written.
 */
#include "engine/ui/text/TextTags.h"
#include "engine/Utf8.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/TextLayout.h"

namespace
{
// Gives a sprite a place among the characters, so that it has an index and a mark as letters do.
constexpr char32_t spriteCharacter = 0xFFFC;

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
    // Without a closing quote or a space, find gives npos and the value is the rest of the tag.
    return value.substr(0, value.find(quoted ? '"' : ' '));
}

class TagReader
{
public:
    MarkedText Read(std::string_view text, const TextStyle& style)
    {
        m_bold = style.bold;
        m_fontSize = style.fontSize;
        // Add refers to the newest mark, so one must exist before the first character.
        UpdateMark();
        while (!text.empty())
        {
            if (style.richText && text.front() == '<' && ReadTag(text))
                continue;
            const auto [character, bytes] = FirstCharacter(text);
            // At least one byte goes each time, or the loop could stand still.
            text.remove_prefix(std::max<size_t>(bytes, 1));
            if (character != '\r')
                Add(character == '\t' ? U' ' : style.capitals ? Capital(character) : character);
        }
        return std::move(m_result);
    }

private:
    void Add(char32_t character)
    {
        m_result.characters += character;
        m_result.markOf.push_back(int(m_result.marks.size()) - 1);
    }

    // Builds the mark anew from what is open now; the innermost size and colour count. Boldness
    // from the style outlasts any closing tag.
    void UpdateMark()
    {
        TextMark mark{.bold = m_bold || m_boldTags > 0, .slanted = m_slantedTags > 0};
        if (!m_sizes.empty())
            mark.size = m_sizes.back();
        if (!m_colors.empty())
            mark.color = m_colors.back();
        m_result.marks.push_back(mark);
    }

    // False when it is no tag but text.
    bool ReadTag(std::string_view& text)
    {
        // The limit keeps a text full of '<' from being searched to its end each time. A longer
        // tag counts as text.
        const size_t end = text.substr(0, 100).find('>');
        if (end == text.npos || !Apply(text.substr(1, end - 1)))
            return false;
        text.remove_prefix(end + 1);
        UpdateMark();
        return true;
    }

    bool Apply(std::string_view tag)
    {
        // Counted, so in <b><b>x</b>y</b> the y is still bold, and a closing tag too many changes
        // nothing.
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
        // A value that could not be read makes the whole tag appear as text.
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
        const float value = std::strtof(std::string(text).c_str(), nullptr);
        // At font size 32, "40" gives 1.25 and "120%" gives 1.2. Text without a number reads as 0
        // and is refused below.
        const float size = value / (text.ends_with('%') ? 100 : m_fontSize);
        return size > 0 && size <= 3 ? std::optional(size) : std::nullopt;
    }

    void AddSprite(std::string_view tag)
    {
        // Starts from the mark in force, so the sprite takes the size around it. An unknown name
        // leaves nothing in the text.
        TextMark mark = m_result.marks.back();
        mark.sprite = FindTextSprite(Attribute(tag, "name"));
        if (!mark.sprite)
            return;
        if (const auto color = ParseColor(Attribute(tag, "color")))
            mark.color = color;
        else if (mark.sprite->icon < 0)
            mark.color = Color();                            // pictures keep their colours
        else if (mark.sprite->color != Color())
            mark.color = mark.sprite->color;
        // This mark serves the one sprite: ReadTag starts another without it right afterwards.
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
}

MarkedText ReadTags(std::string_view text, const TextStyle& style)
{
    return TagReader().Read(text, style);
}
