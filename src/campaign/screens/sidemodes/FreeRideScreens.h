/*
 * Declares the parts through which the player finds, buys and tunes a free ride. FreeRideState
 * puts UIFreeRideContext in the place of the map, and the context fills its list with
 * FreeRideCardTemplate. UIFreeRidePanel stands apart from them: Link has to tell it which stage it
 * serves, and from then on it keeps its sliders, lock and results in step with that stage.
 */
#pragma once
// The way to a free ride: its card on the world map, the list of its roads, and its part of the preview.
#include "economy/screens/items/UICost.h"
#include "engine/ui/controls/Slider.h"
#include "flow/ContextOwner.h"
#include "flow/States.h"
#include "flow/kit/ItemList.h"
#include "flow/widgets/Badges.h"

class StageMetaWrapper;
struct FreeRideInfo;
// A forward declaration is enough for the reference and the pointer to member below.
struct TrackCustomData;

class UIFreeRideButton : public Component              // locked until the story opens it
{
public:
    void UpdateState();
    // Whether the gate is completed is asked again at each enabling, as the story may have moved
    // on meanwhile.
    void OnEnable() override { UpdateState(); }

private:
    Ref<SceneObject> m_lockBadge{this, "freeRideLock"};
    Ref<Image> m_picture{this, "picture"};
    Ref<Text> m_note{this, "note"};
};

class FreeRideCardTemplate : public Component
{
public:
    void Link(const FreeRideInfo& road);

private:
    Ref<Image> m_coverImage{this, "coverImage"};
    Ref<Text> m_nameText{this, "nameText"}, m_record{this, "record"};
    Ref<SceneObject> m_locked{this, "locked"};
    Ref<UICost> m_lockedCostPanel{this, "lockedCostPanel"};
};

class UIFreeRideContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool TryGoBack() override;

private:
    DESCRIBED;
    void OnActivate() override { ShowRoads(); }
    void Update() override;
    void ShowRoads();
    void OnClick(int index);
    void OnDialogBuyClick(const FreeRideInfo& road);

    Ref<ItemList> m_roads{this, "roads"};
    // How many roads were locked at the last filling; a different number makes Update fill the
    // list again.
    int m_shownLocks = 0;
};

class FreeRideState : public BaseState
{
    void OnInit() override { belongsToWorldMap = true; }
    void OnEnter() override;
};

// What the player has done on a road, and four sliders that shape it.
class UIFreeRidePanel : public Component
{
public:
    void Link(const StageMetaWrapper& race, ContextOwner& screens);

    void Awake() override;
    void Update() override;
    void OnDisable() override;

private:
    DESCRIBED;
    struct Setting
    {
        Ref<Slider> slider;
        // Names the field that the slider drives, so that one loop can serve all the settings.
        float TrackCustomData::*scale;
    };

    TrackCustomData& customData() const;
    void SetStatisticValues();
    void UpdateLockPanel();
    void ShowHint(const std::string& setting);
    void OnCornerHintClick() { ShowHint("turn"); }
    void OnHeightHintClick() { ShowHint("slope"); }
    void OnBankingHintClick() { ShowHint("banking"); }
    void OnTrafficHintClick() { ShowHint("trafic"); }
    void OnLockPanelButtonPressed();

    Ref<Text> m_totalWins{this, "totalWins"}, m_currentWinStreak{this, "currentWinStreak"}, m_bestWinStreak{this, "bestWinStreak"};
    Ref<Text> m_totalDistance{this, "totalDistance"}, m_maxSpeed{this, "maxSpeed"};
    Ref<SceneObject> m_wins{this, "wins"}, m_lockPanel{this, "lockPanel"}, m_unlock{this, "unlock"};
    Ref<Slider> m_cornerSettingsSlider{this, "cornerSettingsSlider"}, m_heightSettingsSlider{this, "heightSettingsSlider"};
    Ref<Slider> m_bankingSettingsSlider{this, "bankingSettingsSlider"}, m_trafficSettingsSlider{this, "trafficSettingsSlider"};
    // Filled in Awake and then left alone, because the slider handlers refer to its elements.
    std::vector<Setting> m_settings;
    // Not owned. Link sets it, and ShowHint opens its window there.
    ContextOwner* m_screens = nullptr;
    // A stage of -1 means that Link has not run; Update, OnDisable and the change of units then do
    // nothing.
    int m_stageId = -1, m_order = 0;
    // The lock as UpdateLockPanel last found it, for Update to compare with.
    bool m_isLocked = false;
    Subscriptions m_subscriptions;
};
