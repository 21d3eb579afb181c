#pragma once
// The version of this game, set by the build. Servers, saved records and ghosts compare the linear form.
#include <string>
#include <string_view>

struct GameVersion
{
    static constexpr int LINEAR_1_63_2 = 1'063'002;
    static constexpr int LINEAR_1_64_1 = 1'064'001;
    static constexpr int LINEAR_1_65_2 = 1'065'002;
    static constexpr int LINEAR_1_66_1 = 1'066'001;

    int major = 1, minor = 0, build = 0;
    int revision = -1;                                 // -1: none

    static const GameVersion& version();
    static std::string versionAsString() { return version().ToString(); }
    static int versionAsLinearNumber() { return version().Linear(); }
    static std::string platformAndVersionAsString();   // "Linux.1.66.1"

    // A text that is no version counts as 1.0.0, and is logged.
    static GameVersion Read(std::string_view text);
    static GameVersion ConvertLinearToVersion(int linear) { return {linear / 1'000'000, linear / 1000 % 1000, linear % 1000}; }
    static std::string ConvertLinearToString(int linear) { return ConvertLinearToVersion(linear).ToString(); }
    static constexpr int ConvertVersionToLinear(int major, int minor, int build) { return major * 1'000'000 + minor * 1000 + build; }

    int Linear() const { return ConvertVersionToLinear(major, minor, build); }
    std::string ToString() const;                      // "1.66.1"
};
