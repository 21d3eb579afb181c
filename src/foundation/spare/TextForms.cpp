/*
 * Matches text against wildcards, writes small numbers in Roman form, and turns colours and a few
 * other values into text. Only colours are also read back. Both ways go through one helper record
 * whose channels are bytes, so a channel is kept in steps of 1/255.
 */
#include "foundation/spare/TextForms.h"
#include "foundation/Colors.h"
#include "foundation/IndexGenerator.h"
#include "foundation/Range.h"
#include "foundation/RecordJson.h"
#include <fmt/format.h>

bool Wildcard::IsMatch(std::string_view input, std::string_view pattern, char single, char multiple)
{
    size_t i = 0, p = 0;
    size_t afterStar = std::string_view::npos;         // where to go on when the last star takes one more character
    size_t starTakes = 0;
    while (i < input.size())
    {
        // Comes before the plain comparison, so that a star in the input can't use up the
        // pattern's star as an ordinary character.
        if (p < pattern.size() && pattern[p] == multiple)
        {
            afterStar = ++p;
            starTakes = i;
        }
        else if (p < pattern.size() && (pattern[p] == single || pattern[p] == input[i]))
        {
            ++p;
            ++i;
        }
        else if (afterStar != std::string_view::npos)
        {
            // Only the last star is retried, with one character more. For abcb and a*b it first
            // takes nothing, b matches too early, and in the end it takes bc.
            p = afterStar;
            i = ++starTakes;
        }
        else
            return false;
    }
    return p == pattern.size();                        // a star that is reached when the input is used up matches nothing more
}

std::string ToRoman(int number)
{
    constexpr const char* numbers[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX", "X"};
    return number >= 0 && number < int(std::size(numbers)) ? numbers[number] : "";
}

namespace
{
struct ColorToJSONHelper
{
    std::optional<uint8_t> R, G, B, A;
};
}

DESCRIBE(ColorToJSONHelper, FIELD(R), FIELD(G), FIELD(B), FIELD(A));

std::string ToJSON(const Color& color)
{
    // Cuts off the fraction: 0.5 gives 127, which reads back as about 0.498.
    const auto byte = [](float channel) { return uint8_t(Clamp01(channel) * 255); };
    return JSON::Serialize(ColorToJSONHelper{byte(color.r), byte(color.g), byte(color.b), byte(color.a)});
}

Color ColorFromJSON(std::string_view text)
{
    // Unreadable text becomes a record without channels and so ends in the same exception as a
    // missing one.
    const auto read = JSON::Parse<ColorToJSONHelper>(text).value_or(ColorToJSONHelper());
    const auto channel = [](const std::optional<uint8_t>& byte) { return float(byte.value()) / 255; };
    return {channel(read.R), channel(read.G), channel(read.B), channel(read.A)};
}

std::string RangeF::ToString() const
{
    return fmt::format("[{} .. {}]", min, max);
}

std::string GenItem::ToString() const
{
    return fmt::format("[GenItem] {} count:{} (chance:{})", name, count, chance);
}

std::string HSBColor::ToString() const
{
    return fmt::format("H:{} S:{} B:{} A:{}", h, s, b, a);
}
