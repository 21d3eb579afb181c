// Each account's rating of the game, so that the player is not asked again on another machine.
#include "server/Routes.h"
#include "services/AppRatingData.h"

static ServerPostResponse SetRating(Call& call)
{
    constexpr size_t mostResponse = 4 << 10;           // bytes; the game takes a thousand letters
    call.sql.Run("REPLACE INTO ratings (account, version, stars, response, data, time) VALUES (?, ?, ?, ?, ?, ?)", call.account,
                 call.Text("version", 32), call.Int("newRating", 0, 5), call.Text("userResponse", mostResponse),
                 call.Text("binaryData", 2 * mostResponse), call.nowSeconds());
    return {._type = ServerPostResponse::CONFIRM};
}

static RestAppRatingResult GetRating(Call& call)
{
    const std::optional<SqlRow> row = call.sql.Row("SELECT data FROM ratings WHERE account = ?", call.account);
    return {row ? row->Text(0) : ""};
}

void AddRatingRequests(Routes& routes)
{
    routes.AddTables("CREATE TABLE IF NOT EXISTS ratings (account INTEGER PRIMARY KEY, version TEXT NOT NULL, stars INTEGER NOT NULL, "
                     "response TEXT NOT NULL, data TEXT NOT NULL, time INTEGER NOT NULL)");
    routes.Add(Requests::RATE_APP_SET, SetRating);
    routes.Add(Requests::RATE_APP_GET_BINARY, GetRating);
}
