// Screens on which the player arranges his controls.
#include "driving/input/FlexibleInputControl.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/InputControllerBadges.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/input/KeyNames.h"
#include "engine/ui/layout/LayoutFile.h"
#include "support/Profile.h"
#include <doctest/doctest.h>
#include <regex>
#include <set>

using Fed = InputEvent::Kind;

namespace
{
// The same id has to be used to add the gamepad, to feed it and to remove it.
constexpr int pad = 56;

// A profile with a gamepad connected for as long as the object lives. It cleans up after itself,
// because devices and settings would otherwise reach the next test.
struct GamepadPlayer : TestProfile
{
    GamepadPlayer(std::string name = "Wireless thing", std::string model = "")
    {
        // The gamepad is there, and one frame has passed, before the manager is created, so the
        // manager finds it at its start.
        FeedInput({Fed::DeviceAdded, pad, std::move(name), {}, DeviceKind::Gamepad, std::move(model)});
        Frames(1);
        NewObject("input").Add<InputControlManager>();
        Frames(2);
    }
    ~GamepadPlayer()
    {
        FeedInput({Fed::DeviceRemoved, pad});
        // Takes in the removal that was just fed, as no further frame will run for this player.
        BeginInputFrame();
        SettingsStore().DeleteAll();
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            // Input comes first in each frame, so that what was fed before the call is seen by the
            // objects run after it.
            BeginInputFrame();
            Run(1);
        }
    }
    // Pushes a control down and lets it go, with frames after both, since a press that is never
    // released could not be followed by a second one.
    void Press(const char* control, int device = pad)
    {
        for (const float value : {1.0f, 0.0f})
        {
            FeedInput({Fed::Axis, device, control, {value, 0}});
            Frames(10);                                // longer than a rebinding waits for something better
        }
    }
};
}

TEST_CASE("the player chooses another button for nitro")
{
    GamepadPlayer player;
    REQUIRE(InputControlManager::currentSteeringType() == SteeringType::Gamepad);
    InputControllerRebindControlsPanel& panel = NewScreen<InputControllerRebindControlsPanel>(NewObject("screen"));
    SceneObject& row = NewObject("row", &panel.object());
    // The row stays inactive until the badge has its action and its text, so that its components
    // do not start half set up.
    row.SetActive(false);
    InputControllerRebindActionBadge& badge = row.Add<InputControllerRebindActionBadge>();
    badge.actionReference = "Car/Nitro";
    badge.bindingText = NewObject("name", &row).Add<Text>();
    NewObject("label", &row).Add<Text>();
    row.Add<BindingRow>();
    row.SetActive(true);
    panel.UpdateState();
    // Counts how often the action of the badge is triggered, which shows below which button it is
    // bound to.
    int activated = 0;
    badge.activateEvent.Add([&activated] { ++activated; });
    player.Press("buttonSouth");
    CHECK(activated == 1);

    badge.StartInteractiveRebind();
    CHECK(panel.IsRebindingProcess());
    player.Press("n", KeyboardId);                     // no button of a gamepad
    CHECK(panel.IsRebindingProcess());
    // This press ends the rebinding but does not trigger the action: the count is still 1
    // afterwards, and the next press makes it 2.
    player.Press("buttonNorth");
    CHECK_FALSE(panel.IsRebindingProcess());
    CHECK(badge.bindingText->text() == "Upper button");
    REQUIRE(InputControlManager::LoadBindingOverrides());
    CHECK(InputControlManager::LoadBindingOverrides()->find("68a9ef90-82e3-40c8-b7a4-360d2f31ad2b") != std::string::npos);
    player.Press("buttonNorth");
    CHECK(activated == 2);

    badge.StartInteractiveRebind();
    // Escape gives up the rebinding, and the button chosen before stays in force.
    player.Press("escape", KeyboardId);
    CHECK_FALSE(panel.IsRebindingProcess());
    CHECK(badge.bindingText->text() == "Upper button");
    panel.OnResetBindingsToDefault();
    // After a reset nothing is stored at all, and the first button works again.
    CHECK_FALSE(InputControlManager::LoadBindingOverrides());
    player.Press("buttonSouth");
    CHECK(activated == 3);

    // With another way of steering the row is hidden and the gamepad's button no longer triggers
    // the action, so the count stays at 3.
    InputControlManager::SelectControlProfile(SteeringType::Buttons);
    panel.UpdateState();
    CHECK_FALSE(row.activeSelf());
    player.Press("buttonSouth");
    CHECK(activated == 3);
}

// A slip there leaves a key that does nothing, that nobody can change, or a row that changes another one's.
TEST_CASE("the files of keys and buttons name only what there is, and each can be changed")
{
    // Keys are looked up by name, while controls of a gamepad have to match the whole pattern. A
    // new kind of control in the files must be added to the pattern here.
    const auto isControl = [](const std::string& path)
    {
        static const std::regex onGamepad("<Gamepad>/(button(South|East|West|North)|start|select|dpad/(left|right|up|down)|"
                                          "(left|right)(Shoulder|Trigger|StickPress|Stick/(left|right|up|down)))");
        constexpr std::string_view keys = "<Keyboard>/";
        return path.starts_with(keys) ? KeyCalled(path.substr(keys.size())) != SDL_SCANCODE_UNKNOWN
                                      : std::regex_match(path, onGamepad);
    };
    // Works on the raw text and expects one space after the colon; the path itself is the first
    // group.
    static const std::regex controls(R"re("path": "([^"]*)")re");
    for (const char* name : {"GameRaceInputAction", "GameUIInputAction"})
    {
        // Kept in a variable because the iterators below point into it.
        const std::string file = ReadResource(std::string("InputSystem/") + name, {".json"}).value();
        for (std::sregex_iterator found(file.begin(), file.end(), controls), end; found != end; ++found)
            CHECK_MESSAGE(isControl((*found)[1]), name, ".json: there is no control '", (*found)[1].str(), "'");
    }

    const GameRaceInputAction actions("");
    // No action of the car may use enter or select, since in a free race the same press would also
    // buy time.
    for (const auto& action : actions.Car.actions)
        for (const char* pays : {"<Keyboard>/enter", "<Gamepad>/select"})
            CHECK_MESSAGE(std::ranges::count(action->Bindings(), pays, &InputBinding::path) == 0, action->FullName(), " has ", pays,
                          ", which buys time in a free race");
    // Each page is checked against the bindings of its own device.
    const std::pair<const char*, const char*> pages[] = {
        {"UISettingsMenuControlsKeysContext", "<Keyboard>"}, {"UISettingsMenuControlsGamepadContext", "<Gamepad>"},
    };
    for (const auto& [page, device] : pages)
    {
        std::set<std::string> changeable;
        for (const auto* badge : FindLayout(page)->GetAllInChildren<InputControllerRebindActionBadge>(true))
        {
            changeable.insert(badge->actionReference);
            const InputAction* action = actions.Find(badge->actionReference);
            // The action may be missing, so it is tested before its bindings are read. The usual
            // control written in the layout has to be one of those bindings, or the row would show
            // and change something else.
            const bool isBound = action && std::ranges::count(action->Bindings(), badge->usualControl, &InputBinding::path) > 0;
            CHECK_MESSAGE(isBound, page, ".json: no action '", badge->actionReference, "' with '", badge->usualControl, "'");
        }
        // The other direction: a car action bound on this device needs a row on the page. Whoever
        // adds such an action has to extend the layout as well.
        for (const auto& action : actions.Car.actions)
            if (std::ranges::any_of(action->Bindings(), [&device](const InputBinding& binding) { return binding.path.starts_with(device); }))
                CHECK_MESSAGE(changeable.contains(action->FullName()), page, ".json needs a bindingRow for ", action->FullName());
    }
}

TEST_CASE("which kind of gamepad it is")
{
    // The name is read regardless of case and goes before the model: a look-alike called Xbox
    // counts as one, although its model says DualShock. If neither says anything, the type is
    // Unknown.
    const struct { const char* name; const char* model; InputControllerType type; } cases[] = {
        {"Microsoft XBOX One pad", "", InputControllerType::XBox},
        {"Wireless Controller", "DualShock", InputControllerType::DualShock},
        {"Xbox look-alike", "DualShock", InputControllerType::XBox},
        {"Twin Stick 3000", "", InputControllerType::Unknown},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // Made anew in every round, so the gamepad of the previous case is gone before the next
        // one is connected.
        GamepadPlayer player(c.name, c.model);
        CHECK(InputControlManager::GetInputControllerType() == c.type);
        // Even a gamepad of unknown kind gets a set of icons, and it must cover the whole list
        // below.
        const auto icons = InputControlManager::GetInputControllerIcons();
        REQUIRE(icons);
        for (const char* control : {"buttonSouth", "buttonNorth", "buttonEast", "buttonWest", "systemButton", "start", "select", "leftTrigger",
                                    "rightTriggerButton", "leftShoulder", "rightShoulder", "dpad", "dpad/up", "dpad/left", "dpad/right",
                                    "dpad/down", "leftStick/up", "rightStick", "leftStickPress", "rightStickPress"})
        {
            INFO(control);
            CHECK(icons->GetSprite(control));
        }
        CHECK_FALSE(icons->GetSprite("touchpad"));
        // A direction of the stick without a picture of its own is shown with that of the whole
        // stick.
        CHECK(icons->GetSprite("leftStick/left") == icons->GetSprite("leftStick"));
    }
    CHECK(InputControlManager::GetLocalizedActionName("Car/Nitro") == "Nitro");
    // An action without a name for the player gives an empty text and not its path.
    CHECK(InputControlManager::GetLocalizedActionName("UI/Select").empty());
}

namespace
{
// A workspace of 1000 x 500 units with a button of 100 x 100 in its middle.
struct LayoutScreen : TestProfile
{
    // The order of these members matters: they are initialised from top to bottom, and the control
    // is created inside the workspace.
    RectTransform& workspace = Widget("workspace", nullptr, {1000, 500});
    FlexibleInputControl& control = Widget("nitro", &workspace.object(), {100, 100}).object().Add<FlexibleInputControl>();
    FlexibleInputControlEditor& item = NewObject("item").Add<FlexibleInputControlEditor>();

    LayoutScreen()
    {
        // The tag and the smallest size have to be set before the editor's item is set up from the
        // control.
        control.flexTag = FlexibleInputControlTag::Nitro;
        control.minSizeRect = Widget("smallest", &control.object(), {60, 40});
        item.SetupUsingOriginal(control, workspace);
    }
    static RectTransform& Widget(const char* name, SceneObject* parent, Vector2 size)
    {
        RectTransform& rect = RectOf(NewObject(name, parent));
        rect.SetSizeDelta(size);
        return rect;
    }
    // The rectangle is relative to the widget's own position, so the two are added: 100 x 100 in
    // the middle becomes -50, -50, 100, 100.
    Rect Place(const Component& widget)                // in the workspace, whose middle is 0, 0
    {
        const Rect own = RectOf(widget.object()).rect();
        const Vector3 place = widget.transform().position();
        return {place.x + own.x, place.y + own.y, own.width, own.height};
    }
};
}

TEST_CASE("controls can be moved and resized, but not lost")
{
    using enum FlexResizeType;
    // The workspace reaches from -500 to 500 and from -250 to 250. Moving by -470 would put the
    // left side at -520, so it stops at -499, one unit inside; on the right 399 + 100 gives 499.
    // Resizing moves the named corner and leaves the opposite one: UpRight by 50, 30 keeps -50,
    // -50 and makes 150 x 130. A width of 100 - 70 = 30 is held at 61, just above the smallest of
    // 60.
    const struct { const char* name; FlexResizeType corner; Vector2 drag; Rect place; } cases[] = {
        {"moved", None, {200, 100}, {150, 50, 100, 100}},
        {"against the left and lower border", None, {-470, -220}, {-499, -249, 100, 100}},
        {"against the right and upper border", None, {470, 220}, {399, 149, 100, 100}},
        {"larger to the right", UpRight, {50, 30}, {-50, -50, 150, 130}},
        {"larger to the left", DownLeft, {-50, -30}, {-100, -80, 150, 130}},
        {"as narrow as it may get", DownRight, {-70, 0}, {-50, -50, 61, 100}},
        {"and as low", UpLeft, {0, -70}, {-50, -50, 100, 46}},
        {"up to the borders", UpRight, {480, 230}, {-50, -50, 549, 301}},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        // A fresh screen for each case, since moves and sizes would add up.
        LayoutScreen screen;
        if (c.corner == None)
            screen.item.Move(c.drag, c.drag);
        else
            screen.item.Resize(c.corner, c.drag, c.drag);
        const Rect place = screen.Place(screen.item);
        // The tolerance grows with the value and is about 0.5 at 499, so the single unit kept from
        // the border still counts.
        for (float Rect::*part : {&Rect::x, &Rect::y, &Rect::width, &Rect::height})
            CHECK(place.*part == doctest::Approx(c.place.*part).epsilon(0.001));
        CHECK(screen.item.changed);
        CHECK(screen.item.IsFocused());
    }
    LayoutScreen screen;
    screen.item.Move({600, 0}, {600, 0});              // the pointer has left the workspace
    // A pointer at 600 is beyond the border at 500. The item then stays where it was and loses the
    // focus, instead of being dragged along the edge.
    CHECK(screen.Place(screen.item).x == -50);
    CHECK_FALSE(screen.item.IsFocused());
}

TEST_CASE("the saved place of a control is applied, wherever its parent is")
{
    LayoutScreen screen;
    FlexControlEditorList list;
    list.Add(screen.item);
    // Both moved and resized, so that the saved state has to carry a place as well as a size.
    screen.item.Move({300, -100}, {300, -100});
    screen.item.Resize(FlexResizeType::UpRight, {300, 0}, {20, 40});
    InputControlManager::SaveFlexControl(list);
    const InputControlProfile& profile = InputControlManager::GetCurrentProfile();
    CHECK(profile.isUsingCustomFlexControls);

    // A parent of another size and away from the middle. A place saved relative to the parent
    // would put the second control somewhere else than the first.
    RectTransform& corner = LayoutScreen::Widget("corner", &screen.workspace.object(), {300, 300});
    corner.SetAnchoredPosition({-200, 50});
    FlexibleInputControl& other = LayoutScreen::Widget("other", &corner.object(), {100, 100}).object().Add<FlexibleInputControl>();
    for (FlexibleInputControl* control : {&screen.control, &other})
    {
        // The workspace is passed along, as the saved place refers to it and has to be turned into
        // one within the control's own parent.
        control->ApplyState(profile.GetFlexControlState(FlexibleInputControlTag::Nitro), screen.workspace);
        const Rect wanted = screen.Place(screen.item), place = screen.Place(*control);
        for (float Rect::*part : {&Rect::x, &Rect::y, &Rect::width, &Rect::height})
            CHECK(place.*part == doctest::Approx(wanted.*part).epsilon(0.001));
    }
}
