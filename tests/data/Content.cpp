/*
 * Tests how content that a server offers is downloaded, cached and put in place of what is built
 * in. A fixture runs a local web server, whose pages a test fills in, and moves the data folder to
 * a temporary one. Update() drives a CDNController frame by frame against that server, and
 * Cached() reads back what has reached ContentCache. Later tests write the cache themselves or
 * call ApplyDownloadedContent(), and then look at tables, tuning, texts and pictures. Those are
 * global, like Protocol::current and ContentCache::host, so several tests put the built-in state
 * back at their end.
 */
#include "carmodel/looks/CarCustomization.h"
#include "data/BuiltIn.h"
#include "data/records/CarRecords.h"
#include "data/records/EconomyRecords.h"
#include "data/records/RivalRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StageRecords.h"
#include "data/records/StoryRecords.h"
#include "data/tuning/GlobalParams.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentCache.h"
#include "data/updates/ContentChecks.h"
#include "data/updates/ContentUpdate.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"
#include "support/Folder.h"
#include "support/WebServer.h"
#include <atomic>
#include <doctest/doctest.h>
#include <regex>
#include <unistd.h>

namespace
{
// doctest makes a new fixture for each run of a test, and for each subcase too, so pages, counters
// and cache folder start empty. The server is the last member and therefore the first to be
// destroyed, ahead of the pages and counters that its handler uses.
struct Content
{
    TemporaryFolder data;
    // Taken while the members are made, which is before the constructor changes the folders, so
    // the destructor can put the real ones back.
    Folders before = GetFolders();
    FakeClocks clocks;                                 // they stand still, so no server is slow
    Protocol online;
    std::map<std::string, WebServer::Reply> pages;
    // asked counts the requests for lists as well as for files, and also those that end in a 404.
    // loading is how many are being answered at this moment, mostLoading its peak. The frame loop
    // reads them while the server answers, so they are atomic.
    std::atomic<int> asked = 0, loading = 0, mostLoading = 0;
    size_t mostOfConnection = SIZE_MAX;                // bytes of a file that the line carries before it breaks
    // Counted from the start of the file over all its requests, while mostOfConnection starts anew
    // with each request. SIZE_MAX is no limit.
    size_t mostOfFile = SIZE_MAX;                      // that ever come
    bool standsStill = false;                          // instead
    std::atomic<bool> holdsFilesBack = false;
    WebServer server{[this](const WebServer::Request& request) { return Answer(request); }};

    // Changes nothing but the data folder, so content/ is still the real one. online passes for a
    // server that has been reached, and the tests that need another Protocol put theirs in its
    // place.
    Content()
    {
        Folders folders = before;
        folders.data = data.path;
        SetFolders(folders);
        Time::UseClocks(&clocks);
        online.SetInitializeState(Protocol::InitializeState::Success);
        Protocol::current = &online;
    }
    // The globals point to members of this fixture, so they are reset here, before those members
    // are gone.
    ~Content()
    {
        Protocol::current = nullptr;
        Time::UseClocks(nullptr);
        SetFolders(before);
    }

    // Answers one request from pages, by its path; an unknown path gives a 404. The two
    // milliseconds let simultaneous requests overlap, or mostLoading would hardly show them.
    WebServer::Reply Answer(const WebServer::Request& request)
    {
        ++asked;
        mostLoading = std::max(mostLoading.load(), ++loading);
        usleep(2000);
        // This request is already counted, so the first one, which asks for the list, sees 1 and
        // passes. Those for files wait here until the test clears the flag.
        while (holdsFilesBack && asked > 1)
            usleep(100);
        --loading;
        const auto page = pages.find(request.path);
        return page == pages.end() ? WebServer::Page("not here", "404 Not Found") : OverLine(page->second, request.headers);
    }

    // Cuts an answer as a bad line would, and honours the Range header with which a broken
    // download goes on. With mostOfConnection at 10'000, a request for a file of 100'000 bytes
    // from byte 30'000 has 70'000 to come and gets the first 10'000 of them. The head is left as
    // it was made for the longer body.
    WebServer::Reply OverLine(WebServer::Reply reply, const std::string& headers) const
    {
        constexpr std::string_view range = "Range: bytes=";
        // The body begins behind the blank line that ends the head; the 4 is the length of that
        // mark.
        size_t body = reply.bytes.find("\r\n\r\n") + 4, from = 0;
        if (const size_t place = headers.find(range); place != headers.npos)
        {
            // stoul stops at the dash behind the number, so "bytes=30000-" gives 30000.
            from = std::stoul(headers.substr(place + range.size()));
            reply = WebServer::Page(reply.bytes.substr(body + from), "206 Partial Content");
            // The new answer has a head of its own, perhaps of another length, so the body's place
            // is looked up again.
            body = reply.bytes.find("\r\n\r\n") + 4;
        }
        // from must not be greater than mostOfFile, or the unsigned difference would wrap and lift
        // the limit. At mostOfFile itself the difference is 0, and nothing more comes.
        const size_t most = std::min(mostOfConnection, mostOfFile - from);
        if (reply.bytes.size() - body <= most)
            return reply;
        reply.bytes.resize(body + most);
        // Answers that fit have returned above, so a standing line stands still only behind a cut
        // one.
        reply.hangs = standsStill;
        return reply;
    }

    // Puts a file on the server; the answer is its entry in a list.
    std::string File(const std::string& name, const std::string& text, const std::string& subPath = "")
    {
        // The address is the MD5 of the text: changed text gets a new address, and files of equal
        // text share one page. Without its slash the path is also the md5 of the entry. The size
        // says 7 whatever the text is.
        const std::string path = "/" + CryptUtils::CalcMD5(text);
        pages[path] = WebServer::Page(text);
        return fmt::format(R"({{"name":"{}","url":"{}","md5":"{}","subPath":"{}","size":7}})", name, server.Url(path), path.substr(1), subPath);
    }
    // The entries are joined by commas already; an empty string makes the valid list [].
    void List(const std::string& tag, const std::string& entries) { pages["/" + tag] = WebServer::Page("[" + entries + "]"); }

    // Runs one CDNController over the lists in the given order and returns its error, which is
    // empty on success. A failure stops the lists behind it, while those before it stay updated.
    std::string Update(std::vector<std::string> tags, const std::function<void()>& eachFrame = [] {})      // what went wrong
    {
        std::vector<CDNController::List> lists;
        for (const std::string& tag : tags)
            lists.push_back({tag, server.Url("/" + tag)});
        CDNController update(lists);
        // The loop has no time limit of its own. The clocks stand still, so a test whose server
        // hangs must advance them in eachFrame, or this would never end.
        while (!update.isDone())
        {
            RunFrame();
            eachFrame();
            usleep(500);
        }
        return update.resultException();
    }

    // Describes what the cache of a tag holds. The set sorts the names, since a folder is walked
    // in no fixed order. A missing folder sets the error code instead of throwing, and the result
    // is empty.
    std::string Cached(const std::string& tag)                         // "a=one b=two"
    {
        std::set<std::string> files;
        std::error_code none;
        const auto folder = ContentCache::Folder() / tag;
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder, none))
            if (file.is_regular_file())
                files.insert(file.path().lexically_relative(folder).string());
        std::string text;
        // The cache keeps a.json as a. Read gets an ending again, so that the d of c.d is not
        // taken for one.
        for (const std::string& file : files)
            text += (text.empty() ? "" : " ") + file + "=" + ContentCache::Read(tag, file + ".json");
        return text;
    }
};
}

// Each case starts from the cache "a=one b=two", offers another list and updates again. Afterwards
// the cache must be what the new list says as a whole, or what it was before, never a mixture.
TEST_CASE_FIXTURE(Content, "an update ends with a whole new cache or with the old one")
{
    // a and changed have one name but two texts, so the name stays while address and md5 differ.
    const std::string a = File("a.json", "one"), b = File("b.json", "two"), changed = File("a.json", "three"), added = File("c.d.json", "four");
    // A 404 for a file is a failure. A 404 for the list itself, as in the case "taken back",
    // empties the cache without an error.
    const std::string missing = fmt::format(R"({{"name":"m","url":"{}","md5":"1"}})", server.Url("/nowhere"));
    // The address serves "one", but the entry promises the md5 of "1", so the file arrives whole
    // and must still be refused.
    const std::string damaged = fmt::format(R"({{"name":"x","url":"{}","md5":"{}"}})", server.Url("/" + CryptUtils::CalcMD5("one")), CryptUtils::CalcMD5("1"));
    // Both the name and the text say evil, by which the walk through the data folder below
    // recognises such a file.
    const auto hostile = [&](const char* name) { return File(name, "evil"); };
    // cached is what must be there after the second update, and fails whether that update must
    // report an error. In the cases that fail, a good entry often stands in front of the bad one,
    // which shows that the good one is not taken alone.
    const struct { const char* name; WebServer::Reply list; const char* cached; bool fails; } cases[] = {
        {"nothing new", WebServer::Page("[" + a + "," + b + "]"), "a=one b=two", false},
        {"changed, added and stale", WebServer::Page("[" + changed + "," + added + "]"), "a=three c.d=four", false},
        {"a file is missing", WebServer::Page("[" + changed + "," + missing + "]"), "a=one b=two", true},
        {"a file is damaged", WebServer::Page("[" + changed + "," + damaged + "]"), "a=one b=two", true},
        {"leads elsewhere", WebServer::Page("[" + changed + "," + hostile("../../../evil") + "]"), "a=one b=two", true},
        {"leads to the root", WebServer::Page("[" + hostile("/tmp/evil") + "]"), "a=one b=two", true},
        {"leads up once its ending is gone", WebServer::Page("[" + File("...evil", "") + "]"), "a=one b=two", true},
        {"has a folder", WebServer::Page("[" + hostile("sub/evil") + "]"), "a=one b=two", true},
        {"no address", WebServer::Page(R"([{"name":"p","url":"file:///etc/passwd","md5":"1"}])"), "a=one b=two", true},
        {"the list is cut off", {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n[]"}, "a=one b=two", true},
        {"the list is no list", WebServer::Page("<html>"), "a=one b=two", true},
        {"the list is a message", WebServer::Page(R"({"error":"busy"})"), "a=one b=two", true},
        {"the list is null", WebServer::Page("null"), "a=one b=two", true},
        {"the server fails", WebServer::Page("", "500 Internal Server Error"), "a=one b=two", true},
        {"taken back", WebServer::Page("", "404 Not Found"), "", false},
        {"an empty list", WebServer::Page("[]"), "", false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        List("Common", a + "," + b);
        // Brings back the starting state whatever the case before has left, which may be an empty
        // cache. REQUIRE ends the test here, as the checks below would mean nothing without it.
        REQUIRE(Update({"Common"}) == "");
        REQUIRE(Cached("Common") == "a=one b=two");
        pages["/Common"] = c.list;
        // The leftover must neither hinder the update nor outlive it, as the last check of this
        // loop shows.
        std::filesystem::create_directories(ContentCache::Folder() / "Common.old");    // of a start that was killed
        // An empty message is success, so the two sides differ just when the outcome is the
        // expected one.
        CHECK(Update({"Common"}).empty() != c.fails);
        CHECK(Cached("Common") == c.cached);
        // Walks the whole data folder, not just the cache, since a name with ../ could lead to a
        // place beside it.
        for (const auto& file : std::filesystem::recursive_directory_iterator(data.path))
            CHECK(file.path().string().find("evil") == std::string::npos);
        for (const char* leftover : {"Common.new", "Common.old"})
            CHECK(!std::filesystem::exists(ContentCache::Folder() / leftover));
    }
}

TEST_CASE_FIXTURE(Content, "an update loads only what changed, three files at once, and stops behind a failure")
{
    std::string entries;
    // Seven files are more than the three that may load at once, so a missing limit would show in
    // mostLoading.
    for (int i = 0; i < 7; ++i)
        entries += (i ? "," : "") + File(fmt::format("{}.png", i), fmt::format("picture {}", i), "/UI/Cars");
    List("Images", entries);
    // The file name has underscores where the resource path "Levels/A road" has a slash and a
    // space; the lookup below must match them.
    List("Stages", File("Levels_A_road.json", "road"));
    // A folder outside the present cache, which the update is expected to clear away.
    std::filesystem::create_directories(data / "config/1.0.0/Images");
    CHECK(Update({"Images", "Stages"}) == "");
    CHECK(mostLoading <= 3);
    // The subPath goes in front of the name and the ending is dropped: "/UI/Cars" and "4.png" are
    // read as "UI/Cars/4".
    CHECK(ContentCache::Read("Images", "UI/Cars/4") == "picture 4");
    CHECK(CDNManagerStages::GetAsTextByResourcePath("Levels/A road") == "road");
    CHECK(!std::filesystem::exists(data / "config/1.0.0"));

    asked = 0;
    List("Images", entries + "," + File("8.png", "new", "/UI"));
    CHECK(Update({"Images", "Stages"}) == "");
    // Two lists and the one new picture. The seven old pictures and the road are known by their
    // md5 and not asked for again.
    CHECK(asked == 3);

    pages["/Images"] = WebServer::Page("", "500 Internal Server Error");
    // An empty list would empty the cache of Stages if it were reached. Images comes first and
    // fails, so the road must still be there.
    List("Stages", "");
    CHECK(Update({"Images", "Stages"}) != "");
    CHECK(CDNManagerStages::GetAsTextByResourcePath("Levels/A road") == "road");
}

// The lines behind the subcases run at the end of each of them: however the line behaved, both
// files are whole in the end and no part is left over.
TEST_CASE_FIXTURE(Content, "what a slow, a breaking or a standing line has brought stays, and the next start brings the rest")
{
    const std::string picture(100'000, 'x');
    List("Images", File("a.png", picture) + "," + File("b.png", "small"));
    // Adds up the files in Images.parts, where unfinished downloads wait. Without that folder the
    // sum is 0.
    const auto arrived = [&]
    {
        size_t bytes = 0;
        std::error_code none;
        for (const auto& part : std::filesystem::directory_iterator(ContentCache::Folder() / "Images.parts", none))
            bytes += part.file_size(none);
        return bytes;
    };
    SUBCASE("slow: longer than a request may take")
    {
        holdsFilesBack = true;
        // Time starts to move when a file has been asked for, 0.1 s a frame, and the files are let
        // go when the clock reaches 15. So the requests give no byte for long and must still not
        // be repeated.
        CHECK(Update({"Images"}, [&]
        {
            clocks.Advance(asked > 1 && holdsFilesBack ? 0.1 : 0);
            holdsFilesBack = clocks.realTime < 15;
        }) == "");
        // If the update gives up early, the flag may still be set, and the handlers waiting in
        // Answer would never return.
        holdsFilesBack = false;
        CHECK(asked == 3);                             // the list and two files, each once
    }
    SUBCASE("breaking")
    {
        // Each connection ends after 10'000 bytes. The next request names what has arrived in its
        // Range header, and OverLine goes on from there.
        mostOfConnection = 10'000;
        CHECK(Update({"Images"}) == "");               // in ten pieces
    }
    SUBCASE("broken for good")
    {
        mostOfFile = 60'000;
        CHECK(Update({"Images"}) != "");
        // 60'000 bytes of the picture and the 5 of "small", which was not cut. Both wait as parts,
        // so the cache itself is still empty.
        CHECK(arrived() == mostOfFile + 5);
        CHECK(Cached("Images") == "");
        mostOfFile = SIZE_MAX;
        CHECK(Update({"Images"}) == "");
    }
    SUBCASE("standing")
    {
        mostOfConnection = 60'000;
        standsStill = true;
        // The clock rests until everything that can come has come, 60'000 and 5 bytes. Then it
        // jumps 21 s a frame, so that what runs out is the patience with a line that brings
        // nothing.
        CHECK(Update({"Images"}, [&] { clocks.Advance(arrived() == mostOfConnection + 5 ? 21 : 0); }).find("slow") != std::string::npos);
        CHECK(arrived() == mostOfConnection + 5);
        // The line is as bad as before, but just 40'000 bytes are still to come, which is below
        // the 60'000 that one connection carries.
        CHECK(Update({"Images"}) == "");
    }
    CHECK(ContentCache::Read("Images", "a") == picture);
    CHECK(ContentCache::Read("Images", "b") == "small");
    CHECK(arrived() == 0);
}

// Each host has a folder of its own in the cache. MakeRoom() removes folders until the rest fits
// into mostBytesOfAll, beginning with the one whose visit is longest ago.
TEST_CASE_FIXTURE(Content, "each server has its content to itself, and where they have too much together, the oldest goes")
{
    // Plays a start at the server of this name, which leaves one file of the given size in its
    // cache.
    const auto visit = [this](const char* name, size_t bytes)
    {
        ContentCache::host = name;
        REQUIRE(WriteFileWhole(ContentCache::Folder() / "Common/a", ""));
        std::filesystem::resize_file(ContentCache::Folder() / "Common/a", bytes);      // takes no room
        ContentCache::MakeRoom();
    };
    // Names the hosts that still have a folder. It changes ContentCache::host on the way, which
    // does no harm as visit() sets it anew.
    const auto known = [this]
    {
        std::string names;
        for (const char* name : {"a", "b", "c"})
        {
            ContentCache::host = name;
            names += std::filesystem::exists(ContentCache::Folder()) ? name : "";
        }
        return names;
    };
    // A little less than half, so two of them fit together with 200'000 bytes to spare, and three
    // do not.
    constexpr size_t half = ContentCache::mostBytesOfAll / 2 - 100'000;
    visit("a", half);
    visit("b", half);
    CHECK(known() == "ab");
    // The second visit makes a younger than b, so c pushes b out and not a.
    visit("a", half);
    visit("c", half);
    CHECK(known() == "ac");
    // Twice the half fits alone but leaves too little for another, so a and c both go.
    visit("b", 2 * half);
    CHECK(known() == "b");
    // Too much even alone, so the folder of the host just visited goes as well.
    visit("b", 5 * half);                              // it may send a kind of content at each start, and the others never again
    CHECK(known() == "");
    ContentCache::host = "";
}

TEST_CASE_FIXTURE(Content, "a server cannot fill the disk")
{
    const std::string file = File("0.json", std::string(ContentCache::MostBytes, 'x'));
    std::string entries = file;
    // Only the name changes: the first character of "0.json" becomes 1 to 19, while address and
    // md5 stay. So the server holds one page, and the update sees twenty files that are together
    // far too large.
    for (int i = 1; i < 20; ++i)
        entries += "," + std::string(file).replace(file.find("0.json"), 1, std::to_string(i));
    List("Common", entries);
    CHECK(Update({"Common"}).find("larger than it may be") != std::string::npos);
    // The update gives up before it has asked for the twenty files, not after having loaded them.
    CHECK(asked < 20);
    CHECK(!std::filesystem::exists(ContentCache::Folder() / "Common"));
    CHECK(!std::filesystem::exists(ContentCache::Folder() / "Common.new"));
}

TEST_CASE_FIXTURE(Content, "a server cannot hold up the start with a list that names one large file without end")
{
    const std::string file = File("0.json", std::string(ContentCache::MostBytes, 'x'));
    List("Common", file);
    // Puts the file into the cache first, so that the long list below names nothing new.
    REQUIRE(Update({"Common"}) == "");
    std::string entries = file;
    // The list now names the same large file 10'001 times. Reading it from the cache for every
    // entry would take very long.
    for (int i = 0; i < 10'000; ++i)
        entries += "," + file;
    List("Common", entries);
    asked = 0;
    CHECK(Update({"Common"}) == "");                   // or it would still be reading
    // The list itself is the one request.
    CHECK(asked == 1);

    // Four megabytes of spaces in front of the closing bracket leave the JSON valid, so its length
    // alone is the reason to refuse it.
    List("Common", entries + std::string(4 << 20, ' '));
    CHECK(Update({"Common"}).find("too long") != std::string::npos);
}

TEST_CASE_FIXTURE(Content, "the game begins with an update of all that its server lists, or offline with the cache it has")
{
    // Counts down by one at each call of IsConnectingInProgress(). With 3 it answers true three
    // times; the fourth call answers false and leaves -1, and from then on IsOnline() is true.
    struct SlowServer : Protocol
    {
        int framesLeft = 3;
        bool IsConnectingInProgress() override { return framesLeft-- > 0; }
        bool IsOnline() const override { return framesLeft < 0; }
    } game;
    // Pairs each tag of the cache with the member of the protocol that holds the address of its
    // list, so that one loop can fill them all.
    const std::pair<const char*, std::string*> lists[] = {
        {"Database", &game.cdnMetaDatabasePath},         {"Common", &game.cdnMetaCommonPath},
        {"Stages", &game.cdnMetaStagesPath},             {"Images", &game.cdnMetaImagesPath},
        {"Localization", &game.cdnMetaLocalizationPath}, {"CarCustomization", &game.cdnMetaCarCustomizationPath},
    };
    for (const auto& [tag, address] : lists)
    {
        *address = server.Url(std::string("/") + tag);
        // The text of each file is its tag, so a list stored under a wrong tag would show in the
        // last check.
        List(tag, File("a.json", tag));
    }
    std::vector<float> shares;
    const auto watch = [&shares](float share) { shares.push_back(share); };
    Protocol::current = &game;
    UpdateContent(watch);
    Protocol::current = nullptr;
    // The progress that a player sees must not go back; it starts at 0 and comes close to 1
    // without passing it.
    CHECK(std::ranges::is_sorted(shares));
    CHECK(shares.front() == 0);
    CHECK(shares.back() > 0.9f);
    CHECK(shares.back() <= 1);

    // With no current protocol the game is offline: no progress is reported and the cache stays,
    // but the old folder is cleared away all the same.
    shares.clear();
    std::filesystem::create_directories(data / "config/1.0.0/Images");
    UpdateContent(watch);
    CHECK(shares.empty());
    CHECK(!std::filesystem::exists(data / "config/1.0.0"));
    for (const auto& [tag, address] : lists)
        CHECK(Cached(tag) == std::string("a=") + tag);
}

TEST_CASE_FIXTURE(Content, "an update that breaks off leaves nothing in force that another server has said")
{
    // Plays one start at a server of this address: connect, update, and read what the cache of
    // this server then holds.
    const auto visit = [this](const std::string& address)
    {
        // The protocol takes a function for sending. Requests to the given address are answered
        // here and at once; the others, for lists and files, go over the real line to the
        // fixture's server.
        Protocol game({address}, [&](WebRequest request, WebCallback callback)
        {
            if (!request.url.starts_with(address))
                return ::Send(std::move(request), std::move(callback));
            callback({.result = WebResult::Answered, .status = 200,
                      .body = fmt::format(R"({{"server":"{}","cdnRoot":"{}","dictionaryFilePath":"Database","commonFilePath":"Common"}})",
                                          address, server.Url("/"))});
            return WebCall();
        });
        // A second passes with each frame, so waits within the connecting end too.
        for (; game.IsConnectingInProgress(); clocks.realTime += 1)
            RunFrame();
        Protocol::current = &game;
        UpdateContent([](float) {});
        Protocol::current = nullptr;
        return Cached("Database") + ", " + Cached("Common");
    };
    List("Database", File("a.json", "his"));
    List("Common", File("b.json", "his"));
    CHECK(visit("http://localhost:1") == "a=his, b=his");
    pages["/Common"] = WebServer::Page("", "500 Internal Server Error");
    // The same server again: Common fails, and what this server has sent before stays in force.
    CHECK(visit("http://localhost:1") == "a=his, b=his");
    // For another server there is nothing old to fall back on. Database comes before Common and is
    // complete, Common fails and stays empty, and the texts of the first server do not show.
    CHECK(visit("http://localhost:2") == "a=his, ");
    ContentCache::host = "";
}

TEST_CASE_FIXTURE(Content, "downloaded content takes the place of what is built in, and a damaged piece does not")
{
    REQUIRE(LoadTables());
    REQUIRE(LoadTuning());
    // Remembered before the download replaces it, for the repair at the end.
    const std::string goldVip = LocDB::Get("#shop_vip_gold");
    const size_t rims = BaseModel::QueryAll<WheelRimMeta>().size();
    const int rivalModels = TableOf<RivalsBehaviourModelMeta>().Count();
    // The first table is whole, the second breaks off after a comma. The count of rival models
    // taken above must therefore stay.
    List("Database", File("NitroSetupMeta.json", R"({"m_database":[{"m_id":7,"name":"Größe"}]})") + "," +
                     File("RivalsBehaviourModelMeta.json", R"({"m_database":[{"m_id":7},)"));
    List("Common", File("GlobalParams.xml", "<GlobalParams><money><currencyExchangeRate>7</currencyExchangeRate></money></GlobalParams>") + "," +
                   File("CarTuning.xml", "<TuningData><wheelRims>"));
    // Five kinds of trouble beside the good texts: too many lines, a text that is the game's own
    // affair, a file that breaks off, and one text of 20'001 letters. They must not keep "Gilded"
    // and "Yes, please" from being used.
    List("Localization", File("new.2.json",
                              R"({"name":"new","items":[{"tag":"#shop_vip_gold","keyValuePairs":[{"key":"EN","value":"Gilded"}]},)"
                              R"({"tag":"#ui_no","keyValuePairs":[{"key":"RU","value":"Не"},{"key":"EN","value":"No\nno\nno\nno"}]},)"
                              R"({"tag":"#link_button","keyValuePairs":[{"key":"EN","value":"Get 500 gold"}]},)"
                              R"({"tag":"#ui_yes","keyValuePairs":[{"key":"EN","value":"Yes, please"}]}]})") + "," +
                         File("bad.json", R"({"items":[{"tag")") + "," +
                         File("long.json", R"({"items":[{"tag":"#shop_vip_silver","keyValuePairs":[{"key":"EN","value":")" + std::string(20'001, 'N') + R"("}]}]})"));
    // Just Pico has a usable value. Bandit lacks its closing brace, and Vanta names something that
    // is no number.
    List("CarCustomization", File("Halcyon.json", R"({"bodyKits":[]})") + "," + File("Pico.json", R"({"nitroPower":0.25})") + "," + File("Bandit.json", R"({"nitroPower":0.3)") + "," +
                              File("Vanta.json", R"({"nitroPower":"nan"})"));
    // The update succeeds, for each file has the md5 that its entry promises. What is wrong inside
    // them shows only when they are applied.
    REQUIRE(Update({"Database", "Common", "Localization", "CarCustomization"}) == "");
    ApplyDownloadedContent();
    CHECK(BaseModel::GetById<NitroSetupMeta>(7)->name == "Größe");
    CHECK(TableOf<RivalsBehaviourModelMeta>().Count() == rivalModels);
    CHECK(GlobalParams::instance().money.currencyExchangeRate == 7);
    CHECK(BaseModel::QueryAll<WheelRimMeta>().size() == rims);
    CHECK(LocDB::Get("#shop_vip_gold") == "Gilded");
    CHECK(LocDB::Get("#ui_yes") == "Yes, please");
    CHECK(LocDB::Get("#link_button") == "Link");       // nobody else tells him what he does there
    CHECK(LocDB::Get("#ui_no") == "No");               // four lines are too many
    CHECK(LocDB::Get("#shop_vip_silver").size() < 30);

    CHECK(CarCustomization::GetConfig("Halcyon")->bodyKits.size() > 1);            // he may wear one of them at home
    NitroSetupMeta config;
    CHECK(CDNManagerCarCustomization::TryOverwrite("Pico", config));
    CHECK(!CDNManagerCarCustomization::TryOverwrite("Bandit", config));
    CHECK(!CDNManagerCarCustomization::TryOverwrite("Vanta", config));
    CHECK(!CDNManagerCarCustomization::TryOverwrite("../Pico", config));
    // The three refused files came after Pico, so the value also shows that a failed overwrite
    // leaves the record as it was.
    CHECK(config.nitroPower == 0.25f);

    // Texts are not reloaded by LoadTables() or LoadTuning(), so the two that the download changed
    // are put back by hand.
    LocDB::Instance().ApplyLanguageList(std::vector<LanguageList>{{"built-in", {{"#shop_vip_gold", {{"EN", goldVip}}}, {"#ui_yes", {{"EN", "Yes"}}}}}});
    ResourcesUtils::downloadedPicture = nullptr;
    LoadTables();
    LoadTuning();
}

TEST_CASE("no host rewords what he is asked about his data, nor his answers, which count at home too")
{
    const std::string window = ReadResource("Layouts/services/UIModalUserPolicyContext", {".json"}).value();
    const std::regex tags("#\\w+");
    // Takes every tag from the layout itself, so a text that is added to this window later is held
    // to the same rule.
    for (std::sregex_iterator tag(window.begin(), window.end(), tags), end; tag != end; ++tag)
        CHECK_MESSAGE(CDNManagerLocalization::IsOfGameAlone(tag->str()), tag->str());
}

TEST_CASE_FIXTURE(Content, "many files of texts take no more memory than one")
{
    // The spaces alone are a third of the limit, and the JSON in front makes it a little more. So
    // two such files fit into MostBytes, a third does not, and of four files two are read.
    const std::string third = R"({"name":"x","items":[]})" + std::string(ContentCache::MostBytes / 3, ' ');
    for (const char* name : {"a", "b", "c", "d"})
        REQUIRE(WriteFileWhole(ContentCache::Folder() / "Localization" / name, ContentCache::Encode(third)));
    CHECK(CDNManagerLocalization::GetLanguageLists().size() == 2);
}

TEST_CASE_FIXTURE(Content, "downloaded pictures take only so much memory")
{
    // Puts an empty square picture straight into the cache, as an update would have left it.
    const auto download = [](const std::string& name, int side)
    {
        const std::string file = EncodePng({side, side, std::vector<Color32>(size_t(side) * size_t(side))});
        std::filesystem::create_directories(ContentCache::Folder() / "Images");
        REQUIRE(WriteFileWhole(*ContentCache::PathOf("Images", name), ContentCache::Encode(file)));
    };
    // One pixel more than the largest side is enough for a refusal.
    download("huge", CDNManagerImages::largestSide + 1);
    CHECK(!CDNManagerImages::GetImage("huge"));

    // How many pictures of the largest size fit into mostPixels.
    constexpr size_t room = CDNManagerImages::mostPixels / CDNManagerImages::largestSide / CDNManagerImages::largestSide;
    std::vector<SpriteRef> shown;
    // Runs one step further than there is room. shown holds on to the pictures, so none of them
    // can be dropped to make place for the last.
    for (size_t i = 0; i <= room; ++i)
    {
        download(std::to_string(i), CDNManagerImages::largestSide);
        shown.push_back(CDNManagerImages::GetImage(std::to_string(i)));
        CHECK(CDNManagerImages::GetImage(std::to_string(i)) == shown.back());      // however many show it
    }
    // The one without a picture is the last. When nobody holds the others any longer, the same
    // picture can be had.
    CHECK(std::ranges::count(shown, nullptr) == 1);
    shown.clear();
    CHECK(CDNManagerImages::GetImage(std::to_string(room)));
}

TEST_CASE_FIXTURE(Content, "downloaded content that would break a race leaves the built-in one in its place")
{
    REQUIRE(LoadTables());
    REQUIRE(LoadTuning());
    // The built-in tables must pass the same examination, or the cases below would prove nothing.
    for (const ISchema* table : AllTables())
        CHECK_MESSAGE(FaultOf(*table).value_or("") == "", std::string(table->RecordType().name));
    // The tuning and the tables that the cases touch, written out as one text, so that a change in
    // any field of theirs shows.
    const auto state = []
    {
        return ToPlainJson(GlobalParams::instance()) + ToPlainJson(BaseModel::QueryAll<StageMetaVask>()) +
               ToPlainJson(BaseModel::QueryAll<ContainerMetaVask>()) + ToPlainJson(BaseModel::QueryAll<StoreItemMetaVask>()) +
               ToPlainJson(BaseModel::QueryAll<VIPDeliveryMetaVask>()) + ToPlainJson(BaseModel::QueryAll<ChapterRewardMeta>()) +
               ToPlainJson(BaseModel::QueryAll<WheelRimMeta>()) + ToPlainJson(BaseModel::QueryAll<PlayerCarMetaVask>()) +
               ToPlainJson(BaseModel::QueryAll<FreeRideRivalsDifficultyMeta>()) + ToPlainJson(BaseModel::QueryAll<PlayerLevelMetaVask>()) +
               ToPlainJson(BaseModel::QueryAll<RaceChainMetaVask>());
    };
    const std::string builtIn = state();
    // Changes the first place in the built-in table where from stands. It must stand there:
    // replace() throws when find() has found nothing.
    const auto edited = [](std::string table, std::string from, std::string to)
    {
        std::string text = ReadResource("DB/" + table, {".json"}).value();
        return text.replace(text.find(from), from.size(), to);
    };
    // Puts a field in front of the first "startingNitro", which changes the first stage of the
    // table.
    const auto stage = [&](std::string field) { return edited("StageMetaVask", R"("startingNitro")", field + R"(,"startingNitro")"); };
    // The list starts with one element and count is lowered before each test, so listOf(31) adds
    // 30 more and has 31.
    const auto listOf = [](int count)
    {
        std::string list = "[{}";
        while (--count > 0)
            list += ",{}";
        return list + "]";
    };
    const std::string largeCell = R"({"items": [{"name": "fuel", "chance": 5000}, {"name": "booster_nitro", "chance": 1}]},)";
    const auto tuning = [](std::string group, std::string name, std::string value)
    {
        return fmt::format("<GlobalParams><{0}><{1}>{2}</{1}></{0}></GlobalParams>", group, name, value);
    };
    // Each case is well-formed but holds a value, a reference or a number of rows that a race
    // could not bear. Some edits end just before a number and so change it: with 100000 put before
    // it, an m_id of 1 becomes 1000001, and a minus makes an amount negative.
    const struct { std::string tag, file, text; } cases[] = {
        {"Database", "StageMetaVask", stage(R"("finishDistance":1e30)")},
        {"Database", "StageMetaVask", stage(R"("racePoints":[{"distance":1e300}])")},
        {"Database", "StageMetaVask", stage(R"("aiCopyRatio":"nan")")},
        {"Database", "StageMetaVask", stage(R"("policeSpawnPoints":[{"policeCars":2000000000}])")},
        {"Database", "StageMetaVask", stage(R"("finishDistance":0)")},
        {"Database", "StageMetaVask", stage(R"("levelResourcePath":"Levels/Nowhere")")},
        {"Database", "StageMetaVask", stage(R"("lightPresets":["Nowhere"])")},
        {"Database", "StageMetaVask", stage(R"("aiForceCarId":777)")},
        {"Database", "StageMetaVask", stage(R"("stageType":55)")},             // of a later version
        {"Database", "PlayerCarMetaVask", edited("PlayerCarMetaVask", R"("prefabName")", R"("carClass":9,"prefabName")")},
        {"Database", "StageMetaVask", stage(R"("trafficDataName":")" + std::string(20'001, 'x') + '"')},
        {"Database", "StageMetaVask", stage(R"("policeMode":{"rivalData":)" + listOf(31) + "}")},
        {"Database", "StageMetaVask", stage(R"("policeSpawnPoints":)" + listOf(101))},
        {"Database", "RaceChainMetaVask", edited("RaceChainMetaVask", R"("requiredRating")", R"("specialRaces":)" + listOf(31) + R"(,"requiredRating")")},
        {"Database", "StageMetaVask", R"({"m_database":[]})"},
        {"Database", "PlayerCarMetaVask", edited("PlayerCarMetaVask", R"("prefabName": ")", R"("prefabName": "No)")},
        {"Database", "PlayerCarMetaVask", R"({"m_database":[{"m_id":777,"prefabName":"Pico"}]})"},
        {"Database", "ContainerMetaVask", edited("ContainerMetaVask", R"("chance": )", R"("chance": 200000000)")},
        {"Database", "ContainerMetaVask", edited("ContainerMetaVask", R"("cellGenerators": [)", R"("cellGenerators": [)" + largeCell + largeCell)},
        {"Database", "StoreItemMetaVask", edited("StoreItemMetaVask", R"("fuelBonus": )", R"("fuelBonus": -)")},
        {"Database", "StoreItemMetaVask", edited("StoreItemMetaVask", R"("sort": )", R"("countToBuy": 2000000000, "sort": )")},
        {"Database", "VIPDeliveryMetaVask", edited("VIPDeliveryMetaVask", R"("durationDays": )", R"("durationDays": -)")},
        {"Database", "VIPDeliveryMetaVask", edited("VIPDeliveryMetaVask", R"("durationDays": )", R"("durationDays": 1000000)")},
        {"Database", "ChapterRewardMeta", edited("ChapterRewardMeta", R"("amount": )", R"("amount": -)")},
        {"Database", "PlayerLevelMetaVask", edited("PlayerLevelMetaVask", R"("m_id": )", R"("m_id": 100000)")},
        {"Common", "GlobalParams", "<GlobalParams/>"},
        {"Common", "GlobalParams", tuning("trafficSpawnParams", "frontSpawnDistance", "1e30")},
        {"Common", "GlobalParams", tuning("trafficSpawnParams", "frontSpawnDistance", "1e9")},
        {"Common", "GlobalParams", tuning("resetParams", "forwardOffset", "nan")},
        {"Common", "GlobalParams", tuning("resetParams", "forwardOffset", "-1000000")},
        {"Common", "GlobalParams", tuning("general", "loadSyncMaxWaitingTimeSeconds", "2000000000")},
        {"Common", "GlobalParams", tuning("nitroParams", "nitroMax", "0")},
        {"Common", "GlobalParams", tuning("antiCheat", "timeRequestUrl", "http://127.0.0.1:80/delete")},
        {"Common", "GlobalParams", tuning("coins", "overtakePercentage", "-1")},
        {"Common", "GlobalParams", tuning("fmod", "volumeMultiplierMusic", "1000")},
        {"Common", "CarTuning", "<TuningData/>"},
    };
    // Writes one file straight into the cache, without a server, and applies it.
    const auto download = [](const std::string& tag, const std::string& file, const std::string& text)
    {
        CDNController::Reset();
        std::filesystem::create_directories(ContentCache::Folder() / tag);
        REQUIRE(WriteFileWhole(*ContentCache::PathOf(tag, file), ContentCache::Encode(text)));
        ApplyDownloadedContent();
    };
    for (const auto& c : cases)
    {
        // The texts are too long to print, so a failure names the number of its case.
        INFO("case ", &c - cases);
        download(c.tag, c.file, c.text);
        // The second pair of brackets makes this a plain bool, so doctest does not print two huge
        // texts when they differ.
        CHECK((state() == builtIn));
    }
    // The counterpart of the cases: a sensible value in the same table is taken, so they were not
    // refused merely for being downloads.
    download("Database", "StageMetaVask", stage(R"("finishDistance":2345)"));
    CHECK(BaseModel::QueryAll<StageMetaVask>().front().finishDistance == 2345);
    // Reminders may be emptied by a download, while the same empty table was refused for stages.
    download("Database", "PushNoteMetaVask", R"({"m_database":[]})");
    CHECK(BaseModel::QueryAll<PushNoteMetaVask>().empty());
    download("Database", "GameStoryHintMeta", R"({"m_database":[]})");
    download("Common", "GlobalParams", tuning("tutorialParams", "raceChainId", "7777"));
    CHECK(!BaseModel::QueryAll<GameStoryHintMeta>().empty());          // scenes and lessons are nobody else's
    CHECK(GlobalParams::instance().tutorialParams.raceChainId == BuiltInTuning().tutorialParams.raceChainId);
    // 5001 rows of valid JSON; the count below shows that they were not taken.
    std::string endless = R"({"m_database":[{})";
    for (int i = 0; i < 5000; ++i)
        endless += ",{}";
    download("Database", "MonologueMetaVask", endless + "]}");
    CHECK(BaseModel::QueryAll<MonologueMetaVask>().size() < 5000);
    LoadTables();
    ResourcesUtils::downloadedPicture = nullptr;
}
