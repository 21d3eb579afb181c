#pragma once
// Keeps a set of metas in step with a server. A manifest lists the set's files with a stamp each; what has changed is
// downloaded into a cache, and the set is loaded from there, or else from the files that are built in:
//
//     manager.Initialize(params, [&manager](bool loaded) { if (loaded) Show(manager.Get<VinylSharedMeta>(7)); });
//
// The game starts none: the looks of its cars come with data/updates/ContentUpdate.h.
#include "core/spare/Singleton.h"
#include "data/spare/ConfigStorage.h"
#include "data/spare/MetaSet.h"
#include "engine/Task.h"
#include <functional>

class DownloadManager;

class SharedConfigManager : public MetaSet, public TaskOwner
{
public:
    static constexpr const char* ManifestFilenameBase = "dictionary_srv_metainfo";

    struct ConfigInfo
    {
        std::string crc32;                             // only compared with those of other manifests
        std::string urlRelative;                       // below the server's, the cache's and the built-in folder

        bool operator==(const ConfigInfo&) const = default;
    };

    struct Manifest
    {
        std::string version;                           // of the game
        std::vector<ConfigInfo> files;                 // in the order of loading

        bool Lists(const ConfigInfo& file) const;
        bool Equals(const Manifest& other) const;      // in whatever order
    };

    struct Params
    {
        std::string uniqueName = "no_key";
        std::string uniqueResourcesFolder;
        std::string url;                               // ends with "/"
        std::shared_ptr<IConfigDataManager> dataManager;
        std::shared_ptr<const IConfigFormat> formatter;
        bool allowMultithreading = false;              // reads files side by side; then an id that comes twice fails the load
    };

    using OnFinish = std::function<void(bool loaded)>;
    using OnProgress = std::function<void(float share)>;

    SharedConfigManager();
    ~SharedConfigManager();

    // Takes some frames. The set is empty until it is whole, and stays so when neither cache nor built-in files are good.
    void Initialize(Params params, OnFinish onFinish, bool forceLoadingFromResources = false, OnProgress onProgress = nullptr);
    void InitializeInEditor(Params params, OnFinish onFinish);      // at once, from the built-in files of any version
    void Clear();                                      // a load that is under way ends as failed

    bool initialized() const { return m_initialized; } // a load has ended, well or not
    const std::string& subfolder() const { return m_params.uniqueResourcesFolder; }
    const DownloadManager* downloadManager() const { return m_downloadManager.get(); }

private:
    enum class Source { Cache, Fallback };
    using LoadedMeta = std::optional<std::shared_ptr<BaseMeta>>;

    // A task writes its result into the task that awaits it; Clear ends them together.
    Task InitializeCoroutine(bool forceLoadingFromResources);
    Task DownloadManifest(std::optional<Manifest>* online);
    Task UpdateCache(Manifest online, bool* isWhole);
    Task Load(Source source, bool* loaded);
    Task OneByOneDeserialization(Manifest manifest, Source source, std::optional<Tree>* tree);
    Task ParallelDeserialization(Manifest manifest, Source source, std::optional<Tree>* tree);

    bool ReportProgress(float share);                  // false when the listener has ended this load
    void Finish(bool loaded);

    std::string ManifestFilename() const { return ManifestFilenameBase + ("." + m_params.formatter->fileExtension()); }
    std::string CorrectPath(const std::string& relativePath) const { return subfolder() + "/" + relativePath; }
    std::optional<std::string> Read(Source source, const std::string& relativePath) const;
    std::optional<std::string> ReadConfig(Source source, const ConfigInfo& file) const;
    std::optional<Manifest> ReadManifest(Source source) const;
    bool Cache(std::string_view data, const std::string& relativePath) const;
    bool CopyToCache(const ConfigInfo& builtIn) const;

    Params m_params;
    OnFinish m_onFinish;
    OnProgress m_onProgress;
    std::unique_ptr<DownloadManager> m_downloadManager;
    int m_generation = 0;                              // one more for each load
    bool m_initialized = false;
};

class CustomSharedConfigManager : public SharedConfigManager
{
};

// The game's own set, which stays empty.
struct ClientConfigManager : Singleton<CustomSharedConfigManager>
{
    static SharedConfigManager::Params ConstructParameters();
    static void Initialize(SharedConfigManager::OnFinish, bool forceLoadingFromResources, SharedConfigManager::OnProgress) {}
    static void ClearPersistencePath();                // deletes the set's cache
    static const std::string& GetDbPath() { return instance().subfolder(); }
};
