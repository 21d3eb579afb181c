// One player on two computers: this game, and one that is only its requests.
#include "account/LinkCode.h"
#include "data/texts/LocDB.h"
#include "engine/ui/controls/Focus.h"
#include "persistence/Player.h"
#include "server/Visitor.h"
#include "store/Store.h"

namespace
{
struct FirstComputer : Visitor
{
    TemporaryFolder folder;
    GameServer server{{.folder = folder.path, .clock = [] { return DateTime::From(2026, 5, 1); }, .waitsForDisk = false}};
    std::string token;

    FirstComputer()
    {
        address = server.address();
        token = SignIn(std::string(32, 'a')).svLoginToken;
    }
    std::string userId() const { return SignIn(std::string(32, 'a')).svUserId; }
    LinkCode Code() const
    {
        return GameErrors::ReadResult<LinkCode>(Post("/link/showCode", {{"svLoginToken", token}, {"isNew", "False"}}).body).value();
    }
    int Send(const std::string& code) const { return Post("/link/sendCode", {{"svLoginToken", token}, {"code", code}}).status; }
};

void SendDigits(SyncedPlayer& game, const std::string& digits, MenuDevice device, bool isCorrection = false)
{
    game.Press("otherCode", device);
    if (device == MenuDevice::Gamepad)
    {
        if (isCorrection)
            game.Pad("buttonWest");
        for (const char digit : digits)
            game.Press(fmt::format("key{}", (digit - '0' + 9) % 10), device);          // on the screen, 0 stands behind 9
        game.Press("done", device);
    }
    else
    {
        if (isCorrection)
            game.Type("backspace");
        game.Write(digits);
        game.Type("enter");
    }
    CHECK(Focus::Get()->name == "link");
    game.Press("link", device);
}
}

TEST_CASE("a second computer becomes the same player by a code, and he chooses between two progresses")
{
    for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad})
    {
        CAPTURE(int(device));
        FirstComputer first;
        first.server.WithDatabase([](Sql& sql)
        {
            sql.Run("INSERT INTO purchases (account, transactionId, product, time, isDelivered) "
                    "SELECT id, 'week', 'racing.subscription_week', ?, 1 FROM accounts", DateTime::From(2026, 5, 1).ticks / DateTime::TicksPerSecond);
        });
        first.Upload(first.token, R"({"SaveData.ExperienceSaveData":{"exp":"5000","__class":"SaveData.ExperienceSaveData"}})");
        SyncedPlayer game({.server = first.address});
        game.Earn(10, 777);
        game.AwaitUpload();
        game.OpenSyncPage();
        game.Press("anotherComputer", device);

        const std::string code = first.Code().code, last = code.substr(7);
        SendDigits(game, code.substr(0, 7) + (last == "1" ? "2" : "1"), device);
        game.Run(0.2f);
        CHECK(game.Words("refusal") == LocDB::Get("#error_wrong_link_code"));
        CHECK(ProfileSync::currentSyncState() == SyncState::AutoSync);

        SendDigits(game, last, device, true);
        REQUIRE(game.RunUntil(game.isAsked, 5));
        CHECK(first.Code().isUsed);
        CHECK(game.Record<UserProfileSaveData>().svUserId == first.userId());
        game.Press("keepServer", device);
        game.Press("ok", device);                      // that one has no car
        game.AwaitDisk();
        CHECK(game.Words("UIModalWindowContext/title") == LocDB::Get("#ui_sync_success_upload_title"));
        CHECK(game.experience() == 5000);
        CHECK(SubscriptionManager::IsSubscribed());    // as on the first one
        game.Restart();
        CHECK(game.isSynced());
        CHECK(game.errors == 0);
    }
}

TEST_CASE("the first computer shows a code that only the other can send, says when it has, and why there is none")
{
    const FirstComputer other;
    SyncedPlayer game({.server = other.address});
    game.OpenSyncPage();
    game.network.Break(Trouble::Gone, "/link/showCode");
    game.Press("anotherComputer");
    game.Run(1);
    CHECK(game.Words("trouble") == LocDB::Get("#no_internet_connection"));
    game.network.Mend();
    game.Run(4);
    std::string code = game.Words("code");
    std::erase(code, ' ');
    REQUIRE(code.size() == LinkCode::digits);
    SendDigits(game, code, MenuDevice::Mouse);
    CHECK(game.Words("refusal") == LocDB::Get("#link_typed_own_code"));
    CHECK_FALSE(SyncedPlayer::IsOpen("UIModalWindowContext"));
    REQUIRE(other.Send(code) == 200);
    REQUIRE(game.RunUntil([] { return SyncedPlayer::IsOpen("UIModalWindowContext"); }, 5));
    CHECK(game.Words("UIModalWindowContext/title") == LocDB::Get("#link_done_title"));
    CHECK(other.userId() == game.Record<UserProfileSaveData>().svUserId);
    CHECK(game.isSynced());
}

TEST_CASE("who plays on the server of his own game is not offered what only a shared one can do")
{
    SyncedPlayer game;
    game.OpenSyncPage();
    CHECK(!game.Shown("anotherComputer"));
    CHECK(game.Words("advice") == LocDB::Get("#sync_own_server_advice"));
}
