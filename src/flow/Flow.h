#pragma once
// What the floors below may ask about where the player is. States are in States.h, screens in ContextOwner.h.

bool IsOnWorldMap();                           // on the map, in the garage, or wherever else he gets without a race
bool AllowsSlowWork();                         // false in a race, where it could cost a frame, and before the game has begun
