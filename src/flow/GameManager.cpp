/*
 * Stops and resumes time and sound together, then raises the event.
 */
#include "flow/GameManager.h"
#include "engine/Time.h"
#include "engine/sound/Sound.h"
#include "flow/FlowEvents.h"
#include "race/RaceEvents.h"

void GameManager::Awake()
{
    Time::SetTimeScale(1);
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](const RaceEndedEvent&) { SetGamePause(false); });
}

void GameManager::SetGamePause(bool pause, float pauseTimeScale)
{
    // A repeated pause would store the paused scale, say 0, and resuming would then leave time
    // stopped at min(1, 0).
    if (m_gamePaused == pause)
        return;
    m_gamePaused = pause;
    PauseSounds(pause);
    if (pause)
        m_storedTimeScale = Time::GetTimeScale();
    Time::SetTimeScale(pause ? pauseTimeScale : std::min(1.0f, m_storedTimeScale));
    GlobalEventSystem<GamePausedEvent>::Raise({pause});
}
