#pragma once
// How the menus sound. Every control has a plain sound by itself; a layout gives one another with
//
//     "ButtonSoundFx": {"soundFxType": "ToGoRace"}
#include "audio/Audio.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/controls/Touches.h"

enum class SoundInteractionType : int { FingerDown, FingerUp };        // when it is pressed; when it has acted

// A service: answers whatever the player does to a control, with any device.
class MenuSounds : public Component
{
    void Awake() override;
    void Update() override;
    void OnActed(MenuAction action, SceneObject* widget);
    void Tick();

    Ref<SceneObject> m_focused;
    double m_lastTick = -1;                            // seconds of unscaled time
    Subscription m_acted, m_slid;
};

// On a button or above it.
class ButtonSoundFx : public Component, public IPressable
{
public:
    SoundFxType soundFxType = SoundFxType::Default;
    SoundInteractionType interactionType = SoundInteractionType::FingerDown;

    void PlayOn(SoundInteractionType moment) const;
    void OnPress(const Touch&) override;

protected:
    void OnEnable() override;
    void OnDisable() override { m_acted.End(); }

    Subscription m_acted;
};

// On a slider: a loop for as long as the pointer holds it.
class SliderSoundFx : public Component, public IPressable
{
public:
    SoundFxType soundFxType = SoundFxType::UI;

    void OnPress(const Touch&) override;
    void OnRelease(const Touch&) override { LetGo(); }
    bool IsHeld() const { return m_isHeld; }

private:
    void OnDisable() override { LetGo(); }
    void LetGo();

    Fresh<bool> m_isHeld;
};

// Services: coins that come and go, and a part that is installed.
class MoneyManagerSoundPlayer : public Component
{
    void OnEnable() override;
    void OnDisable() override;

    Subscription m_gained, m_spent;
};

class UpgradeInstalledSoundPlayer : public Component
{
    void OnEnable() override;
    void OnDisable() override { m_installed.End(); }

    Subscription m_installed;
};
