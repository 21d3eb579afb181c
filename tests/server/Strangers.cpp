// A server among strangers, while somebody plays on it.
#include "economy/upgrades/UpgradeService.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "multiplayer/RestMultiplayer.h"
#include "persistence/Player.h"
#include "server/http/HttpFront.h"
#include "server/Visitor.h"
#include <arpa/inet.h>
#include <set>
#include <thread>

namespace
{
struct SharedServer : Visitor
{
    TemporaryFolder folder;
    std::chrono::seconds patience;
    std::optional<GameServer> server;

    explicit SharedServer(std::chrono::seconds howPatient = std::chrono::seconds(10)) : patience(howPatient) { Open(); }

    void Open()
    {
        server.reset();
        server.emplace(ServerOptions{.folder = folder.path, .clock = [] { return DateTime::From(2026, 5, 1); }, .waitsForDisk = false,
                                     .patience = patience});
        address = server->address();
    }
    std::string Profiles()
    {
        std::string all;
        server->WithDatabase([&](Sql& sql) { for (const SqlRow& row : sql.Rows("SELECT state FROM copies")) all += row.Text(0); });
        return all;
    }
};

int BeginRequest(int port, std::string_view beginning)
{
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address{AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}};
    connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    send(connection, beginning.data(), beginning.size(), MSG_NOSIGNAL);
    return connection;
}

constexpr std::chrono::hours anHour(1);                // of patience, so that a busy machine changes nothing
constexpr const char* slowPlayer = "POST /userstate HTTP/1.1\r\nX-Forwarded-For: 198.51.100.1\r\nContent-Length: 3\r\n\r\na=";

// Sends a byte of each request now and then, and begins another for each that is cut off.
class SlowStranger
{
public:
    SlowStranger(int port, size_t connections)
        : m_thread([=](std::stop_token stop)
          {
              const char* const beginnings[] = {"GET /time HTTP/1.1\r\nName: ", "POST /userstate HTTP/1.1\r\nContent-Length: 99999\r\n\r\n"};
              std::vector<int> sockets(connections, -1);
              while (!stop.stop_requested())
              {
                  for (size_t i = 0; i < connections; ++i)
                      if (send(sockets[i], "a", 1, MSG_NOSIGNAL | MSG_DONTWAIT) != 1)
                      {
                          close(sockets[i]);
                          sockets[i] = BeginRequest(port, beginnings[i % 2]);
                      }
                  std::this_thread::sleep_for(std::chrono::milliseconds(20));
              }
              for (const int socket : sockets)
                  close(socket);
          })
    {
    }

private:
    std::jthread m_thread;
};
}

TEST_CASE("a player races and saves, and does not notice the stranger who holds 200 slow connections")
{
    SharedServer shared;
    const SlowStranger stranger(shared.server->port(), 200);
    SyncedPlayer game({.autopilot = true, .server = shared.address});
    REQUIRE(game.isSynced());
    game.StartStage();
    game.DriveToEnd();
    MoneyManager::main().SetSoft(4321);
    game.AwaitUpload();
    CHECK(shared.Profiles().find(R"("money":"4321")") != std::string::npos);
    CHECK(game.clocks.realTime < 600);
    CHECK(game.errors == 0);
}

TEST_CASE("who asks for little is answered before all that wait for a stranger's work")
{
    const struct { const char* name; std::string address, account; } players[] = {
        {"from elsewhere",         "198.51.100.1", "player"},
        {"from the same address",  "203.0.113.1",  "player"},
        {"without an account",     "203.0.113.1",  ""},
    };
    for (const auto& player : players)
    {
        INFO(std::string(player.name));
        std::atomic<int> begun = 0;
        std::atomic<bool> haveAllAsked = false;
        std::string order;
        std::optional<HttpFront> front;
        front.emplace(HttpFront::Options{.host = "127.0.0.1", .port = 0, .mostBytes = 1000,
            .account = [](const HttpRequest& request) { return request.fields.contains("of") ? request.fields.find("of")->second : ""; },
            .answer = [&](const HttpRequest& request)
            {
                order += request.path.substr(1) + " ";
                ++begun;
                const std::clock_t begin = std::clock(), work = request.path == "/work" ? CLOCKS_PER_SEC / 5 : CLOCKS_PER_SEC / 200;
                while (std::clock() - begin < work || (begun == 2 && !haveAllAsked)) {}
                return HttpAnswer{};
            },
            .refuse = [](int status) { return HttpAnswer{status}; }, .date = [] { return ""; }});
        front->Start();
        std::vector<int> sockets;
        const auto ask = [&](const char* path, const std::string& address, const std::string& account)
        {
            sockets.push_back(BeginRequest(front->port(), fmt::format("GET /{}?of={} HTTP/1.1\r\nX-Forwarded-For: {}\r\n\r\n", path, account, address)));
        };
        for (int i = 1; i <= 2; ++i)
        {
            ask("work", "203.0.113.1", "stranger");
            while (begun < i)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        for (int i = 0; i < 50; ++i)
            ask("more", "203.0.113.1", "stranger");
        ask("player", player.address, player.account);
        haveAllAsked = true;
        for (const int socket : sockets)
        {
            char bytes[1000];
            while (recv(socket, bytes, sizeof bytes, 0) > 0) {}
            close(socket);
        }
        front.reset();
        CHECK(order.find("player") < order.size() / 2);                // some may have had their turn before he was heard
    }
}

TEST_CASE("whoever sends slowly is answered, however many connections strangers leave open")
{
    const std::string halfSent = "POST /userstate HTTP/1.1\r\nX-Forwarded-For: 203.0.113.{}\r\nContent-Length: 4194304\r\n\r\nrz_";
    const struct { const char* name; std::string beginning; int connections; } strangers[] = {
        {"a few that announce much",            halfSent, 500},
        {"many, from four addresses",           halfSent, 1000},
        {"many without a word, and no proxy",   "",       1000},
    };
    for (const auto& stranger : strangers)
    {
        INFO(std::string(stranger.name));
        SharedServer shared(anHour);
        const int player = BeginRequest(shared.server->port(), slowPlayer);
        REQUIRE(shared.Get("/time").Succeeded());      // so it has let him in
        std::vector<int> sockets;
        for (int i = 0; i < stranger.connections; ++i)
            sockets.push_back(BeginRequest(shared.server->port(), fmt::format(fmt::runtime(stranger.beginning), i % 4)));
        CHECK(shared.Get("/time").Succeeded());
        char bytes[1000];
        send(player, "b", 1, MSG_NOSIGNAL);
        CHECK(recv(player, bytes, sizeof bytes, 0) > 0);
        CHECK(recv(sockets[size_t(stranger.connections) - 500], bytes, 1, MSG_DONTWAIT) == -1);        // only the oldest have gone
        for (const int socket : sockets)
            close(socket);
        close(player);
    }
}

TEST_CASE("a download that is hardly read keeps no file open, of which a server may have few")
{
    SharedServer shared(anHour);
    const std::filesystem::path picture = shared.folder / "content/Images/large.png";
    std::filesystem::create_directories(picture.parent_path());
    WriteFileWhole(picture, std::string(16 << 20, 'x'));
    std::vector<int> sockets;
    for (int i = 0; i < 10; ++i)
    {
        char byte;
        sockets.push_back(BeginRequest(shared.server->port(), "GET /content/Images/large.png HTTP/1.1\r\n\r\n"));
        CHECK(recv(sockets.back(), &byte, 1, 0) == 1);
    }
    std::error_code error;
    const auto isPicture = [&](const auto& file) { return std::filesystem::read_symlink(file, error) == picture; };
    CHECK(std::ranges::count_if(std::filesystem::directory_iterator("/proc/self/fd"), isPicture) <= 1);    // the piece that is being read
    for (const int socket : sockets)
        close(socket);
}

TEST_CASE("strangers of many addresses together get only so much of the server's memory, and leave a player his")
{
    SharedServer shared(anHour);
    const std::string sent(Call::mostBytes - 1, 'x');
    std::vector<int> sockets(80, -1);
    const int player = BeginRequest(shared.server->port(), slowPlayer);
    for (size_t i = 0; i < sockets.size(); ++i)
        sockets[i] = BeginRequest(shared.server->port(), fmt::format("POST /userstate HTTP/1.1\r\nX-Forwarded-For: 10.0.0.{}\r\n"
                                                                     "Content-Length: {}\r\n\r\n{}", i, Call::mostBytes, sent));
    const auto isClosed = [](int socket)
    {
        char byte;
        const ssize_t count = recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT);
        return count == 0 || (count < 0 && errno != EAGAIN);
    };
    const ptrdiff_t tooMany = std::ssize(sockets) + 1 - (256 << 20) / ptrdiff_t(Call::mostBytes);      // who goes, depends on who is read first
    while (std::ranges::count_if(sockets, isClosed) < tooMany)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    for (const int patient : {*std::ranges::find_if_not(sockets, isClosed), player})
    {
        char byte;
        send(patient, "b", 1, MSG_NOSIGNAL);
        CHECK(recv(patient, &byte, 1, 0) == 1);
    }
    CHECK(std::ranges::count_if(sockets, isClosed) == tooMany);
    for (const int socket : sockets)
        close(socket);
    close(player);
}

TEST_CASE("nobody can fill the server's log")
{
    const Driver tables({.offline = true});            // without them there is no league
    SharedServer shared;
    const std::filesystem::path log = shared.folder / "log";
    LogToFile(log);
    const std::string token = shared.SignIn("0123456789abcdef").svLoginToken;
    const auto ask = [&](const char* path, WebForm form)
    {
        form.insert(form.end(), {{"rz_requestId", RandomName()}, {"svLoginToken", token}});
        return shared.Post(path, form).body;
    };
    for (int i = 0; i < 100; ++i)
        ask("/mp/changeProfile", {{"name", fmt::format("Burglar {}", i)}});
    const std::string battle = ask("/mp/mpStartBattle", {{"carId", "36"}, {"ghostVersion", "8"}, {"carRating", "20"}});
    const std::string raceId = GameErrors::ReadResult<RestMpStartBattleResult>(battle).value().raceId;
    for (int i = 0; i < 100; ++i)
        ask("/mp/mpFinishBattle", {{"raceId", raceId}, {"score", "80000"}, {"ghost", "damaged"}});
    LogWarning("The end");                             // which also writes what waits
    const std::string written = ReadFile(log).value();
    CHECK(written.find("Burglar 1 ") != std::string::npos);
    CHECK(std::ranges::count(written, '\n') < 50);
}

TEST_CASE("no car is rated better than with all its parts")
{
    const Driver tables({.offline = true});
    SharedServer shared;
    const std::string token = shared.SignIn("0123456789abcdef").svLoginToken;
    const auto ask = [&](const char* path, WebForm form)
    {
        form.insert(form.end(), {{"rz_requestId", RandomName()}, {"svLoginToken", token}});
        return shared.Post(path, form).body;
    };
    ask("/mp/changeProfile", {{"name", "Boaster"}});
    for (const auto& [claimed, believed] : {std::pair("90", 90), {"1000", Service<UpgradeService>().GetMaxCarRating(36)}})
    {
        ask("/mp/mpStartBattle", {{"carId", "36"}, {"ghostVersion", "8"}, {"carRating", claimed}});
        shared.server->WithDatabase([&](Sql& sql)
        {
            CHECK(sql.Row("SELECT carRating FROM mpPlayers WHERE name = 'Boaster'").value().Int(0) == believed);
        });
    }
}

TEST_CASE("who comes after too many new players from his address reads when to try again")
{
    SharedServer shared;
    for (int i = 0; i < 40; ++i)
        shared.SignIn(fmt::format("{:032}", i));
    SyncedPlayer game({.server = shared.address});
    CHECK(!game.isSynced());
    game.OpenSyncPage();
    for (const char* button : {"signIn", "socialSignIn"})
    {
        game.Press(button);
        game.AwaitControl("ok");
        CHECK(game.Words("message").find("Try again tomorrow") != std::string::npos);
        game.Press("ok");
    }
    CHECK(game.errors == 0);
}

TEST_CASE("what one server hears of a player opens nothing on another")
{
    SharedServer home, foreign;
    foreign.server->WithDatabase([&](Sql& sql)         // it may look like the other as much as it can
    {
        home.server->WithDatabase([&](Sql& of)
        {
            sql.Run("UPDATE settings SET value = ?", of.Row("SELECT value FROM settings WHERE name = 'tokenPrefix'")->Text(0));
        });
    });
    foreign.Open();

    const TemporaryFolder data;
    {
        SyncedPlayer game({.data = data.path, .server = home.address});
        MoneyManager::main().SetSoft(4321);
        game.AwaitUpload();
        REQUIRE(home.Profiles().find("4321") != std::string::npos);
    }
    std::set<std::string> heard;
    {
        SyncedPlayer game({.data = data.path, .server = foreign.address});
        game.AwaitUpload();
        game.OpenSyncPage();
        game.Press("socialSignIn");
        for (const WebRequest& request : game.network.sent)
            for (const WebField& field : request.form)
                if (field.value.size() >= 16 && field.value.size() < 200)
                    heard.insert(field.value);
    }
    REQUIRE(heard.size() >= 4);
    for (const std::string& secret : heard)
        for (const bool isSocial : {false, true})
        {
            CHECK(home.SignIn(secret, secret, isSocial).svUserState == "");
            CHECK(home.Get("/userstate?svLoginToken=" + EscapeForAddress(secret)).status == 401);
        }
}
