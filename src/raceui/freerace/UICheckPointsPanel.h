#pragma once
// On the preview of a free race: its checkpoints along a line, with what waits at those that the player has not reached.
#include "campaign/screens/StageWidgets.h"
#include "economy/screens/items/InventoryItemCard.h"
#include "engine/ui/controls/Toggle.h"
#include "flow/kit/ItemList.h"

struct FreeRaceInfo;

class UICheckPoint : public Component
{
public:
    enum class State : int { Completed, Current, Next, Locked };

    int randomPositionYMin = 220, randomPositionYMax = 280;            // units from the line up to its reward

    void Link(const CheckPointInfo& checkPointInfo, State state, const FreeRaceInfo& race);

    void OnEnable() override;

    // Spare: raceui/spare/UICheckPoint.cpp
    std::string ToString() const;

private:
    Task AnimateRewards();

    Ref<Text> m_distanceText{this, "distanceText"}, m_number{this, "number"};
    Ref<Image> m_graphPoint{this, "graphPoint"}, m_way{this, "way"};
    Ref<SceneObject> m_tick{this, "tick"}, m_rewardBadge{this, "rewardBadge"};
    Ref<InventoryItemCard> m_itemCard{this, "itemCard"};

    State m_state = State::Locked;
    int m_checkPointNumber = 0;
    InventoryItems m_inventoryItems;                   // they take turns on the card
};

class UICheckPointsPanel : public Component
{
public:
    static UICheckPoint::State GetState(const CheckPointInfo& checkPointInfo, int progressValue);
    void Link(int order);

private:
    Ref<Text> m_checkpointsProgressText{this, "checkpointsProgressText"}, m_totalDistanceText{this, "totalDistanceText"};
    Ref<StageDetails> m_stageDetails{this, "freeRaceDetails"};
    Ref<ItemList> m_checkPoints{this, "checkPoints"};
};

// Beside a Toggle: whether the best run drives along.
class GhostToggle : public Component
{
public:
    void ToggleValue(bool value);

    void OnEnable() override;
    void OnDisable() override { m_changed.End(); }

private:
    Subscription m_changed;
};
