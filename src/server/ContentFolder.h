#pragma once
// The content that a server hands out: a folder for each kind, "Database" or "Images", which its operator fills.
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

class ContentFolder
{
public:
    explicit ContentFolder(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    // Says in the log what no game will be able to use. Only before the server starts: it reads the game's tables and tuning anew.
    void Check() const;

    // For "Database/_metainfo.json": that kind's files with their digests. `address` is where players find the folder.
    std::optional<std::string> List(const std::string& address, std::string_view name);
    std::optional<std::filesystem::path> Find(std::string_view name) const;            // "Database/NitroSetupMeta.json", or nothing

private:
    struct Digest
    {
        std::filesystem::file_time_type written;
        uintmax_t size = 0;
        std::string md5;
    };

    std::set<std::filesystem::path> FilesOf(std::string_view kind) const;      // each by its path below the kind's folder
    const std::string& DigestOf(const std::filesystem::path& file);    // empty when it cannot be read

    std::filesystem::path m_folder;
    std::map<std::filesystem::path, Digest> m_digests;                 // every game asks for the lists at its start
};
