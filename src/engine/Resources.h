#pragma once
// Files of the game, found by a path without extension. One resolver turns every name into a file,
// so a name like "../../etc/passwd" in any data file opens nothing and is reported once.
#include "engine/Describe.h"
#include "engine/Signal.h"
#include <filesystem>
#include <initializer_list>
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

// What stands at a path, e.g. LoadResource<TextAsset>("Settings/Tuning"): a text, texture, mesh, template or any described
// record, which is read from <path>.json. Null when missing or damaged. A second load gives the same object.
// Built-in files only. Main thread only.
template<class T>
std::shared_ptr<const T> LoadResource(std::string_view path);

void ForgetUnusedResources();        // frees what nobody holds; called after a scene has gone
Signal<>& ForgettingResources();     // for those who can free more, and make it again when it is needed

struct TextAsset
{
    std::string text;
};

class SceneObject;
template<> std::shared_ptr<const TextAsset> LoadResource<TextAsset>(std::string_view path);      // .txt, .json, .xml, .csv
template<> std::shared_ptr<const SceneObject> LoadResource<SceneObject>(std::string_view path);  // a template: Template.h

// For the loaders of further kinds:
//
//     template<>
//     std::shared_ptr<const Texture> LoadResource<Texture>(std::string_view path)
//     {
//         return LoadOnce<Texture>(path, [](std::string_view path) -> std::shared_ptr<const Texture>
//         {
//             const std::optional<std::string> file = ReadResource(path, {".png", ".jpg"});
//             ...
//         });
//     }

// The first built-in file <path><ending>, in content/ before what tools/ made.
std::optional<std::filesystem::path> FindResource(std::string_view path, std::initializer_list<std::string_view> endings);
std::optional<std::string> ReadResource(std::string_view path, std::initializer_list<std::string_view> endings);

// What a folder of content/ holds, files and folders, as paths without extension and in the order of their names.
std::vector<std::string> ListResources(std::string_view folder);

using AnyResource = std::shared_ptr<const void>;
AnyResource FindLoaded(const std::type_info& kind, std::string_view path);
void KeepLoaded(const std::type_info& kind, std::string_view path, AnyResource resource);
bool ReadAsset(std::string_view path, void* asset, const Type& type);    // logs what is wrong with the file

template<class T, class Load>
std::shared_ptr<const T> LoadOnce(std::string_view path, Load load)
{
    if (const AnyResource loaded = FindLoaded(typeid(T), path))
        return std::static_pointer_cast<const T>(loaded);
    std::shared_ptr<const T> resource = load(path);
    if (resource)
        KeepLoaded(typeid(T), path, resource);
    return resource;
}

template<class T>
std::shared_ptr<const T> LoadResource(std::string_view path)
{
    return LoadOnce<T>(path, [](std::string_view name)
    {
        auto asset = std::make_shared<T>();
        return ReadAsset(name, asset.get(), *TypeOf<T>()) ? asset : nullptr;
    });
}
