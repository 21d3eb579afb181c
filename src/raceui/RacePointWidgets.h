#pragma once
// For races in which the player drives through points on the road: where the next one is, and how many are left.
#include "engine/ui/text/Text.h"

class RacePoint;

// Hangs over the next point, as large from afar as from near.
class RacePointMarker : public Component
{
public:
    float height = 3;                                  // metres over the point
    float fadeoutDuration = 0.3f;                      // seconds

    void Awake() override { m_body->alpha = 0; }
    void LateUpdate() override;

private:
    static const RacePoint* FindNext();
    void Attach(const RacePoint* point);

    Ref<CanvasGroup> m_body{this, "body"};
    const RacePoint* m_racePoint = nullptr;            // over which it hangs; only compared
};

class RacePointsCounter : public Component
{
public:
    void OnRacePointsCountChange(int current, int total);      // current: still to be driven through

    void OnEnable() override;
    void OnDisable() override { m_countChanged.End(); }

private:
    Ref<Text> m_counter{this, "counter"};
    Subscription m_countChanged;
};
