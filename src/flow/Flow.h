#pragma once
// Where the player is: on the world map, in a race, on the way there.

struct BaseState
{
    bool disableAllocActions = false;                  // a race: nothing that could cost a frame
    bool belongsToWorldMap = false;                    // the map, the garage and whatever else is reached without a race
};

struct States
{
    static inline const BaseState* current = nullptr;  // null until the game has begun
};
