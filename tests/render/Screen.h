/*
 * Gives render tests a hidden OpenGL ES 3.0 context and a pixel comparison with some tolerance.
 * OpenTestScreen has to run before a test draws; the context is static, so later calls return at
 * once.
 */
#pragma once
// A screen of 64 x 64 pixels that needs no display. Tests share it.
#include "engine/render/Graphics.h"
#include <SDL2/SDL.h>
#include <doctest/doctest.h>

inline void OpenTestScreen()
{
    static SDL_GLContext context = nullptr;
    if (!context)
    {
        // SDL reads the hint when video starts, so it has to come first.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        REQUIRE(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_Window* window = SDL_CreateWindow("tests", 0, 0, 64, 64, SDL_WINDOW_OPENGL);
        context = SDL_GL_CreateContext(window);
        REQUIRE_MESSAGE(context, SDL_GetError());
        StartGraphics(GraphicsBackend::OpenGL);
    }
}

// Alpha is not compared. By default a red of 252 passes for 255, and 251 does not.
inline bool Near(Color32 pixel, Color32 wanted, int off = 3)
{
    const auto near = [off](int a, int b) { return std::abs(a - b) <= off; };
    return near(pixel.r, wanted.r) && near(pixel.g, wanted.g) && near(pixel.b, wanted.b);
}

inline std::string ToText(Color32 pixel)
{
    return fmt::format("{} {} {} {}", pixel.r, pixel.g, pixel.b, pixel.a);
}
