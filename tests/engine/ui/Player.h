/*
 * Runs the engine by hand, one frame at a time on a fake clock, so that tests get the same times
 * on each run. Touches and written text are fed as input events and followed by a frame, which
 * takes them through touches, the loop and the layouts; when the call returns, their effect can be
 * checked. A press on a control that is not ready yet first lets time pass, unless isHasty is set.
 */
#pragma once
// A screen of 1920 x 1080 without a window, and someone who uses it with fingers, mouse and keys.
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"

struct Player
{
    using Kind = InputEvent::Kind;

    FakeClocks clocks;
    std::string log;
    // Declared after log, so it is destroyed first, while the string it appends to still exists.
    Subscription logged = Logged().Subscribe([this](LogLevel, std::string_view text) { (log += text) += '\n'; });
    Canvas* canvas;
    bool isHasty = false;                              // presses without a look, as in a double click

    Player()
    {
        Time::UseClocks(&clocks);
        OpenWindow({.width = 1920, .height = 1080, .headless = true});
        canvas = &NewObject("canvas").Add<Canvas>();
        Frame();
    }
    // Input and touches outlive the fixture, so they run on without scenes until nothing is left
    // for the next test. The clocks are a member and are given back before they are destroyed.
    ~Player()
    {
        UnloadAllScenes();
        BeginInputFrame();
        BeginInputFrame();
        RunTouches();
        Time::UseClocks(nullptr);
    }

    // Layouts come last, so places are up to date when this returns, and a touch meets the widgets
    // where the frame before has put them.
    void Frame(double seconds = 0.02)
    {
        clocks.Advance(seconds);
        BeginInputFrame();
        RunTouches();
        RunFrame();
        UpdateLayouts();
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
            Frame();
    }

    // The layout has to be valid, as the result of ReadLayout is not checked. Earlier screens stay
    // on the canvas.
    SceneObject& Show(std::string_view layout)
    {
        SceneObject& screen = Instantiate(*ReadLayout(layout, "test"), &canvas->object());
        Frame();
        return screen;
    }

    Vector2 PlaceOf(const SceneObject& widget) const   // pixels; of its middle
    {
        const RectTransform& rect = *widget.Get<RectTransform>();
        return canvas->ToPixels(rect.transform().PointToWorld({rect.rect().Center(), 0}));
    }

    void LookAt(const SceneObject* widget)             // what is new takes no press at first
    {
        const Selectable* control = widget ? widget->GetInParents<Selectable>() : nullptr;
        if (control && !control->IsReady() && !isHasty)
        {
            Frame(0.8);
            Frame();
        }
    }
    void LookAtFocus()
    {
        if (!isHasty)
            Frame();                                   // it may only now come there
        LookAt(Focus::Get());
    }

    void Press(Vector2 place, int finger = 0)
    {
        const Graphic* graphic = GraphicAt(place);
        LookAt(graphic ? &graphic->object() : nullptr);
        FeedInput({.kind = Kind::FingerDown, .device = finger, .value = place});
        Frame();
    }
    void Move(Vector2 place, int finger = 0)
    {
        FeedInput({.kind = Kind::FingerMove, .device = finger, .value = place});
        Frame();
    }
    void Release(Vector2 place, int finger = 0)
    {
        FeedInput({.kind = Kind::FingerUp, .device = finger, .value = place});
        Frame();
    }
    void Tap(Vector2 place, int finger = 0)
    {
        Press(place, finger);
        Release(place, finger);
    }
    void Tap(const SceneObject& widget) { Tap(PlaceOf(widget)); }
    // The number of frames sets the speed: 100 pixels in 5 frames are 20 for each 0.02 seconds.
    // The last move lands on the goal itself.
    void Drag(Vector2 from, Vector2 to, int frames = 10)
    {
        Press(from);
        for (int i = 1; i <= frames; ++i)
            Move(from + (to - from) * (float(i) / float(frames)));
        Release(to);
    }

    // Neither this nor LetGo runs a frame, so several keys can change in the same one.
    void Hold(const char* key) { FeedInput({.kind = Kind::Key, .control = key, .value = {1, 0}}); }
    void LetGo(const char* key) { FeedInput({.kind = Kind::Key, .control = key}); }
    void Type(const char* key)
    {
        if (std::string_view(key) == "enter" || std::string_view(key) == "space")
            LookAtFocus();
        Hold(key);
        Frame();
        LetGo(key);
        Frame();
    }
    void Write(const char* text)
    {
        FeedInput({.kind = Kind::Text, .control = text});
        Frame();
    }
};
