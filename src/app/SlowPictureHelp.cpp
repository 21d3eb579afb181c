#include "app/SlowPictureHelp.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "raceui/RaceStates.h"
#include "render/QualityManager.h"

void SlowPictureHelp::Awake()
{
    KeepAcrossLoads(object());
    Watch();
}

// Two slow spells in a row, since one may be another program's fault.
Task SlowPictureHelp::Watch()
{
    constexpr double spell = 3, slowest = 25;          // seconds, frames a second
    for (int slowSpells = 0;;)
    {
        const double begin = Time::RealTime();
        const int firstFrame = Time::FrameCount();
        co_await RealSeconds(spell);
        const bool isRacing = States::IsCurrent<RaceStartState, RacePlayState>() && WindowHasFocus();
        const bool isSlow = Time::FrameCount() - firstFrame < slowest * (Time::RealTime() - begin);
        slowSpells = isRacing && isSlow ? slowSpells + 1 : 0;
        if (slowSpells == 2)
        {
            QualityManager::LowerDetectedLevel();
            slowSpells = 0;
        }
    }
}
