#pragma once
// Those who fill the league while there are few players. Their ghosts are runs of the autopilot, which tools/ghosts makes.
#include <string>
#include <vector>

struct ComputerDriver                                  // a row of content/Settings/ComputerDrivers.json
{
    static constexpr const char* mark = "[CPU]";       // before each name; no player may have it in his

    std::string name;
    int rating = 0;                                    // in the league, all season long
    int carId = 0, colorId = 0;
    int parts = 0;                                     // the level of them all, 0 to 5
    float throttle = 1;                                // the most that he gives
    bool usesNitro = true;

    static std::vector<ComputerDriver> LoadAll();
};

struct ComputerRun                                     // "Ghosts/<track>.json" lists them; each is "Ghosts/<track>-<driver>.gst"
{
    int driver = 0;                                    // his row, from 0
    int score = 0;                                     // milliseconds
    int carRating = 0;
};
