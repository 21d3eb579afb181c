#pragma once

class RaceManager;

// Gives each racer a time limit. Whose time is over fails, at once or after a delay.
class TimeLimits
{
public:
    explicit TimeLimits(RaceManager& manager) : m_manager(manager) {}

    void Init(float timeLimit, float endRaceDelay);    // seconds; for all who have not failed
    void Update(float delta);
    float GetPlayerTimeLimit() const;                  // seconds left
    bool isTimeOver() const { return m_isTimeOver; }   // for somebody

private:
    RaceManager& m_manager;
    float m_endRaceDelay = 0;                          // what is left of it
    bool m_hasDelay = false;
    bool m_isTimeOver = false;
};
