#pragma once
// Tuning a quality level while looking at it: a tool sends its settings, one JSON object after the other over TCP, and the game
// puts them in force without saving anything. Nobody is asked who he is, so only a developer's build ever connects
// (QualityManager::ConnectRemoteEditorClient), and the tool listens on this machine alone unless told otherwise. Nothing waits.
#include "render/QualitySettings.h"
#include <string>
#include <vector>

namespace QualityRemoteEditor
{
class Server                                       // the tool's end
{
public:
    Server() = default;
    Server(const Server&) = delete;
    ~Server() { Stop(); }

    void Start(int port, const std::string& address = "127.0.0.1");    // port 0: any that is free
    void Send(const QualitySettings& settings);    // to all games that have connected by now
    void Stop();

    bool isStarted() const { return m_listener >= 0; }
    const std::string& ipAddress() const { return m_ipAddress; }
    int port() const;

private:
    int m_listener = -1;
    std::vector<int> m_clients;
    std::string m_ipAddress;
};

class Client                                       // the game's end
{
public:
    Client() = default;
    Client(const Client&) = delete;
    ~Client() { Stop(); }

    void Start(const std::string& ipAddress, int port);
    void Connect();
    void Disconnect();
    void Stop();

    bool isConnected() const;
    void RecieveUpdate();                          // every frame; connects again when the tool was gone

private:
    void ApplyWholeMessages();

    std::string m_ipAddress;                       // empty: stopped
    int m_port = 0;
    int m_socket = -1;
    std::string m_received;
};
}
