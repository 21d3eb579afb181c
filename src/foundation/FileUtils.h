#pragma once
#include <filesystem>
#include <string>
#include <string_view>

// File operations that log a failure and never stop the caller, for caches that can be fetched again. What must not get
// lost goes through WriteFileWhole (engine/Resources.h).
struct FileUtils
{
    using Path = std::filesystem::path;

    static bool Exist(const Path& path);
    static size_t SizeOf(const Path& path);                                            // 0 when it is missing
    static void Delete(const Path& path);
    static void DeleteFilesAt(const Path& folder);                                     // not in its subfolders
    static void DeleteDirectory(const Path& folder);                                   // with everything in it
    static void DeleteDirectoriesAt(const Path& folder, const Path& exceptDirPath = {});
    static void ClearDirectory(const Path& folder, const Path& exceptDirPath = {});    // upper and lower case are equal

    static void SaveToFile(const Path& path, std::string_view bytes);
    static std::string LoadBytesFromFile(const Path& path);                            // empty when it cannot be read; logs nothing
};
