#pragma once
// Tuning a quality level while looking at it: a tool sends its settings, one JSON object after the other over TCP, and the game
// puts them in force without saving anything. Nobody is asked who he is, so only a developer's build ever connects
// (QualityManager::ConnectRemoteEditorClient). Nothing waits.
#include <string>
#include <sys/socket.h>

namespace QualityRemoteEditor
{
// Calls bind or connect on a new socket that never waits. -1 when that fails.
int OpenSocket(const std::string& address, int port, int (*attach)(int, const sockaddr*, socklen_t));

class Client
{
public:
    Client() = default;
    Client(const Client&) = delete;
    ~Client() { Stop(); }

    void Start(const std::string& ipAddress, int port);
    void Connect();
    void Disconnect();
    void Stop();

    void RecieveUpdate();                          // every frame; connects again when the tool was gone
    bool isConnected() const;

private:
    void ApplyWholeMessages();

    std::string m_ipAddress;                       // empty: stopped
    int m_port = 0;
    int m_socket = -1;
    std::string m_received;
};
}
