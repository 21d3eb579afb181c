#pragma once
// Speaks HTTP on a port of this machine, and knows nothing of the game.
//
// Whoever is slow costs nobody else anything: one thread waits for all visitors at once, and answers each request when it is
// whole. It has ten seconds for that, and as many for taking its answer. Where too many keep us waiting, the oldest go of the
// address that has most of them.
//
// Whoever asks for much waits for the others: each piece of work is for him who has made the least of it lately. First his address
// counts, then his account. So nobody has to say how much anybody may ask for.
#include "server/http/Forms.h"
#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>

struct HttpRequest
{
    bool isPost = false;
    std::string path;                                  // decoded, without the query
    FormFields fields;                                 // of the query and the form
    std::string visitor;                               // his address, as the proxy in front of us has it
};

struct HttpAnswer
{
    int status = 200;
    std::string body;
    const char* type = "application/json";
    std::filesystem::path file = {};                   // goes out in place of the body, a piece at a time
};

class HttpFront
{
public:
    struct Options
    {
        std::string host;                              // the address of this machine to listen on
        int port;                                      // 0: any that is free
        size_t mostBytes;                              // of a request's body
        std::chrono::seconds patience{10};             // the game itself waits no longer for its answer

        // All are called on its thread, so they must not take long.
        std::function<std::string(const HttpRequest&)> account;        // that it is from; empty: of none
        std::function<HttpAnswer(const HttpRequest&)> answer;
        std::function<HttpAnswer(int status)> refuse;  // what is no request, or too long
        std::function<std::string()> date;             // for the header of that name
    };

    explicit HttpFront(Options options);               // takes the port, or throws
    ~HttpFront();                                      // at once, but for the answer that is being made

    int port() const;
    void Start();

private:
    class Listener;
    std::unique_ptr<Listener> m_listener;
};
