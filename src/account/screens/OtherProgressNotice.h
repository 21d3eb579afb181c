#pragma once
// Progress from another computer that turns up while the player is here: a line tells of what was taken, and where both have won or
// bought something he is asked, on the map or after the race.
#include "engine/Object.h"
#include "engine/Task.h"

class OtherProgressNotice : public Component
{
    void Update() override;
    void OnApplicationFocus(bool hasFocus) override { m_hasAsked &= !hasFocus; }
    Task ShowNewProfile();

    Task m_newMap;
    Ref<SceneObject> m_line;
    bool m_hasAsked = false;                           // without a server he cannot choose; then he is asked after the next race
};
