#pragma once
// From checkpoint to checkpoint, each with a time of its own, beside the ghost of the best run so far.
// When the time is over the car rolls out, and until the race ends gold buys more of it.
#include "engine/jobs/Jobs.h"
#include "race/ghosts/GhostRecording.h"
#include "race/modes/BaseRace.h"

enum class BuyTimeRefusal { None, RaceIsOver, NotEnoughHard };

class FreeRace : public TimeLimitedRace
{
public:
    static FreeRace* instance();                       // null in any other race

    Signal<int, bool> CheckPointReachedEvent;          // its number, and whether an earlier run has been there; not at the finish
    Signal<float, float> TimeChangedEvent;             // each frame: the seconds that are left, and of how many

    int lastCheckPointNumber() const { return m_lastCheckPointNumber; }        // 0 before the first
    float GetDistanceToNextCheckpoint() const;         // metres
    BaseCar* ghostCar() const { return m_ghostPlayback ? m_ghostPlayback->baseCar() : nullptr; }

    std::optional<int> GetPriceForNextBuyTime() const; // gold; it doubles each time, and is empty when no wallet could hold it
    static int GetSecondsToAddForGold();
    BuyTimeRefusal CheckBuySeconds() const;
    BuyTimeRefusal AddBuyedSeconds();

    void BeforeRaceInit() override;
    void OnStart() override;
    void OnUpdate(float delta) override;
    void OnFixedUpdate(float raceTime) override;
    void OnCheckpointCarReached(RacerCar& car) override;
    void OnEnd() override;
    void Cleanup() override;
    void PlayerCarControlModify(IControlScheme& scheme, float& steering, float& acceleration, float& brake, float& handbrake,
                                bool& activateNitro) override;

    // Spare
    int nextCheckPointNumber() const { return m_lastCheckPointNumber + 1; }
    int buyTimeAttempts() const { return m_buyTimeAttempts; }

protected:
    bool OnInit() override;
    void OnSpawnPlayer() override;
    std::vector<StartPosition> GetRivalsStartPositions() const override;
    std::vector<CheckPointInfo> CreateCheckPoints() const override;
    float endRaceDelay() const override;

private:
    void SaveGhost();

    const FreeRaceInfo* m_freeRaceInfo = nullptr;
    int m_lastCheckPointNumber = 0, m_buyTimeAttempts = 0;

    GhostRecorder m_ghostRecorder;
    std::shared_ptr<const GhostData> m_ghostData;      // the best run so far; may be null
    std::optional<GhostPlayback> m_ghostPlayback;
    std::optional<float> m_endRecordTime;              // race time at which the run is saved; empty while nothing is due
    Job<bool> m_saving;
};
