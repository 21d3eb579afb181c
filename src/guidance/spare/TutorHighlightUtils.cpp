/*
 * Shows a localised tip at a target, and holds a row of toggles still for a lesson. PrepareGroup
 * goes before HideGroupItem, which dims an item and switches it off; Cleanup then releases the
 * row.
 */
#include "guidance/spare/TutorHighlightUtils.h"
#include "data/texts/LocDB.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Toggle.h"
#include "foundation/ObjectExtensions.h"

void TutorHighlightUtils::Tip(ContextOwner& screens, SceneObject& target, std::string_view tipKey, TutorHintPreset preset,
                              UITutorFadeContext::Action onClose, TutorHighlightShape shape)
{
    UITutorFadeContext::Tip(screens, {target}, LocDB::Get(tipKey), std::move(onClose), shape, preset);
}

void ToggleGroupTutorHighlightHelper::SetGroupActive(const SceneObject& group, bool active)
{
    // While the group is held its toggles may all be off, so HideGroupItem can switch off even the
    // one that was on.
    if (ToggleGroup* toggles = group.GetInChildren<ToggleGroup>())
        toggles->mayBeAllOff = !active;
    if (ScrollView* list = group.GetInChildren<ScrollView>())
        list->horizontal = active;
}

void ToggleGroupTutorHighlightHelper::HideGroupItem(SceneObject& item)
{
    GetOrAddComponent<CanvasGroup>(item).alpha = 0.3f;
    if (Toggle* toggle = item.Get<Toggle>())
    {
        toggle->SetInteractable(false);
        toggle->SetOn(false);
    }
}

void ToggleGroupTutorHighlightHelper::Cleanup(const SceneObject& group, const SceneObject& content)
{
    SetGroupActive(group, true);
    // Restores opacity and input for each child, dimmed or not, but switches no toggle on again.
    for (const SceneObject* item : content.children())
    {
        if (CanvasGroup* opacity = item->Get<CanvasGroup>())
            opacity->alpha = 1;
        if (Toggle* toggle = item->Get<Toggle>())
            toggle->SetInteractable(true);
    }
}
