#include "engine/ui/text/TextTags.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Painter.h"
#include "engine/ui/text/TextLayout.h"

namespace
{
constexpr char32_t spriteCharacter = 0xFFFC;

// One character of UTF-8 from the front of the text; what is damaged becomes the replacement character.
char32_t TakeCharacter(std::string_view& text)
{
    const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0u; };
    const unsigned first = byte(0);
    const size_t length = first < 0x80 ? 1 : first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC2 ? 2 : 0;
    char32_t character = length == 1 ? first : first & (0x7Fu >> length);
    bool damaged = length == 0 || first > 0xF4;
    for (size_t i = 1; i < length && !damaged; ++i)
    {
        damaged = (byte(i) & 0xC0) != 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    damaged = damaged || character < smallest[length] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000);
    text.remove_prefix(damaged ? 1 : length);
    return damaged ? 0xFFFD : character;
}

char32_t Capital(char32_t c)
{
    const bool isLatin = (c >= U'a' && c <= U'z') || (c >= U'à' && c <= U'þ' && c != U'÷');
    if (isLatin || (c >= U'а' && c <= U'я'))
        return c - 0x20;
    return c >= U'ѐ' && c <= U'џ' ? c - 0x50 : c;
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
    return value.substr(0, value.find(quoted ? '"' : ' '));
}

class TagReader
{
public:
    MarkedText Read(std::string_view text, const TextStyle& style)
    {
        m_bold = style.bold;
        m_fontSize = style.fontSize;
        UpdateMark();
        while (!text.empty())
        {
            if (style.richText && text.front() == '<' && ReadTag(text))
                continue;
            const char32_t character = TakeCharacter(text);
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
        const size_t end = text.substr(0, 100).find('>');
        if (end == text.npos || !Apply(text.substr(1, end - 1)))
            return false;
        text.remove_prefix(end + 1);
        UpdateMark();
        return true;
    }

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
        const float value = std::strtof(std::string(text).c_str(), nullptr);
        const float size = value / (text.ends_with('%') ? 100 : m_fontSize);
        return size > 0 && size < 20 ? std::optional(size) : std::nullopt;
    }

    void AddSprite(std::string_view tag)
    {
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
