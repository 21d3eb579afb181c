/*
 * Checks that a log path blocked by a plain file costs a hundred messages under a second, and that
 * logging starts once the path is free.
 */
#include "engine/Log.h"
#include "engine/Resources.h"
#include "support/Folder.h"
#include <chrono>
#include <doctest/doctest.h>

TEST_CASE("a log that cannot be written holds up no frame, and begins as soon as it can")
{
    const TemporaryFolder folder;
    // A file in the folder's place keeps logs/game.log from being opened.
    REQUIRE(WriteFileWhole(folder / "logs", "no folder"));
    LogToFile((folder / "logs/game.log").string());
    const auto begin = std::chrono::steady_clock::now();
    for (int message = 0; message < 100; ++message)
        LogInfo("nowhere");
    CHECK(std::chrono::steady_clock::now() - begin < std::chrono::seconds(1));
    std::filesystem::remove(folder / "logs");
    LogInfo("at last");
    CHECK(ReadFile(folder / "logs/game.log").value_or("").find("at last") != std::string::npos);
}
