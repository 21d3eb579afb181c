#pragma once
// The content that a server hands out: a folder for each kind, "Database" or "Images", which its operator fills.
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>

class ContentFolder
{
public:
    explicit ContentFolder(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    // "Database/_metainfo.json" lists that kind's files with their digests, "Database/NitroSetupMeta.json" is one of them.
    // `address` is where players find the folder. Nothing for any other name.
    std::optional<std::string> Read(const std::string& address, std::string_view name);

private:
    struct Digest
    {
        std::filesystem::file_time_type written;
        uintmax_t size = 0;
        std::string md5;
    };

    std::string List(std::string_view kind, const std::string& address);
    const std::string& DigestOf(const std::filesystem::path& file);    // empty when it cannot be read

    std::filesystem::path m_folder;
    std::map<std::filesystem::path, Digest> m_digests;                 // every game asks for the lists at its start
};
