/*
 * Fills places such as {0}, {1,-8} or {0:F2} in a text with the arguments of those numbers.
 * FormatTexts goes through the text once and hands what stands between two braces to FillPlace,
 * which picks the argument, gives a number its form and then pads it. Whatever can't be read
 * yields nothing, and the place is then copied as it stands instead of failing.
 */
#include "data/texts/FormatText.h"
#include "engine/Utf8.h"
#include "foundation/Numbers.h"
#include "foundation/Texts.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <vector>

namespace
{
struct NumberForm
{
    int minDigits = 1;                         // before the point
    std::string decimalPoints;                 // ".0#"
    bool groupsThousands = false;
};

template<class Real>
std::string ShortestDigits(Real number)
{
    // Fixed notation keeps exponents out. No terminator is written, so the end pointer bounds the
    // string.
    char digits[400];                          // the longest double has 327 characters
    return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr};
}

// Two digits at most, so that no text can ask for a line of any length.
std::optional<size_t> ReadSmallCount(std::string_view text)
{
    return text.size() <= 2 ? ParseNumber<size_t>(text) : std::nullopt;
}

std::optional<NumberForm> ReadNumberForm(std::string_view form)
{
    // A pattern: "#,##0.0#" gives at least one digit before the point, the decimals ".0#" and
    // grouped thousands. An empty form ends here too, so form[0] exists below.
    if (form.find_first_not_of("0#,.") == form.npos)
    {
        const std::string_view whole = form.substr(0, form.find('.'));
        return NumberForm{int(std::ranges::count(whole, '0')), std::string(form.substr(whole.size())), whole.find(',') != whole.npos};
    }
    const char letter = char(std::toupper(static_cast<unsigned char>(form[0])));
    // "D5" asks for five digits and "D" for one; "F" and "N" without a count have two decimals.
    // Other letters give nothing.
    const std::optional<size_t> count = form.size() > 1 ? ReadSmallCount(form.substr(1)) : letter == 'D' ? 1 : 2;
    if (count && letter == 'D')
        return NumberForm{.minDigits = int(*count)};
    if (count && (letter == 'F' || letter == 'N'))
        return NumberForm{1, '.' + std::string(*count, '0'), letter == 'N'};
    return {};
}

std::optional<std::string> PadToWidth(const std::string& text, std::string_view width)
{
    const bool padsAfter = width.starts_with('-');
    const std::optional<size_t> wanted = ReadSmallCount(width.substr(padsAfter));
    if (!wanted)
        return {};
    const size_t letters = CountCharacters(text);
    // The larger of the two keeps the subtraction from wrapping: five letters in a width of 3 get
    // no blanks and aren't cut.
    const std::string blanks(std::max(*wanted, letters) - letters, ' ');
    return padsAfter ? text + blanks : blanks + text;
}

// What stands between the braces: number[,width][:form]
std::optional<std::string> FillPlace(std::string_view place, std::span<const TextArgument> arguments)
{
    // A comma behind the colon belongs to the form: in "0:#,##0" both positions become 1, which
    // means no width.
    const size_t colon = std::min(place.find(':'), place.size()), comma = std::min(place.find(','), colon);
    const std::optional<size_t> number = ReadSmallCount(place.substr(0, comma));
    if (!number || *number >= arguments.size())
        return {};
    std::string text = arguments[*number].text;
    // Texts ignore a form, as do infinite numbers and NaN.
    if (colon + 1 < place.size() && arguments[*number].isNumber)
    {
        const std::optional<NumberForm> form = ReadNumberForm(place.substr(colon + 1));
        if (!form)
            return {};
        const NumberFormat signs =
            form->groupsThousands ? SpacingFormatProvider::GetCurrentLocalizedNumberFormat() : NumberFormat{"", "."};
        text = FormatDigits(text, form->decimalPoints, signs, form->minDigits);
    }
    return comma < colon ? PadToWidth(text, place.substr(comma + 1, colon - comma - 1)) : text;
}
}

TextArgument::TextArgument(float number) : text(ShortestDigits(number)), isNumber(std::isfinite(number)) {}
TextArgument::TextArgument(double number) : text(ShortestDigits(number)), isNumber(std::isfinite(number)) {}

std::string FormatTexts(std::string_view format, std::span<const TextArgument> arguments)
{
    std::string text;
    while (!format.empty())
    {
        // A place ends at the next brace, which must be a closing one.
        const size_t end = format[0] == '{' ? format.find_first_of("{}", 1) : format.npos;
        const bool isPlace = end != format.npos && format[end] == '}';
        if (const std::optional<std::string> filled = isPlace ? FillPlace(format.substr(1, end - 1), arguments) : std::nullopt)
        {
            // Goes straight to the result, so braces inside an argument aren't filled again.
            text += *filled;
            format.remove_prefix(end + 1);
            continue;
        }
        text += format[0];
        // A doubled brace becomes one: "{{0}}" gives "{0}".
        format.remove_prefix(format.starts_with("{{") || format.starts_with("}}") ? 2 : 1);
    }
    return text;
}

std::string FormatTexts(std::string_view format, std::span<const std::string> arguments)
{
    return FormatTexts(format, std::vector<TextArgument>(arguments.begin(), arguments.end()));
}
