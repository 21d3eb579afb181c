#pragma once
// How a feature adds its requests to the server: one file with one function, named in the list of Routes.cpp.
//
//     void AddRatingRequests(Routes& routes)
//     {
//         routes.AddTables("CREATE TABLE IF NOT EXISTS ratings (account INTEGER PRIMARY KEY, stars INTEGER NOT NULL)");
//         routes.Add(Requests::RATE_APP_SET, [](Call& call)
//         {
//             call.sql.Run("REPLACE INTO ratings (account, stars) VALUES (?, ?)", call.account, call.Int("newRating", 0, 5));
//             return ServerPostResponse{._type = ServerPostResponse::CONFIRM};       // any described record: the answer's "d"
//         });
//     }
//
// Handlers run one at a time, on a thread of the server, each in a transaction; whatever they throw undoes it. The token has
// been checked, and a request that comes again has got its first answer, before they are called. They may read the game's
// tables and tuning (BaseModel, GlobalParams), but no service, save record, text or clock of the game.
#include "engine/PlainJson.h"
#include "persistence/server/GameErrors.h"
#include "persistence/server/Requests.h"
#include "server/Sql.h"
#include <climits>

// Thrown by a handler: Refusal{{GameErrors::TE_STAGE_WRONG_CODE, GameErrors::TE_STAGE_WRONG}}.
struct Refusal
{
    RestError error;
    int status = 400;

    static Refusal BadRequest(std::string why) { return {{400, GameErrors::BAD_REQUEST, "", std::move(why)}}; }
};

struct Call                            // one request
{
    static constexpr size_t mostBytes = 4 << 20;       // of all that is sent with it

    Sql& sql;
    const std::map<std::string, std::string, std::less<>>& fields;     // of the form and the address; files too
    DateTime now;                      // by the server's clock, UTC
    DateTime date = now;               // the same moment in the calendar on the player's wall, for dates that he is to read
    int64_t account = 0;               // whose token came with it; 0 for a row that needs none
    std::string userId;                // the same account, as other players may know it
    std::string_view server;           // this one's address, as players reach it
    std::string_view visitor;          // the address that the request comes from
    std::string news = {};             // for the log, once all is stored

    // A field that is missing, too long or out of range refuses the request.
    bool Has(std::string_view name) const { return fields.contains(name); }
    const std::string& Text(std::string_view name, size_t most = 256) const;           // bytes; UTF-8
    const std::string& Bytes(std::string_view name, size_t most) const;
    int Int(std::string_view name, int least = INT_MIN, int most = INT_MAX) const;
    bool Flag(std::string_view name) const;

    int64_t nowSeconds() const { return now.ticks / DateTime::TicksPerSecond; }        // since the year 1

    // Keeps a ghost or a picture for this account, and returns its address for Protocol::MP_LoadGhost or MP_LoadAvatar.
    // Whoever has the address may load it; nobody can guess it. An account has room for 8 MB, so remove what is outdated.
    std::string StoreFile(std::string_view bytes);
    bool HasRoomFor(size_t bytes) const;
    void RemoveFile(std::string_view address);
};

struct Routes
{
    struct Route
    {
        RequestRow request;
        std::function<std::string(Call&)> answer;      // the JSON of the result
    };

    void AddTables(const char* statements) { tables.push_back(statements); }          // run at every start

    template<class Handle>
    void Add(const RequestRow& request, Handle handle)
    {
        routes.push_back({request, [handle](Call& call) { return ToPlainJson(handle(call)); }});
    }

    std::vector<const char*> tables;
    std::vector<Route> routes;
};

Routes AllRoutes();
