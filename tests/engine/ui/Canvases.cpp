/*
 * Builds small widget trees on a 64 by 64 screen, renders them and compares the pixels read back
 * with expected colours. TestCanvas opens the screen, lays a black background and unloads the
 * scenes when it goes out of scope. RenderCanvases draws in any case, while RenderCanvasesIfNew
 * returns whether it had something to draw, and the tests of redrawing rest on that difference.
 * Further cases count textures and decodings, or check how a canvas converts between its units and
 * pixels.
 */
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/ui/DrawnPose.h"
#include "engine/ui/Image.h"
#include "engine/ui/LateTexture.h"
#include "engine/ui/Line.h"
#include "engine/ui/Mask.h"
#include "engine/ui/StillCanvases.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/ui/text/Text.h"
#include "engine/render/Screen.h"
#include <set>

namespace
{
constexpr Color white, black{0, 0, 0}, red{1, 0, 0}, green{0, 1, 0};

struct TestCanvas                      // 64 x 64, one unit is one pixel, black
{
    TestCanvas()
    {
        OpenTestScreen();
        canvas.referenceSize = {64, 64};
        // Being the first child, it lies behind whatever a test adds later and gives uncovered
        // pixels a known colour.
        Box(screen, {0, 0, 64, 64}, black);
    }
    ~TestCanvas() { UnloadAllScenes(); }

    // A place from the lower left of the parent.
    template<class T>
    static T& Make(SceneObject& parent, const Rect& place)
    {
        SceneObject& object = NewObject("widget", &parent);
        RectTransform& rect = RectOf(object);
        // With both anchors in the parent's lower left corner, the offsets below are plain
        // distances from it: {10, 10, 40, 40} reaches from 10, 10 to 50, 50.
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetOffsets({place.x, place.y}, {place.XMax(), place.YMax()});
        return object.Add<T>();
    }
    static Image& Box(SceneObject& parent, const Rect& place, Color color)
    {
        Image& box = Make<Image>(parent, place);
        box.SetColor(color);
        return box;
    }

    // Must stay above canvas: members are initialised in the order of their declaration, and
    // canvas is added to this object.
    SceneObject& screen = NewObject("screen");
    Canvas& canvas = screen.Add<Canvas>();
};

// Rows count from the bottom, so in a picture 64 wide the pixel 5, 2 has the index 2 * 64 + 5 =
// 133. The place must lie inside the picture.
Color32 PixelAt(const Picture& picture, int x, int y)
{
    return picture.pixels[size_t(y * picture.width + x)];
}

int CountPixels(const Picture& picture, Color color)
{
    return int(std::ranges::count_if(picture.pixels, [&](Color32 pixel) { return Near(pixel, color); }));
}
}

TEST_CASE("what a canvas shows")
{
    using Screen = SceneObject;
    struct Pixel { int x, y; Color color; };
    const struct { std::string_view name; void (*build)(Screen&); std::vector<Pixel> pixels; } cases[] = {
        {"later siblings in front, children before them", [](Screen& screen)
         {
             Image& first = TestCanvas::Box(screen, {0, 0, 40, 40}, red);
             TestCanvas::Box(first.object(), {10, 10, 40, 40}, green);
             TestCanvas::Box(screen, {30, 30, 30, 30}, white);
         }, {{5, 5, red}, {20, 20, green}, {35, 35, white}}},
        {"groups multiply their opacity", [](Screen& screen)
         {
             Image& outer = TestCanvas::Box(screen, {0, 0, 64, 64}, black);
             outer.object().Add<CanvasGroup>().alpha = 0.5f;
             TestCanvas::Box(outer.object(), {0, 0, 20, 20}, white);
             Image& inner = TestCanvas::Box(outer.object(), {20, 0, 20, 20}, white);
             inner.object().Add<CanvasGroup>().alpha = 0.5f;
             // The parent's 0.5 doesn't count here, so this box stays white. The plain child shows
             // 0.5, the inner group 0.5 * 0.5 = 0.25.
             CanvasGroup& free = TestCanvas::Box(outer.object(), {40, 0, 20, 20}, white).object().Add<CanvasGroup>();
             free.ignoresParents = true;
         }, {{10, 10, {0.5f, 0.5f, 0.5f}}, {30, 10, {0.25f, 0.25f, 0.25f}}, {50, 10, white}}},
        {"a group that ignores its parents still fades in with them", [](Screen& screen)
         {
             Image& card = TestCanvas::Box(screen, {0, 0, 64, 64}, black);
             card.object().Add<CanvasGroup>().alpha = 0.25f;
             // ignoresParents skips the group's 0.25 but not this 0.5, so the white box comes out
             // half grey. Counting both would give 0.125.
             card.object().Add<DrawnPose>().alpha = 0.5f;
             TestCanvas::Box(card.object(), {0, 0, 20, 20}, white).object().Add<CanvasGroup>().ignoresParents = true;
         }, {{10, 10, {0.5f, 0.5f, 0.5f}}}},
        {"a disabled widget still shows its children, an inactive one does not", [](Screen& screen)
         {
             Image& disabled = TestCanvas::Box(screen, {0, 0, 30, 30}, red);
             TestCanvas::Box(disabled.object(), {0, 0, 10, 10}, white);
             // Turns off one component: red is gone at 20, 20, but the child still shows at 5, 5.
             // SetActive below takes the child away too.
             disabled.SetEnabled(false);
             Image& inactive = TestCanvas::Box(screen, {32, 0, 30, 30}, red);
             TestCanvas::Box(inactive.object(), {0, 0, 10, 10}, white);
             inactive.object().SetActive(false);
         }, {{5, 5, white}, {20, 20, black}, {36, 5, black}}},
        {"a mask cuts what lies below it only", [](Screen& screen)
         {
             Image& frame = TestCanvas::Box(screen, {10, 10, 20, 20}, red);
             frame.object().Add<RectMask>();
             // The place counts from the frame's corner at 10, 10, so the box spans 20 to 60 on
             // the screen. The mask cuts it at 30; without it 35, 35 would be white.
             TestCanvas::Box(frame.object(), {10, 10, 40, 40}, white);
             TestCanvas::Box(screen, {40, 40, 10, 10}, green);
         }, {{15, 15, red}, {25, 25, white}, {35, 35, black}, {45, 45, green}}},
        {"a texture masks by its alpha", [](Screen& screen)
         {
             // Two texels, opaque on the left and transparent on the right. Stretched over 64
             // pixels they meet at 32, and the point filter keeps that edge hard.
             const Color32 half[] = {{255, 255, 255, 255}, {255, 255, 255, 0}};
             SceneObject& frame = TestCanvas::Make<CanvasGroup>(screen, {0, 0, 64, 64}).object();
             frame.Add<TextureMask>().texture = std::make_shared<Texture>(2, 1, TextureOptions{.filter = TextureFilter::Point}, std::as_bytes(std::span(half)));
             TestCanvas::Box(frame, {0, 0, 64, 64}, white);
         }, {{10, 30, white}, {50, 30, black}}},
        {"a turned and scaled subtree", [](Screen& screen)
         {
             Image& bar = TestCanvas::Box(screen, {12, 27, 40, 10}, red);
             TestCanvas::Box(bar.object(), {0, 0, 10, 10}, white);
             // The bar turns about its middle, 32, 32. Scaled to a length of 60 it stands from 2
             // to 62, and its left end with the white child comes to lie at the bottom.
             bar.transform().SetLocalRotation(Euler(0, 0, 90));
             bar.transform().SetLocalScale({1.5f, 1, 1});
         }, {{32, 58, red}, {32, 6, white}, {15, 32, black}}},
        {"a quarter, clockwise from the top", [](Screen& screen)
         {
             Image& pie = TestCanvas::Box(screen, {0, 0, 64, 64}, white);
             pie.kind = ImageKind::Filled;
             pie.fillMethod = FillMethod::Radial;
             pie.SetFillAmount(0.25f);
         }, {{40, 60, white}, {60, 36, white}, {60, 28, black}, {28, 60, black}}},
        {"three quarters, the other way, from the right", [](Screen& screen)
         {
             Image& pie = TestCanvas::Box(screen, {0, 0, 64, 64}, white);
             pie.kind = ImageKind::Filled;
             pie.fillMethod = FillMethod::Radial;
             pie.fillStart = -180;
             pie.SetFillAmount(0.75f);
         }, {{50, 50, white}, {10, 50, white}, {10, 10, white}, {50, 10, black}}},
        {"half a dial that is half full", [](Screen& screen)
         {
             Image& dial = TestCanvas::Box(screen, {0, 0, 64, 64}, white);
             dial.kind = ImageKind::Filled;
             dial.fillMethod = FillMethod::Radial;
             dial.fillStart = -90;
             dial.fillSpan = 180;
             // The amount is a share of fillSpan, not of a full turn: half of 180 degrees fills
             // 90, from the left up to the top.
             dial.SetFillAmount(0.5f);
         }, {{10, 50, white}, {50, 50, black}, {10, 10, black}}},
        {"a bar fills from the right", [](Screen& screen)
         {
             Image& bar = TestCanvas::Box(screen, {0, 0, 60, 64}, white);
             bar.kind = ImageKind::Filled;
             // Here the start names an end of the bar, not an angle. Half of 60 is filled, so
             // white begins at x = 30, between the two checked pixels.
             bar.fillStart = 1;
             bar.SetFillAmount(0.5f);
         }, {{28, 30, black}, {32, 30, white}}},
        {"corners are cut", [](Screen& screen) { TestCanvas::Box(screen, {0, 0, 64, 64}, white).corner = 20; },
         {{2, 2, black}, {61, 61, black}, {12, 12, white}, {2, 32, white}}},
        {"a sliced picture keeps its border", [](Screen& screen)
         {
             std::vector<Color32> pixels(6 * 6, Color32(255, 0, 0));
             // Paints the inner 4 by 4 texels green inside a red rim: i = 5 gives row 2, column 2,
             // index 14.
             for (int i = 0; i < 16; ++i)
                 pixels[size_t((1 + i / 4) * 6 + 1 + i % 4)] = Color32(0, 255, 0);
             Image& frame = TestCanvas::Box(screen, {0, 0, 64, 64}, white);
             Sprite sprite{.texture = std::make_shared<Texture>(6, 6, TextureOptions{.filter = TextureFilter::Point}, std::as_bytes(std::span(pixels))),
                           .part = {0, 0, 6, 6}, .border = {1, 1, 1, 1}};
             frame.sprite = std::make_shared<const Sprite>(sprite);
             // Slicing keeps the rim one pixel wide, so 1, 1 is green already. Plain stretching
             // would widen it to 64 / 6, over ten pixels.
             frame.kind = ImageKind::Sliced;
         }, {{0, 0, red}, {0, 40, red}, {63, 20, red}, {1, 1, green}, {62, 62, green}}},
        {"a line through points", [](Screen& screen)
         {
             Line& line = TestCanvas::Make<Line>(screen, {0, 0, 64, 64});
             line.SetWidth(4);
             // On the screen these are 12, 12, then 12, 52, then 52, 52. The middle stays black
             // because the path is stroked, not filled.
             line.SetPoints({{-20, -20}, {-20, 20}, {20, 20}});   // from the middle of its rectangle
         }, {{12, 32, white}, {32, 52, white}, {32, 32, black}}},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        TestCanvas test;
        c.build(test.screen);
        RenderCanvases();
        const Picture picture = ReadScreen();
        for (const Pixel& pixel : c.pixels)
        {
            const Color32 found = PixelAt(picture, pixel.x, pixel.y);
            INFO(fmt::format("{}, {}: {}", pixel.x, pixel.y, ToText(found)));
            CHECK(Near(found, pixel.color));
        }
    }
}

namespace
{
// Counts how often Draw runs. ShowNews reports a change without altering a property.
class CountingWidget : public Graphic
{
public:
    int drawn = 0;
    void Draw(Painter& painter) override
    {
        ++drawn;
        painter.AddQuad(nullptr, rectTransform().rect(), {}, color());
    }
    void ShowNews() { Changed(); }
};
}

TEST_CASE("a widget is drawn anew when something has changed, and only then")
{
    TestCanvas test;
    CanvasGroup& group = TestCanvas::Make<CanvasGroup>(test.screen, {0, 0, 64, 64});
    CountingWidget& widget = TestCanvas::Make<CountingWidget>(group.object(), {0, 0, 10, 10});
    const auto drawn = [&]
    {
        widget.drawn = 0;
        RenderCanvases();
        return widget.drawn;
    };
    RenderCanvases();
    CHECK(drawn() == 0);
    widget.SetColor(red);
    CHECK(drawn() == 1);
    widget.rectTransform().SetSizeDelta({20, 20});
    CHECK(drawn() == 1);
    group.transform().SetLocalScale({2, 2, 1});
    CHECK(drawn() == 1);
    // A public field has no setter to report the change, so rendering has to find the new value
    // itself.
    group.alpha = 0.5f;
    CHECK(drawn() == 1);
    widget.ShowNews();
    CHECK(drawn() == 1);
    CHECK(drawn() == 0);
    // The original has nothing new at this point, but its copy has not been drawn yet. The count
    // may come along with the copy, hence the reset.
    CountingWidget& copy = Instantiate(widget, &test.screen);
    copy.drawn = 0;
    RenderCanvases();
    CHECK(copy.drawn == 1);
}

TEST_CASE("what the screen shows already is not drawn again")
{
    TestCanvas test;
    Image& image = TestCanvas::Box(test.screen, {0, 0, 64, 64}, white);
    RenderCanvasesIfNew();
    CHECK_FALSE(RenderCanvasesIfNew());
    image.SetColor(red);
    CHECK(RenderCanvasesIfNew());
    CHECK(Near(PixelAt(ReadScreen(), 32, 32), red));
    image.sprite = std::make_shared<Sprite>(Sprite{.texture = std::make_shared<Texture>(2, 2), .part = {0, 0, 2, 2}});
    RenderCanvasesIfNew();
    CHECK_FALSE(RenderCanvasesIfNew());
    const std::vector<Color32> pixels(4, Color32(0, 255, 0));
    // Neither the widget nor its sprite changes here, so the news has to come from the texture.
    // The cast is allowed because make_shared created a Texture that isn't const.
    std::const_pointer_cast<Texture>(image.sprite->texture)->Replace(std::as_bytes(std::span(pixels)));
    CHECK(RenderCanvasesIfNew());          // same shapes, another picture in them
    RenderCanvases();                      // a fade, say, was drawn over this one
    CHECK(RenderCanvasesIfNew());
}

TEST_CASE("where only a part is drawn anew, the screen looks as if all of it were")
{
    TestCanvas test;
    TestCanvas::Box(test.screen, {4, 4, 50, 50}, {1, 1, 1, 0.5f});             // drawn twice it would be brighter
    Image& moving = TestCanvas::Box(test.screen, {10, 10, 12, 12}, red);
    TestCanvas::Box(test.screen, {16, 16, 30, 10}, {0, 1, 0, 0.5f});
    // A colour that no widget has. Copied over the screen before a step, it would show wherever
    // the partial drawing counted on the previous picture still being there.
    const Texture lost(1, 1, {}, std::as_bytes(std::span<const Color32>({Color32(9, 9, 99)})));
    // The fractions put the edges of the box between pixels, where a redrawn part that is cut too
    // tightly would show.
    const float places[] = {12.5f, 20, 33.3f, 40};
    RenderCanvasesIfNew();
    std::vector<Picture> inParts;
    for (const float x : places)
    {
        CopyPicture(lost, nullptr);        // nobody keeps what was shown
        moving.rectTransform().SetAnchoredPosition({x, 16});
        CHECK(RenderCanvasesIfNew());
        inParts.push_back(ReadScreen());
        CHECK_FALSE(RenderCanvasesIfNew());
    }
    for (size_t i = 0; i < inParts.size(); ++i)
    {
        moving.rectTransform().SetAnchoredPosition({places[i], 16});
        RenderCanvases();
        // Compared exactly, without Near, so even a slight difference in one pixel fails.
        CHECK(inParts[i].pixels == ReadScreen().pixels);
    }
}

TEST_CASE("a picture of a closed screen gives back its memory, and comes back with the screen")
{
    TestCanvas test;
    std::atomic<int> decoded = 0;
    const auto decode = [&] { ++decoded; return Picture{200, 200, std::vector(200 * 200, Color32(255, 0, 0))}; };
    Image& image = TestCanvas::Box(test.screen, {0, 0, 64, 64}, white);
    image.sprite = std::make_shared<Sprite>(Sprite{.texture = std::make_shared<LateTexture>(200, 200, TextureOptions(), decode), .part = {0, 0, 200, 200}});
    const auto drawAfterSceneChange = [&](bool isShown)
    {
        image.object().SetActive(isShown);
        for (int frame = 0; frame < 2; ++frame)
        {
            Time::BeginFrame();
            RenderCanvases();
        }
        // A shown picture must survive this, so decoded stays at 1 through the first two calls. A
        // hidden one is dropped, and decoded again when it returns.
        ForgetUnusedResources();
        // Renders once more, so that the pixel shows the state after the memory was given back.
        RenderCanvases();
        return PixelAt(ReadScreen(), 32, 32);
    };
    CHECK(Near(drawAfterSceneChange(true), red));
    CHECK(Near(drawAfterSceneChange(true), red));
    CHECK(decoded == 1);
    CHECK(Near(drawAfterSceneChange(false), black));
    CHECK(Near(drawAfterSceneChange(true), red));
    CHECK(decoded == 2);
}

TEST_CASE("texts and images notice that their public fields have changed")
{
    TestCanvas test;
    Image& image = TestCanvas::Box(test.screen, {0, 0, 64, 64}, white);
    Text& text = TestCanvas::Make<Text>(test.screen, {0, 0, 64, 64});
    text.SetText("HE");
    text.SetColor(red);
    text.fontSize = 20;
    RenderCanvases();
    const Picture before = ReadScreen();
    CHECK(Near(PixelAt(before, 2, 62), white));
    CHECK(CountPixels(before, red) > 20);
    image.corner = 32;
    text.fontSize = 50;
    // Measuring meets the new font size before drawing does, and must not use up the change that
    // drawing has yet to notice.
    text.PreferredSize();              // a layout may ask before it is drawn
    RenderCanvases();
    const Picture after = ReadScreen();
    CHECK(Near(PixelAt(after, 2, 62), black));
    // Letters 2.5 times as large cover about 6.25 times the area. Asking for 3 leaves room for
    // smoothed edges and for what doesn't fit.
    CHECK(CountPixels(after, red) > 3 * CountPixels(before, red));
}

TEST_CASE("texts stay when the glyphs' texture is full")
{
    TestCanvas test;
    Text& text = TestCanvas::Make<Text>(test.screen, {0, 0, 64, 64});
    text.SetText("HE");
    RenderCanvases();
    const int expected = CountPixels(ReadScreen(), white);
    CHECK(expected > 20);
    // Holding this pointer keeps the old texture alive, so no later one can get its address and
    // pass for the same texture in the loop below.
    const auto before = GlyphAtlas::Get().texture();
    const GlyphShape shape = ShapeText("W", {}).glyphs[0].shape;
    // Asks for a larger and larger W until the atlas has moved on to another texture.
    for (float size = 100; GlyphAtlas::Get().texture() == before; ++size)
        GlyphAtlas::Get().Find(shape, size);
    for (int frame = 0; frame < 2; ++frame)
    {
        RenderCanvases();
        CHECK(CountPixels(ReadScreen(), white) == expected);
    }
}

TEST_CASE("a text that no window can hold takes only so much memory")
{
    TestCanvas test;
    const GlyphShape shape = ShapeText("W", {}).glyphs[0].shape;
    // Keeps the textures alive, so that their addresses stay distinct and the count is true: 400
    // sizes may use no more than 5 of them.
    std::set<std::shared_ptr<const Texture>> textures;
    for (float size = 300; size < 400; size += 0.25f)
    {
        GlyphAtlas::Get().Find(shape, size);
        textures.insert(GlyphAtlas::Get().texture());
    }
    CHECK(textures.size() <= 5);
}

TEST_CASE("a canvas fits every window")
{
    // Against 1920 x 1080, match 0 lets the width decide and 1 the height; between them the ratios
    // mix as powers. 3840 x 1080 has the ratios 2 and 1, so 0.5 gives the root of 2. The canvas
    // size is the window divided by that.
    const struct { Vector2 window; float match; float pixelsPerUnit; Vector2 size; } cases[] = {
        {{1280, 720}, 0.5f, 2.0f / 3, {1920, 1080}},
        {{1440, 1080}, 1, 1, {1440, 1080}},
        {{1440, 1080}, 0, 0.75f, {1920, 1440}},
        {{2400, 1080}, 1, 1, {2400, 1080}},
        {{3840, 1080}, 0.5f, std::sqrt(2.0f), {3840 / std::sqrt(2.0f), 1080 / std::sqrt(2.0f)}},
    };
    for (const auto& c : cases)
    {
        INFO(fmt::format("{} x {}, match {}", c.window.x, c.window.y, c.match));
        SceneObject& screen = NewObject("screen");
        Canvas& canvas = screen.Add<Canvas>();
        canvas.match = c.match;
        // The texture gives the size to fit, so no window has to be opened or resized.
        canvas.target = std::make_shared<RenderTexture>(int(c.window.x), int(c.window.y));
        canvas.Fit();
        CHECK(canvas.PixelsPerUnit() == doctest::Approx(c.pixelsPerUnit));
        CHECK(Distance(RectOf(canvas).size(), c.size) < 0.1f);
        const Vector3 upperRight = RectOf(canvas).WorldCorners()[2];
        CHECK(Distance(canvas.ToPixels(upperRight), c.window) < 0.1f);
        CHECK(Distance(canvas.FromPixels(c.window), upperRight) < 0.1f);
        UnloadAllScenes();
    }
}

TEST_CASE("a canvas in the world is seen through the camera")
{
    TestCanvas test;
    SceneObject& camera = NewObject("camera");
    camera.Add<Camera>().fieldOfView = 90;
    SceneObject& sign = NewObject("sign");
    Canvas& canvas = sign.Add<Canvas>();
    canvas.inWorld = true;
    RectOf(sign).SetSizeDelta({2, 2});                       // metres
    // At 90 degrees the camera sees 2 * 4 * tan 45 = 8 metres on 64 pixels, 8 pixels to the metre.
    // The sign covers 24 to 40, its red quarter 32 to 40.
    sign.transform().SetPosition({0, 0, 4});                 // the picture is 8 m high there
    TestCanvas::Box(sign, {0, 0, 2, 2}, white);
    TestCanvas::Box(sign, {1, 1, 1, 1}, red);
    test.screen.SetActive(false);
    // With the screen's own canvas switched off, nothing paints a background, so black is copied
    // over what was there.
    CopyPicture(Texture(1, 1, {}, std::as_bytes(std::span<const Color32>({Color32(0, 0, 0)}))), nullptr);
    RenderCanvases();
    const Picture picture = ReadScreen();
    CHECK(Near(PixelAt(picture, 26, 26), white));
    CHECK(Near(PixelAt(picture, 36, 36), red));
    CHECK(Near(PixelAt(picture, 20, 32), black));
    CHECK(Distance(canvas.FromPixels(canvas.ToPixels({0.5f, -0.5f, 4})), Vector3(0.5f, -0.5f, 4)) < 0.01f);
    sign.transform().SetPosition({0, 0, -4});                // behind it: not turned round into view
    // Without this the sign from the render before would still be on the screen and fail the
    // check.
    CopyPicture(Texture(1, 1, {}, std::as_bytes(std::span<const Color32>({Color32(0, 0, 0)}))), nullptr);
    RenderCanvases();
    CHECK(Near(PixelAt(ReadScreen(), 32, 32), black));
}
