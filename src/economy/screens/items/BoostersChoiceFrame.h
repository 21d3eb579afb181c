#pragma once
// Three boosters to choose from before a race. Style "boostersChoice".
#include "economy/boosters/BoostersManager.h"
#include "engine/ui/controls/Button.h"
#include "flow/kit/PriceButton.h"

class ContextOwner;
struct StageMetaVask;

// Inactive: another one of its kind is installed.
enum class BoosterItemState : int { Active, Inactive, Installed, ActiveFree, InactiveFree };

class BoosterImage : public Component                  // beside an Image
{
public:
    void SetBoosterImage(BoosterType type);
};

// One slot, and one button: it takes the booster for free or for gold, or gives it back.
class BoosterChoiceItem : public Component
{
public:
    void LinkToBooster(const BoosterMetaVask* booster, ContextOwner& screens);         // null hides the slot
    const BoosterMetaVask* linkedBooster() const { return m_linkedBooster; }
    void UpdateState();
    void OnPress();

private:
    void OnInstallBooster();

    Ref<BoosterImage> m_image{this, "boosterImage"};
    Ref<Text> m_title{this, "boosterTitle"}, m_price{this, "boosterPrice"}, m_freeCountText{this, "boosterFree"};
    Ref<SceneObject> m_installedState{this, "boosterInstalled"};
    const BoosterMetaVask* m_linkedBooster = nullptr;
    ContextOwner* m_owner = nullptr;
    BoosterItemState m_state = BoosterItemState::Active;
};

class BoostersChoiceFrame : public Component
{
public:
    void LinkBoostersInfo(ContextOwner& screens, const StageMetaVask& stage);  // gives back those that this race does not offer
    void ReturnAllSelectedBoosters();
    bool HasPlayerBoughtAnyBoosters() const;

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }
    void Update() override;

private:
    void UpdateItems();

    Ref<BoosterChoiceItem> m_items[3] = {{this, "booster0"}, {this, "booster1"}, {this, "booster2"}};
    Ref<Text> m_description{this, "boosterDescription"};       // of the one that has the focus
    const BoosterMetaVask* m_described = nullptr;
    Subscriptions m_subscriptions;
};
