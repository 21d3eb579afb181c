#pragma once
// The picture of the scene behind the interface.

struct MainRender
{
    static inline bool isPaused = false;

    static void Pause(bool dontDrawPausedImage) { isPaused = true; }       // the last picture stays, or none at all
    static void Continue() { isPaused = false; }
};
