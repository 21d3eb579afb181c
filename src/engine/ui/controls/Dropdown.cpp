/*
 * Keeps an index into a list of texts and, while open, a temporary list of rows on the canvas.
 * Open builds a canvas-wide object with the list in it, measures and places the list, and takes
 * the back key. A click on a row leads through Choose to Close and then to Set, which clamps the
 * index, refreshes the label and tells the handlers only of a real change.
 */
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Tell.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"

DESCRIBE(Dropdown, BASE(Selectable), FIELD(options), FIELD(onChange), PROPERTY("value", value, SetValueQuietly));

namespace
{
constexpr float distance = 8;                              // units between the widget and its list

class Backdrop : public Component, public IPressable       // a press beside the list closes it
{
public:
    Ref<Dropdown> dropdown;
    void OnPress(const Touch&) override { dropdown->Close(); }
};

// Below the widget, or above it where there is more room.
void PlaceList(RectTransform& list, const RectTransform& widget, const RectTransform& screen, float wantedHeight)
{
    const std::array<Vector3, 4> corners = widget.WorldCorners();
    const Vector2 low = screen.transform().PointFromWorld(corners[0]), high = screen.transform().PointFromWorld(corners[2]);
    const float below = low.y - screen.rect().y, above = screen.rect().YMax() - high.y;
    // For a wanted height of 200, 216 units are needed. With 100 below and 300 above, the list
    // goes up at its full 200; with 100 below and 80 above, it goes down and is cut to 84.
    const bool goesDown = below >= std::min(wantedHeight + 2 * distance, above);
    const float height = std::min(wantedHeight, (goesDown ? below : above) - 2 * distance);
    // The screen's pivot is the origin of its local points, so low and high serve as anchored
    // positions as they are.
    list.SetAnchors(screen.pivot(), screen.pivot());
    list.SetPivot({0, goesDown ? 1 : 0});
    list.SetSizeDelta({high.x - low.x, height});
    list.SetAnchoredPosition({low.x, goesDown ? low.y - distance : high.y + distance});
}
}

void Dropdown::OnDisable()
{
    // The list hangs on the canvas, not under this widget, so it would not go along with it.
    Close();
    Selectable::OnDisable();
}

void Dropdown::SetOptions(std::vector<std::string> texts)
{
    options = std::move(texts);
    // Clamps the old index to the new list. Set returns early if the index stays the same, though
    // its text may differ, hence the extra Show.
    SetValueQuietly(m_value);
    Show();
}

void Dropdown::Set(int value, bool tell)
{
    // Without options the upper bound is 0, not -1, and Show empties the label.
    value = std::clamp(value, 0, std::max(int(options.size()) - 1, 0));
    if (value == std::exchange(m_value, value))
        return;
    Show();
    if (tell)
        Tell(*this, onChange, changed, value);
}

void Dropdown::Show()
{
    m_label->SetText(m_value < int(options.size()) ? options[size_t(m_value)] : "");
}

void Dropdown::OnClick(const Touch&)
{
    if (CanBeUsed())
        Open();
}

void Dropdown::OnSubmit()
{
    AnswerKey();
    Open();
}

void Dropdown::Open()
{
    Canvas* canvas = object().GetInParents<Canvas>();
    if (IsOpen() || !canvas)
        return;
    SceneObject& all = NewObject("Dropdown List", &canvas->object());
    m_list = Ref<SceneObject>(all);
    RectOf(all).Fill();
    all.Add<Image>().SetColor({0, 0, 0, 0});
    all.Add<FocusScope>();
    all.Add<Backdrop>().dropdown = *this;
    SceneObject& list = NewWidget("dropdownList", all);
    SceneObject* content = list.FindInChildren("content");
    AddRows(content ? *content : list);
    UpdateLayouts();                                       // to know its height
    PlaceList(RectOf(list), RectOf(object()), RectOf(*canvas), RectOf(content ? *content : list).size().y);
    if (ScrollView* view = list.Get<ScrollView>(); view && content && !options.empty())
    {
        view->barOffset = -5;                              // on the list's own panel
        UpdateLayouts();
        view->ScrollTo(RectOf(*content->children()[size_t(m_value)]), 0);
    }
    m_backKey = std::make_unique<BackKey>([this] { Close(); });
}

void Dropdown::AddRows(SceneObject& content)
{
    for (int i = 0; i < int(options.size()); ++i)
    {
        SceneObject& row = NewWidget("dropdownRow", content);
        if (Text* text = row.GetInChildren<Text>(true))
            text->SetText(options[size_t(i)]);
        if (SceneObject* mark = row.FindInChildren("checkmark"))
            mark->SetActive(i == m_value);
        if (Button* button = row.Get<Button>())
            button->clicked.Add([this, i] { Choose(i); });
        if (i == m_value)
            Focus::Set(&row);
    }
}

void Dropdown::Choose(int value)
{
    // Closed first, so the list has given up focus and back key before a handler runs that may
    // open something else.
    Close();
    SetValue(value);
}

void Dropdown::Close()
{
    if (!m_list)
        return;
    m_list->SetActive(false);
    Destroy(*m_list);
    m_list = Ref<SceneObject>();
    m_backKey.reset();
    // A dropdown that is disabled does not claim the focus; Settle finds another place.
    if (isActiveAndEnabled())
        Focus::Set(&object());
}
