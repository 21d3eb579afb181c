/*
 * Loads the set of shared configurations, preferring a cache kept up to date from a server and
 * falling back to the data built into the game. Initialize clears the old state and starts a
 * coroutine that downloads the manifest, updates the cache, loads from it and, if that fails,
 * loads the built-in files. Tasks pass results through pointers and leave them untouched on
 * failure. A tree replaces the set just when it is complete. Listeners may start or clear a load
 * from inside a callback, so m_generation tells a running task whether it is still the current
 * one.
 */
#include "data/spare/SharedConfigManager.h"
#include "data/spare/DownloadManager.h"
#include "engine/Resources.h"
#include "engine/device/Device.h"
#include "engine/jobs/Jobs.h"
#include "foundation/FileUtils.h"

using ConfigInfo = SharedConfigManager::ConfigInfo;

DESCRIBE(ConfigInfo, STORED_AS("SharedConfigs.SharedConfigManager+ConfigInfo"), FIELD(crc32), FIELD(urlRelative));
DESCRIBE(SharedConfigManager::Manifest, STORED_AS("SharedConfigs.SharedConfigManager+Manifest"), FIELD(version), FIELD(files));

namespace
{
constexpr const char* context = "SharedConfigManager";

void Say(const std::string& message)
{
    Console::Log(message, context);
}

bool StaysInFolder(const std::vector<ConfigInfo>& files)
{
    // One path that does not resolve fails the whole list, since a manifest is taken or refused as
    // one. An empty list passes.
    return std::ranges::all_of(files, [](const ConfigInfo& file) { return ResolvePath({}, file.urlRelative).has_value(); });
}

// The job has copies of all it needs and touches no manager, so nobody has to wait for one whose load was given up.
auto StartParsing(const std::shared_ptr<const IConfigFormat>& format, std::optional<std::string> data)
{
    // The captured shared_ptr keeps the format alive until the job ends, even if a new Initialize
    // replaces m_params in the meantime.
    return RunJob([format, data = std::move(data)] { return format->Deserialize<std::shared_ptr<BaseMeta>>(data); });
}
}

bool SharedConfigManager::Manifest::Lists(const ConfigInfo& file) const
{
    return std::ranges::find(files, file) != files.end();
}

bool SharedConfigManager::Manifest::Equals(const Manifest& other) const
{
    // The order of files does not count, but repeats do. A manifest without a version equals
    // nothing, not even itself, so the empty one that stands in for a missing cache cannot pass as
    // up to date.
    return !version.empty() && version == other.version && std::ranges::is_permutation(files, other.files);
}

SharedConfigManager::SharedConfigManager() = default;
SharedConfigManager::~SharedConfigManager() = default;

void SharedConfigManager::Initialize(Params params, OnFinish onFinish, bool forceLoadingFromResources, OnProgress onProgress)
{
    // Has to come before the new parameters and listeners are stored: it stops the tasks that use
    // the old ones and tells the old onFinish that its load was given up.
    Clear();
    m_params = std::move(params);
    m_onFinish = std::move(onFinish);
    m_onProgress = std::move(onProgress);
    InitializeCoroutine(forceLoadingFromResources);
}

void SharedConfigManager::Clear()
{
    Say("Clearing");
    // Raised before the tasks are stopped, so that one which is on the stack right now, inside its
    // progress listener, finds out when ReportProgress returns.
    ++m_generation;
    StopTasks();
    // Comes after StopTasks, because the download tasks wait on this manager and UpdateCache holds
    // a reference to it.
    m_downloadManager.reset();
    m_initialized = false;
    SetTree({});
    // The listener is taken out of the member before it is called, so it is told once, even if it
    // calls Clear or Initialize itself.
    if (const OnFinish abandoned = std::exchange(m_onFinish, nullptr))
        abandoned(false);
}

// A task that its own listener has stopped would run on to its next wait, in what is another load by then.
bool SharedConfigManager::ReportProgress(float share)
{
    const int generation = m_generation;
    // Calls a copy, because the listener may start another load, which replaces m_onProgress while
    // the old function is still running.
    if (const OnProgress onProgress = m_onProgress)
        onProgress(share);
    return generation == m_generation;
}

void SharedConfigManager::Finish(bool loaded)
{
    // Set on failure as well: it says that the attempt is over, and the argument of onFinish says
    // how it went. It is set before the call, so the listener already sees the final state.
    m_initialized = true;
    Say("Finished!");
    if (const OnFinish onFinish = std::exchange(m_onFinish, nullptr))
        onFinish(loaded);
}

Task SharedConfigManager::InitializeCoroutine(bool forceLoadingFromResources)
{
    Say("Initializing..");
    if (!ReportProgress(0))
        co_return;
    bool triesCache = !forceLoadingFromResources, loaded = false;
    if (triesCache)
    {
        std::optional<Manifest> online;
        co_await DownloadManifest(&online);
        // Without an online manifest the cache is still tried as it stands, which lets the game
        // start offline with what it downloaded last. Just an update that fails halfway turns
        // triesCache off.
        if (online)
            co_await UpdateCache(*online, &triesCache);
    }
    if (triesCache)
        co_await Load(Source::Cache, &loaded);
    // The last resort, reached when the load was forced to the built-in data, when the update
    // failed, or when the cache could not be loaded.
    if (!loaded)
        co_await Load(Source::Fallback, &loaded);
    if (!loaded)
        Console::LogError(fmt::format("LoadFrom{}Fallback(): Files are corrypted!", triesCache ? "PersistanceThen" : ""),
                          context);
    Finish(loaded);
}

// Files

std::optional<std::string> SharedConfigManager::Read(Source source, const std::string& relativePath) const
{
    // Reading and Cache both send the path through CorrectPath, so a file is found under the name
    // it was stored with.
    const std::string path = CorrectPath(relativePath);
    return source == Source::Cache ? m_params.dataManager->GetCachedData(path) : m_params.dataManager->GetFallbackData(path);
}

std::optional<std::string> SharedConfigManager::ReadConfig(Source source, const ConfigInfo& file) const
{
    LogInfo("Config: Begin loading config: " + file.urlRelative);
    std::optional<std::string> data = Read(source, file.urlRelative);
    if (!data)
        LogError("Config: data is null: " + file.urlRelative);
    return data;
}

std::optional<SharedConfigManager::Manifest> SharedConfigManager::ReadManifest(Source source) const
{
    std::optional<Manifest> manifest = m_params.formatter->Deserialize<Manifest>(Read(source, ManifestFilename()));
    // A manifest with one path that leads out of the folder counts as none, before a file it names
    // is read or written.
    return manifest && StaysInFolder(manifest->files) ? manifest : std::nullopt;
}

bool SharedConfigManager::Cache(std::string_view data, const std::string& relativePath) const
{
    return m_params.dataManager->SetCachedData(data, CorrectPath(relativePath));
}

bool SharedConfigManager::CopyToCache(const ConfigInfo& builtIn) const
{
    const std::optional<std::string> data = Read(Source::Fallback, builtIn.urlRelative);
    // False when the built-in file is missing or the cache refuses it. The callers then do not
    // write the manifest.
    return data && Cache(*data, builtIn.urlRelative);
}

// The server

Task SharedConfigManager::DownloadManifest(std::optional<Manifest>* online)
{
    const std::string url = m_params.url + ManifestFilename();
    Say("Start downloading manifest: " + url);
    // UpdateCache goes on to use this same manager for the files, so this task has to run before
    // it.
    m_downloadManager = std::make_unique<DownloadManager>();
    DownloadManager::Item item;
    try
    {
        item = m_downloadManager->Add(url);
    }
    catch (const std::invalid_argument& error)
    {
        // An address that Add refuses counts as a failed download and not as an error of the load:
        // online stays empty and loading goes on.
        Say(fmt::format("Downloading of manifest failed: {}", error.what()));
        co_return;
    }
    m_downloadManager->StartDowload();
    co_await Until([this] { return m_downloadManager->isAllItemsDoneOrError(); });
    m_downloadManager->Stop();
    if (!item->isLoaded())
    {
        Say("Downloading of manifest failed: " + item->lastError);
        co_return;
    }
    const auto files = m_params.formatter->Deserialize<std::vector<ConfigInfo>>(item->data);
    // The server sends a bare list of files with no version. VersionText() is added here, so a
    // cache written under another version does not equal it, though its files may still be taken
    // over one by one.
    if (files && StaysInFolder(*files))
        *online = Manifest{VersionText(), *files};
    else
        Say("Could not parse downloaded manifest!");
}

// Expects isWhole to be true at the start and lowers it at the first failure. The manifest is
// taken by value because the coroutine still needs it after many waits.
Task SharedConfigManager::UpdateCache(Manifest online, bool* isWhole)
{
    const Manifest cached = ReadManifest(Source::Cache).value_or(Manifest());
    if (cached.Equals(online))
    {
        Say("Online manifest is equil to persistance. Perform loading from persistance path..");
        co_return;
    }
    Say("Check files to download..");
    const Manifest builtIn = ReadManifest(Source::Fallback).value_or(Manifest());
    DownloadManager& downloads = *m_downloadManager;
    for (const ConfigInfo& file : online.files)
    {
        // Each file has one of three sources, tried in this order. If the built-in manifest lists
        // A, the cached one lists B and neither lists C, then A is copied, B is left alone and C
        // is downloaded.
        if (builtIn.Lists(file))
        {
            Say(fmt::format(R"(Copying "{}" from fallback-data to cache as equil)", file.urlRelative));
            *isWhole &= CopyToCache(file);
        }
        else if (cached.Lists(file))
            Say(fmt::format(R"(Skip: "{}" as valid)", file.urlRelative));
        else
            downloads.Add(m_params.url + file.urlRelative)->tag = file.urlRelative;
    }

    if (downloads.items().empty())
        Say("Database is up to date!");
    else
    {
        Say("Start downloading..");
        downloads.StartDowload();
        while (!downloads.isAllItemsDoneOrError())
        {
            // When this is false, Clear has already destroyed the manager that downloads refers
            // to, so the task must leave without touching it again.
            if (!ReportProgress(downloads.progress()))
                co_return;
            co_await NextFrame();
        }
        Say(fmt::format("Downloading finished with all items valid: {}", downloads.isAllItemsDone() ? "True" : "False"));
    }

    // The manifest goes last, and only behind all of its files: it vouches for them at the next start.
    *isWhole &= downloads.isAllItemsDone();
    // Once something has failed, the && skips the remaining writes, the manifest's included. The
    // tag is the relative path given when the download was added.
    for (const DownloadManager::Item& item : downloads.items())
        *isWhole = *isWhole && Cache(item->data, item->tag);
    *isWhole = *isWhole && Cache(m_params.formatter->Serialize(online), ManifestFilename());
    downloads.Stop();
}

// Loading

Task SharedConfigManager::Load(Source source, bool* loaded)
{
    if (!ReportProgress(0))
        co_return;
    Say(fmt::format("Loading shared configs via: {}", source == Source::Cache ? "GetCachedData" : "GetFallbackData"));
    const std::optional<Manifest> manifest = ReadManifest(source);
    std::optional<Tree> tree;
    // In the branches that just warn, the tree stays empty and loaded keeps its false. A cache
    // from another version is refused this way, and the built-in data gets its turn.
    if (!manifest)
        Console::LogWarning("Manifest is null!", context);
    else if (manifest->version != VersionText())
        Console::LogWarning("Manifest version mismatch! Expected " + VersionText() + " but found " + manifest->version, context);
    else if (m_params.allowMultithreading && m_params.formatter->supportsMultithreading())
        co_await ParallelDeserialization(*manifest, source, &tree);
    else
        co_await OneByOneDeserialization(*manifest, source, &tree);
    if (!tree)
        co_return;
    SetTree(std::move(*tree));
    *loaded = true;

    // Without its files, the built-in manifest would vouch for whatever an earlier update left in the cache.
    const auto copy = [this](const ConfigInfo& file) { return CopyToCache(file); };
    // all_of stops at the first file that cannot be copied, and then the manifest is not written.
    // The set is loaded by then, so a full disk does not undo the load.
    if (source == Source::Fallback && std::ranges::all_of(manifest->files, copy))
        Cache(m_params.formatter->Serialize(*manifest), ManifestFilename());
}

Task SharedConfigManager::OneByOneDeserialization(Manifest manifest, Source source, std::optional<Tree>* tree)
{
    // Collected apart and handed over at the end, so a file that fails midway leaves the caller's
    // tree empty and not half filled.
    Tree read;
    for (size_t i = 0; i < manifest.files.size(); ++i)
    {
        const ConfigInfo& file = manifest.files[i];
        // Reported before the file is read: the first of four files announces 0.25, and the last
        // announces 1 while it still has to be parsed.
        if (!ReportProgress(float(i + 1) / float(manifest.files.size())))
            co_return;
        const std::optional<std::string> data = ReadConfig(source, file);
        if (!data)
            co_return;
        LoadedMeta meta;
        if (m_params.formatter->supportsMultithreading())
        {
            const Job<LoadedMeta> parsing = StartParsing(m_params.formatter, data);
            meta = co_await parsing;
        }
        else
        {
            meta = m_params.formatter->Deserialize<std::shared_ptr<BaseMeta>>(data);
            // This format is parsed right here and not in a job, so a frame is let through after
            // each file to keep the game moving.
            co_await NextFrame();
        }
        // Parsing can fail in two ways, with no value at all or with a value that holds a null
        // pointer.
        if (!meta || !*meta)
        {
            LogError("Config: could not deserialize data: " + file.urlRelative);
            co_return;
        }
        AddLoaded(read, *meta, file.urlRelative);      // of two with one id the first stays
    }
    *tree = std::move(read);
}

Task SharedConfigManager::ParallelDeserialization(Manifest manifest, Source source, std::optional<Tree>* tree)
{
    std::vector<Job<LoadedMeta>> jobs;
    for (const ConfigInfo& file : manifest.files)
    {
        // Files are read here, one a frame, and just the parsing goes to the jobs. A missing file
        // gives up the load, and jobs already started finish on their own.
        std::optional<std::string> data = ReadConfig(source, file);
        if (!data)
            co_return;
        jobs.push_back(StartParsing(m_params.formatter, std::move(data)));
        co_await NextFrame();
    }
    Tree read;
    for (size_t i = 0; i < jobs.size(); ++i)           // in the manifest's order, whichever is done first
    {
        while (!jobs[i].IsDone())
            co_await NextFrame();
        const LoadedMeta& meta = jobs[i].Result();
        // Stricter than the one-by-one way: an id that is already taken fails the whole load here,
        // while there the first meta stays and loading goes on.
        if (!meta || !*meta || !AddLoaded(read, *meta, manifest.files[i].urlRelative))
        {
            LogError("Parallel loading failed!");
            co_return;
        }
        if (!ReportProgress(float(i + 1) / float(jobs.size())))
            co_return;
    }
    *tree = std::move(read);
}

// Loads the built-in files in one go, with no server, jobs or progress, so onFinish has been
// called by the time this returns.
void SharedConfigManager::InitializeInEditor(Params params, OnFinish onFinish)
{
    Clear();
    m_params = std::move(params);
    m_onFinish = std::move(onFinish);
    const std::optional<Manifest> manifest = ReadManifest(Source::Fallback);
    if (!manifest)
    {
        Console::LogWarning("Manifest is null!", context);
        return Finish(false);
    }
    Tree read;
    // A manifest that lists no files counts as a failed load here.
    bool loaded = !manifest->files.empty();
    for (const ConfigInfo& file : manifest->files)     // goes on after a bad one: who edits them wants to hear of all
    {
        const std::optional<std::string> data = ReadConfig(Source::Fallback, file);
        // Turns both kinds of failure into a null pointer. When data is missing, ReadConfig has
        // logged it, and the branch below adds no second message.
        const auto meta = m_params.formatter->Deserialize<std::shared_ptr<BaseMeta>>(data).value_or(nullptr);
        if (meta)
            AddLoaded(read, meta, file.urlRelative);
        else if (data)
            LogError("Config: could not deserialize data: " + file.urlRelative);
        loaded &= meta != nullptr;
    }
    if (loaded)
    {
        SetTree(std::move(read));
        Cache(m_params.formatter->Serialize(*manifest), ManifestFilename());
    }
    Finish(loaded);
}

// The game's own

SharedConfigManager::Params ClientConfigManager::ConstructParameters()
{
    // Each call makes a new data manager and a new format, so two managers built from these
    // parameters share neither. Fields that are not named keep the defaults of Params.
    return {.uniqueName = "DB",
            .uniqueResourcesFolder = "DB",
            .dataManager = std::make_shared<DefaultConfigDataManager>(),
            .formatter = std::make_shared<JsonConfigFormat>(true)};
}

void ClientConfigManager::ClearPersistencePath()
{
    // Deletes just when the path resolves below the data folder. Otherwise nothing is removed and
    // an error is logged.
    if (const auto folder = ResolvePath(GetFolders().data, GetDbPath()))      // never the player's whole folder
        FileUtils::DeleteDirectory(*folder);
    else
        Console::LogError("The shared configurations have no folder to clear", "ClientConfigManager");
}
