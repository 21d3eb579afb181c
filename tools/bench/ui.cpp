// What a frame of 1,000 widgets costs, half of them texts: with one change, with all of them changed, and moved.
// The comparison is a plain loop that copies the triangles of such a screen.
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/ui/text/Text.h"
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <malloc.h>

namespace
{
constexpr int rows = 500;                                    // a panel and a text each

// Each benchmark builds its own screen before its timed loop, and the destructor takes everything
// down again, so that the next can open its window and start its graphics anew.
struct Screen
{
    explicit Screen(GraphicsBackend backend = GraphicsBackend::None)
    {
        OpenWindow({.width = 1280, .height = 720, .offscreen = backend == GraphicsBackend::OpenGL, .headless = backend == GraphicsBackend::None});
        StartGraphics(backend);
        SceneObject& screen = NewObject("screen");
        screen.Add<Canvas>();
        list = &NewObject("list", &screen);
        RectOf(*list);
        for (int i = 0; i < rows; ++i)
        {
            SceneObject& panel = NewObject("row", list);
            RectTransform& rect = RectOf(panel);
            rect.SetSizeDelta({180, 18});
            // Ten columns 190 apart and fifty rows 20 apart, centred on zero: x runs from -855 to
            // 855 and y from -490 to 490. For i = 23 the column is 3 and the row 2, which gives
            // (-285, -450).
            rect.SetAnchoredPosition({float(i % 10) * 190 - 855, float(i / 10) * 20 - 490});
            panel.Add<Image>().SetColor({0.1f, 0.1f, 0.1f, 0.7f});
            SceneObject& label = NewObject("label", &panel);
            RectOf(label).Fill();
            Text& text = label.Add<Text>();
            text.fontSize = 16;
            text.SetText(fmt::format("Driver {} +{}", i, i * 7 % 100));
            texts.push_back(&text);
        }
        // The first pass has to handle all widgets, so it happens here and not in the first timed
        // frame.
        RenderCanvases();
    }
    ~Screen()
    {
        // Taken down in the reverse order of the constructor. The pointers in texts and list do
        // not own their objects and must not be used after this.
        UnloadAllScenes();
        StopGraphics();
        CloseWindow();
    }

    SceneObject* list = nullptr;
    std::vector<Text*> texts;
};

double plainTime = 0;                                        // seconds, of PlainCopy

// Repeats the frame and says how many times a plain copy it takes.
template<class Frame>
double Measure(benchmark::State& state, Frame frame)
{
    // The clock is read around the whole loop, so the result is the mean of one frame in seconds,
    // the unit of plainTime.
    const double begin = Time::RealTime();
    for (auto _ : state)
        frame();
    const double time = (Time::RealTime() - begin) / double(state.iterations());
    // With 20 µs for the plain copy, a frame of 50 µs shows 2.5. If PlainCopy was filtered out,
    // plainTime is still 0 and the counter is left out.
    if (plainTime > 0)
        state.counters["times a plain copy"] = time / plainTime;
    return time;
}

void PlainCopy(benchmark::State& state)
{
    constexpr size_t quads = 14;                             // of a row
    const std::vector<UiVertex> vertices(quads * 4);
    const std::vector<uint32_t> indices(quads * 6);
    // The library may call this function several times while it looks for an iteration count.
    // Without the zero, a later call would be compared with an earlier one of its own.
    plainTime = 0;
    plainTime = Measure(state, [&]
    {
        // Both vectors start empty in each frame and nothing is reserved, so growing to 28,000
        // vertices and 42,000 indices is part of the yardstick.
        std::vector<UiVertex> picture;
        std::vector<uint32_t> order;
        for (size_t i = 0; i < rows; ++i)
        {
            picture.insert(picture.end(), vertices.begin(), vertices.end());
            order.insert(order.end(), indices.begin(), indices.end());
        }
        benchmark::DoNotOptimize(picture.data());
        benchmark::DoNotOptimize(order.data());
    });
}

void OneTextChanges(benchmark::State& state)
{
    Screen screen;
    Measure(state, [&, count = 0]() mutable
    {
        // The number differs from that of the frame before, so the text really changes each time.
        screen.texts[17]->SetText(std::to_string(++count % 1000));
        RenderCanvases();
    });
}

void AllTextsChange(benchmark::State& state)
{
    Screen screen;
    Measure(state, [&, count = 0]() mutable
    {
        for (Text* text : screen.texts)
            text->SetText(std::to_string(100000 + ++count % 1000));
        RenderCanvases();
    });
}

void AllMove(benchmark::State& state)
{
    Screen screen;
    Measure(state, [&, y = 0.0f]() mutable
    {
        // The list switches between 1 and 0, so it moves in every frame without drifting away;
        // only the parent is touched, not the rows.
        y = 1 - y;
        RectOf(*screen.list).SetAnchoredPosition({0, y});
        RenderCanvases();
    });
}

void NewGlyph(benchmark::State& state)                       // the first time that a letter is seen at a size
{
    Screen screen(GraphicsBackend::OpenGL);
    const GlyphShape shape = ShapeText("g", {}).glyphs[0].shape;
    float size = 10;
    for (auto _ : state)
        GlyphAtlas::Get().Find(shape, size += 1.0f / 16);
}

void OneTextChangesAndIsShown(benchmark::State& state)       // the processor draws the picture, too
{
    Screen screen(GraphicsBackend::OpenGL);
    Measure(state, [&, count = 0]() mutable
    {
        screen.texts[17]->SetText(std::to_string(++count % 1000));
        RenderCanvases();
        ShowPicture();
    });
}
}

BENCHMARK(PlainCopy)->Unit(benchmark::kMicrosecond);         // first: the others compare with it
BENCHMARK(OneTextChanges)->Unit(benchmark::kMicrosecond);
BENCHMARK(AllTextsChange)->Unit(benchmark::kMicrosecond);
BENCHMARK(AllMove)->Unit(benchmark::kMicrosecond);
// The count is fixed because the size grows with each round: 800 steps of 1/16 lead from 10 to 60.
BENCHMARK(NewGlyph)->Unit(benchmark::kMicrosecond)->Iterations(800);
BENCHMARK(OneTextChangesAndIsShown)->Unit(benchmark::kMicrosecond);

int main(int argc, char** argv)
{
    // Written out in place of BENCHMARK_MAIN, since malloc must be set up before anything is
    // measured. Blocks below 32 MiB now come from the heap, and its free end is kept up to 1 GiB.
    // Otherwise large vectors, such as the 168,000 bytes of indices in PlainCopy, could be mapped
    // and returned to the system again and again, and page faults would blur the times.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
