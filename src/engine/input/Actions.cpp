/*
 * Turns the states of controls into values and phases of actions, and lets a player choose other
 * controls. InputActions reads maps and actions from JSON; Enable puts an action into the shared
 * list enabledActions, and UpdateActions, called once a frame, goes through that list. A
 * Rebinding, of which one runs at a time, is updated first, and meanwhile the actions hear no new
 * presses. Chosen controls are overrides on bindings, saved and loaded by the binding's id.
 */
#include "engine/input/Actions.h"
#include "engine/PlainJson.h"
#include "engine/Time.h"
#include "engine/input/Controls.h"
#include <map>

namespace
{
struct ActionRecord
{
    std::string name;
    ActionType type = ActionType::Button;
    std::vector<InputBinding> bindings;
};

struct MapRecord
{
    std::string name;
    std::vector<ActionRecord> actions;
};

struct ActionsRecord
{
    std::string name;
    std::vector<std::string> groups;
    std::vector<MapRecord> maps;
};

struct OverrideRecord
{
    std::string action, id, path;
};

struct OverridesRecord
{
    std::vector<OverrideRecord> bindings;
};
}

DESCRIBE_ENUM(ActionType, Button, Value, PassThrough);
DESCRIBE(InputBinding, FIELD(id), FIELD(name), FIELD(path), FIELD(groups), FIELD(composite), FIELD(part), FIELD(deadZone),
         FIELD(scale));
DESCRIBE(ActionRecord, FIELD(name), FIELD(type), FIELD(bindings));
DESCRIBE(MapRecord, FIELD(name), FIELD(actions));
DESCRIBE(ActionsRecord, FIELD(name), FIELD(groups), FIELD(maps));
DESCRIBE(OverrideRecord, FIELD(action), FIELD(id), FIELD(path));
DESCRIBE(OverridesRecord, FIELD(bindings));

namespace
{
std::vector<InputAction*> enabledActions;      // null: disabled while the list runs
Rebinding* rebinding = nullptr;                // only one asks at a time

// Takes the dead zone off and stretches the rest, so full travel still gives 1: with a zone of
// 0.2, 0.1 gives 0 and 0.6 gives 0.4 / 0.8 = 0.5. The limit of 0.99 keeps the divisor above 0.
float Process(const InputBinding& binding, float value)
{
    if (binding.deadZone > 0)
        value = Sign(value) * std::max(std::abs(value) - binding.deadZone, 0.0f) / (1 - std::min(binding.deadZone, 0.99f));
    return value * binding.scale;
}

// Matches whole steps of a path: "<Keyboard>/f1" lies within "<Keyboard>", while "<Keyboard>/f10"
// does not lie within "<Keyboard>/f1".
bool IsWithin(std::string_view path, std::string_view deviceOrControl)
{
    return path.starts_with(deviceOrControl) && (path.size() == deviceOrControl.size() || path[deviceOrControl.size()] == '/');
}
}

bool InputBinding::IsIn(std::string_view group) const
{
    const std::string_view all = groups;
    // Pieces are compared whole. In "Pad;Keys" they run from 0 to 3 and from 4 to 8, then `begin`
    // is 9 and the loop ends. With `<=` an empty list still has one piece, the empty one.
    for (size_t begin = 0; begin <= all.size();)
    {
        const size_t end = std::min(all.find(';', begin), all.size());
        if (all.substr(begin, end - begin) == group)
            return true;
        begin = end + 1;
    }
    return false;
}

InputAction::InputAction(const std::string& map, std::string name, ActionType type, std::vector<InputBinding> bindings,
                         const std::string& group)
    : m_name(std::move(name)), m_fullName(map + "/" + m_name), m_type(type), m_bindings(std::move(bindings)), m_group(group)
{
    // An id made here holds the binding's place, as in "Race/Steer#2", so moving bindings in the
    // JSON would lead saved overrides to others.
    for (size_t i = 0; i < m_bindings.size(); ++i)
        if (m_bindings[i].id.empty())
            m_bindings[i].id = fmt::format("{}#{}", m_fullName, i);
}

InputAction::~InputAction()
{
    // Nulled, not erased, as UpdateActions may be going through the list. A rebinding for this
    // action is dropped without a call of its `finished`.
    std::ranges::replace(enabledActions, this, nullptr);
    if (rebinding && rebinding->IsFor(*this))
        rebinding->Forget();
}

void InputAction::Enable()
{
    if (std::exchange(m_enabled, true))
        return;
    enabledActions.push_back(this);
    // A button that is already down counts as held, so it has to be let go before it can press.
    m_held = Strongest(&ControlState::value) >= pressPoint;
}

void InputAction::Disable()
{
    if (!std::exchange(m_enabled, false))
        return;
    std::ranges::replace(enabledActions, this, nullptr);
    m_value = 0;
    if (std::exchange(m_started, false))
        Raise(ActionPhase::Canceled);
}

bool InputAction::WasPerformed() const
{
    return m_performedIn == Time::FrameCount();
}

void InputAction::SetOverride(size_t binding, std::optional<std::string> path)
{
    m_bindings.at(binding).overridePath = std::move(path);
    // The key just chosen may still be down; counted as held, it does not press the action at
    // once.
    m_held = Strongest(&ControlState::value) >= pressPoint;
}

float InputAction::ValueOf(const InputBinding& binding, float ControlState::*part) const
{
    const bool counts = m_group.empty() || binding.IsIn(m_group);
    return counts ? Process(binding, ReadControl(binding.EffectivePath()).*part) : 0;
}

// The parts that follow a composite pull to its two sides. Two keys on one side do not pull harder than one.
float InputAction::ValueOfComposite(size_t composite, float ControlState::*part) const
{
    float sides[2] = {};
    // The composite's parts are the bindings right after it, up to the first without a part. One
    // negative key and two positive ones, all at 1, give 1 - 1 = 0.
    for (size_t i = composite + 1; i < m_bindings.size() && !m_bindings[i].part.empty(); ++i)
    {
        float& side = sides[m_bindings[i].part == "positive"];
        side = std::max(side, ValueOf(m_bindings[i], part));
    }
    return Process(m_bindings[composite], sides[1] - sides[0]);
}

// Of all bindings the one that is moved furthest counts.
float InputAction::Strongest(float ControlState::*part) const
{
    float strongest = 0;
    for (size_t i = 0; i < m_bindings.size(); ++i)
    {
        if (!m_bindings[i].part.empty())
            continue;
        const float value = m_bindings[i].composite.empty() ? ValueOf(m_bindings[i], part) : ValueOfComposite(i, part);
        // The sign is kept: -0.8 beats 0.5, and of equals the earlier binding stays.
        if (std::abs(value) > std::abs(strongest))
            strongest = value;
    }
    return strongest;
}

void InputAction::Update(bool hearsPresses)
{
    if (m_type == ActionType::Button)
        return UpdateButton(hearsPresses);
    const float value = Strongest(&ControlState::value);
    // m_value stays as it was while presses are not heard, so a change that is still there
    // afterwards is raised then.
    if (value == m_value || !hearsPresses)
        return;
    m_value = value;
    if (m_type == ActionType::PassThrough)
        return Raise(ActionPhase::Performed);
    // From 0 to 0.5 raises Started and Performed, from there to 0.7 only Performed, and back to 0
    // Canceled.
    if (value != 0 && !std::exchange(m_started, true))
        Raise(ActionPhase::Started);
    if (value == 0)
        m_started = false;
    Raise(value != 0 ? ActionPhase::Performed : ActionPhase::Canceled);
}

void InputAction::UpdateButton(bool hearsPresses)
{
    constexpr float releasePoint = 0.375f;       // lower, or a trigger held near the press point would flutter
    const float highest = Strongest(&ControlState::highest);
    const bool wasHeld = std::exchange(m_held, true);
    m_value = Strongest(&ControlState::value);
    // `highest` may have reached the press point though the value is low again. With 1 and 0, such
    // a tap gets Started, Performed and Canceled within this call.
    if (!wasHeld && highest >= pressPoint && hearsPresses)
    {
        const float now = std::exchange(m_value, highest);
        m_started = true;
        Raise(ActionPhase::Started);
        Raise(ActionPhase::Performed);
        // A listener may have called Disable, which has already raised Canceled.
        if (!m_enabled)
            return;
        m_value = now;
    }
    // While presses are not heard, a button that goes down still becomes held here, so it does not
    // press once the rebinding is over.
    if (m_value >= releasePoint && (wasHeld || highest >= pressPoint))
        return;
    m_held = false;
    if (std::exchange(m_started, false))
        Raise(ActionPhase::Canceled);
}

void InputAction::Raise(ActionPhase phase)
{
    if (phase == ActionPhase::Performed)
        m_performedIn = Time::FrameCount();
    CallListeners([&] { m_changed.Raise(*this, phase); });
}

void InputActionMap::Enable()
{
    for (const auto& action : actions)
        action->Enable();
}

void InputActionMap::Disable()
{
    for (const auto& action : actions)
        action->Disable();
}

InputActions::InputActions(std::string_view json)
{
    ActionsRecord record;
    std::string error;
    if (!FromPlainJson(json, record, &error))
        throw std::runtime_error("Damaged input actions: " + error);
    m_name = record.name;
    m_groups = record.groups;
    for (MapRecord& map : record.maps)
    {
        InputActionMap& made = m_maps.emplace_back();
        made.name = map.name;
        for (ActionRecord& action : map.actions)
        {
            auto bindings = std::move(action.bindings);
            // Each action has its own allocation, so its address holds when the maps move:
            // enabledActions and Rebinding keep plain pointers to it.
            made.actions.push_back(std::make_unique<InputAction>(map.name, action.name, action.type, std::move(bindings), m_group));
        }
    }
}

InputActionMap& InputActions::Map(std::string_view name)
{
    for (InputActionMap& map : m_maps)
        if (map.name == name)
            return map;
    throw std::logic_error(fmt::format("The input actions '{}' have no map '{}'", m_name, name));
}

InputAction* InputActions::Find(std::string_view fullName) const
{
    for (const InputActionMap& map : m_maps)
        for (const auto& action : map.actions)
            if (action->FullName() == fullName)
                return action.get();
    return nullptr;
}

std::string InputActions::OverridesToJson() const
{
    OverridesRecord record;
    for (const InputActionMap& map : m_maps)
        for (const auto& action : map.actions)
            for (const InputBinding& binding : action->Bindings())
                if (binding.overridePath)
                    record.bindings.push_back({action->FullName(), binding.id, *binding.overridePath});
    return ToPlainJson(record);
}

bool InputActions::LoadOverrides(std::string_view json)
{
    OverridesRecord record;
    // Empty text takes all overrides away; damaged text changes nothing. An id that no binding has
    // is passed over.
    if (!json.empty() && !FromPlainJson(json, record))
        return false;
    RemoveOverrides();
    for (const OverrideRecord& entry : record.bindings)
        for (const InputActionMap& map : m_maps)
            for (const auto& action : map.actions)
                for (size_t i = 0; i < action->Bindings().size(); ++i)
                    if (action->Bindings()[i].id == entry.id)
                        action->SetOverride(i, entry.path);
    GiveWayToOverrides();
    return true;
}

// The player's key may since have become the usual one of a new action: that one gets what his choice has left free.
void InputActions::GiveWayToOverrides()
{
    std::map<std::string, std::string> freed;                      // a usual control, by the one that was chosen in its place
    for (const InputActionMap& map : m_maps)
        for (const auto& action : map.actions)
            for (const InputBinding& binding : action->Bindings())
                if (binding.overridePath)
                    freed.emplace(*binding.overridePath, binding.path);
    // Say the player moved an action from A to B, and a new one has B as its usual control: it
    // gets A. If yet another action took A in place of C, it gets C.
    for (const InputActionMap& map : m_maps)
        for (const auto& action : map.actions)
            for (size_t i = 0; i < action->Bindings().size(); ++i)
            {
                if (action->Bindings()[i].overridePath)
                    continue;
                std::string path = action->Bindings()[i].path;
                // Two swapped controls lead in a circle, which the limit on steps ends.
                for (size_t choice = 0; choice < freed.size() && freed.contains(path); ++choice)   // chosen for yet another one
                    path = freed[path];
                if (path != action->Bindings()[i].path)
                    action->SetOverride(i, path);
            }
}

void InputActions::RemoveOverrides()
{
    for (const InputActionMap& map : m_maps)
        for (const auto& action : map.actions)
            for (size_t i = 0; i < action->Bindings().size(); ++i)
                action->SetOverride(i, std::nullopt);
}

Rebinding::Rebinding(InputAction& action, size_t binding, Options options, std::function<void(bool)> finished)
    : m_action(&action), m_binding(binding), m_options(std::move(options)), m_finished(std::move(finished))
{
    if (rebinding)
        rebinding->Cancel();
    rebinding = this;
}

Rebinding::~Rebinding()
{
    Forget();
}

bool Rebinding::IsRunning() const
{
    return rebinding == this;
}

void Rebinding::Forget()
{
    // An older one that has ended must not stop the one that runs now.
    if (IsRunning())
        rebinding = nullptr;
}

void Rebinding::Cancel()
{
    if (IsRunning())
        Finish(false);
}

void Rebinding::Finish(bool chosen)
{
    // Comes first, so that `finished` may start another Rebinding. The override is set before that
    // call too, so the new choice can be saved in it.
    Forget();
    if (chosen)
        m_action->SetOverride(m_binding, m_best);
    const std::function<void(bool)> finished = std::move(m_finished);   // it may destroy this
    if (finished)
        CallListeners([&] { finished(chosen); });
}

bool Rebinding::Accepts(std::string_view path) const
{
    return std::ranges::none_of(m_options.excluded, [&](const std::string& excluded) { return IsWithin(path, excluded); });
}

void Rebinding::Update()
{
    const std::vector<NewPress> presses = NewPresses();
    SwallowPresses();                              // or the button would also press what it was bound to
    for (const NewPress& press : presses)
    {
        const bool goesBack = press.path == "<Gamepad>/buttonEast" && !Accepts(press.path);
        if (press.path == m_options.cancel || press.path == m_options.cancelOnGamepad || goesBack)
            return Finish(false);
        if (!Accepts(press.path) || press.value <= m_bestValue)
            continue;
        // The clock starts at the first match; a stronger one within the 0.1 seconds takes its
        // place but does not lengthen the wait.
        if (m_best.empty())
            m_firstMatch = Time::UnscaledNow();
        m_best = press.path;
        m_bestValue = press.value;
    }
    constexpr double waitForBetter = 0.1;          // seconds, since sticks and triggers move together
    if (!m_best.empty() && Time::UnscaledNow() - m_firstMatch >= waitForBetter)
        Finish(true);
}

void UpdateActions()
{
    // Read before the update, which may end the rebinding: its last frame hears no presses either.
    const bool hearsPresses = !rebinding;
    if (rebinding)
        rebinding->Update();
    // Goes by index, as a listener that enables an action may make the vector move. Nulls are
    // taken out only after the loop.
    for (size_t i = 0, count = enabledActions.size(); i < count; ++i)   // who joins now waits for the next frame
        if (InputAction* action = enabledActions[i])
            action->Update(hearsPresses);
    std::erase(enabledActions, nullptr);
}
