/*
 * Opens a window in its two modes that need no display and checks what still works in each. The
 * offscreen one has a real OpenGL ES context whose pixels can be read back; the headless one takes
 * the same frame calls and still passes on the request to quit.
 */
#include "engine/device/Window.h"
#include "engine/Object.h"
#include "engine/Scene.h"
#include <GLES3/gl3.h>
#include <doctest/doctest.h>

TEST_CASE("a window without a display draws for real")
{
    REQUIRE(OpenWindow({.width = 320, .height = 180, .offscreen = true}));
    CHECK(WindowSize() == Vector2(320, 180));
    CHECK(std::string(reinterpret_cast<const char*>(glGetString(GL_VERSION))).starts_with("OpenGL ES 3"));
    glClearColor(1, 0.5f, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    uint8_t pixel[4] = {};
    glReadPixels(300, 170, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    CHECK(pixel[0] == 255);
    // Half of 255 is 127.5, which a driver may round either way.
    CHECK(std::abs(pixel[1] - 128) <= 1);
    ReadWindowEvents();
    ShowPicture();
    CloseWindow();
}

namespace
{
int quits = 0;

class SavesAtQuit : public Component
{
    void OnApplicationQuit() override { ++quits; }
};
}

TEST_CASE("quitting tells every component once, also without a window")
{
    REQUIRE(OpenWindow({.headless = true}));
    ReadWindowEvents();
    ShowPicture();
    // No size was asked for, so this is the default.
    CHECK(WindowSize() == Vector2(1280, 720));
    SceneObject& object = NewObject("profile");
    object.Add<SavesAtQuit>();
    CHECK(!QuitRequested());
    RequestQuit();
    RequestQuit();
    CHECK(QuitRequested());
    CHECK(quits == 1);
    CloseWindow();
    UnloadAllScenes();
}
