// What a frame of 1,000 widgets costs, half of them texts: with one change, with all of them changed, and moved.
// The comparison is a plain loop that only copies the triangles of such a screen.
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include <benchmark/benchmark.h>
#include <fmt/format.h>

namespace
{
constexpr int rows = 500;                                    // a panel and a text each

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
            rect.SetAnchoredPosition({float(i % 10) * 190 - 855, float(i / 10) * 20 - 490});
            panel.Add<Image>().SetColor({0.1f, 0.1f, 0.1f, 0.7f});
            SceneObject& label = NewObject("label", &panel);
            RectOf(label).Fill();
            Text& text = label.Add<Text>();
            text.fontSize = 16;
            text.SetText(fmt::format("Driver {} +{}", i, i * 7 % 100));
            texts.push_back(&text);
        }
        RenderCanvases();
    }
    ~Screen()
    {
        UnloadAllScenes();
        StopGraphics();
        CloseWindow();
    }

    SceneObject* list = nullptr;
    std::vector<Text*> texts;
};

void OneTextChanges(benchmark::State& state)
{
    Screen screen;
    int count = 0;
    for (auto _ : state)
    {
        screen.texts[17]->SetText(std::to_string(++count % 1000));
        RenderCanvases();
    }
}

void AllTextsChange(benchmark::State& state)
{
    Screen screen;
    int count = 0;
    for (auto _ : state)
    {
        ++count;
        for (Text* text : screen.texts)
            text->SetText(std::to_string(100000 + ++count % 1000));
        RenderCanvases();
    }
}

void AllMove(benchmark::State& state)
{
    Screen screen;
    float y = 0;
    for (auto _ : state)
    {
        RectOf(*screen.list).SetAnchoredPosition({0, y = 1 - y});
        RenderCanvases();
    }
}

void OneTextChangesAndIsShown(benchmark::State& state)       // the processor draws the picture, too
{
    Screen screen(GraphicsBackend::OpenGL);
    int count = 0;
    for (auto _ : state)
    {
        screen.texts[17]->SetText(std::to_string(++count % 1000));
        RenderCanvases();
        ShowPicture();
    }
}

void NewGlyph(benchmark::State& state)                       // the first time that a letter is seen at a size
{
    Screen screen(GraphicsBackend::OpenGL);
    const GlyphShape shape = ShapeText("g", {}).glyphs[0].shape;
    int count = 0;
    for (auto _ : state)
        GlyphAtlas::Get().Find(shape, 16 + float(++count % 160) / 16, float(count / 160 % 4) / 4, float(count / 640) / 16);
}

void PlainCopy(benchmark::State& state)
{
    const size_t quads = rows * 14;
    const std::vector<UiVertex> vertices(quads * 4);
    const std::vector<uint32_t> indices(quads * 6);
    for (auto _ : state)
    {
        std::vector<UiVertex> picture;
        std::vector<uint32_t> order;
        for (size_t i = 0; i < rows; ++i)
        {
            picture.insert(picture.end(), vertices.begin(), vertices.begin() + 14 * 4);
            order.insert(order.end(), indices.begin(), indices.begin() + 14 * 6);
        }
        benchmark::DoNotOptimize(picture.data());
        benchmark::DoNotOptimize(order.data());
    }
}
}

BENCHMARK(OneTextChanges)->Unit(benchmark::kMicrosecond);
BENCHMARK(AllTextsChange)->Unit(benchmark::kMicrosecond);
BENCHMARK(AllMove)->Unit(benchmark::kMicrosecond);
BENCHMARK(PlainCopy)->Unit(benchmark::kMicrosecond);
BENCHMARK(NewGlyph)->Unit(benchmark::kMicrosecond)->Iterations(5000);
BENCHMARK(OneTextChangesAndIsShown)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
