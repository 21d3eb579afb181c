#pragma once
// The way to what the player must hit: how many metres ahead it is, and whether one lane or more to the side.
#include "core/Waits.h"
#include "engine/ui/text/Text.h"

class PositionOnTrack;
enum class StageType : int;

class LaneRadarBase : public Component
{
public:
    enum class RadarArrow : int { None, Left, Left2x, Right, Right2x };

    // Offsets have x to the right, in widths of one half of the road, and y ahead, in metres.
    static RadarArrow ChooseArrow(float offsetX, int laneCount);       // the lanes of both directions
    static Vector2 GetDistanceFrom(const PositionOnTrack& car, float targetLanePosition, float targetDistanceFromStart);

    void SetActive(bool active);
    void UpdateState();

    void Update() override;

protected:
    virtual std::optional<Vector2> CalcDistance(const PositionOnTrack& player) const = 0;      // empty: nothing is left

private:
    Ref<Text> m_distanceText{this, "laneDistance"};
    Ref<SceneObject> m_left{this, "left"}, m_left2x{this, "left2x"}, m_right{this, "right"}, m_right2x{this, "right2x"};
    RareUpdate m_rareUpdate{0.1f};                     // seconds
    bool m_hasTarget = false;
};

class LanePointRadar : public LaneRadarBase            // to the next race point
{
    std::optional<Vector2> CalcDistance(const PositionOnTrack& player) const override;
};

class LaneRivalRadar : public LaneRadarBase            // to the nearest rival who is still on the run
{
    std::optional<Vector2> CalcDistance(const PositionOnTrack& player) const override;
};

class LaneRadarsPanel : public Component
{
public:
    void Link(StageType type);                         // shows the radar that this kind of race has, if any

private:
    Ref<LanePointRadar> m_lanePointRadar{this, "lanePointRadar"};
    Ref<LaneRivalRadar> m_laneRivalRadar{this, "laneRivalRadar"};
};
