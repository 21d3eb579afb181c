#include "playtester/Kills.h"
#include "campaign/screens/MapSamples.h"
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "engine/stores/Preferences.h"
#include "foundation/RecordJson.h"
#include "persistence/Persistence.h"
#include "playtester/Accidents.h"
#include "playtester/Beyond.h"
#include "playtester/Career.h"
#include "playtester/Deals.h"
#include "playtester/FullDisk.h"
#include "playtester/Widgets.h"
#include "raceui/RaceStates.h"
#include <csignal>
#include <random>
#include <set>
#include <sys/wait.h>

namespace
{
constexpr double secondsBetweenLives = 4000, secondsToComeBack = 60;

// When a life ends: after some of the news that count, and a moment later.
constexpr struct { int mostNews, longestWait; } endInStory{12, 300'000}, endInDeal{50, 2'000};         // microseconds

constexpr int endOfStory = SIGUSR1;                    // a signal that he hears when he looks for it

struct Life
{
    std::filesystem::path data;
    int seed = 0;
    double start = 0;                                  // seconds on the game's clocks, which begin with the first life
    const Deal* deal = nullptr;                        // null: he races
    std::optional<size_t> sideMode;                    // where he begins (Beyond::TakeTurn); else he goes on with the story
    bool endsSaved = false;                            // when he has raced, and all is saved that he has
    Tally before = {};                                 // the deal, for who checks it
};

struct News                                            // after a frame
{
    size_t books = 0;
    double time = 0;                                   // as Life::start
    Tally before = {};
    bool counts = false;                               // the next thing may be his end
    bool isAllSaved = false;                           // and is what he sees
};

enum class Outcome : int { Ended, Failed, DealIsUndone, DealIsDone };        // as exit codes

// Everything that is paid for, won or claimed. The store has these texts as they were written last, all at once.
size_t BooksOf(const Preferences& store)
{
    std::string books;
    for (const char* record : {"MoneySaveData", "ExperienceSaveData", "InventorySaveData", "PlayerCarsSaveData", "CarMechanicSaveData",
                               "FuelStateSaveData", "CarCustomizationSaveData", "StatisticsSaveData", "UnlockedStagesSaveData",
                               "ChapterCompletionSaveData", "GameNotifySaveData", "IapStoreSaveData", "TimedEventSaveData",
                               "MultiplayerSaveData", "FreeRideSaveData"})
        books += store.GetText(std::string("SaveData.") + record) + '\n';
    return std::hash<std::string>()(books);
}

// Of what he sees as won or bought, the first record that has not reached the disk. That knows nothing of the game's clocks.
const char* FindUnsaved()
{
    while (!ProfileStore().WasWritten())
        usleep(1000);
    const SaveRecords& records = Service<SaveDataProxy>().saveDataManager->GetSaveData();
    for (const char* name : {"SaveData.MoneySaveData", "SaveData.ExperienceSaveData", "SaveData.InventorySaveData"})
    {
        const SaveDataBase& record = **records.Find(name);
        if (ProfileStore().GetText(name) != JSON::Write(dynamic_cast<const void*>(&record), *FindType(typeid(record))))
            return name;
    }
    return *ProfileStore().WasWritten() ? nullptr : "the profile";
}

Outcome WinFirstStages(const Life& life, int stages)
{
    Driver game({.data = life.data});
    WinSampleStages(stages);
    return Outcome::Ended;
}

// Races and buys his way through the story or the side modes, and tells of each frame in which his books have changed. He ends
// between two frames, so that all he has saved is known. A worker may be half through writing it, unless he `endsSaved`: that must not
// take long.
Outcome Race(const Life& life, const std::function<void(const News&)>& tell)
{
    constexpr int mostFramesToSave = 50;
    sigset_t end, pending;
    sigemptyset(&end);
    sigaddset(&end, endOfStory);
    sigprocmask(SIG_BLOCK, &end, nullptr);
    size_t known = 0;
    int coins = 0, framesSinceEnd = 0;
    bool hasRaced = !life.sideMode;                    // there he shops before, as he does in the story
    const auto look = [&]
    {
        const size_t books = BooksOf(ProfileStore());
        const bool isNew = std::exchange(known, books) != books, isPaid = std::exchange(coins, Economy::totalSoft()) != coins;
        hasRaced |= States::IsCurrent<RacePlayState>();
        if (isNew || isPaid)
            tell({.books = books, .time = Time::RealTime(), .counts = hasRaced});
        if (sigpending(&pending); !sigismember(&pending, endOfStory))
            return;
        const char* unsaved = FindUnsaved();
        if (!unsaved)
            tell({.books = books, .time = Time::RealTime(), .isAllSaved = true});
        if (!unsaved || !life.endsSaved)
            raise(SIGKILL);
        if (++framesSinceEnd > mostFramesToSave)
            throw std::runtime_error(fmt::format("{} is not saved, in {}", unsaved, Whereabouts()));
    };
    Driver game({.data = life.data, .autopilot = true, .interruptions = true, .guided = true, .secondsSinceLastRun = life.start,
                 .afterFrame = look});
    Career player(game, life.seed);
    if (!life.sideMode)
        player.Play(0);
    else
    {
        Beyond beyond(game, player, life.seed);
        for (size_t turn = *life.sideMode; game.errors == 0; ++turn)
            beyond.TakeTurn(turn);
    }
    return game.errors == 0 ? Outcome::Ended : Outcome::Failed;
}

// A store that is repaired says so among the errors. All others count.
struct OtherErrors
{
    int repairs = 0;
    bool isServerRepaired = false;                     // which is told as well
    Subscription logged = Logged().Subscribe([this](LogLevel level, std::string_view line)
    {
        repairs += level == LogLevel::Error && line.find("values were rescued") != line.npos;
        isServerRepaired |= line.starts_with("The server's database") && line.find("was damaged") != line.npos;
    });

    int Count(const Driver& game) const { return game.errors - repairs; }
};

// Goes to the counter, and tells of each frame from there on. He may end anywhere in it, also while the server is at work.
Outcome MakeDeal(const Life& life, const std::function<void(const News&)>& tell)
{
    News news;
    const auto look = [&]
    {
        const size_t books = BooksOf(ProfileStore());
        news.time = Time::RealTime();
        if (std::exchange(news.books, books) != books || news.counts)
            tell(news);
    };
    Driver game({.data = life.data, .autopilot = true, .secondsSinceLastRun = life.start, .afterFrame = look});
    Career(game, life.seed).GoToMap();
    life.deal->prepare(game);
    game.Run(0.5f);                                    // that is saved
    ProfileStore().FlushAndWait();
    news.before = Tally::Of(*life.deal, game);
    news.counts = true;
    life.deal->make(game);
    game.Run(5);
    return game.errors == 0 ? Outcome::DealIsDone : Outcome::Failed;
}

// He comes back, and must have got what he is due: the whole deal or nothing of it.
Outcome CheckDeal(const Life& life)
{
    const OtherErrors errors;
    Driver game({.data = life.data, .autopilot = true, .secondsSinceLastRun = life.start});
    game.Run(6);
    if (errors.repairs > 0 || errors.isServerRepaired)
        Career(game, life.seed).GoToMap();             // past the notice
    if (life.deal->comeBack)
    {
        life.deal->comeBack(game);
        game.Run(6);
    }
    Career(game, life.seed).GoToMap();
    const Tally after = Tally::Of(*life.deal, game);
    const Goods got = after.has - life.before.has, due = after.due - life.before.due;
    if (got != due)
        throw std::runtime_error(fmt::format("He has got {} coins, {} gold and {} things, and is due {}, {} and {}",
                                             got.coins, got.gold, got.things, due.coins, due.gold, due.things));
    return errors.Count(game) > 0 ? Outcome::Failed : got == Goods() ? Outcome::DealIsUndone : Outcome::DealIsDone;
}

// On a full disk he can only look around.
Outcome LookAround(const Life& life, bool offline)
{
    const FullDisk disk;
    Driver game({.data = life.data, .autopilot = true, .offline = offline, .secondsSinceLastRun = life.start});
    game.Run(6);
    Career(game, life.seed).GoToMap();
    return Outcome::Ended;
}

// But a server elsewhere gets what he earns.
Outcome EarnOnFullDisk(const Life& life, const std::string& server, Goods& has)
{
    const FullDisk disk;
    Driver game({.data = life.data, .autopilot = true, .server = server, .secondsSinceLastRun = life.start});
    game.Run(6);
    if (Driver::Shown("keepLocal"))                    // a repaired profile no longer knows what that server had of it
    {
        game.Press("keepLocal");
        game.Run(6);
    }
    game.Type("rightShift");                           // what changes where nobody presses anything is no play
    MoneyManager::main().AddHard(7);
    Service<Inventory>().Add(InventoryUtils::Create("container_12", 1));
    has = Belongings();
    game.Later(11);
    game.Run(6);
    return Outcome::Ended;
}

// He has been at home, and his server has what he had there.
Outcome Upload(const Life& life, Goods& has)
{
    const OtherErrors errors;
    Driver game({.data = life.data, .autopilot = true, .secondsSinceLastRun = life.start});
    game.Run(6);
    Career(game, life.seed).GoToMap();
    game.Later(11);
    game.Run(6);
    has = Belongings();
    return errors.Count(game) > 0 ? Outcome::Failed : Outcome::Ended;
}

Outcome TakeItFromServer(const Life& life, const std::string& server, const Goods& has)
{
    Driver game({.data = life.data, .autopilot = true, .server = server, .secondsSinceLastRun = life.start + secondsToComeBack});
    const auto hasAllOfIt = [&has] { return Belongings() == has; };    // before a level that he has reached pays him more
    game.RunUntil([&] { return hasAllOfIt() || Driver::Shown("keepServer"); }, 5);
    if (Driver::Shown("keepServer"))                   // only where he would lose something here
        game.Press("keepServer");
    const bool hasAll = hasAllOfIt();
    game.Run(6);
    return hasAll ? Outcome::Ended : Outcome::Failed;
}

pid_t Fork(const std::function<Outcome()>& live)
{
    std::fflush(stdout);
    if (const pid_t player = fork(); player != 0)
        return player;
    Outcome outcome = Outcome::Failed;
    try
    {
        outcome = live();
    }
    catch (const std::exception& error)
    {
        fmt::print("ERROR {}\n", error.what());
    }
    std::fflush(stdout);
    _exit(int(outcome));
}

// Nothing for a life that was cut off.
std::optional<Outcome> EndOf(pid_t player)
{
    int status = 0;
    waitpid(player, &status, 0);
    if (WIFEXITED(status))
        return Outcome(WEXITSTATUS(status));
    return WTERMSIG(status) == SIGKILL ? std::nullopt : std::optional(Outcome::Failed);
}

// Cuts a life off, and adds to the books that he has had. An outcome means that it has come to its own end before.
std::pair<News, std::optional<Outcome>> LiveAndDie(const Life& life, std::minstd_rand& random, std::set<size_t>& had)
{
    int ends[2];
    if (pipe(ends) != 0)
        throw std::runtime_error("There is no pipe");
    const pid_t player = Fork([&]
    {
        const auto tell = [&](const News& news) { std::ignore = write(ends[1], &news, sizeof news); };
        return life.deal ? MakeDeal(life, tell) : Race(life, tell);
    });
    close(ends[1]);

    News news;
    const auto hears = [&]
    {
        const bool isAlive = read(ends[0], &news, sizeof news) == sizeof news;
        if (isAlive)
            had.insert(news.books);
        return isAlive;
    };
    const auto [mostNews, longestWait] = life.deal ? endInDeal : endInStory;
    for (int left = 1 + int(random() % unsigned(mostNews)); left > 0 && hears();)
        left -= news.counts;
    usleep(random() % unsigned(longestWait));
    kill(player, life.deal ? SIGKILL : endOfStory);
    while (hears()) {}
    close(ends[0]);
    return {news, EndOf(player)};
}

using Require = std::function<void(bool holds, const char* broken)>;

// Between two lives the disk is full, and one of his files is damaged.
void SufferOnFullDisk(const Life& life, const Accident& accident, int count, const Require& require)
{
    const auto booksNow = [&life]
    {
        const Shared<size_t> books;
        EndOf(Fork([&] { *books = BooksOf(Preferences(life.data / "profile.db")); return Outcome::Ended; }));  // its errors are expected
        return *books;
    };
    const size_t books = booksNow();
    std::minstd_rand random(static_cast<unsigned>(life.seed));
    accident.harm(life.data, random);
    require(EndOf(Fork([&] { return LookAround(life, count % 4 == 0); })) == Outcome::Ended, "the game fails on a full disk");
    require(booksNow() == books, "a full disk has cost him something");
    if (count % 8 != 0)
        return;
    const DistantServer server(life.data / DistantServer::folderName, life.start);
    const Shared<Goods> has;
    require(EndOf(Fork([&] { return EarnOnFullDisk(life, server.address(), *has); })) == Outcome::Ended, "the game fails on a full disk");
    require(EndOf(Fork([&] { return TakeItFromServer(life, server.address(), *has); })) == Outcome::Ended,
            "what a server has is not offered, or not all of it");
}

// After an accident to any of his files he plays on, and later his profile is gone with its copy.
void LoseProfile(const Life& life, const Require& require)
{
    const Shared<Goods> has;
    require(EndOf(Fork([&] { return Upload(life, *has); })) == Outcome::Ended, "the game fails after an accident");
    for (const char* file : {"profile.db", "profile.db.good"})
        std::filesystem::remove(life.data / file);
    require(EndOf(Fork([&] { return TakeItFromServer(life, "", *has); })) == Outcome::Ended, "his own server does not give back what it had");
}
}

void PlayAndKill(const KillOptions& options)
{
    const auto& [data, seed, kills, stagesWonBefore, onlyBitsChange] = options;
    struct Counts
    {
        int kills = 0, dealsMade = 0;                  // those that were made in spite of it
    };
    std::map<std::string, Counts> countsOf;            // by place
    std::minstd_rand random(static_cast<unsigned>(seed));
    std::set<size_t> had;
    const std::span<const Deal> deals = AllDeals();
    Life life{.data = data};
    EndOf(Fork([&] { return WinFirstStages(life, stagesWonBefore); }));
    bool isStoryOver = false;
    for (int count = 0; count < kills;)
    {
        life.seed = seed + count;
        life.deal = count % 2 == 0 ? nullptr : &deals[size_t(count / 2) % deals.size()];
        life.sideMode = isStoryOver || count % 4 == 2 ? std::optional(size_t(count / 4)) : std::nullopt;
        life.endsSaved = random() % 2 == 0;
        const Accident& accident = onlyBitsChange ? AllAccidents().back() : AllAccidents()[size_t(count / 2) % AllAccidents().size()];
        const std::string place = life.deal ? life.deal->name : life.sideMode ? "the side modes" : "the story";
        const auto require = [&](bool holds, const char* broken)
        {
            if (!holds)
                throw std::runtime_error(fmt::format("After {} kills {}, in {}", count, broken, place));
        };
        const auto [news, ownEnd] = LiveAndDie(life, random, had);
        require(ownEnd != Outcome::Failed, "the game has failed");
        {
            Preferences store(data / "profile.db");
            require(!store.TakeTrouble(), "the profile is damaged");
            require(life.deal || had.contains(BooksOf(store)), "the profile is none that the player has had");
            require(!news.isAllSaved || news.books == BooksOf(store), "the profile is not the last that he has had");
        }

        Counts& counts = countsOf[place];
        life.start = news.time + secondsToComeBack;
        if (life.deal)
        {
            life.before = news.before;
            accident.harm(data, random);
            const std::optional<Outcome> check = EndOf(Fork([&] { return CheckDeal(life); }));
            require(check == Outcome::DealIsDone || check == Outcome::DealIsUndone, "money and goods do not agree");
            counts.dealsMade += !ownEnd && check == Outcome::DealIsDone;
        }
        else
        {
            SufferOnFullDisk(life, accident, count, require);
            if (count % 8 == 4)
                LoseProfile(life, require);
        }
        life.start += secondsBetweenLives;
        isStoryOver |= ownEnd == Outcome::Ended;
        if (ownEnd)
            continue;
        ++counts.kills;
        if (++count % 50 == 0 || count == kills)
        {
            fmt::print("{} kills, {} different books\n", count, had.size());
            for (const auto& [name, here] : countsOf)
                fmt::print("    {:<24} {:>4}, {} made\n", name, here.kills, here.dealsMade);
        }
    }
}
