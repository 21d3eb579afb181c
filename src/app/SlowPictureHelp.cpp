#include "app/SlowPictureHelp.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "flow/LoadSceneState.h"
#include "raceui/RaceStates.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"

void SlowPictureHelp::Awake()
{
    KeepAcrossLoads(object());
    Watch();
}

// What rests is drawn seldom on purpose, and behind the loading picture a frame may take seconds.
static bool IsRacing()
{
    return States::IsCurrent<RaceStartState, RacePlayState>() && !LoadingScreen::isShown() && !MainRender::StandsStill() && WindowHasFocus();
}

// Two slow spells in a row, since one may be another program's fault.
Task SlowPictureHelp::Watch()
{
    constexpr double spell = 3, slowest = 25;          // seconds, frames a second
    double begin = Time::RealTime();
    for (int frames = 0, slowSpells = 0;;)
    {
        co_await NextFrame();
        const double seconds = Time::RealTime() - begin;
        const bool isRacing = IsRacing();
        if (++frames; isRacing && seconds < spell)
            continue;
        slowSpells = isRacing && frames < slowest * seconds ? slowSpells + 1 : 0;
        if (slowSpells == 2)
        {
            QualityManager::LowerDetectedLevel();
            slowSpells = 0;
        }
        begin = Time::RealTime();
        frames = 0;
    }
}
