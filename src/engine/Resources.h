#pragma once
// Files of the game, found by a path without extension. One resolver turns every name into a file,
// so a name like "../../etc/passwd" in any data file opens nothing and is reported once.
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// Where the program may read and write. Everything else is out of reach of data.
struct Folders
{
    std::filesystem::path content;   // built-in files: content/ beside the program, and build results of tools/
    std::filesystem::path made;      // pictures, meshes and clips that tools/ made from recipes
    std::filesystem::path data;      // this player's: XDG_DATA_HOME/racing
};
const Folders& GetFolders();
void SetFolders(Folders folders);

// The file below the folder, or nothing when the name would lead out of it or holds what no name may hold.
std::optional<std::filesystem::path> ResolvePath(const std::filesystem::path& folder, std::string_view name);

std::optional<std::string> ReadFile(const std::filesystem::path& path, size_t most = 64 << 20);   // bytes
bool WriteFileWhole(const std::filesystem::path& path, std::string_view bytes);   // beside it, then renamed: old or new, never half

// A text, sprite, texture, data asset or template by its path, e.g. LoadResource<TextAsset>("Settings/Tuning").
// Null when missing. A second load of a path gives the same object. Built-in files only.
template<class T>
std::shared_ptr<const T> LoadResource(std::string_view path);

void ForgetUnusedResources();        // frees what nobody holds; called after a scene has gone

struct TextAsset
{
    std::string text;
};

class SceneObject;
template<> std::shared_ptr<const TextAsset> LoadResource<TextAsset>(std::string_view path);
template<> std::shared_ptr<const SceneObject> LoadResource<SceneObject>(std::string_view path);   // a template
