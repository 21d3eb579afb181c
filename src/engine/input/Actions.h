#pragma once
// What the player can do, and which keys and buttons do it. An action set is a JSON text:
//
//     {"name": "RaceActions",
//      "groups": ["Keyboard&Mouse", "Gamepad"],
//      "maps": [{"name": "Car", "actions": [
//          {"name": "Nitro", "type": "Button", "bindings": [
//              {"path": "<Keyboard>/leftShift", "groups": "Keyboard&Mouse"},
//              {"path": "<Gamepad>/buttonSouth", "groups": "Gamepad", "id": "68a9ef90"}]},
//          {"name": "Steering", "type": "PassThrough", "bindings": [
//              {"composite": "1DAxis", "name": "Keyboard"},
//              {"part": "negative", "path": "<Keyboard>/a", "groups": "Keyboard&Mouse"},
//              {"part": "positive", "path": "<Keyboard>/d", "groups": "Keyboard&Mouse"}]}]}]}
//
//     InputActions actions(text);
//     actions.Map("Car").Enable();
//     m_nitro = actions.Find("Car/Nitro")->Changed().Subscribe([this](const InputAction& action, ActionPhase) { .. });
#include "engine/Signal.h"
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct ControlState;

struct InputBinding
{
    std::string id;                    // what saved overrides name; of one without, its place: "Car/Nitro#0"
    std::string name;
    std::string path;                  // "<Gamepad>/buttonSouth"
    std::string groups;                // joined by ;
    std::string composite;             // "1DAxis": the parts after it pull to the two sides
    std::string part;                  // "negative" or "positive"
    float deadZone = 0;                // what lies beyond it is stretched back to 0..1
    float scale = 1;                   // below 0 it is turned round
    std::optional<std::string> overridePath;   // chosen by the player

    const std::string& EffectivePath() const { return overridePath ? *overridePath : path; }
    bool IsIn(std::string_view group) const;
    bool operator==(const InputBinding&) const = default;
};

enum class ActionType : uint8_t
{
    Button,        // Started and Performed when pressed, Canceled when let go; held when enabled, it waits for the next press
    Value,         // Started when it leaves 0, Performed at each change, Canceled when back at 0
    PassThrough,   // Performed at each change
};
enum class ActionPhase : uint8_t { Started, Performed, Canceled };

class InputAction
{
public:
    InputAction(const std::string& map, std::string name, ActionType type, std::vector<InputBinding> bindings,
                const std::string& group);
    InputAction(const InputAction&) = delete;
    ~InputAction();

    const std::string& Name() const { return m_name; }
    const std::string& FullName() const { return m_fullName; }     // "Car/Nitro"
    const std::vector<InputBinding>& Bindings() const { return m_bindings; }

    void Enable();
    void Disable();                                                // one that is under way is canceled
    bool IsEnabled() const { return m_enabled; }

    float Value() const { return m_value; }                        // 0 while disabled
    bool WasPerformed() const;                                     // in this frame
    Signal<const InputAction&, ActionPhase>& Changed() { return m_changed; }

    void SetOverride(size_t binding, std::optional<std::string> path);

private:
    friend void UpdateActions();
    float ValueOf(const InputBinding& binding, float ControlState::*part) const;
    float ValueOfComposite(size_t composite, float ControlState::*part) const;
    float Strongest(float ControlState::*part) const;
    void Update(bool hearsPresses);
    void UpdateButton(bool hearsPresses);
    void Raise(ActionPhase phase);

    std::string m_name, m_fullName;
    ActionType m_type;
    std::vector<InputBinding> m_bindings;
    const std::string& m_group;                                    // of the set; only its bindings count
    Signal<const InputAction&, ActionPhase> m_changed;
    float m_value = 0;
    int m_performedIn = -1;                                        // frame
    bool m_enabled = false;
    bool m_started = false;
    bool m_held = false;                                           // pressed, whether anyone heard it or not
};

class InputActionMap
{
public:
    std::string name;
    std::vector<std::unique_ptr<InputAction>> actions;

    void Enable();
    void Disable();
};

class InputActions
{
public:
    explicit InputActions(std::string_view json);                  // throws when the text is damaged: it is built in
    InputActions(const InputActions&) = delete;

    const std::string& Name() const { return m_name; }
    InputActionMap& Map(std::string_view name);                    // throws when missing
    InputAction* Find(std::string_view fullName) const;            // "Car/Nitro"
    const std::vector<std::string>& Groups() const { return m_groups; }
    void UseGroup(std::string group) { m_group = std::move(group); }   // empty: all

    std::string OverridesToJson() const;
    bool LoadOverrides(std::string_view json);                     // in place of those before; false and unchanged when damaged
    void RemoveOverrides();

private:
    void GiveWayToOverrides();

    std::string m_name, m_group;
    std::vector<std::string> m_groups;
    std::vector<InputActionMap> m_maps;
};

// Asks the player for a new key or button. Ends with its holder. While it runs no action hears a press.
class Rebinding
{
public:
    struct Options
    {
        std::vector<std::string> excluded;         // devices or controls: "<Keyboard>", "<Gamepad>/start"
        std::string cancel = "<Keyboard>/escape", cancelOnGamepad = "<Gamepad>/select";    // he may have no keys at hand
    };

    // `finished` hears whether the binding has a new path. It may drop this object or start the next one.
    Rebinding(InputAction& action, size_t binding, Options options, std::function<void(bool chosen)> finished);
    Rebinding(const Rebinding&) = delete;
    ~Rebinding();

    void Cancel();
    bool IsRunning() const;

private:
    friend void UpdateActions();
    friend class InputAction;
    bool IsFor(const InputAction& action) const { return m_action == &action; }
    void Forget();
    bool Accepts(std::string_view path) const;
    void Update();
    void Finish(bool chosen);

    InputAction* m_action;
    size_t m_binding;
    Options m_options;
    std::function<void(bool)> m_finished;
    std::string m_best;
    float m_bestValue = 0;
    double m_firstMatch = 0;
};

// "A", "Ц", "Left Shift", "Cross", "Left Stick Up": as printed on the player's keyboard or gamepad.
std::string DisplayName(std::string_view path);

void UpdateActions();   // by BeginInputFrame
