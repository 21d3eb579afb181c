/*
 * Checks that what the player owns survives in the store: when records are written, how odd or
 * foreign records are read, and what is left after a kill. Most of the early cases work with two
 * small records that BuyCar changes together, let time pass with Run, and then look into
 * ProfileStore or load anew. The kill cases fork a child that changes the stores without end, stop
 * it with SIGKILL, and open its folder in the parent. The last cases follow a separate career,
 * which begins as a copy of the profile and then has its own values.
 */
#include "core/Service.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "engine/stores/Signature.h"
#include "foundation/DynamicTypes.h"
#include "foundation/RecordJson.h"
#include "persistence/Career.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/GuidanceSaveData.h"
#include "persistence/Protocol.h"
#include "support/Folder.h"
#include "support/Profile.h"
#include <csignal>
#include <doctest/doctest.h>
#include <random>
#include <set>
#include <sys/wait.h>
#include <unistd.h>

// The amount at the start is what the tests count from: 30000 less 100 for each car. It is also
// what remains when a stored record has no usable money in it.
struct PurseSaveData : SaveDataBase
{
    int money = 30000;
};
struct CarportSaveData : SaveDataBase
{
    std::vector<int> cars;
};
// The names given here are those in the JSON that the tests write by hand, and the name of the
// class is also the key of the record in the store.
DESCRIBE(PurseSaveData, BASE(SaveDataBase), FIELD(money));
DESCRIBE(CarportSaveData, BASE(SaveDataBase), FIELD(cars));

namespace
{
constexpr int carPrice = 100;

// Saves the two records one after the other, so between the two calls the money is gone and the
// car is not yet recorded. The kill test below relies on the store never showing that moment.
void BuyCar(int id)
{
    auto& purse = Record<PurseSaveData>();
    auto& carport = Record<CarportSaveData>();
    purse.money -= carPrice;
    purse.Save();
    carport.cars.push_back(id);
    carport.Save();
}

bool IsWritten(const char* record)
{
    return ProfileStore().Has(record);
}
}

TEST_CASE_FIXTURE(TestProfile, "every record of the game is loaded at the start")
{
    // These records belong to the test program, so the game's list need not have them.
    const std::set<std::string_view> ofTests = {"PurseSaveData", "CarportSaveData", "NewFeatureSaveData"};
    for (const Type* type : Utils::DynamicTypesManager::GetInterfacedTypes(*TypeOf<SaveDataBase>()))
        if (!ofTests.contains(type->name))
        {
            INFO(type->name, " is missing in the list of SaveDataManager.cpp");
            CHECK(saves->saveDataManager->GetSaveData().contains(type->name));
        }
}

TEST_CASE_FIXTURE(TestProfile, "a burst of changes is written when it is over")
{
    // The steps of 1 leave no pause long enough for a write. After the last purchase 1 + 8 = 9
    // pass with nothing written, and at 11 the record must be there, so the wait counts from the
    // last change, not from the first.
    for (int i = 0; i < 20; ++i)
    {
        BuyCar(i);
        Run(1);
    }
    Run(8);
    CHECK_FALSE(IsWritten("PurseSaveData"));
    Run(2);
    CHECK(IsWritten("PurseSaveData"));
    // Numbers are stored as text in quotes. 19 is the last id of the loop, so the written record
    // has the end of the burst and not an earlier state.
    CHECK(ProfileStore().GetText("CarportSaveData").find("\"19\"") != std::string::npos);
}

TEST_CASE_FIXTURE(TestProfile, "when nothing is written")
{
    // Each case sets up a hindrance with begin and lifts it with end. Run(50) is far longer than
    // the usual wait, so the write is overdue by then and must come within one step once the
    // hindrance is gone. The clock case needs Run to leave realTime where it was put.
    const struct
    {
        std::string name;
        void (*begin)(TestProfile& game);
        void (*end)(TestProfile& game);
    } cases[] = {
        {"in a race", [](auto& game) { States::current = &game.race; }, [](auto& game) { States::current = &game.worldMap; }},
        {"before the game has a state", [](auto&) { States::current = nullptr; },
         [](auto& game) { States::current = &game.worldMap; }},
        {"in the first 5 seconds", [](auto& game) { game.clocks.realTime = 0; }, [](auto& game) { game.clocks.realTime = 5; }},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // The record written at the end of the case before would otherwise satisfy IsWritten.
        ProfileStore().DeleteAll();
        c.begin(*this);
        BuyCar(1);
        Run(50);
        CHECK_FALSE(IsWritten("PurseSaveData"));
        c.end(*this);
        Run(1);
        CHECK(IsWritten("PurseSaveData"));
    }
}

TEST_CASE_FIXTURE(TestProfile, "who leaves the game finds everything again, even from a race")
{
    // Changes the records at the last moment, while the game is already being paused or taken
    // down. A write made as soon as the saves hear of it would lack these changes.
    struct Latecomer : Component                       // hears of everything after the saves have
    {
        PurseSaveData* purse = &Record<PurseSaveData>();

        void OnApplicationPause(bool) override { BuyCar(2); }
        void OnDestroy() override
        {
            purse->money += 7;
            purse->Save();
        }
    };
    NewObject("latecomer").Add<Latecomer>();
    // A race holds back the ordinary write, so whatever is found in the store below got there
    // because of the pause, the lost focus or the end.
    States::current = &race;
    BuyCar(1);
    SUBCASE("paused")
    {
        for (Component* component : FindComponents<Component>())
            component->OnApplicationPause(true);
        Run(1);
        CHECK(ProfileStore().GetText("CarportSaveData").find("[ \"1\", \"2\" ]") != std::string::npos);
    }
    SUBCASE("without the focus")
    {
        static_cast<Component*>(saves)->OnApplicationFocus(false);
        Run(1);
        CHECK(IsWritten("PurseSaveData"));
    }
    SUBCASE("at the end")
    {
        // Load must take down the latecomer before it reads the records, or the 7 would be
        // missing: 30000 - 100 + 7 = 29907.
        Load();
        CHECK(Get<PurseSaveData>().money == 30000 - carPrice + 7);
    }
}

TEST_CASE_FIXTURE(TestProfile, "a stored record that does not fit costs no more than what is wrong in it")
{
    // Damage to one member costs that member: the version is unusable, yet the 7 is taken. Text of
    // another class or cut-off text is refused as a whole and leaves 30000. Empty text counts as
    // no record, so it is no error.
    const struct { std::string name; const char* text; int money; int errors; } cases[] = {
        {"from an older version, with less in it", R"({"__class":"PurseSaveData"})", 30000, 0},
        {"with a wrong member", R"({"version":{}, "money":"7", "__class":"PurseSaveData"})", 7, 0},
        {"of another class", R"({"money":"7", "__class":"CarportSaveData"})", 30000, 1},
        {"broken", R"({"money":"7)", 30000, 1},
        {"empty", "", 30000, 0},
    };
    // Counts over all cases, because the copies set aside pile up in one profile: the record of
    // another class becomes unreadable1, the broken one unreadable2.
    int unreadable = 0;
    for (const auto& c : cases)
    {
        INFO(c.name);
        ProfileStore().SetText("PurseSaveData", c.text);
        int errors = 0;
        const Subscription logged =
            Logged().Subscribe([&errors](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });
        Load();
        CHECK(Get<PurseSaveData>().money == c.money);
        CHECK(errors == c.errors);
        if (c.errors > 0)
            CHECK(ProfileStore().GetText(fmt::format("PurseSaveData.unreadable{}", ++unreadable)) == c.text);
    }
}

TEST_CASE_FIXTURE(TestProfile, "a profile from the server takes the place of the records in use")
{
    // These references are held while the profile is replaced, and the checks go through them, so
    // the new values must arrive in the same objects.
    auto& rating = Get<AppRatingSaveData>();
    auto& monologues = Get<ViewedMonologuesSaveData>();
    monologues.SetMonologueViewed(53);
    rating.Set(3, "fine");
    const std::string before = saves->saveDataManager->GetCurrentJsonProfile();

    // One of the four entries is usable. The second is of an unknown class, the third is null, and
    // the fourth names a class other than its key, so monologue 53 stays viewed. The accepted
    // entry has no response in it, and the old one must not remain beside the new rating.
    const auto incoming = SaveDataManager::ReadJsonSerializedData(R"({
        "SaveData.AppRatingSaveData":{"rating":"5", "version":"1", "__class":"SaveData.AppRatingSaveData"},
        "SaveData.FromTheFutureSaveData":{"version":"9", "__class":"SaveData.FromTheFutureSaveData"},
        "SaveData.GeneralSaveData":"null",
        "SaveData.ViewedMonologuesSaveData":{"version":"7", "__class":"SaveData.SaveDataBase"}})");
    REQUIRE(incoming);
    CHECK(incoming->size() == 1);
    saves->saveDataManager->SetCurrentSavedData(*incoming);
    CHECK(rating.rating == 5);
    CHECK_FALSE(rating.userResponse);
    CHECK(monologues.IsMonologueViewed(53));
    Run(10);
    CHECK(IsWritten("SaveData.AppRatingSaveData"));

    // Putting the earlier profile back must give the same text to the letter. JSON that is cut off
    // gives no value at all, which differs from a profile with nothing in it.
    saves->saveDataManager->SetCurrentSavedData(SaveDataManager::ReadJsonSerializedData(before).value());
    CHECK(saves->saveDataManager->GetCurrentJsonProfile() == before);
    CHECK_FALSE(SaveDataManager::ReadJsonSerializedData("{\"a\":"));
}

// Runs in the child and ends by a kill. Each purchase gets 11, enough for its write to fall due,
// and is then reported with one byte.
[[noreturn]] static void BuyCarsForever(const std::filesystem::path& folder, int report)
{
    OpenStores(folder);
    TestProfile game;
    for (int id = 0;; ++id)
    {
        BuyCar(id);
        game.Run(11);
        if (id == 0)
            ProfileStore().FlushAndWait();             // so that each life gets further than the one before
        if (write(report, "", 1) != 1)
            _exit(1);
    }
}

TEST_CASE("a car and the money paid for it are never stored apart")
{
    const TemporaryFolder folder;
    // The fixed seed gives the same delays in each run of the test.
    std::minstd_rand random(1);
    size_t mostCars = 0;
    for (int kill = 0; kill < 60; ++kill)
    {
        int ends[2];
        REQUIRE(pipe(ends) == 0);
        const pid_t child = fork();
        if (child == 0)
            BuyCarsForever(folder.path, ends[1]);
        char bought;
        // Waits for the first purchase, which is flushed before it is reported. The delay after
        // it, below 5 ms, lets the kill fall at different points of the later writes.
        CHECK(read(ends[0], &bought, 1) == 1);
        usleep(random() % 5000);
        ::kill(child, SIGKILL);
        // Opens the file only after the child is gone, so nothing still writes to it.
        waitpid(child, nullptr, 0);
        close(ends[0]);
        close(ends[1]);

        const Preferences store(folder / "profile.db");
        PurseSaveData purse;
        CarportSaveData carport;
        JSON::Parse(store.GetText("PurseSaveData"), purse);
        JSON::Parse(store.GetText("CarportSaveData"), carport);
        // With 3 cars the purse must hold 29700. A store without either record would fit as well,
        // with 30000 and no cars, which is why the number of cars is checked at the end.
        CHECK(purse.money == 30000 - carPrice * int(carport.cars.size()));
        mostCars = std::max(mostCars, carport.cars.size());
    }
    // Each of the 60 lives adds at least its first, flushed car to those it found.
    CHECK(mostCars >= 60);
}

// Under whatever address it is asked.
static WebCall AnswerAsServerOfFriends(const WebRequest& request, const WebCallback& callback)
{
    const std::string address = request.url.substr(0, request.url.find('/', 8)), nonce = request.url.substr(request.url.find("nonce=") + 6);
    callback({.result = WebResult::Answered, .status = 200,
              .body = fmt::format(R"({{"server":"{0}","cdnRoot":"{0}/content","proof":"{1}"}})", address, Signature::Of(nonce + '\n' + address, "friends"))});
    return WebCall();
}

// Reports once when the stores are open and once when the career is chosen. The gold runs from 34
// down to 0 and begins again at 34, so it is never 35 and any value that strays into the home
// profile shows.
[[noreturn]] static void SpendGoldThere(const std::filesystem::path& folder, const Protocol& server, int report)
{
    OpenStores(folder);
    write(report, "", 1);
    Career::Choose(server, true);
    write(report, "", 1);
    usleep(10'000);                                    // the game starts
    for (int gold = 34;; gold = gold > 0 ? gold - 1 : 34)
    {
        ProfileStore().SetInt("gold", gold);
        ProfileStore().FlushAndWait();
    }
}

TEST_CASE_FIXTURE(TestProfile, "a kill while a separate career begins costs nothing at home, nor there where its server has moved")
{
    constexpr int values = 50;
    const Protocol before({"https://one.example"}, AnswerAsServerOfFriends), moved({"https://two.example"}, AnswerAsServerOfFriends);
    Run(15);
    REQUIRE(moved.identity() == before.identity());
    UnloadAllScenes();                                 // other stores take the place of the profile's
    const Folders foldersBefore = GetFolders();
    std::minstd_rand random(1);
    for (int kill = 0; kill < 40; ++kill)
    {
        // The four combinations take turns. hasMoved means that a career already exists under the
        // old address; hasBegun waits for the second report, so the kill comes after the choice
        // and not possibly in the midst of it.
        const bool hasMoved = kill % 2 == 0, hasBegun = kill % 4 < 2;
        CAPTURE(hasMoved);
        const TemporaryFolder folder;
        SetFolders({foldersBefore.content, foldersBefore.made, folder.path});
        OpenStores(folder.path);
        // Some 100 000 bytes give the copying work to do, and a missing key shows a copy that was
        // left half done.
        for (int i = 0; i < values; ++i)
            ProfileStore().SetText(std::to_string(i), std::string(2000, 'x'));
        ProfileStore().SetInt("gold", 35);
        if (hasMoved)
        {
            Career::Choose(before, true);
            Career::NoteTold();
            ProfileStore().SetInt("gold", 34);
        }
        // Closed before the fork, so that the child opens the stores for itself.
        CloseStores();

        int ends[2];
        REQUIRE(pipe(ends) == 0);
        const pid_t child = fork();
        if (child == 0)
            SpendGoldThere(folder.path, moved, ends[1]);
        for (int reports = hasBegun ? 2 : 1; reports > 0; --reports)
        {
            char report;
            CHECK(read(ends[0], &report, 1) == 1);
        }
        usleep(random() % 20'000);
        ::kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(ends[0]);
        close(ends[1]);

        OpenStores(folder.path);
        CHECK(ProfileStore().GetInt("gold") == 35);
        CHECK_FALSE(ProfileStore().HasTrouble());
        Career::Choose(moved, true);
        for (int i = 0; i < values; ++i)
            CHECK(ProfileStore().Has(std::to_string(i)));
        // The old career stood at 34 and a new one copies 35, while the child may have spent any
        // part of it.
        CHECK(ProfileStore().GetInt("gold") <= (hasMoved ? 34 : 35));
        CHECK(Career::HasBegun() == hasMoved);
        // The player was told of the career just where it existed before. Elsewhere the news is
        // still due, and taking it clears it.
        CHECK(ProfileStore().TakeTrouble() == (hasMoved ? std::nullopt : std::optional(StoreTrouble::Apart)));
        CHECK_FALSE(ProfileStore().HasTrouble());
        CloseStores();
    }
    SetFolders(foldersBefore);
}

TEST_CASE("a separate career that he has not heard of yet begins as the one at home stands by now")
{
    const Protocol server({"https://one.example"}, AnswerAsServerOfFriends);
    const Folders foldersBefore = GetFolders();
    const TemporaryFolder folder;
    SetFolders({foldersBefore.content, foldersBefore.made, folder.path});
    // Sets the gold at home, chooses the career and gives the gold found there. Until NoteTold the
    // copy is renewed with each choice, so 50 replaces 35; afterwards the career keeps its own 50
    // though home has 60.
    const auto goldThere = [&](int goldAtHome)
    {
        OpenStores(folder.path);
        ProfileStore().SetInt("gold", goldAtHome);
        Career::Choose(server, true);
        return ProfileStore().GetInt("gold");
    };
    CHECK(goldThere(35) == 35);
    CHECK(goldThere(50) == 50);
    Career::NoteTold();
    CHECK(goldThere(60) == 50);
    CloseStores();
    SetFolders(foldersBefore);
}

TEST_CASE("a copy of the profile that cannot be read begins as the profile again, and nobody says that all is lost")
{
    const TemporaryFolder folder;
    const std::filesystem::path career = folder / "careers/a";
    OpenStores(folder.path);
    ProfileStore().SetInt("gold", 35);
    UseCopyOfProfile(career);
    ProfileStore().SetInt("gold", 1);
    CloseStores();
    // Both files are spoiled, so neither can restore the copy. The 35 can then come from the
    // profile alone, since the copy held 1.
    for (const char* file : {"profile.db", "profile.db.good"})
        WriteFileWhole(career / file, std::string(5000, 'x'));

    OpenStores(folder.path);
    UseCopyOfProfile(career);
    CHECK(ProfileStore().GetInt("gold") == 35);
    CHECK(ProfileStore().TakeTrouble() == StoreTrouble::Repaired);
    CHECK_FALSE(ProfileStore().HasTrouble());
    CloseStores();
}
