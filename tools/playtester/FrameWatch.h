#pragma once
// Finds the frames that a player would feel as a jerk: those that keep the game's thread busy for more than three times as long as
// the race's median frame. Processor time, since others may compile on this machine.
#include <ctime>
#include <string>
#include <vector>

class FrameWatch
{
public:
    void AfterFrame();                             // of a race, from when it is seen until its end; other frames don't count
    int PrintRace(const std::string& name);        // and what took longest in each such frame; how many there were

private:
    struct Frame
    {
        float milliseconds = 0;
        const char* longestStep = "";
        float ofStep = 0;                          // milliseconds
    };
    std::vector<Frame> m_frames;
    std::timespec m_before{};
};
