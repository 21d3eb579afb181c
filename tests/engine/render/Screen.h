#pragma once
// A screen of 64 x 64 pixels that needs no display.
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include <SDL2/SDL_video.h>
#include <doctest/doctest.h>

inline void OpenTestScreen()
{
    static SDL_GLContext context = nullptr;        // shared by these tests; others may have opened windows meanwhile
    if (context && SDL_GL_GetCurrentContext() == context && GetGraphicsBackend() == GraphicsBackend::OpenGL)
        return;
    REQUIRE(OpenWindow({.width = 64, .height = 64, .offscreen = true}));
    context = SDL_GL_GetCurrentContext();
    StartGraphics(GraphicsBackend::OpenGL);
}

inline bool Near(Color32 pixel, Color32 wanted, int off = 3)
{
    const auto near = [off](int a, int b) { return std::abs(a - b) <= off; };
    return near(pixel.r, wanted.r) && near(pixel.g, wanted.g) && near(pixel.b, wanted.b);
}

inline std::string ToText(Color32 pixel)
{
    return fmt::format("{} {} {} {}", pixel.r, pixel.g, pixel.b, pixel.a);
}
