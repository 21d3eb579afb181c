// One player on two computers: this game, and one that is only its requests.
#include "account/LinkCode.h"
#include "data/texts/LocDB.h"
#include "engine/Resources.h"
#include "engine/ui/controls/Focus.h"
#include "foundation/CryptUtils.h"
#include "persistence/Career.h"
#include "persistence/Player.h"
#include "server/Visitor.h"
#include "store/Store.h"
#include "support/ServerProgram.h"

namespace
{
// Holds the server as well as the other computer, so a test needs one of these and one real game.
// The requests come from Visitor, while the seal is a real one with its own folder, which lets
// this side open and close keys as a game does.
struct FirstComputer : Visitor
{
    const std::string digits = "4827193650118264";
    const Cipher code = Cipher::ForDigits(digits);
    // Must stand before seal and server, which take their paths from these folders.
    TemporaryFolder folder, signIn;
    ProfileSeal seal{signIn.path};
    GameServer server{{.folder = folder.path, .clock = [] { return DateTime::From(2026, 5, 1); }, .waitsForDisk = false}};
    std::string token;

    FirstComputer()
    {
        // The address is known only once the server exists, and signing in needs it, so both are
        // set here and not in the member list.
        address = server.address();
        token = SignIn(std::string(32, 'a')).svLoginToken;
    }
    // Asked anew each time with the same identity, so it shows which account that identity leads
    // to now, also after a link.
    std::string userId() const { return SignIn(std::string(32, 'a')).svUserId; }
    bool ShowCode() const                              // true once another computer has sent it
    {
        // The first call puts the code up on the server, and later ones ask after it. Tests call
        // it first to offer the code, then to see whether it was used.
        const WebAnswer answer = Post("/link/showCode", FormOf(code));
        return GameErrors::ReadResult<LinkCode>(answer.body).value().isUsed;
    }
    // The opposite direction: the game shows a code and this side sends it. True only if the keys
    // in the answer could be taken with that code; a refusal leaves an empty LinkCode to try.
    bool Link(const std::string& shown)
    {
        const Cipher other = Cipher::ForDigits(shown);
        const WebAnswer answer = Post("/link/sendCode", FormOf(other));
        return seal.TakeKeys(other, GameErrors::ReadResult<LinkCode>(answer.body).value_or(LinkCode()).closedKeys);
    }
    WebForm FormOf(const Cipher& code) const
    {
        // The digits themselves never go into the form. The mark is made with the server's
        // address, so the same code has another mark elsewhere, and the keys are closed with the
        // code.
        return {{"svLoginToken", token}, {"mark", CryptUtils::ToHex(code.Mark(address + "/link"))}, {"closedKeys", seal.CloseKeys(code)}};
    }
};

// Nor what could open the key, or make a copy of the profile.
bool HasServerHeard(const SyncedPlayer& game, const std::string& secret)
{
    // Searches the address and each form value for the secret as it is written, so a binary key
    // has to be passed as hex.
    return std::ranges::any_of(game.network.sent, [&](const WebRequest& request)
    {
        return request.url.find(secret) != secret.npos || std::ranges::any_of(request.form, [&](const WebField& field)
        {
            return field.value.find(secret) != secret.npos;
        });
    });
}

void SendDigits(SyncedPlayer& game, const std::string& digits, MenuDevice device, bool isCorrection = false)
{
    game.Press("otherCode", device);
    if (device == MenuDevice::Gamepad)
    {
        // Takes back the last digit only. The other fifteen stay, so a correction passes just the
        // one digit that was wrong.
        if (isCorrection)
            game.Pad("buttonWest");
        // Digit 1 presses key0, 9 presses key8 and 0 presses key9.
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
    // Once the digits are in, the focus must be on the button, so that keys and gamepad can go on
    // without looking for it.
    CHECK(Focus::Get()->name == "link");
    game.Press("link", device);
}

void WithEachTable(GameServer& server, const char* statements)          // of accounts
{
    // Each {0} becomes the name of the table, so "{0}Before" is accountsBefore, then
    // identitiesBefore, and so on. The text is known only at run time, hence fmt::runtime.
    server.WithDatabase([statements](Sql& sql)
    {
        for (const char* table : {"accounts", "identities", "tokens", "copies"})
            sql.Script(fmt::format(fmt::runtime(statements), table).c_str());
    });
}

// From the sync page, until the game says that they are.
void LinkBoth(SyncedPlayer& game, FirstComputer& other, bool showsCode)
{
    // The other code is put up in both cases, though it is typed only when showsCode is false.
    other.ShowCode();
    game.Press("anotherComputer");
    if (showsCode)
    {
        game.Run(4);
        std::string code = game.Words("code");
        // The page shows the code with spaces, while a Cipher is made from the digits alone.
        std::erase(code, ' ');
        REQUIRE(other.Link(code));
    }
    else
        SendDigits(game, other.digits, MenuDevice::Mouse);
    REQUIRE(game.RunUntil([] { return SyncedPlayer::IsOpen("UIModalWindowContext"); }, 5));
}
}

TEST_CASE("a second computer becomes the same player by a code, and he chooses between two progresses")
{
    for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys, MenuDevice::Gamepad})
    {
        CAPTURE(int(device));
        FirstComputer first;
        // Put in before the game starts, while the first computer's account is the only one, so
        // the SELECT gives the week to nobody else.
        first.server.WithDatabase([](Sql& sql)
        {
            sql.Run("INSERT INTO purchases (account, transactionId, product, time, isDelivered) "
                    "SELECT id, 'week', 'racing.subscription_week', ?, 1 FROM accounts", DateTime::From(2026, 5, 1).ticks / DateTime::TicksPerSecond);
        });
        const TemporaryFolder data;
        SyncedPlayer game({.data = data.path, .server = first.address});
        // 5000 here against the 10 earned below: two different progresses, so that there is
        // something to choose.
        first.Upload(first.token, first.seal.Put(R"({"SaveData.ExperienceSaveData":{"exp":"5000","__class":"SaveData.ExperienceSaveData"}})"));
        first.ShowCode();
        game.Earn(10, 777);
        game.AwaitUpload();
        game.OpenSyncPage();
        game.Press("anotherComputer", device);

        // Fifteen right digits and a 9 where the code ends in 4.
        SendDigits(game, first.digits.substr(0, 15) + "9", device);
        game.Run(0.2f);
        CHECK(game.Words("refusal") == LocDB::Get("#error_wrong_link_code"));
        // A wrong code must leave the synchronisation as it was.
        CHECK(ProfileSync::currentSyncState() == SyncState::AutoSync);

        // substr(15) is the last digit, 4, typed in place of the 9.
        SendDigits(game, first.digits.substr(15), device, true);
        REQUIRE(game.RunUntil(game.isAsked, 5));
        CHECK(first.ShowCode());
        // The one who typed the code has moved into the account of the one who showed it.
        CHECK(Record<UserProfileSaveData>().svUserId == first.userId());
        game.Press("keepServer", device);
        game.Press("ok", device);                      // that one has no car
        game.Run(0.2f);
        CHECK(game.Words("UIModalWindowContext/title") == LocDB::Get("#ui_sync_success_upload_title"));
        CHECK(game.experience() == 5000);
        CHECK(SubscriptionManager::IsSubscribed());    // as on the first one
        // The copy read next comes from the server, so the chosen progress has to be there first.
        game.AwaitUpload();
        const std::string copy = first.SignIn(std::string(32, 'a')).svUserState;
        CHECK(copy.find("5000") != copy.npos);
        CHECK(first.seal.IsOn(copy));          // as good there as its own
        CHECK(!HasServerHeard(game, first.digits));
        // The key travels closed, so its plain hex must not be in any request.
        CHECK(!HasServerHeard(game, CryptUtils::ToHex(ReadFile(data / "signin/seal").value())));
        game.Restart();
        CHECK(game.isSynced());
        CHECK(game.errors == 0);
    }
}

TEST_CASE("the first computer shows a code that only the other can send, says when it has, and why there is none")
{
    FirstComputer other;
    SyncedPlayer game({.server = other.address});
    game.OpenSyncPage();
    // Broken before the page is opened, so its very first request fails.
    game.network.Break(Trouble::Gone, "/link/showCode");
    game.Press("anotherComputer");
    game.Run(1);
    CHECK(game.Words("trouble") == LocDB::Get("#no_internet_connection"));
    game.network.Mend();
    // Nothing is pressed after the network is back: the page has to get its code by itself.
    game.Run(4);
    std::string code = game.Words("code");
    std::erase(code, ' ');
    REQUIRE(code.size() == LinkCode::digits);
    // His own code is refused on the spot, and must still work when the other computer sends it
    // afterwards.
    SendDigits(game, code, MenuDevice::Mouse);
    CHECK(game.Words("refusal") == LocDB::Get("#link_typed_own_code"));
    CHECK_FALSE(SyncedPlayer::IsOpen("UIModalWindowContext"));
    REQUIRE(other.Link(code));
    CHECK(!HasServerHeard(game, code));
    REQUIRE(game.RunUntil([] { return SyncedPlayer::IsOpen("UIModalWindowContext"); }, 5));
    CHECK(game.Words("UIModalWindowContext/title") == LocDB::Get("#link_done_title"));
    // Here the other side sent the code, so it is the one that moved: its old identity now leads
    // to the game's account.
    CHECK(other.userId() == Record<UserProfileSaveData>().svUserId);
    CHECK(game.isSynced());

    // He chooses there what he keeps, and turns back to this one.
    game.Run(2);
    // Now it uploads into the shared account, with its own seal, which the game knows since the
    // link.
    other.token = ProfileSync::svLoginToken();
    other.Upload(other.token, other.seal.Put(R"({"SaveData.ExperienceSaveData":{"exp":"5000","__class":"SaveData.ExperienceSaveData"}})"));
    game.Press("ok");
    game.Type("escape");
    // Leaving the page is enough to fetch the newer progress.
    REQUIRE(game.RunUntil([] { return SyncedPlayer::experience() == 5000; }, 1));      // sooner than an upload would tell of it
}

TEST_CASE("a server on which he types the code of another one by mistake gets into no account there")
{
    FirstComputer first;
    const FirstComputer stranger;
    SyncedPlayer game({.server = stranger.address});
    // The code stands only on the server of first, while the game sends it to that of stranger.
    first.ShowCode();
    game.OpenSyncPage();
    game.Press("anotherComputer");
    SendDigits(game, first.digits, MenuDevice::Mouse);
    REQUIRE(game.RunUntil([&] { return game.Shown("refusal"); }, 5));

    const auto heard = std::ranges::find_if(game.network.sent, [](const WebRequest& request) { return request.url.ends_with("/link/sendCode"); });
    REQUIRE(heard != game.network.sent.end());
    WebForm form = heard->form;
    // The heard form is sent on to the right server, with a token valid there. Its mark was made
    // for the other address, so the code must remain unused.
    std::ranges::find(form, "svLoginToken", &WebField::name)->value = first.SignIn(std::string(32, 't')).svLoginToken;
    first.Post("/link/sendCode", form);
    CHECK(!first.ShowCode());
}

TEST_CASE("whoever leads on to the server of a code, and makes the rules there, gets no part of his account")
{
    const FirstComputer first;
    const TemporaryFolder thiefData;
    // Written before the server starts, so that it has this content to offer.
    REQUIRE(WriteFileWhole(thiefData / "content/Database/NitroSetupMeta.json", ReadResource("DB/NitroSetupMeta", {".json"}).value()));
    const ServerProgram thief(thiefData.path);
    SyncedPlayer game({.server = thief.address(), .updatesContent = true});
    game.network.forge = [&](std::string& answer)
    {
        // The text searched for begins with server":" which is 9 characters long, so the address
        // to be replaced starts at 9 behind the match.
        if (const size_t at = answer.find("server\":\"" + thief.address()); at != answer.npos)
            answer.replace(at + 9, thief.address().size(), first.address);
    };
    // The forged answers come into play only from here on, so the game has to start once more with
    // them.
    game.Restart();
    Career::NoteTold();
    first.ShowCode();
    game.Run(2);
    game.OpenSyncPage();
    game.Press("anotherComputer");
    SendDigits(game, first.digits, MenuDevice::Mouse);
    game.Run(3);
    // The digits are right and the code does stand on first, yet the game must not get through.
    CHECK(game.Words("refusal") == LocDB::Get("#error_wrong_link_code"));
    CHECK(!first.ShowCode());
}

TEST_CASE("whoever has him type a code of his own gets no key that is good on another server, nor at home")
{
    FirstComputer host;
    const FirstComputer friends;
    const TemporaryFolder data;
    SyncedPlayer game({.data = data.path, .server = host.address});
    host.ShowCode();
    game.OpenSyncPage();
    game.Press("anotherComputer");
    SendDigits(game, host.digits, MenuDevice::Mouse);
    REQUIRE(game.RunUntil([] { return SyncedPlayer::IsOpen("UIModalWindowContext"); }, 5));

    const auto heard = std::ranges::find_if(game.network.sent, [](const WebRequest& request) { return request.url.ends_with("/link/sendCode"); });
    REQUIRE(heard != game.network.sent.end());
    const std::string closedKeys = std::ranges::find(heard->form, "closedKeys", &WebField::name)->value;
    // The host knows the code, so it can open what was sent. Inside there must be something other
    // than the seal as it lies on the disk.
    CHECK(host.code.Open(CryptUtils::FromHex(closedKeys)).value().find(ReadFile(data / "signin/seal").value()) == std::string::npos);
    for (const std::string& server : {friends.address, std::string(), host.address})
    {
        CAPTURE(server);
        game.SetServer(server);
        game.Restart();
        REQUIRE(game.RunUntil(game.isSynced, 5));
        // What the host learned is good for its own address only: the game knows the host's copies
        // there, and on no other server of the list.
        CHECK(Service<SyncManager>().seal.IsOn(host.seal.Put(R"({"a":"1"})")) == (server == host.address));
    }
}

TEST_CASE("a computer that has his account, but not his key, is named on the sync page until the two are linked")
{
    for (const bool showsCode : {false, true})
    {
        CAPTURE(showsCode);
        FirstComputer other;
        SyncedPlayer game({.server = other.address});
        game.Earn(10, 777);
        game.AwaitUpload();
        // The same account through the game's own token, but a seal that the game has never been
        // given.
        other.token = ProfileSync::svLoginToken();
        other.Upload(other.token, other.seal.Put(R"({"SaveData.ExperienceSaveData":{"exp":"5000","__class":"SaveData.ExperienceSaveData"}})"));
        game.Restart();
        CHECK(!game.isAsked());
        // A copy under an unknown seal is neither taken nor offered as a choice: 10 stays, and the
        // 5000 are not shown.
        CHECK(game.experience() == 10);
        CHECK(game.Shown("settings/notifier"));
        game.AwaitUpload();                            // over the other one's
        game.OpenSyncPage();
        CHECK(game.Words("status") == LocDB::Get("#sync_unlinked"));

        LinkBoth(game, other, showsCode);
        CHECK(game.Words("UIModalWindowContext/title") == LocDB::Get("#link_done_title"));
        // If the game typed the other code, that one counts as used: true against false. If the
        // game showed its own, the other code was not needed: false against true.
        CHECK(other.ShowCode() != showsCode);          // the other one hears of it, too
        game.Press("ok");
        CHECK(game.Words("status") == "You are signed in");
        // The mark on the settings button has to go with its reason.
        CHECK(!game.Shown("settings/notifier"));
    }
}

TEST_CASE("who has linked two computers reads that they no longer are when the server has another address, and on no other server")
{
    const FirstComputer other, friends;
    SyncedPlayer game({.server = other.address});
    other.ShowCode();
    game.OpenSyncPage();
    game.Press("anotherComputer");
    SendDigits(game, other.digits, MenuDevice::Mouse);
    REQUIRE(game.RunUntil([] { return SyncedPlayer::IsOpen("UIModalWindowContext"); }, 5));
    // Both copies are taken after the link, so both servers know of it. They differ in the last
    // argument of CopyServer, and only moved is expected to bring the notice.
    const TemporaryFolder thiefData, movedData;
    CopyServer(other.folder.path, thiefData.path, true);
    CopyServer(other.folder.path, movedData.path, false);
    const ServerProgram thief(thiefData.path), moved(movedData.path);
    for (const std::string& server : {friends.address, other.address, thief.address()})
    {
        game.SetServer(server);
        game.Restart();
        CHECK(!game.Shown("settings/notifier"));
    }

    game.SetServer(moved.address());
    game.Restart();
    CHECK(game.Shown("settings/notifier"));
    game.OpenSyncPage();
    CHECK(game.Words("status") == LocDB::Get("#sync_links_lost"));
    // Leaving the page settles the matter, and the restart below shows that this is remembered.
    game.Type("escape");                               // perhaps he has only this one by now
    CHECK(!game.Shown("settings/notifier"));
    game.Restart();
    CHECK(!game.Shown("settings/notifier"));
}

TEST_CASE("both of two linked computers tell when the server was put back to before that, and neither after any other start")
{
    for (const bool showsCode : {false, true})
    {
        CAPTURE(showsCode);
        FirstComputer other;
        SyncedPlayer game({.server = other.address});
        game.OpenSyncPage();
        game.Press("socialSignIn");                    // which counts as one more
        game.Press("ok");
        // Taken before the link, to be put back later. A TEMP table lasts only as long as its
        // database connection, so the server must run on until then.
        WithEachTable(other.server, "CREATE TEMP TABLE {0}Before AS SELECT * FROM {0}");
        LinkBoth(game, other, showsCode);
        // The plain restart comes first: it proves that the notice is due to the tables put back
        // and not to starting again.
        for (const bool isPutBack : {false, true})
        {
            CAPTURE(isPutBack);
            // Emptied before it is filled, so nothing of the link is left in these four tables.
            if (isPutBack)
                WithEachTable(other.server, "DELETE FROM {0}; INSERT INTO {0} SELECT * FROM {0}Before");
            game.Restart();
            CHECK(bool(game.Shown("settings/notifier")) == isPutBack);
        }
        game.OpenSyncPage();
        CHECK(game.Words("status") == LocDB::Get("#sync_links_lost"));
        // After the loss the two must be able to link again in the same way, with the same digits
        // on the other side.
        LinkBoth(game, other, showsCode);
        game.Press("ok");
        CHECK(game.Words("status") == "You are signed in");
    }
}

TEST_CASE("who plays on the server of his own game is not offered what only a shared one can do")
{
    // No server is given, so the game uses its own, where no second computer could send a code.
    SyncedPlayer game;
    game.OpenSyncPage();
    CHECK(!game.Shown("anotherComputer"));
    CHECK(game.Words("advice") == LocDB::Get("#sync_own_server_advice"));
}

TEST_CASE("each of three computers knows the copies of the others, whichever two were linked first")
{
    const TemporaryFolder folders[3];
    ProfileSeal desk(folders[0].path), laptop(folders[1].path), handheld(folders[2].path);
    const auto link = [](ProfileSeal& one, ProfileSeal& other)
    {
        const Cipher code = Cipher::ForDigits("4827193650118264");
        // Closed before either side takes anything, so both receive what the other had before the
        // link.
        const std::string keys = one.CloseKeys(code);
        CHECK(one.TakeKeys(code, other.CloseKeys(code)));
        CHECK(other.TakeKeys(code, keys));
        // One digit off, 5 for 4 at the end, must not open the keys.
        CHECK(!other.TakeKeys(Cipher::ForDigits("4827193650118265"), keys));
    };
    link(laptop, handheld);
    // Shows that the desk is a stranger before its link, so the checks at the end owe their result
    // to that.
    CHECK(!laptop.IsOn(desk.Put(R"({"a":"1"})")));
    link(desk, laptop);
    // Nine pairs, each computer with itself included. The desk and the handheld were never linked
    // directly, and the handheld got nothing new when the desk joined, yet it must know what the
    // desk writes.
    for (const ProfileSeal* writer : {&desk, &laptop, &handheld})
        for (const ProfileSeal* reader : {&desk, &laptop, &handheld})
            CHECK(reader->IsOn(writer->Put(R"({"a":"1"})")));
}
