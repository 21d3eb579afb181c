/*
 * Turns configuration objects into JSON text and back, and moves such text between the built-in
 * resources, the data folder and the caller. The format classes know nothing of files and the data
 * managers nothing of JSON; strings are all that passes between them. Failures come back as an
 * empty optional or false, mostly with a line in the log.
 */
#include "data/spare/ConfigStorage.h"
#include "engine/Resources.h"
#include "foundation/RecordJson.h"
#include "foundation/SafeCall.h"
#include "foundation/spare/Console.h"

namespace
{
constexpr const char* storageContext = "DefaultConfigDataManager";

std::optional<std::string> LoggedIfMissing(std::optional<std::string> data, const std::string& path)
{
    if (!data)
        Console::LogError("Can't read asset from resources: " + path + "!", storageContext);
    return data;
}
}

bool JsonConfigFormat::Read(std::string_view data, void* newObject, const Type& type) const
{
    try
    {
        // A refusal and a JsonError both end at the log line below and return false, whereupon
        // Deserialize drops the partly filled object. Exceptions of other types pass through to
        // the caller.
        if (JSON::Read(data, newObject, type, true))
            return true;
    }
    catch (const JsonError& error)
    {
        Console::LogException(error);
    }
    Console::LogError("Invalid json!", "JsonConfigFormat");
    return false;
}

std::string JsonConfigFormat::Write(const void* object, const Type& type) const
{
    return JSON::Write(object, type, m_useShortClassnames);
}

std::string FormattedJsonConfigFormat::Write(const void* object, const Type& type) const
{
    return JSON::Format(JsonConfigFormat::Write(object, type));
}

std::optional<std::string> DefaultConfigDataManager::GetFallbackData(const std::string& relativePath)
{
    // Resources are looked up without their extension: "cars/list.json" is loaded as "cars/list".
    const auto asset = LoadResource<TextAsset>(std::filesystem::path(relativePath).replace_extension().string());
    return LoggedIfMissing(asset ? std::optional(asset->text) : std::nullopt, relativePath);
}

bool DefaultConfigDataManager::SetCachedData(std::string_view data, const std::string& relativePath)
{
    const auto file = ResolvePath(GetFolders().data, relativePath);
    if (file && WriteFileWhole(*file, data))
        return true;
    // errno is consulted only when a file name was resolved, since otherwise no write was tried.
    Console::LogError(fmt::format("Failed for: {}\n{}", relativePath, file ? std::strerror(errno) : "no file name"), storageContext);
    return false;
}

std::optional<std::string> DefaultConfigDataManager::GetCachedData(const std::string& relativePath)
{
    // Unlike the fallback, a missing file is not logged here.
    const auto file = ResolvePath(GetFolders().data, relativePath);
    return file ? ReadFile(*file) : std::nullopt;
}

std::optional<std::string> EditorDefaultConfigDataManager::GetFallbackData(const std::string& path)
{
    return LoggedIfMissing(ReadFile(path), path);
}
