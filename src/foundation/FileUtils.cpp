/*
 * Wraps file operations so that a failure ends in the log or a plain return value. Deletions and
 * writes run inside Guarded, which turns an exception into a log line; queries use error codes or
 * a fallback value. The folder functions list the children first and then call the single
 * deletions, each with a guard of its own.
 */
#include "foundation/FileUtils.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/Texts.h"

namespace fs = std::filesystem;

namespace
{
// Each file and each folder is handled by itself, so one failure does not stop the others.
template<class Action>
void Guarded(const char* what, const fs::path& path, Action action)
{
    try
    {
        action();
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("{} {}. Message: {}", what, path.string(), error.what()));
    }
}

std::vector<fs::path> Children(const fs::path& folder, bool folders)
{
    // Collected before anything is deleted, so the iterator does not run over a folder that is
    // changing.
    std::vector<fs::path> children;
    // A link to a folder counts as a file, so deleting it removes the link and leaves its target
    // alone.
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        if ((entry.is_directory() && !entry.is_symlink()) == folders)
            children.push_back(entry.path());
    return children;
}

std::string Normalized(const fs::path& path)
{
    // Makes two spellings comparable: "/A/b/../C/" becomes "/a/c". Links are not resolved.
    std::string text = fs::absolute(path).lexically_normal().string();
    while (text.size() > 1 && text.ends_with('/'))
        text.pop_back();
    return ToLower(text);
}
}

bool FileUtils::Exist(const Path& path)
{
    std::error_code error;
    return fs::is_regular_file(path, error);
}

size_t FileUtils::SizeOf(const Path& path)
{
    std::error_code isMissing;
    const uintmax_t size = fs::file_size(path, isMissing);
    return isMissing ? 0 : size_t(size);
}

void FileUtils::Delete(const Path& path)
{
    // A file that is already missing is no error to fs::remove, so nothing is logged.
    Guarded("Error File Deleting", path, [&] { fs::remove(path); });
}

void FileUtils::DeleteFilesAt(const Path& folder)
{
    Guarded("Error Deleting Files At", folder, [&]
    {
        for (const Path& file : Children(folder, false))
            Delete(file);
    });
}

void FileUtils::DeleteDirectory(const Path& folder)
{
    Guarded("Error Directory Deleting", folder, [&] { fs::remove_all(folder); });
}

void FileUtils::DeleteDirectoriesAt(const Path& folder, const Path& exceptDirPath)
{
    Guarded("Error Deleting Directories At", folder, [&]
    {
        // Only direct children are compared, so a folder to keep that lies deeper goes with its
        // parent. An empty text matches no child, and all are deleted.
        const std::string kept = exceptDirPath.empty() ? "" : Normalized(exceptDirPath);
        for (const Path& child : Children(folder, true))
            if (Normalized(child) != kept)
                DeleteDirectory(child);
    });
}

void FileUtils::ClearDirectory(const Path& folder, const Path& exceptDirPath)
{
    // When the folder is missing, both steps log it.
    DeleteFilesAt(folder);
    DeleteDirectoriesAt(folder, exceptDirPath);
}

void FileUtils::SaveToFile(const Path& path, std::string_view bytes)
{
    Guarded("Error writing to", path, [&]
    {
        if (!WriteFileWhole(path, bytes))
            throw std::runtime_error(std::strerror(errno));
    });
}

std::string FileUtils::LoadBytesFromFile(const Path& path)
{
    return ReadFile(path).value_or("");
}
