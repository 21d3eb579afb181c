/*
 * Accepts connections on a free port and gives each a thread, which reads one request, asks the
 * test's function for the reply, sends it and shuts the connection down. The listening thread
 * alone adds to the lists of connections and threads, so they need no lock: the destructor reads
 * them only after joining it. Descriptors stay open until the destructor closes them, so none is
 * reused while it is still listed.
 */
#include "support/WebServer.h"
#include <algorithm>
#include <arpa/inet.h>
#include <netinet/in.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace
{
// Adds what has come; false at the end of the connection.
bool Receive(int connection, std::string& text)
{
    char bytes[65536];
    const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
    // An error gives -1, which must not become a huge size: it adds nothing and ends the reading,
    // as a closed connection does.
    text.append(bytes, size_t(std::max<ssize_t>(count, 0)));
    return count > 0;
}

size_t BodySize(const std::string& headers)
{
    const std::string name = "Content-Length: ";
    const size_t place = headers.find(name);
    return place == headers.npos ? 0 : std::stoul(headers.substr(place + name.size()));
}
}

WebServer::WebServer(Answer answer, std::string ownAddress)
    : m_answer(std::move(answer)), m_address(std::move(ownAddress)), m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = inet_addr(m_address.c_str());
    socklen_t size = sizeof address;
    auto* place = reinterpret_cast<sockaddr*>(&address);
    if (bind(m_socket, place, size) != 0 || listen(m_socket, 64) != 0 || getsockname(m_socket, place, &size) != 0)
        throw std::runtime_error("Cannot open a port for the test's web server");
    m_port = ntohs(address.sin_port);
    m_listener = std::thread([this] { Listen(); });
}

WebServer::~WebServer()
{
    // Ends the wait in accept4, so that Listen returns and adds nothing after the join.
    shutdown(m_socket, SHUT_RDWR);
    m_listener.join();
    // Wakes the threads that still wait in recv, those of hanging replies among them; otherwise
    // their join would not end.
    for (const int connection : m_connections)
        shutdown(connection, SHUT_RDWR);
    for (std::thread& thread : m_threads)
        thread.join();
    for (const int connection : m_connections)
        close(connection);
    close(m_socket);
}

WebServer::Reply WebServer::Page(const std::string& body, const std::string& status, const std::string& headers)
{
    return {"HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers + "\r\n" + body};
}

void WebServer::Listen()
{
    for (int connection; (connection = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;)
    {
        m_connections.push_back(connection);
        m_threads.emplace_back([this, connection] { Serve(connection); });
    }
}

void WebServer::Serve(int connection)
{
    std::string text;
    size_t end;
    while ((end = text.find("\r\n\r\n")) == text.npos)
        if (!Receive(connection, text))
            return;
    Request request;
    // With "GET /a HTTP/1.1" and no further headers, end is 15: the headers take 17 characters,
    // line break included, and the body begins at 19.
    request.headers = text.substr(0, end + 2);
    request.body = text.substr(end + 4);
    while (request.body.size() < BodySize(request.headers))
        if (!Receive(connection, request.body))
            return;
    const size_t space = text.find(' ');
    request.method = text.substr(0, space);
    request.path = text.substr(space + 1, text.find(' ', space + 1) - space - 1);

    const Reply reply = m_answer(request);
    for (size_t sent = 0; sent < reply.bytes.size();)
    {
        // A send may take only a part. Without MSG_NOSIGNAL, a client that has gone would end the
        // whole test process.
        const ssize_t count = send(connection, reply.bytes.data() + sent, reply.bytes.size() - sent, MSG_NOSIGNAL);
        if (count <= 0)
            return;
        sent += size_t(count);
    }
    while (reply.hangs && Receive(connection, text))
        ;
    shutdown(connection, SHUT_RDWR);
}
