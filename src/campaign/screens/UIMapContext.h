#pragma once
// The world, with a marker where the story stands, and a card for each place that the player can go to.
#include "campaign/screens/BossAvatarImage.h"
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "data/records/StageRecords.h"
#include "flow/ContextOwner.h"

class UIMapCountryPoint : public Component             // marks a country on the picture
{
public:
    CountryPointType pointType = CountryPointType::None;
    bool isNamedOnRight = false;                       // where the name would cover a neighbour on the left
};

// On the picture of the world, which is larger than the window and moves so that the marker is seen.
class UIStoryCampaignMapProgress : public Component
{
public:
    void UpdateState();

    void Awake() override { m_defaultPlace = RectOf(*m_playerPoint).anchorMin(); }
    void LateUpdate() override;

private:
    UIMapCountryPoint* PointOf(CountryPointType country) const;
    void ShowRoute(const RaceChainMetaVask& current);

    Ref<SceneObject> m_playerPoint{this, "playerPoint"}, m_route{this, "route"};
    Ref<Text> m_captionText{this, "chapterName"}, m_chapterNumber{this, "chapterNumber"};
    Ref<BossAvatarImage> m_boss{this, "chapterBoss"};
    std::vector<Ref<SceneObject>> m_stops;             // the named ones on the route
    Vector2 m_defaultPlace;
    const RaceChainMetaVask* m_shownChapter = nullptr;
};

// Beside a badge: how many stages of a campaign are new, or "!" for a reward that waits.
class CampaignStageCounter : public Component
{
public:
    void UpdateCounter(int campaignId);

private:
    Ref<Text> m_campaignNewStageCounterValue{this, "badgeCount"};
};

class UIMapBackground : public BaseContext             // behind every other screen
{
    void OnActivate() override { object().SetSiblingIndex(0); }
};

class UIMapContext : public BaseContext
{
public:
    void UpdateMapContents();

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Hide; }
    bool IsBlockingGoingBack(bool isPhysicalKey) override { return isPhysicalKey; }
    bool TryGoBack() override;

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_chapterCompleted.End(); }

    void OnCampaignButton();
    void OnFreeRaceButton();
    void OnFreeRideButton();
    void OnGarageButton();
    void OnInventoryButton();
    void OnContainerButton();

    Ref<UIStoryCampaignMapProgress> m_storyCampaignMapProgress{this, "world"};
    Ref<CampaignStageCounter> m_storyCounter{this, "storyCounter"};
    Ref<Image> m_storyPicture{this, "storyPicture"};
    Ref<Text> m_storyNote{this, "storyNote"};
    Ref<SceneObject> m_freeRaces{this, "freeRaces"};
    Ref<UIFreeRideButton> m_freeRide{this, "freeRide"};
    Subscription m_chapterCompleted;
};
