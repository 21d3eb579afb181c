/*
 * Connects the game to a server and keeps that link for the whole run. Open makes a component that
 * outlives scene loads, and Connect chooses the folder, starts a server inside the program if none
 * is named, and installs the Protocol. Each frame and each request refresh two stored times, which
 * the server's threads read instead of asking the game's clocks.
 */
#include "app/ServerLink.h"
#include "app/ProgramOptions.h"
#include "core/GameClock.h"
#include "core/Service.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/stores/Preferences.h"
#include "persistence/Protocol.h"
#include "server/Accounts.h"
#include "server/GameServer.h"

// Defined here, where GameServer and Protocol are complete types. The header merely declares them,
// which is not enough for the unique_ptrs.
ServerLink::ServerLink() = default;

ServerLink::~ServerLink()
{
    // Another link may have installed its own protocol since, and that one must stay.
    if (Protocol::current == m_protocol.get())
        Protocol::current = nullptr;
    m_protocol = nullptr;
    // The server goes before its folder is removed, and while the times that its clocks read
    // through this object still exist.
    m_server = nullptr;
    // With an error code a folder that cannot be removed does not throw out of the destructor.
    std::error_code error;
    if (m_isFolderScratch)
        std::filesystem::remove_all(m_folder, error);
}

ServerLink& ServerLink::Open(const ProgramOptions& options)
{
    SceneObject& object = NewObject("server");
    KeepAcrossLoads(object);
    ServerLink& link = object.Add<ServerLink>();
    link.Connect(options);
    return link;
}

void ServerLink::Connect(const ProgramOptions& options)
{
    m_folder = GetFolders().data;
    if (!options.IsForPlayer() && !options.driven)     // a profile in memory must never meet the player's account
    {
        // mkdtemp replaces the six X in place, so name holds the real path afterwards.
        std::string name = (std::filesystem::temp_directory_path() / "racing-server-XXXXXX").string();
        if (!mkdtemp(name.data()))
            throw std::runtime_error("the folder " + name + " cannot be made");
        m_folder = name;
        m_isFolderScratch = true;
    }
    // Fills in both times before the server starts, which would otherwise read 0 from its clocks.
    Update();
    std::vector<std::string> addresses = options.offline ? std::vector<std::string>() : options.servers;
    if (!options.offline && addresses.empty())
        StartOwnServer(options.IsForPlayer());
    // The own server's address is the sole one then. Offline, or if the server could not be made,
    // the list stays empty.
    if (m_server)
        addresses = {m_server->address()};

    // Clocks that go by frames would run through a time-out while the server has hardly begun.
    const Protocol::Transport plain = options.HasStepClock() ? SendAndWait : Send;
    const Protocol::Transport carry = options.driven ? options.driven->network : plain;
    m_protocol = std::make_unique<Protocol>(addresses, [this, carry](WebRequest request, WebCallback callback)
    {
        // Several requests may go out within one frame, or during a long one, so the times are
        // refreshed for each.
        Update();
        return carry(std::move(request), std::move(callback));
    });
    m_protocol->isOwnServer = m_server != nullptr;
    Protocol::current = m_protocol.get();
}

void ServerLink::StartOwnServer(bool waitsForDisk)
{
    try
    {
        // If the constructor throws, m_server stays null and Connect goes on without a server.
        m_server = std::make_unique<GameServer>(ServerOptions{
            .folder = m_folder / "server", .clock = [this] { return DateTime{m_utcTicks}; }, .hasManyPlayers = false,
            .waitsForDisk = waitsForDisk, .calendar = [this] { return DateTime{m_deviceUtcTicks}; }});
        if (m_server->wasDamaged())
            ProfileStore().ReportTrouble(StoreTrouble::ServerRepaired);
        m_server->WithDatabase([](Sql& sql)            // whose events and seasons would jump, were the date a new one
        {
            // A database without a copy keeps the clock as it is.
            if (const int64_t lastCopyAt = LastCopyAt(sql); lastCopyAt > 0)
                Service<GameClock>().BeginAt(lastCopyAt);
        });
    }
    catch (const std::exception& error)
    {
        LogWarning(fmt::format("The game plays offline, since its server in {} cannot start: {}", (m_folder / "server").string(), error.what()));
    }
}

void ServerLink::Update()
{
    m_utcTicks = Time::UtcTicks();
    m_deviceUtcTicks = Time::Device().UtcTicks();
}
