/*
 * Opens each sample of a screen in a running game and collects what is wrong with it as lines of
 * text. The screen is first looked at as it stands: layouts, texts, handlers, places and banners.
 * Then it is used, by keys, by hasty presses on costly controls and by the way back, which comes
 * last because it may close the screen. Errors in the log and exceptions join the same list. A run
 * without chosen names also searches the sources for screens that have no sample.
 */
#include "playtester/ScreenChecks.h"
#include "economy/money/MoneyManager.h"
#include "engine/Scene.h"
#include "engine/ui/Painter.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/HandlerTargets.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "flow/kit/KeyHints.h"
#include "flow/widgets/Banners.h"
#include "playtester/ContactSheets.h"
#include "playtester/Widgets.h"
#include <map>
#include <regex>
#include <set>

namespace
{
constexpr float smallestReadable = 19.5f;              // units: capitals of 9 pixels at 1280x720
constexpr float longestWayBack = 6;                    // seconds; a count or a banner closes itself by then

// The type must be exactly this one: an open screen of a derived class does not count.
Component* FindOpen(const std::type_info& type)
{
    for (Component* component : FindComponents<Component>())
        if (typeid(*component) == type)
            return component;
    return nullptr;
}

// Null for a kind of control that is not listed here, and then LookAt has no handlers to check.
// The pointer leads into the control and lives no longer than it does.
const std::vector<LayoutHandler>* HandlersOn(const Selectable& control)
{
    if (auto* button = dynamic_cast<const Button*>(&control))
        return &button->onClick;
    if (auto* toggle = dynamic_cast<const Toggle*>(&control))
        return &toggle->onChange;
    if (auto* slider = dynamic_cast<const Slider*>(&control))
        return &slider->onChange;
    if (auto* dropdown = dynamic_cast<const Dropdown*>(&control))
        return &dropdown->onChange;
    auto* field = dynamic_cast<const InputField*>(&control);
    return field ? &field->onSubmit : nullptr;
}

// What lies under the backdrop of a dialog is meant to be out of reach.
bool IsUnderBackdrop(SceneObject& widget)
{
    // A widget that is scrolled away is not in its place in the window, so the question goes to
    // the list that holds it.
    SceneObject* cover = CoverOf(IsScrolledAway(widget) ? widget.GetInParents<ScrollView>()->object() : widget);
    if (cover && cover->name == "screenShield")
        cover = cover->parent();                       // it stands behind all that this screen shows
    // Climbs from the cover until an ancestor also holds the widget, or one fills more than 0.8 of
    // the window. At 1280x720 that is 737280 pixels: a full backdrop passes it, a box of 600x400
    // with 240000 does not, and the climb goes on.
    for (; cover; cover = cover->parent())
    {
        const std::vector<RectTransform*> below = cover->GetAllInChildren<RectTransform>();
        if (std::ranges::find(below, widget.Get<RectTransform>()) != below.end())
            return false;                              // from here on it is their common ground
        if (const Rect place = PixelsOf(*cover); place.width * place.height > 0.8f * WindowSize().x * WindowSize().y)
            return true;
    }
    return false;
}

// Neighbours that touch, or overlap by a pixel or less in either direction, do not share room.
bool ShareRoom(const Rect& a, const Rect& b)
{
    constexpr float rounding = 1;                      // pixels
    const Rect shared = Overlap(a, b);
    return shared.width > rounding && shared.height > rounding;
}

// The pointer goes through the strip with the hints, but nobody can read what lies under it.
bool IsUnderKeyHints(const Rect& place)
{
    return std::ranges::any_of(FindComponents<KeyHints>(), [&place](const KeyHints* hints)
    {
        return IsVisible(hints->object()) && !IsUnderBackdrop(hints->object()) && ShareRoom(place, PixelsOf(hints->object()));
    });
}

// The checks of one open screen. LookAtIt must come before the others, since they press keys and
// buttons and change what is shown. The screen is held by a Ref because such a press can destroy
// it; the list of mistakes belongs to the caller and must outlive this object.
class Inspection
{
public:
    Inspection(Driver& game, Component& screen, std::vector<std::string>& mistakes) : m_game(game), m_screen(screen), m_mistakes(mistakes) {}

    void LookAtIt()
    {
        for (const BaseContext* screen : OpenScreens())
            if (const std::string name = ShortNameOf(typeid(*screen)); !FindLayout(name))
                m_mistakes.push_back(name + " has no layout");
        for (const Text* text : FindComponents<Text>())
            if (text->enabled() && IsVisible(text->object()))
                Read(*text);
        for (const Selectable* control : Selectable::All())
            LookAt(*control);
        for (Banner* banner : FindComponents<Banner>())
            if (IsVisible(banner->object()))
                LookUnder(banner->object());
    }

    // The second half of a double click on a window must not buy what lies beneath.
    void TryDoubleClicks()
    {
        // Held by Ref, since a press on one control may destroy others. What is covered already is
        // left out: its press would fail with or without the window.
        std::vector<Ref<Selectable>> costly;
        for (Selectable* control : Selectable::All())
            if (control->isCostly && control->object().GetInParents<BaseContext>() && ObstacleTo(control->object()).empty())
                costly.emplace_back(control);
        if (costly.empty() || !ContextOwner::ofState())
            return;
        const int gold = MoneyManager::main().totalHard(), coins = MoneyManager::main().totalSoft();
        for (const MenuDevice device : {MenuDevice::Mouse, MenuDevice::Keys})
        {
            double closed = 0;                         // the window; it protects what lies beneath for 0.4 s
            for (const Ref<Selectable>& control : costly)
            {
                // The mouse cannot hit what is scrolled away, but keys can, through the focus.
                if (!control || (device == MenuDevice::Mouse && IsScrolledAway(control->object())))
                    continue;
                // One closed window serves several controls, as long as its protection surely
                // lasts. Closed at 10.0, it still serves a control at 10.2; at 10.35 another
                // window is shown and closed first, or a rightful press would be taken for a
                // mistake.
                if (Time::UnscaledNow() - closed > 0.3)
                {
                    UIModalWindowContext::Show("#shop_done_title", "#shop_done_message", "#ui_ok");
                    m_game.Press("UIModalWindowContext/ok", device);
                    closed = Time::UnscaledNow();
                }
                // Taken before the press, after which the control may be gone.
                const std::string place = NameOf(control->object());
                if (device == MenuDevice::Keys)
                    Focus::Set(&control->object());
                const std::string before = Whereabouts();
                m_game.isHasty = true;
                m_game.TryPress(control->object(), device);
                m_game.isHasty = false;
                // A press that got through has changed the screen or the purse, so the remaining
                // controls could no longer be compared with the start.
                if (Whereabouts() != before || MoneyManager::main().totalHard() != gold || MoneyManager::main().totalSoft() != coins)
                    return m_mistakes.push_back(place + " takes the second press of a double click on a window above it");
            }
        }
    }

    void TryKeys()
    {
        const std::vector<Ref<Selectable>> wanted = ControlsForKeys();
        if (wanted.empty())
            return;
        m_game.Type(menuArrows[0].key);
        m_game.Run(0.3f);                              // a list scrolls to it
        SceneObject* first = Focus::Get();
        // Without a visible start the walk has nowhere to begin, so this one mistake stands for
        // all the controls.
        if (!first || !IsVisible(*first) || IsScrolledAway(*first) || CoverOf(*first))
            return m_mistakes.push_back("no focus is visible after an arrow key");
        const std::vector<Ref<SceneObject>> reached = WalkEverywhere(*first);
        // Controls that vanished or were switched off during the walk are not asked for.
        for (const Ref<Selectable>& control : wanted)
            if (control && control->isActiveAndEnabled() && std::ranges::find(reached, &control->object(), &Ref<SceneObject>::get) == reached.end())
                Note(control->object(), "is out of reach of keys and gamepad");
    }

    // Back leads elsewhere, or one of its controls closes it.
    void TryWayBack()
    {
        const std::string before = Whereabouts();
        // Destroyed or merely switched off, both count as closed.
        const auto isClosed = [this] { return !m_screen || !m_screen->object().activeInHierarchy(); };
        m_game.Type("escape");
        // For Escape it is enough that the place changes, even if this screen stays open beneath
        // another. For a control below, the screen itself must close.
        if (m_game.RunUntil([&] { return isClosed() || Whereabouts() != before; }, longestWayBack))
            return;
        const std::vector<Selectable*> controls = m_screen->object().GetAllInChildren<Selectable>();
        // Copied into Refs before the first press, because a press may destroy the rest of the
        // list.
        for (const Ref<Selectable>& control : std::vector<Ref<Selectable>>(controls.begin(), controls.end()))
        {
            if (!control || !m_game.TryPress(control->object(), MenuDevice::Keys).empty())
                continue;
            if (m_game.RunUntil(isClosed, longestWayBack))
                return;
            if (Whereabouts() != before)               // another one has come over it
                m_game.Type("escape"), m_game.Run(1);
        }
        m_mistakes.push_back("there is no way back, but to " + Whereabouts() + ": neither Escape nor any control closes it");
    }

private:
    void Note(SceneObject& widget, std::string_view mistake) { m_mistakes.push_back(fmt::format("'{}' {}", NameOf(widget), mistake)); }

    void Read(const Text& text)
    {
        // Finds keys such as #ui_ok and places such as {0} or {1:F2}, which should have been
        // replaced. A # needs a letter and two more characters after it, so #1 passes. The text of
        // an input field is exempt: a player may type such things himself.
        static const std::regex raw(R"(#[A-Za-z]\w\w+|\{\d+(:[^}]*)?\})");
        const std::string words = WithoutTags(text.text());
        if (std::smatch found; !text.object().GetInParents<InputField>() && std::regex_search(words, found, raw))
            Note(text.object(), "shows a raw " + found.str());

        // The room that the typeface keeps above and below its letters may stick out.
        const Vector2 box = text.rectTransform().size();
        const TextLayout layout = LayOutText(ShapeText(text.text(), text), text, box);
        const bool scrolls = text.object().GetInParents<InputField>();
        // At font size 30 the allowance is 12: a text 50 high passes in a box of 38, since 38 is
        // within 39, but one 52 high is reported. Inside an input field the text may be larger
        // than its box.
        if (!scrolls && (layout.size.x > box.x + 1 || layout.size.y - 0.4f * layout.fontSize > box.y + 1))
            Note(text.object(), fmt::format("leaves its box: \"{}\" needs {:.0f} x {:.0f} and has {:.0f} x {:.0f}", words,
                                            layout.size.x, layout.size.y, box.x, box.y));

        const Canvas* canvas = text.object().GetInParents<Canvas>();
        if (!canvas || canvas->inWorld)
            return;
        const std::array<Vector3, 4> corners = text.rectTransform().WorldCorners();
        // The height on the canvas divided by the height in the text's own units gives the scale
        // of all its parents. A box of 40 that takes up 30 makes a font of 24 into 18, which is
        // below the limit. The max keeps an empty box from dividing by zero.
        const float size = layout.fontSize * std::abs(corners[2].y - corners[0].y) / std::max(box.y, 1.0f);
        if (size < smallestReadable && box.y > 0 && words.find_first_not_of(" \n") != words.npos)
            Note(text.object(), fmt::format("cannot be read from the sofa: \"{}\" shrinks to {:.1f}", words, size));
    }

    void LookAt(const Selectable& control)
    {
        SceneObject& widget = control.object();
        // Comes before the test of visibility, so that a missing handler is found on hidden
        // controls too.
        if (const std::vector<LayoutHandler>* handlers = HandlersOn(control))
            for (const LayoutHandler& handler : *handlers)
                if (!FindHandlerTarget(handler, widget))
                    Note(widget, fmt::format("calls the handler '{}', which nobody has", handler.Method()));
        SceneObject* seen = &widget;                   // of what scrolls, only the outermost frame must be in the window
        for (SceneObject* above = &widget; above; above = above->parent())
            if (above->Get<ScrollView>())
                seen = above;
        const bool isYetToCome = control.interactable() && !control.CanBeUsed();       // a banner that will slide in
        if (!IsVisible(widget) || isYetToCome)
            return;
        if (!IsInWindow(PixelsOf(*seen)))
            Note(widget, "is off the screen");
        if (!IsUnderBackdrop(widget) && IsUnderKeyHints(PixelsOf(*seen)))
            Note(widget, "is covered by the key hints");
    }

    // It comes unasked, perhaps in the moment in which he clicks there.
    void LookUnder(SceneObject& banner)
    {
        const Rect place = PixelsOf(banner);
        // Switched off while the controls are listed, so that they are judged as if it had not
        // come. Its place is measured before that, and it must be switched on again for the checks
        // that follow.
        banner.SetActive(false);
        for (SceneObject* control : PressableControls())
            if (ShareRoom(place, PixelsOf(*control)))
                Note(banner, fmt::format("comes unasked and covers '{}'", NameOf(*control)));
        banner.SetActive(true);
    }

    std::vector<Ref<Selectable>> ControlsForKeys() const
    {
        std::vector<Ref<Selectable>> controls;
        for (Selectable* control : Selectable::All())
        {
            SceneObject& widget = control->object();
            if (control->CanBeUsed() && IsVisible(widget) && !widget.GetInParents<NoFocus>() && !IsUnderBackdrop(widget))
                controls.emplace_back(control);
        }
        // Under a lock nothing is expected of the keys, and TryKeys ends at the empty list.
        return InterfaceLock::IsLocked() ? std::vector<Ref<Selectable>>() : controls;
    }

    // By the keys themselves, since a control may keep an arrow for its own use.
    std::vector<Ref<SceneObject>> WalkEverywhere(SceneObject& first)
    {
        // A search in breadth: each widget found is appended and later tried with all five keys
        // itself. The list grows during the loop, hence the index instead of an iterator. The
        // limit of 1000 ends the walk in a list that keeps making new widgets.
        std::vector<Ref<SceneObject>> reached{first};
        for (size_t i = 0; i < reached.size() && i < 1000; ++i)
            for (const char* key : {"downArrow", "upArrow", "rightArrow", "leftArrow", "tab"})
            {
                // An earlier key may have closed or destroyed the widget; its other keys are then
                // skipped.
                if (!reached[i] || !reached[i]->activeInHierarchy())
                    break;
                // Set anew for each key, since the last one may have moved the focus on.
                Focus::Set(reached[i].get());
                m_game.RunUntil([&] { return !reached[i] || !IsScrolledAway(*reached[i]); }, 0.5f);
                m_game.Type(key);
                if (Focus::Get() && std::ranges::find(reached, Focus::Get(), &Ref<SceneObject>::get) == reached.end())
                    reached.emplace_back(Focus::Get());
            }
        return reached;
    }

    Driver& m_game;
    Ref<Component> m_screen;
    std::vector<std::string>& m_mistakes;
};

// Steps build on each other: a sample that hangs or ends elsewhere gives one mistake and no
// inspection. `look` runs after the screen has settled and before any key is pressed, so a picture
// shows it untouched.
void OpenAndInspect(Driver& game, const ScreenSampleEntry& entry, const std::function<void()>& look, std::vector<std::string>& mistakes)
{
    ScreenSample sample;
    // The task fills in the sample while it runs, so its settings are read only after it has
    // ended.
    const Task opening = entry.open(sample);
    if (!game.RunUntil([&] { return !opening.IsRunning(); }, longestSample))
        return mistakes.push_back("the sample waits for ever, in " + Whereabouts());
    game.Run(sample.settleSeconds);
    look ? look() : game.Step();
    Component* screen = FindOpen(entry.screen);
    if (!screen)
        return mistakes.push_back("the sample does not open its screen, but ends in " + Whereabouts());
    Inspection inspection(game, *screen, mistakes);
    inspection.LookAtIt();
    inspection.TryKeys();
    inspection.TryDoubleClicks();
    if (sample.hasWayBack)
        inspection.TryWayBack();
}

// Each class with the names of its public bases.
std::multimap<std::string, std::string> ReadClasses(const std::filesystem::path& sources)
{
    // From "class UIShop final : public BaseContext, public Holder<Item>" come the pairs UIShop,
    // BaseContext and UIShop, Holder. The head must stand on one line and begin it, which keeps
    // out "enum class".
    static const std::regex head(R"(^\s*(?:class|struct) (\w+)(?: final)?\s*:([^{]*))"), word(R"((?:public )?(\w+)(?:<[^>]*>)?)");
    std::multimap<std::string, std::string> bases;
    for (const auto& file : std::filesystem::recursive_directory_iterator(sources))
    {
        std::istringstream lines(file.is_regular_file() ? ReadFile(file.path()).value_or("") : "");
        for (std::string line; std::getline(lines, line);)
        {
            // A cheap test first, as the regular expression would be slow on every line of the
            // sources.
            const bool mayBe = line.find(" : ") != line.npos && (line.find("class ") != line.npos || line.find("struct ") != line.npos);
            std::smatch found;
            // The matches hold iterators into `code`, so it must be a named string that lives
            // through the loop.
            if (const std::string code = line.substr(0, line.find("//")); mayBe && std::regex_search(code, found, head))
                for (std::sregex_iterator base(found[2].first, found[2].second, word), end; base != end; ++base)
                    bases.emplace(found[1], (*base)[1]);
        }
    }
    return bases;
}
}

// The subscription ends with this call, so errors are put down to the sample that caused them. An
// exception becomes a mistake too, and the caller can go on with the next sample.
std::vector<std::string> CheckSample(Driver& game, const ScreenSampleEntry& sample, const std::function<void()>& look)
{
    std::vector<std::string> mistakes;
    const Subscription log = game.errorLogged.Subscribe([&mistakes](std::string_view error) { mistakes.emplace_back(error); });
    try
    {
        OpenAndInspect(game, sample, look, mistakes);
    }
    catch (const std::exception& error)
    {
        mistakes.push_back(error.what());
    }
    return mistakes;
}

std::vector<std::string> ScreensWithoutSample(const std::filesystem::path& sources)
{
    const std::multimap<std::string, std::string> bases = ReadClasses(sources);
    std::set<std::string> screens{"BaseContext"}, served{"BaseContext"};
    // Repeats until a pass adds no screen, since a class may be listed before its base is known.
    // With Alpha : Zeta and Zeta : BaseContext the first pass adds Zeta, the second Alpha, and the
    // third ends it.
    for (size_t known = 0; std::exchange(known, screens.size()) != screens.size();)
        for (const auto& [name, base] : bases)
            if (screens.contains(base))
            {
                screens.insert(name);
                // A class that others derive from needs no sample of its own.
                served.insert(base);
            }
    for (const ScreenSampleEntry* sample : ScreenSampleEntry::All())
        served.insert(ShortNameOf(sample->screen));
    std::vector<std::string> without;
    std::ranges::copy_if(screens, std::back_inserter(without), [&](auto& name) { return !served.contains(name) && !name.starts_with("Base"); });
    return without;
}

std::vector<const ScreenSampleEntry*> ChooseSamples(const std::vector<std::string>& names)
{
    std::vector<const ScreenSampleEntry*> samples = ScreenSampleEntry::All();
    const auto fits = [](const ScreenSampleEntry* sample, const std::string& name) { return std::string_view(sample->name).starts_with(name); };
    // A name that fits nothing throws, for otherwise a slip in typing would pass as a run without
    // mistakes.
    for (const std::string& name : names)
        if (std::ranges::none_of(samples, [&](auto* sample) { return fits(sample, name); }))
            throw std::runtime_error(fmt::format("No sample's name begins with '{}': --list tells them all", name));
    if (!names.empty())
        std::erase_if(samples, [&](auto* sample) { return std::ranges::none_of(names, [&](auto& name) { return fits(sample, name); }); });
    // Sorted, so that the order of a run does not hang on the order in which samples were
    // registered.
    std::ranges::sort(samples, {}, [](const ScreenSampleEntry* sample) { return std::string_view(sample->name); });
    return samples;
}

bool CheckScreens(DriverOptions options, const std::vector<std::string>& names, const std::filesystem::path& pictures)
{
    const std::vector<const ScreenSampleEntry*> samples = ChooseSamples(names);
    std::vector<std::string> failures;
    if (names.empty())
        for (const std::string& screen : ScreensWithoutSample(GetFolders().content / "../src"))
            failures.push_back(screen + ": has no sample; flow/ScreenSample.h tells how to write one");

    options.display = pictures.empty() ? Display::None : Display::Pictures;
    Driver game(options);
    ContactSheets sheets(pictures);
    for (const ScreenSampleEntry* sample : samples)
    {
        fmt::print("{}\n", sample->name);
        std::fflush(stdout);                           // if it crashes, this is the last line
        // The first sample finds the driver fresh; each later one needs the traces of its
        // predecessor removed.
        if (sample != samples.front())
            game.StartAnew();
        const auto look = [&]
        {
            if (pictures.empty())
            {
                game.Step();
                return RenderCanvases();               // goes through all widgets even without a card
            }
            game.SavePicture(pictures / fmt::format("{}.png", sample->name));
            sheets.AddScreen(sample->name);
        };
        for (const std::string& mistake : CheckSample(game, *sample, look))
            failures.push_back(fmt::format("{}: {}", sample->name, mistake));
    }
    sheets.Finish();
    for (const std::string& failure : failures)
        fmt::print("ERROR {}\n", failure);
    fmt::print("{} samples in {} at {}x{}: {} mistakes, {} errors in the log\n", samples.size(), options.language, options.width,
               options.height, failures.size(), game.errors);
    // The driver's count also holds errors logged between samples, while StartAnew runs, when
    // CheckSample is not listening.
    return failures.empty() && game.errors == 0;
}
