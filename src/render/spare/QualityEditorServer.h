#pragma once
// The other end of QualityRemoteEditor.h, for a tool with which one tunes a quality level. It listens on this machine alone
// unless told otherwise.
#include "render/QualitySettings.h"
#include <string>
#include <vector>

namespace QualityRemoteEditor
{
class Server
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
}
