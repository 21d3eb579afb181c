#pragma once
// The road of a stage whose level is an XML plan: laid as a whole before the race, it does not grow.
#include "core/FloatingOrigin.h"
#include "track/Track.h"
#include "track/level/LevelBuilderCtx.h"

namespace LimitedTrack
{
class TrackBuilder : public FloatingObject, public IBaseTrack
{
public:
    static inline float verticalAngleScale = 1;                // above 1: gentler hills

    TrackBuilderData limits;
    float backTrackLength = 150;               // metres of road behind the start

    std::optional<float> length() const override { return m_trackLength; }
    bool Init(const StageMetaVask& stage, const TrackCustomData* custom) override; // false, and logged, when no road comes of it
    void Cleanup() override;
    int seed() const { return m_seed; }        // that the race goes by as well

    TrackItem* GetFirstTrackItem() const override { return m_trackItems.empty() ? nullptr : m_trackItems.front().get(); }
    TrackItem* GetLastTrackItem() const override { return m_trackItems.empty() ? nullptr : m_trackItems.back().get(); }
    TrackItem* GetNearestTrackItem(Vector3 point, float& along, float& across) const override
    {
        return BaseTrackExtensions::FindNearestTrackItem(*this, point, along, across);
    }
    bool CanSpawnObject(const TrackItem& item, LevelObjectCategoryType category, Vector3 position) const override;
    bool IsSupportSpeedMap() const override { return true; }
    const std::vector<Ref<TrackItem>>& trackItems() const { return m_trackItems; }

    void OnChangeWorldOrigin(Vector3 originOffset) override;
    void OnDestroy() override { Cleanup(); }

private:
    struct Placement
    {
        const GeneratedSegment* segment;
        Vector3 position;
        Quaternion rotation;
        float distanceFromStart;               // metres, negative behind the start
    };

    bool Build(std::optional<LevelData> level, const StageMetaVask& stage);
    std::vector<Placement> Lay(MemSegmentGenerator& pieces, RandomSequence& random) const;
    std::vector<Placement> LayClear(MemSegmentGenerator& pieces, RandomSequence& random) const;
    void InstantiateTrackItems(const std::vector<Placement>& road);

    LevelData m_levelData;
    std::optional<float> m_trackLength;
    int m_seed = 0;
    std::vector<Ref<TrackItem>> m_trackItems;
};
}
