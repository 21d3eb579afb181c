// Pictures of texts, icons and panels at several window sizes, to look at: sharp? level? nothing cut off?
//     pictures_ui <folder>
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/ui/Image.h"
#include "engine/ui/Line.h"
#include "engine/ui/Mask.h"
#include "engine/ui/text/Text.h"
#include <fmt/format.h>

namespace
{
constexpr Color amber{1, 0.7f, 0.15f}, panelColor{0.04f, 0.045f, 0.06f, 0.7f}, white, grey{0.62f, 0.65f, 0.7f};

struct Place                           // units from the anchor: the screen's corner, edge or middle it keeps to
{
    Vector2 anchor, position, size;
};

// Both anchors and the pivot are the same point, so a widget hangs by the corner, edge or middle
// that it keeps to, and its size does not depend on the parent's. With topRight, {-32, -32} and
// {480, 64} its upper right corner is 32 units in from the screen's, and its left side 512 units
// from the right edge.
template<class T>
T& Make(SceneObject& parent, const char* name, const Place& place)
{
    SceneObject& object = NewObject(name, &parent);
    RectTransform& rect = RectOf(object);
    rect.SetAnchors(place.anchor, place.anchor);
    rect.SetPivot(place.anchor);
    rect.SetSizeDelta(place.size);
    rect.SetAnchoredPosition(place.position);
    return object.Add<T>();
}

Image& Panel(SceneObject& parent, const Place& place)
{
    Image& panel = Make<Image>(parent, "panel", place);
    panel.SetColor(panelColor);
    panel.corner = 16;
    panel.shadow = 24;
    return panel;
}

Text& Label(SceneObject& parent, const Place& place, std::string_view text, float size, Color color = white, bool bold = false)
{
    Text& label = Make<Text>(parent, "text", place);
    label.SetText(text);
    label.SetColor(color);
    label.fontSize = size;
    label.bold = bold;
    return label;
}

// A name without a sprite still gives an image of the right size in the default colour, so one
// lost icon does not stop the pictures. Otherwise the sprite brings its own colour along.
Image& Icon(SceneObject& parent, const Place& place, const std::string& name)
{
    Image& icon = Make<Image>(parent, name.c_str(), place);
    icon.sprite = LoadResource<Sprite>("Icons/" + name);
    if (icon.sprite)
        icon.SetColor(icon.sprite->color);
    return icon;
}

constexpr Vector2 topLeft{0, 1}, topRight{1, 1}, bottomLeft{0, 0}, bottomRight{1, 0}, middle{0.5f, 0.5f}, top{0.5f, 1};

void MakeBackground(SceneObject& screen)
{
    // The place is empty because Fill stretches the image over the whole screen right after.
    Image& sky = Make<Image>(screen, "sky", {middle, {}, {}});
    sky.rectTransform().Fill();
    sky.SetColor({0.72f, 0.55f, 0.38f});
    Image& ground = Make<Image>(screen, "ground", {bottomLeft, {}, {}});
    // Spread anchors replace the single point that Make has set: the ground takes the full width
    // and the lower 45% of the height at every window size. The zero offsets put its edges exactly
    // on the anchors.
    ground.rectTransform().SetAnchors({0, 0}, {1, 0.45f});
    ground.rectTransform().SetOffsets({0, 0}, {0, 0});
    ground.SetColor({0.35f, 0.33f, 0.3f});
}

void MakeTopBar(SceneObject& screen)
{
    SceneObject& money = Panel(screen, {topRight, {-32, -32}, {480, 64}}).object();
    Text& text = Label(money, {middle, {}, {440, 64}}, "<sprite name=\"coin\"> 1 284 500   <sprite name=\"gold\"> 320   <sprite name=\"fuel\"> 5/8", 28);
    text.align = TextAlign::Center;
    Label(screen, {topLeft, {32, -32}, {600, 40}}, "CHAPTER 3 — ТЕХАС — GRÖSSE", 24, grey, true);
    Label(screen, {topLeft, {32, -72}, {700, 72}}, "Ночной заезд Äquator", 56, white, true);
}

void MakeCards(SceneObject& screen)
{
    const struct { const char* title; const char* text; } cards[] = {
        {"Head start", "Finish <color=#ffb326><b>first</b></color> and win <sprite name=\"coin\"> <b>12 000</b>. Hold nitro <sprite name=\"nitro\"> on the long straight — the police wait after the bridge."},
        {"Ёлки! Щит и йод", "Приезжайте <color=#ffb326><b>первым</b></color> и получите <sprite name=\"coin\"> <b>12 000</b>. Берегите нитро <sprite name=\"nitro\"> для длинной прямой — за мостом ждёт полиция."},
        {"Überholmanöver", "Werden Sie <color=#ffb326><b>Erster</b></color> und gewinnen Sie <sprite name=\"coin\"> <b>12 000</b>. Höchst\u00ADgeschwindigkeits\u00ADbegrenzungen gelten für Übermütige nicht."},
    };
    // The cards are 400 wide and their middles 424 apart, at -424, 0 and 424. That leaves gaps of
    // 24 and makes the row 1248 wide, as wide as the icon panel below.
    float x = -424;
    for (const auto& card : cards)
    {
        Image& panel = Panel(screen, {middle, {x, 20}, {400, 330}});
        panel.border = 2;
        panel.borderColor = {1, 1, 1, 0.12f};
        Label(panel.object(), {topLeft, {24, -20}, {352, 48}}, card.title, 36, white, true);
        // The width is the card's 400 less 24 on both sides. The text starts 80 below the top and
        // is 230 high, which leaves 20 of the 330 free at the bottom.
        Text& text = Label(panel.object(), {topLeft, {24, -80}, {352, 230}}, card.text, 26, {0.86f, 0.88f, 0.9f});
        text.verticalAlign = TextVerticalAlign::Top;
        x += 424;
    }
}

void MakeIconRow(SceneObject& screen)
{
    SceneObject& panel = Panel(screen, {{0.5f, 0}, {0, 160}, {1248, 96}}).object();
    // Each name takes 94 units: 48 for the large icon, a gap of 6, 24 for the small one and a gap
    // of 16. The thirteenth starts at 24 + 12 * 94 = 1152 and its small icon ends at 1230, still
    // inside the panel's 1248. Another name would need a wider panel.
    float x = 24;
    for (const char* name : {"coin", "gold", "fuel", "nitro", "lock", "tick", "arrow", "settings", "back", "trophy", "clock", "warning", "star"})
    {
        Icon(panel, {{0, 0.5f}, {x, 0}, {48, 48}}, name);
        Icon(panel, {{0, 0.5f}, {x + 54, 0}, {24, 24}}, name);
        x += 94;
    }
}

void MakeDial(SceneObject& screen)
{
    SceneObject& panel = Panel(screen, {bottomRight, {-32, 32}, {440, 104}}).object();
    Text& speed = Label(panel, {{0, 0.5f}, {24, 0}, {170, 96}}, "287", 80, white, true);
    speed.align = TextAlign::Right;
    Label(panel, {{0, 0.5f}, {204, -16}, {80, 32}}, "KM/H", 20, grey, true);
    Image& cooldown = Make<Image>(panel, "cooldown", {{1, 0.5f}, {-24, 0}, {72, 72}});
    cooldown.SetColor(amber);
    // Half of the 72 units of its side, which rounds the square into a full circle for the radial
    // fill.
    cooldown.corner = 36;
    cooldown.cutCorners = false;
    cooldown.kind = ImageKind::Filled;
    cooldown.fillMethod = FillMethod::Radial;
    cooldown.SetFillAmount(0.7f);
    Image& bar = Make<Image>(panel, "bar", {bottomLeft, {0, 0}, {440, 6}});
    bar.SetColor(amber);
    bar.kind = ImageKind::Filled;
    bar.SetFillAmount(0.63f);
}

void MakeOddities(SceneObject& screen)
{
    SceneObject& box = Panel(screen, {bottomLeft, {32, 32}, {640, 104}}).object();
    // This label and the next have the same room of 300 by 40 and may not wrap, so a text too long
    // for it must be dealt with in one line: here by an ellipsis, there by a smaller font, from 32
    // down to 12 at the least.
    Text& cut = Label(box, {topLeft, {16, -8}, {300, 40}}, "A name that is far too long for its place", 24);
    cut.overflow = TextOverflow::Ellipsis;
    cut.wraps = false;
    Text& small = Label(box, {topLeft, {16, -52}, {300, 40}}, "Shrinks until it fits into the room it has", 32);
    small.smallestSize = 12;
    small.wraps = false;
    Text& outlined = Label(box, {topLeft, {330, -8}, {290, 48}}, "Шрифт +150", 40, {0.5f, 1, 0.5f}, true);
    outlined.outline = {0, 0, 0, 0.8f};
    Line& line = Make<Line>(box, "line", {topLeft, {330, -60}, {290, 32}});
    line.SetColor(amber);
    line.SetWidth(3);
    // Points count from the line's upper left corner, the pivot it was made with, so y is negative
    // on the way down. They span the 290 units of the width and stay within the height of 32.
    line.SetPoints({{0, -30}, {60, -4}, {90, -26}, {160, -2}, {200, -20}, {290, -6}});

    Text& turned = Label(screen, {middle, {0, 290}, {500, 60}}, "<sprite name=\"warning\"> Turned by 8° <i>slanted</i>", 40, white, true);
    turned.align = TextAlign::Center;
    // Turned about its pivot, which is the middle of the text here, so it stays centred on its
    // place.
    turned.transform().SetLocalRotation(Euler(0, 0, 8));
}

void SavePicture(const std::filesystem::path& file)
{
    // The frame must run and the canvases be drawn before the screen is read, or the picture would
    // lack what has just been made. A file that cannot be written is only logged, and the other
    // sizes still get their turn.
    RunFrame();
    RenderCanvases();
    if (!WriteFileWhole(file, EncodePng(ReadScreen())))
        LogError("Cannot write " + file.string());
}
}

int main(int argc, char** argv)
{
    const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
    const struct { const char* name; int width, height; } sizes[] = {{"16x9", 1280, 720}, {"4x3", 1024, 768}, {"20x9", 1600, 720}, {"large", 2560, 1440}};
    for (const auto& size : sizes)
    {
        // Every size gets a window, graphics and a screen of its own, so nothing laid out for one
        // size carries over to the next. At the end they go in the opposite order: the scene's
        // objects while the graphics still run, the graphics while the window is still there.
        if (!OpenWindow({.width = size.width, .height = size.height, .offscreen = true}))
            return 1;
        StartGraphics(GraphicsBackend::OpenGL);
        SceneObject& screen = NewObject("screen");
        screen.Add<Canvas>();
        // The background comes first, so that the panels lie over it and not under it.
        for (auto* make : {MakeBackground, MakeTopBar, MakeCards, MakeIconRow, MakeDial, MakeOddities})
            make(screen);
        SavePicture(folder / fmt::format("ui-{}.png", size.name));
        UnloadAllScenes();
        StopGraphics();
        CloseWindow();
    }
}
