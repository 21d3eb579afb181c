/*
 * Turns distances along the track and columns across the road into poses for cars. The generator
 * methods pick a distance and a normalized column, and CreateStartPosition makes a world position
 * and rotation of the two from the nearest track item. Free ride goes the other way at first: it
 * asks the track for a free place and converts its lane into such a column. The results are plain
 * values, which Apply later puts on a car.
 */
#include "race/StartPositions.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/RacerCar.h"
#include "engine/Time.h"
#include "foundation/Shuffle.h"
#include "track/Track.h"

// A rolling car leaves with 100 / 3.6 = 27.8 m/s along its own forward axis, in third gear at 4000
// rpm; a standing one has no velocity, first gear and 1000 rpm.
void StartPosition::Apply(BaseCar& car) const
{
    car.SetSpawnPosition(position, rotation, runAtStart ? rotation * Forward * START_SPEED_MPS : Vector3());
    car.car->SetRpm(runAtStart ? 4000 : 1000);
    car.car->SetGear(runAtStart ? 3 : 1);
    car.car->SetSteer(0, false, Time::FixedStep);
    if (RacerCar* racer = car.Get<RacerCar>())
        racer->SetStartSpeed(START_SPEED_MPS);
}

// The tuning is copied here, while the track is kept by reference and has to outlive the
// generator.
StartPositionGenerator::StartPositionGenerator(const IBaseTrack& track) : m_track(track)
{
    const GlobalParams::StartPositionsParams& tuning = GlobalParams::instance().startPositionsParams;
    m_playerDistanceFromStart = tuning.playerDistanceFromStart;
    m_distanceIncrease = tuning.distanceIncrease;
    m_leftNormalizedX = tuning.leftNormalizedX;
    m_middleNormalizedX = tuning.middleNormalizedX;
    m_rightNormalizedX = tuning.rightNormalizedX;
}

StartPosition StartPositionGenerator::CreateStartPosition(float distance, float normalizedX, bool runAtStart) const
{
    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(m_track, distance);
    TrackSpline::SampleCache cache;
    const RoadFrame road = item.GetBasisVectors(distance - item.distanceFromStart, cache);
    // Borders are measured at their point 0. With the left one at x = 0 and the right one at 8, a
    // column of 0.25 lies 2 m to the right of the road's origin.
    const float across = Lerp(item.fwdLeftBorder->GetLocalPoint(0).x, item.fwdRightBorder->GetLocalPoint(0).x, normalizedX);
    return {road.origin + road.right * across, LookRotation(road.front, road.normal), runAtStart, distance};
}

// Left, right, middle, and again.
float StartPositionGenerator::GetNormalizedX(int index) const
{
    const float columns[] = {m_leftNormalizedX, m_rightNormalizedX, m_middleNormalizedX};
    return columns[index % 3];
}

StartPosition StartPositionGenerator::GeneratePlayerStartPosition(bool runAtStart, int lanesCount) const
{
    // Zero lanes, which the overload without arguments passes, also means the middle.
    return CreateStartPosition(m_playerDistanceFromStart, lanesCount == 2 ? m_rightNormalizedX : m_middleNormalizedX, runAtStart);
}

StartPosition StartPositionGenerator::GenerateRivalStartPosition() const
{
    return CreateStartPosition(m_playerDistanceFromStart + m_distanceIncrease, m_middleNormalizedX);
}

std::vector<StartPosition> StartPositionGenerator::GenerateRivalsStartPositions(int rivalsCount) const
{
    std::vector<StartPosition> positions;
    // The + 1 keeps the player's own distance free: with 20 m for him and an increase of 15,
    // rivals stand at 35 left, 50 right, 65 middle, 80 left.
    for (int i = 0; i < rivalsCount; ++i)
        positions.push_back(
            CreateStartPosition(m_playerDistanceFromStart + float(i + 1) * m_distanceIncrease, GetNormalizedX(i)));
    return positions;
}

std::vector<StartPosition> StartPositionGenerator::GenerateRivalStartPositionForPolice(
    const std::vector<PoliceModeRivalData>& rivals) const
{
    std::vector<StartPosition> positions;
    for (const PoliceModeRivalData& rival : rivals)
    {
        float column = GetNormalizedX(int(positions.size()));
        if (rival.startingDistance < 1)        // beside the player, who has the middle
            column = RandomBool() ? m_leftNormalizedX : m_rightNormalizedX;
        positions.push_back(CreateStartPosition(m_playerDistanceFromStart + float(rival.startingDistance), column));
    }
    return positions;
}

std::vector<StartPosition> StartPositionGenerator::GenerateRivalsStartPositionForFreeRide(float spawnDistance) const
{
    TrackLane* lane;
    float offset;
    if (!BaseTrackExtensions::FindFreePosition(m_track, spawnDistance, 5, 10, lane, offset))
        return {};
    const TrackItem& item = *lane->parent;
    // The inverse of the Lerp in CreateStartPosition, so the car lands on the lane: borders at 0
    // and 8 and a lane at 6 give 0.75, which becomes 6 again.
    const float column = InverseLerp(item.fwdLeftBorder->GetLocalPoint(0).x, item.fwdRightBorder->GetLocalPoint(0).x,
                                     lane->spline->GetLocalPoint(0).x);
    return {CreateStartPosition(item.distanceFromStart + offset, column, false)};
}

// Two columns, or three where there are as many lanes. Each car stands a bit ahead of its neighbour, so that even two in one lane
// do not touch, and the last one has less than a second to make up.
std::vector<StartPosition> StartPositionGenerator::GenerateMPStartPosition(int maxPlayers, int lanesCount) const
{
    constexpr float betweenRows = 12;                  // metres
    const int columns = lanesCount > 2 ? 3 : 2;
    std::vector<StartPosition> positions;
    // Two columns give steps of 6 m at 0.25 and 0.75 of the width; three give steps of 4 m at 1/6,
    // 1/2 and 5/6.
    for (int i = 0; i < maxPlayers; ++i)
        positions.push_back(CreateStartPosition(m_playerDistanceFromStart + float(i) * betweenRows / float(columns),
                                                (float(i % columns) + 0.5f) / float(columns)));
    return positions;
}
