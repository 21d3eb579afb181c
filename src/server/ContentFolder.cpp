#include "server/ContentFolder.h"
#include "data/updates/ContentCache.h"
#include "data/updates/ContentUpdate.h"
#include "engine/Resources.h"
#include "engine/web/Web.h"
#include "foundation/CryptUtils.h"
#include "persistence/server/Requests.h"
#include <set>

namespace
{
constexpr std::string_view servedKinds[] = {"Database", "Common", "Stages", "Images", "Localization", "CarCustomization"};

std::set<std::filesystem::path> ServedFiles(const std::filesystem::path& folder)       // each by its path below it
{
    std::set<std::filesystem::path> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, error))
        if (entry.is_regular_file(error) && !entry.path().filename().string().starts_with('.'))
            files.insert(entry.path().lexically_relative(folder));
    return files;
}
}

const std::string& ContentFolder::DigestOf(const std::filesystem::path& file)
{
    std::error_code error;
    const auto written = std::filesystem::last_write_time(file, error);
    const uintmax_t size = std::filesystem::file_size(file, error);
    Digest& digest = m_digests[file];
    if (digest.md5.empty() || digest.written != written || digest.size != size)
    {
        const std::optional<std::string> bytes = ReadFile(file, ContentCache::MostBytes);
        digest = {written, size, bytes ? CryptUtils::CalcMD5(*bytes) : ""};
    }
    return digest.md5;
}

std::string ContentFolder::List(std::string_view kind, const std::string& address)
{
    std::vector<CDNMetaDataLink> links;
    for (const std::filesystem::path& file : ServedFiles(m_folder / kind))
    {
        const std::string& md5 = DigestOf(m_folder / kind / file);
        if (md5.empty())
            continue;
        std::string url = fmt::format("{}/{}", address, kind);
        for (const std::filesystem::path& part : file)
            url += "/" + EscapeForAddress(part.string());
        links.push_back({file.filename(), url, md5, file.has_parent_path() ? "/" + file.parent_path().string() : ""});
    }
    return ToPlainJson(links);
}

std::optional<std::string> ContentFolder::Read(const std::string& address, std::string_view name)
{
    const size_t slash = name.find('/');
    const auto kind = std::ranges::find(servedKinds, name.substr(0, slash));
    if (slash == name.npos || kind == std::end(servedKinds))
        return std::nullopt;
    const std::string_view file = name.substr(slash + 1);
    if (file == Requests::META_FILE_NAME)
        return List(*kind, address);
    for (const std::filesystem::path& served : ServedFiles(m_folder / *kind))          // so no path is made of what a player sent
        if (served.string() == file)
            return ReadFile(m_folder / *kind / served, ContentCache::MostBytes);
    return std::nullopt;
}
