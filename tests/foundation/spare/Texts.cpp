/*
 * Checks wildcard matching, Roman numerals, colours as JSON and the build manifest, with the
 * inputs that each of them must refuse.
 */
#include "foundation/spare/CloudBuildManifest.h"
#include "foundation/spare/TextForms.h"
#include <doctest/doctest.h>

TEST_CASE("texts")
{
    // A star needs at least one character, so "xyz*" fails on "xyz". For "*abd" the matcher has to
    // give up the first "ab" of "abcabd" and try further on.
    const struct { std::string input, pattern; bool matches; } cases[] = {
        {"xyz", "x?z", true}, {"xyz", "x*z", true},   {"xyz", "*z", true},  {"xyz", "xyz*w", false}, {"xyzw", "xyz*", true},
        {"xyz", "xyz*", false}, {"", "*", false},     {"", "", true},       {"aaab", "a*ab", true},  {"abcabd", "*abd", true},
    };
    for (const auto& c : cases)
    {
        INFO(c.input, " ", c.pattern);
        CHECK(Wildcard::IsMatch(c.input, c.pattern) == c.matches);
    }
    CHECK(ToRoman(9) == "IX");
    CHECK(ToRoman(11).empty());
    // Channels are stored as bytes: 0.5 * 255 is cut to 127 and comes back as 127 / 255.
    CHECK(ColorFromJSON(ToJSON({1, 0, 0.5f, 1})) == Color{1, 0, 127 / 255.0f, 1});
    CHECK_THROWS(ColorFromJSON("{\"R\":\"1\"}"));
}

TEST_CASE("the manifest of a build")
{
    CHECK(CloudBuildManifest::Read(R"({"buildNumber": "41", "unknown": 1})").value().buildNumber == "41");
    CHECK_FALSE(CloudBuildManifest::Read("{"));
}
