/*
 * Decides the road curve by curve and hands each one out with its shape, length and room for land.
 * GetNext has PlanNext run ahead of what is given: it takes a segment by chance, shapes it and
 * adds it to the RoadPlan, whose heading and free places then limit the next shape. All draws come
 * from one random sequence, so another order or number of draws gives another road for the same
 * seed.
 */
#include "track/road/TrackDataProvider.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "track/road/TrackTemplate.h"

namespace
{
constexpr float tightestRadius = 45;           // metres: whatever the scales say, a car must get round

int SeedOf(const TrackData& data)
{
    // The mask keeps 31 bits, so the clock never gives a negative seed.
    return data.seed >= 1 ? data.seed : int(Time::UtcTicks() / 10'000 & 0x7FFFFFFF);
}

float LengthOf(const SceneObject& piece)
{
    return piece.Find("trackspline")->Get<TrackSpline>()->length();
}

float LandReachOf(const TrackData& data)
{
    float reach = 0;
    for (const auto& piece : data.segmentPrefabs)
        reach = std::max(reach, LandReachOf(*piece));
    return reach;
}

float SharpestOf(const TrackData& data)        // degrees for each metre
{
    // At least a bend of 400 m radius, about 0.14 degrees for each metre, so that a road of
    // straight kinds can still find its way home.
    float sharpest = RadToDeg / 400;
    for (const SegmentData& segment : data.segments)
    {
        const FixedOrRandomValue& turn = segment.turn;
        const float most = turn.isFixed ? std::abs(turn.fixedValue)
                                        : std::max(std::abs(turn.randomRange.min), std::abs(turn.randomRange.max));
        sharpest = std::max(sharpest, data.scaleFactor * data.scaleTurn * most /
                                          LengthOf(*data.segmentPrefabs[size_t(segment.prefabId)]));
    }
    return std::min(sharpest, RadToDeg / tightestRadius);
}
}

TrackDataProvider::TrackDataProvider(const TrackData& data)
    : m_data(data), m_random(SeedOf(data)), m_plan(LandReachOf(data), SharpestOf(data))
{
}

// The first one has one outcome more than its chance, so a list of zeros also has a winner.
int TrackDataProvider::GetRandomIndex(const std::vector<int>& chances, RandomSequence& random)
{
    int total = 0;
    for (int chance : chances)
        total += chance;
    // Chances 1 and 3 draw from 0 to 4: 0 and 1 take the first, 2 to 4 the second. The last entry
    // needs no test, as it gets what is left.
    const int drawn = random.Next(total + 1);
    int sum = 0;
    for (size_t i = 0; i + 1 < chances.size(); ++i)
        if ((sum += chances[i]) >= drawn)
            return int(i);
    return int(chances.size()) - 1;
}

const SegmentData& TrackDataProvider::GetCurrentSegment()
{
    if (!m_curSegmentNode || m_repeatCounter <= 0)
    {
        const bool goesOn = m_curSegmentNode && !m_curSegmentNode->nextSegmentIds.empty();
        const std::vector<int>& ids = goesOn ? m_curSegmentNode->nextSegmentIds : m_data.startSegmentIds;
        const std::vector<int>& chances = goesOn ? m_curSegmentNode->nextSegmentChance : m_data.startSegmentChance;
        m_curSegmentNode = m_data.GetSegment(ids.at(size_t(GetRandomIndex(chances, m_random))));
        Range repeats = m_curSegmentNode->repeatRange;
        // Counts this curve too: for 3 it is lowered to 2 below, and two more calls return the
        // same segment.
        m_repeatCounter = std::max(repeats.GetRandom(m_random), 1);
        m_isNewSegment = true;
    }
    --m_repeatCounter;
    return *m_curSegmentNode;
}

float TrackDataProvider::DrawTurn(const SegmentData& segment)
{
    const float scale = m_data.scaleFactor * m_data.scaleTurn;
    if (segment.turn.isFixed)
        return scale * segment.turn.fixedValue;
    const float most = m_data.maxTurnAngleAccum;
    // With a heading of 150, a limit of 160 and a range from -40 to 40, the draw lies between -40
    // and 10.
    float left = std::max(scale * segment.turn.randomRange.min, -most - m_plan.heading());
    float right = std::min(scale * segment.turn.randomRange.max, most - m_plan.heading());
    left = std::min(left, 0.0f);               // straight on is always possible
    right = std::max(right, 0.0f);
    // Bank has the opposite sign of the turn it leans into, so a positive one belongs to a bend to
    // the left.
    if (m_lastBankAngle > 3)                   // from a steep bank the road does not swing to the other side
        right = 0;
    else if (m_lastBankAngle < -3)
        left = 0;
    return RangeF(left, right).GetRandom(m_random);
}

// A bend that would lead too far away, or near another stretch, turns to the other side, and so do all behind it: what belongs
// together stays together.
float TrackDataProvider::ChooseSide(float turn, float sharpness, float length)
{
    const float most = m_data.maxTurnAngleAccum, heading = m_plan.heading();
    if (std::exchange(m_isNewSegment, false))
    {
        // The counter is already lowered for this curve, so one is added to test the whole group,
        // or what is left of it behind the start line.
        const int times = m_repeatCounter + 1;
        const auto isFree = [&](float side)
        {
            return std::abs(heading + side * turn * float(times)) <= most &&
                   m_plan.CanGoOn({sharpness, {0, side * turn, 0}}, length, times);
        };
        // If neither side is free, the one that leads back towards the first heading is taken.
        if (!isFree(m_side))
            m_side = isFree(-m_side) || m_side * turn * heading > 0 ? -m_side : m_side;
    }
    return std::clamp(m_side * turn, -most - heading, most - heading);
}

CurveShape TrackDataProvider::ShapeOf(const SegmentData& segment, float length)
{
    const float slope = segment.slope.GetValue(m_random);
    float turn = DrawTurn(segment);
    const float lean = segment.bank.GetValue(m_random);
    float sharpness = segment.sharp.GetValue(m_random);

    const float peak = 1 + 0.875f * sharpness; // how much sharper than on average the middle of a curve is
    // A piece of 90 m may turn by about 115 degrees when evenly bent, but only by 61 at sharpness
    // 1, where the peak is 1.875.
    const float most = length / tightestRadius * RadToDeg / peak;
    turn = std::clamp(turn, -most, most);
    if (segment.turn.isFixed)
        turn = ChooseSide(turn, sharpness, length);
    if (!m_plan.CanGoOn({sharpness, {0, turn, 0}}, length, 1))
    {
        // Straight on is tried before the way home, and both are bent evenly, as that is how the
        // plan tested them.
        sharpness = 0;
        turn = m_plan.CanGoOn({}, length, 1) ? 0 : m_plan.TurnHome(length);
    }
    const float bank = std::clamp(-turn * lean, -m_data.maxBankAngle, m_data.maxBankAngle);
    // The limit applies before the scales, so the bank kept for the next DrawTurn may be steeper
    // than maxBankAngle.
    m_lastBankAngle = m_data.scaleFactor * m_data.scaleBanking * bank;
    return {sharpness, {m_data.scaleFactor * m_data.scaleSlope * slope, turn, m_lastBankAngle}};
}

void TrackDataProvider::PlanNext()
{
    const SegmentData& segment = GetCurrentSegment();
    Curve& curve = m_planned.emplace_back();
    curve.segment = &segment;
    curve.length = LengthOf(*m_data.segmentPrefabs.at(size_t(segment.prefabId)));
    if (m_plan.length() > m_data.startDistance)                // up to the start line the road is straight and flat
        curve.shape = ShapeOf(segment, curve.length);
    m_plan.Add(curve.shape, curve.length);
}

TrackDataProvider::Curve TrackDataProvider::GetNext()
{
    // RoomOf looks as far as `sight` beyond the piece. With a front piece of 50 m and a sight of
    // 180, the plan must reach 230 m past what was given.
    while (m_planned.empty() || m_plan.length() < m_givenLength + m_planned.front().length + m_plan.sight())
        PlanNext();
    Curve curve = std::move(m_planned.front());
    m_planned.pop_front();
    curve.room = m_plan.RoomOf(m_given++);
    m_givenLength += curve.length;
    return curve;
}
