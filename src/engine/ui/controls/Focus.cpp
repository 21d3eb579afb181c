#include "engine/ui/controls/Focus.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Outline.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/LayoutGroups.h"

DESCRIBE(FirstFocus, BASE(Component));
DESCRIBE(TopBar, BASE(Component));
DESCRIBE(NoFocus, BASE(Component));

TEMPLATE_COMPONENT(FirstFocus);
TEMPLATE_COMPONENT(TopBar);
TEMPLATE_COMPONENT(NoFocus);

namespace
{
struct FocusState
{
    Ref<SceneObject> focused;
    Ref<SceneObject> frame;                              // the highlight, a child of the focused widget
    std::vector<BackKey*> backKeys;
    Signal<MenuDevice> deviceChanged;
    Signal<MenuAction, SceneObject*> acted;
    bool useKeys = true;
    bool backTaken = false;
    bool byKeys = false;                                 // the highlight shows only after a key was used
    Vector2 held;                                        // direction that is pressed
    double repeatAt = 0;                                 // unscaled time
};

FocusState& focus = *new FocusState;                               // never destroyed: static objects may hold a BackKey

constexpr Color accent{1, 0.69f, 0.13f, 1};

class FocusFrame : public Graphic
{
public:
    float corner = 0;

    void Draw(Painter& painter) override
    {
        const Outline outline = RectOutline(painter.Snap(rectTransform().rect()), corner);
        FillOutline(painter, outline, {accent.r, accent.g, accent.b, 0.1f});
        DrawBorder(painter, outline, 4, accent);
    }
};

void ShowFrame()
{
    const bool shown = focus.byKeys && focus.focused;
    if (!shown)
    {
        if (focus.frame)
            Destroy(*std::exchange(focus.frame, {}));
        return;
    }
    if (!focus.frame)
    {
        SceneObject& frame = NewObject("focus", focus.focused.get());
        frame.Add<LayoutElement>().ignored = true;
        frame.Add<FocusFrame>().takesTouches = false;
        focus.frame = frame;
    }
    focus.frame->SetParent(focus.focused.get(), false);
    RectTransform& rect = RectOf(*focus.frame);
    const float distance = focus.focused->GetInParents<RectMask>() ? 0 : 6;   // units outside the widget, unless a list would cut it off
    rect.Fill();
    rect.SetOffsets({-distance, -distance}, {distance, distance});
    const Image* around = focus.focused->Get<Image>();
    focus.frame->Get<FocusFrame>()->corner = around ? around->corner + distance * 0.6f : 12;   // the cut runs parallel
}

// Which way the arrows, the cross or the stick point now; with pauses while one is held.
Vector2 Direction()
{
    static constexpr struct { const char* name; Vector2 way; const char* controls[3]; } directions[] = {
        {"up", {0, 1}, {"<Keyboard>/upArrow", "<Gamepad>/dpad/up", "<Gamepad>/leftStick/up"}},
        {"down", {0, -1}, {"<Keyboard>/downArrow", "<Gamepad>/dpad/down", "<Gamepad>/leftStick/down"}},
        {"left", {-1, 0}, {"<Keyboard>/leftArrow", "<Gamepad>/dpad/left", "<Gamepad>/leftStick/left"}},
        {"right", {1, 0}, {"<Keyboard>/rightArrow", "<Gamepad>/dpad/right", "<Gamepad>/leftStick/right"}},
    };
    Vector2 way;
    for (const auto& direction : directions)
        for (const char* control : direction.controls)
            if (Input::Value(control) > 0.5f || Input::WasPressed(control))       // a tap may be shorter than a frame
                way = direction.way;
    const double now = Time::UnscaledNow();
    const bool isNew = way != std::exchange(focus.held, way);
    if (way == Vector2() || (!isNew && now < focus.repeatAt))
        return {};
    focus.repeatAt = now + (isNew ? 0.4 : 0.12);
    return way;
}

bool WasSubmitted()
{
    for (const char* control : {"<Keyboard>/enter", "<Keyboard>/numpadEnter", "<Keyboard>/space", "<Gamepad>/buttonSouth"})
        if (Input::WasPressed(control))
            return true;
    return false;
}

struct Place                                             // on the screen, pixels
{
    Vector2 center, halfSize;
};

std::optional<Place> PlaceOf(SceneObject& object)
{
    const Canvas* canvas = object.GetInParents<Canvas>();
    if (!canvas || canvas->target)
        return std::nullopt;
    const std::array<Vector3, 4> corners = RectOf(object).WorldCorners();
    const Vector2 a = canvas->ToPixels(corners[0]), b = canvas->ToPixels(corners[2]);
    return Place{(a + b) / 2.0f, {std::abs(b.x - a.x) / 2, std::abs(b.y - a.y) / 2}};
}

// Nothing may cover it, but rows further down the same list count: the list then scrolls to them.
bool CanReach(const Selectable& widget, const Place& place)
{
    const ScrollView* list = widget.object().GetInParents<ScrollView>();
    if (list && focus.focused && focus.focused->GetInParents<ScrollView>() == list)
        return true;
    const Graphic* front = GraphicAt(place.center);
    return front && front->object().GetInParents<Selectable>() == &widget;
}

// How far it is, in pixels, from the middle of the focused widget's edge; a way to the side counts three times.
// Without a focus yet: from the upper left corner. Nothing when it does not lie in that direction.
std::optional<float> DistanceTo(const Place* from, const Place& to, Vector2 way)
{
    if (!from)
        return to.center.x / 2 - to.center.y;
    if (Dot(to.center - from->center, way) <= Dot(from->halfSize, glm::abs(way)) / 2)
        return std::nullopt;
    const Vector2 edge = from->center + way * from->halfSize;
    const Vector2 distance = glm::clamp(edge, to.center - to.halfSize, to.center + to.halfSize) - edge;
    const float ahead = std::max(Dot(distance, way), 0.0f);
    return ahead + 3 * Length(distance - way * Dot(distance, way));
}

Selectable* NextFrom(SceneObject* start, Vector2 way)
{
    const std::optional<Place> from = start ? PlaceOf(*start) : std::nullopt;
    struct Candidate { Selectable* widget; Place place; float distance; };
    std::vector<Candidate> candidates;
    for (Selectable* widget : Selectable::All())
    {
        if (&widget->object() == start || !widget->CanBeUsed())
            continue;
        const std::optional<Place> place = PlaceOf(widget->object());
        const std::optional<float> distance = place ? DistanceTo(from ? &*from : nullptr, *place, way) : std::nullopt;
        if (distance)
            candidates.push_back({widget, *place, *distance});
    }
    std::ranges::stable_sort(candidates, {}, &Candidate::distance);
    for (const Candidate& candidate : candidates)
        if (CanReach(*candidate.widget, candidate.place))
            return candidate.widget;
    return nullptr;
}

void MoveFocus(Vector2 way)
{
    if (Selectable* next = NextFrom(focus.focused.get(), way))
        Focus::Set(&next->object());
}
}

SceneObject* Focus::Get()
{
    return focus.focused.get();
}

void Focus::Set(SceneObject* object)
{
    const Ref<SceneObject> before = focus.focused;
    focus.focused = Ref<SceneObject>(object);
    if (before.get() != object)
    {
        if (before)
            before->Send(&IFocusable::OnFocus, false);
        if (focus.focused)
            focus.focused->Send(&IFocusable::OnFocus, true);
    }
    ShowFrame();
    if (focus.byKeys && focus.focused)
        if (ScrollView* list = focus.focused->GetInParents<ScrollView>())
            list->Show(RectOf(*focus.focused));
}

MenuDevice Focus::LastDevice()
{
    return focus.byKeys ? MenuDevice::Keys : MenuDevice::Mouse;
}

Signal<MenuDevice>& Focus::DeviceChanged()
{
    return focus.deviceChanged;
}

Signal<MenuAction, SceneObject*>& Focus::Acted()
{
    return focus.acted;
}

std::vector<Selectable*> Focus::Reachable()
{
    std::vector<Selectable*> controls;
    for (Selectable* control : Selectable::All())
        if (const std::optional<Place> place = PlaceOf(control->object()); place && control->CanBeUsed() && CanReach(*control, *place))
            controls.push_back(control);
    return controls;
}

Selectable* Focus::Neighbour(const Selectable& from, Vector2 way)
{
    return NextFrom(&from.object(), way);
}

void Focus::UseKeys(bool use)
{
    focus.useKeys = use;
    if (!use)
        Set(nullptr);
}

bool Focus::BackWasTaken()
{
    return focus.backTaken;
}

void Focus::PointerWasUsed(SceneObject* pressed)
{
    focus.byKeys = false;
    Set(pressed);
}

void Focus::Run(bool locked)
{
    focus.backTaken = !locked && Input::BackPressed() && !focus.backKeys.empty();
    if (locked)
        return;
    if (focus.backTaken)
    {
        Handler<> onBack = focus.backKeys.back()->m_onBack;   // its holder ends in the call
        onBack();
    }
    Selectable* focused = focus.focused && focus.focused->activeInHierarchy() ? focus.focused->Get<Selectable>() : nullptr;
    if (!focus.useKeys || (focused && focused->TakesKeys()))
        return;
    if (!focused && focus.focused && !focus.focused->activeInHierarchy())
        Set(nullptr);
    const Vector2 way = Direction();
    const bool submitted = WasSubmitted();
    if (way == Vector2() && !submitted)
        return;
    if (!std::exchange(focus.byKeys, true) && focused && !submitted)
        return Set(&focused->object());                  // the first key only shows where we are
    if (submitted && focused && focused->CanBeUsed())
        focused->OnSubmit();
    else if (way != Vector2() && !(focused && focused->CanBeUsed() && focused->OnMove(way)))
        MoveFocus(way);
    else if (!focused)
        MoveFocus({});
}

BackKey::BackKey(Handler<> onBack) : m_onBack(onBack)
{
    focus.backKeys.push_back(this);
}

BackKey::~BackKey()
{
    std::erase(focus.backKeys, this);
}
