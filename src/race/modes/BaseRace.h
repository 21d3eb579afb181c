#pragma once
// What all kinds of races have in common. A new kind derives from it, has its row in RaceTypes.cpp, and says what is different.
#include "data/StageRecords.h"
#include "driving/CarUtils.h"
#include "driving/input/ControlScheme.h"
#include "race/RaceManager.h"
#include "race/RaceTimer.h"

class BaseRace : public ICarControlModifier
{
public:
    std::vector<CheckPointInfo> checkPoints;
    bool allowRaceTimer = true;                        // the race clock runs
    RaceCarControlType endRacePlayerCarControlType = RaceCarControlType::ForFinish;    // who drives after a car's race has ended
    RaceCarControlType endRaceRivalCarControlType = RaceCarControlType::ForFinish;

    // In this order. Init puts the cars on the road; false, and logged, when the player has none.
    bool Init(RaceManager& manager);
    virtual void OnStart();
    virtual void OnUpdate(float delta) {}
    virtual void OnFixedUpdate() {}
    virtual void OnCheckpointCarReached(RacerCar& car) = 0;    // its standing already knows
    virtual void OnEnd();                              // writes the result
    virtual void Cleanup();

    // Takes a rival out of the race: damaged or caught.
    void EndRaceForRivalCar(RacerCar& racer);

    // Braking ends the nitro.
    void PlayerCarControlModify(IControlScheme& scheme, float& steering, float& acceleration, float& brake, float& handbrake,
                                bool& activateNitro) override;

protected:
    virtual std::vector<CheckPointInfo> CreateCheckPoints() const;
    virtual std::vector<StartPosition> GetRivalsStartPositions(const StartPositionGenerator& generator) const { return {}; }
    virtual void OnInit() {}                           // all cars are there

    RaceManager& manager() const { return *m_manager; }
    StageMetaVask& stage() const { return *RaceGameCtx::instance->stageMeta; }     // this race's own copy
    void SetResult(bool success, int rank) const;      // rank -1: none
    void SetResultByPosition() const;
    int MaxSuccessPosition() const;                    // the last place that wins

private:
    RaceManager* m_manager = nullptr;
};

// Against the clock.
class TimeLimitedRace : public BaseRace
{
public:
    void OnStart() override;
    void OnUpdate(float delta) override { m_timer->Update(delta); }
    void OnCheckpointCarReached(RacerCar& car) override { manager().EndRaceForOneCar(car); }
    void OnEnd() override;

    void SetTimeLimit(float seconds, bool force);      // unless forced it counts from the start of the race clock
    float GetPlayerTime() const { return m_timer ? m_timer->GetPlayerTimeLimit() : 0; }    // seconds left
    bool isTimeOver() const { return m_timer && m_timer->isTimeOver(); }

protected:
    virtual float endRaceDelay() const { return 0; }   // seconds that a car may still drive without time
    virtual bool computesGoldTime() const { return false; }    // from the road and the car, instead of the stage's

private:
    int GetAutoCalcTime() const;                       // seconds

    std::unique_ptr<Races::RaceTimer> m_timer;
};

std::unique_ptr<BaseRace> MakeRace(StageType type);    // throws for a stage that is no race
bool HasRaceMode(StageType type);
