#pragma once
// Where the cars of a race begin: places on the road, at a distance from its start and in a column of the forward half.
#include "engine/Math.h"
#include <vector>

class BaseCar;
class IBaseTrack;
struct PoliceModeRivalData;

struct StartPosition
{
    static constexpr float START_SPEED_MPS = 100 / 3.6f;

    Vector3 position;
    Quaternion rotation;
    bool runAtStart = true;                    // rolling; else it stands
    float distanceFromStart = 0;               // metres

    void Apply(BaseCar& car) const;            // after it has spawned
};

class StartPositionGenerator
{
public:
    explicit StartPositionGenerator(const IBaseTrack& track);  // which must be built by now

    StartPosition GeneratePlayerStartPosition() const { return GeneratePlayerStartPosition(true, 0); }
    StartPosition GeneratePlayerStartPosition(bool runAtStart, int lanesCount) const;
    StartPosition GenerateRivalStartPosition() const;          // the only one, before the player
    std::vector<StartPosition> GenerateRivalsStartPositions(int rivalsCount) const;
    std::vector<StartPosition> GenerateRivalStartPositionForPolice(const std::vector<PoliceModeRivalData>& rivals) const;
    std::vector<StartPosition> GenerateRivalsStartPositionForFreeRide(float spawnDistance) const;   // one, or none on a full road
    std::vector<StartPosition> GenerateMPStartPosition(int maxPlayers, int lanesCount) const;

    // Across the forward half of the road: 0 is its left border, 1 its right one.
    float GetNormalizedX(int index) const;
    StartPosition CreateStartPosition(float distance, float normalizedX, bool runAtStart = true) const;

    // Spare
    std::vector<StartPosition> GenerateRivalStartPositionForDrag(int rivalsCount, int lanesCount) const;
    float GetNormalizedX(int index, int lanesCount) const;

private:
    const IBaseTrack& m_track;
    float m_playerDistanceFromStart, m_distanceIncrease;       // metres
    float m_leftNormalizedX, m_middleNormalizedX, m_rightNormalizedX;
};
