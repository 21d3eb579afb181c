/*
 * Reads from the scene what a player sees and could press, and puts it into words. FindWidgets
 * leads from a name to objects and NameOf leads back, both counting in the same order. ObstacleTo
 * decides whether the pointer could press something; PressableControls, CanBePressed and the
 * description of the screens all rest on it. Nothing is remembered between calls, so an answer
 * holds for the scene as it stands at that moment.
 */
#include "playtester/Widgets.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/ui/controls/Reach.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/text/Text.h"
#include "flow/BaseContext.h"
#include "flow/States.h"
#include <charconv>

namespace
{
// A widget counts as below itself, which CoverOf relies on. Who wants only what is truly inside
// must rule that out, as FindWidgets does.
bool IsBelow(const SceneObject& widget, const SceneObject& above)
{
    return &widget == &above || (widget.parent() && IsBelow(*widget.parent(), above));
}

void DescribeWidget(SceneObject& widget, std::string& lines)
{
    if (!IsVisible(widget))
        return;
    if (widget.Get<BaseContext>())
        lines += widget.name + "\n";
    // A control gets one line with all words on it and below, like "  > [start] Go (is greyed)".
    // That is why a text inside a control gets no line of its own.
    if (widget.Get<Selectable>())
    {
        const std::string obstacle = ObstacleTo(widget);
        lines += fmt::format("  {} [{}] {}{}\n", Focus::Get() == &widget ? '>' : ' ', NameOf(widget), WordsOn(widget),
                             obstacle.empty() ? "" : " (" + obstacle + ")");
    }
    else if (const Text* text = widget.Get<Text>(); text && !text->text().empty() && !widget.GetInParents<Selectable>())
        lines += fmt::format("    {}: {}\n", NameOf(widget), WithoutTags(text->text()));
    for (SceneObject* child : widget.children())
        DescribeWidget(*child, lines);
}
}

std::vector<BaseContext*> OpenScreens()
{
    return FindComponents<BaseContext>();
}

std::string Whereabouts()
{
    std::string place = States::current ? ShortNameOf(typeid(*States::current)) + ":" : "no state:";
    for (const BaseContext* screen : OpenScreens())
        place += " " + ShortNameOf(typeid(*screen));
    return place;
}

// What stands before the last slash is looked up first, by the same rules, so "list/row#2/exit"
// finds the exits inside the second row of a list.
std::vector<SceneObject*> FindWidgets(std::string_view name)
{
    const size_t slash = name.rfind('/');
    const std::vector<SceneObject*> above = slash == name.npos ? std::vector<SceneObject*>() : FindWidgets(name.substr(0, slash));
    // Without a slash, npos + 1 is 0 and the whole name is the last part.
    const std::string_view last = name.substr(slash + 1), plain = last.substr(0, last.find('#'));
    std::vector<SceneObject*> found;
    for (RectTransform* rect : FindComponents<RectTransform>())
    {
        SceneObject& widget = rect->object();
        const auto holds = [&](const SceneObject* parent) { return parent != &widget && IsBelow(widget, *parent); };
        if (widget.name == plain && (slash == name.npos || std::ranges::any_of(above, holds)))
            found.push_back(&widget);
    }
    if (plain == last)
        return found;
    // The number counts from 1 among the matches left after the test of what is above. It stays 0
    // if no digits follow the '#', and 0 or a number beyond the last match finds nothing.
    size_t number = 0;
    std::from_chars(last.data() + plain.size() + 1, last.data() + last.size(), number);
    return number >= 1 && number <= found.size() ? std::vector{found[number - 1]} : std::vector<SceneObject*>();
}

std::string NameOf(SceneObject& widget)
{
    const std::vector<SceneObject*> same = FindWidgets(widget.name);
    return same.size() < 2 ? widget.name : fmt::format("{}#{}", widget.name, std::ranges::find(same, &widget) - same.begin() + 1);
}

std::string WordsOn(const SceneObject& widget)
{
    std::string words;
    for (const Text* text : widget.GetAllInChildren<Text>())
        if (!text->text().empty())
            words += (words.empty() ? "" : " ") + WithoutTags(text->text());
    return words;
}

std::string WithoutTags(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i)
    {
        // A tag needs a closing '>' and a small letter or '/' right after the '<'. So "<b>Go</b>"
        // becomes "Go", while "a < b" and "<Enter>" stay as they are.
        const size_t end = text[i] == '<' ? text.find('>', i) : text.npos;
        if (end != text.npos && (std::islower(uint8_t(text[i + 1])) || text[i + 1] == '/'))
            i = end;
        else
            plain += text[i];
    }
    return plain;
}

bool IsVisible(const SceneObject& widget)
{
    // Climbs to the root, and one enabled group with alpha 0 on the way hides the widget. A group
    // that ignores its parents ends the climb after its own alpha was looked at, but an inactive
    // parent still hides the widget in the last line.
    for (const SceneObject* object = &widget; object; object = object->parent())
        if (const CanvasGroup* group = object->Get<CanvasGroup>(); group && group->enabled())
        {
            if (group->alpha <= 0)
                return false;
            if (group->ignoresParents)
                break;
        }
    return widget.activeInHierarchy();
}

Rect PixelsOf(SceneObject& widget)
{
    // The const picks the other overload, which may have no answer; without it this function would
    // call itself forever.
    return PixelsOf(std::as_const(widget)).value_or(Rect());
}

bool IsInWindow(const Rect& pixels)
{
    constexpr float rounding = 1;
    return pixels.x >= -rounding && pixels.y >= -rounding && pixels.XMax() <= WindowSize().x + rounding &&
           pixels.YMax() <= WindowSize().y + rounding;
}

SceneObject* CoverOf(SceneObject& widget)
{
    // Null also when no graphic is there at all. ObstacleTo tells that case apart at its end, as
    // "takes no clicks".
    const Graphic* front = GraphicAt(PixelsOf(widget).Center());
    return front && !IsBelow(front->object(), widget) ? &front->object() : nullptr;
}

bool IsScrolledAway(SceneObject& widget)
{
    const ScrollView* list = widget.GetInParents<ScrollView>();
    return list && !PixelsOf(list->object()).Contains(PixelsOf(widget).Center());
}

std::string ObstacleTo(SceneObject& widget)
{
    if (InterfaceLock::IsLocked())
        return "is locked";
    // A widget scrolled out of its list could be scrolled back, so the list stands in for it in
    // the tests for screen and cover. Whether it is greyed is still asked of the widget itself.
    SceneObject& seen = IsScrolledAway(widget) ? widget.GetInParents<ScrollView>()->object() : widget;
    if (!Rect(0, 0, WindowSize().x, WindowSize().y).Contains(PixelsOf(seen).Center()))
        return "is off the screen";
    if (const SceneObject* cover = CoverOf(seen))
        return "is covered by " + cover->name;
    if (const Selectable* control = widget.Get<Selectable>(); control && !control->CanBeUsed())
        return "is greyed";
    // No cover was found, so a graphic at this point belongs to the widget. For one that is
    // scrolled away there is nothing to look for, and the test is left out.
    return &seen != &widget || GraphicAt(PixelsOf(widget).Center()) ? "" : "takes no clicks";
}

std::vector<SceneObject*> PressableControls()
{
    std::vector<SceneObject*> controls;
    for (const Selectable* control : Selectable::All())
        if (ObstacleTo(control->object()).empty())
            controls.push_back(&control->object());
    return controls;
}

bool CanBePressed(std::string_view widget)
{
    return std::ranges::any_of(FindWidgets(widget), [](SceneObject* found) { return ObstacleTo(*found).empty(); });
}

std::string DescribeScreens()
{
    std::string lines = Whereabouts() + "\n";
    for (const Canvas* canvas : Canvas::All())
        if (!canvas->inWorld && !canvas->target)
            DescribeWidget(canvas->object(), lines);
    return lines;
}
