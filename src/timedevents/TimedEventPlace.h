#pragma once

struct TimedEventPlace                                 // what the event's rules need of the game's states
{
    static bool RunsClock();                           // the player is where the event's times are shown
    static void LeaveEndedEvent();                     // for the world map, if he is still there
};
