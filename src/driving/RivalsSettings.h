#pragma once
// What is seen and heard of rivals: content/Settings/RivalsSettings.json. An empty name is nothing.
#include <memory>
#include <string>
#include <vector>

struct RivalsSettings
{
    std::string carEngineSmoke;                        // a template, with the rate of a car that has no health left
    std::string carFullMarker, carHealthMarker, carPositionMarker, carRivalMarker;     // layouts of the badges over cars
    std::string carGhostMarker, carGhostWithNicknameMarker;
    std::vector<std::string> endRaceForRivalCarAudioClips;     // one is heard when a rival is taken out

    static std::shared_ptr<const RivalsSettings> Load();       // null when the file is missing
};
