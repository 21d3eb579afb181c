#include "playtester/Kills.h"
#include "campaign/screens/MapSamples.h"
#include "core/Service.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "economy/money/MoneyManager.h"
#include "engine/stores/Preferences.h"
#include "playtester/Accidents.h"
#include "playtester/Career.h"
#include "playtester/Deals.h"
#include "playtester/FullDisk.h"
#include <csignal>
#include <random>
#include <set>
#include <sys/wait.h>

namespace
{
constexpr int stagesWonBefore = 15;                    // so that there are cars, parts and containers to buy and open
constexpr double secondsBetweenLives = 4000, secondsToComeBack = 60;

// When a life ends: after some of the news that count, and a moment later.
constexpr struct { int mostNews, longestWait; } endInStory{12, 300'000}, endInDeal{50, 2'000};         // microseconds

constexpr int endOfStory = SIGUSR1;                    // a signal that he hears when he looks for it

struct Life
{
    std::filesystem::path data;
    int seed = 0;
    double start = 0;                                  // seconds on the game's clocks, which begin with the first life
    const Deal* deal = nullptr;                        // null: he goes on with the story
    Tally before = {};                                 // the deal, for who checks it
};

struct News                                            // after a frame
{
    size_t books = 0;
    double time = 0;                                   // as Life::start
    Tally before = {};
    bool counts = false;                               // the next thing may be his end
};

enum class Outcome : int { Ended, Failed, DealIsUndone, DealIsDone };        // as exit codes

// Everything that is paid for, won or claimed. The store has these texts as they were written last, all at once.
size_t BooksOf(const Preferences& store)
{
    std::string books;
    for (const char* record : {"MoneySaveData", "ExperienceSaveData", "InventorySaveData", "PlayerCarsSaveData", "CarMechanicSaveData",
                               "FuelStateSaveData", "CarCustomizationSaveData", "StatisticsSaveData", "UnlockedStagesSaveData",
                               "ChapterCompletionSaveData", "GameNotifySaveData", "IapStoreSaveData", "TimedEventSaveData",
                               "MultiplayerSaveData"})
        books += store.GetText(std::string("SaveData.") + record) + '\n';
    return std::hash<std::string>()(books);
}

Outcome WinFirstStages(const Life& life)
{
    Driver game({.data = life.data});
    WinSampleStages(stagesWonBefore);
    return Outcome::Ended;
}

// Races and buys his way through the story, and tells of each frame in which his books have changed. He ends between two frames,
// so that all he has saved is known; a worker may be half through writing it.
Outcome PlayStory(const Life& life, const std::function<void(const News&)>& tell)
{
    sigset_t end, pending;
    sigemptyset(&end);
    sigaddset(&end, endOfStory);
    sigprocmask(SIG_BLOCK, &end, nullptr);
    size_t known = 0;
    const auto look = [&]
    {
        if (const size_t books = BooksOf(ProfileStore()); std::exchange(known, books) != books)
            tell({.books = books, .time = Time::RealTime(), .counts = true});
        if (sigpending(&pending); sigismember(&pending, endOfStory))
            raise(SIGKILL);
    };
    Driver game({.data = life.data, .autopilot = true, .interruptions = true, .guided = true, .secondsSinceLastRun = life.start,
                 .afterFrame = look});
    Career(game, life.seed).Play(0);
    return game.errors == 0 ? Outcome::Ended : Outcome::Failed;
}

// A store that is repaired says so among the errors. All others count.
struct OtherErrors
{
    int repairs = 0;
    Subscription logged = Logged().Subscribe([this](LogLevel level, std::string_view line)
    {
        repairs += level == LogLevel::Error && line.find("values were rescued") != line.npos;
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

// With all that waits for the disk, which knows nothing of the game's clocks.
void LetSettle(Driver& game)
{
    for (int i = 0; i < 3; ++i)
    {
        game.Run(2);
        ProfileStore().FlushAndWait();
    }
}

// He comes back, and must have got what he is due: the whole deal or nothing of it.
Outcome CheckDeal(const Life& life)
{
    const OtherErrors errors;
    Driver game({.data = life.data, .autopilot = true, .secondsSinceLastRun = life.start});
    LetSettle(game);
    if (errors.repairs > 0)
        Career(game, life.seed).GoToMap();             // past the notice
    if (life.deal->comeBack)
    {
        life.deal->comeBack(game);
        LetSettle(game);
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
    LetSettle(game);
    Career(game, life.seed).GoToMap();
    return Outcome::Ended;
}

// But a server elsewhere gets what he earns.
Outcome EarnOnFullDisk(const Life& life, const std::string& server, Goods& has)
{
    const FullDisk disk;
    Driver game({.data = life.data, .autopilot = true, .server = server, .secondsSinceLastRun = life.start});
    LetSettle(game);
    MoneyManager::main().AddHard(7);
    Service<Inventory>().Add(InventoryUtils::Create("container_12", 1));
    has = Belongings();
    game.Later(11);
    LetSettle(game);
    return Outcome::Ended;
}

Outcome TakeItFromServer(const Life& life, const std::string& server, const Goods& has)
{
    Driver game({.data = life.data, .autopilot = true, .server = server, .secondsSinceLastRun = life.start + secondsToComeBack});
    game.Press("keepServer");
    const bool hasAll = Belongings() == has;           // before a level that he has reached pays him more
    LetSettle(game);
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
        return life.deal ? MakeDeal(life, tell) : PlayStory(life, tell);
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

// Between two lives the disk is full, and one of his files is damaged.
void SufferOnFullDisk(const Life& life, int count, const std::function<void(bool holds, const char* broken)>& require)
{
    const auto booksNow = [&life]
    {
        const Shared<size_t> books;
        EndOf(Fork([&] { *books = BooksOf(Preferences(life.data / "profile.db")); return Outcome::Ended; }));  // its errors are expected
        return *books;
    };
    const size_t books = booksNow();
    std::minstd_rand random(static_cast<unsigned>(life.seed));
    AllAccidents()[size_t(count / 2) % AllAccidents().size()].harm(life.data, random);
    require(EndOf(Fork([&] { return LookAround(life, count % 4 == 0); })) == Outcome::Ended, "the game fails on a full disk");
    require(booksNow() == books, "a full disk has cost him something");
    if (count % 8 != 0)
        return;
    const DistantServer server(life.data / "distant server", life.start);
    const Shared<Goods> has;
    require(EndOf(Fork([&] { return EarnOnFullDisk(life, server.address(), *has); })) == Outcome::Ended, "the game fails on a full disk");
    require(EndOf(Fork([&] { return TakeItFromServer(life, server.address(), *has); })) == Outcome::Ended,
            "what a server has is not offered, or not all of it");
}
}

void PlayAndKill(const std::filesystem::path& data, int seed, int kills)
{
    struct Counts
    {
        int kills = 0, dealsMade = 0;                  // those that were made in spite of it
    };
    std::map<std::string, Counts> countsOf;            // by place
    std::minstd_rand random(static_cast<unsigned>(seed));
    std::set<size_t> had;
    const std::span<const Deal> deals = AllDeals();
    Life life{.data = data};
    EndOf(Fork([&] { return WinFirstStages(life); }));
    bool isStoryOver = false;
    for (int count = 0; count < kills;)
    {
        life.seed = seed + count;
        life.deal = count % 2 == 0 && !isStoryOver ? nullptr : &deals[size_t(count / 2) % deals.size()];
        const std::string place = life.deal ? life.deal->name : "the story";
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
        }

        Counts& counts = countsOf[place];
        life.start = news.time + secondsToComeBack;
        if (life.deal)
        {
            life.before = news.before;
            AllAccidents()[size_t(count / 2) % AllAccidents().size()].harm(data, random);
            const std::optional<Outcome> check = EndOf(Fork([&] { return CheckDeal(life); }));
            require(check == Outcome::DealIsDone || check == Outcome::DealIsUndone, "money and goods do not agree");
            counts.dealsMade += !ownEnd && check == Outcome::DealIsDone;
        }
        else
            SufferOnFullDisk(life, count, require);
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
