#pragma once
// Carries the game's time (engine/Time.h) from one run to the next. As long as the computer was not booted, its uptime tells how
// long the game was closed. Otherwise there is only the date, which docs/saving.md says how far to believe.
#include "engine/Object.h"

class GameClock : public Component
{
public:
    void GoOn(bool isServerShared);                    // before anything reads the time
    int64_t TakeMissedSeconds();                       // at most so long was the game closed without the uptime's knowing; asked once

private:
    void Update() override;
    void OnDestroy() override { Keep(); }
    void Keep();

    double m_keptAt = 0;                               // real time, seconds
    int64_t m_missedMs = 0;
};
