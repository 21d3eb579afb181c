/*
 * Damages the files in a player's folder and runs a second game server in a process of its own.
 * Every accident is a name with a function that takes the folder and the caller's random numbers;
 * since chance comes from those numbers alone, the same seed and the same files lead to the same
 * damage. The server's process tells its port through shared memory and runs until the destructor
 * kills it.
 */
#include "playtester/Accidents.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "server/GameServer.h"
#include <csignal>
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
namespace fs = std::filesystem;

void Garble(const fs::path& file, std::minstd_rand& random)
{
    std::string bytes = ReadFile(file).value();
    // The file must not be empty. Up to 5000 bytes are overwritten and the size stays: in a file
    // of 12000, a start at 9000 spoils the last 3000.
    const size_t from = random() % bytes.size();
    std::generate_n(bytes.begin() + std::ptrdiff_t(from), std::min<size_t>(5000, bytes.size() - from), [&] { return char(random()); });
    WriteFileWhole(file, bytes);
}

void ChangeBit(const fs::path& file, std::minstd_rand& random)
{
    std::string bytes = ReadFile(file).value();
    // Turning over one bit always changes the byte, whichever bit is drawn.
    bytes[random() % bytes.size()] ^= char(1 << random() % 8);
    WriteFileWhole(file, bytes);
}

void CutOff(const fs::path& file, std::minstd_rand& random)
{
    // The new size is at least 0 and at most one byte less than the old, so something is always
    // lost.
    fs::resize_file(file, random() % fs::file_size(file));
}

// In any file that the game reads: not in logs, nor in what it has set aside as damaged. The distant server's are elsewhere.
void ChangeBitAnywhere(const fs::path& data, std::minstd_rand& random)
{
    std::vector<fs::path> files;
    const auto isRead = [](const fs::path& file) { return file.extension() != ".log" && !file.extension().native().starts_with(".damaged"); };
    for (auto file = fs::recursive_directory_iterator(data); file != fs::recursive_directory_iterator(); ++file)
        if (file->path().filename() == DistantServer::folderName)
            file.disable_recursion_pending();
        else if (file->is_regular_file() && file->file_size() > 0 && isRead(file->path()))
            files.push_back(file->path());
    // Directories are listed in no fixed order. Sorted, the same random number picks the same file
    // again.
    std::ranges::sort(files);
    const fs::path& file = files[random() % files.size()];
    fmt::print("        a bit changes in {}\n", file.lexically_relative(data).string());
    ChangeBit(file, random);
}

const Accident accidents[] = {
    {"his profile is garbled",   [](auto& data, auto& random) { Garble(data / "profile.db", random); }},
    {"a bit of his key changes", [](auto& data, auto& random) { ChangeBit(data / "preferences.key", random); }},
    {"his profile is cut off",   [](auto& data, auto& random) { CutOff(data / "profile.db", random); }},
    {"its copy is garbled",      [](auto& data, auto& random) { Garble(data / "profile.db.good", random); }},
    {"his profile is gone",      [](auto& data, auto&) { fs::remove(data / "profile.db"); }},
    {"a bit of the key's copy changes", [](auto& data, auto& random) { ChangeBit(data / "preferences.key.good", random); }},
    {"a bit of his profile changes", [](auto& data, auto& random) { ChangeBit(data / "profile.db", random); }},
    {"his key is gone",          [](auto& data, auto&) { fs::remove(data / "preferences.key"); }},
    {"a bit changes somewhere",  ChangeBitAnywhere},
};
}

std::span<const Accident> AllAccidents() { return accidents; }

// The port is declared before the process, so its shared memory is there before the fork and both
// sides see one number.
DistantServer::DistantServer(const fs::path& folder, double seconds) : m_process(fork())
{
    if (m_process == 0)
    {
        FakeClocks clocks;
        clocks.Advance(seconds);
        const GameServer server({.folder = folder, .clock = [&clocks] { return DateTime{clocks.utcTicks}; }, .waitsForDisk = false});
        *m_port = server.port();
        // The child must never leave this constructor, or it would go on with the caller's work as
        // a second copy.
        while (true)
            pause();
    }
    // Waits for the child to report its port, at most 1000 times 10 ms, so ten seconds.
    for (int tries = 0; *m_port == 0 && tries < 1000; ++tries)
        usleep(10'000);
}

DistantServer::~DistantServer()
{
    kill(m_process, SIGKILL);
    // Collects the dead child, which would otherwise stay behind as a zombie.
    waitpid(m_process, nullptr, 0);
}

std::string DistantServer::address() const
{
    return fmt::format("http://127.0.0.1:{}", m_port->load());
}
