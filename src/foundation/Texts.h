#pragma once
#include "engine/Describe.h"
#include "engine/Math.h"
#include <charconv>
#include <string>
#include <string_view>

// "x*z" and "x?z": any run of characters, any single one.
struct Wildcard
{
    static bool IsMatch(std::string_view input, std::string_view pattern, char singleWildcard = '?', char multipleWildcard = '*');
};

struct EnumUtils
{
    // The value of that name or number; the default when there is none. Servers send states this way.
    template<class T>
    static T GetEnum(std::string_view description, T defaultValue)
    {
        T value = defaultValue;
        int number = 0;
        if (SetEnum(*TypeOf<T>(), description, &value))
            return value;
        const auto [end, error] = std::from_chars(description.data(), description.data() + description.size(), number);
        return error == std::errc() && end == description.data() + description.size() ? T(number) : defaultValue;
    }
};

template<class T>
inline const int EnumCount = int(TypeOf<T>()->count);

std::optional<int> TryParseInt(std::string_view text); // with or without a sign and spaces around it
std::string ToLower(std::string_view text);            // of Latin letters only
std::string ToRoman(int number);                       // I to X, else empty

std::string ToJSON(const Color& color);                // {"R":"255", "G":..}, whole numbers from 0 to 255
Color ColorFromJSON(std::string_view text);            // throws when a channel is missing
