/*
 * Runs the shared config manager against a local server and a temporary folder that holds the
 * built-in files, the cache and nothing of the real game. BuildIn writes what the game brings
 * along, Publish sets what the server offers, and Load starts the manager, runs frames until it is
 * ready and gives the names of its rims as one text. The cache in the player's data folder stays
 * between the loads of a case, and several checks depend on that. Most cases then disturb one part
 * and look at which set comes out.
 */
#include "data/spare/CustomisationMetas.h"
#include "data/spare/SharedConfigManager.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/device/Device.h"
#include "support/Folder.h"
#include "support/WebServer.h"
#include <doctest/doctest.h>
#include <mutex>
#include <unistd.h>

namespace
{
using Files = std::vector<std::pair<std::string, std::string>>;     // name and text

std::string Rim(int id, const std::string& name)
{
    return fmt::format(R"({{"id":"{}", "name":"{}", "__class":"RimSharedMeta"}})", id, name);
}

std::string Container(const std::string& items)
{
    return R"({"m_list":[)" + items + R"(], "__class":"SharedMetaContainer"})";
}

// The crc32 field gets std::hash of the text, not a real CRC. Equal texts give equal values and
// changed texts differ, and by that the checks tell a file that must be fetched from one already
// there.
std::string Listed(const Files& files)
{
    std::string list;
    for (const auto& [name, text] : files)
        list += fmt::format(R"({}{{"crc32":"{}", "urlRelative":"{}"}})", list.empty() ? "" : ",",
                            std::hash<std::string>()(text), name);
    return "[" + list + "]";
}

std::shared_ptr<RimSharedMeta> NewRim(int id, const char* name)
{
    auto rim = std::make_shared<RimSharedMeta>();
    rim->id = id;
    rim->name = name;
    return rim;
}

// The order of the members matters. The folders are saved before the constructor's body replaces
// them, and the lock, pages and asked names stand before the server, so they outlive the handler
// that uses them.
struct SharedSet
{
    static inline const std::string manifest = "dictionary_srv_metainfo.json";

    TemporaryFolder root;
    Folders before = GetFolders();
    std::mutex lock;
    std::map<std::string, std::string> pages;
    std::set<std::string> asked;
    // Notes every name asked for, found or not. The lock is needed because the test changes the
    // pages while the server may be answering.
    WebServer server{[this](const WebServer::Request& request)
    {
        const std::lock_guard guard(lock);
        const std::string name = request.path.substr(1);
        asked.insert(name);
        return pages.contains(name) ? WebServer::Page(pages[name]) : WebServer::Page("", "404 Not Found");
    }};
    SharedConfigManager::Params params = ClientConfigManager::ConstructParameters();
    SharedConfigManager manager;
    std::vector<bool> results;

    SharedSet()
    {
        params.url = server.Url("/");
        BuildIn({{"a.json", Rim(1, "a")}, {"rims/b.json", Rim(2, "b")}});
    }
    // The folders belong to the whole program, so later cases need the old ones back.
    ~SharedSet() { SetFolders(before); }

    // Files of an earlier call stay on disk, but the new manifest no longer lists them. This
    // manifest is an object with a version; the published one is a bare list.
    void BuildIn(const Files& files, const std::string& version = VersionText())
    {
        for (const auto& [name, text] : files)
            REQUIRE(WriteFileWhole(root / "content/DB" / name, text));
        REQUIRE(WriteFileWhole(root / "content/DB" / manifest,
                               R"({"version":")" + version + R"(", "files":)" + Listed(files) + "}"));
        SetFolders({.content = root / "content", .made = root / "made", .data = root / "player/data"});
    }

    void Publish(const Files& files)
    {
        const std::lock_guard guard(lock);
        pages = {files.begin(), files.end()};
        // Must follow the assignment above, which replaces all pages and would drop the manifest.
        pages[manifest] = Listed(files);
        asked.clear();
    }

    SharedConfigManager::OnFinish Note() { return [this](bool loaded) { results.push_back(loaded); }; }

    // Keeps the manager's order, so comparing with this text checks the order as well as the
    // names.
    std::string Rims() const
    {
        std::string names;
        for (const RimSharedMeta* rim : manager.GetAll<RimSharedMeta>())
            names += (names.empty() ? "" : " ") + rim->name;
        return names;
    }

    // Waits for at most 20,000 frames, four seconds or more, so a load that hangs fails the case.
    void RunUntilInitialized()
    {
        for (int i = 0; i < 20'000 && !manager.initialized(); ++i)
        {
            RunFrame();
            usleep(200);
        }
        REQUIRE(manager.initialized());
    }

    std::string Load(bool fromResources = false)       // the rims, or "failed"
    {
        results.clear();
        manager.Initialize(params, Note(), fromResources);
        RunUntilInitialized();
        // The listener must be told exactly once for each load.
        REQUIRE(results.size() == 1);
        // The rims are added even after a failure, so a failed load that kept something gives
        // "faileda", not "failed".
        return (results[0] ? "" : "failed") + Rims();
    }
};
}

TEST_CASE_FIXTURE(SharedSet, "a shared set downloads only what neither the game nor its cache has")
{
    Publish({{"a.json", Rim(1, "a")}, {"rims/b.json", Rim(2, "b2")}, {"c.json", Rim(3, "c")}});
    CHECK(Load() == "a b2 c");
    // The published a.json equals the built-in one and is not fetched; rims/b.json has changed and
    // c.json is new.
    CHECK(asked == std::set<std::string>{manifest, "rims/b.json", "c.json"});

    Publish({{"c.json", Rim(3, "c")}, {"a.json", Rim(1, "a")}, {"rims/b.json", Rim(2, "b2")}});
    CHECK(Load() == "a b2 c");                         // the same in another order
    CHECK(asked.size() == 1);

    // Now rims/b.json is the built-in text again and c.json is in the cache, so only d.json is
    // fetched. Rim a is no longer listed and leaves the set.
    Publish({{"rims/b.json", Rim(2, "b")}, {"c.json", Rim(3, "c")}, {"d.json", Rim(4, "d")}});
    CHECK(Load() == "b c d");
    CHECK(asked == std::set<std::string>{manifest, "d.json"});

    asked.clear();
    // Loading from resources asks neither the server nor the cache.
    CHECK(Load(true) == "a b");
    CHECK(asked.empty());
}

TEST_CASE_FIXTURE(SharedSet, "whatever goes wrong, a shared set is the cached one or the built-in one, now and at the next start")
{
    const auto publishAt = [this](const std::string& path) { Publish({{"a.json", Rim(1, "a3")}, {path, Rim(2, "evil")}}); };
    // Two outcomes are expected. If the list is missing, unreadable or names a path outside the
    // folder, it is turned down whole and the cached a2 b2 stays. If the list is accepted but one
    // of its files fails, or if the cache itself is damaged or of another version, the built-in a
    // b is used.
    const struct { const char* name; std::function<void()> happens; const char* rims; } cases[] = {
        {"no manifest", [&] { pages.clear(); }, "a2 b2"},
        {"no address", [&] { params.url = ""; }, "a2 b2"},
        {"the manifest is no list", [&] { pages[manifest] = "<html>"; }, "a2 b2"},
        {"a path leads up", [&] { publishAt("../../evil.json"); }, "a2 b2"},
        {"a path begins at the root", [&] { publishAt((root / "evil.json").string()); }, "a2 b2"},
        {"a file does not come", [&] { publishAt("gone.json"); pages.erase("gone.json"); }, "a b"},
        {"a file cannot be written", [&] { publishAt("a.json/below"); }, "a b"},
        {"a file is damaged", [&] { Publish({{"a.json", R"({"id":)"}}); }, "a b"},
        {"a file holds no meta", [&] { Publish({{"a.json", R"({"__class":"SaveData.SaveDataBase"})"}}); }, "a b"},
        {"a cached file is lost", [&] { std::filesystem::remove(GetFolders().data / "DB/a.json"); }, "a b"},
        {"the cache is of another version",
         [&] { pages.clear(); WriteFileWhole(GetFolders().data / "DB" / manifest, R"({"version":"1.0.0"})"); }, "a b"},
    };
    for (const bool parallel : {false, true})
        for (const auto& c : cases)
        {
            INFO(c.name, " ", parallel);
            params.allowMultithreading = parallel;
            params.url = server.Url("/");
            // Every row starts from a good cache of a2 b2, whatever the row before it left behind.
            Publish({{"a.json", Rim(1, "a2")}, {"rims/b.json", Rim(2, "b2")}});
            REQUIRE(Load() == "a2 b2");
            c.happens();
            CHECK(Load() == c.rims);
            // The next start, without a server, must end with the same set, so a half-made cache
            // must not come back.
            params.url = "";
            CHECK(Load() == c.rims);
        }
    // From data/DB the path ../../evil.json would lead into player/, which is still under the
    // root, so this search would find it.
    for (const auto& file : std::filesystem::recursive_directory_iterator(root.path))
        CHECK(file.path().filename() != "evil.json");
}

TEST_CASE_FIXTURE(SharedSet, "a shared set that cannot be loaded says so and stays empty")
{
    const Files twice = {{"a.json", Rim(1, "a")}, {"b.json", Rim(1, "b")}}, damaged = {{"a.json", Rim(1, "a")}, {"b.json", "?"}};
    // For two rims with one id, loading one by one keeps the first, while loading in parallel
    // fails as a whole. Broken JSON fails everywhere. A manifest of another version fails in the
    // game but not in the editor.
    const struct { Files files; std::string version; const char *oneByOne, *parallel, *inEditor; } cases[] = {
        {twice, VersionText(), "a", "failed", "a"},
        {damaged, VersionText(), "failed", "failed", "failed"},
        {{{"a.json", Rim(1, "a")}}, "1.0.0", "failed", "failed", "a"},
    };
    for (const auto& c : cases)
    {
        BuildIn(c.files, c.version);
        params.allowMultithreading = false;
        CHECK(Load(true) == c.oneByOne);
        params.allowMultithreading = true;
        CHECK(Load(true) == c.parallel);

        results.clear();
        manager.InitializeInEditor({.uniqueResourcesFolder = (root / "content/DB").string(),
                                    .dataManager = std::make_shared<EditorDefaultConfigDataManager>(),
                                    .formatter = std::make_shared<EditorJsonConfigFormat>(true)}, Note());
        // No frame has run since the call, so the editor's load must report before it returns.
        REQUIRE(results.size() == 1);
        CHECK((results[0] ? "" : "failed") + Rims() == c.inEditor);
    }
}

TEST_CASE_FIXTURE(SharedSet, "nothing of a load that was given up gets into the next one")
{
    params.allowMultithreading = true;
    Publish({{"x.json", Rim(7, "x")}, {"y.json", Rim(8, "y")}, {"z.json", Rim(9, "z")}});
    params.formatter = std::make_shared<FormattedJsonConfigFormat>(false);
    // The second load is started at every possible moment of the first, once from outside between
    // frames and once from inside the progress listener.
    for (const bool byListener : {false, true})
        for (int moment = 1;; ++moment)                // each frame, or each report, of the first load in turn
        {
            INFO(byListener, " ", moment);
            params.url = server.Url("/");
            REQUIRE(Load() == "x y z");
            // Without an address the load to be interrupted takes x y z from the cache that the
            // line above has filled.
            params.url = "";
            results.clear();
            int left = moment;
            // Reaches zero once only, so later calls start no third load.
            const auto tick = [&] { if (--left == 0) manager.Initialize(params, Note(), true); };
            manager.Initialize(params, Note(), false, [&](float) { if (byListener) tick(); });
            while (left > 0 && results.empty())
            {
                RunFrame();
                usleep(200);
                if (!byListener && results.empty())
                    tick();
            }
            // The first load ended before the chosen moment came, so every moment has been tried;
            // this is the only way out of the loop.
            if (left > 0)
                break;
            // The second load has begun but is not ready, and nothing of x y z may show.
            CHECK(Rims() == "");
            RunUntilInitialized();
            CHECK(Rims() == "a b");
            // The load given up reports false, and only then does the second report true.
            CHECK(results == std::vector{false, true});
        }
}

TEST_CASE_FIXTURE(SharedSet, "a load that its listener ends is heard of no more")
{
    params.allowMultithreading = true;
    for (int last = 1; last <= 4; ++last)              // its start, that of the built-in files, and each of them
    {
        int reports = 0;
        results.clear();
        // Clears the manager from inside its own progress report, while the load is still running.
        manager.Initialize(params, Note(), true, [&](float) { if (++reports == last) manager.Clear(); });
        // Goes on for at least 100 frames, so that a report coming after the end would be counted.
        for (int i = 0; i < 20'000 && (reports < last || i < 100); ++i)
        {
            RunFrame();
            usleep(200);
        }
        CHECK(reports == last);
        CHECK(results == std::vector{false});
        CHECK(Rims() == "");
        manager.Clear();
    }
}

TEST_CASE_FIXTURE(SharedSet, "metas are found, changed and deleted, in containers too")
{
    const std::string vinyl = R"({"id":"1", "__class":"VinylSharedMeta"})";
    // The text "null" inside a container is skipped, and the second rim with id 2 is dropped in
    // favour of the first. The vinyl may share id 1 with a rim because ids are looked up by type.
    BuildIn({{"a.json", Container(Rim(1, "a") + R"(, "null", )" + Rim(2, "b"))},
             {"b.json", Container(Rim(4, "d") + "," + Rim(2, "again"))},
             {"v.json", vinyl}});
    REQUIRE(Load(true) == "a b d");
    CHECK(manager.Get<RimSharedMeta>()->name == "a");
    CHECK(manager.Get<RimSharedMeta>(4)->name == "d");
    CHECK(!manager.Get<VinylSharedMeta>(4));
    // Three rims and one vinyl inherit from BaseMeta; GetAll takes only the exact type and so
    // finds none.
    CHECK(manager.GetAllInheritors<BaseMeta>().size() == 4);
    CHECK(manager.GetAll<BaseMeta>().empty());

    // Rims 1, 2 and 4 exist, so 3 is free. Asking uses it up: the insert below gets 5, although
    // nothing was stored under 3.
    CHECK(manager.generateMetaId() == 3);
    manager.InsertWithFirstFreeId(NewRim(0, "e"));
    CHECK(manager.Get<RimSharedMeta>(5)->name == "e");
    manager.UpdateOrInsert(NewRim(1, "a2"));
    // The changed rim does not keep its old place but moves behind e.
    CHECK(Rims() == "b e a2 d");
    manager.Delete(*manager.Get<RimSharedMeta>(4));
    // Deleting a meta that the manager does not hold changes nothing.
    manager.Delete(*NewRim(77, "stranger"));
    manager.Delete(*manager.Get<VinylSharedMeta>(1));
    CHECK(Rims() == "b e a2");
    CHECK(!manager.Get<VinylSharedMeta>());

    struct Touchy : BaseMeta
    {
        int loads = 0;
        void PostLoad() override { throw std::runtime_error(std::to_string(++loads)); }
    };
    manager.InsertWithFirstFreeId(std::make_shared<Touchy>());
    manager.InsertWithFirstFreeId(std::make_shared<Touchy>());
    // Each insert runs PostLoad on the metas already there too, so the first has been through it
    // twice and the second once. The exceptions neither reach the caller nor keep the other metas
    // from their turn.
    CHECK(manager.GetAll<Touchy>().at(0)->loads == 2);
    CHECK(manager.GetAll<Touchy>().at(1)->loads == 1);
}

TEST_CASE_FIXTURE(SharedSet, "clearing the cache of a set that was never started deletes nothing")
{
    // Lies in the data folder itself, beside the DB folder of the cache, and must survive a
    // clearing that no Initialize in this case has come before.
    REQUIRE(WriteFileWhole(GetFolders().data / "profile.db", "dear"));
    ClientConfigManager::ClearPersistencePath();
    CHECK(std::filesystem::exists(GetFolders().data / "profile.db"));
}
