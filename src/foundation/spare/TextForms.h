#pragma once
#include "engine/Math.h"
#include <string>
#include <string_view>

// "x*z" and "x?z": any run of characters, any single one.
struct Wildcard
{
    static bool IsMatch(std::string_view input, std::string_view pattern, char singleWildcard = '?', char multipleWildcard = '*');
};

std::string ToRoman(int number);                       // I to X, else empty

std::string ToJSON(const Color& color);                // {"R":"255", "G":..}, whole numbers from 0 to 255
Color ColorFromJSON(std::string_view text);            // throws when a channel is missing
