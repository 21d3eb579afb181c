#pragma once
// What keyboard and gamepad mean in a menu.
#include "engine/ui/controls/Focus.h"
#include <optional>

struct MenuKeys                        // of one frame
{
    Vector2 way;                       // an arrow, the cross or the left stick; again and again while held
    bool submit = false, topBar = false;
    int pageStep = 0;
    float scroll = 0;                  // heights of a view, downwards
    std::optional<MenuDevice> device;  // none when nothing was touched
};

class MenuKeyReader
{
public:
    MenuKeys Read();                   // once a frame
    void StopRepeating() { m_repeatAt = INFINITY; }    // a key that is held from the screen before moves nothing
    void AwaitRest();                  // of hands that have just driven; until then no arrow counts
    bool IsAwaitingRest() const { return m_restIn > 0; }

private:
    Vector2 Direction();
    void NoteRest();

    Vector2 m_held;
    double m_repeatAt = 0;             // unscaled time
    float m_restIn = 0;                // seconds, if nobody steers meanwhile
};
