/*
 * Small widgets that show facts about a stage or campaign, with their registration for templates.
 * They hold hardly any state: what they are told goes straight to their child objects, by
 * switching these on or off, moving them or setting a level.
 */
#include "campaign/screens/spare/StageMarks.h"
#include "economy/items/InventoryUtils.h"
#include "engine/Template.h"
#include "engine/ui/controls/Toggle.h"
#include "race/Race.h"

DESCRIBE(UnifiedDifficultyImage, FIELD(sprites));
TEMPLATE_COMPONENT(UnifiedDifficultyImage);
DESCRIBE(UICustomizerDependingOnStageType::StageTypeOffsetMirror, FIELD(stageType), FIELD(offsetPosition));
DESCRIBE(UICustomizerDependingOnStageType, FIELD(customizations));
TEMPLATE_COMPONENT(UICustomizerDependingOnStageType);
DESCRIBE(CampaignProgress, FIELD(completeBadge));
TEMPLATE_COMPONENT(CampaignProgress);
DESCRIBE(StageCarPartRewardPreview, BASE(Component));
TEMPLATE_COMPONENT(StageCarPartRewardPreview);
DESCRIBE(StageItemHandler, BASE(Component));
TEMPLATE_COMPONENT(StageItemHandler);
HANDLERS(StageItemHandler, HANDLER(OnToggleValueChanged), HANDLER(OnExpandButtonPressed), HANDLER(OnHideButtonPressed));
DESCRIBE(RaceChainMapPositionDummy, FIELD(raceChainId));
TEMPLATE_COMPONENT(RaceChainMapPositionDummy);

void UICustomizerDependingOnStageType::Start()
{
    // The first entry for the last stage type wins; without one the widget stays put. The offset
    // is added to the current position, so running this twice would move it twice.
    const auto found = std::ranges::find(customizations, RaceContextData::lastStageType(), &StageTypeOffsetMirror::stageType);
    if (found != customizations.end())
        RectOf(*this).SetAnchoredPosition(RectOf(*this).anchoredPosition() + found->offsetPosition);
}

void CampaignProgress::SetProgress(int completed, int total)
{
    for (SceneObject* mark : object().children())
        mark->SetActive(mark->SiblingIndex() < completed);
    // The second condition keeps the badge off for 0 of 0, which Awake sets.
    if (completeBadge)
        completeBadge->object().SetActive(completed >= total && completed > 0);
}

void StageCarPartRewardPreview::Link(const DropItem& item)
{
    // An empty item hides the whole preview, and the stars keep their last level unseen.
    object().SetActive(!item.isEmpty());
    if (!item.isEmpty() && m_starsBar)
        m_starsBar->Set(InventoryUtils::ExtractItem_Level(item.stringId, 1));
}

void StageItemHandler::Awake()
{
    // Takes over the state the toggle starts with; without a toggle the row counts as not chosen.
    OnToggleValueChanged(Get<Toggle>() && Get<Toggle>()->isOn());
}

void StageItemHandler::OnToggleValueChanged(bool value)
{
    m_selected->SetActive(value);
    // Losing the choice folds the friend list, but gaining it does not unfold the list: that takes
    // the expand button.
    if (!value)
        OnHideButtonPressed();
}
