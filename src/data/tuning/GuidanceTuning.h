#pragma once
// The groups of GlobalParams that tune tutorials.
#include <string>
#include <vector>

struct GuidanceTuning
{
    struct DebugParams
    {
        bool skipTutorials = true;                     // not read, as the next
        std::string skipTutorialsBefore;
        bool tutorsAnimationsOn = true;
    };

    struct CarNode
    {
        int id = 0;                                    // of a player's car
    };

    struct TutorsParams
    {
        int raceChainId = 999;
        std::vector<CarNode> firstCars;                // a new player chooses one of them
        std::string race1CarUpgradesPreset = "tutorial_race";
        std::string race2CarUpgradesPreset = "tutorial_race";
        std::string race3CarUpgradesPreset = "tutorial_race";
        float stepInputDelay = 7;                      // seconds
        bool stepInputHintActive = true;
        float stepInputHintDelay = 2;
        bool stepNitroActive = true;
        float stepNitroDelay = 12;
        int race1MonologueId = 53;
        int race2MonologueId = 54;
        int race3MonologueId = 55;

        std::string GetCarUpgradesPreset(int raceOrder) const;                   // empty for races that are no tutorial
        int GetRaceMonologueId(int raceOrder) const;                             // -1 for them
    };

    DebugParams debugParams;
    TutorsParams tutorialParams;
};
