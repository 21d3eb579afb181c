/*
 * Asks SDL for the main screen's density, and only while video runs.
 */
#include "engine/device/Screen.h"
#include <SDL.h>

std::optional<float> ScreenDensity()
{
    float density = 0;
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_GetDisplayDPI(0, &density, nullptr, nullptr) != 0 || density <= 0)
        return std::nullopt;
    return density;
}
