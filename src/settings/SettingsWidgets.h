#pragma once
// What the pages of the settings are made of. Their looks are in Layouts/settings/Styles.json.
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/text/Text.h"

// A choice between two options, beside a Toggle. On is the first one.
class LabeledToggle : public Component
{
public:
    Color onColor, offColor;                           // of the chosen option's label, and of the other's
    Signal<bool> ToggeSwitchedOnEvent;

    bool isOn() const { return Get<Toggle>()->isOn(); }
    int GetActiveToggleIndex() const { return isOn() ? 0 : 1; }
    void SetActiveToggleIndex(int index) { SetActiveToggleValue(index == 0); }
    void SetActiveToggleValue(bool value) { Get<Toggle>()->SetOn(value); }
    void SetInteractable(bool interactable) { Get<Toggle>()->SetInteractable(interactable); }

private:
    void Awake() override;
    void OnToggleValueChanged(bool on);

    Ref<Text> m_onLabel{this, "onLabel"}, m_offLabel{this, "offLabel"};
    Ref<SceneObject> m_onMark{this, "onMark"}, m_offMark{this, "offMark"};
    Subscription m_changed;
};

// What stands on an option is pale until that is the chosen one.
class OptionToggleComponent : public Component
{
public:
    void OnToggle(bool chosen);

private:
    void Awake() override { OnToggle(false); }

    Ref<SceneObject> m_underline{this, "underline"};
};

// Above a Slider: says in percent how far to the right it stands.
class SliderPercent : public Component
{
    void LateUpdate() override;

    Ref<Text> m_percent{this, "percent"};
};

// On a control or above it: keys of the texts that SettingHelp shows for it.
class SettingNote : public Component
{
public:
    std::string title, text;
};

// Explains the setting that has the focus.
class SettingHelp : public Component
{
    void LateUpdate() override;

    Ref<Text> m_title{this, "helpTitle"}, m_text{this, "helpText"};
    Ref<SettingNote> m_shown;
};
