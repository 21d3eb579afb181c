#pragma once
// The boosters that forgive something in this race, and how often they still do.
#include "engine/ui/text/Text.h"

class BoosterSigns : public Component
{
public:
    void Awake() override;
    void OnEnable() override;

private:
    void OnRaceStarted();

    Ref<CanvasGroup> m_cleanrideBooster{this, "cleanrideBooster"}, m_racePointsBooster{this, "racePointsBooster"};
    Ref<Text> m_cleanrideBoosterCounter{this, "cleanrideBoosterCounter"};
    Ref<Text> m_racePointsBoosterCounter{this, "racePointsBoosterCounter"};
    Subscription m_raceStart, m_cleanrideTouches, m_racePointBoosted;
};
