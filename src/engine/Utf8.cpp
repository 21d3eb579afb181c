/*
 * Decodes and encodes UTF-8 one character at a time, for counting and for capitals. Damage is
 * reported as zero bytes, so a caller that walks through a text has to step over such a byte
 * itself, as InCapitals does.
 */
#include "engine/Utf8.h"

Utf8Character FirstCharacter(std::string_view text)
{
    // Empty text counts as 0xFF, which the range check below turns away before any further byte is
    // read.
    const unsigned first = text.empty() ? 0xFF : uint8_t(text[0]);
    if (first < 0x80)
        return {first, 1};
    const size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || length > text.size())
        return {};
    // The head holds 5, 4 or 3 bits of the code: for C3 A9 it gives 3, and 3 << 6 | 0x29 is E9.
    char32_t code = first & (0x7Fu >> length);
    for (const char byte : text.substr(1, length - 1))
    {
        if (!IsInsideCharacter(byte))
            return {};
        code = code << 6 | (byte & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};      // below, a shorter form exists
    const bool isHalfOfPair = code >= 0xD800 && code < 0xE000;
    return code < smallest[length] || code > 0x10FFFF || isHalfOfPair ? Utf8Character() : Utf8Character{code, length};
}

std::string AsUtf8(char32_t character)
{
    if (character < 0x80)
        return {char(character)};
    const size_t length = character < 0x800 ? 2 : character < 0x10000 ? 3 : 4;
    std::string bytes(length, '\0');
    // Fills from the back, six bits a byte, until only the head's bits are left.
    for (size_t i = length; i-- > 1; character >>= 6)
        bytes[i] = char(0x80 | (character & 0x3F));
    constexpr unsigned heads[] = {0, 0, 0xC0, 0xE0, 0xF0};
    bytes[0] = char(heads[length] | character);
    return bytes;
}

size_t CountCharacters(std::string_view text)
{
    return size_t(std::ranges::count_if(text, [](char byte) { return !IsInsideCharacter(byte); }));
}

char32_t Capital(char32_t letter)
{
    // ÷ lies among the small letters; less 0x20 it would turn into ×.
    const bool isLatin = (letter >= U'a' && letter <= U'z') || (letter >= U'à' && letter <= U'þ' && letter != U'÷');
    if (isLatin || (letter >= U'а' && letter <= U'я'))
        return letter - 0x20;
    return letter >= U'ѐ' && letter <= U'џ' ? letter - 0x50 : letter;
}

std::string InCapitals(std::string_view text)
{
    std::string capitals;
    while (!text.empty())
    {
        const Utf8Character next = FirstCharacter(text);
        capitals += next.bytes > 0 ? AsUtf8(Capital(next.code)) : std::string(1, text[0]);
        text.remove_prefix(std::max<size_t>(next.bytes, 1));
    }
    return capitals;
}
