/*
 * Turns a folder on the disk into what players can download. List walks one kind's folder anew for
 * each call and gives every readable file an address and an MD5 digest, which DigestOf remembers
 * until the file changes. Find goes the other way, from a requested name to a file on the disk.
 */
#include "server/ContentFolder.h"
#include "data/updates/ContentCache.h"
#include "data/updates/ContentUpdate.h"
#include "engine/Resources.h"
#include "engine/web/Web.h"
#include "foundation/CryptUtils.h"
#include "persistence/server/Requests.h"

std::set<std::filesystem::path> ContentFolder::FilesOf(std::string_view kind) const
{
    // A set is sorted, so the list keeps its order from call to call.
    std::set<std::filesystem::path> files;
    std::error_code error;
    constexpr auto others = std::filesystem::directory_options::skip_permission_denied;
    // A kind without a folder sets the error and gives no entries, hence an empty list.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(m_folder / kind, others, error))
        if (entry.is_regular_file(error) && !entry.path().filename().string().starts_with('.'))
            files.insert(entry.path().lexically_relative(m_folder / kind));
    return files;
}

const std::string& ContentFolder::DigestOf(const std::filesystem::path& file)
{
    std::error_code error;
    const auto written = std::filesystem::last_write_time(file, error);
    const uintmax_t size = std::filesystem::file_size(file, error);
    Digest& digest = m_digests[file];
    // A file seen for the first time has an empty digest here. So has one that could not be read,
    // which is therefore tried again at each call.
    if (digest.md5.empty() || digest.written != written || digest.size != size)
    {
        const std::optional<std::string> bytes = ReadFile(file, ContentCache::MostBytes);
        digest = {written, size, bytes ? CryptUtils::CalcMD5(*bytes) : ""};
    }
    return digest.md5;
}

std::optional<std::string> ContentFolder::List(const std::string& address, std::string_view name)
{
    const auto kind = std::ranges::find_if(ContentCache::kinds, [name](std::string_view served)
    {
        return name == fmt::format("{}/{}", served, Requests::META_FILE_NAME);
    });
    if (kind == std::end(ContentCache::kinds))
        return std::nullopt;
    std::vector<CDNMetaDataLink> links;
    for (const std::filesystem::path& file : FilesOf(*kind))
    {
        const std::string& md5 = DigestOf(m_folder / *kind / file);
        if (md5.empty())
            continue;
        std::string url = fmt::format("{}/{}", address, *kind);
        // Each part is escaped by itself, so the slashes between them stay: "a/b c.json" keeps its
        // folder.
        for (const std::filesystem::path& part : file)
            url += "/" + EscapeForAddress(part.string());
        links.push_back({file.filename(), url, md5, file.has_parent_path() ? "/" + file.parent_path().string() : ""});
    }
    return ToPlainJson(links);
}

std::optional<std::filesystem::path> ContentFolder::Find(std::string_view name) const
{
    // The text "/." covers both "Images/../x" and hidden files like "Images/.x", which FilesOf
    // leaves out as well.
    if (!std::ranges::count(ContentCache::kinds, name.substr(0, name.find('/'))) || name.find("/.") != name.npos)
        return std::nullopt;
    const std::optional<std::filesystem::path> file = ResolvePath(m_folder, name);
    std::error_code error;
    return file && std::filesystem::is_regular_file(*file, error) ? file : std::nullopt;
}
