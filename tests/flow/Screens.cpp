/*
 * Tries out the stack of screens on a bare canvas, without a whole game. Screens are pushed,
 * hidden, replaced and popped through their owner, and the active children of the canvas, read in
 * order, are compared with a line of words. Later tests add game states and the navigation
 * component, where going back closes screens first and changes the state after that. The last ones
 * follow a dialog's callbacks and the ways in which it may close.
 */
#include "core/DependencyInjector.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/render/Camera.h"
#include "engine/ui/controls/Button.h"
#include "flow/GameUI.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/UIModalWindowContext.h"
#include "render/MainRender.h"
#include <doctest/doctest.h>

namespace
{
// The number makes separate types out of one body, as the owner tells screens apart by type.
// Number 9 is modal and 3 pauses the main render. TryGoBack counts how often it was asked and
// refuses, since the count is never below 0.
template<int Id>
class Screen : public BaseContext
{
public:
    bool blocksBack = false;
    int backs = 0;

    ContextPreferredOrder preferredDisplayOrder() const override { return Id == 9 ? ContextPreferredOrder::ModalWindow : ContextPreferredOrder::Default; }
    bool shouldPauseMainRender() const override { return Id == 3; }
    bool IsBlockingGoingBack(bool) override { return blocksBack; }
    bool TryGoBack() override { return ++backs < 0; }
};
using Map = Screen<1>;
using Shop = Screen<2>;
using Settings = Screen<3>;
using Dialog = Screen<9>;

struct Broken : BaseContext
{
    Broken() { throw std::runtime_error("no such picture"); }
};

struct Screens
{
    // The members depend on each other in this order: the owner needs the root, and the root needs
    // the object. The comma expression adds the Canvas before the RootCanvas.
    SceneObject& canvas = NewObject("canvas");
    RootCanvas& root = (canvas.Add<Canvas>(), canvas.Add<RootCanvas>());
    ContextOwner owner{root};

    ~Screens()
    {
        UnloadAllScenes();
        FreeDestroyed();
    }

    // Children further back in the list lie in front, so the last word names the topmost screen.
    // Whatever is not one of the three known types counts as a dialog.
    std::string Shown()
    {
        std::string shown;
        for (const SceneObject* child : canvas.children())
            if (child->activeSelf())
                shown += child->Get<Map>() ? "map " : child->Get<Shop>() ? "shop " : child->Get<Settings>() ? "settings " : "dialog ";
        return shown;
    }
};
}

TEST_CASE_FIXTURE(Screens, "screens come and go")
{
    NewObject("camera").Add<Camera>();                 // or there is no scene to pause
    owner.Push<Map>();
    owner.Push<Dialog>();
    owner.Push<Shop>();
    CHECK(Shown() == "map shop dialog ");              // the modal one stays in front
    // The map is in the stack already: it comes to the front and is not shown twice.
    owner.Push<Map>();
    owner.Hide<Dialog>();
    CHECK(Shown() == "shop map ");
    owner.HideStackAndPush<Settings>();
    CHECK(Shown() == "settings ");
    CHECK(MainRender::isPaused);
    // One pop brings back both screens that were hidden together, in their old order, and ends the
    // pause that settings had caused.
    owner.Pop();
    CHECK(Shown() == "shop map ");
    CHECK_FALSE(MainRender::isPaused);
    // Settings take the place of the map alone and leave the shop where it is. The pop puts the
    // map back.
    owner.SubstitutePush<Map, Settings>();
    CHECK(Shown() == "shop settings ");
    owner.Pop();
    CHECK(Shown() == "shop map ");
    owner.SubstituteAndPushMultiple<Map>({screenOf<Settings>, screenOf<Dialog>});
    CHECK(Shown() == "shop settings dialog ");
    CHECK(owner.HandleEscape(true));                   // both at once
    CHECK(Shown() == "shop map ");
    // The shop is already open below the map, so going to it closes what lies above instead of
    // adding another shop.
    owner.PushOrActivatFromStack<Shop>();
    CHECK(Shown() == "shop ");

    owner.Push<Settings>();
    // Cleared while settings hold the pause, which must not outlive them.
    owner.ClearAll();
    CHECK_FALSE(MainRender::isPaused);
    FreeDestroyed();
    CHECK(canvas.children().empty());
}

TEST_CASE_FIXTURE(Screens, "what back closes")
{
    Map& map = owner.Push<Map>();
    owner.MakeCurrentSetupUnescapable();
    CHECK_FALSE(owner.CanGoBack());
    CHECK_FALSE(owner.HandleEscape(true));             // but the map itself is asked
    CHECK(map.backs == 1);
    // The fence is an entry of its own on the stack, so this pop takes away the fence and leaves
    // the map.
    owner.Pop();
    CHECK(Shown() == "map ");
    Shop& shop = owner.Push<Shop>();
    shop.blocksBack = true;
    // True means that the key was used up, not that something closed: the shop refuses and stays,
    // yet nobody else may act on the same stroke.
    CHECK(owner.HandleEscape(true));
    CHECK(Shown() == "map shop ");
    CHECK(shop.backs == 1);
    shop.blocksBack = false;
    CHECK(owner.HandleEscape(true));
    CHECK(Shown() == "map ");

    // The dialog is older than the shop but lies in front of it. Back has to close what the player
    // sees on top, not what was pushed last.
    owner.Push<Dialog>();
    owner.Push<Shop>();                                // behind it
    CHECK(owner.HandleEscape(true));
    CHECK(Shown() == "map shop ");
    CHECK(owner.HandleEscape(true));
    CHECK(Shown() == "map ");
}

TEST_CASE_FIXTURE(Screens, "a screen that cannot be made leaves no trace")
{
    owner.Push<Map>();
    // Tried twice, because a half-made entry left by the first failure might show only when the
    // same screen is asked for again.
    for (int i = 0; i < 2; ++i)
        CHECK_THROWS_WITH(owner.Push<Broken>(), "no such picture");
    CHECK(canvas.children().size() == 1);
    CHECK(owner.IsEndContext());
}

namespace
{
// The number again makes separate states; 4 stands for a race, to which back must not return. The
// base class enters first, as the state's own contextOwner is used right after it.
template<int Id>
struct Place : BaseGameState
{
    bool isNonReturnable() const override { return Id == 4; }
    void OnEnter() override
    {
        BaseGameState::OnEnter();
        contextOwner->Push<Map>();
    }
};
}

TEST_CASE_FIXTURE(Screens, "back closes screens, then returns to the state before, but never into a race")
{
    NavigationHistoryManager& navigation = NewObject("navigation").Add<NavigationHistoryManager>();
    States& states = NewObject("States").Add<States>();
    states.AddState<Place<1>>();
    states.AddState<Place<2>>();
    states.AddState<Place<4>>();
    States::Change<Place<1>>();
    States::Change<Place<2>>();
    ContextOwner::current()->Push<Shop>();

    // The first lock shows a sign and the second does not. Nothing runs the frame loop here, so
    // Update is called by hand to let the sign follow the locks.
    std::optional<InterfaceLock> first = GameUI::LockWithUI(), second = GameUI::Lock();
    navigation.Update();
    CHECK(ContextOwner::current()->IsActive<UIScreenLock>());
    first.reset();                                     // the sign goes with its holder, the lock with the last one
    navigation.Update();
    CHECK_FALSE(ContextOwner::current()->IsActive<UIScreenLock>());
    // The second lock is still held, so this changes nothing. The same call closes the shop once
    // the lock is gone.
    navigation.GoBack();
    CHECK(ContextOwner::current()->IsActive<Shop>());
    second.reset();
    navigation.GoBack();
    CHECK_FALSE(ContextOwner::current()->IsActive<Shop>());
    CHECK(States::IsCurrent<Place<2>>());
    navigation.GoBack();
    CHECK(States::IsCurrent<Place<1>>());
    CHECK_FALSE(navigation.CanGoBack());

    // The way is now 1, 4, 2. Back from 2 would lead to 4, which cannot be returned to, so 2
    // stays, and the 1 behind it is not reached either.
    States::Change<Place<4>>();
    States::Change<Place<2>>();
    navigation.GoBack();
    CHECK(States::IsCurrent<Place<2>>());
}

TEST_CASE_FIXTURE(Screens, "who is told that a screen closes may lead to another state")
{
    NewObject("navigation").Add<NavigationHistoryManager>();
    States& states = NewObject("States").Add<States>();
    states.AddState<Place<1>>();
    states.AddState<Place<2>>();
    States::Change<Place<1>>();
    UIModalWindowContext::ShowLocalized("Over", "", "On")->deactivateCallbackAction = [] { States::Change<Place<2>>(); };
    UIModalWindowContext::CloseCurrentModalWindow();
    // Both places show a map, so this holds before and after the change. The state itself is
    // checked after the end-of-frame tasks, which leaves the callback's change time to take place.
    CHECK(ContextOwner::current()->IsActive<Map>());
    RunEndOfFrameTasks();
    CHECK(States::IsCurrent<Place<2>>());
}

TEST_CASE_FIXTURE(Screens, "a dialog asks one question at a time")
{
    NewObject("navigation").Add<NavigationHistoryManager>();
    ContextOwner::SetCurrent(&owner);
    std::string heard;
    const auto hear = [&heard](const char* what) { return [&heard, what] { heard += what; }; };
    owner.Push<Map>();
    UIModalWindowContext::ShowLocalized("Fuel", "Buy some?", "Yes", "No", hear("old "), hear("old "));
    // The second question replaces the first along with its callbacks, so neither answer to the
    // old one may be heard.
    UIModalWindowContext* dialog = UIModalWindowContext::ShowLocalized("Fuel", "Buy more?", "Yes", "No", hear("yes "), hear("no "));
    dialog->deactivateCallbackAction = hear("closed ");
    // The dialog reports that it has closed before it gives the answer, so an answer that opens
    // another screen does not collide with it.
    canvas.FindInChildren("ok")->Get<Button>()->OnClick({});
    CHECK(heard == "closed yes ");
    CHECK_FALSE(owner.IsActive<UIModalWindowContext>());

    // Escape is used up but does not close this one. Closing it from code works and is no answer,
    // so the callback for "no" stays silent.
    UIModalWindowContext::ShowLocalized("Wait", "", {}, {}, {}, hear("no "))->SetCancelableByButtonOnly(true);
    CHECK(owner.HandleEscape(true));
    CHECK(owner.IsActive<UIModalWindowContext>());
    UIModalWindowContext::CloseCurrentModalWindow();
    CHECK_FALSE(owner.IsActive<UIModalWindowContext>());
    CHECK(heard == "closed yes ");

    // The shop is pushed later and refuses to go back, and in the second round a fence is added
    // too. The dialog's button must still close the dialog and nothing else, so it cannot rely on
    // a plain pop or on going back.
    for (const bool isFenced : {false, true})
    {
        UIModalWindowContext::ShowLocalized("Restored", "", "Yes");
        owner.Push<Shop>().blocksBack = true;          // behind it, as what the player has waited for
        if (isFenced)
            owner.MakeCurrentSetupUnescapable();
        canvas.FindInChildren("ok")->Get<Button>()->OnClick({});
        CHECK(Shown() == "map shop ");
    }
}
