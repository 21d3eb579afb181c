#pragma once
// A car becomes a run, and a run becomes a car. A race mode calls both at each fixed step with the race time and
// FloatingOrigin::floatingOffset(), so a run stays on its road however often the world is shifted.
#include "engine/Object.h"
#include "race/ghosts/GhostData.h"
#include <functional>

class BaseCar;
class PlayerCar;

class GhostRecorder
{
public:
    void SetRecordSource(PlayerCar& player);           // begins a new run
    void ClearRecorderSource();
    const std::shared_ptr<GhostData>& GetRecordedData() const { return m_data; }       // null without a source

    bool isRecording() const { return m_isRecording; }
    void Record() { m_isRecording = true; }
    void Stop() { m_isRecording = false; }
    void RecordStep(float time, Vector3 offsetPosition);       // a time that it has had already is dropped

private:
    std::shared_ptr<GhostData> m_data;
    Ref<BaseCar> m_raceCar;
    bool m_isRecording = false;
};

// Owns its car.
class GhostPlayback
{
public:
    // `prepareCar` is called in the next frame, if there is a car.
    GhostPlayback(std::shared_ptr<const GhostData> data, std::string name, std::function<void(BaseCar&)> prepareCar = {});
    GhostPlayback(const GhostPlayback&) = delete;
    ~GhostPlayback();

    const std::shared_ptr<const GhostData> ghostData;
    const std::string ghostName;

    BaseCar* baseCar() const { return m_baseCar.get(); }       // null when its kind of car is unknown
    void AddStartOffset(Vector3 offset, float time);   // it starts so many metres aside, and is on its line after so many seconds
    void UpdateState(float time, Vector3 floatingOffset);

private:
    void SpawnGhostCar();

    Ref<BaseCar> m_baseCar;
    bool m_ghostEnable = false;                        // from its second step on
    Vector3 m_additionalOffset;
    float m_timeForAddOffset = 0;
    Subscription m_stepped;
};

struct GhostUtils
{
    // Of the race that is on. The same seed lays another road once its level or a piece is changed, by a new version or a server, and
    // a stranger's file may say anything: so it must also have been driven along this one.
    static bool IsOfThisRoad(const GhostData& ghost);  // by its seed
    static bool KeepsToRoad(const GhostData& ghost);

    // Spare: race/spare/GhostUtils.cpp
    static std::optional<GhostData> LoadGhostData(int trackId, RaceType raceType);     // one of another road is logged, and refused
};
