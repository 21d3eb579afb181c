#pragma once
// Those who fill the league while there are few players. The build lets the autopilot drive some cars along each track
// (tools/ghosts). For a battle each computer driver takes one of these runs, as fast as his rating and his day make him.
#include <cstdint>
#include <map>
#include <string>
#include <vector>

struct ComputerDriver
{
    static constexpr const char* mark = "[CPU]";       // before each name; no player may have it in his

    std::string name;
    int rating = 0;                                    // in the league; from day to day it is a little more or less
    int colorId = 0;                                   // of whatever he drives
};

struct ComputerCar
{
    int carId = 0;
    int parts = 0;                                     // the level of them all, 0 to 5
    float throttle = 1;                                // the most that is given
    bool usesNitro = true;
};

struct ComputerRun                                     // "Ghosts/<track>.json" lists them; each is "Ghosts/<track>-<car>.gst"
{
    int car = 0;                                       // its row, from 0
    int score = 0;                                     // milliseconds
    int carRating = 0;
};

struct ComputerField                                   // content/Settings/ComputerDrivers.json
{
    std::vector<ComputerDriver> drivers;
    std::vector<ComputerCar> cars;                     // the first is everybody's first one, driven well; the last is the fastest
    std::map<int, std::vector<ComputerRun>> runs;      // by track, as the build has made them
    uint32_t hash = 0;                                 // of all this: another one, and the game has been updated

    static ComputerField Load(const std::vector<std::string>& tracks);
};
