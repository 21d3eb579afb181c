#pragma once
// A developer's screens between races. The debug menu opens them; their words are English only.
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "flow/BaseContext.h"
#include "foundation/Texts.h"

enum class StageType : int;

template<class T>
std::optional<T> ReadTypedNumber(std::string_view text)                // empty unless all of it is a finite one
{
    const std::optional<T> number = ParseNumber<T>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

class DevWindowContext : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
};

class UICheatStoryHintsTesterContext : public DevWindowContext
{
    DESCRIBED;
    void OnActivate() override;
    void OnTestStoryHint();

    Ref<Dropdown> m_hintsDropdown{this, "hints"};
};

class DifficultyCompensatorCoeffEditor : public Component
{
public:
    StageType stageType{};

    void UpdateValue();
    bool ApplyChanges();                               // whether the coefficient is another now
    void ShowValue(float value);

private:
    void OnEnable() override;

    Ref<Text> m_stageTypeText{this, "name"};
    Ref<InputField> m_valueEditor{this, "input"};
};

class UICheatSetupDifficultyCompensatorContext : public DevWindowContext
{
    DESCRIBED;
    void OnReset();
    void OnApply();
};
