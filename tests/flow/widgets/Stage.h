#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Player.h"
#include <doctest/doctest.h>

// Widgets come from layouts, as on a real screen, and no layout may have a mistake.
struct WidgetStage : Player
{
    Ref<SceneObject> screen;

    void Open(std::string_view layout)
    {
        screen = Show(layout);
        REQUIRE(log == "");
    }
    void Pass(float seconds) { Frames(int(seconds / 0.02f + 0.5f)); }

    SceneObject& At(std::string_view path) const
    {
        SceneObject* found = path.empty() ? screen.get() : screen->Find(path);
        REQUIRE(found);
        return *found;
    }
    template<class T>
    T& The(std::string_view path = {}) const
    {
        T* found = At(path).Get<T>();
        REQUIRE(found);
        return *found;
    }
    bool IsShown(std::string_view path) const { return At(path).activeInHierarchy(); }
};
