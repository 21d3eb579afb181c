/*
 * Fills the preview of a free race: texts for progress and total distance, then one row per
 * checkpoint, coloured and labelled by how its number compares with the player's progress. The
 * panel's Link gives each row its state and the race; the row works out what reward is still to be
 * won and runs a task that shows the items in turn. Apart from that, a toggle keeps its control
 * and the stored ghost setting in step.
 */
#include "raceui/freerace/UICheckPointsPanel.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "data/texts/LocDB.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "flow/widgets/Scrolling.h"

DESCRIBE(UICheckPoint, FIELD(randomPositionYMin), FIELD(randomPositionYMax));
TEMPLATE_COMPONENT(UICheckPoint);
DESCRIBE(UICheckPointsPanel, BASE(Component));
TEMPLATE_COMPONENT(UICheckPointsPanel);
DESCRIBE(GhostToggle, BASE(Component));
TEMPLATE_COMPONENT(GhostToggle);

// One checkpoint

void UICheckPoint::Link(const CheckPointInfo& checkPointInfo, State state, const FreeRaceInfo& race)
{
    // One sequence serves all rows, so the heights run on from row to row. It is never freed, so
    // no destructor runs at exit.
    static RandomSequence& heights = *new RandomSequence(1);
    m_state = state;
    m_checkPointNumber = checkPointInfo.number;
    // Relies on the order of the enum: Completed and Current must stay before Next and Locked.
    const bool isReached = state <= State::Current;
    m_graphPoint->SetColor(StyleColor(isReached ? "gain" : state == State::Next ? "accent" : "buttonTop"));
    m_way->SetColor(StyleColor(isReached ? "gain" : "buttonTop"));
    m_tick->SetActive(isReached);
    m_number->SetText(isReached ? "" : std::to_string(checkPointInfo.number));
    m_number->SetColor(StyleColor(state == State::Next ? "onAccent" : "text"));
    m_distanceText->SetText(state == State::Next ? race.nextDistanceAsString() + " " + FreeRaceInfo::DistanceUnit() : "");

    // A reached checkpoint gets an empty list, which hides its badge and keeps OnEnable from
    // starting the animation.
    m_inventoryItems = isReached ? InventoryItems() : InventoryUtils::GenerateItems(checkPointInfo.reward, true);
    m_rewardBadge->SetActive(!m_inventoryItems.empty());
    RectTransformExtensions::SetHeight(RectOf(*m_rewardBadge), float(heights.Next(randomPositionYMin, randomPositionYMax)));
    // A row that is already active gets no enabling of its own, so it is started by hand, after
    // the items are set.
    if (isActiveAndEnabled())
        OnEnable();
}

void UICheckPoint::OnEnable()
{
    // Without this a row linked twice would run two loops on the same card.
    StopTasks();
    if (!m_inventoryItems.empty())
        AnimateRewards();
}

Task UICheckPoint::AnimateRewards()
{
    constexpr float fadeTime = 0.5f, stayTime = 1;     // seconds
    CanvasGroup& card = *m_itemCard->Get<CanvasGroup>();
    KillTweens(card);
    card.alpha = 0;
    // Three items go 0, 1, 2, 0 and so on. The remainder needs a list that is not empty, which
    // OnEnable has checked; a single item fades in and stays.
    for (size_t shown = 0;; shown = (shown + 1) % m_inventoryItems.size())
    {
        m_itemCard->Set(m_inventoryItems[shown]);
        co_await TweenAlpha(card, 1, fadeTime).Unscaled();
        if (m_inventoryItems.size() == 1)
            co_return;
        co_await TweenAlpha(card, 0, fadeTime).Delay(stayTime).Unscaled();
    }
}

// All of them

UICheckPoint::State UICheckPointsPanel::GetState(const CheckPointInfo& checkPointInfo, int progressValue)
{
    using enum UICheckPoint::State;
    // With a progress of 3, checkpoint 2 is Completed, 3 Current, 4 Next and 5 Locked.
    const int ahead = checkPointInfo.number - progressValue;
    return ahead < 0 ? Completed : ahead == 0 ? Current : ahead == 1 ? Next : Locked;
}

void UICheckPointsPanel::Link(int order)
{
    const FreeRaceInfo* race = FreeRaceManager::GetFreeRaceInfo(order);
    if (!race)
        return;
    m_stageDetails->Set(StageType::Free);
    m_checkpointsProgressText->SetText(FormatText(LocDB::Get("#ui_stage_checkpoints_progress"), race->progressValue, race->progressMax()));
    m_totalDistanceText->SetText(FormatText(LocDB::Get("#ui_stage_distance"), race->finishDistanceAsString(), FreeRaceInfo::DistanceUnit()));
    m_checkPoints->Fill<UICheckPoint>(race->GetCheckPoints(), [race](UICheckPoint& entry, const CheckPointInfo& checkPoint)
    {
        entry.Link(checkPoint, GetState(checkPoint, race->progressValue), *race);
    });
    // The rows need their places before the list can scroll to one. Numbers count from 1 and rows
    // from 0, so checkpoint 4 is row 3.
    UpdateLayouts();
    UIScrollExtensions::ScrollTo(*m_checkPoints->Get<ScrollView>(), &m_checkPoints->row(race->GetCurrentCheckPoint().number - 1), 0);
}

// The ghost

void GhostToggle::OnEnable()
{
    ToggleValue(FreeRaceManager::showGhost());
    m_changed = Get<Toggle>()->changed.Subscribe([this](bool on) { ToggleValue(on); });
}

void GhostToggle::ToggleValue(bool value)
{
    FreeRaceManager::SetShowGhost(value);
    // Quietly, since a change raised here would come back into this method through the
    // subscription.
    Get<Toggle>()->SetOnQuietly(value);
}
