/*
 * Gives the MD5 of a file, read whole into memory; an unreadable file throws.
 */
#include "foundation/CryptUtils.h"
#include "engine/Resources.h"

std::string CryptUtils::CalculateMD5(const std::filesystem::path& path)
{
    const std::optional<std::string> bytes = ReadFile(path, SIZE_MAX);
    if (!bytes)
        throw std::runtime_error("Cannot read " + path.string());
    return CalcMD5(*bytes);
}
