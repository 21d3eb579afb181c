#pragma once
// One request on its way, for Web.cpp only. The main thread fills the request; then everything but the atomic members
// belongs to the web thread until `finished` is true.
#include "engine/web/Web.h"
#include <atomic>
#include <cstdio>
#include <map>

struct Transfer
{
    explicit Transfer(WebRequest r) : request(std::move(r)) {}
    Transfer(const Transfer&) = delete;
    ~Transfer();

    const WebRequest request;
    std::atomic<int64_t> loaded = 0, total = 0;
    std::atomic<bool> aborted = false, finished = false;

    WebAnswer answer;
    WebResult refusal = WebResult::Answered;    // why we ended it ourselves
    size_t headerBytes = 0;
    std::FILE* file = nullptr;
    void* handle = nullptr;                     // the library's, with what it has to free
    void* sentHeaders = nullptr;
    void* sentForm = nullptr;
};

class Connections
{
public:
    Connections();
    Connections(const Connections&) = delete;
    ~Connections();

    void Add(std::shared_ptr<Transfer> transfer);
    void Run();                                 // until something happens, a second at most
    void Wake();                                // from any thread

private:
    void End(void* handle, int code);

    void* m_multi;
    std::map<void*, std::shared_ptr<Transfer>> m_transfers;   // by handle
};

std::string WithoutQuery(std::string_view url);   // queries may hold tokens, which never reach a log
