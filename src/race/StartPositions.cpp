#include "race/StartPositions.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "driving/RacerCar.h"
#include "engine/Time.h"
#include "foundation/Shuffle.h"
#include "track/Track.h"

void StartPosition::Apply(BaseCar& car) const
{
    car.SetSpawnPosition(position, rotation, runAtStart ? rotation * Forward * START_SPEED_MPS : Vector3());
    car.car->SetRpm(runAtStart ? 4000 : 1000);
    car.car->SetGear(runAtStart ? 3 : 1);
    car.car->SetSteer(0, false, Time::FixedStep);
    if (RacerCar* racer = car.Get<RacerCar>())
        racer->SetStartSpeed(START_SPEED_MPS);
}

StartPositionGenerator::StartPositionGenerator(const IBaseTrack& track) : m_track(track)
{
    const GlobalParams::StartPositionsParams& tuning = GlobalParams::instance().startPositionsParams;
    m_playerDistanceFromStart = tuning.playerDistanceFromStart;
    m_distanceIncrease = tuning.distanceIncrease;
    m_leftNormalizedX = tuning.leftNormalizedX;
    m_middleNormalizedX = tuning.middleNormalizedX;
    m_rightNormalizedX = tuning.rightNormalizedX;

    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(track, m_playerDistanceFromStart);
    const float width = std::abs(item.fwdRightBorder->GetLocalPoint(0).x - item.fwdLeftBorder->GetLocalPoint(0).x);
    m_minNormalizedX = 1.2f / width;           // metres to the borders
    m_maxNormalizedX = 1 - 1.8f / width;
}

StartPosition StartPositionGenerator::CreateStartPosition(float distance, float normalizedX, bool runAtStart) const
{
    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(m_track, distance);
    TrackSpline::SampleCache cache;
    const RoadFrame road = item.GetBasisVectors(distance - item.distanceFromStart, cache);
    const float across = Lerp(item.fwdLeftBorder->GetLocalPoint(0).x, item.fwdRightBorder->GetLocalPoint(0).x, normalizedX);
    return {road.origin + road.right * across, LookRotation(road.front, road.normal), runAtStart, distance};
}

// Left, right, middle, and again.
float StartPositionGenerator::GetNormalizedX(int index) const
{
    const float columns[] = {m_leftNormalizedX, m_rightNormalizedX, m_middleNormalizedX};
    return columns[index % 3];
}

float StartPositionGenerator::GetNormalizedX(int index, int lanesCount) const
{
    if (lanesCount != 2)
        return GetNormalizedX(index);
    return index % 2 == 0 ? 0.25f : 0.75f;
}

StartPosition StartPositionGenerator::GeneratePlayerStartPosition(bool runAtStart, int lanesCount) const
{
    return CreateStartPosition(m_playerDistanceFromStart, lanesCount == 2 ? m_rightNormalizedX : m_middleNormalizedX, runAtStart);
}

StartPosition StartPositionGenerator::GenerateRivalStartPosition() const
{
    return CreateStartPosition(m_playerDistanceFromStart + m_distanceIncrease, m_middleNormalizedX);
}

std::vector<StartPosition> StartPositionGenerator::GenerateRivalsStartPositions(int rivalsCount) const
{
    std::vector<StartPosition> positions;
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

std::vector<StartPosition> StartPositionGenerator::GenerateRivalStartPositionForDrag(int rivalsCount, int lanesCount) const
{
    std::vector<StartPosition> positions;
    for (int i = 0; i < rivalsCount; ++i)
        positions.push_back(CreateStartPosition(0, GetNormalizedX(i, lanesCount), false));
    return positions;
}

std::vector<StartPosition> StartPositionGenerator::GenerateRivalsStartPositionForFreeRide(float spawnDistance) const
{
    TrackLane* lane;
    float offset;
    if (!BaseTrackExtensions::FindFreePosition(m_track, spawnDistance, 5, 10, lane, offset))
        return {};
    const TrackItem& item = *lane->parent;
    const float column = InverseLerp(item.fwdLeftBorder->GetLocalPoint(0).x, item.fwdRightBorder->GetLocalPoint(0).x,
                                     lane->spline->GetLocalPoint(0).x);
    return {CreateStartPosition(item.distanceFromStart + offset, column, false)};
}

std::vector<StartPosition> StartPositionGenerator::GenerateMPStartPosition(int maxPlayers, int lanesCount) const
{
    std::vector<StartPosition> positions;
    for (int i = 0; i < maxPlayers; ++i)
        if (lanesCount > 2)
            positions.push_back(CreateStartPosition(m_playerDistanceFromStart, CalcNormalizedXAtLine(i, maxPlayers)));
        else                                   // there is room for one in each lane, and rows behind one another
            positions.push_back(CreateStartPosition(m_playerDistanceFromStart + float(i / lanesCount) * m_distanceIncrease,
                                                    (float(i % lanesCount) + 0.5f) / float(lanesCount)));
    return positions;
}

// Up to three cars keep away from the borders, more fill the whole width.
float StartPositionGenerator::CalcNormalizedXAtLine(int index, int carsInLine) const
{
    const float place = carsInLine < 4 ? float(2 * index + 1) / float(2 * carsInLine) : float(index) / float(carsInLine - 1);
    return Lerp(m_minNormalizedX, m_maxNormalizedX, place);
}
