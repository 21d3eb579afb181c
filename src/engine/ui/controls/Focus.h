#pragma once
// The control that keys and gamepad act on. Arrows move to the nearest one in their direction, Enter or A presses it,
// Escape or B goes back. A control takes keys exactly when the pointer could reach it: see docs/screens.md.
#include "engine/Object.h"

class Selectable;

class IFocusable
{
public:
    virtual ~IFocusable() = default;
    virtual void OnFocus(bool focused) = 0;            // also when the mouse only passes over it
};

// Tabs or pages. Of those that nothing covers, the one nearest to the focus gets Q, E and the shoulder buttons.
class IPageTurner
{
public:
    virtual ~IPageTurner() = default;
    virtual void TurnPage(int step) = 0;               // -1 or 1
    virtual bool HasPages() const { return true; }
};

// Marks for layouts, on a control or on anything above it.
class FirstFocus final : public Component {};          // the likeliest next step: a screen starts on the first usable one
class TopBar final : public Component {};              // Tab leads here and back; no screen starts here
class NoFocus final : public Component {};             // for the pointer only, like the buttons over a race

struct FocusMemory
{
    Ref<SceneObject> control;                          // that had the focus last
    Vector2 place;                                     // pixels; if the control goes, the one nearest to here follows
    bool isChosen = false;                             // by the player or by code; else a FirstFocus may still take over
    int turn = 0;                                      // higher on a screen that was opened or used later
};

// On the root of a screen or a pop-up: it takes the focus when it opens, and gets it back when it is uncovered.
// ContextOwner gives one to every screen.
class FocusScope final : public Component
{
public:
    Fresh<FocusMemory> memory;

    void Open();                                       // starts anew
    void Awake() override { Open(); }
    void OnDisable() override;
};

enum class MenuDevice : uint8_t { Keys, Gamepad, Mouse };
enum class MenuAction : uint8_t { Focused, Pressed, Refused, PageTurned, Back };

class Focus
{
public:
    static SceneObject* Get();
    static void Set(SceneObject* object);              // a list scrolls until it is seen; null: to the first focus again
    static bool BackWasTaken();                        // in this frame, by a BackKey: the screen stays
    // Over a race, or after it: these keys count for nothing until a first look is over and none was pressed for a while. One that
    // is still held, as the throttle often is, hinders no other.
    static void AwaitRest(std::vector<std::string> drivingKeys, float firstLook, float quiet);     // seconds
    static bool IsAwaitingRest();
    // Presses that follow each other without a move, by whatever device. Only the first of them may cost something.
    static bool IsInBurst();

    static MenuDevice LastDevice();
    static Signal<MenuDevice>& DeviceChanged();
    // What the player has just done with whichever device, and to which widget (null for Back): the place for sounds.
    static Signal<MenuAction, SceneObject*>& Acted();

    static std::vector<Selectable*> Reachable();       // all that take keys now, also rows that are scrolled away
    static Selectable* Neighbour(const Selectable& from, Vector2 way);   // where an arrow leads; up is {0, 1}; null: nowhere

    static void MoveDown();                            // as the arrow key does

    // For RunTouches.
    static void Run();
    static void PointerIsOn(SceneObject* widget, bool pressed);

private:
    static void Run(const struct MenuKeys& keys);
};

// Whoever holds one gets the back key before the screen does: an open list, a text that is being edited. The latest first.
class BackKey
{
public:
    explicit BackKey(Handler<> onBack);
    BackKey(const BackKey&) = delete;
    ~BackKey();

private:
    friend class Focus;
    Handler<> m_onBack;
};
