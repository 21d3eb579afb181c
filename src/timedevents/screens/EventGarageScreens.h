#pragma once
// What stands around the event's car in the workshop: when the player first sees it, and when he buys parts for it.
#include "economy/screens/upgrades/CarFigures.h"
#include "economy/screens/upgrades/UpgradeStatePanel.h"
#include "timedevents/screens/UITimedEventInfoContext.h"

class UITimedEventEntryContext : public UITimedEventInfoContext        // its button is the only way on
{
public:
    void UpdateState() override;

private:
    DESCRIBED;
    bool showTopPanel() const override { return false; }
    void OnActivate() override;
    void UpdateCarSpecs();
    void OnSeasonTimeLeft(int64_t seconds);
    void OnStartEventButton();

    Ref<CarSpecsPanel> m_carSpecsPanel{this, "carSpecsPanel"};
    Ref<TextBadge> m_timeLeftBadge{this, "timeLeftBadge"};
    Ref<Text> m_rules{this, "rules"};
};

class UITimedEventGarageContext : public UITimedEventInfoContext       // over the car's parts: the top bar, and the way back
{
public:
    bool TryGoBack() override;
};

// Pays with the event's coins, needs no mechanic, and tells the server of each change.
class TimedEventUpgradeStatePanel : public UpgradeStatePanel
{
public:
    GameSpaceType space() const override { return GameSpaceType::TimedEvent; }
    bool lockUiBetweenStates() const override { return false; }

    void OnBuyClick() override;
    void OnBuyNoMoneyClick() override;
    void OnInstallClick() override;

private:
    void UpdateStateBuy() override;
    void OpenMoneyExchange();
    void RequestCarUpgrade(int cost, const std::function<void()>& upgradeAction);
};

class UICheatTimedEventPanelContext : public BaseContext
{
};
