// What it costs to place 1,000 widgets, to find the one under a finger, to show a screen of 200 and to move things.
// The comparison is a plain loop that adds up the heights of as many rectangles.
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/device/Window.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "engine/ui/text/Text.h"
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <malloc.h>

namespace
{
// Rows of a button with its label, and two texts.
std::string Layout(int rows)
{
    // The outer array stays open here and is closed in the return. Each row but the first brings
    // its own comma, so no rows at all still give valid JSON.
    std::string layout = R"({"anchor": "fill", "VerticalLayout": {"spacing": 4}, "children": [)";
    for (int i = 0; i < rows; ++i)
        layout += fmt::format(R"({}{{"name": "row{}", "HorizontalLayout": {{"spacing": 8}}, "children": [
            {{"name": "go", "style": "button"}}, {{"name": "name", "Text": {{"text": "Driver {}"}}}}]}})", i > 0 ? "," : "", i, i);
    return layout + "]}";
}

// The layout is parsed before the window opens, and the destructor unloads the scenes so that the
// next benchmark does not inherit these objects. `canvas` is a plain pointer into the scene and is
// not freed here.
struct Screen
{
    explicit Screen(int rows) : layout(ReadLayout(Layout(rows), "benchmark"))
    {
        OpenWindow({.headless = true});
        canvas = &NewObject("canvas");
        canvas->Add<Canvas>();
    }
    ~Screen() { UnloadAllScenes(); }

    // The first layout pass happens here, so callers that time UpdateLayouts start from a screen
    // already placed.
    SceneObject& Show()
    {
        SceneObject& screen = Instantiate(*layout, canvas);
        UpdateLayouts();
        return screen;
    }

    std::shared_ptr<const SceneObject> layout;
    SceneObject* canvas;
};

void PlainLoop(benchmark::State& state)
{
    struct Box { Rect rect; float wanted = 40; };
    // Each box is a heap block of its own, so the loop has to follow a thousand pointers.
    std::vector<std::unique_ptr<Box>> boxes(1000);
    for (auto& box : boxes)
        box = std::make_unique<Box>();
    for (auto _ : state)
    {
        float y = 0;
        for (auto& box : boxes)
        {
            box->rect.y = y;
            y += box->wanted;
        }
        benchmark::DoNotOptimize(y);
    }
}

void LayoutsAtRest(benchmark::State& state)
{
    // Four widgets to a row: 250 rows make the 1,000, and 50 rows make the 200 further down.
    Screen screen(250);
    screen.Show();
    for (auto _ : state)
        UpdateLayouts();
}

void LayoutsWithOneChange(benchmark::State& state)
{
    Screen screen(250);
    Text& text = *screen.Show().Find("row17/name")->Get<Text>();
    int count = 0;
    for (auto _ : state)
    {
        // The count rises before use, so each pass sets a text unlike the one before.
        text.SetText(std::to_string(++count));
        UpdateLayouts();
    }
}

void WidgetUnderFinger(benchmark::State& state)
{
    Screen screen(250);
    screen.Show();
    for (auto _ : state)
        benchmark::DoNotOptimize(GraphicAt({1, 1}));
}

void ShowScreenOf200(benchmark::State& state)
{
    Screen screen(50);
    for (auto _ : state)
    {
        SceneObject& shown = screen.Show();
        // Taking the screen down is part of the measured time. Without it the canvas would gain
        // another 50 rows in each pass.
        DestroyNow(shown);
        FreeDestroyed();
    }
}

void ReadLayoutOf200(benchmark::State& state)
{
    const std::string layout = Layout(50);
    for (auto _ : state)
        benchmark::DoNotOptimize(ReadLayout(layout, "benchmark"));
}

void ThousandTweens(benchmark::State& state)
{
    FakeClocks clocks;
    Time::UseClocks(&clocks);
    for (int i = 0; i < 1000; ++i)
        TweenScale(NewObject("moved"), 2, 1).Ease(Ease::OutCubic).ForEver(LoopKind::Yoyo);
    for (auto _ : state)
    {
        // Time moves by 0.01 a pass, however long the pass really takes.
        clocks.Advance(0.01);
        Time::BeginFrame();
        RunTweens();
    }
    // These tweens repeat for ever, so their objects go first and the tweens run once more without
    // them. `clocks` is a local, so Time must let go of it before the function returns.
    UnloadAllScenes();
    RunTweens();
    Time::UseClocks(nullptr);
}

BENCHMARK(PlainLoop);
BENCHMARK(LayoutsAtRest);
BENCHMARK(LayoutsWithOneChange);
BENCHMARK(WidgetUnderFinger);
BENCHMARK(ShowScreenOf200)->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadLayoutOf200)->Unit(benchmark::kMicrosecond);
BENCHMARK(ThousandTweens);
}

int main(int argc, char** argv)
{
    // As the game does: fresh memory pages are slow.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    // Blocks below 32 MiB now come from the heap, which keeps up to 1 GiB of freed memory at its
    // top. Both settings must precede the first large allocations.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
