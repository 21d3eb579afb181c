/*
 * Reads a level's road description, lays a downloaded one over it and refuses whatever a road
 * could not be laid from. Load and TryOverwriteFromCDN both go through Overwrite, which works on a
 * copy: it reads the text, finds the pieces, runs Check and only then replaces the data. A race's
 * own scales come in by Patch, which limits them itself because Check does not run again after it.
 */
#include "track/road/TrackData.h"
#include "data/updates/ContentCache.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Random.h"
#include "track/road/TrackSegmentList.h"

DESCRIBE(FixedOrRandomValue, FIELD(isFixed), FIELD(fixedValue), FIELD(randomRange));
DESCRIBE(SegmentData, FIELD(segmentId), FIELD(prefabId), FIELD(sharp), FIELD(turn), FIELD(slope), FIELD(bank),
         FIELD(repeatRange), FIELD(mirroring), FIELD(nextSegmentIds), FIELD(nextSegmentChance));
DESCRIBE(SegmentPrefabData, FIELD(seasonName), FIELD(prefabName));
// segmentPrefabs is left out here: Overwrite makes it anew from segmentPrefabsData.
DESCRIBE(TrackData, FIELD(road), FIELD(startSegmentIds), FIELD(startSegmentChance), FIELD(segments), FIELD(segmentPrefabsData),
         FIELD(scaleFactor), FIELD(scaleSlope), FIELD(scaleTurn), FIELD(scaleBanking), FIELD(seed), FIELD(maxTurnAngleAccum),
         FIELD(maxBankAngle), FIELD(startDistance), FIELD(unbankRange));

float FixedOrRandomValue::GetValue(RandomSequence& random) const
{
    return isFixed ? fixedValue : RangeF(randomRange).GetRandom(random);
}

constexpr float mostScale = 4;                 // of turns, slopes and banks

std::optional<TrackData> TrackData::Load(std::string_view levelName)
{
    // A level without a file gives nothing and logs nothing; a file that does not fit is logged as
    // well.
    const std::optional<std::string> file = ReadResource(levelName, {".json"});
    if (!file)
        return {};
    TrackData data;
    std::string error;
    if (!data.Overwrite(*file, error))
    {
        LogError(fmt::format("TrackData -> Load '{}': {}", levelName, error));
        return {};
    }
    // Comes after the level's own file has passed, so a download that fails leaves a road that can
    // be laid.
    data.TryOverwriteFromCDN(levelName);
    return data;
}

void TrackData::TryOverwriteFromCDN(std::string_view levelName)
{
    const std::string text = CDNManagerStages::GetAsTextByResourcePath(levelName);
    if (text.empty())
        return;
    // Read into empty data first: in a copy of the loaded level, a download without pieces could
    // go unnoticed behind the pieces already there. An error from this reading also keeps
    // Overwrite from being tried.
    TrackData downloaded;
    std::string error;
    if (FromPlainJson(text, downloaded, &error) && downloaded.segmentPrefabsData.empty())
        LogWarning(fmt::format("TrackData -> TryOverwriteFromCDN '{}' Error: segmentPrefabs is null or empty", levelName));
    else if (!error.empty() || !Overwrite(text, error))
        LogError(fmt::format("TrackData -> TryOverwriteFromCDN '{}'. Error: {}. Level will be loaded from Resources!", levelName,
                              error));
}

void TrackData::Patch(const TrackCustomData& custom)
{
    // What is not above 0, a NaN included, becomes 0, and 9 becomes 4. That is the same range that
    // Check allows.
    const auto limit = [](float scale) { return scale > 0 ? std::min(scale, mostScale) : 0; };     // events are downloaded
    scaleSlope = limit(custom.scaleSlope);
    scaleTurn = limit(custom.scaleTurn);
    scaleBanking = limit(custom.scaleBanking);
}

const SegmentData* TrackData::GetSegment(int segmentId) const
{
    // With a duplicate id the first one wins. The pointer leads into `segments`, so it holds only
    // as long as that list is not changed.
    const auto found = std::ranges::find(segments, segmentId, &SegmentData::segmentId);
    return found == segments.end() ? nullptr : &*found;
}

bool TrackData::Overwrite(std::string_view json, std::string& error)
{
    TrackData changed = *this;
    if (!FromPlainJson(json, changed, &error))
        return false;
    if (const std::optional<std::string> fault = FaultOf(&changed, *TypeOf<TrackData>()))
    {
        error = fmt::format("in line {} {}", LineOf(*fault, json), *fault);
        return false;
    }
    // Filled again in the order of segmentPrefabsData, so that one prefabId fits both lists. Check
    // compares it with the size of segmentPrefabsData only.
    changed.segmentPrefabs.clear();
    for (const SegmentPrefabData& data : changed.segmentPrefabsData)
    {
        const auto season = TrackSegmentList::LoadSeason(data.seasonName, changed.road);
        const auto piece = season ? season->LoadSegment(data.prefabName) : nullptr;
        if (!piece)
        {
            error = fmt::format("there is no road piece '{}' in the season '{}'", data.prefabName, data.seasonName);
            return false;
        }
        // The pointer shows the piece but shares ownership of the season, so the whole season
        // lives as long as one of its pieces is held here.
        changed.segmentPrefabs.emplace_back(season, piece.get());  // keeps them all, for a race that is driven again
    }
    if (!changed.Check(error))
        return false;
    *this = std::move(changed);
    return true;
}

namespace
{
bool IsWithin(float value, float from, float to)               // false for what is no number
{
    return value >= from && value <= to;
}

bool IsWithin(const FixedOrRandomValue& value, float from, float to)
{
    // Only the form in use is tested; the other one may hold anything.
    return value.isFixed ? IsWithin(value.fixedValue, from, to)
                         : IsWithin(value.randomRange.min, from, to) && IsWithin(value.randomRange.max, from, to);
}

bool AreChoices(const TrackData& data, const std::vector<int>& ids, const std::vector<int>& chances)
{
    // Two empty lists pass, which for followers means that the start list is used. Where a list
    // must not be empty, the caller tests that itself.
    return ids.size() == chances.size() && std::ranges::all_of(ids, [&](int id) { return data.GetSegment(id) != nullptr; }) &&
           std::ranges::all_of(chances, [](int chance) { return chance >= 0 && chance <= 1'000'000; });
}
}

static bool IsSound(const SegmentData& segment, const TrackData& data)
{
    return segment.prefabId >= 0 && segment.prefabId < int(data.segmentPrefabsData.size()) &&
           AreChoices(data, segment.nextSegmentIds, segment.nextSegmentChance) && IsWithin(segment.sharp, 0, 1) &&
           IsWithin(segment.turn, -180, 180) && IsWithin(segment.slope, -45, 45) && IsWithin(segment.bank, -10, 10) &&
           segment.repeatRange.min >= 0 && segment.repeatRange.max <= 1000;
}

bool TrackData::Check(std::string& error) const
{
    constexpr size_t mostSegments = 1000;
    // Tested before the rest, because each id that is checked below is searched for among all
    // segments.
    if (segments.size() > mostSegments)
        error = "there are too many segments";
    else if (startSegmentIds.empty() || !AreChoices(*this, startSegmentIds, startSegmentChance))
        error = "startSegmentIds must name segments, each with its chance";
    else if (!IsWithin(scaleFactor, 0, mostScale) || !IsWithin(scaleSlope, 0, mostScale) || !IsWithin(scaleTurn, 0, mostScale) ||
             !IsWithin(scaleBanking, 0, mostScale))
        error = fmt::format("a scale must lie between 0 and {}", mostScale);
    else if (!IsWithin(maxTurnAngleAccum, 0, 100'000) || !IsWithin(maxBankAngle, 0, 90) || !IsWithin(startDistance, 0, 10'000))
        error = "an angle or startDistance is out of range";
    else if (!IsWithin(unbankRange.min, 0, 1000) || !IsWithin(unbankRange.max, 0, 1000))
        error = "unbankRange must lie between 0 and 1000";
    else
    {
        // Stops at the first segment with a fault, and the message names that one alone.
        const auto fault =
            std::ranges::find_if(segments, [this](const SegmentData& segment) { return !IsSound(segment, *this); });
        if (fault == segments.end())
            return true;
        error = fmt::format("segment {} names a piece or a follower that is not there, or bends too much", fault->segmentId);
    }
    return false;
}
