/*
 * Stores car pictures as files that begin with a head of 16 hex digits, half for the edition of
 * game and content, half for the car's look. Find accepts a file only if its head matches, so a
 * change in either makes the old picture count as absent, and Keep then replaces it. Both work in
 * jobs that hold their own copies of what they need.
 */
#include "carmodel/CarAlbum.h"
#include "data/updates/ContentCache.h"
#include "engine/Hash.h"
#include "engine/Resources.h"
#include "persistence/Career.h"
#include <fmt/format.h>

static std::filesystem::path FileOf(const std::string& name)
{
    return Career::Folder() / "cache/cars" / (name + ".car");
}

// Of this build of the game, and of the files that a person may have edited since, here or on the server.
CarAlbum::CarAlbum()
{
    std::error_code ignored;
    const auto add = [&](const std::filesystem::path& file)
    {
        const auto time = std::filesystem::last_write_time(file, ignored).time_since_epoch().count();
        // A directory lists its files in no fixed order. A sum comes out the same in any order,
        // and an unsigned one may wrap.
        m_edition += TextHash(fmt::format("{} {}", file.filename().string(), time));           // in any order
    };
    // On Linux this link leads to the running program, whose time changes with a new build.
    add("/proc/self/exe");
    for (const std::filesystem::path& folder :
         {GetFolders().content / "Cars", GetFolders().content / "DB/Cars", ContentCache::Folder() / "CarCustomization"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder, ignored))
            add(file);
}

bool CarAlbum::IsNew()
{
    std::error_code ignored;
    // Keep creates this folder before its first file, so its absence means that none was written.
    return !std::filesystem::exists(FileOf("").parent_path(), ignored);
}

std::string CarAlbum::HeadOf(std::string_view look) const
{
    return fmt::format("{:08x}{:08x}", m_edition, TextHash(look));
}

Job<std::optional<Picture>> CarAlbum::Find(const std::string& name, std::string_view look) const
{
    return RunJob([file = FileOf(name), head = HeadOf(look)]() -> std::optional<Picture>
    {
        constexpr size_t most = 8 << 20;               // bytes
        const std::optional<std::string> bytes = ReadFile(file, most);
        return bytes && bytes->starts_with(head) ? DecodePicture(std::string_view(*bytes).substr(head.size())) : std::nullopt;
    });
}

void CarAlbum::Keep(const std::string& name, std::string_view look, Picture picture)
{
    auto write = [file = FileOf(name), head = HeadOf(look), picture = std::move(picture)]
    {
        std::error_code ignored;
        std::filesystem::create_directories(file.parent_path(), ignored);
        return WriteFileWhole(file, head + EncodePng(picture));        // on a full disk it is drawn again next time
    };
    // Waiting for the write before it keeps two pictures of one name in the order of the calls, so
    // the later one stays.
    m_writing = m_writing ? RunJob(std::move(write), {m_writing}) : RunJob(std::move(write));
}
