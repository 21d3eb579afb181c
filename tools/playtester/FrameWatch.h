#pragma once
// Finds the frames that a player would feel as a jerk: those that keep the game's thread busy for more than three times as long as
// the race's median frame. Processor time, since others may compile on this machine. A thread that had to wait for them finds the
// caches full of their things and is slower afterwards, so such a frame may take twice as much.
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
        bool hasWaited = false;
    };
    struct ThreadTime                              // milliseconds since the thread began
    {
        double ran = 0, waited = 0;                // the second for a processor
    };
    static ThreadTime ReadThreadTime();

    std::vector<Frame> m_frames;
    ThreadTime m_before;
};
