#pragma once
// What befalls the player's folder between two runs of the game, for Kills.cpp.
#include "playtester/Shared.h"
#include <atomic>
#include <filesystem>
#include <random>
#include <span>
#include <string>

struct Accident
{
    const char* name;
    void (*harm)(const std::filesystem::path& data, std::minstd_rand& random);
};

std::span<const Accident> AllAccidents();              // each leaves one good copy of everything; the last is a changed bit anywhere

// A server on a disk of its own, in another process.
class DistantServer
{
public:
    static constexpr const char* folderName = "distant server";        // in the player's, which is at hand

    DistantServer(const std::filesystem::path& folder, double seconds);        // on the game's clocks, which have run so long
    DistantServer(const DistantServer&) = delete;
    ~DistantServer();

    std::string address() const;

private:
    Shared<std::atomic<int>> m_port;
    int m_process;
};
