#pragma once
// What all kinds of races have in common. A new kind derives from it, says what is different, and is named in MakeRace at the
// end of CampaignRaces.cpp. What the rest of the game needs to know of it is its row in data/rules/StageKinds.cpp.
#include "data/records/StageRecords.h"
#include "driving/CarHealth.h"
#include "driving/CarUtils.h"
#include "driving/input/ControlScheme.h"
#include "race/RaceManager.h"
#include "race/TimeLimits.h"

struct RaceOptions;

class BaseRace : public ICarControlModifier
{
public:
    using DamageType = CarHealth::DamageType;

    std::vector<CheckPointInfo> checkPoints;
    bool allowRaceTimer = true;                        // the race clock runs
    RaceCarControlType endRacePlayerCarControlType = RaceCarControlType::ForFinish;    // who drives after a car's race has ended
    RaceCarControlType endRaceRivalCarControlType = RaceCarControlType::ForFinish;

    // In this order. Init puts the cars on the road; false, and logged, when the player has none.
    bool Init(RaceManager& manager);
    virtual void BeforeRaceInit();
    virtual void OnStart();
    virtual void OnUpdate(float delta) {}
    virtual void OnFixedUpdate(float raceTime) {}      // also before the start and after the end
    virtual void OnCheckpointCarReached(RacerCar& car) = 0;    // its standing already knows
    virtual void OnEnd();                              // writes the result
    virtual void Cleanup();

    int stageId() const { return stage().id(); }
    int totalCheckPointsCount() const { return int(checkPoints.size()); }
    int GetRaceCarId() const;                          // the stage's own car, or the player's choice

    // With -1 the car of this race on the grid; another one takes the place of the car that is there. False when it cannot be made.
    bool SpawnPlayer(int newCarId);

    virtual void EndRaceForOneCar(RacerCar& racer) { manager().EndRaceForOneCar(racer); }
    virtual void EndRaceForRivalCar(RacerCar& racer);  // takes it out of the race: damaged or caught
    bool IsAllRivalsDestroyed() const;                 // of those whose health is watched
    float GetHandsRest() const;                        // seconds since the player last used his controls; INFINITY: not yet

    virtual DamageType rivalsDamageType() const { return DamageType::OnlyActiveCars; }
    virtual std::shared_ptr<const SoundClip> GetEndRaceForRivalCarAudioClip() const;   // may be null
    virtual std::vector<std::shared_ptr<const SoundClip>> GetDestroyAudioClips() const { return {}; }

    // Braking ends the nitro.
    void PlayerCarControlModify(IControlScheme& scheme, float& steering, float& acceleration, float& brake, float& handbrake,
                                bool& activateNitro) override;

protected:
    virtual bool OnInit();                             // the player, the rivals, the traffic, the gates; it calls the next six
    virtual StartPosition GetPlayerStartPosition() const { return grid().GeneratePlayerStartPosition(); }
    virtual void OnSpawnPlayer() {}
    virtual std::vector<StartPosition> GetRivalsStartPositions() const { return {}; }
    virtual void PrepareRival(RivalCar& rival);
    virtual std::vector<CheckPointInfo> CreateCheckPoints() const;

    RaceManager& manager() const { return *m_manager; }
    StageMetaVask& stage() const { return *RaceGameCtx::instance->stageMeta; }     // this race's own copy
    StartPositionGenerator grid() const { return StartPositionGenerator(*RaceGameCtx::instance->track); }
    void WatchRivalHealth(CarHealth& health);          // when it runs out the rival is out
    void FailPlayer(const char* why);                  // and that ends the race
    void TellWhyLost(const char* why) const;           // key of a text; the first reason stays
    void SetResult(bool success, int rank, const char* whyLost = nullptr) const;       // rank -1: none
    void SetResultByPosition() const;
    int MaxSuccessPosition() const;                    // the last place that wins

    // Spare: race/spare/Race.cpp
    RaceOptions GetRaceOptions() const;

private:
    struct WatchedHealth
    {
        Ref<CarHealth> health;                         // it goes when its car is out
        Subscription destroyed;
    };

    RaceManager* m_manager = nullptr;
    std::vector<WatchedHealth> m_rivalCarsHealth;
    float m_steeredAt = -INFINITY;                     // race time
};

// The racers have a time, and are out when it is used up.
class TimeLimitedRace : public BaseRace
{
public:
    void OnStart() override;
    void OnUpdate(float delta) override { m_limits->Update(delta); }

    void SetTimeLimit(float seconds, bool force);      // unless forced it counts from the start of the race clock
    float timeLimit() const { return m_timeLimit; }    // seconds that were left when it was set
    float GetPlayerTime() const { return m_limits ? m_limits->GetPlayerTimeLimit() : 0; }    // seconds left now
    bool isTimeOver() const { return m_limits && m_limits->isTimeOver(); }
    int GetAutoCalcTime() const;                       // seconds

protected:
    virtual float endRaceDelay() const { return 0; }   // seconds that a car may still drive without time
    virtual bool IsSupportAutoCalcTime() const { return false; }   // the gold time comes from the road and the car

private:
    std::unique_ptr<TimeLimits> m_limits;
    float m_timeLimit = 0;
};

// Its one gate is the finish, and the clock gives the result.
class TimeTrial : public TimeLimitedRace
{
public:
    void OnCheckpointCarReached(RacerCar& car) override { EndRaceForOneCar(car); }
    void OnEnd() override;
};

// Won by sliding enough on the way to the finish.
class DriftRace : public TimeTrial
{
public:
    float currentTotalDriftPoints = 0;

    int targetPoints() const { return stage().driftScoreSetup.GetMaxScore(); }
    void OnStart() override;
    void OnEnd() override;

private:
    Subscription m_drift;
};

std::unique_ptr<BaseRace> MakeRace(StageType type);    // throws for a stage that is no race
bool HasRaceMode(StageType type);
