#pragma once
// The game's server: inside the game for one player, as `gameserver` for several. See docs/requests.md; Routes.h tells
// how to add a request. It listens from its creation until it is destroyed.
#include "server/ContentFolder.h"
#include "server/Routes.h"
#include "server/ServerClock.h"
#include "server/VisitorCounts.h"
#include <memory>
#include <mutex>
#include <optional>

class HttpFront;
struct HttpRequest;
struct HttpAnswer;

struct ServerOptions
{
    std::filesystem::path folder;                      // holds server.db and content/
    std::function<DateTime()> clock;                   // UTC; asked on the server's thread
    int port = 0;                                      // 0: any that is free
    std::string address;                               // as players reach it, through a proxy; empty: this machine and the port
    std::string host = "127.0.0.1";                    // the address of this machine to listen on
    int64_t mostBytes = int64_t(2000) << 20;           // of the database
    bool hasManyPlayers = true;                        // false for the server inside a player's game
    bool waitsForDisk = true;                          // false for a folder that is thrown away afterwards
    std::chrono::seconds patience{10};                 // with a request that comes slowly; tests of other things have more of it
    std::function<void(const char* why)> onDamage = {};                // to the database, while the server runs; called on its thread
    std::function<DateTime()> calendar = clock;        // for dates that players read, where the clock is known to differ from today's
};

class GameServer
{
public:
    // Throws when another server has the folder or the port, or the database cannot be opened. A damaged one is repaired.
    explicit GameServer(ServerOptions options, Routes routes = AllRoutes());
    ~GameServer();

    const std::string& address() const { return m_options.address; }
    int port() const;
    bool wasDamaged() const { return m_wasDamaged; }   // at this start

    void WithDatabase(const std::function<void(Sql&)>& use);           // between two requests

private:
    class FolderClaim;
    struct DiskWriter;

    void CarryLogOver();
    HttpAnswer Answer(const HttpRequest& request);
    HttpAnswer AnswerConfiguration(const HttpRequest& request) const;
    HttpAnswer AnswerContent(std::string_view path);
    HttpAnswer AnswerRoute(const Routes::Route& route, const HttpRequest& request);
    HttpAnswer RunRoute(const Routes::Route& route, const HttpRequest& request);
    bool MayLog(std::string_view visitor);

    ServerOptions m_options;
    Routes m_routes;
    std::unique_ptr<FolderClaim> m_claim;
    bool m_wasDamaged;
    Sql m_sql;
    std::mutex m_sqlLock;
    ContentFolder m_content;
    std::string m_tokenPrefix, m_secret;
    std::optional<ServerClock> m_clock;                // none in a player's game, which has a clock of its own
    std::unique_ptr<DiskWriter> m_diskWriter;          // the same
    VisitorCounts m_linesLogged{3600};
    std::unique_ptr<HttpFront> m_front;                // last: its thread uses all the others
};
