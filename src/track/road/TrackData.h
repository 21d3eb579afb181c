#pragma once
// What a stage's road is made of: kinds of curves, which may follow which, and how strongly they bend. A file in
// content/Levels, which a downloaded one may replace.
#include "data/records/TrackCustomData.h"
#include "engine/Resources.h"
#include "foundation/Range.h"

class RandomSequence;

struct FixedOrRandomValue
{
    bool isFixed = false;
    float fixedValue = 0;
    RangeF randomRange;

    float GetValue(RandomSequence& random) const;              // a fixed value draws nothing

    // Spare
    static FixedOrRandomValue NewFixed(float value) { return {true, value, {}}; }
};

struct SegmentData                             // a kind of curve
{
    int segmentId = 0;
    int prefabId = 0;                          // index of its road piece
    FixedOrRandomValue sharp;                  // 0 to 1, see CurveShape
    FixedOrRandomValue turn;                   // degrees, positive to the right
    FixedOrRandomValue slope;                  // pitch at the curve's end in degrees, negative climbs
    FixedOrRandomValue bank;                   // degrees for each degree of turn, into the bend
    Range repeatRange;                         // how many follow each other; 0 and 1 both mean one
    bool mirroring = false;
    std::vector<int> nextSegmentIds, nextSegmentChance;        // none: any that may start the road
};

struct SegmentPrefabData
{
    std::string seasonName, prefabName;
};

struct TrackData
{
    std::string road;                          // one of content/Roads.json
    std::vector<int> startSegmentIds, startSegmentChance;
    std::vector<SegmentData> segments;
    std::vector<SegmentPrefabData> segmentPrefabsData;
    float scaleFactor = 1;                     // of slope, turn and bank together
    float scaleSlope = 1, scaleTurn = 1, scaleBanking = 1;     // a race's TrackCustomData replaces these
    int seed = 0;                              // below 1: another road each time
    float maxTurnAngleAccum = 160;             // degrees that the road may turn away from where it began
    float maxBankAngle = 24;                   // degrees, before the scales
    float startDistance = 200;                 // metres of straight road before the start line
    RangeF unbankRange{20, 25};                // metres from the middle over which bank fades out

    std::vector<std::shared_ptr<const SceneObject>> segmentPrefabs;   // not stored: the pieces of segmentPrefabsData

    static std::optional<TrackData> Load(std::string_view levelName);          // with what was downloaded for it
    void TryOverwriteFromCDN(std::string_view levelName);
    void Patch(const TrackCustomData& custom);
    const SegmentData* GetSegment(int segmentId) const;

    // Takes over what the text says. A text that does not fit as a whole changes nothing and is told in `error`.
    bool Overwrite(std::string_view json, std::string& error);
    bool Check(std::string& error) const;      // that a road can be laid from it
};

using TrackDataLinkless = TrackData;           // spare: what can be downloaded. It names its pieces, so it needs no other form
