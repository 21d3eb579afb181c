#pragma once
// A race stands still: its menu, and the count with which it goes on.
#include "engine/ui/text/Text.h"
#include "flow/GameUI.h"
#include "flow/kit/PriceButton.h"

// "Back" is how the player returns to the race.
class UIInGameMenuWindowContext : public BaseContext
{
public:
    bool TryGoBack() override;
    void Update() override;

protected:
    void OnActivate() override;

private:
    DESCRIBED;
    void OnClickResume() { Back(); }
    void OnClickSettings();
    void OnClickControls();
    void OnClickRestart();
    void OnClickExit();

    Ref<SceneObject> m_window{this, "window"};
    Ref<SceneObject> m_exitButton{this, "exit"};
    Ref<PriceButton> m_restartButton{this, "restart"};
    Ref<Text> m_raceName{this, "raceName"}, m_rules{this, "rules"};
    int m_shownInFrame = 0;
};

// 3, 2, 1, in real time. The race is paused and nothing can be pressed until it is over.
class UIRaceResumeCounterContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    bool IsBlockingGoingBack(bool) override { return true; }

    // A player who looks elsewhere gets the whole count again.
    void OnApplicationPause(bool paused) override { Recount(paused); }
    void OnApplicationFocus(bool focused) override { Recount(!focused); }

protected:
    void OnActivate() override;
    void OnDeactivate() override;

private:
    void Recount(bool paused);
    Task CountDown();
    void ShowCounterWithFx(int value);
    void KillAllTweens();

    Ref<Text> m_counter{this, "counter"};
    Task m_countdown;
    std::optional<InterfaceLock> m_lock;
};

void SetRacePaused(bool paused);                       // all of the game, with its sounds
