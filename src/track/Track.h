#pragma once
// What the rest of the game may ask of a road, whichever builder laid it.
#include "engine/Signal.h"
#include "track/road/TrackItem.h"
#include <optional>

struct StageMetaVask;
struct TrackCustomData;                        // the player's scales of slope, turn, bank and traffic; most races have none
enum class LevelObjectCategoryType : int;

class IBaseTrack
{
public:
    virtual ~IBaseTrack() = default;

    virtual std::optional<float> length() const = 0;              // metres; none for an endless road
    virtual bool Init(const StageMetaVask& stage, const TrackCustomData* custom) = 0;   // false: this builder cannot build it
    virtual void Cleanup() = 0;
    virtual TrackItem* GetFirstTrackItem() const = 0;
    virtual TrackItem* GetLastTrackItem() const = 0;
    virtual TrackItem* GetNearestTrackItem(Vector3 point, float& along, float& across) const = 0;
    virtual bool CanSpawnObject(const TrackItem& item, LevelObjectCategoryType category, Vector3 position) const = 0;
    virtual bool IsSupportSpeedMap() const = 0;
    Signal<> TrackChanged;                                        // pieces came or went

protected:
    void RaiseTrackChanged();
};

IBaseTrack* CurrentTrack();                    // of the race that is on; null outside races
void SetCurrentTrack(IBaseTrack* track);

struct BaseTrackExtensions
{
    static TrackItem* GetNearestTrackItem(const IBaseTrack& track, float positionFromStart);   // the last one when none fits

    // The one beside the point, among all pieces. Null where there is none.
    static TrackItem* FindNearestTrackItem(const IBaseTrack& track, Vector3 point, float& along, float& across);

    // Keeps or changes the remembered piece of a moving point. False when no piece is found.
    static bool FindTrackItem(const IBaseTrack& track, TrackItem*& item, Vector3 worldPosition, float& along, float& across);
    static int GetLanesCount(const IBaseTrack& track, bool forward);

    // Cars of the pieces before and behind count as well.
    static bool IsLaneFree(const TrackLane& lane, float positionFromStart, float minCarDistance);

    // A forward lane and a place on its piece where no car is nearer than `minCarDistance`; 50 tries.
    static bool FindFreePosition(const IBaseTrack& track, float minPosition, float stepDistance, float minCarDistance,
                                 TrackLane*& lane, float& offset);
};
