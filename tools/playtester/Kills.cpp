#include "playtester/Kills.h"
#include "engine/stores/Preferences.h"
#include "playtester/Career.h"
#include <csignal>
#include <random>
#include <set>
#include <sys/wait.h>

namespace
{
constexpr double secondsBetweenLives = 4000;
constexpr int mostChangesInLife = 12;
constexpr int longestWait = 300'000;                   // microseconds after the last change
constexpr int stagesWonBefore = 15;                    // so that there are cars, parts and containers to buy and open

// Everything that is paid for, won or claimed. The store has these texts as they were written last, all at once.
size_t BooksOf(const Preferences& store)
{
    std::string books;
    for (const char* record : {"MoneySaveData", "ExperienceSaveData", "InventorySaveData", "PlayerCarsSaveData", "CarMechanicSaveData",
                               "FuelStateSaveData", "CarCustomizationSaveData", "StatisticsSaveData", "UnlockedStagesSaveData",
                               "ChapterCompletionSaveData", "GameNotifySaveData", "IapStoreSaveData", "TimedEventSaveData"})
        books += store.GetText(std::string("SaveData.") + record) + '\n';
    return std::hash<std::string>()(books);
}

// Reports the books of each frame in which they have changed.
[[noreturn]] void Live(const std::filesystem::path& data, int life, int seed, int report)
{
    size_t known = 0;
    const auto tell = [&]
    {
        if (const size_t books = BooksOf(ProfileStore()); books != known && write(report, &books, sizeof books) == sizeof books)
            known = books;
    };
    try
    {
        Driver game({.data = data, .autopilot = true, .interruptions = true, .guided = true,
                     .secondsSinceLastRun = life * secondsBetweenLives, .afterFrame = tell});
        Career career(game, seed + life);
        career.stagesWonBefore = life == 0 ? stagesWonBefore : 0;
        career.Play(0);
        _exit(game.errors == 0 ? 0 : 1);
    }
    catch (const std::exception& error)
    {
        fmt::print("ERROR {}\n", error.what());
        std::fflush(stdout);
        _exit(1);
    }
}
}

void PlayAndKill(const std::filesystem::path& data, int seed, int kills)
{
    std::minstd_rand random(static_cast<unsigned>(seed));
    std::set<size_t> had;
    for (int life = 0; life < kills; ++life)
    {
        int ends[2];
        if (pipe(ends) != 0)
            throw std::runtime_error("There is no pipe");
        const pid_t player = fork();
        if (player == 0)
            Live(data, life, seed, ends[1]);
        close(ends[1]);

        size_t books;
        for (int changes = 1 + int(random() % mostChangesInLife); changes > 0 && read(ends[0], &books, sizeof books) == sizeof books; --changes)
            had.insert(books);
        usleep(random() % longestWait);
        kill(player, SIGKILL);
        while (read(ends[0], &books, sizeof books) == sizeof books)
            had.insert(books);
        close(ends[0]);
        int status = 0;
        waitpid(player, &status, 0);
        if (WIFEXITED(status) && WEXITSTATUS(status) != 0)
            throw std::runtime_error(fmt::format("In life {} the game has failed", life));

        Preferences store(data / "profile.db");
        if (store.TakeTrouble())
            throw std::runtime_error(fmt::format("Kill {} has damaged the profile", life));
        if (!had.contains(BooksOf(store)))
            throw std::runtime_error(fmt::format("After kill {} the profile is none that the player has had", life));
        if (life % 50 == 49)
            fmt::print("{} kills, {} different books\n", life + 1, had.size());
    }
}
