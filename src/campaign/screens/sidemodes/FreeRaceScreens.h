#pragma once
// The list of the free races, and the card of one.
#include "economy/screens/items/UICost.h"
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"

struct FreeRaceInfo;

enum class FreeRaceCoverIconType : int { None, First, Second };        // the landscape, and the road that lies on it

struct FreeRaceUIUtils
{
    static SpriteRef GetIcon(FreeRaceCoverIconType type, const std::string& stringId);
};

class FreeRaceCardImage : public Component             // beside an Image
{
public:
    FreeRaceCoverIconType iconType = FreeRaceCoverIconType::First;

    void Set(const std::string& stringId);
    void SetLocked(bool locked) { Get<Image>()->SetGreyed(locked); }
};

// Its name, its length and the best run. A layout may do without the pictures.
class FreeRaceCardPanel : public Component
{
public:
    void Set(const FreeRaceInfo& race);

private:
    Ref<Text> m_nameText{this, "nameText"}, m_distanceText{this, "distanceText"}, m_progressText{this, "progressText"};
    Ref<FreeRaceCardImage> m_coverImage{this, "coverImage?"}, m_secondCoverImage{this, "secondCoverImage?"};
    Ref<ProgressBar> m_progress{this, "progress"};
};

class FreeCampaignCardTemplate : public Component      // beside that panel: its price, while it is locked
{
public:
    void Link(const FreeRaceInfo& race);

private:
    Ref<SceneObject> m_locked{this, "locked"}, m_best{this, "best"};
    Ref<UICost> m_lockedCostPanel{this, "lockedCostPanel"};
};

class UIFreeCampaignsContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    void ShowRaces();
    void OnClick(int index);
    void OnDialogBuyClick(const FreeRaceInfo& race);

    Ref<ItemList> m_races{this, "races"};
    Subscriptions m_subscriptions;
};
