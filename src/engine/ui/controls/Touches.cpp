/*
 * Turns fingers, mouse and wheel into calls on the widgets under them. RunTouches first follows
 * the fingers, then the mouse, then runs the focus; while an InterfaceLock is held it lets go of
 * everything instead. A finger has one Press from the moment it goes down, kept in a shared State,
 * and HitAt decides which graphic it meets. Receivers run in the middle of this and may change the
 * list of presses or destroy widgets, so the code works on copies and on Refs that it tests again.
 */
#include "engine/ui/controls/Touches.h"
#include "engine/Log.h"
#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"
#include "engine/ui/controls/MultiTouch.h"
#include "engine/ui/controls/Selectable.h"

namespace
{
struct Press                                             // of one finger
{
    Touch touch;
    Ref<Canvas> canvas;
    Ref<SceneObject> pressed, dragged;
    bool onWidget = false;
    bool decided = false;                                // it has moved far enough to be a drag
    bool ended = false;                                  // kept for the rest of the frame: others may ask about the finger
};

struct State
{
    std::vector<Press> presses;
    Ref<SceneObject> hovered;
    std::optional<Vector2> pointer;                      // where it was in the frame before
    bool looksAgain = true;                              // for what is under it, even if it has not moved
    float dragThreshold = 10;
    bool isMultiTouch = true;
};

State& Get()
{
    static State state;
    return state;
}

struct Hit
{
    Graphic* graphic = nullptr;
    Canvas* canvas = nullptr;
};

// Later siblings stand in front, children in front of their parent.
Graphic* Find(SceneObject& object, Vector3 point, bool blocked)
{
    // Blocked means that graphics from here down are passed over. A group with ignoresParents
    // drops what it inherited, but its own blocksTouches still counts.
    if (const CanvasGroup* group = object.Get<CanvasGroup>(); group && group->enabled())
        blocked = (blocked && !group->ignoresParents) || !group->blocksTouches;
    const auto local = [&] { return Vector2(object.transform().PointFromWorld(point)); };
    // Tested before the children, because the mask cuts off the whole branch and not just its own
    // graphic.
    if (const RectMask* mask = object.Get<RectMask>(); mask && mask->enabled() && !mask->ClipRect().Contains(local()))
        return nullptr;
    const auto& children = object.children();
    // Counts down without going below zero in an unsigned index: three children are visited as 2,
    // 1, 0, and an empty list not at all.
    for (size_t i = children.size(); i-- > 0;)
        if (Graphic* found = children[i]->activeSelf() ? Find(*children[i], point, blocked) : nullptr)
            return found;
    Graphic* graphic = object.Get<Graphic>();
    const bool takes = graphic && graphic->enabled() && graphic->takesTouches && !blocked;
    // Only this graphic is held to its own rectangle. The children were searched before, so one
    // that sticks out of its parent can still be hit.
    return takes && RectOf(object).rect().Contains(local()) ? graphic : nullptr;
}

Hit HitAt(Vector2 pixels)
{
    const std::vector<Canvas*> canvases = Canvas::All();
    // From the last canvas to the first, and the first hit ends the search. A canvas with a target
    // is passed over.
    for (size_t i = canvases.size(); i-- > 0;)
        if (!canvases[i]->target)
            if (Graphic* found = Find(canvases[i]->object(), canvases[i]->FromPixels(pixels), false))
                return {found, canvases[i]};
    return {};
}

template<class Interface>
SceneObject* ObjectWith(SceneObject* object)
{
    // Starts with the object itself and climbs to the nearest one that has the interface; null
    // when the root is passed.
    while (object && !object->Get<Interface>())
        object = object->parent();
    return object;
}

// The object may be gone, and its receivers may throw: neither may harm the frame.
template<class Interface, class... Params, class... Args>
void Tell(const Ref<SceneObject>& object, void (Interface::*method)(Params...), const Args&... args)
{
    if (!object)
        return;
    try
    {
        object->Send(method, args...);
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("Exception in a touch on '{}': {}", object ? object->name : "a destroyed widget", error.what()));
    }
}

void LetGo(Press& press, bool clicked)
{
    // Both are taken out of the press before anyone is told, so a second call with the same press
    // tells nobody. The order is end of drag, release, click.
    const Ref<SceneObject> dragged = std::exchange(press.dragged, {});
    const Ref<SceneObject> pressed = std::exchange(press.pressed, {});
    const Touch touch = press.touch;
    Tell(dragged, &IDraggable::OnEndDrag, touch);
    Tell(pressed, &IPressable::OnRelease, touch);
    // Tested again here because OnRelease may have destroyed the widget.
    if (!clicked || !pressed)
        return;
    // Told before OnClick, which may close the screen. A control that cannot be used reports
    // Refused but still gets its click, so it has to check for itself, as Toggle does.
    if (const Selectable* control = pressed->Get<Selectable>())
        Focus::Acted().Raise(control->CanBeUsed() ? MenuAction::Pressed : MenuAction::Refused, pressed.get());
    Tell(pressed, &IPressable::OnClick, touch);
}

void Begin(const Finger& finger)
{
    const Hit hit = HitAt(finger.position);
    Press press;
    press.touch = {finger.id, finger.position, finger.position, {}, hit.canvas};
    // Any graphic that takes touches counts, even if nothing above it can be pressed or dragged.
    press.onWidget = hit.graphic != nullptr;
    if (hit.graphic)
    {
        press.canvas = hit.canvas;
        press.pressed = ObjectWith<IPressable>(&hit.graphic->object());
        if (Selectable* control = press.pressed ? press.pressed->Get<Selectable>() : nullptr; control && !control->TakesPress())
            press.pressed = {};
        press.dragged = hit.graphic->object();           // until it is clear who takes the drag
    }
    // Stored before OnPress is sent, so that a receiver asking IsFingerOnWidget already finds this
    // finger.
    Get().presses.push_back(press);
    Focus::PointerIsOn(press.pressed.get(), true);
    Tell(press.pressed, &IPressable::OnPress, press.touch);
}

void BeginDrag(Press& press)
{
    const Vector2 way = press.touch.position - press.touch.start;
    // With a threshold of 10 a way of (6, 8) has the length 10 and is a drag; anything shorter
    // waits for the next move.
    if (press.decided || Length(way) < Get().dragThreshold)
        return;
    // Set even if nobody takes the drag, so the question is asked once per press. Without a taker
    // the press stays and can still become a click.
    press.decided = true;
    SceneObject* object = std::exchange(press.dragged, {}).get();
    // Begins at the graphic that was hit. Whoever refuses the direction passes it on to the next
    // draggable above, so a slider leaves an upright drag to a list around it.
    for (object = ObjectWith<IDraggable>(object); object; object = ObjectWith<IDraggable>(object->parent()))
        if (object->Get<IDraggable>()->TakesDrag(way))
            break;
    if (!object)
        return;
    if (press.pressed != object)                         // a list that is drawn along does not click its rows
        Tell(std::exchange(press.pressed, {}), &IPressable::OnRelease, press.touch);
    press.dragged = object;
    Tell(press.dragged, &IDraggable::OnBeginDrag, press.touch);
}

void Move(size_t index, const Finger& finger)
{
    Press press = Get().presses[index];                  // a handler may start or end others
    press.touch.delta = finger.position - press.touch.position;
    press.touch.position = finger.position;
    press.touch.canvas = press.canvas.get();
    if (press.canvas)
    {
        // In the frame that decides the drag the receiver gets OnBeginDrag and then OnDrag with
        // the same touch.
        BeginDrag(press);
        if (press.decided && press.touch.delta != Vector2())
            Tell(press.dragged, &IDraggable::OnDrag, press.touch);
    }
    // The copy goes back because BeginDrag has changed it; the list may have become shorter in the
    // meantime.
    if (index < Get().presses.size())
        Get().presses[index] = press;
}

void End(size_t index, const Finger& finger)
{
    Press press = Get().presses[index];
    Get().presses[index].ended = true;
    // Until the drag is decided this only remembers the graphic that was hit, and nobody who got
    // no OnBeginDrag may get an OnEndDrag.
    if (!press.decided)
        press.dragged = {};
    if (!press.canvas)
        return;
    const Hit hit = HitAt(finger.position);
    const SceneObject* under = hit.graphic ? ObjectWith<IPressable>(&hit.graphic->object()) : nullptr;
    // A canceled finger releases without a click, and so does one that left the pressed object or
    // whose press went over to a drag elsewhere.
    LetGo(press, finger.phase == FingerPhase::Ended && press.pressed && press.pressed == under);
}

void LetAllGo()
{
    for (Press& press : std::vector(Get().presses))
    {
        if (!press.decided)
            press.dragged = {};
        LetGo(press, false);
    }
    // The presses themselves stay, emptied, so that IsFingerOnWidget keeps its answer for fingers
    // that are still down.
    for (Press& press : Get().presses)
    {
        press.pressed = {};
        press.dragged = {};
    }
}

void FollowFingers()
{
    // Those that ended in the last run go now, before new ones are added.
    std::erase_if(Get().presses, [](const Press& press) { return press.ended; });
    for (const Finger& finger : std::vector(Input::Fingers()))
    {
        const auto isSame = [&](const Press& press) { return press.touch.finger == finger.id; };
        if (finger.phase == FingerPhase::Began)
        {
            // A finger id can come again while its old press is still listed; the lookups by id
            // need one press per finger.
            std::erase_if(Get().presses, isSame);
            if (Get().isMultiTouch || finger.id == Input::Fingers().front().id)
                Begin(finger);
            continue;
        }
        const auto found = std::ranges::find_if(Get().presses, isSame);
        if (found == Get().presses.end())
            continue;
        // An index rather than the iterator, since a handler that adds to the list would
        // invalidate the iterator.
        const size_t index = size_t(found - Get().presses.begin());
        // Comes before End, so that the last stretch of the way still counts for the drag.
        Move(index, finger);
        if (finger.phase == FingerPhase::Ended || finger.phase == FingerPhase::Canceled)
            End(index, finger);
    }
}

void Hover(SceneObject* object)
{
    State& state = Get();
    if (state.hovered == object)
        return;
    // The new state is stored before anyone is told. The old object hears that it is left before
    // the new one hears that it is entered.
    const Ref<SceneObject> before = std::exchange(state.hovered, Ref<SceneObject>(object));
    Tell(before, &IHoverable::OnHover, false);
    Tell(state.hovered, &IHoverable::OnHover, true);
}

// Only where the mouse has moved: the search costs a little.
void FollowMouse()
{
    const Vector2 pointer = Input::PointerPosition();
    // In the first run there is no earlier position, and value_or makes that count as not moved;
    // looksAgain starts the search then.
    const bool moved = pointer != std::exchange(Get().pointer, pointer).value_or(pointer);
    if (std::exchange(Get().looksAgain, false) || moved)
    {
        const Hit hit = HitAt(pointer);
        Hover(hit.graphic ? ObjectWith<IHoverable>(&hit.graphic->object()) : nullptr);
        // A mouse at rest leaves the focus where it is, for instance where the keys have put it.
        if (moved && Input::Fingers().empty())
            Focus::PointerIsOn(Get().hovered.get(), false);
    }
    const Vector2 wheel = Input::Scroll();
    if (wheel == Vector2())
        return;
    const Hit hit = HitAt(pointer);
    SceneObject* object = hit.graphic ? ObjectWith<IWheelable>(&hit.graphic->object()) : nullptr;
    // The wheel climbs until a receiver returns true or nobody is left above.
    while (object && !object->Get<IWheelable>()->OnWheel(wheel))
        object = ObjectWith<IWheelable>(object->parent());
}
}

Vector2 Touch::In(const RectTransform& rect) const
{
    return canvas ? Vector2(rect.transform().PointFromWorld(canvas->FromPixels(position))) : Vector2();
}

Vector2 Touch::DeltaIn(const RectTransform& rect) const
{
    Touch before = *this;
    // Both positions are converted and then subtracted, so the rectangle's own place cancels out
    // and its scale and rotation remain.
    before.position -= delta;
    return In(rect) - before.In(rect);
}

void RunTouches()
{
    if (InterfaceLock::IsLocked())
    {
        for (Selectable* control : Selectable::All())
            if (control->isCostly)
                control->BeNew();                        // whoever grows impatient must not pay once more
        LetAllGo();
        Hover(nullptr);
        Get().looksAgain = true;
        Focus::Run();
        // Dropping an old press with the same id leaves the finger without one, and FollowFingers
        // ignores it until it goes down again.
        for (const Finger& finger : Input::Fingers())    // fingers that go down now stay without effect
            if (finger.phase == FingerPhase::Began)
                std::erase_if(Get().presses, [&](const Press& press) { return press.touch.finger == finger.id; });
        return;
    }
    FollowFingers();
    FollowMouse();
    Focus::Run();
}

void SetMultiTouchEnabled(bool enabled)
{
    Get().isMultiTouch = enabled;
}

Graphic* GraphicAt(Vector2 pixels)
{
    return HitAt(pixels).graphic;
}

bool TakesTouchesAt(SceneObject& widget, Vector2 pixels)
{
    const Canvas* canvas = widget.GetInParents<Canvas>();
    // The search starts at the widget, so masks and groups above it have no say.
    return canvas && !canvas->target && Find(widget, canvas->FromPixels(pixels), false);
}

bool IsFingerOnWidget(int finger)
{
    for (const Press& press : Get().presses)
        if (press.touch.finger == finger)
            return press.onWidget;
    return false;
}

void SetDragThreshold(float pixels)
{
    Get().dragThreshold = pixels;
}
