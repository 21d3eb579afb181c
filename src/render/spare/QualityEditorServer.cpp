/*
 * Sends quality settings as JSON to the games connected to a listening socket. There is no thread:
 * Send itself takes in a waiting connection, writes the message and drops clients that fail.
 * m_listener tells the state, -1 being stopped.
 */
#include "render/spare/QualityEditorServer.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "render/QualityRemoteEditor.h"
#include <arpa/inet.h>
#include <nlohmann/json.hpp>
#include <unistd.h>

namespace QualityRemoteEditor
{
// As our files have it, but with numbers for the names of enumerations.
static std::string MessageOf(const QualitySettings& settings)
{
    // Written as text and parsed again, so that only the three enumerations need replacing.
    nlohmann::ordered_json message = nlohmann::ordered_json::parse(ToPlainJson(settings));
    message["mainRender"]["antiAliasing"] = int(settings.mainRender.antiAliasing);
    message["mainRender"]["depthMode"] = int(settings.mainRender.depthMode);
    message["realtimeReflections"]["updateMode"] = int(settings.realtimeReflections.updateMode);
    return message.dump();
}

void Server::Start(int port, const std::string& address)
{
    if (isStarted())
        return;
    m_listener = OpenSocket(address, port, bind);
    if (isStarted() && listen(m_listener, 1) == 0)
    {
        m_ipAddress = address;
        return;
    }
    LogError(fmt::format("[Quality] Cannot listen on {}:{}; is another tool running?", address, port));
    // The socket may be open though listen failed; closing it makes isStarted() false again.
    Stop();
}

int Server::port() const
{
    sockaddr_in place{};
    socklen_t size = sizeof place;
    // With port 0 the system chooses, so the socket is asked for the real number. When stopped,
    // the call fails on -1 and the result is 0.
    return getsockname(m_listener, reinterpret_cast<sockaddr*>(&place), &size) == 0 ? ntohs(place.sin_port) : 0;
}

void Server::Send(const QualitySettings& settings)
{
    if (!isStarted())
        return;
    if (const int game = accept4(m_listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC); game >= 0)
        m_clients.push_back(game);
    const std::string message = MessageOf(settings);
    std::erase_if(m_clients, [&message](int game)
    {
        // Client sockets do not block, so a full buffer gives a short count. The rest of that
        // message would be missing, so the client is dropped. MSG_NOSIGNAL makes a closed
        // connection an error instead of a signal that ends the process.
        const bool isGone = send(game, message.data(), message.size(), MSG_NOSIGNAL) != ssize_t(message.size());
        if (isGone)
            close(game);
        return isGone;
    });
}

void Server::Stop()
{
    for (const int game : std::exchange(m_clients, {}))
        close(game);
    if (isStarted())
        close(std::exchange(m_listener, -1));
}
}
