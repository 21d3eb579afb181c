#pragma once
// Turns what SDL tells into input. For the window only.
#include "engine/Math.h"

union SDL_Event;

void StartGamepads();
void StopGamepads();
void FeedWindowInput(const SDL_Event& event, Vector2 windowSize, float pixelsPerPoint);
