/*
 * Keeps one focus for the whole interface and moves it for keys, gamepad, pointer and code. Each
 * frame Focus::Run reads the keys, serves the latest BackKey, lets Settle put the focus on the
 * best usable control and only then lets Obey act on the keys, since a control may have gone or
 * been covered in the meantime. All of it shares one FocusState. Each FocusScope holds a
 * FocusMemory whose turn, taken from a common counter, tells which screen was opened or used last;
 * controls outside any scope share withoutScreen.
 */
#include "engine/ui/controls/Focus.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/FocusRing.h"
#include "engine/ui/controls/MenuKeys.h"
#include "engine/ui/controls/Reach.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/layout/LayoutGroups.h"
#include <ranges>

DESCRIBE(FirstFocus, BASE(Component));
DESCRIBE(TopBar, BASE(Component));
DESCRIBE(NoFocus, BASE(Component));
DESCRIBE(FocusScope, BASE(Component));

TEMPLATE_COMPONENT(FirstFocus);
TEMPLATE_COMPONENT(TopBar);
TEMPLATE_COMPONENT(NoFocus);
TEMPLATE_COMPONENT(FocusScope);

namespace
{
struct FocusState
{
    Ref<SceneObject> focused;
    Ref<SceneObject> beforeTopBar;                     // where Tab leads back to
    FocusMemory withoutScreen;                         // for controls that hang on a canvas by themselves
    int turn = 1;                                      // counts up; see FocusMemory
    bool hasNewScreen = false;                         // whose layout may not be worked out yet
    bool mustScroll = false;                           // to the focus, as soon as the layouts are right
    bool backTaken = false;
    MenuDevice device = MenuDevice::Keys;
    MenuKeyReader keys;
    float burstEndsIn = 0;                             // seconds
    Vector2 burstPlace;                                // pixels; of the pointer at the last press
    std::vector<BackKey*> backKeys;
    Signal<MenuDevice> deviceChanged;
    Signal<MenuAction, SceneObject*> acted;
};

FocusState& focus = *new FocusState;                   // never destroyed: static objects may hold a BackKey

FocusMemory& MemoryFor(const SceneObject& widget)
{
    FocusScope* screen = widget.GetInParents<FocusScope>();
    return screen ? screen->memory : focus.withoutScreen;
}

Selectable* ControlOn(const Ref<SceneObject>& widget)
{
    return widget && widget->activeInHierarchy() ? widget->Get<Selectable>() : nullptr;
}

bool IsInTopBar(const Selectable* control)
{
    return control && control->object().GetInParents<TopBar>();
}

void NoteDevice(MenuDevice device)
{
    // Stored before the signal goes out, so a subscriber that asks LastDevice gets the new one.
    if (device != std::exchange(focus.device, device))
        focus.deviceChanged.Raise(device);
}

void GiveFocus(SceneObject* widget)
{
    if (focus.focused == widget)
        return;
    const Ref<SceneObject> before = std::exchange(focus.focused, Ref<SceneObject>(widget));
    if (before)
        before->Send(&IFocusable::OnFocus, false);
    // Read anew, because the old widget's OnFocus may itself have moved or cleared the focus.
    if (focus.focused)
        focus.focused->Send(&IFocusable::OnFocus, true);
}

void Choose(SceneObject& widget)
{
    // While a new screen is pending or the bar is out of reach, the bar is only covered. Its
    // memory then stays chosen, and the focus can return there afterwards.
    if (Selectable* left = ControlOn(focus.focused); !focus.hasNewScreen && IsInTopBar(left) && ReachOf(*left) != Reach::None)
        MemoryFor(left->object()).isChosen = false;    // the bar gets the focus back only if it had it last
    MemoryFor(widget) = {widget, PixelsOf(widget).value_or(Rect()).Center(), true, focus.turn};
    GiveFocus(&widget);
}

void MoveByPlayer(Selectable* control, bool scroll)
{
    if (!control)
        return;
    // A Ref, because Choose runs OnFocus handlers that may do away with the widget; it is checked
    // again before the signal.
    const Ref<SceneObject> widget = control->object();
    const bool moves = focus.focused != widget;
    // Noted only on the way into the bar. Moves within it leave the way back as it was.
    if (IsInTopBar(control) && !IsInTopBar(ControlOn(focus.focused)))
        focus.beforeTopBar = focus.focused;
    // From turn 5, the screen of this widget gets 6 and the counter goes on to 7. A screen opened
    // by the press then gets 7 and wins in BestPlace.
    ++focus.turn;
    Choose(*widget);
    ++focus.turn;                                      // a screen that this opens comes later still
    focus.mustScroll = scroll;
    if (moves && widget)
        focus.acted.Raise(MenuAction::Focused, widget.get());
}

// Finding its place

struct ScreenOffer                                     // where one screen would have the focus
{
    FocusMemory* memory = nullptr;
    std::vector<Selectable*> controls;                 // without those of a top bar
    Selectable* control = nullptr;
    int claim = 0;                                     // among screens that came together: 2 chosen, 1 marked as first
};

bool IsMarked(const Selectable& control)
{
    const FirstFocus* mark = control.object().GetInParents<FirstFocus>();
    return mark && mark->enabled();
}

// In the order of the layout. One in sight is better than one that is not.
Selectable* FirstOf(const std::vector<Selectable*>& controls, bool onlyMarked)
{
    // As best starts at None and only a greater reach makes a first find, a control that cannot be
    // reached is never returned. The result is null if there is no other.
    Selectable* first = nullptr;
    Reach best = Reach::None;
    for (Selectable* control : controls)
    {
        if (onlyMarked && !IsMarked(*control))
            continue;
        // Nothing beats InSight, and what lies in front comes later in the layout, so this one
        // cannot win and ReachOf is spared.
        if (best == Reach::InSight && IsInFront(control->object(), first->object()))
            continue;
        const Reach reach = ReachOf(*control);
        if (reach > best || (first && reach == best && IsInFront(first->object(), control->object())))
        {
            first = control;
            best = reach;
        }
    }
    return first;
}

void MakeOffer(ScreenOffer& offer)
{
    const FocusMemory& memory = *offer.memory;
    Selectable* known = ControlOn(memory.control);
    // A remembered control that is out of reach does not count, nor does one in the top bar unless
    // it was chosen, because no screen starts there.
    if (known && (ReachOf(*known) == Reach::None || (IsInTopBar(known) && !memory.isChosen)))
        known = nullptr;
    // Marks matter only until something is chosen. If the remembered control is itself marked it
    // stays, so the focus does not jump between several marked ones.
    Selectable* marked = known && IsMarked(*known) ? known : memory.isChosen ? nullptr : FirstOf(offer.controls, true);
    offer.claim = memory.isChosen ? 2 : marked ? 1 : 0;
    offer.control = marked ? marked : known;
    // The screen had a control, but it has gone or cannot be reached: after a deleted row, a
    // neighbouring one follows. A memory that never held one goes straight on to the first in the
    // layout.
    if (!offer.control && memory.control.HasReference())
        offer.control = NearestTo(memory.place, offer.controls);
    if (!offer.control)
        offer.control = FirstOf(offer.controls, false);
}

std::vector<Selectable*> TopBarControls()
{
    std::vector<Selectable*> controls;
    std::ranges::copy_if(Selectable::All(), std::back_inserter(controls), IsInTopBar);
    return controls;
}

// On the screen that was opened or used last, of those that have a control within reach.
Selectable* BestPlace()
{
    std::vector<ScreenOffer> offers;
    for (Selectable* control : Selectable::All())
    {
        // The address of the memory identifies the screen. A top bar control also brings up an
        // offer for its screen, as that may remember it, but it is not listed among the controls
        // to choose from.
        FocusMemory* memory = &MemoryFor(control->object());
        auto offer = std::ranges::find(offers, memory, &ScreenOffer::memory);
        if (offer == offers.end())
            offer = offers.insert(offer, {memory});
        if (!IsInTopBar(control))
            offer->controls.push_back(control);
    }
    // No control outside the scopes is left, so the next one that appears there must not inherit
    // an old choice.
    if (std::ranges::count(offers, &focus.withoutScreen, &ScreenOffer::memory) == 0)
        focus.withoutScreen = {};
    // Latest turn first. With turns 7, 7 and 4, the two sevens are compared by claim and, if that
    // is equal, by which control is in front. The screen with 4 is looked at only if neither of
    // them has a usable control.
    std::ranges::stable_sort(offers, std::greater(), [](const ScreenOffer& offer) { return offer.memory->turn; });
    const ScreenOffer* best = nullptr;
    for (ScreenOffer& offer : offers)
    {
        if (best && offer.memory->turn < best->memory->turn)
            break;
        MakeOffer(offer);
        if (!offer.control)
            continue;
        const bool isTie = best && offer.claim == best->claim;
        if (!best || offer.claim > best->claim || (isTie && IsInFront(offer.control->object(), best->control->object())))
            best = &offer;
    }
    return best ? best->control : nullptr;
}

void Remember(Selectable& control)
{
    FocusMemory& memory = MemoryFor(control.object());
    const Selectable* known = ControlOn(memory.control);
    if (memory.isChosen && known && known != &control && known->CanBeUsed())
        return;                                        // it is only covered for now
    // Neither isChosen nor turn is touched: a place that Settle found is no choice of the player
    // and does not count as use of the screen.
    memory.control = control.object();
    memory.place = PixelsOf(control.object()).value_or(Rect()).Center();
}

void ScrollTo(SceneObject& widget)
{
    UpdateLayouts();
    // Goes on up to the root, so that with nested views each one scrolls to the widget.
    for (SceneObject* above = widget.parent(); above; above = above->parent())
        if (ScrollView* list = above->Get<ScrollView>())
            list->Show(RectOf(widget));
}

void Settle()
{
    if (std::exchange(focus.hasNewScreen, false))
    {
        UpdateLayouts();
        // A key still held from the screen before must not run on through the new one.
        focus.keys.StopRepeating();
    }
    Selectable* control = BestPlace();
    // The top bar is only the last resort, when no screen offers a control, and such a focus is
    // not remembered.
    if (control)
        Remember(*control);
    else
        control = FirstOf(TopBarControls(), false);
    SceneObject* widget = control ? &control->object() : nullptr;
    const bool isNew = focus.focused != widget;
    if (isNew && control)
        control->BeNew();                              // the player did not put the focus there
    GiveFocus(widget);
    // The exchange stands first so that mustScroll is reset even when isNew alone would be enough.
    if ((std::exchange(focus.mustScroll, false) || isNew) && focus.focused)
        ScrollTo(*focus.focused);
}

// The keys

// What is not under another screen: first around the focus, then from the front to the back.
template<class Kind, class Fits>
Component* NearestToFocus(Fits fits)
{
    const auto among = [&](const SceneObject& root) -> Component*
    {
        // Kind may be an interface such as IPageTurner, hence the cast. Whatever implements it
        // must be a Component, as the result is used without a check.
        for (Kind* one : root.GetAllInChildren<Kind>())
            if (auto* component = dynamic_cast<Component*>(one); component->isActiveAndEnabled() && fits(*one))
                if (!IsUnderAnotherScreen(component->object()))
                    return component;
        return nullptr;
    };
    // Climbs outwards and searches all that lies below each step, so the first hit shares the
    // closest ancestor with the focus. It stops at the canvas, because the loops below go through
    // all canvases anyway.
    for (const SceneObject* above = focus.focused.get(); above && !above->Get<Canvas>(); above = above->parent())
        if (Component* found = among(*above))
            return found;
    const std::vector<Canvas*> canvases = Canvas::All();
    // Inactive screens and canvases with a target of their own are passed over.
    for (const Canvas* canvas : canvases | std::views::reverse)
        for (const SceneObject* screen : canvas->object().children() | std::views::reverse)
            if (Component* found = canvas->target || !screen->activeInHierarchy() ? nullptr : among(*screen))
                return found;
    return nullptr;
}

void TurnPages(int step)
{
    if (Component* turner = NearestToFocus<IPageTurner>([](const IPageTurner& pages) { return pages.HasPages(); }))
    {
        focus.acted.Raise(MenuAction::PageTurned, &turner->object());
        dynamic_cast<IPageTurner&>(*turner).TurnPage(step);
    }
}

void ScrollNearestView(float heights)
{
    if (Component* view = NearestToFocus<ScrollView>([](const ScrollView& list) { return list.Overflows() && !list.pages; }))
        static_cast<ScrollView*>(view)->ScrollBy(heights);
}

void SwitchTopBar(Selectable* focused)
{
    if (!IsInTopBar(focused))
        return MoveByPlayer(FirstOf(TopBarControls(), false), true);
    // Without this, BestPlace could answer with the same bar control again, since a chosen one is
    // kept even in the bar.
    MemoryFor(focused->object()).isChosen = false;
    Selectable* before = ControlOn(focus.beforeTopBar);
    MoveByPlayer(before && ReachOf(*before) != Reach::None ? before : BestPlace(), true);
}

void Obey(const MenuKeys& keys)
{
    Selectable* focused = ControlOn(focus.focused);
    // A control that is being written in gets the keys for itself.
    if (focused && (focused->TakesKeys() || focused->BeginsToWrite()))
        return;
    // One action a frame, in this order. An arrow comes last and moves the focus only if the
    // control's own OnMove did not use it.
    if (keys.topBar)
        SwitchTopBar(focused);
    else if (keys.pageStep != 0)
        TurnPages(keys.pageStep);
    else if (keys.scroll != 0)
        ScrollNearestView(keys.scroll);
    else if (focused && keys.submit && focused->TakesPress())
    {
        // The focus stays where it is, but this makes it the player's choice and raises the turn
        // of its screen, so that what the press opens ranks above it.
        MoveByPlayer(focused, false);
        ScrollTo(focused->object());                   // now: the press may scroll to what it unfolds
        // Raised before the press, which may do away with the control.
        focus.acted.Raise(MenuAction::Pressed, &focused->object());
        focused->OnSubmit();
    }
    else if (focused && keys.way != Vector2() && !focused->OnMove(keys.way))
        MoveByPlayer(NextInDirection(focused->object(), keys.way), true);
}

// Once a frame, after its presses were judged.
void FollowBurst(const MenuKeys& keys)
{
    constexpr float calm = 0.8f;                       // seconds: longer than between the presses of who grows impatient
    // Presses half a second apart keep the burst going, as each sets it back to 0.8. After a pause
    // of that length, or an arrow in between, the next press finds IsInBurst false and is a first
    // one again.
    if (keys.submit || std::ranges::count(Input::Fingers(), FingerPhase::Began, &Finger::phase) > 0)
    {
        focus.burstEndsIn = calm;
        focus.burstPlace = Input::PointerPosition();
    }
    else if (keys.way != Vector2() || keys.topBar || keys.pageStep != 0)
        focus.burstEndsIn = 0;
    else
        focus.burstEndsIn -= Time::UnscaledDelta();
}
}

void FocusScope::Open()
{
    // The counter has moved on since the player's last move, so this screen ranks above the one it
    // was opened from. The focus itself is not touched here; Settle moves it once the layouts are
    // worked out.
    memory = FocusMemory{.turn = focus.turn};
    focus.hasNewScreen = true;
    for (Selectable* control : object().GetAllInChildren<Selectable>())
        control->BeNew();                              // also when it was open before, with another question
}

// What it has covered is as new to the player as a screen that opens.
void FocusScope::OnDisable()
{
    if (object().parent() && !object().parent()->activeInHierarchy())
        return;                                        // all go
    // Covered means that this screen lies in front and takes the touches at the middle of the
    // control.
    for (Selectable* control : Selectable::All())
        if (const std::optional<Rect> place = PixelsOf(control->object()); place && IsInFront(object(), control->object()))
            if (TakesTouchesAt(object(), place->Center()))
                control->BeNew();
}

SceneObject* Focus::Get()
{
    return focus.focused.get();
}

void Focus::Set(SceneObject* object)
{
    if (!object)
    {
        // An empty memory lets a FirstFocus decide again, while the current turn keeps this screen
        // the last used.
        if (focus.focused && !focus.hasNewScreen)      // else the focus is still on what opened that
            MemoryFor(*focus.focused) = {.turn = focus.turn};
        return GiveFocus(nullptr);
    }
    // A row or a panel may be given too: its first control gets the focus. If there is none, the
    // object itself is taken, and the next Settle looks for a real control.
    const Selectable* control = object->Get<Selectable>() ? object->Get<Selectable>() : object->GetInChildren<Selectable>();
    focus.mustScroll = true;
    Choose(control ? control->object() : *object);
}

bool Focus::BackWasTaken()
{
    return focus.backTaken;
}

void Focus::AwaitRest(std::vector<std::string> drivingKeys, float firstLook, float quiet)
{
    focus.keys.AwaitRest(std::move(drivingKeys), firstLook, quiet);
}

bool Focus::IsAwaitingRest()
{
    return focus.keys.IsAwaitingRest();
}

MenuDevice Focus::LastDevice()
{
    return focus.device;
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
    // In a ScrollView a control out of sight still counts, because scrolling brings it in;
    // elsewhere it must be in sight.
    for (Selectable* control : Selectable::All())
        if (ReachOf(*control) >= (control->object().GetInParents<ScrollView>() ? Reach::OutOfSight : Reach::InSight))
            controls.push_back(control);
    return controls;
}

Selectable* Focus::Neighbour(const Selectable& from, Vector2 way)
{
    // A control that uses left and right for itself has no neighbour there.
    return way.x != 0 && from.TakesSides() ? nullptr : NextInDirection(from.object(), way);
}

void Focus::PointerIsOn(SceneObject* widget, bool pressed)
{
    NoteDevice(MenuDevice::Mouse);
    Selectable* control = widget ? widget->GetInParents<Selectable>() : nullptr;
    Selectable* focused = ControlOn(focus.focused);
    // Passing over something else does not end the writing, but a press does, even one that hits
    // no control.
    if (focused && focused->TakesKeys() && control != focused)
    {
        if (!pressed)
            return;                                    // a text is still being written
        GiveFocus(nullptr);
    }
    // No scrolling here, or the content would slide away under the pointer.
    if (control && control->CanBeUsed() && !control->object().GetInParents<NoFocus>())
        MoveByPlayer(control, false);
}

void Focus::MoveDown()
{
    if (SceneObject* from = Get())
        MoveByPlayer(NextInDirection(*from, {0, -1}), true);
}

bool Focus::IsInBurst()
{
    constexpr float tremble = 24;                      // pixels that a mouse may slip between two clicks
    // A press farther off counts as a first one, even within the time.
    return focus.burstEndsIn > 0 && Length(Input::PointerPosition() - focus.burstPlace) < tremble;
}

void Focus::Run()
{
    const MenuKeys keys = focus.keys.Read();
    Run(keys);
    FollowBurst(keys);
}

void Focus::Run(const MenuKeys& keys)
{
    const bool locked = InterfaceLock::IsLocked();
    if (keys.device)
        NoteDevice(*keys.device);
    // Decided before the handler runs, as that may remove the last BackKey, and kept until the
    // next frame for whoever asks BackWasTaken.
    focus.backTaken = !locked && Input::BackPressed() && !focus.backKeys.empty();
    // Under a lock the focus is neither settled nor moved, so it is still there when the lock
    // ends.
    if (locked)
    {
        focus.keys.StopRepeating();
        return FocusRing::Show(nullptr);
    }
    if (focus.backTaken)
    {
        focus.acted.Raise(MenuAction::Back, nullptr);
        Handler<> onBack = focus.backKeys.back()->m_onBack;        // its holder ends in the call
        onBack();
    }
    Settle();
    // Screens that opened before this Settle may share a turn and compete by claim. What opens
    // from here on ranks above them.
    ++focus.turn;
    Obey(keys);
    if (InterfaceLock::IsLocked())
        return FocusRing::Show(nullptr);               // since that press; its control may be disabled as long as the lock lasts
    // A press or a turned page may have removed or covered the focus, and a move has yet to
    // scroll. Settling again now keeps the ring from showing an outdated place for a frame.
    if (keys.submit || keys.pageStep != 0 || focus.mustScroll)
        Settle();
    FocusRing::Show(focus.focused.get());
}

BackKey::BackKey(Handler<> onBack) : m_onBack(onBack)
{
    focus.backKeys.push_back(this);
}

BackKey::~BackKey()
{
    // Looked up rather than popped, since holders may end in any order.
    std::erase(focus.backKeys, this);
}
