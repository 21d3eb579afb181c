// gameserver: the game's server for several players. See docs/server.md.
#include "data/Database.h"
#include "data/tuning/Tuning.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/LastWords.h"
#include "engine/web/Web.h"
#include "foundation/Texts.h"
#include "server/GameServer.h"
#include <csignal>
#include <fmt/format.h>
#include <malloc.h>
#include <sys/stat.h>

namespace
{
const char* const usage = R"(gameserver [--port 8642] [--data DIR] [--address URL] [--disk MB]
    --port N         on this machine; 0: any that is free
    --data DIR       for the database, and content/ to be handed out
    --address URL    for players on other machines: the https address of the proxy in front of it,
                     or at home, without one, this machine's own: http://192.168.1.5:8642, http://homeserver:8642
    --disk MB        that the database may take; 2000 unless told otherwise
)";

// Takes the words in pairs of name and value. An unknown name ends the reading at once; a lone
// last word is not looked at, but makes the count odd and so fails the final test. Either way main
// prints the usage and returns 2.
bool ReadArguments(const std::vector<std::string_view>& words, ServerOptions& options)
{
    for (size_t i = 0; i + 1 < words.size(); i += 2)
    {
        const std::string_view name = words[i], value = words[i + 1];
        // Values that are no number become ones that are refused later: 0 for the disk, which
        // fails the final test, and -1 for the port, which main answers with its own message. The
        // cast comes before the shift because an int is soon too small: 2000 << 20 is
        // 2,097,152,000, but 2048 << 20 no longer fits.
        if (name == "--data")
            options.folder = value;
        else if (name == "--address")
            options.address = value.substr(0, value.find_last_not_of('/') + 1);
        else if (name == "--disk")
            options.mostBytes = int64_t(ParseNumber<int>(value).value_or(0)) << 20;
        else if (name == "--port")
            options.port = ParseNumber<int>(value).value_or(-1);
        else
            return false;
    }
    // Done after the loop, so the port in a home address wins over --port wherever that stood
    // among the words.
    if (const std::optional<HomeAddress> home = ReadHomeAddress(options.address))
    {
        options.host = home->isName ? "0.0.0.0" : home->host;          // here its own name often leads to 127.0.1.1
        options.port = home->port;
    }
    return words.size() % 2 == 0 && !options.folder.empty() && options.mostBytes > 0;
}

// Only a start repairs the database. Whoever was asking asks again.
void EndDamaged(const char* why)
{
    // std::_Exit runs no destructors and no exit handlers, so no orderly shutdown works on the
    // damaged data.
    LogOnce(LogLevel::Error, fmt::format("[Server] The database is damaged: {}. The next start repairs it", why));
    std::_Exit(1);
}
}

int main(int argc, char** argv)
{
    const LastWords lastWords;
    ServerOptions options{.folder = GetFolders().data / "gameserver", .clock = [] { return DateTime{Time::Device().UtcTicks()}; },
                          .port = 8642, .onDamage = EndDamaged};
    if (argc == 2 && argv[1] == std::string_view("--help"))
    {
        std::fputs(usage, stdout);
        return 0;
    }
    if (!ReadArguments({argv + 1, argv + argc}, options))
    {
        std::fputs(usage, stderr);
        return 2;
    }
    if (options.port < 0 || options.port > 65535)
    {
        std::fputs("--port takes a number from 0 to 65535\n", stderr);
        return 2;
    }
    // An empty address is allowed, whatever the check says of it.
    if (const std::string fault = WhatIsWrongWith(options.address); !fault.empty() && !options.address.empty())
    {
        fmt::print(stderr, "--address {}: {}\n", options.address, fault);
        return 2;
    }
    umask(077);                                        // the database and its copies are for their owner alone
    mallopt(M_TRIM_THRESHOLD, 64 << 20);               // or each request would ask the system for fresh pages
    mallopt(M_MMAP_THRESHOLD, 8 << 20);
    sigset_t endings;                                  // blocked before any thread starts, so that only this one hears of them
    sigemptyset(&endings);
    for (const int signal : {SIGINT, SIGTERM})
        sigaddset(&endings, signal);
    // Threads started later inherit this mask. A signal that arrives during the start stays
    // pending until sigwait takes it, and the return after that destroys the server in the normal
    // way.
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);
    try
    {
        if (!LoadTables() || !LoadTuning())
            throw std::runtime_error("the game's tables are missing or damaged");
        ContentFolder(options.folder / "content").Check();
        const GameServer server(options);
        fmt::print("Listening on port {}. Play with: ./play --server {}\n", server.port(), server.address());
        // Output to a pipe or a file is buffered in full, and the wait below may last for days.
        std::fflush(stdout);
        int signal = 0;
        sigwait(&endings, &signal);
        return 0;
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("The server cannot start: {}", error.what()));
        return 1;
    }
}
