#pragma once
// Fills the places of a text: FormatText("{0} of {1:00}", "lap", 3) is "lap of 03".
//
//     {0}                  as it is: 2.75, 9000000000
//     {0:00}  {0:0.0#}     a 0 is a digit that is always there, a # one that is there when needed; {0:#,0} groups thousands
//     {0:D2}               a whole number of at least two digits
//     {0:F1}  {0:N0}       so many decimals; N groups thousands
//     {0,5}   {0,-5}       blanks before or after it, up to that width
//     {{  }}               a brace
//
// A text may come from outside, so it is never a format for anything else. A place without an argument, or with a form that is
// not listed here, stays as it stands.
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

struct TextArgument
{
    std::string text;                          // of a number: its exact digits, without an exponent
    bool isNumber = false;

    TextArgument(std::string_view words) : text(words) {}
    TextArgument(float number);
    TextArgument(double number);
    template<std::integral Whole>
    TextArgument(Whole number) : text(std::to_string(number)), isNumber(true) {}
};

std::string FormatTexts(std::string_view format, std::span<const TextArgument> arguments);
std::string FormatTexts(std::string_view format, std::span<const std::string> arguments);

template<class... Arguments>
std::string FormatText(std::string_view format, const Arguments&... arguments)
{
    const TextArgument all[] = {TextArgument(arguments)...};
    return FormatTexts(format, all);
}
