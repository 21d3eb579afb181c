// How long the league's answers take on a server with 100,000 players, against one that has only its computer drivers.
// Each time is a whole request over a socket, with its transaction. Ends with 1 when a median is over 20 ms.
#include "../../tests/support/Folder.h"
#include "data/Database.h"
#include "data/tuning/Tuning.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "multiplayer/RestMultiplayer.h"
#include "persistence/Protocol.h"
#include "race/ghosts/GhostData.h"
#include "server/GameServer.h"
#include <chrono>
#include <fmt/format.h>

namespace
{
using Clock = std::chrono::steady_clock;

constexpr int crowd = 100'000, rounds = 60;
constexpr double promised = 20;                        // milliseconds

const struct { const char* name; RequestRow request; WebForm form; } questions[] = {
    {"lobby",          Requests::MP_ENTER,           {}},
    {"ratings around", Requests::MP_RATINGS_CURRENT, {FormField("playersBefore", 50), FormField("playersAfter", 50)}},
    {"top ratings",    Requests::MP_RATINGS_TOP,     {FormField("count", 100)}},
    {"battle's start", Requests::MP_BATTLE_START,    {FormField("carId", 36), FormField("carRating", 20),
                                                      FormField("ghostVersion", GhostData::GHOST_FILE_VERSION)}},
};

struct Bench
{
    TemporaryFolder folder;
    GameServer server{{.folder = folder.path, .clock = [] { return DateTime::From(2024, 5, 6); }}};
    std::string token;

    std::string Post(const RequestRow& request, WebForm form)
    {
        form.insert(form.end(), {FormField(Requests::FIELD_REQUEST_ID, RandomName()), FormField(Requests::FIELD_USER_TOKEN, token)});
        const std::string address = server.address() + std::string(request.path);
        const WebCall call = SendAndWait({.url = address, .method = WebMethod::Post, .form = form});
        Time::BeginFrame();
        RunWebAnswers();
        if (!call->Succeeded())
            throw std::runtime_error(std::string(request.path) + ": " + call->body);
        return call->body;
    }

    // A third of them have no points and few have many, as in a real season. All have a ghost on the track of this hour, and the
    // one who asks has won often enough to meet his equal.
    explicit Bench(int others)
    {
        const std::string signedIn = Post(Requests::AUTHENTICATION_GOOGLE, {FormField("googleIdToken", RandomName())});
        token = GameErrors::ReadResult<ServerAuthenticationResponse>(signedIn).value().svLoginToken;
        const std::string lobby = Post(Requests::MP_CHANGE_PROFILE, {});
        const int track = GameErrors::ReadResult<RestMpLobbyResult>(lobby).value().trackId();
        server.WithDatabase([others, track](Sql& sql)
        {
            RandomSequence random(1);
            sql.Run("BEGIN");
            for (int account = 1; account <= others + 1; ++account)    // the first is the one who asks
            {
                const int rating = account % 3 == 0 ? 0 : int(-250 * std::log(1 - random.NextDouble()));
                sql.Run("INSERT OR IGNORE INTO mpPlayers (account, playerId, name, icon) VALUES (?1, ?2, 'Racer ' || ?1, ?2)",
                        account, RandomName(8));
                sql.Run("INSERT OR IGNORE INTO mpStandings (account, season, rating) VALUES (?, 1, ?)", account, rating);
                sql.Run("INSERT INTO mpBestRuns VALUES (?, ?, ?, 1, ?, 36, 20, 70000, '', ?, '')", account, track,
                        rating < 100 ? 1 : rating < 450 ? 2 : 3, GhostData::GHOST_FILE_VERSION, RandomName());
            }
            sql.Run("UPDATE mpPlayers SET wins = 5 WHERE account = 1");
            sql.Run("COMMIT");
        });
    }

    // Milliseconds, sorted; he asks from all over the ratings.
    std::vector<double> Measure(const RequestRow& request, const WebForm& form)
    {
        std::vector<double> times;
        for (int round = 0; round < rounds; ++round)
        {
            const int rating = round % 10 * 110;
            server.WithDatabase([rating](Sql& sql) { sql.Run("UPDATE mpStandings SET rating = ? WHERE account = 1", rating); });
            const Clock::time_point sent = Clock::now();
            Post(request, form);
            times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - sent).count());
        }
        std::ranges::sort(times);
        return times;
    }
};
}

int main()
{
    if (!LoadTables() || !LoadTuning())
        return 1;
    Bench empty(0), full(crowd);
    bool isInTime = true;
    fmt::print("milliseconds     alone   among {}: median, 9 in 10   ratio\n", crowd);
    for (const auto& [name, request, form] : questions)
    {
        const std::vector<double> alone = empty.Measure(request, form), among = full.Measure(request, form);
        fmt::print("{:15} {:6.2f} {:22.2f} {:8.2f} {:7.1f}\n", name, alone[rounds / 2], among[rounds / 2], among[rounds * 9 / 10],
                   among[rounds / 2] / alone[rounds / 2]);
        isInTime &= among[rounds / 2] < promised;
    }
    return isInTime ? 0 : 1;
}
