/*
 * Sends real requests, mostly to a small server in this process that answers well or badly
 * depending on the path, and checks what reaches the game. Send returns a call at once and its
 * answer is handed over while frames run, so the helpers run frames until the call is done and
 * then copy the answer. Results and limits are covered, as are the addresses that plain http may
 * reach, directly or by redirect, and forms, callbacks, tasks and certificates. Tests that need a
 * network address or a suitable host name return early without one.
 */
#include "engine/web/Web.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "support/Folder.h"
#include "support/WebServer.h"
#include <arpa/inet.h>
#include <csignal>
#include <doctest/doctest.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
// Gives up after 10'000 rounds of at least a millisecond, so whatever a test waits for, timeouts
// included, has to happen within roughly ten seconds. The condition is asked once more at the end
// and must therefore bear being called again.
void FramesUntil(const std::function<bool()>& done)
{
    for (int i = 0; i < 10'000 && !done(); ++i)
    {
        RunFrame();
        usleep(1000);
    }
    REQUIRE(done());
}

// Returns a copy, so the answer stays valid when the call was a temporary, as in
// AnswerTo(Send(...)).
WebAnswer AnswerTo(const WebCall& call)
{
    FramesUntil([&] { return call.IsDone(); });
    return *call.operator->();
}

// Replies in braces are raw text, which allows broken ones that Page would not make. With true
// behind the text the client is left waiting: /half times out, whereas /cut, with the same kind of
// unfinished body but no true, counts as a failed connection.
WebServer::Reply Misbehave(const WebServer::Request& request)
{
    const std::string& path = request.path;
    if (path == "/good")
        return WebServer::Page("hello", "200 OK", "Date: Thu, 04 Mar 2021 05:06:07 GMT\r\nX-Twice:  a b \r\n");
    if (path == "/missing")
        return WebServer::Page("no such thing", "404 Not Found");
    if (path == "/empty")
        return WebServer::Page("");
    if (path == "/long")
        return WebServer::Page(std::string(300'000, 'x'));
    // No Content-Length here, so the client learns that the body is too large only by counting
    // what arrives. /long announces a body of the same size in the usual way.
    if (path == "/endless")
        return {"HTTP/1.1 200 OK\r\n\r\n" + std::string(300'000, 'x'), true};
    if (path == "/cut")
        return {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this"};
    if (path == "/more")
        return {"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nthis and more"};
    if (path == "/headers")
        return {"HTTP/1.1 200 OK\r\n" + std::string(90'000, 'h') + ": x\r\n\r\n"};
    if (path == "/silent")
        return {"", true};
    if (path == "/half")
        return {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf", true};
    // The four characters of "/to?" are cut off and the rest is the target, so a test can have the
    // server redirect to an address it chooses at run time.
    if (path.starts_with("/to?"))
        return WebServer::Page("", "302 Found", "Location: " + path.substr(4) + "\r\n");
    if (path == "/elsewhere")
        return WebServer::Page("", "307 Temporary Redirect", "Location: /form\r\n");
    if (path == "/moved")
        return WebServer::Page("old place", "302 Found", "Location: /good\r\nX-Old: 1\r\n");
    if (path == "/file")
        return WebServer::Page("", "302 Found", "Location: file:///etc/passwd\r\n");
    // Echoes headers, a line break and the body, so that tests can look at what was really sent.
    // The check on the encoded form counts on the body being last.
    if (path == "/form")
        return WebServer::Page(request.headers + "\n" + request.body);
    // An empty reply for unknown paths: no status line arrives, which is why /nothing expects
    // status 0.
    return {};
}

// The IPv4 address of an interface other than loopback, the last one if there are several, or an
// empty string if there is none. An interface may come without an address, hence the null check.
// inet_ntoa reuses its buffer, so the text is copied into found at once.
std::string NetworkAddress()
{
    ifaddrs* all = nullptr;
    std::string found;
    if (getifaddrs(&all) != 0)
        return "";
    for (const ifaddrs* each = all; each; each = each->ifa_next)
        if (each->ifa_addr && each->ifa_addr->sa_family == AF_INET && !(each->ifa_flags & IFF_LOOPBACK))
            found = inet_ntoa(reinterpret_cast<const sockaddr_in*>(each->ifa_addr)->sin_addr);
    freeifaddrs(all);
    return found;
}

struct Fixture
{
    WebServer server{Misbehave};
};
}

TEST_CASE_FIXTURE(Fixture, "an answer tells apart what went wrong")
{
    // The status survives a failure once it has arrived: /cut has 200, /silent 0. The body does
    // not, and stays empty unless the result is Answered. /headers is too large with 90'000 bytes
    // although the limit for the request is 200'000, so headers have a tighter limit.
    const struct { std::string path; WebResult result; int status; const char* body; } cases[] = {
        {"/good", WebResult::Answered, 200, "hello"},
        {"/missing", WebResult::Answered, 404, "no such thing"},
        {"/empty", WebResult::Answered, 200, ""},
        {"/moved", WebResult::Answered, 200, "hello"},
        {"/more", WebResult::Answered, 200, "this"},
        {"/cut", WebResult::ConnectionFailed, 200, ""},
        {"/nothing", WebResult::ConnectionFailed, 0, ""},
        {"/long", WebResult::TooLarge, 200, ""},
        {"/endless", WebResult::TooLarge, 200, ""},
        {"/headers", WebResult::TooLarge, 200, ""},
        {"/silent", WebResult::TimedOut, 0, ""},
        {"/half", WebResult::TimedOut, 200, ""},
        {"/file", WebResult::ConnectionFailed, 302, ""},
    };
    // All requests are sent before the first is awaited, so the two that time out spend their 2
    // seconds side by side.
    std::vector<WebCall> calls;
    for (const auto& c : cases)
        calls.push_back(Send({.url = server.Url(c.path), .timeout = c.result == WebResult::TimedOut ? 2.0 : 30.0, .mostBytes = 200'000}));
    for (size_t i = 0; i < calls.size(); ++i)
    {
        INFO(cases[i].path);
        const WebAnswer answer = AnswerTo(calls[i]);
        CHECK(int(answer.result) == int(cases[i].result));
        CHECK(answer.status == cases[i].status);
        CHECK(answer.body == cases[i].body);
        CHECK(answer.error.empty() == (answer.result == WebResult::Answered));
    }
    // These indexes follow the order of cases: 0 is /good and 3 is /moved. Names are found
    // whatever their case, blanks around a value are dropped, and headers of the redirecting
    // answer do not show up in the final one.
    CHECK(calls[0]->Header("date") == "Thu, 04 Mar 2021 05:06:07 GMT");
    CHECK(calls[0]->Header("X-Twice") == "a b");
    CHECK(calls[3]->Header("X-Old") == "");
}

TEST_CASE_FIXTURE(Fixture, "plain http reaches only this machine")
{
    const std::string port = std::to_string(server.port());
    // The third and fourth only look local: one is a longer name that begins with the loopback
    // number, the other has localhost as the user and another machine as the host. Comparing the
    // start of the text would let both pass.
    const struct { std::string name; std::string url; bool allowed; } cases[] = {
        {"by name", "http://localhost:" + port + "/good", true},
        {"another machine", "http://192.0.2.1/", false},
        {"looks like this one", "http://127.0.0.1.example.com/", false},
        {"user before the host", "http://localhost@192.0.2.1/", false},
        {"a file", "file:///etc/passwd", false},
        {"nothing", "", false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const WebAnswer answer = AnswerTo(Send({.url = c.url, .timeout = 0.5}));
        CHECK(int(answer.result) == int(c.allowed ? WebResult::Answered : WebResult::NotAllowed));
    }

    // What this machine is called in the network stands for any other one.
    const std::string outside = NetworkAddress();
    if (outside.empty())
        return;
    bool asked = false;
    // The flag shows more than the result does: the redirect has to be refused before the other
    // server receives a request.
    const WebServer other([&](const WebServer::Request&) { asked = true; return WebServer::Page("secret"); }, outside);
    const WebAnswer answer = AnswerTo(Send({.url = server.Url("/to?" + other.Url("/")), .timeout = 2}));
    CHECK(int(answer.result) == int(WebResult::NotAllowed));
    CHECK_FALSE(asked);

    // An address outside the home ranges cannot be allowed for plain http, so the rest applies
    // only where this machine has a home address.
    const std::optional<HomeAddress> home = ReadHomeAddress(other.Url(""));
    if (!home)
        return;
    CHECK(!IsAllowedAddress(other.Url("")));
    AllowPlainHttp(*home);                             // the player has named it
    CHECK(IsAllowedAddress(other.Url("")));
    CHECK(AnswerTo(Send({.url = other.Url("/")})).body == "secret");
}

TEST_CASE_FIXTURE(Fixture, "a server elsewhere cannot lead to this machine")
{
    const std::string outside = NetworkAddress();
    if (outside.empty())
        return;
    // Without this the first request would already be refused, and NotAllowed would say nothing
    // about the redirect that follows it.
    AllowPlainHttp({outside});
    for (const char* host : {"127.0.0.1", "racing.localhost"})         // the second is a name that only leads there
    {
        const std::string here = fmt::format("http://{}:{}/good", host, server.port());
        const WebServer leading([&](const WebServer::Request&) { return WebServer::Page("", "302 Found", "Location: " + here + "\r\n"); }, outside);
        CHECK(int(AnswerTo(Send({.url = leading.Url("/")})).result) == int(WebResult::NotAllowed));
    }
}

TEST_CASE("a server at home has a number of its network, or a name that nobody can own elsewhere")
{
    // The numbers sit just inside their ranges: 172.16 to 172.31 and 100.64 to 100.127. A name
    // counts if it is a single word, alone or before .local or .lan.
    for (const char* url : {"http://192.168.1.5:8642", "http://10.0.0.7:80", "http://172.16.0.1:1", "http://172.31.255.1:1", "http://100.64.0.5:1",
                            "http://100.127.255.1:1", "http://racing.local:80", "http://home-server.lan:80", "http://HomeServer:8642"})
    {
        CHECK_MESSAGE(ReadHomeAddress(url).has_value(), url);
        CHECK_MESSAGE(WhatIsWrongWith(url).empty(), url);
    }
    // The neighbours just outside, such as 172.32 and 100.128, then names that merely contain a
    // home number, two words or none before .local, and addresses without http in front.
    for (const char* url : {"http://172.32.0.1:1", "http://192.0.2.1:80", "http://11.0.0.1:80", "http://100.63.0.1:80", "http://100.128.0.1:80",
                            "http://192.168.1.5.example.com:80", "http://192.168.1.5@example.com:80", "http://racing.example.com:80",
                            "http://a.b.local:80", "http://.local:80", "http://3232235781.com:80", "homeserver:8642", "ftp://homeserver", ""})
    {
        CHECK_MESSAGE(!ReadHomeAddress(url).has_value(), url);
        CHECK_MESSAGE(!WhatIsWrongWith(url).empty(), url);
    }
    // The two functions answer different questions. These addresses are fine as they are, but are
    // not home addresses that would need AllowPlainHttp.
    for (const char* url : {"https://192.168.1.5:8642", "http://127.0.0.1:80", "http://localhost:80"})
    {
        CHECK_MESSAGE(!ReadHomeAddress(url).has_value(), url);
        CHECK_MESSAGE(WhatIsWrongWith(url).empty(), url);
    }
    // The highest port is 65535. The message has to mention the port, so that the player learns
    // which part to change.
    for (const char* url : {"http://192.168.1.5:70000", "https://racing.example.org:65536", "http://homeserver:x"})
        CHECK_MESSAGE(WhatIsWrongWith(url).find("port") != std::string::npos, url);
    const std::optional<HomeAddress> home = ReadHomeAddress("http://192.168.1.5:8642"), named = ReadHomeAddress("http://HomeServer:8642");
    CHECK(home->host == "192.168.1.5");
    CHECK(home->port == 8642);
    CHECK(!home->isName);
    CHECK(named->host == "homeserver");
    CHECK(named->isName);
}

TEST_CASE_FIXTURE(Fixture, "a server that is named may be on this machine, but leads to no other program there")
{
    // The array starts as zeros and its last byte is kept back, so the name stays terminated even
    // if gethostname cuts it short.
    char name[256] = {};
    gethostname(name, sizeof name - 1);
    const std::string named = fmt::format("http://{}:{}", name, server.port());
    const std::optional<HomeAddress> home = ReadHomeAddress(named);
    const hostent* found = gethostbyname(name);
    // Goes on only where the machine's own name leads to 127.x.x.x; the last condition looks at
    // the first byte of the first address found.
    if (!home || !found || found->h_addrtype != AF_INET || found->h_addr_list[0][0] != 127)
        return;
    const WebServer other([](const WebServer::Request&) { return WebServer::Page("secret"); });
    AllowPlainHttp(*home);
    CHECK(AnswerTo(Send({.url = named + "/good"})).body == "hello");
    // The permission covers one host with one port, so the same name with the other server's port
    // is refused, and so is a redirect to that server.
    CHECK(int(AnswerTo(Send({.url = fmt::format("http://{}:{}/", name, other.port())})).result) == int(WebResult::NotAllowed));
    CHECK(int(AnswerTo(Send({.url = named + "/to?" + other.Url("/")})).result) == int(WebResult::NotAllowed));
}

TEST_CASE("an answer says why there is no connection")
{
    // The temporary server is destroyed at the end of this statement, which leaves a port that was
    // free to use and now has no listener.
    const int port = WebServer(Misbehave).port();      // it is gone again
    CHECK(int(AnswerTo(Send({.url = fmt::format("http://127.0.0.1:{}/", port)})).obstacle) == int(WebObstacle::NobodyListens));
}

TEST_CASE_FIXTURE(Fixture, "forms arrive as they were written")
{
    WebRequest request{.url = server.Url("/form"), .method = WebMethod::Post};
    // The same field twice must arrive twice and in its place. Encoded, & becomes %26, = becomes
    // %3D, ё its two UTF-8 bytes %D1%91, and a blank %20, not a plus sign.
    request.form = {{"version", "1"}, {"name", "a&b=ё c"}, {"version", "1"}};
    request.headers = {{"X-Extra", "yes"}};
    const std::string plain = AnswerTo(Send(request)).body;
    CHECK(plain.find("POST /form") == 0);
    CHECK(plain.find("X-Extra: yes") != plain.npos);
    CHECK(plain.find("Content-Type: application/x-www-form-urlencoded") != plain.npos);
    CHECK(plain.ends_with("\nversion=1&name=a%26b%3D%D1%91%20c&version=1"));

    // The third member, true, makes it a file and turns the whole form into multipart. The length
    // 4 is given because the value starts with a zero byte, where a plain literal would end.
    request.form.push_back({"ghost", std::string("\0\r\n\xff", 4), true});
    request.form.push_back({"icon", "", true});
    const std::string parts = AnswerTo(Send(request)).body;
    CHECK(parts.find("Content-Type: multipart/form-data") != parts.npos);
    const size_t ghost = parts.find("name=\"ghost\"");
    // In multipart the text goes out unencoded. If it is not found, npos is larger than ghost and
    // the check fails.
    CHECK(parts.find("\r\n\r\na&b=ё c\r\n") < ghost);
    CHECK(parts.find("application/octet-stream\r\n\r\n" + request.form[3].value + "\r\n", ghost) != parts.npos);
    CHECK(parts.find("name=\"icon\"", ghost) != parts.npos);

    request.form.clear();
    CHECK(AnswerTo(Send(request)).Succeeded());
    // A 307 asks for the same POST again at the new place. The form is not sent on, and the caller
    // gets the 307 itself.
    request.url = server.Url("/elsewhere");            // nobody else gets it
    CHECK(AnswerTo(Send(request)).status == 307);
    CHECK(AnswerTo(Send({.url = server.Url("/good"), .method = WebMethod::Head})).Header("Date") != "");
}

TEST_CASE_FIXTURE(Fixture, "callbacks come in a later frame, in the order of sending, and never after an abort")
{
    std::string order;
    WebCall second;
    const auto note = [&](const char* name) { return [&order, name](const WebAnswer&) { order += name; }; };
    // The handler does three things that could upset the delivery of answers: it aborts a call
    // whose answer may already be waiting, sends another and throws. third must still get its
    // callback, and inner comes after it. second is assigned only below, which works because no
    // callback runs before a later frame.
    const WebCall first = Send({.url = server.Url("/good")}, [&](const WebAnswer&)
    {
        order += "first ";
        second.Abort();
        Send({.url = "ftp://nowhere"}, note("inner "));
        throw std::runtime_error("expected");
    });
    second = Send({.url = server.Url("/good")}, note("second "));
    const WebCall third = Send({.url = server.Url("/good")}, note("third "));
    // Gives the answers time to arrive, so that an empty order shows that they were held back, not
    // that they were late.
    usleep(300'000);
    RunWebAnswers();                         // still the frame in which they were sent
    CHECK(order == "");
    FramesUntil([&] { return order.find("inner") != order.npos; });
    CHECK(order == "first third inner ");
    CHECK(second.IsDone());
    CHECK(int(second->result) == int(WebResult::Aborted));

    const WebCall hanging = Send({.url = server.Url("/half")}, note("never"));
    FramesUntil([&] { return hanging.BytesLoaded() == 4; });
    CHECK(hanging.BytesTotal() == 100);
    hanging.Abort();
    // A complete request after the abort gives a wrong callback the frames in which it would show
    // up.
    AnswerTo(Send({.url = server.Url("/good")}));
    CHECK(order.find("never") == order.npos);
}

TEST_CASE_FIXTURE(Fixture, "however many requests a server leaves without an answer, the game can still open files")
{
    // Counts the entries of /proc/self/fd, one for each open descriptor of this process, so the
    // test needs Linux.
    const auto openFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    std::vector<WebCall> calls;
    for (int i = 0; i < 300; ++i)
        calls.push_back(Send({.url = server.Url("/silent")}));
    // Waits until connections are really open, then half a second more for the number to grow. A
    // connection costs two descriptors here, so fewer than 250 means that not even half of the 300
    // requests are connected at once.
    FramesUntil([&] { return openFiles() > 100; });
    usleep(500'000);
    CHECK(openFiles() < 250);                // both ends are in this process
    for (const WebCall& call : calls)
        call.Abort();
}

namespace
{
class Asking : public Component
{
public:
    std::string got;
    // The url is taken by value because a coroutine keeps its parameters in its frame, while a
    // reference could outlive the caller's string. The call lives there too, so the answer can be
    // read after the wait.
    Task Ask(std::string url)
    {
        const WebCall call = Send({.url = url});
        co_await Answered(call);
        got = call->body;
    }
};
}

TEST_CASE_FIXTURE(Fixture, "a task can wait for an answer")
{
    Asking& asking = NewObject("asking").Add<Asking>();
    asking.Ask(server.Url("/good"));
    FramesUntil([&] { return !asking.got.empty(); });
    CHECK(asking.got == "hello");
    UnloadAllScenes();
}

TEST_CASE("a server with a certificate of its own making is not believed")
{
    const TemporaryFolder folder;
    const std::string key = folder / "key.pem", certificate = folder / "certificate.pem";
    // The certificate is made out to localhost, the host used below, so the name matches and only
    // its signer is left to object to. The openssl program has to be installed.
    const std::string make = "openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=localhost -days 2 -keyout " + key + " -out " +
                             certificate + " 2>/dev/null";
    REQUIRE(std::system(make.c_str()) == 0);
    int ends[2];
    REQUIRE(pipe(ends) == 0);
    // The child becomes the openssl server with its output going into the pipe. Port 0 lets the
    // system choose, so the parent has to read the chosen port from that output.
    const pid_t server = fork();
    if (server == 0)
    {
        dup2(ends[1], 1);
        close(2);
        execlp("openssl", "openssl", "s_server", "-accept", "127.0.0.1:0", "-www", "-key", key.c_str(), "-cert", certificate.c_str(), nullptr);
        // Reached only if openssl could not be started. _exit skips the cleanup that belongs to
        // the parent.
        _exit(1);
    }
    // With the parent's copy of the writing end closed, read reports the end if the child dies,
    // instead of waiting forever.
    close(ends[1]);
    std::string said;
    char c;
    while (read(ends[0], &c, 1) == 1 && (c != '\n' || said.find("ACCEPT") == said.npos))
        said += c;
    const std::string url = "https://localhost" + said.substr(std::min(said.rfind(':'), said.size())) + "/";
    const WebAnswer answer = AnswerTo(Send({.url = url, .timeout = 5}));
    CHECK(int(answer.result) == int(WebResult::ConnectionFailed));
    CHECK(answer.error.find("certificate") != answer.error.npos);
    kill(server, SIGKILL);
    waitpid(server, nullptr, 0);
    close(ends[0]);
}
