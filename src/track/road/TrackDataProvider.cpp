#include "track/road/TrackDataProvider.h"
#include "engine/Time.h"

static int SeedOf(const TrackData& data)
{
    return data.seed >= 1 ? data.seed : int(Time::UtcTicks() / 10'000 & 0x7FFFFFFF);
}

TrackDataProvider::TrackDataProvider(const TrackData& data, SceneObject& prototypes) : m_data(data), m_random(SeedOf(data))
{
    MakePrototypes(prototypes);
}

void TrackDataProvider::MakePrototypes(SceneObject& parent)
{
    const auto prototype = [&](const SceneObject& piece, bool mirrored)
    {
        SceneObject& copy = Instantiate(piece, &parent);
        copy.SetActive(false);
        TrackTemplate* shape = copy.Get<TrackTemplate>();
        TrackTemplate& made = shape ? *shape : copy.Add<TrackTemplate>();
        made.Prepare();
        if (mirrored)
        {
            made.trackItem->MakeMirrored();
            made.Prepare();
        }
        return Ref<TrackTemplate>(made);
    };
    for (size_t i = 0; i < m_data.segmentPrefabs.size(); ++i)
    {
        const auto isUsed = [&](bool mirrored)
        {
            return std::ranges::any_of(m_data.segments, [&](const SegmentData& segment)
            {
                return segment.prefabId == int(i) && segment.mirroring == mirrored;
            });
        };
        const SceneObject& piece = *m_data.segmentPrefabs[i];
        m_templatesOriginal.push_back(isUsed(false) ? prototype(piece, false) : nullptr);
        m_templatesMirrored.push_back(isUsed(true) ? prototype(piece, true) : nullptr);
    }
}

// The first one has one outcome more than its chance, so a list of zeros also has a winner.
int TrackDataProvider::GetRandomIndex(const std::vector<int>& chances, RandomSequence& random)
{
    int total = 0;
    for (int chance : chances)
        total += chance;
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
        m_repeatCounter = repeats.GetRandom(m_random);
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
    float left = std::max(scale * segment.turn.randomRange.min, -most - m_turnAngleAccum);
    float right = std::min(scale * segment.turn.randomRange.max, most - m_turnAngleAccum);
    left = std::min(left, 0.0f);               // straight on is always possible
    right = std::max(right, 0.0f);
    if (m_lastBankAngle > 3)                   // from a steep bank the road does not swing to the other side
        right = 0;
    else if (m_lastBankAngle < -3)
        left = 0;
    return RangeF(left, right).GetRandom(m_random);
}

CurveShape TrackDataProvider::ShapeOf(const SegmentData& segment)
{
    const float slope = segment.slope.GetValue(m_random);
    const float turn = DrawTurn(segment);
    const float bank = std::clamp(-turn * segment.bank.GetValue(m_random), -m_data.maxBankAngle, m_data.maxBankAngle);
    m_turnAngleAccum += turn;
    m_lastBankAngle = m_data.scaleFactor * m_data.scaleBanking * bank;
    const float sharpness = segment.sharp.GetValue(m_random);
    return {sharpness, {m_data.scaleFactor * m_data.scaleSlope * slope, turn, m_lastBankAngle}};
}

TrackDataProvider::Curve TrackDataProvider::GetNext()
{
    const SegmentData& segment = GetCurrentSegment();
    const auto& templates = segment.mirroring ? m_templatesMirrored : m_templatesOriginal;
    Curve curve;
    curve.prototype = templates.at(size_t(segment.prefabId)).get();
    if (m_distance > m_data.startDistance)     // up to the start line the road is straight and flat
        curve.shape = ShapeOf(segment);
    m_distance += curve.prototype->trackItem->length;
    return curve;
}
