#pragma once
// A state with screens of its own.
#include "flow/ContextOwner.h"
#include "flow/States.h"

class NavigationHistoryManager;

class BaseGameState : public BaseState
{
public:
    bool clearUiBySceneNewSceneLoad = true;            // its screens go before another scene comes
    std::unique_ptr<ContextOwner> contextOwner;        // while it is entered

    virtual bool isNonReturnable() const { return false; }     // back never leads here or past it: a race
    virtual bool isSemanticRoot() const { return false; }      // nor past here: the map

    void OnEnter() override;                           // who overrides one calls it first
    void OnPostEnter() override;
    void OnExit() override;
    void OnPaused() override;
    void OnResume() override;

protected:
    NavigationHistoryManager* navigation() const;

private:
    Subscription m_sceneLoading;
};
