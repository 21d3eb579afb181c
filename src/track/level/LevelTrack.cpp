/*
 * Draws a complete road from a level plan before any piece of it enters the scene. Init tries one
 * plan after another through Build, which lays a seeded list of placements, discards lists that
 * cross themselves, then copies the chosen pieces into the scene and links them. The placements
 * point into the piece generator, which lives only within Build, so the copying has to happen
 * there.
 */
#include "track/level/LevelTrack.h"
#include "data/rules/StageRules.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "track/road/RoadPlan.h"
#include "track/road/TrackTemplate.h"

using LevelTrackBuilder = LimitedTrack::TrackBuilder;          // its name in scenes
DESCRIBE(LimitedTrack::TrackBuilderData, FIELD(maxSeqOneSideAngle), FIELD(maxOneSideAngle));
DESCRIBE(LevelTrackBuilder, FIELD(limits), FIELD(backTrackLength));
TEMPLATE_COMPONENT(LevelTrackBuilder);

namespace LimitedTrack
{
// The steepest of the stage's climbs is made as steep as the game allows, and the others gentler by the same share.
static void LimitRaise(AdvancedTrackSegmentsParams& params)
{
    const float most = GlobalParams::instance().general.maxRiseAngleDeg;
    float factor = 1;
    for (const float angle : {params.raise1AngleDeg, params.raise2AngleDeg, params.raise3AngleDeg})
        if (std::abs(angle) > most)
            factor = most / std::abs(angle);
    params.raise1AngleDeg *= factor;
    params.raise2AngleDeg *= factor;
    params.raise3AngleDeg *= factor;
}

// Only laying it tells whether a downloaded plan makes a road.
bool TrackBuilder::Init(const StageMetaVask& stage, const TrackCustomData*)
{
    const std::string& path = stage.levelResourcePath;
    // The second plan is loaded only if the first gave no road. Build clears up first, so nothing
    // of a failed try remains.
    return Build(LevelData::LoadDownloaded(path), stage) || Build(LevelData::Load(path), stage);
}

bool TrackBuilder::Build(std::optional<LevelData> level, const StageMetaVask& stage)
{
    Cleanup();
    if (!level)
        return false;
    m_levelData = std::move(*level);
    m_trackLength = GetTrackLength(stage);
    try
    {
        // Thrown rather than returned, so that the catch below logs it. Lay reads the length
        // without a test of its own.
        if (!m_trackLength)
            throw std::runtime_error("it needs a finish, since its road is laid as a whole");
        // A seed below 1 counts as none: the stage's comes first, then the level's, then the
        // clock, masked to 31 bits so that it cannot be negative.
        m_seed = stage.levelSeed >= 1 ? stage.levelSeed : m_levelData.seed;
        RandomSequence random(m_seed >= 1 ? m_seed : int(Time::UtcTicks() / 10'000 & 0x7FFFFFFF));
        AdvancedTrackSegmentsParams params = stage.segmentsParams.Clone(m_levelData.reversed);
        LimitRaise(params);
        if (m_levelData.reversed)
            m_levelData.Reverse();
        // A hill's angle is atan(length / radius), so a larger radius makes it gentler: 10 m on a
        // radius of 100 m give 5.7 degrees, at a scale of 2 only 2.9. The generator keeps a
        // reference to this copy, which must outlive it.
        StageMetaVask hills = stage;
        hills.verticalRadius *= verticalAngleScale;
        hills.verticalRadius2 *= verticalAngleScale;
        MemSegmentGenerator pieces(hills, params, m_levelData.road);
        InstantiateTrackItems(LayClear(pieces, random));
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("No road for stage {} from level '{}': {}", stage.id(), stage.levelResourcePath, error.what()));
        Cleanup();
        return false;
    }
    RaiseTrackChanged();
    return true;
}

// Joins pieces end to end: each piece's connect point, taken in the pose reached so far, is where
// the next one begins. The last may run past the finish: for 1000 m, pieces of 30 m come to 34, or
// 1020 m.
std::vector<TrackBuilder::Placement> TrackBuilder::Lay(MemSegmentGenerator& pieces, RandomSequence& random) const
{
    std::vector<Placement> road;
    LevelBuilderCtx choice(limits, pieces, m_levelData, random);
    Vector3 position;
    Quaternion rotation;
    float laid = 0;
    while (laid < *m_trackLength)
    {
        const GeneratedSegment* segment = choice.GenerateNextItemPrefab();
        if (!segment)
            throw std::runtime_error(fmt::format("the road ends after {:.0f} of {:.0f} m", laid, *m_trackLength));
        road.push_back({segment, position, rotation, laid});
        const Transform& end = segment->piece->connectPoint->transform();
        // The offset counts in the frame of this piece's start, so the position has to move before
        // the rotation changes.
        position += rotation * end.localPosition();
        rotation = rotation * end.localRotation();
        laid += segment->piece->length;
        choice.OnNextSegmentAdded(*segment, rotation);
    }

    // The generator has no season until a piece was looked up by name, so this has to follow the
    // loop above.
    const GeneratedSegment* back = pieces.GetBackTrackPrefab();
    if (!back)
        throw std::runtime_error("there is no piece for the road behind the start");
    const Vector3 backLength = back->piece->connectPoint->transform().localPosition();
    for (float behind = 0; behind < backTrackLength; behind += back->piece->length)
        road.insert(road.begin(),
                    {back, road.front().position - backLength, {}, road.front().distanceFromStart - back->piece->length});
    return road;
}

// A plan draws its pieces without a look at where the road has been, so a road that comes near itself is drawn anew.
std::vector<TrackBuilder::Placement> TrackBuilder::LayClear(MemSegmentGenerator& pieces, RandomSequence& random) const
{
    constexpr int mostTries = 200;
    for (int i = 0; i < mostTries; ++i)
    {
        // The random sequence runs on from try to try, so a rejected road is not simply repeated.
        // If Lay throws, the search ends at once.
        std::vector<Placement> road = Lay(pieces, random);
        std::vector<Vector3> middle;
        for (const Placement& place : road)
            for (const Vector3& point : place.segment->piece->trackSpline->localPoints())
                middle.push_back(place.position + place.rotation * point);
        if (!CrossesItself(middle, LandReachOf(road.front().segment->piece->object())))
            return road;
    }
    throw std::runtime_error("it always crosses itself");
}

void TrackBuilder::InstantiateTrackItems(const std::vector<Placement>& road)
{
    for (const Placement& place : road)
    {
        TrackItem& item = Instantiate(*place.segment->piece, &object());
        item.transform().SetLocalPose(place.position, place.rotation);
        item.distanceFromStart = place.distanceFromStart;
        item.object().SetActive(true);
        item.OnUpdateTransform();
        item.OnAfterSpawned();
        // The item is added to the list only after linking, so back() is still the piece before
        // it.
        if (!m_trackItems.empty())
            m_trackItems.back()->LinkNext(item);
        m_trackItems.push_back(item);
    }
}

// Goes from the last item to the first. An item is told before it is unlinked and destroyed; a
// reference that is already empty is just dropped.
void TrackBuilder::Cleanup()
{
    for (; !m_trackItems.empty(); m_trackItems.pop_back())
        if (TrackItem* item = m_trackItems.back().get())
        {
            item->OnBeforeDespawned();
            item->Unlink();
            DestroyNow(item->object());
        }
}

bool TrackBuilder::CanSpawnObject(const TrackItem& item, LevelObjectCategoryType category, Vector3 position) const
{
    const TrackSpline::ProjectedPoint place = item.trackSpline->ProjectPoint(position);
    if (place.projection == TrackSpline::Projection::After)
        return false;
    const float distance = item.distanceFromStart + place.along;
    // One matching entry is enough, and a category that is not listed is refused. Both limits are
    // inclusive and 0 means none: with 200 and 0, a point 25 m into a piece that begins at 180 m
    // lies at 205 m and passes.
    return std::ranges::any_of(m_levelData.categories, [&](const ObjectCategoryData& allowed)
    {
        return allowed.name == category && (allowed.enabledFrom == 0 || distance >= float(allowed.enabledFrom)) &&
               (allowed.enabledTo == 0 || distance <= float(allowed.enabledTo));
    });
}

// The pieces move and not their parent, so that their places stay exact.
void TrackBuilder::OnChangeWorldOrigin(Vector3 originOffset)
{
    for (const Ref<TrackItem>& item : m_trackItems)
    {
        item->transform().SetLocalPosition(item->transform().localPosition() - originOffset);
        item->OnUpdateTransform();
    }
}
}
