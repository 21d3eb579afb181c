#pragma once
// What keyboard and gamepad mean in a menu.
#include "engine/ui/controls/Focus.h"
#include <optional>
#include <string>
#include <vector>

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
    void AwaitRest(std::vector<std::string> drivingKeys, float firstLook, float quiet);        // see Focus
    bool IsAwaitingRest() const { return m_restIn > 0; }

private:
    Vector2 Direction();
    bool Counts(std::string_view control) const;
    bool IsAnyPressed(std::initializer_list<const char*> controls) const;
    void NoteRest();

    Vector2 m_held;
    double m_repeatAt = 0;             // unscaled time
    std::vector<std::string> m_drivingKeys;
    float m_firstLook = 0, m_quiet = 0;        // seconds
    float m_restIn = 0;                // seconds, if nobody presses one of them meanwhile
};
