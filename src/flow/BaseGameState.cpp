/*
 * Gives a game state its own screens: entering builds their owner on the scene's root canvas,
 * post-entering fences off what is open by then from going back, and leaving clears everything.
 */
#include "flow/BaseGameState.h"
#include "core/DependencyInjector.h"
#include "flow/NavigationHistoryManager.h"

void BaseGameState::OnEnter()
{
    RootCanvas* root = FindComponent<RootCanvas>();
    if (!root)
        throw std::logic_error("No UIRoot in the scene. Halting UI initialization");
    contextOwner = std::make_unique<ContextOwner>(*root);
    if (clearUiBySceneNewSceneLoad)
        m_sceneLoading = States::SceneLoadingEvent.Subscribe([this] { contextOwner->ClearAll(); });
}

void BaseGameState::OnPostEnter()
{
    contextOwner->MakeCurrentSetupUnescapable();
    if (NavigationHistoryManager* history = navigation())
        history->StateLoadedWithContext(*this, contextOwner.get());
}

void BaseGameState::OnExit()
{
    // The handler uses contextOwner, so the subscription ends before the owner goes.
    m_sceneLoading.End();
    // Empty if OnEnter threw for want of a root canvas.
    if (contextOwner)
        contextOwner->ClearAll();
    contextOwner = nullptr;
}

void BaseGameState::OnPaused()
{
    contextOwner->HandlePause();
}

void BaseGameState::OnResume()
{
    contextOwner->HandleResume();
}

NavigationHistoryManager* BaseGameState::navigation() const
{
    return DependencyInjector::Resolve<NavigationHistoryManager>();
}
