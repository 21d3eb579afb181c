#pragma once
// The content that a server hands out: a folder for each kind, "Database" or "Images", which its operator fills.
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// "Database/_metainfo.json" lists that kind's files with their digests, "Database/NitroSetupMeta.json" is one of them.
// `address` is where players find the folder. Nothing for any other name.
std::optional<std::string> ReadServedContent(const std::filesystem::path& folder, const std::string& address, std::string_view name);
