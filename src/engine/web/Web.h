#pragma once
// Requests to web servers. They run on a thread of their own; answers arrive on the main thread, in a later frame.
//
//     const WebCall call = Send({.url = server + "/time"});
//     co_await Answered(call);
//     if (call->Succeeded())
//         Show(call->Header("Date"));
//
//     Send(request, [self = Ref<MyClass>(this)](const WebAnswer& answer) { if (self) self->OnAnswer(answer); });
//
// Certificates are always checked. Plain http reaches only this machine and the server at home that the player has named, also
// after redirects. None leads from elsewhere to this machine, and a Post follows none.
#include "engine/Task.h"
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

enum class WebMethod
{
    Get,
    Head,
    Post,
};

struct WebField
{
    std::string name, value;
    bool binary = false;                     // one binary field makes the whole form multipart
};

struct WebRequest
{
    std::string url;
    WebMethod method = WebMethod::Get;
    std::vector<WebField> form;              // of a Post, sent in this order; names may repeat
    std::vector<std::pair<std::string, std::string>> headers;
    double timeout = 30;                     // seconds for the whole request; 0: none
    int stallTimeout = 60;                   // whole seconds without a single byte
    size_t mostBytes = 16 << 20;             // of the answer's body
    std::filesystem::path file;              // a good answer's body goes there, also half of it; the next request for it brings the rest
};

enum class WebResult
{
    Answered,                                // whatever the status is
    ConnectionFailed,                        // no connection, a bad certificate, an answer cut off
    TimedOut,
    TooLarge,
    NotAllowed,                              // see above
    NotSaved,                                // the file could not be written
    Aborted,
};

enum class WebObstacle                       // where a connection failed, if that is known
{
    None,
    UnknownName,
    NobodyListens,
    BadCertificate,
};

struct WebAnswer
{
    WebResult result = WebResult::Aborted;
    WebObstacle obstacle = WebObstacle::None;
    int status = 0;                          // 0 when none came
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;                        // only of a whole answer
    std::string error;                       // for the log

    bool Succeeded() const { return result == WebResult::Answered && status >= 200 && status < 300; }
    std::string Header(std::string_view name) const;   // empty when missing; upper and lower case are equal
};

// Watches a request; the request runs on when nobody does. Main thread only.
class WebCall
{
public:
    struct State;

    WebCall() = default;
    explicit WebCall(std::shared_ptr<State> state) : m_state(std::move(state)) {}

    bool IsDone() const;                     // also when there never was a request
    const WebAnswer* operator->() const;     // once it is done
    const WebAnswer& operator*() const { return *operator->(); }
    void Abort() const;                      // its callback is never called; whoever awaits it goes on in the next frame

    // Spare
    int64_t BytesLoaded() const;
    int64_t BytesTotal() const;              // 0 while unknown

private:
    std::shared_ptr<State> m_state;
};

using WebCallback = std::function<void(const WebAnswer&)>;
WebCall Send(WebRequest request, WebCallback callback = nullptr);

// The same, but the program stands still until the answer is there, ten seconds at most: for clocks that go by frames.
WebCall SendAndWait(WebRequest request, WebCallback callback = nullptr);

bool IsAllowedAddress(const std::string& url);         // https, this machine, or allowed below

struct HomeAddress                                     // of plain http in a network at home: http://192.168.1.5:8642, http://homeserver:8642
{
    std::string host;
    int port = 0;
    bool isName = false;                               // else a number
};
std::optional<HomeAddress> ReadHomeAddress(const std::string& url);    // nothing for any other
void AllowPlainHttp(const HomeAddress& server);        // for the rest of the run. Whoever is in that network can read along
std::string WhatIsWrongWith(const std::string& serverAddress);         // that a person has given; empty when it is a good one

std::string EscapeForAddress(std::string_view text);   // "a b/c" is "a%20b%2Fc"

inline auto Answered(const WebCall& call)    // the call stays where it is until then
{
    return Until([watched = &call] { return watched->IsDone(); });
}
void Answered(WebCall&& call) = delete;

void RunWebAnswers();                        // for the frame loop
