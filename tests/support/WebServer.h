#pragma once
#include <functional>
#include <string>
#include <thread>
#include <vector>

// A small web server on this machine that can misbehave: its replies are sent byte for byte as the test gives them.
class WebServer
{
public:
    struct Request
    {
        std::string method, path, headers, body;
    };
    struct Reply
    {
        std::string bytes;
        bool hangs = false;          // keeps the connection open, silently
    };
    using Answer = std::function<Reply(const Request&)>;   // called on the server's threads

    explicit WebServer(Answer answer, std::string address = "127.0.0.1");
    ~WebServer();

    std::string Url(const std::string& path) const { return "http://" + m_address + ":" + std::to_string(m_port) + path; }
    int port() const { return m_port; }

    static Reply Page(const std::string& body, const std::string& status = "200 OK", const std::string& headers = "");

private:
    void Listen();
    void Serve(int connection);

    Answer m_answer;
    std::string m_address;
    int m_socket = -1, m_port = 0;
    std::vector<int> m_connections;
    std::vector<std::thread> m_threads;
    std::thread m_listener;
};
