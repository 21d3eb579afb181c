/*
 * Leads the player back on a key or button: the open screens may use the press first, and only
 * then does the stack of visited states give up its top one. Each stack entry keeps the actions
 * that opened its screens, and HandleNewState replays them when the state is entered again. The
 * last entry is the present state, so going back to another needs at least two.
 */
#include "flow/NavigationHistoryManager.h"
#include "account/Account.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/Focus.h"
#include "flow/FlowEvents.h"
#include "flow/GameUI.h"
#include "guidance/Guidance.h"

void NavigationHistoryManager::Update()
{
    if (Input::BackPressed() && !Focus::BackWasTaken())
        OnProcessEscape(true);
    if (ContextOwner* screens = contextOwner())
        GameUI::UpdateWaitingSign(*screens);
}

bool NavigationHistoryManager::IsUILockedOrTutorialDisablesBack() const
{
    return GameUI::IsLocked() || !TutorialHelper::CanBack(contextOwner());
}

bool NavigationHistoryManager::CanGoBack() const
{
    if (ProfileSync::IsStartingUp())                   // its dialogs must close, whatever a lesson that is still to come forbids
        return true;
    if (IsUILockedOrTutorialDisablesBack())
        return false;
    return (contextOwner() && contextOwner()->CanGoBack()) || m_interactionStack.size() > 1;
}

void NavigationHistoryManager::OnProcessEscape(bool isPhysicalKey)
{
    if (!CanGoBack())
    {
        // Even when there is nowhere to go back to, the top screen may still act on the press
        // itself, unless the interface is locked or a lesson forbids it.
        BaseContext* top = contextOwner() ? contextOwner()->GetTopContextItem(false) : nullptr;
        const bool left = top && !IsUILockedOrTutorialDisablesBack() && top->TryGoBack();
        if (left && isPhysicalKey && Time::GetTimeScale() > 0)            // a race's pause is silent
            Focus::Acted().Raise(MenuAction::Back, nullptr);
        return;
    }
    if (isPhysicalKey)                                 // a button on the screen has told of its press
        Focus::Acted().Raise(MenuAction::Back, nullptr);
    GlobalEventSystem<UiPreBackEvent>::Raise({true});
    if (contextOwner() && contextOwner()->HandleEscape(isPhysicalKey))
    {
        // The closed screen's action goes too, or it would open again on the next return to this
        // state.
        if (!m_interactionStack.empty() && !m_interactionStack.back().stackActionsList.empty())
            m_interactionStack.back().stackActionsList.pop_back();
    }
    else if (m_interactionStack.size() > 1)
    {
        // With [map, garage] the garage is dropped and the map entered; HandleNewState then finds
        // the map's entry and replays its actions.
        m_interactionStack.pop_back();
        if (const Ref<BaseGameState> before = m_interactionStack.back().gameState)
            States::Change(*before);
    }
    TellAvailability(true);
}

void NavigationHistoryManager::StateLoadedWithContext(BaseGameState& state, ContextOwner* screens)
{
    HandleNewContext(screens);
    HandleNewState(state);
}

void NavigationHistoryManager::HandleNewContext(ContextOwner* screens)
{
    ContextOwner::SetCurrent(screens);
    // Needs a non-null owner. Assigning replaces the subscription to the previous one.
    m_stackChanged = screens->ShownStackChangedEvent.Subscribe([this] { TellAvailability(CanGoBack()); });
}

void NavigationHistoryManager::HandleNewState(BaseGameState& state)
{
    std::vector<StackAction> pending;
    const auto known = std::ranges::find_if(m_interactionStack, [&](const auto& interaction) { return interaction.gameState == &state; });
    if (known != m_interactionStack.end())
    {
        // Taken out before the entry is erased. A state stands in the stack once: entering B in
        // [A, B, C] gives [A, C, B].
        pending = std::move(known->stackActionsList);
        m_interactionStack.erase(known);
    }
    if (state.isNonReturnable() || state.isSemanticRoot())
        m_interactionStack.clear();
    if (!state.isNonReturnable())
        m_interactionStack.push_back({state, {}});
    TellAvailability(CanGoBack());
    // Replaying records each action again, so it also serves the next return.
    for (const StackAction& action : pending)
        AddAndExecuteStackActionToCurrentState(action);
}

void NavigationHistoryManager::AddAndExecuteStackActionToCurrentState(const StackAction& action)
{
    if (contextOwner())
        action(*contextOwner());
    if (!m_interactionStack.empty())
        m_interactionStack.back().stackActionsList.push_back(action);
}
