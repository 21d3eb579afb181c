/*
 * Checks that characters come back whole from UTF-8, that damaged bytes are refused and that
 * capitals leave alone what has none.
 */
#include "engine/Utf8.h"
#include <doctest/doctest.h>

TEST_CASE("characters survive the way through UTF-8")
{
    // The values lie around the edges where the length changes: U+7F takes one byte, U+80 two,
    // U+800 three, U+10000 four.
    for (const char32_t character : {U'a', U'\x7F', U'\x80', U'ё', U'\x7FF', U'\x800', U'€', U'\xFFFF', U'\x10000', U'\x10FFFF'})
    {
        const std::string text = AsUtf8(character);
        INFO(text);
        CHECK(FirstCharacter(text + "!").code == character);
        CHECK(FirstCharacter(text + "!").bytes == text.size());
        CHECK(CountCharacters(text) == 1);
    }
}

TEST_CASE("damaged UTF-8 is seen")
{
    const struct { const char* name; std::string_view text; } cases[] = {
        {"nothing",                     ""},
        {"a byte from the middle",      "\x91"},
        {"cut off",                     "\xE2\x82"},
        {"broken off by a letter",      "\xE2\x82!"},
        {"longer than it needs to be",  "\xE0\x80\xAF"},
        {"half of a pair",              "\xED\xA0\x80"},
        {"beyond the last character",   "\xF4\x90\x80\x80"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // 0 bytes stands for no character, so a caller that moves on by this number must check it
        // first.
        CHECK(FirstCharacter(c.text).bytes == 0);
    }
}

TEST_CASE("capitals of both languages, and what has none stays")
{
    // ё lies outside the run from а to я, and ÷ lies among the small Latin letters without being
    // one.
    CHECK(InCapitals("go, ёжик № 1 №\xFF é÷") == "GO, ЁЖИК № 1 №\xFF É÷");
}
