/*
 * Keeps the badges that show an action's binding in step with the input actions, and runs the
 * interactive change of a binding. A panel refreshes its badges through the virtual UpdateActions,
 * and the rebinding panel's version also gives each rebind badge a callback into
 * PerformInteractiveRebind. A click on such a badge finds the index of its binding and calls back
 * with it. The running operation lives in m_rebindOperation; what it yields is traded against the
 * other bindings of the "Car" map, shown and saved. The hardware status stands apart: it listens
 * for gamepads and shows one of two badges for a short time.
 */
#include "driving/input/InputControllerBadges.h"
#include "driving/input/InputControlManager.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ScreenSample.h"

DESCRIBE(InputControllerActionBadge, FIELD(actionReference), FIELD(usualControl), FIELD(body), FIELD(bindingIcon),
         FIELD(bindingText), FIELD(actionButton));
DESCRIBE(InputControllerRebindActionBadge, BASE(InputControllerActionBadge));
DESCRIBE(BindingRow, STORED_AS("BindingRow"));
DESCRIBE(InputControllerControlsPanel, STORED_AS("InputControllerControlsPanel"));
DESCRIBE(InputControllerRebindControlsPanel, FIELD(isForKeys));
DESCRIBE(UIHardwareStatus, STORED_AS("UIHardwareStatus"));
TEMPLATE_COMPONENT(InputControllerActionBadge);
TEMPLATE_COMPONENT(InputControllerRebindActionBadge);
TEMPLATE_COMPONENT(BindingRow);
TEMPLATE_COMPONENT(InputControllerControlsPanel);
TEMPLATE_COMPONENT(InputControllerRebindControlsPanel);
TEMPLATE_COMPONENT(UIHardwareStatus);
HANDLERS(InputControllerRebindActionBadge, HANDLER(StartInteractiveRebind));
HANDLERS(InputControllerRebindControlsPanel, HANDLER(OnCancelRebinding), HANDLER(OnResetBindingsToDefault));

// A badge

InputAction* InputControllerActionBadge::inputAction() const
{
    return InputControlManager::FindAction(actionReference);
}

void InputControllerActionBadge::StopListening()
{
    m_started.End();
    if (InputAction* action = inputAction())
        action->Disable();
}

void InputControllerActionBadge::UpdateState()
{
    // A badge for "<Keyboard>/a" shows with every steering type; one for a gamepad control, or
    // with an empty usualControl, shows only while the type is Gamepad.
    const bool shows = usualControl.starts_with("<Keyboard>") || InputControlManager::currentSteeringType() == SteeringType::Gamepad;
    (body ? *body : object()).SetActive(shows);
    // When body is another object, hiding it can leave this component enabled. OnDisable does not
    // come then, so the listening has to end here.
    if (!shows)
        return StopListening();
    InputAction* action = inputAction();
    if (!action)
        return;
    // The search goes by path, not by EffectivePath, so a badge for "<Keyboard>/a" still finds its
    // binding after the player has put another key on it. Without a match it falls back to what
    // the manager gives for the whole action.
    const auto named = std::ranges::find(action->Bindings(), usualControl, &InputBinding::path);
    m_inputActionInfo = usualControl.empty() || named == action->Bindings().end()
                            ? InputControlManager::GetInputControllerActionInfo(*action)
                            : InputControlManager::GetBindingInfo(*action, *named);
    if (bindingText)
        bindingText->SetText(m_inputActionInfo.name);
    if (bindingIcon)
    {
        bindingIcon->sprite = m_inputActionInfo.icon;
        bindingIcon->object().SetActive(m_inputActionInfo.icon != nullptr);
    }
    m_started = action->Changed().Subscribe([this](const InputAction&, ActionPhase phase)
    {
        // The other phases of a press are passed over, so that holding and letting go do not click
        // again.
        if (phase != ActionPhase::Started)
            return;
        if (actionButton)
            actionButton->Click();
        activateEvent.Raise();
    });
    action->Enable();
}

// Runs at each refresh of the panel and replaces the callback. UpdateState renews
// m_inputActionInfo, from which StartInteractiveRebind takes the binding to look for.
void InputControllerRebindActionBadge::Init(RebindingStart rebindingStartEvent)
{
    m_rebindingStartEvent = std::move(rebindingStartEvent);
    UpdateState();
}

void InputControllerRebindActionBadge::StartInteractiveRebind()
{
    InputAction* action = inputAction();
    if (!action || !m_rebindingStartEvent)
        return;
    const InputBinding wanted = m_inputActionInfo.binding.value_or(InputBinding());
    const std::vector<InputBinding>& bindings = action->Bindings();
    // The callback takes an index, not a binding. If nothing matches, the index equals the size of
    // the list and the click ends in the log.
    const size_t index = size_t(std::ranges::find(bindings, wanted) - bindings.begin());
    if (index == bindings.size())
        return LogError(fmt::format("Cannot find binding with ID '{0}' on '{1}'", wanted.id, action->FullName()));
    // A composite is followed by its parts, and those are what gets a control. With the composite
    // at index 2 the rebinding starts at 3 and is told to go on through the parts; a composite
    // without a part after it starts nothing.
    if (wanted.composite.empty())
        m_rebindingStartEvent(*action, index, false);
    else if (index + 1 < bindings.size() && !bindings[index + 1].part.empty())
        m_rebindingStartEvent(*action, index + 1, true);
}

// A panel of them

void InputControllerControlsPanel::UpdateActions()
{
    for (InputControllerActionBadge* badge : object().GetAllInChildren<InputControllerActionBadge>(true))
        badge->UpdateState();
}

void InputControllerControlsPanel::UpdateState()
{
    UpdateActions();
    controllerImage->sprite = InputControlManager::GetInputControllerImage();
    controllerName->SetText(InputControlManager::GetInputControllerName());
}

void InputControllerRebindControlsPanel::OnEnable()
{
    InputControllerControlsPanel::OnEnable();
    // OnDisable drops a running operation but leaves the prompt as it was, so it is hidden when
    // the panel comes back.
    SetRebindingPanelActive(false);
}

void InputControllerRebindControlsPanel::UpdateActions()
{
    InputControllerControlsPanel::UpdateActions();
    for (InputControllerRebindActionBadge* badge : object().GetAllInChildren<InputControllerRebindActionBadge>(true))
    {
        // Each rebind badge needs a BindingRow above it. The label is read at the click, not here,
        // so the prompt shows the text the row has by then.
        const Ref<BindingRow> row = badge->object().GetInParents<BindingRow>();
        badge->Init([this, row](InputAction& action, size_t binding, bool all)
        {
            PerformInteractiveRebind(action, binding, all, row->label->text());
        });
    }
}

void InputControllerRebindControlsPanel::SetRebindingPanelActive(bool active, std::string_view text)
{
    rebindingPanel->Set(text, false);
    rebindingPanel->SetActive(active);
}

const char* InputControllerRebindControlsPanel::group() const
{
    return isForKeys ? GameRaceInputAction::Keyboard : GameRaceInputAction::Gamepad;
}

// Hands out the index too, because overrides are set by index. Only the "Car" map is walked, so
// trades and resets leave the actions of other maps alone.
template<class Visit>
static void ForEachRaceBinding(Visit visit)
{
    for (const auto& action : InputControlManager::inputActionAsset()->Map("Car").actions)
        for (size_t i = 0; i < action->Bindings().size(); ++i)
            visit(*action, i, action->Bindings()[i]);
}

// No key does two things: whatever had the new one gets the old one. An action that lists the old one twice loses both.
static void TradeControls(const InputAction& changed, size_t changedBinding, const std::string& oldPath)
{
    // If nitro goes from N to M and M was the handbrake's, the handbrake gets N. The new path is
    // read from the binding itself, so the override must be in place before this runs.
    const std::string newPath = changed.Bindings()[changedBinding].EffectivePath();
    ForEachRaceBinding([&](InputAction& action, size_t index, const InputBinding& binding)
    {
        // The changed binding has the new path as well; without this test it would be given the
        // old one back.
        if (&action == &changed && index == changedBinding)
            return;
        if (binding.EffectivePath() == newPath)
            action.SetOverride(index, oldPath);
        else if (&action == &changed && binding.EffectivePath() == oldPath)
            action.SetOverride(index, newPath);
    });
}

void InputControllerRebindControlsPanel::PerformInteractiveRebind(InputAction& action, size_t binding, bool allCompositeParts,
                                                                  const std::string& name)
{
    OnCancelRebinding();
    // The action is enabled again by its badge's UpdateState, which FinishRebinding reaches
    // through the panel.
    action.Disable();
    constexpr const char* pays = "<Keyboard>/enter";   // in a free race
    const Rebinding::Options options{.excluded = {isForKeys ? "<Gamepad>" : "<Keyboard>", "<Mouse>", pays}};
    // Copied before the operation starts, since afterwards the binding answers with the new path
    // and the trade needs the old one.
    const std::string oldPath = action.Bindings().at(binding).EffectivePath();
    m_rebindOperation = std::make_unique<Rebinding>(action, binding, options, [=, this, &action](bool chosen)
    {
        if (chosen)
            TradeControls(action, binding, oldPath);
        FinishRebinding();
        if (!chosen)
            return;
        const size_t next = binding + 1;
        // With parts at 3 and 4, choosing a control for 3 asks for 4 next, and an entry that is no
        // part ends the chain. Each choice is saved by itself, so cancelling at 4 keeps what was
        // chosen for 3.
        if (allCompositeParts && next < action.Bindings().size() && !action.Bindings()[next].part.empty())
            PerformInteractiveRebind(action, next, true, name);
        InputControlManager::SaveBindingOverrides(InputControlManager::inputActionAsset()->OverridesToJson());
    });
    SetRebindingPanelActive(true, name);
}

void InputControllerRebindControlsPanel::FinishRebinding()
{
    UpdateState();
    SetRebindingPanelActive(false);
    m_rebindOperation.reset();
}

void InputControllerRebindControlsPanel::OnCancelRebinding()
{
    if (m_rebindOperation)
        m_rebindOperation->Cancel();
    SetRebindingPanelActive(false);
}

void InputControllerRebindControlsPanel::OnResetBindingsToDefault()
{
    bool othersStay = false;
    ForEachRaceBinding([&](InputAction& action, size_t index, const InputBinding& binding)
    {
        // The override is cleared before the check below reads it, so only bindings outside this
        // panel's group can still count. If the keys are reset while a gamepad button stays
        // changed, the rest is saved; if nothing stays, the stored overrides are removed
        // altogether.
        if (binding.IsIn(group()))
            action.SetOverride(index, std::nullopt);
        othersStay |= binding.overridePath.has_value();
    });
    if (othersStay)
        InputControlManager::SaveBindingOverrides(InputControlManager::inputActionAsset()->OverridesToJson());
    else
        InputControlManager::RemoveAllBindingOverrides();
    UpdateState();
}

// Gamepads that come and go

void UIHardwareStatus::Create()
{
    if (const auto layout = FindLayout("UIHardwareStatus"))
        KeepAcrossLoads(Instantiate(*layout));
}

void UIHardwareStatus::Awake()
{
    m_connection = InputControlManager::GamepadConnectionChangedEvent.Subscribe(Bind<&UIHardwareStatus::SetConnection>(this));
    Hide();
    // A gamepad found at the start is announced in the same way as one that comes later.
    if (const InputDevice* gamepad = Input::Gamepad())
        SetConnection(*gamepad, true);
}

void UIHardwareStatus::Hide()
{
    connectedBadge->object().SetActive(false);
    disconnectedBadge->object().SetActive(false);
}

void UIHardwareStatus::SetConnection(const InputDevice& device, bool connected)
{
    Hide();
    (connected ? connectedBadge : disconnectedBadge)->Set(device.name);
    // The earlier countdown must stop. If a gamepad comes at 0 s and goes at 1.5 s, the first
    // countdown would hide the second badge at 2 s instead of 3.5 s.
    m_hiding.Stop();
    m_hiding = HideLater();
}

Task UIHardwareStatus::HideLater()
{
    co_await RealSeconds(2);                           // a race pauses for a gamepad
    Hide();
}

SCREEN_SAMPLE(UIHardwareStatus, Connected)
{
    FindComponent<UIHardwareStatus>()->SetConnection({.kind = DeviceKind::Gamepad, .name = "Wireless Controller"}, true);
    sample.hasWayBack = false;
}
