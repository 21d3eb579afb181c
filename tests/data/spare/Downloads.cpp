/*
 * Runs the download manager against a local web server whose answer depends on the path asked for.
 * Items are queued with Add, start at StartDowload and move on only while the test runs frames.
 * Each case, and each row of the first one, has its own Downloads, so request counts and item ids
 * begin anew.
 */
#include "data/spare/DownloadManager.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "foundation/FileUtils.h"
#include "support/Folder.h"
#include "support/WebServer.h"
#include <atomic>
#include <doctest/doctest.h>
#include <unistd.h>

namespace
{
// The order of the members matters: they are destroyed from the last to the first, so the manager
// goes before the folder and the server, and the counters outlive the server whose answers change
// them.
struct Downloads
{
    std::atomic<int> asked = 0, loading = 0, mostLoading = 0;
    WebServer server{[this](const WebServer::Request& request) { return Answer(request.path); }};
    TemporaryFolder folder;
    DownloadManager manager;

    WebServer::Reply Answer(const std::string& path)
    {
        // Counts requests for all paths together, so "/third" is cut short twice and whole the
        // third time only if nothing else was asked before.
        const int ask = ++asked;
        mostLoading = std::max(mostLoading.load(), ++loading);
        // The pause lets requests overlap, so that mostLoading can show how many run at once.
        usleep(2000);
        --loading;
        if (path == "/silent")
            return {"", true};
        if (path == "/missing")
            return WebServer::Page("not here", "404 Not Found");
        // Promises 100 bytes and sends 9.
        if (path == "/cut" || (path == "/third" && ask < 3))
            return {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n123456789"};
        return WebServer::Page("123456789");
    }

    // Gives up after 10,000 frames, at least ten seconds, so a download that hangs fails the case
    // instead of blocking it.
    void FramesUntil(const std::function<bool()>& done)
    {
        for (int i = 0; i < 10'000 && !done(); ++i)
        {
            RunFrame();
            usleep(1000);
        }
        REQUIRE(done());
    }
};
}

TEST_CASE("every file of a queue is right, or reported after three tries")
{
    // The sum is expected in decimal: CBF43926 is 3421780262 in hexadecimal, yet it fails. Every
    // failure costs three requests, even when only the writing went wrong.
    const struct { std::string path, crc, target, error; int asked; } cases[] = {
        {"/good", "3421780262", "file", "", 1},
        {"/good", "", "", "", 1},
        {"/third", "3421780262", "file", "", 3},
        {"/good", "CBF43926", "file", "CRC check failed!", 3},
        {"/cut", "", "file", "data is null!", 3},
        {"/missing", "", "file", "data is null!", 3},
        {"/good", "", "taken", "cannot write", 3},
    };
    for (const auto& c : cases)
    {
        INFO(c.path);
        INFO(c.crc);
        Downloads downloads;
        // A folder that is not empty stands where the last row wants its file, so the file cannot
        // be written.
        std::filesystem::create_directories(downloads.folder / "taken/by a folder");
        std::string failed;
        bool complete = false;
        const Subscription error = downloads.manager.onError.Subscribe([&failed](const std::string& id) { failed = id; });
        const Subscription done = downloads.manager.onComplete.Subscribe([&complete] { complete = true; });
        const auto item = downloads.manager.Add(downloads.server.Url(c.path), c.target.empty() ? "" : downloads.folder / c.target, "", c.crc);
        // Adding alone must not ask the server for anything, even after a frame.
        RunFrame();
        CHECK(downloads.asked == 0);
        downloads.manager.StartDowload();
        downloads.FramesUntil([&] { return downloads.manager.isAllItemsDoneOrError(); });

        const bool good = c.error.empty();
        CHECK(item->isLoaded() == good);
        CHECK(complete == good);
        CHECK(downloads.manager.progress() == (good ? 1 : 0));
        CHECK(failed == (good ? "" : "item1"));
        // For a good item the expected error is empty, and an empty text is found in any other.
        CHECK(item->lastError.find(c.error) != std::string::npos);
        CHECK(downloads.asked == c.asked);
        CHECK(item->data == (good ? "123456789" : ""));
        CHECK(FileUtils::LoadBytesFromFile(downloads.folder / "file") == (good && !c.target.empty() ? "123456789" : ""));
    }
}

TEST_CASE("ten load at a time, and what is removed makes room")
{
    Downloads downloads;
    // This item holds one of the ten places without finishing, so the other 24 pass through the
    // rest and progress stops at 24/25.
    const auto silent = downloads.manager.Add(downloads.server.Url("/silent"));
    for (int i = 0; i < 24; ++i)
        downloads.manager.Add(downloads.server.Url("/good"));
    downloads.manager.StartDowload();
    downloads.FramesUntil([&] { return downloads.manager.progress() == 24 / 25.0f; });
    CHECK(downloads.mostLoading <= 10);
    CHECK(downloads.manager.items().back()->id == "item25");
    downloads.manager.Remove(silent);
    CHECK(int(silent->status) == int(LoadingItemStatus::Stopped));
    CHECK(downloads.manager.isAllItemsDone());
    CHECK_THROWS(downloads.manager.Add("no address"));
}

TEST_CASE("an item without news for a minute of game time loses a try")
{
    Downloads downloads;
    const auto item = downloads.manager.Add(downloads.server.Url("/silent"));
    downloads.manager.StartDowload();
    // At this scale a minute of game time takes about 20 milliseconds.
    Time::SetTimeScale(3000);
    downloads.FramesUntil([&] { return item->isDoneOrError(); });
    // The scale is shared by the whole program and would speed up later cases.
    Time::SetTimeScale(1);
    CHECK(item->tries == 3);
    CHECK(item->lastError == "LoadingItem -> Cannot load item (id=item1), all tries failed. Error = timeout");
    downloads.manager.Redownload();
    CHECK(int(item->status) == int(LoadingItemStatus::Started));
}
