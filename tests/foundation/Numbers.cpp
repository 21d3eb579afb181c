/*
 * Checks how numbers are shortened, rounded and grouped for a language. The language is shared
 * state that OnLanguageChanged sets, so each group of checks chooses it first, and the test ends
 * on EN for whatever runs next.
 */
#include "foundation/Numbers.h"
#include <doctest/doctest.h>

TEST_CASE("numbers as the player reads them")
{
    // 9999 is written whole. 10499 and 10500 round to 10K and 11K, but 150999 is cut to 150K, and
    // 12345678 is counted in millions as 12KK.
    const struct { std::string text; const char* english; const char* russian; const char* german; } cases[] = {
        {"9999", "9,999", "9 999", "9.999"},
        {"10499", "10K", "10K", "10K"},
        {"10500", "11K", "11K", "11K"},
        {"99999", "100K", "100K", "100K"},
        {"150999", "150K", "150K", "150K"},
        {"1234567", "1,234K", "1 234K", "1.234K"},
        {"12345678", "12KK", "12KK", "12KK"},
        {"-20000", "-20,000", "-20 000", "-20.000"},
        {"0", "0", "0", "0"},
    };
    for (const auto& c : cases)
    {
        INFO(c.text);
        SpacingFormatProvider::OnLanguageChanged("EN");
        CHECK(FormatLocalizedNumberWithK(std::stoi(c.text)) == c.english);
        // PT stands in for the russian column: it groups with a space as well.
        SpacingFormatProvider::OnLanguageChanged("PT");
        CHECK(FormatLocalizedNumberWithK(std::stoi(c.text)) == c.russian);
        SpacingFormatProvider::OnLanguageChanged("DE");
        CHECK(FormatLocalizedNumberWithK(std::stoi(c.text)) == c.german);
    }

    // ".0" keeps its digit and ".##" drops zeros, so 3 stays "3". Halves go away from zero (0.25
    // gives 0,3), and -0.04 loses its sign once it rounds to zero.
    const struct { float value; const char* suffix; const char* text; } decimals[] = {
        {245.6f, "", "246"},   {1234.5f, ".0", "1 234,5"}, {12345, ".0", "12,3K"}, {0.25f, ".0", "0,3"},
        {2.5f, "", "3"},       {3, ".##", "3"},            {3.14159f, ".##", "3,14"}, {3.5f, ".00", "3,50"},
        {-0.04f, ".0", "0,0"}, {999.96f, ".0", "1 000,0"}, {0.05f, ".0", "0,1"},   {250000, "", "250K"},
    };
    SpacingFormatProvider::OnLanguageChanged("RU");
    for (const auto& c : decimals)
    {
        INFO(c.value);
        CHECK(FormatLocalizedNumberWithK(c.value, c.suffix) == c.text);
    }
    CHECK(FormatCash(1234567) == "1 234 567");
    CHECK(FormatCash(-1500) == "-1 500");
    // The smallest int has no positive counterpart in 32 bits, so a formatter that flips the sign
    // first would fail here.
    CHECK(FormatCash(INT32_MIN) == "-2 147 483 648");
    CHECK(FormatVIPScores(5) == "+5");
    CHECK(FormatVIPScores(14175) == "+14175");
    SpacingFormatProvider::OnLanguageChanged("EN");
}
