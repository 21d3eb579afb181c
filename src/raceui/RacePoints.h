#pragma once
// For races in which the player drives through points on the road: where the next one is, and how many are left.
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// Hangs over a point, as large from afar as from near. NewScreen<RacePointMarker>(race object) makes one.
class RacePointMarker : public Component
{
public:
    float height = 3;                                  // metres over the point
    float fadeoutDuration = 0.3f;                      // seconds

    void Attach(SceneObject* racePoint);               // null: there is none left
    void Awake() override { Attach(nullptr); }
    void LateUpdate() override;

private:
    Ref<SceneObject> m_body{this, "body"};
    Ref<Image> m_image{this, "image"};
    Ref<SceneObject> m_racePoint;
};

class RacePointsCounter : public Component
{
public:
    void OnRacePointsCountChange(int current, int total);      // current: still to be driven through

private:
    Ref<Text> m_counter{this, "counter"};
};
