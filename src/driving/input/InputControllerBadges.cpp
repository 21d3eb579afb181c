#include "driving/input/InputControllerBadges.h"
#include "driving/input/InputControlManager.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"

DESCRIBE(InputControllerActionBadge, FIELD(actionReference), FIELD(body), FIELD(bindingIcon), FIELD(bindingText), FIELD(actionButton));
DESCRIBE(InputControllerRebindActionBadge, BASE(InputControllerActionBadge));
DESCRIBE(InputControllerControlsPanel, STORED_AS("InputControllerControlsPanel"));
DESCRIBE(InputControllerRebindControlsPanel, STORED_AS("InputControllerRebindControlsPanel"));
DESCRIBE(UIHardwareStatus, STORED_AS("UIHardwareStatus"));
TEMPLATE_COMPONENT(InputControllerActionBadge);
TEMPLATE_COMPONENT(InputControllerRebindActionBadge);
TEMPLATE_COMPONENT(InputControllerControlsPanel);
TEMPLATE_COMPONENT(InputControllerRebindControlsPanel);
TEMPLATE_COMPONENT(UIHardwareStatus);
HANDLERS(InputControllerRebindActionBadge, HANDLER(StartInteractiveRebind));
HANDLERS(InputControllerRebindControlsPanel, HANDLER(OnCancelRebinding), HANDLER(OnResetBindingsToDefault));

// A badge

InputAction* InputControllerActionBadge::inputAction() const
{
    const InputActions* actions = InputControlManager::inputActionAsset();
    return actions ? actions->Find(actionReference) : nullptr;
}

void InputControllerActionBadge::StopListening()
{
    m_started.End();
    if (InputAction* action = inputAction())
        action->Disable();
}

void InputControllerActionBadge::UpdateState()
{
    const bool shows = InputControlManager::currentSteeringType() == SteeringType::Gamepad;
    (body ? *body : object()).SetActive(shows);
    if (!shows)
        return StopListening();
    InputAction* action = inputAction();
    if (!action)
        return;
    m_inputActionInfo = InputControlManager::GetInputControllerActionInfo(*action);
    if (bindingText)
        bindingText->SetText(m_inputActionInfo.name);
    if (bindingIcon)
    {
        bindingIcon->sprite = m_inputActionInfo.icon;
        bindingIcon->SetEnabled(m_inputActionInfo.icon != nullptr);
    }
    m_started = action->Changed().Subscribe([this](const InputAction&, ActionPhase phase)
    {
        if (phase != ActionPhase::Started)
            return;
        if (actionButton)
            actionButton->Click();
        activateEvent.Raise();
    });
    action->Enable();
}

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
    const size_t index = size_t(std::ranges::find(bindings, wanted) - bindings.begin());
    if (index == bindings.size())
        return LogError(fmt::format("Cannot find binding with ID '{0}' on '{1}'", wanted.id, action->FullName()));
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
    SetRebindingPanelActive(false);
}

void InputControllerRebindControlsPanel::UpdateActions()
{
    InputControllerControlsPanel::UpdateActions();
    for (InputControllerRebindActionBadge* badge : object().GetAllInChildren<InputControllerRebindActionBadge>(true))
        badge->Init([this](InputAction& action, size_t binding, bool all) { PerformInteractiveRebind(action, binding, all); });
}

void InputControllerRebindControlsPanel::SetRebindingPanelActive(bool active, std::string_view text)
{
    rebindingPanel->SetText(text);
    rebindingPanel->object().SetActive(active);
}

void InputControllerRebindControlsPanel::PerformInteractiveRebind(InputAction& action, size_t binding, bool allCompositeParts)
{
    OnCancelRebinding();
    action.Disable();
    const Rebinding::Options options{.excluded = {"<Keyboard>", "<Mouse>"}};
    m_rebindOperation = std::make_unique<Rebinding>(action, binding, options, [this, &action, binding, allCompositeParts](bool chosen)
    {
        FinishRebinding();
        if (!chosen)
            return;
        const size_t next = binding + 1;
        if (allCompositeParts && next < action.Bindings().size() && !action.Bindings()[next].part.empty())
            PerformInteractiveRebind(action, next, true);
        InputControlManager::SaveBindingOverrides(InputControlManager::inputActionAsset()->OverridesToJson());
    });
    SetRebindingPanelActive(true, InputControlManager::GetLocalizedActionName(action.FullName()));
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
    InputControlManager::RemoveAllBindingOverrides();
    UpdateState();
}

// Gamepads that come and go

void UIHardwareStatus::Awake()
{
    m_connection = InputControlManager::GamepadConnectionChangedEvent.Subscribe(Bind<&UIHardwareStatus::SetConnection>(this));
    Hide();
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
    Text& badge = connected ? *connectedBadge : *disconnectedBadge;
    badge.SetText(device.name);
    badge.object().SetActive(true);
    m_hiding.Stop();
    m_hiding = HideLater();
}

Task UIHardwareStatus::HideLater()
{
    co_await Seconds(2);
    Hide();
}
