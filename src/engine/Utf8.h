#pragma once
// All texts are UTF-8, where a character takes one to four bytes.
#include <string>
#include <string_view>

inline constexpr size_t longestText = 20'000;                  // bytes; to lay out one of megabytes takes minutes and gigabytes

struct Utf8Character
{
    char32_t code = 0xFFFD;            // the replacement character, when it is damaged
    size_t bytes = 0;                  // 0: damaged
};
Utf8Character FirstCharacter(std::string_view text);           // which may come from outside

std::string AsUtf8(char32_t character);
size_t CountCharacters(std::string_view text);

inline bool IsInsideCharacter(char byte)                       // not its first byte
{
    return (byte & 0xC0) == 0x80;
}

char32_t Capital(char32_t letter);                             // of Latin and Cyrillic ones
std::string InCapitals(std::string_view text);
