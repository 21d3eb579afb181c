#pragma once
// The first state: waits for the sign-in, though not for ever, and lets the player settle a conflict of profiles on the spot.
#include "engine/ui/text/Text.h"
#include "flow/BaseGameState.h"

struct SyncWithPlatformResultEvent;

class UILoadSync : public BaseContext
{
public:
    void HideWaitingSign() { m_waiting->SetActive(false); }            // it only stands behind a dialog
    void TellThatServerIsGone(const std::string& why);

private:
    Ref<SceneObject> m_waiting{this, "waiting"}, m_ring{this, "ring"}, m_offline{this, "offline"};
    Ref<Text> m_label{this, "label"}, m_advice{this, "advice"};
};

class LoadSyncState : public BaseGameState
{
public:
    Ref<BaseState> nextState;
    float secondsWaitedBefore = 0;                     // for the server's content; the player's patience is the same

    bool isNonReturnable() const override { return true; }
    void OnEnter() override;
    void OnExit() override;

private:
    Task WaitForSignIn();
    UILoadSync& ShowWaitingScreen();
    Task ShowIfItTakesLong();
    void OnSyncResult(const SyncWithPlatformResultEvent& result);
    void GoOnWithout(const std::string& why);          // the key of a text
    Task SettleConflict();
    Task LoadNextScene(float afterSeconds);

    Ref<RootCanvas> m_canvas;                          // there is no scene yet
    Subscription m_syncResult;
};
