/*
 * Turns names from game data into files below the content and made folders, and shares what was
 * loaded from them. A load by name asks the map of loaded objects first, then resolves the name,
 * reads the file and stores the result under its type and name. The map holds a reference itself,
 * so an object stays until ForgetUnusedResources finds no other holder. SetFolders empties the
 * map, so it belongs before the loads that are to see the new folders.
 */
#include "engine/Resources.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include <atomic>
#include <fcntl.h>
#include <fstream>
#include <malloc.h>
#include <pwd.h>
#include <typeindex>
#include <unistd.h>

namespace
{
std::filesystem::path ProgramFolder()
{
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return program.parent_path();
}

// content/ stands beside the program when installed, and above its build folder while we develop.
std::filesystem::path FindContent()
{
    // Climbs from the program's folder, so /game/build/bin finds /game/content. The root is its
    // own parent and ends the loop, as does the empty path left when the link can't be read; the
    // relative "content" then depends on the working directory.
    for (auto folder = ProgramFolder(); folder != folder.parent_path(); folder = folder.parent_path())
        if (std::filesystem::is_directory(folder / "content"))
            return folder / "content";
    return "content";
}

std::filesystem::path DataFolder()
{
    // A relative or empty value is passed over, here and for HOME, since it would make the folder
    // depend on the working directory.
    if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder == '/')
        return std::filesystem::path(folder) / "racing";
    const char* home = std::getenv("HOME");
    if (!home || *home != '/')
    {
        const passwd* user = getpwuid(getuid());
        home = user ? user->pw_dir : nullptr;
    }
    // Nowhere is better than a folder that is emptied: the player is told that nothing is saved.
    return std::filesystem::path(home && *home == '/' ? home : "/nonexistent") / ".local/share/racing";
}

// By kind and path. Never destroyed: static objects may outlive it.
auto& LoadedResources()
{
    static auto& loaded = *new std::map<std::pair<std::type_index, std::string>, AnyResource>;
    return loaded;
}

Folders& Chosen()
{
    static Folders folders{FindContent(), ProgramFolder() / "made", DataFolder()};
    return folders;
}

bool IsSafeName(std::string_view name)
{
    if (name.empty() || name.size() > 512 || name.front() == '/' || name.find("://") != name.npos)
        return false;
    for (const unsigned char c : name)
        if (c < 32 || c == 127 || c == '\\' || c == ':')
            return false;
    // Compares whole parts between slashes: "a/../b" is refused, "a..b" passes. For "a/.." the
    // second part begins at 2, find gives npos, and the minimum cuts it to the size 4.
    for (size_t begin = 0; begin <= name.size();)
    {
        const size_t end = std::min(name.find('/', begin), name.size());
        if (name.substr(begin, end - begin) == "..")
            return false;
        begin = end + 1;
    }
    return true;
}

bool WriteAll(int file, std::string_view bytes)
{
    while (!bytes.empty())
    {
        // write may take only some of the bytes, so the rest goes round again; an interrupted call
        // gives -1, which counts as 0 bytes.
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR)
            return false;
        bytes.remove_prefix(size_t(std::max<ssize_t>(written, 0)));
    }
    return fsync(file) == 0;
}
}

const Folders& GetFolders()
{
    return Chosen();
}

void SetFolders(Folders folders)
{
    Chosen() = std::move(folders);
    // The keys don't name a folder, so old entries would answer for the new one. Objects still
    // held elsewhere live on.
    LoadedResources().clear();
}

std::optional<std::filesystem::path> ResolvePath(const std::filesystem::path& folder, std::string_view name)
{
    if (IsSafeName(name))
        return folder / name;
    LogWarning(fmt::format("Refused a file name that leads out of the game's folders: '{:.80}'", name));
    return std::nullopt;
}

std::optional<std::string> ReadFile(const std::filesystem::path& path, size_t most)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    if (error || !std::filesystem::is_regular_file(path, error) || size > most)
        return std::nullopt;
    std::string bytes(size, '\0');
    std::ifstream file(path, std::ios::binary);
    // Fails when the file has shrunk since its size was taken; an empty file gives an empty
    // string, not nullopt.
    if (!file.read(bytes.data(), std::streamsize(size)))
        return std::nullopt;
    return bytes;
}

bool WriteFileWhole(const std::filesystem::path& path, std::string_view bytes)
{
    static std::atomic<int> count = 0;
    std::error_code error;
    std::filesystem::create_directories(path.parent_path(), error);
    std::filesystem::path beside = path;
    // In the same folder, as rename replaces a file in one step only within a file system. Process
    // and count keep writers apart: save.json is first written as save.json.4211.1.new.
    beside += fmt::format(".{}.{}.new", getpid(), ++count);
    const int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0)
        return false;
    const bool written = WriteAll(file, bytes);
    close(file);
    if (written)
        std::filesystem::rename(beside, path, error);
    // rename clears error when it succeeds, so a failure of create_directories doesn't linger
    // here.
    if (written && !error)
        return true;
    std::filesystem::remove(beside, error);
    return false;
}

// Resources

AnyResource FindLoaded(const std::type_info& kind, std::string_view path)
{
    const auto& resources = LoadedResources();
    const auto found = resources.find({kind, std::string(path)});
    return found == resources.end() ? nullptr : found->second;
}

void KeepLoaded(const std::type_info& kind, std::string_view path, AnyResource resource)
{
    LoadedResources().insert_or_assign({kind, std::string(path)}, std::move(resource));
}

Signal<>& ForgettingResources()
{
    static auto& signal = *new Signal<>;
    return signal;
}

void ForgetUnusedResources()
{
    ForgettingResources().Raise();
    // Say a record holds a texture that sorts before it: the first pass sees 2 holders of the
    // texture and erases only the record, the second erases the texture, the third finds nothing
    // and stops.
    size_t before;
    do                                   // one may hold the last of another
    {
        before = LoadedResources().size();
        std::erase_if(LoadedResources(), [](const auto& entry) { return entry.second.use_count() <= 1; });
    } while (LoadedResources().size() < before);

    constexpr size_t mostKeptFree = 32 << 20;           // bytes that the next scene need not ask the system for, which is slow
    if (mallinfo2().fordblks > mostKeptFree)
        malloc_trim(0);
}

std::optional<std::filesystem::path> FindResource(std::string_view path, std::initializer_list<std::string_view> endings)
{
    std::error_code error;
    // Tries each ending in content before turning to made, so content's last ending still beats
    // made's first.
    for (const auto* folder : {&GetFolders().content, &GetFolders().made})
        if (const auto file = ResolvePath(*folder, path))
            for (const std::string_view ending : endings)
                if (auto whole = file->string() + std::string(ending); std::filesystem::is_regular_file(whole, error))
                    return whole;
    return std::nullopt;
}

std::optional<std::string> ReadResource(std::string_view path, std::initializer_list<std::string_view> endings)
{
    const auto file = FindResource(path, endings);
    return file ? ReadFile(*file) : std::nullopt;
}

std::vector<std::string> ListResources(std::string_view folder)
{
    std::vector<std::string> paths;
    std::error_code error;
    // A folder that can't be opened gives an empty list. Two files that differ only in their
    // ending, such as a.png and a.json, give the same path twice.
    if (const auto place = ResolvePath(GetFolders().content, folder))
        for (const auto& entry : std::filesystem::directory_iterator(*place, error))
            paths.push_back(fmt::format("{}/{}", folder, entry.path().stem().string()));
    std::ranges::sort(paths);
    return paths;
}

bool ReadAsset(std::string_view path, void* asset, const Type& type)
{
    const std::optional<std::string> text = ReadResource(path, {".json"});
    if (!text)
        return false;
    std::string error;
    const bool read = ReadPlainJson(*text, asset, type, &error);
    if (!error.empty())
        LogError(fmt::format("{}.json, read as {}: {}", path, type.name, error));
    return read;
}

template<>
std::shared_ptr<const TextAsset> LoadResource<TextAsset>(std::string_view path)
{
    return LoadOnce<TextAsset>(path, [](std::string_view name) -> std::shared_ptr<const TextAsset>
    {
        std::optional<std::string> text = ReadResource(name, {".txt", ".json", ".xml", ".csv"});
        return text ? std::make_shared<TextAsset>(TextAsset{std::move(*text)}) : nullptr;
    });
}
