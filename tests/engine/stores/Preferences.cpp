/*
 * Tests that the preferences survive kills, full disks, damage, missing rights and files that
 * change under them. Most tests bring a store in a temporary folder into a known state, harm its
 * files, open it again and compare the values and what TakeTrouble tells the player. Beside a.db
 * lie its copy a.db.good, the key and the key's copy, and what is damaged is kept under a new
 * name. Where a program must die, or must not be root, a forked child plays it and reports through
 * a pipe.
 */
#include "engine/stores/Preferences.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/stores/Database.h"
#include "playtester/FullDisk.h"
#include "support/Folder.h"
#include <csignal>
#include <doctest/doctest.h>
#include <fmt/format.h>
#include <random>
#include <set>
#include <sqlite3.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{
struct ErrorCount
{
    int errors = 0;
    // The subscription holds the address of this object, so it must stay where it was made.
    Subscription logged = Logged().Subscribe([this](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });
};

// Changes every entry to the next number, flushes, and reports the number when it is safe.
[[noreturn]] void SaveForever(const std::filesystem::path& file, int report)
{
    Preferences store(file);
    // The first report is the number found on opening, so the parent also learns when the store is
    // open.
    if (const int opened = store.GetInt("n0"); write(report, &opened, sizeof opened) < 0)
        _exit(1);
    for (int n = store.GetInt("n0") + 1;; ++n)
    {
        for (int i = 0; i < 20; ++i)
            store.SetInt("n" + std::to_string(i), n);
        // Length and letter follow from the number, so the parent can tell which text belongs to
        // it: 30 gives 30 * 400 = 12000 times the letter e.
        store.SetText("text", std::string(size_t(n % 50) * 400, char('a' + n % 26)));
        // Every third number is flushed without waiting and never reported, so kills also hit a
        // store that is still writing by itself.
        if (n % 3 == 0)
            store.Flush();
        else if (store.FlushAndWait() && write(report, &n, sizeof n) < 0)
            _exit(1);
    }
}

void ChangeBit(const std::filesystem::path& file, size_t place)
{
    // Flips the lowest bit of one byte; a place behind the end throws and fails the test.
    std::string bytes = ReadFile(file).value();
    bytes.at(place) ^= 1;
    WriteFileWhole(file, bytes);
}

// Inside the text, not in the head of a page.
void ChangeText(const std::filesystem::path& folder)
{
    // The tests store a text of 30,000 letters, which fills most of the file, so the middle lies
    // in it. The 100 more get past the head of a page that begins just there.
    ChangeBit(folder / "a.db", std::filesystem::file_size(folder / "a.db") / 2 + 100);
}

void ChangeKey(const std::filesystem::path& folder)
{
    // The key keeps its length, so only its content can show the damage.
    ChangeBit(folder / "preferences.key", 7);
}

// What somebody may hand on as a saved game, to see the next player's computer hang.
constexpr const char* endlessView = "DROP TABLE entries; CREATE VIEW entries AS WITH RECURSIVE n(key, value) AS "
                                    "(SELECT 1, 1 UNION ALL SELECT key + 1, 1 FROM n) SELECT * FROM n";
// Here the table can still be read; the count without end starts only when a row is inserted, so
// with the first save.
constexpr const char* endlessTrigger = "CREATE TRIGGER t AFTER INSERT ON entries BEGIN DELETE FROM entries WHERE key = (WITH RECURSIVE "
                                       "n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n); END";

void Prepare(const std::filesystem::path& folder, const char* statements)
{
    // Goes straight to the database, past Preferences, and closes it again before the test opens
    // the store.
    REQUIRE(Database(folder / "a.db").Run(statements));
}

int LastNumber(int pipe)
{
    int number = 0;
    // Reads until the pipe ends, which happens only when the child is dead and the parent has
    // closed its own writing end; otherwise this would wait for ever. Gives 0 if nothing was left
    // in the pipe.
    for (int next; read(pipe, &next, sizeof next) == sizeof next;)
        number = next;
    return number;
}
}

TEST_CASE("values outlive the program, each kind by itself")
{
    const TemporaryFolder folder;
    {
        Preferences store(folder / "a.db");
        store.SetText("name", "Анна");
        store.SetText("empty", "");
        store.SetInt("level", -7);
        store.SetFloat("volume", 0.8f);
        store.SetInt("gone", 1);
        CHECK(store.FlushAndWait());
        // This and the next change are not flushed by hand; closing the store must write them.
        store.Delete("gone");
        store.SetInt("level", 8);
    }
    Preferences store(folder / "a.db");
    CHECK(store.GetText("name") == "Анна");
    CHECK(store.Has("empty"));
    CHECK(store.GetInt("level") == 8);
    CHECK(store.GetFloat("volume") == 0.8f);
    CHECK_FALSE(store.Has("gone"));
    // The entry is a text, so asking for a number gives the default and not a converted value.
    CHECK(store.GetInt("name", 3) == 3);
    CHECK(store.GetText("missing", "default") == "default");

    store.DeleteAll();
    store.SetInt("new", 1);
    CHECK(store.FlushAndWait());
    // Opened while the first store is still open, so it sees what is in the file and not what the
    // other has in memory.
    Preferences again(folder / "a.db");
    CHECK_FALSE(again.Has("name"));
    CHECK(again.GetInt("new") == 1);
}

TEST_CASE("nobody reads names or values in the store's file, and only the user its key")
{
    const TemporaryFolder folder;
    {
        Preferences store(folder / "a.db");
        store.SetText("SaveData.MoneySaveData", "thirty thousand");
    }
    const std::string bytes = ReadFile(folder / "a.db").value();
    // SQLite keeps text as it is, so without encryption both the name and the value would be found
    // here.
    CHECK(bytes.find("MoneySaveData") == bytes.npos);
    CHECK(bytes.find("thousand") == bytes.npos);
    using std::filesystem::perms;
    CHECK(std::filesystem::status(folder / "preferences.key").permissions() == (perms::owner_read | perms::owner_write));
}

TEST_CASE("of a damaged store all is rescued that can be, and nothing is overwritten")
{
    namespace fs = std::filesystem;
    static constexpr auto cutKey = [](const fs::path& folder) { fs::resize_file(folder / "preferences.key", 3); };
    constexpr auto repaired = StoreTrouble::Repaired, lost = StoreTrouble::Lost;
    // In each case the store has n = 6 and its copy 5, so n tells which of them the values came
    // from. A changed text is taken from the copy while n stays 6; without the copy only the text
    // is lost. A harmed key is replaced by its copy without any trouble for the player, but with
    // neither left nothing can be read and n is 0.
    const struct
    {
        std::string name;
        void (*harm)(const fs::path& folder);
        int n;                                        // 6 is the latest; the last good copy has 5
        bool hasText;
        std::optional<StoreTrouble> trouble;
        const char* kept;
    } cases[] = {
        {"not a store at all", [](auto& f) { WriteFileWhole(f / "a.db", std::string(5000, 'x')); }, 5, true, repaired, "a.db.damaged1"},
        {"cut off", [](auto& f) { fs::resize_file(f / "a.db", 5000); }, 5, true, repaired, "a.db.damaged1"},
        {"empty", [](auto& f) { fs::resize_file(f / "a.db", 0); }, 5, true, repaired, "a.db.damaged1"},
        {"an endless view in place of the table", [](auto& f) { Prepare(f, endlessView); }, 5, true, repaired, "a.db.damaged1"},
        {"an endless trigger", [](auto& f) { Prepare(f, endlessTrigger); }, 5, true, repaired, "a.db.damaged1"},
        {"one value changed", ChangeText, 6, true, repaired, "a.db.damaged1"},
        {"and no copy", [](auto& f) { ChangeText(f), fs::remove(f / "a.db.good"); }, 6, false, repaired, "a.db.damaged1"},
        {"the key cut off", cutKey, 6, true, {}, "preferences.key.damaged1"},
        {"and no copy of it", [](auto& f) { cutKey(f), fs::remove(f / "preferences.key.good"); }, 0, false, lost, "a.db.good.damaged1"},
        {"one bit of the key changed", ChangeKey, 6, true, {}, "preferences.key.damaged1"},
        {"one bit of its copy changed", [](auto& f) { ChangeBit(f / "preferences.key.good", 7); }, 6, true, {}, "preferences.key.good.damaged1"},
        {"another key", [](auto& f) { WriteFileWhole(f / "preferences.key", std::string(32, 'k')); }, 6, true, {}, "preferences.key.damaged1"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const TemporaryFolder folder;
        {
            // Closing the store leaves a good copy with n = 5, which is read below before the next
            // run replaces it.
            Preferences store(folder / "a.db");
            store.SetText("text", std::string(30'000, 't'));
            store.SetInt("n", 5);
        }
        const std::string goodCopy = ReadFile(folder / "a.db.good").value();
        Preferences(folder / "a.db").SetInt("n", 6);
        WriteFileWhole(folder / "a.db.good", goodCopy);    // as after a run that was killed
        c.harm(folder.path);
        {
            const ErrorCount log;
            Preferences store(folder / "a.db");
            // A key that its copy can replace is no error; for the rest one error is logged, not
            // one for each entry.
            CHECK(log.errors == (c.trouble ? 1 : 0));
            CHECK(store.TakeTrouble() == c.trouble);
            // Trouble is handed out once, so the player is not told twice.
            CHECK_FALSE(store.TakeTrouble());
            CHECK(store.GetInt("n") == c.n);
            CHECK(store.WasRepaired() == (c.trouble == repaired && c.n == 6));         // 5: all is from the copy
            // A repaired store must also take changes again, which the next opening checks.
            store.SetInt("later", 1);
        }
        CHECK(fs::exists(folder / c.kept));
        Preferences again(folder / "a.db");
        CHECK_FALSE(again.TakeTrouble());
        CHECK(again.Has("text") == c.hasText);
        CHECK(again.Has("later"));
    }
}

TEST_CASE("on a full disk a damaged store costs nothing, and what changes is saved as soon as there is room")
{
    // The damaged text has to come from the copy of the store, the damaged key from its own copy,
    // and in both cases the repair cannot be written while the disk is full.
    for (const auto harm : {ChangeText, ChangeKey})
        for (const bool getsRoom : {false, true})
        {
            CAPTURE(getsRoom);
            const TemporaryFolder folder;
            Preferences(folder / "a.db").SetText("text", std::string(30'000, 't'));
            harm(folder.path);
            {
                // Held in an optional so that the disk can get room in the middle of the test. It
                // is made before the store and so outlives it: without room, the last save on
                // closing fails too.
                std::optional<FullDisk> disk(std::in_place);
                Preferences store(folder / "a.db");
                CHECK(store.Has("text"));
                store.SetInt("later", 1);
                CHECK_FALSE(store.FlushAndWait());
                if (getsRoom)
                    disk.reset();
                // Nothing has changed since the first try, so this passes only if the refused
                // change is still waiting to be written.
                CHECK(store.FlushAndWait() == getsRoom);
            }
            Preferences again(folder / "a.db");
            CHECK(again.Has("text"));
            CHECK(again.Has("later") == getsRoom);
        }
}

TEST_CASE("what a full disk refused is written once there is room, though nothing changes any more, and the store is gone or damaged")
{
    const struct { const char* name; void (*harm)(const std::filesystem::path& folder); } cases[] = {
        {"as it was", [](auto&) {}},
        {"gone",      [](auto& f) { std::filesystem::remove(f / "a.db"); }},
        {"damaged",   ChangeText},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const TemporaryFolder folder;
        {
            Preferences store(folder / "a.db");
            store.SetText("text", std::string(30'000, 't'));
            // The text is on the disk before the harm is done. Afterwards only n changes, so a
            // store that wrote no more than its changes would lose the text.
            REQUIRE(store.FlushAndWait());
            c.harm(folder.path);
            std::optional<FullDisk> disk(std::in_place);
            store.SetInt("n", 1);
            CHECK_FALSE(store.FlushAndWait());
            disk.reset();
            // Nobody flushes here, so the store has to try again by itself. It gets 300 waits of
            // 0.1 s, or half a minute, and no answer yet counts as not written.
            for (int tenths = 0; tenths < 300 && !store.WasWritten().value_or(false); ++tenths)
                std::this_thread::sleep_for(std::chrono::milliseconds(100));
            CHECK(store.WasWritten() == true);
        }
        const Preferences again(folder / "a.db");
        CHECK(again.GetText("text").size() == 30'000);
        CHECK(again.GetInt("n") == 1);
    }
}

TEST_CASE("a store that is deleted or cut off meanwhile is written anew, with all that it had")
{
    namespace fs = std::filesystem;
    // The share of the file that remains; 0 stands for a file that is deleted.
    for (const double left : {0.0, 0.1, 0.5, 0.9})
    {
        CAPTURE(left);
        const TemporaryFolder folder;
        const fs::path file = folder / "a.db";
        {
            Preferences store(file);
            store.SetText("text", std::string(30'000, 't'));
            store.SetInt("n", 1);
            REQUIRE(store.FlushAndWait());
            if (left > 0)
                fs::resize_file(file, uintmax_t(double(fs::file_size(file)) * left));
            else
                fs::remove(file);
            // One small change must make the store notice what happened to its file and write
            // everything from memory.
            store.SetInt("n", 2);
            CHECK(store.FlushAndWait());
            CHECK_FALSE(store.TakeTrouble());
        }
        // Without the copy the next opening can only use a.db, so a file that was not written anew
        // cannot hide behind it.
        fs::remove(folder / "a.db.good");
        const Preferences again(file);
        CHECK(again.GetText("text").size() == 30'000);
        CHECK(again.GetInt("n") == 2);
    }
}

TEST_CASE("what was saved before a kill is there, whichever of the two files is damaged then")
{
    for (const char* damaged : {"a.db", "a.db.good"})
    {
        const TemporaryFolder folder;
        const pid_t child = fork();
        if (child == 0)
        {
            Preferences store(folder / "a.db");
            store.SetInt("n", 1);
            store.FlushAndWait();
            store.SetInt("n", 2);
            store.FlushAndWait();
            // The signal ends the child on the spot, so no destructor gets to save anything.
            kill(getpid(), SIGKILL);
        }
        waitpid(child, nullptr, 0);
        WriteFileWhole(folder / damaged, std::string(5000, 'x'));
        // Either file alone must be enough, so once FlushAndWait has returned, the newest value
        // may not depend on a.db only.
        CHECK(Preferences(folder / "a.db").GetInt("n") == 2);
    }
}

TEST_CASE("only one program at a time has the stores of a folder")
{
    const TemporaryFolder folder, other;
    const auto anotherGetsThem = [&]
    {
        const pid_t child = fork();
        // The child's exit status is the answer, 1 for yes. Its claim ends with it, so asking
        // leaves nothing behind.
        if (child == 0)
            _exit(ClaimStores(folder.path));
        int status = 0;
        waitpid(child, &status, 0);
        return WEXITSTATUS(status) == 1;
    };
    REQUIRE(ClaimStores(folder.path));
    CHECK_FALSE(anotherGetsThem());
    // A process has the stores of one folder at a time: claiming another lets go of the first,
    // which the child can then have.
    REQUIRE(ClaimStores(other.path));
    CHECK(anotherGetsThem());
}

TEST_CASE("a game that is still dying does not keep the next one from its stores")
{
    const TemporaryFolder folder;
    int ends[2];
    REQUIRE(pipe(ends) == 0);
    const pid_t child = fork();
    if (child == 0)
    {
        const bool hasThem = ClaimStores(folder.path);
        // The report comes before the pause, so the parent makes its own claim while the child
        // still has the stores.
        std::ignore = write(ends[1], &hasThem, sizeof hasThem);
        usleep(300'000);
        _exit(0);
    }
    bool hasThem = false;
    REQUIRE(read(ends[0], &hasThem, sizeof hasThem) == sizeof hasThem);
    REQUIRE(hasThem);
    // The child keeps its claim for 0.3 s, so this must wait for a while and not give up at the
    // first refusal.
    CHECK(ClaimStores(folder.path));
    waitpid(child, nullptr, 0);
    close(ends[0]);
    close(ends[1]);
}

TEST_CASE("a store out of reach is left alone, and saving says so")
{
    const TemporaryFolder folder;
    // A folder that is not empty stands where the file should be, so the store can neither be
    // opened nor put in its place.
    std::filesystem::create_directories(folder / "a.db/in the way");
    const ErrorCount log;
    Preferences store(folder / "a.db");
    store.SetInt("n", 1);
    // Without a file the values still live in memory, so the game can go on.
    CHECK(store.GetInt("n") == 1);
    CHECK_FALSE(store.FlushAndWait());
    CHECK(log.errors == 1);
    CHECK(store.TakeTrouble() == StoreTrouble::NotSaving);
    CHECK(std::filesystem::exists(folder / "a.db/in the way"));
}

namespace
{
// The value of a StoreTrouble is used as the index, so the names must keep the order of that enum.
constexpr const char* troubleNames[] = {"Repaired", "Lost", "NotSaving", "OutOfReach", "ServerRepaired", "SavesAgain", "OtherGame"};

// In a process of its own, since no permissions bind root.
std::string AsOrdinaryUser(const std::filesystem::path& folder, const std::function<std::string()>& act)
{
    int ends[2];
    REQUIRE(pipe(ends) == 0);
    const pid_t child = fork();
    if (child == 0)
    {
        constexpr int nobody = 65534;
        // Root gives the folder away first, then changes the group and last the user, because
        // after setuid it would no longer have the right to do the others.
        if (geteuid() == 0 && (chown(folder.c_str(), nobody, nobody) != 0 || setgid(nobody) != 0 || setuid(nobody) != 0))
            _exit(1);
        const std::string seen = act();
        // Leaves by _exit, so that the child does not run the destructors of what it has from the
        // parent, such as the temporary folder.
        _exit(write(ends[1], seen.data(), seen.size()) < 0);
    }
    // Once the parent's writing end is closed, a child that dies without a word ends the read
    // below instead of leaving it waiting.
    close(ends[1]);
    std::string seen(1000, '\0');
    // A failed read gives -1, which becomes an empty text here and so fails the comparison.
    seen.resize(size_t(std::max<ssize_t>(0, read(ends[0], seen.data(), seen.size()))));
    close(ends[0]);
    waitpid(child, nullptr, 0);
    return seen;
}
}

TEST_CASE("a store whose file is replaced meanwhile goes on if nothing has changed, and leaves another game alone")
{
    namespace fs = std::filesystem;
    // Renaming puts a new file under the name while the store still has the old one open; copying
    // changes the content of the very file that is open.
    const struct
    {
        const char* name;
        void (*put)(const fs::path& file, const fs::path& place);
    } ways[] = {
        {"as programs do that copy files between computers", [](auto& file, auto& place) { fs::rename(file, place); }},
        {"into the open file", [](auto& file, auto& place) { fs::copy_file(file, place, fs::copy_options::overwrite_existing); }},
    };
    for (const auto& way : ways)
        for (const bool isOther : {false, true})
        {
            INFO(way.name);
            CAPTURE(isOther);
            const TemporaryFolder folder, backup;
            constexpr const char* names[] = {"a.db.good", "preferences.key", "a.db"};
            {
                Preferences store(folder / "a.db");
                store.SetText("text", std::string(30'000, 't'));
                store.SetInt("n", 5);
                store.FlushAndWait();
                for (const char* name : names)
                    fs::copy_file(folder / name, backup / name);
                // If it is the same game, the same values are set again and the backup still
                // equals the store. Otherwise the store goes on to 6 while the backup stays at 5.
                store.SetText("text", isOther ? "later" : std::string(30'000, 't'));
                store.SetInt("n", isOther ? 6 : 5);
                store.FlushAndWait();
                for (const char* name : names)
                    way.put(backup / name, folder / name);
                store.SetInt("n", 7);
                store.FlushAndWait();
                // Only a file that differs from what the store last knew counts as another game.
                // Then 7 is not saved and the next start finds the 5 of the backup; else the store
                // goes on and 7 is there.
                CHECK(store.TakeTrouble() == (isOther ? std::optional(StoreTrouble::OtherGame) : std::nullopt));
            }
            const Preferences again(folder / "a.db");
            CHECK(again.GetInt("n") == (isOther ? 5 : 7));
            CHECK(again.GetText("text").size() == 30'000);
        }
}

TEST_CASE("what could not be written at the start is saved as soon as it can be, but never over another game")
{
    namespace fs = std::filesystem;
    // Static, since the cases are plain function pointers and their lambdas can capture nothing.
    // They run in the forked child, so the full disk is the child's own.
    static std::optional<FullDisk> disk;
    static constexpr auto allow = [](const fs::path& path, int rights) { fs::permissions(path, fs::perms(rights)); };
    // In "5 NotSaving, SavesAgain, 6 5" the player starts with n = 5, hears of the first trouble
    // before the mending and of the second after it, and the next start finds n = 6 and untouched
    // = 5. Where the game could not be read, the player starts with 0, and the 6 set meanwhile may
    // not replace the 5 that turns up later.
    const struct
    {
        const char* name;
        bool hasGame;                                 // with n = 5
        void (*harm)(const fs::path& folder);
        void (*mend)(const fs::path& folder);
        std::string seen;                              // what the player has and hears, before and after; then what the next start finds
    } cases[] = {
        {"the folder", true, [](auto& f) { allow(f, 0555); }, [](auto& f) { allow(f, 0755); }, "5 NotSaving, SavesAgain, 6 5"},
        {"an empty folder", false, [](auto& f) { allow(f, 0555); }, [](auto& f) { allow(f, 0755); }, "0 NotSaving, SavesAgain, 6 0"},
        {"no folder", false, [](auto& f) { fs::remove(f), allow(f.parent_path(), 0555); },
         [](auto& f) { allow(f.parent_path(), 0755), fs::create_directory(f); }, "0 NotSaving, SavesAgain, 6 0"},
        {"a full disk", false, [](auto&) { disk.emplace(); }, [](auto&) { disk.reset(); }, "0 NotSaving, SavesAgain, 6 0"},
        {"the store alone", true, [](auto& f) { allow(f / "a.db", 0444); }, [](auto& f) { allow(f / "a.db", 0644); },
         "5 NotSaving, SavesAgain, 6 5"},
        {"a folder that may not be read", true, [](auto& f) { allow(f, 0); }, [](auto& f) { allow(f, 0755); }, "0 OutOfReach, OtherGame, 5 5"},
        {"files that may not be read", true, [](auto& f) { allow(f / "a.db", 0), allow(f / "a.db.good", 0); },
         [](auto& f) { allow(f / "a.db", 0644), allow(f / "a.db.good", 0644); }, "0 OutOfReach, OtherGame, 5 5"},
        {"a key that may not be read", true, [](auto& f) { allow(f / "preferences.key", 0), allow(f / "preferences.key.good", 0); },
         [](auto& f) { allow(f / "preferences.key", 0600), allow(f / "preferences.key.good", 0600); }, "0 OutOfReach, OtherGame, 5 5"},
        {"another game comes there meanwhile", false, [](auto& f) { allow(f, 0555); },
         [](auto& f) { allow(f, 0755), Preferences(f / "a.db").SetInt("n", 7); }, "0 NotSaving, OtherGame, 7 0"},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const TemporaryFolder parent;
        const fs::path folder = parent / "data";
        CHECK(AsOrdinaryUser(parent.path, [&]
        {
            fs::create_directory(folder);
            if (c.hasGame)
            {
                Preferences before(folder / "a.db");
                before.SetInt("n", 5);
                // Nobody sets this again, so it shows whether the rest of the old game is kept
                // when n is saved.
                before.SetInt("untouched", 5);
            }
            c.harm(folder);
            std::string seen;
            const auto hear = [&](Preferences& store)
            {
                // Takes all that has gathered, in its order; the comma closes each round, also one
                // without trouble.
                while (const auto trouble = store.TakeTrouble())
                    seen += std::string(" ") + troubleNames[size_t(*trouble)];
                seen += ",";
            };
            {
                Preferences store(folder / "a.db");
                seen += std::to_string(store.GetInt("n"));
                store.SetInt("n", 6);
                store.FlushAndWait();
                hear(store);
                c.mend(folder);
                // No value has changed since the last flush, so this shows that the refused one is
                // tried again.
                store.FlushAndWait();
                hear(store);
            }
            Preferences again(folder / "a.db");
            return fmt::format("{} {} {}", seen, again.GetInt("n"), again.GetInt("untouched"));
        }) == c.seen);
    }
}

TEST_CASE("killed at any moment, the store holds the old or the new state, whole")
{
    const TemporaryFolder folder;
    // Counts only what the parent's store logs; a child counts in its own copy of this object.
    const ErrorCount log;
    std::minstd_rand random(1);
    int saved = 0;
    // Stands for a copy of the key that was half written; the list of files at the end must no
    // longer have it.
    WriteFileWhole(folder / "preferences.key.good.1.1.new", "half a k");        // a kill seldom hits that moment
    for (int kill = 0; kill < 200; ++kill)
    {
        int ends[2];
        REQUIRE(pipe(ends) == 0);
        const pid_t child = fork();
        if (child == 0)
            SaveForever(folder / "a.db", ends[1]);
        // Must be closed here, or LastNumber would never see the end of the pipe.
        close(ends[1]);
        // Rounds 0, 4, 8 and so on wait for nothing, the others for one to three reports, of which
        // the first only says that the store is open.
        for (int reports = kill % 4; reports > 0; --reports)   // dies while it opens the store, or after its first changes
            if (read(ends[0], &saved, sizeof saved) != sizeof saved)
                FAIL("the child ended by itself");
        usleep(random() % 10'000);
        ::kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        // The child may have reported more before it died. LastNumber gives 0 if it did not, so
        // the greater number counts.
        saved = std::max(saved, LastNumber(ends[0]));
        close(ends[0]);

        Preferences store(folder / "a.db");
        // May be above saved, as a number can reach the disk just before the kill and never be
        // reported.
        const int n = store.GetInt("n0");
        CHECK(n >= saved);                            // what was reported as written is there
        // One entry with another number would mean that half a change was written. Before the
        // first save n is 0 and the text empty, which fits the same rule.
        for (int i = 0; i < 20; ++i)
            CHECK(store.GetInt("n" + std::to_string(i)) == n);
        CHECK(store.GetText("text") == std::string(size_t(n % 50) * 400, char('a' + n % 26)));
    }
    CHECK(log.errors == 0);
    // Without this the test would pass even if no child ever saved anything.
    CHECK(saved > 0);
    // Two runs that end in the normal way; after them only the four files may be left, with
    // nothing half written or set aside as damaged.
    Preferences(folder / "a.db").SetInt("n0", 0);
    Preferences(folder / "a.db");
    std::set<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(folder.path))
        files.insert(file.path().filename());
    CHECK(fmt::format("{}", fmt::join(files, " ")) == "a.db a.db.good preferences.key preferences.key.good");
}

namespace
{
// While one of these lives, SQLite cannot read what the disk has.
class FailingDisk
{
public:
    FailingDisk()
    {
        plain = sqlite3_vfs_find(nullptr);
        // Starts as a copy of the usual file system, so all but the opening of files works as
        // before.
        m_failing = *plain;
        m_failing.zName = "failing";
        m_failing.xOpen = Open;
        // The 1 makes it the default, so stores opened from now on use it without knowing.
        sqlite3_vfs_register(&m_failing, 1);
    }
    // SQLite keeps the address of m_failing, so the object may not be copied.
    FailingDisk(const FailingDisk&) = delete;
    ~FailingDisk()
    {
        sqlite3_vfs_unregister(&m_failing);
        sqlite3_vfs_register(plain, 1);
    }

private:
    static int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* flagsFound)
    {
        static sqlite3_io_methods methods;
        // The usual file system opens the file and gets itself as the first argument; only
        // afterwards is the table of the file's methods exchanged.
        const int result = plain->xOpen(plain, name, file, flags, flagsFound);
        if (result == SQLITE_OK)
        {
            // Files keep a pointer to this table, so it is static and outlives the call. Apart
            // from xRead it has the methods the file came with.
            methods = *file->pMethods;
            methods.xRead = [](sqlite3_file*, void*, int, sqlite3_int64) { return SQLITE_IOERR_READ; };
            file->pMethods = &methods;
        }
        return result;
    }

    // Static because Open is called by SQLite through a plain function pointer and has no object
    // at hand.
    static inline sqlite3_vfs* plain = nullptr;
    sqlite3_vfs m_failing;
};
}

TEST_CASE("a store on a disk that fails stays as it is")
{
    const TemporaryFolder folder;
    Preferences(folder / "a.db").SetInt("n", 5);
    {
        // Made before the store, so the disk also fails while the store closes and makes its last
        // try to save.
        const FailingDisk disk;
        Preferences store(folder / "a.db");
        // A read that fails says nothing about the content, so it may not count as damage: the
        // file is neither repaired nor set aside, and the 6 is not written.
        CHECK(store.TakeTrouble() == StoreTrouble::OutOfReach);
        store.SetInt("n", 6);
        store.FlushAndWait();
    }
    CHECK(Preferences(folder / "a.db").GetInt("n") == 5);
}

TEST_CASE("of a write that fails the reason remains, also when it is undone")
{
    const TemporaryFolder folder;
    Database file(folder / "a.db");
    // Three pages of SQLite's usual 4096 bytes are 12288, far too few for the 100,000 bytes below,
    // so the insert fails as on a full disk.
    REQUIRE(file.Run("CREATE TABLE entries(value BLOB); PRAGMA max_page_count = 3"));
    {
        // Ends without a commit. Undoing it is a statement of its own that succeeds and would
        // replace SQLite's last error, so the reason must be kept from before.
        const Transaction transaction(file);
        CHECK(!file.Run("INSERT INTO entries VALUES (zeroblob(100000))"));
    }
    CHECK(file.Error() == "database or disk is full");
    CHECK(file.IsOutOfReach());
}
