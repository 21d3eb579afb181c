/*
 * Turns version texts into numbers and back. Read wraps the strict Parse and falls back to the
 * default version, while version() reads the build's text once and keeps the result.
 */
#include "data/GameVersion.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include <charconv>

namespace
{
std::optional<GameVersion> Parse(std::string_view text)
{
    // The -1 marks parts that must be given: "1" fails because minor stays -1, while "1.66" passes
    // with build 0 and no revision.
    GameVersion version{.major = -1, .minor = -1, .build = 0};
    int* const parts[] = {&version.major, &version.minor, &version.build, &version.revision};
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int* part : parts)
    {
        const auto [next, error] = std::from_chars(at, end, *part);
        // from_chars accepts a minus sign, hence the test for negatives. A trailing dot, as in
        // "1.66.", fails here too, with nothing left to read.
        if (error != std::errc() || *part < 0)
            return {};
        if (next == end)
            return version.minor >= 0 ? std::optional(version) : std::nullopt;
        if (*next != '.')
            return {};
        at = next + 1;
    }
    // Reached when a dot follows the fourth number.
    return {};
}
}

const GameVersion& GameVersion::version()
{
    static const GameVersion version = Read(VersionText());
    return version;
}

std::string GameVersion::platformAndVersionAsString()
{
    return PlatformName() + "." + versionAsString();
}

GameVersion GameVersion::Read(std::string_view text)
{
    const std::optional<GameVersion> version = Parse(text);
    if (!version)
        LogError(fmt::format("Requested game version {} incorrect! Will be used version {}", text, GameVersion().ToString()));
    return version.value_or(GameVersion());
}

std::string GameVersion::ToString() const
{
    return fmt::format("{}.{}.{}{}", major, minor, build, revision < 0 ? "" : "." + std::to_string(revision));
}
