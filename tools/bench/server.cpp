// 200 players sign in to a `gameserver` and upload a real profile again and again. Then it is killed in the middle of that,
// started again, and asked for everybody's last confirmed upload. Ends with 1 when one is missing.
//
//     ninja -C build/release bench_server && build/release/bench_server [SECONDS]
#include "../../tests/support/Folder.h"
#include "../../tests/support/ServerProgram.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "persistence/Persistence.h"
#include "persistence/server/GameErrors.h"
#include "playtester/Driver.h"
#include <arpa/inet.h>
#include <atomic>
#include <chrono>
#include <fmt/format.h>
#include <thread>

namespace
{
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

constexpr int playerCount = 200;
constexpr Milliseconds pace{160};                      // between two requests of one player: 1,250 a second in all

// The body of a good answer. A bare socket, so that the players take little of the machine from the server.
std::optional<std::string> Post(int port, std::string_view path, const std::string& form, int player = 0)
{
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const sockaddr_in address{AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}};
    const std::string request = fmt::format("POST {} HTTP/1.1\r\nContent-Type: application/x-www-form-urlencoded\r\n"
                                            "X-Forwarded-For: 10.0.0.{}\r\nContent-Length: {}\r\n\r\n{}", path, player, form.size(), form);
    std::string answer;
    char bytes[16384];
    if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
        send(connection, request.data(), request.size(), MSG_NOSIGNAL) == ssize_t(request.size()))
        for (ssize_t count; (count = recv(connection, bytes, sizeof bytes, 0)) > 0;)
            answer.append(bytes, size_t(count));
    close(connection);
    if (!answer.starts_with("HTTP/1.1 200") || !answer.ends_with('}'))
        return std::nullopt;
    return answer.substr(answer.find("\r\n\r\n") + 4);
}

ServerAuthenticationResponse SignIn(int port, int player)
{
    const std::optional<std::string> answer = Post(port, "/authenticate/google", fmt::format("googleIdToken={:032}", player), player);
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

// Until the server is gone. Each upload carries its number; `profileRest` is what follows the profile's first brace.
void Play(int port, int index, const std::string& profileRest, Milliseconds pause, Clock::time_point begin, Player& player)
{
    auto due = begin + pace * index / playerCount;
    const auto timed = [&](auto request)
    {
        std::this_thread::sleep_until(due);
        const auto sent = Clock::now();
        const bool isAnswered = request();
        if (isAnswered)
            player.waits.push_back(Milliseconds(Clock::now() - sent).count());
        due += pause;
        return isAnswered;
    };
    std::string token;
    timed([&] { return !(token = SignIn(port, index).svLoginToken).empty(); });
    const auto upload = [&]
    {
        const int number = player.confirmed + 1;
        return Post(port, "/userstate", fmt::format("rz_requestId={}&svLoginToken={}&userState={}{}", number, token,
                                                    EscapeForAddress(fmt::format(R"({{"upload":"{}",)", number)), profileRest)).has_value();
    };
    while (timed(upload))
        ++player.confirmed;
}

bool Measure(const char* name, const std::string& profile, Milliseconds pause, double seconds)
{
    const TemporaryFolder folder;
    std::optional<ServerProgram> server(folder.path);
    const std::string profileRest = EscapeForAddress(profile.substr(1));
    std::vector<Player> players(playerCount);
    const Clock::time_point begin = Clock::now() + std::chrono::milliseconds(100);
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < playerCount; ++i)
            threads.emplace_back(Play, server->port(), i, std::cref(profileRest), pause, begin, std::ref(players[i]));
        std::this_thread::sleep_until(begin + std::chrono::duration<double>(seconds));
        server->Kill();
    }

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
    fmt::print("{:14}{:6.0f} requests a second, half within {:.1f} ms, 99 in 100 within {:.1f} ms; {} confirmed uploads lost by a kill\n",
               name, double(waits.size()) / seconds, waits.at(waits.size() / 2), waits.at(waits.size() * 99 / 100), lost);
    return lost == 0;
}
}

int main(int argc, char** argv)
{
    const double seconds = argc > 1 ? std::atof(argv[1]) : 5;
    const std::string profile = ProfileWithEveryCar();
    fmt::print("{} players, a profile of {} bytes\n", playerCount, profile.size());
    const bool isPacedWhole = Measure("at a pace", profile, pace, seconds);
    const bool isRushedWhole = Measure("without pause", profile, Milliseconds(0), seconds);
    return isPacedWhole && isRushedWhole ? 0 : 1;
}
