/*
 * Two cheat windows that act on the game's own services. One lists the story's hints and adds the
 * chosen one after closing itself. The other holds an editor for each stage type's difficulty
 * coefficient: the editors read and write the shared DifficultyCompensatorProxy, and the window
 * saves it once for all of them.
 */
#include "devtools/DevScreens.h"
#include "campaign/StageUtils.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/records/StoryRecords.h"
#include "engine/Template.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "guidance/Guidance.h"
#include "race/DifficultyCompensator.h"

HANDLERS(UICheatStoryHintsTesterContext, HANDLER(OnTestStoryHint));
HANDLERS(UICheatSetupDifficultyCompensatorContext, HANDLER(OnReset), HANDLER(OnApply));
DESCRIBE(DifficultyCompensatorCoeffEditor, FIELD(stageType));
TEMPLATE_COMPONENT(DifficultyCompensatorCoeffEditor);

// Any hint of the story

void UICheatStoryHintsTesterContext::OnActivate()
{
    std::vector<std::string> names;
    for (const GameStoryHintMeta* hint : GameStoryManager::QueryAllStoryHints())
        names.push_back(hint->name);
    m_hintsDropdown->SetOptions(names);
    m_hintsDropdown->SetValueQuietly(0);
}

void UICheatStoryHintsTesterContext::OnTestStoryHint()
{
    const std::vector<const GameStoryHintMeta*> hints = GameStoryManager::QueryAllStoryHints();
    // With no hints the dropdown has no options, and its value could not serve as an index.
    if (hints.empty())
        return;
    // The index comes from a list queried in OnActivate, so both queries must give the hints in
    // the same order. The reference is to the hint itself, not to an element of this vector.
    const GameStoryHintMeta& hint = *hints[size_t(m_hintsDropdown->value())];
    Back();
    if (owner->CanGoBack())                            // and the screen below; where there is none, back would ask whether to quit
        Back();
    GameStoryManager::AddStoryHintByTag(hint.tag);
}

// The difficulty

void DifficultyCompensatorCoeffEditor::OnEnable()
{
    m_stageTypeText->SetText(StageUtils::GetStageCaption(stageType));
    UpdateValue();
}

void DifficultyCompensatorCoeffEditor::ShowValue(float value)
{
    m_valueEditor->SetText(fmt::format("{:.2f}", value));
}

void DifficultyCompensatorCoeffEditor::UpdateValue()
{
    ShowValue(Service<DifficultyCompensatorProxy>().coeffs.at(stageType).GetState().value);
}

bool DifficultyCompensatorCoeffEditor::ApplyChanges()
{
    DifficultyCompensatorCoeff& coeff = Service<DifficultyCompensatorProxy>().coeffs.at(stageType);
    const std::optional<float> typed = ReadTypedNumber<float>(m_valueEditor->text());
    // Text that is no finite number leaves typed empty and counts as no change, as does a
    // difference of up to 0.000001.
    const bool isChanged = typed && std::abs(*typed - coeff.GetState().value) > 1e-6f;
    // A value set by hand starts with its counter at 0 again.
    if (isChanged)
        coeff.SetState({.value = *typed, .counter = 0});
    // Shows the coefficient now in force, so unreadable text is replaced by it.
    UpdateValue();
    return isChanged;
}

void UICheatSetupDifficultyCompensatorContext::OnReset()
{
    // Only the texts become 0.00; the coefficients keep their values until OnApply reads those
    // texts.
    for (DifficultyCompensatorCoeffEditor* editor : object().GetAllInChildren<DifficultyCompensatorCoeffEditor>())
        editor->ShowValue(0);
}

void UICheatSetupDifficultyCompensatorContext::OnApply()
{
    bool isChanged = false;
    // |= calls ApplyChanges for each editor. A short-circuiting || with isChanged on its left
    // would skip the editors after the first change.
    for (DifficultyCompensatorCoeffEditor* editor : object().GetAllInChildren<DifficultyCompensatorCoeffEditor>())
        isChanged |= editor->ApplyChanges();
    // Saved after the loop, so several changed coefficients cost one save and none costs nothing.
    if (isChanged)
        Service<DifficultyCompensatorProxy>().Save();
    Back();
}

SCREEN_SAMPLE(UICheatStoryHintsTesterContext, First) { sample.Screens().Push<UICheatStoryHintsTesterContext>(); }
SCREEN_SAMPLE(UICheatSetupDifficultyCompensatorContext, Even) { sample.Screens().Push<UICheatSetupDifficultyCompensatorContext>(); }
