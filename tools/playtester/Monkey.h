#pragma once
// `playtest monkey`: a player who cannot keep his hands still. Any key, any click, gamepad in and out, other windows,
// other sizes, at any moment; through SDL, as on a desktop. The same seed does the same again.
// What goes wrong, he throws: an error in the log, a screen that cannot be left, a rule that is broken.
#include "engine/Random.h"
#include "persistence/PersistenceEvents.h"
#include "playtester/Driver.h"
#include <set>

class Monkey
{
public:
    Monkey(Driver& game, int seed);                    // the game needs a display
    ~Monkey();

    void Play(int steps);                              // from each kind of profile, with restarts and ways home in between
    void Fidget();                                     // one step
    void GoHome();                                     // to the first screen, by back and by trying buttons

    const std::set<std::string>& seen() const { return m_seen; }   // Whereabouts

private:
    void HitKey(int scancode, int frames);
    void Click(Vector2 pixels);
    void ClickControl();
    void PlugGamepad(bool in);
    void UseGamepad();
    void EndRace();
    void Restart();
    void Check();

    Driver& m_game;
    RandomSequence m_random;
    const Vector2 m_windowSize;
    const int m_errorsBefore;
    bool m_beganAnew = false;                          // by the settings. A profile in memory then takes nothing more, until StartAnew
    Subscription m_reset = GlobalEventSystem<ResetAllEvent>::Subscribe([this](auto&) { m_beganAnew = true; });
    struct _SDL_Joystick* m_gamepad = nullptr;
    std::set<std::string> m_seen;
};
