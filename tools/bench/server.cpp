// 200 players sign in to a `gameserver` and upload a real profile again and again. Then it is killed in the middle of that,
// started again, and asked for everybody's last confirmed upload. The same again beside a stranger, who asks for something costly over
// 200 connections, from one address and from eight. Ends with 1 when an upload is missing, or the players had to wait for the stranger.
//
// The server's own time for each request, with its share of the start, says more on a busy machine.
//
//     ninja -C build/release bench_server && build/release/bench_server [SECONDS] [WHAT], such as 5 without
#include "../../tests/support/Folder.h"
#include "../../tests/support/ServerProgram.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/Resources.h"
#include "engine/render/Texture.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "persistence/Persistence.h"
#include "persistence/server/GameErrors.h"
#include "playtester/Driver.h"
#include <arpa/inet.h>
#include <atomic>
#include <chrono>
#include <fmt/format.h>
#include <sys/resource.h>
#include <thread>

namespace
{
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

constexpr int playerCount = 200;
constexpr Milliseconds pace{160};                      // between two requests of one player: 1,250 a second in all
constexpr Milliseconds calmPace{1600};                 // as many requests as 1,250 players make who are in the game
constexpr Milliseconds longestWait{250};               // of 99 in 100 beside a stranger
constexpr Milliseconds patience{10000};                // of a player: what is not answered counts as that long

// The body of a good answer. A bare socket, so that the players take little of the machine from the server.
std::optional<std::string> Post(int port, std::string_view path, const std::string& form, const std::string& visitor)
{
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address{AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}};
    const std::string request = fmt::format("{} {} HTTP/1.1\r\nContent-Type: application/x-www-form-urlencoded\r\n"
                                            "X-Forwarded-For: {}\r\nContent-Length: {}\r\n\r\n{}", form.empty() ? "GET" : "POST", path,
                                            visitor, form.size(), form);
    constexpr size_t mostKept = 1 << 20;               // the stranger's files would hold up the players, who share his memory here
    std::string answer;
    char bytes[16384];
    if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
        send(connection, request.data(), request.size(), MSG_NOSIGNAL) == ssize_t(request.size()))
        for (ssize_t count; (count = recv(connection, bytes, sizeof bytes, 0)) > 0;)
            if (answer.size() < mostKept)
                answer.append(bytes, size_t(count));
    close(connection);
    if (!answer.starts_with("HTTP/1.1 200") || (!form.empty() && !answer.ends_with('}')))
        return std::nullopt;
    return answer.substr(answer.find("\r\n\r\n") + 4);
}

std::string AddressOfPlayer(int player)
{
    return fmt::format("10.0.0.{}", player);
}

ServerAuthenticationResponse SignIn(int port, int player)
{
    const std::optional<std::string> answer = Post(port, "/authenticate/google", fmt::format("googleIdToken={:032}", player), AddressOfPlayer(player));
    return GameErrors::ReadResult<ServerAuthenticationResponse>(answer.value_or("")).value_or(ServerAuthenticationResponse());
}

std::string ProfileWithEveryCar()
{
    const Driver game({.offline = true});
    for (const int car : CarServiceManager::allVisibleCarsIds())
        CarServiceManager::TrySetCarPurchased(car, true);
    return Service<SaveDataProxy>().saveDataManager->GetCurrentJsonProfile();
}

struct Player
{
    int confirmed = 0;                                 // uploads
    std::vector<double> waits;                         // milliseconds
};

// Each upload carries its number; `profileRest` is what follows the profile's first brace.
void Play(std::stop_token stop, int port, int index, const std::string& profileRest, Milliseconds pause, Clock::time_point begin, Player& player)
{
    auto due = begin + (pause.count() > 0 ? pause : pace) * index / playerCount;
    const auto timed = [&](auto request)
    {
        std::this_thread::sleep_until(due);
        const auto sent = Clock::now();
        const bool isAnswered = request();
        if (isAnswered || !stop.stop_requested())
            player.waits.push_back(isAnswered ? Milliseconds(Clock::now() - sent).count() : patience.count());
        due += pause;
        return isAnswered;
    };
    std::string token;
    while (token.empty() && !stop.stop_requested())
        timed([&] { return !(token = SignIn(port, index).svLoginToken).empty(); });
    const auto upload = [&]
    {
        const int number = player.confirmed + 1;
        return Post(port, "/userstate", fmt::format("rz_requestId={}&svLoginToken={}&userState={}{}", number, token,
                                                    EscapeForAddress(fmt::format(R"({{"upload":"{}",)", number)), profileRest), AddressOfPlayer(index)).has_value();
    };
    while (!stop.stop_requested())
        player.confirmed += timed(upload);
}

struct Stranger
{
    int addresses = 0;                                 // 0: nobody
    std::string path, form;                            // an empty one: he only looks
};

void Pester(std::stop_token stop, int port, const Stranger& stranger, int connection, const std::string& token)
{
    nice(19);                                          // this thread: he sits at another machine, and takes nothing from this one
    for (int count = 0; !stop.stop_requested(); ++count)
    {
        const std::string form = stranger.form.empty() ? "" : fmt::format("rz_requestId={}-{}&svLoginToken={}&{}", connection, count, token, stranger.form);
        Post(port, stranger.path, form, fmt::format("203.0.113.{}", connection % stranger.addresses));
    }
}

Milliseconds TimeOfEndedPrograms()                     // of the processor
{
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    return std::chrono::seconds(used.ru_utime.tv_sec + used.ru_stime.tv_sec) +
           std::chrono::microseconds(used.ru_utime.tv_usec + used.ru_stime.tv_usec);
}

bool Measure(const char* name, const std::string& profile, Milliseconds pause, double seconds, const Stranger& stranger = {})
{
    const TemporaryFolder folder;
    constexpr size_t largeFile = 20 << 20;
    WriteFileWhole(folder / "content/Images/large.png", std::string(largeFile, 'x'));
    std::optional<ServerProgram> server(folder.path);
    const std::string profileRest = EscapeForAddress(profile.substr(1));
    std::vector<Player> players(playerCount);
    const Milliseconds timeBefore = TimeOfEndedPrograms();
    const Clock::time_point begin = Clock::now() + std::chrono::milliseconds(100);
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < playerCount; ++i)
            threads.emplace_back(Play, server->port(), i, std::cref(profileRest), pause, begin, std::ref(players[i]));
        const std::string token = stranger.addresses ? SignIn(server->port(), playerCount).svLoginToken : "";
        for (int i = 0; i < (stranger.addresses ? playerCount : 0); ++i)
            threads.emplace_back(Pester, server->port(), std::cref(stranger), i, token);
        std::this_thread::sleep_until(begin + std::chrono::duration<double>(seconds));
        for (std::jthread& thread : threads)
            thread.request_stop();
        server->Kill();
    }
    const Milliseconds serverTime = TimeOfEndedPrograms() - timeBefore;

    server.emplace(folder.path);
    std::vector<double> waits;
    int lost = 0;
    for (int i = 0; i < playerCount; ++i)
    {
        waits.insert(waits.end(), players[i].waits.begin(), players[i].waits.end());
        const std::string kept = JSON::TryParseNodeValue(SignIn(server->port(), i).svUserState, "upload").value_or("0");
        lost += std::atoi(kept.c_str()) < players[i].confirmed;
    }
    std::ranges::sort(waits);
    const double slowest = waits.at(waits.size() * 99 / 100);
    fmt::print("{:24}{:6.0f} requests a second, half within {:.1f} ms, 99 in 100 within {:.1f} ms, each {:.0f} µs of work; "
               "{} confirmed uploads lost by a kill\n", name, double(waits.size()) / seconds, waits.at(waits.size() / 2), slowest,
               1000 * serverTime.count() / double(waits.size()), lost);
    return lost == 0 && (!stranger.addresses || slowest < longestWait.count());
}
}

int main(int argc, char** argv)
{
    const double seconds = argc > 1 ? std::atof(argv[1]) : 5;
    const std::string profile = ProfileWithEveryCar();
    fmt::print("{} players, a profile of {} bytes\n", playerCount, profile.size());
    const auto isWanted = [&](std::string_view name) { return argc < 3 || name.starts_with(argv[2]); };
    bool isGood = !isWanted("at a pace") || Measure("at a pace", profile, pace, seconds);
    isGood &= !isWanted("without pause") || Measure("without pause", profile, Milliseconds(0), seconds);

    constexpr int side = MultiplayerAvatars::largestSide;
    const std::string picture = EncodePng({side, side, std::vector<Color32>(side * side)});
    const std::string longProfile = R"({"a":")" + std::string((1 << 20) - 100, 'x') + R"("})";
    const struct { const char* name; std::string path, form; } costly[] = {
        {"pictures",    "/mp/changeProfile",         "fbIcon=" + EscapeForAddress(picture)},
        {"profiles",    "/userstate",                "userState=" + EscapeForAddress(longProfile)},
        {"large files", "/content/Images/large.png", ""},
    };
    for (const auto& [kind, path, form] : costly)
        if (isWanted(kind))
        for (const int addresses : {1, 8})
            isGood &= Measure(fmt::format("{} from {}", kind, addresses).c_str(), profile, calmPace, seconds, {addresses, path, form});
    return isGood ? 0 : 1;
}
