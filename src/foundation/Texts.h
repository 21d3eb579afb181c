#pragma once
#include "engine/Describe.h"
#include "engine/Math.h"
#include <charconv>
#include <string>
#include <string_view>

// The number that the whole text is; empty when anything else stands in it, even a plus or a space, or when it is too large.
template<class Number>
std::optional<Number> ParseNumber(std::string_view text)
{
    Number number{};
    const char* const end = text.data() + text.size();
    const auto [last, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && last == end ? std::optional(number) : std::nullopt;
}
std::optional<int> TryParseInt(std::string_view text); // with or without a sign and spaces around it

struct EnumUtils
{
    // The value of that name or number; the default when there is none. Servers send states this way.
    template<class T>
    static T GetEnum(std::string_view description, T defaultValue)
    {
        T value = defaultValue;
        if (SetEnum(*TypeOf<T>(), description, &value))
            return value;
        return T(ParseNumber<int>(description).value_or(int(defaultValue)));
    }
};

template<class T>
inline const int EnumCount = int(TypeOf<T>()->count);

std::string ToLower(std::string_view text);            // of Latin letters only
