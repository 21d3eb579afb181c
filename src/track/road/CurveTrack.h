#pragma once
// The road of most stages: pieces made straight, each bent along a curve that chance and the track data choose. A road with a
// finish is laid at once; an endless one grows before the player and goes behind him.
#include "core/FloatingOrigin.h"
#include "track/Track.h"
#include "track/road/TrackData.h"
#include "track/road/TrackTemplate.h"

class PiecePrototypes;
class TrackDataProvider;

struct TrackCurve                              // one piece of the road
{
    Ref<TrackTemplate> piece;
    CurveEnd start, end;
    Job<BentPiece> bending;                    // until the piece is shown
};

struct TrackPosition                           // of a point that moves along the road
{
    Ref<TrackItem> curve;                      // null off the road
    float alongCurve = 0, acrossCurve = 0;     // metres

    void Update(const IBaseTrack& track, Vector3 worldPosition);
};

struct PlacedCurve                             // spare: see Track::WrapCurves
{
    std::shared_ptr<const SceneObject> templatePrefab;
    CurveShape shape;
    bool mirroring = false;
};

class Track : public FloatingObject, public FloatingBlocker, public IBaseTrack
{
public:
    static Track* instance();                  // null where the road is laid another way

    std::optional<float> length() const override { return m_length; }
    bool endless() const { return !m_length; }
    bool Init(const StageMetaVask& stage, const TrackCustomData* custom) override;
    void Build(TrackData data, std::optional<float> length);
    void Cleanup() override;
    int seed() const { return m_data.seed; }   // that the race goes by as well

    TrackItem* GetFirstTrackItem() const override;
    TrackItem* GetLastTrackItem() const override;
    TrackItem* GetNearestTrackItem(Vector3 point, float& along, float& across) const override;
    bool CanSpawnObject(const TrackItem&, LevelObjectCategoryType, Vector3) const override { return false; }
    bool IsSupportSpeedMap() const override { return !endless(); }
    bool IsFloatingBlocked() const override { return isWrapping(); }   // pieces being bent would miss the shift
    void OnChangeWorldOrigin(Vector3 offset) override;

    float startDistance() const { return m_data.startDistance; }   // metres of road before the start line
    const std::vector<TrackCurve>& curves() const { return m_curves; }
    bool isWrapping() const { return m_shown < m_curves.size(); }  // the last ones are still being bent
    float AddCurve();                          // at the end, bent in the background; its length in metres
    void RemoveFirstCurve();
    void WrapComplete();                       // waits for the pieces being bent and shows them

    void FixedUpdate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { Cleanup(); }

    // Spare: spare/CurveTrack.cpp
    void WrapCurves(const std::vector<PlacedCurve>& curves);   // a road that chance has no part in; a missing piece keeps the old one

private:
    float AddCurve(const SegmentData& segment, const CurveShape& shape, float length, LandRoom room);
    void Show(TrackCurve& curve, TrackItem* before);

    TrackData m_data;
    std::optional<float> m_length;             // metres behind the start line
    std::vector<TrackCurve> m_curves;
    size_t m_shown = 0;
    int m_stepsToShow = 0;
    Fresh<std::shared_ptr<PiecePrototypes>> m_prototypes;
    Fresh<std::shared_ptr<TrackDataProvider>> m_provider;
};

// Beside the Track: decides how much road there is.
class TrackBuilder : public Component
{
public:
    float desiredFrontLength = 0, desiredBackLength = 0;       // metres kept before and behind the anchor of an endless road
    Ref<SceneObject> anchor;                   // follows the player

    void Build();
    void UpdateTrack();
    void FixedUpdate() override;

private:
    TrackPosition m_anchorPosition;
    int m_stepsToUpdate = 0;
};
