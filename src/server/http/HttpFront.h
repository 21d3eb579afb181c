#pragma once
// Speaks HTTP on a port of this machine, and knows nothing of the game.
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <thread>

struct HttpRequest
{
    bool isPost = false;
    std::string path;                                  // decoded, without the query
    std::map<std::string, std::string, std::less<>> fields;            // of the query and the form; of two with one name the first
};

struct HttpAnswer
{
    int status = 200;
    std::string body;
    const char* type = "application/json";
};

class HttpFront
{
public:
    struct Options
    {
        int port;                                      // 0: any that is free
        int threads;
        size_t mostBytes;                              // of a request's body

        // All three are called on its threads.
        std::function<HttpAnswer(const HttpRequest&)> answer;
        std::function<HttpAnswer(int status)> refuse;  // what is no request, or too long
        std::function<std::string()> date;             // for the header of that name
    };

    explicit HttpFront(Options options);               // takes the port, or throws
    ~HttpFront();                                      // lets the requests that are under way end

    int port() const { return m_port; }
    void Start();

private:
    class Listener;

    Options m_options;
    std::unique_ptr<Listener> m_listener;
    int m_port = 0;
    std::thread m_thread;
};
