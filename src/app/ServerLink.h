#pragma once
// The game's way to a server for one run: its own inside this program, those of the command line, or none.
#include "engine/Object.h"
#include <atomic>
#include <filesystem>

class GameServer;
class Protocol;
struct ProgramOptions;

class ServerLink : public Component
{
public:
    ServerLink();
    ~ServerLink() override;

    static ServerLink& Open(const ProgramOptions& options);            // sets Protocol::current, which begins to connect

    GameServer* ownServer() const { return m_server.get(); }           // null when it plays elsewhere, or offline
    const std::filesystem::path& folder() const { return m_folder; }   // of that server's data and the key for signing in

private:
    void Connect(const ProgramOptions& options);
    void StartOwnServer(bool waitsForDisk);
    void Update() override;

    std::filesystem::path m_folder;
    bool m_isFolderScratch = false;
    std::atomic<int64_t> m_utcTicks = 0, m_deviceUtcTicks = 0;         // the game's clock and the date, for the server's threads
    std::unique_ptr<GameServer> m_server;
    std::unique_ptr<Protocol> m_protocol;
};
