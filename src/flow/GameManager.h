#pragma once
// The game's own pause: sounds and time stop, and GamePausedEvent tells everybody. The end of a race always ends it.
#include "engine/Object.h"

class GameManager : public Component
{
public:
    bool gamePaused() const { return m_gamePaused; }
    void SetGamePause(bool pause, float pauseTimeScale = 0);       // the scale only counts for a pause

    void Awake() override;

private:
    bool m_gamePaused = false;
    float m_storedTimeScale = 1;
    Subscription m_raceEnded;
};
