#pragma once
// Carries the game's time (engine/Time.h) from one run to the next. As long as the computer was not booted, its uptime tells how
// long the game was closed. Otherwise there is only the date, which docs/saving.md says how far to believe.
#include "engine/Object.h"
#include <vector>

// For which the game was closed without the uptime's knowing. All in seconds.
struct MissedTime
{
    int64_t uptime = 0;                                // the game's, which stood still then
    int64_t byDate = 0;                                // as the computer's date tells; 0 when that makes no sense
    int64_t most = 0;                                  // that a server may tell
    std::string boot;                                  // by which it ended
};

class GameClock : public Component
{
public:
    void GoOn(bool isServerShared);                    // before anything reads the time
    void BeginAt(int64_t utcSeconds);                  // where no run before this one is known
    std::vector<MissedTime> TakeMissedTimes();         // since a server last told the time; each career is told once

private:
    void Update() override;
    void OnDestroy() override { Keep(); }
    void Keep();

    bool m_isNew = false;
    double m_keptAt = 0;                               // real time, seconds
    std::vector<MissedTime> m_missed;
};
