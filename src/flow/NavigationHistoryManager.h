#pragma once
// "Back", by key or button: first it closes a screen, then it returns to the state from which the player came.
#include "flow/BaseGameState.h"
#include "flow/FlowEvents.h"

class NavigationHistoryManager : public Component
{
public:
    using StackAction = std::function<void(ContextOwner&)>;

    void GoBack() { OnProcessEscape(false); }
    bool CanGoBack() const;
    ContextOwner* contextOwner() const { return ContextOwner::ofState(); }

    void StateLoadedWithContext(BaseGameState& state, ContextOwner* screens);

    // Shows something that is shown again whenever the player comes back to this state.
    void AddAndExecuteStackActionToCurrentState(const StackAction& action);
    template<class T> void ClearActionStackFor();

    void Update() override;

    // Spare: spare/NavigationHistoryManager.cpp
    void StateLoaded(BaseGameState& state) { HandleNewState(state); }
    void LogTopContext() const { LogTop(false); }
    void LogTopContextSkipNonUser() const { LogTop(true); }        // of those that back may close

private:
    struct StateChangeInteraction
    {
        Ref<BaseGameState> gameState;
        std::vector<StackAction> stackActionsList;
    };

    void OnProcessEscape(bool isPhysicalKey);
    void LogTop(bool excludeNonUserBased) const;
    void HandleNewContext(ContextOwner* screens);
    void HandleNewState(BaseGameState& state);
    void TellAvailability(bool canGoBack) { GlobalEventSystem<UiGoBackAvailabilityChangedEvent>::Raise({canGoBack}); }
    bool IsUILockedOrTutorialDisablesBack() const;

    std::vector<StateChangeInteraction> m_interactionStack;
    Subscription m_stackChanged;
};

template<class T>
void NavigationHistoryManager::ClearActionStackFor()
{
    for (StateChangeInteraction& interaction : m_interactionStack)
        if (interaction.gameState && typeid(*interaction.gameState) == typeid(T))
            return interaction.stackActionsList.clear();
}
