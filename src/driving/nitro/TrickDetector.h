#pragma once
// Risky driving near other cars pays nitro: passing traffic closely, driving in the slipstream of a racer, drifting.
#include "driving/nitro/DriftController.h"
#include "driving/nitro/TrafficTrigger.h"
#include <array>

enum class TrickType : int { Overtaking, SlipStream, SideClose, Box, Wedge, Drift, Count, None = 10 };       // a new one: docs/cars.md
enum class TrickState : int { None, InProgress, Completed };

struct TrickKind;
const char* GetTrickTitle(TrickType type);             // null: it has none, and the one before it stays
bool IsLongTrick(TrickType type);                      // pays while it lasts; others once, when they have lasted long enough

struct TrickInfo
{
    int id = 0;                                        // counts up for each detector
    TrickType type = TrickType::None;
    Ref<BaseCar> car;                                  // beside which it is done; a drift needs none
    float timer = -1;                                  // seconds to its completion

    // Known when it is completed
    bool isDrift = false, isOpposite = false;          // done while drifting, in an oncoming lane
    int comboCount = 0;                                // tricks in its chain so far
    float totalComboRewardNitro = 0;
    float nitroBooster = 1;

    float finalNitro() const { return totalComboRewardNitro * nitroBooster; }
};

// On a child of the racing car, between the sensors around it.
class TrickDetector : public Component
{
public:
    Signal<const TrickInfo&> TrickComboEvent, TrickCompletedEvent;
    Signal<> TrickFailedEvent;
    Signal<const TrickInfo&, const DriftData&> DriftTrickEvent;
    Signal<const TrickInfo&, float> SlipStreamTrickEvent;      // nitro of this frame

    static TrickDetector& AddTo(RacerCar& car);        // its sensors sleep until the race starts
    void Watch(float delta);                           // one frame, after the car's own

    // What the sensors tell
    void DoOnCarAdded(BaseCar& car, TrafficTrigger::CarSide side);
    void DoOnCarRemoved(BaseCar& car, TrafficTrigger::CarSide side);

private:
    struct NearCar                                     // stays until the car is taken off the road, so that it pays only once
    {
        Ref<BaseCar> car;
        Subscription despawn;
        int carSide = TrafficTrigger::None;            // sensors that it touches now
        std::array<TrickState, size_t(TrickType::Count)> tricks{};

        TrickState& operator[](TrickType type) { return tricks[size_t(type)]; }
    };

    void Init(RacerCar& car);
    void AddSensor(const char* name, TrafficTrigger::CarSide side, Vector3 center, Vector3 size);
    void OnRaceStarted();
    void OnRaceEnded();
    void OnCollision();
    void OnCollisionEnded();
    bool MayDetect();
    void Check(const TrickKind& kind, NearCar& near, float delta);
    void PayWhileItLasts(TrickInfo& trick, float delta);
    void Begin(TrickType type, NearCar* near);
    void Cancel(TrickType type, const BaseCar* car);
    void CancelAll();
    void Complete(TrickInfo trick);
    float ChainReward(TrickType type) const;
    TrickInfo* Find(TrickType type, const BaseCar* car);
    NearCar* Find(const BaseCar& car);
    void Forget(const BaseCar& car);
    bool isDrifting() const;

    Ref<RacerCar> m_racerCar;
    Ref<DriftController> m_driftController;            // only the player's car has one
    std::vector<NearCar> m_nearCars;
    std::vector<TrickInfo> m_currentTricks, m_comboTricks;
    int m_globalTrickId = 0;
    bool m_hasCollision = false;
    float m_collisionTimeout = -1, m_trickComboTimer = -1;     // seconds, -1: not running
    Subscription m_update, m_collisionEnter, m_collisionExit, m_raceStarted, m_raceEnded;
    Subscription m_driftStarted, m_driftProgress, m_driftFailed, m_driftCompleted;
};

// Puts what tricks pay into the car's nitro.
class CarNitroRecovery : public Component, public ISpawned
{
public:
    void OnSpawn() override;
    void OnDespawn() override;

private:
    Subscription m_completed, m_drift, m_slipStream;
};
