#include "data/texts/FormatText.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <vector>

namespace
{
struct NumberForm
{
    size_t minDigits = 1;                      // before the point
    size_t minDecimals = 0, maxDecimals = 0;
    bool groupsThousands = false;
};

template<class Real>
std::string ShortestDigits(Real number)
{
    char digits[400];                          // the longest double has 327 characters
    return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr};
}

// Two digits at most, so that no text can ask for a line of any length.
std::optional<size_t> ReadSmallCount(std::string_view text)
{
    size_t count = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), count);
    if (error != std::errc() || end != text.data() + text.size() || text.size() > 2)
        return {};
    return count;
}

std::optional<NumberForm> ReadNumberForm(std::string_view form)
{
    if (form.find_first_not_of("0#,.") == form.npos)
    {
        const std::string_view whole = form.substr(0, form.find('.')), decimals = form.substr(whole.size());
        const auto count = [](std::string_view part, char sign) { return size_t(std::ranges::count(part, sign)); };
        const size_t zeros = count(decimals, '0');
        return NumberForm{count(whole, '0'), zeros, zeros + count(decimals, '#'), count(whole, ',') > 0};
    }
    const char letter = char(std::toupper(static_cast<unsigned char>(form[0])));
    const std::optional<size_t> count = form.size() > 1 ? ReadSmallCount(form.substr(1)) : letter == 'D' ? 1 : 2;
    if (count && letter == 'D')
        return NumberForm{.minDigits = std::max<size_t>(*count, 1)};
    if (count && (letter == 'F' || letter == 'N'))
        return NumberForm{1, *count, *count, letter == 'N'};
    return {};
}

void AddOneToDigits(std::string& digits)
{
    size_t place = digits.size();
    for (; place > 0 && digits[place - 1] == '9'; --place)
        digits[place - 1] = '0';
    if (place > 0)
        ++digits[place - 1];
    else
        digits.insert(0, "1");
}

// Works on the digits, so that 64-bit numbers stay exact and 2.5 rounds to 3, as a player would round it.
std::string WriteInForm(std::string_view number, const NumberForm& form)
{
    const bool isNegative = number.starts_with('-');
    number.remove_prefix(isNegative);
    const size_t point = std::min(number.find('.'), number.size());
    std::string digits = std::string(number.substr(0, point)) += number.substr(std::min(point + 1, number.size()));
    const size_t kept = point + form.maxDecimals;
    const bool roundsUp = kept < digits.size() && digits[kept] >= '5';
    digits.resize(kept, '0');
    if (roundsUp)
        AddOneToDigits(digits);

    std::string whole = digits.substr(0, digits.size() - form.maxDecimals), decimals = digits.substr(whole.size());
    whole.erase(0, whole.find_first_not_of('0'));
    whole.insert(0, std::max(form.minDigits, whole.size()) - whole.size(), '0');
    for (size_t place = whole.size(); form.groupsThousands && place > 3; place -= 3)
        whole.insert(place - 3, ",");
    while (decimals.size() > form.minDecimals && decimals.back() == '0')
        decimals.pop_back();
    const bool showsMinus = isNegative && digits.find_first_not_of('0') != digits.npos;
    return (showsMinus ? "-" : "") + whole + (decimals.empty() ? "" : ".") + decimals;
}

std::optional<std::string> PadToWidth(const std::string& text, std::string_view width)
{
    const bool padsAfter = width.starts_with('-');
    const std::optional<size_t> wanted = ReadSmallCount(width.substr(padsAfter));
    if (!wanted)
        return {};
    const size_t letters = size_t(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
    const std::string blanks(std::max(*wanted, letters) - letters, ' ');
    return padsAfter ? text + blanks : blanks + text;
}

// What stands between the braces: number[,width][:form]
std::optional<std::string> FillPlace(std::string_view place, std::span<const TextArgument> arguments)
{
    const size_t colon = std::min(place.find(':'), place.size()), comma = std::min(place.find(','), colon);
    const std::optional<size_t> number = ReadSmallCount(place.substr(0, comma));
    if (!number || *number >= arguments.size())
        return {};
    std::string text = arguments[*number].text;
    if (colon + 1 < place.size() && arguments[*number].isNumber)
    {
        const std::optional<NumberForm> form = ReadNumberForm(place.substr(colon + 1));
        if (!form)
            return {};
        text = WriteInForm(text, *form);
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
        const size_t end = format[0] == '{' ? format.find_first_of("{}", 1) : format.npos;
        const bool isPlace = end != format.npos && format[end] == '}';
        if (const std::optional<std::string> filled = isPlace ? FillPlace(format.substr(1, end - 1), arguments) : std::nullopt)
        {
            text += *filled;
            format.remove_prefix(end + 1);
            continue;
        }
        text += format[0];
        format.remove_prefix(format.starts_with("{{") || format.starts_with("}}") ? 2 : 1);
    }
    return text;
}

std::string FormatTexts(std::string_view format, std::span<const std::string> arguments)
{
    return FormatTexts(format, std::vector<TextArgument>(arguments.begin(), arguments.end()));
}
