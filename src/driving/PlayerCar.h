#pragma once
// The car that the player drives. Whoever reads the controls calls ApplyInputControl in each step, before the cars are
// simulated (app/Loop.cpp).
#include "driving/RacerCar.h"
#include "driving/input/SteeringSmoother.h"
#include "driving/nitro/DriftController.h"

class LaneControl;
struct InputControlProfile;
struct PlayerCarMetaVask;

// What the race may ask for instead of the player's own upgrades.
struct PlayerCarAdvancedSpawnParams
{
    int upgradesLevel = 0;                             // 0 to 5, for every kind of part
    bool policeVisual = false;
};

class PlayerCar : public Component, public ISpawned
{
public:
    static inline bool isDrivenByAI = false;           // for --autopilot: the player only watches

    Ref<BaseCar> baseCar;
    Ref<RacerCar> racerCar;
    Ref<DriftController> driftController;
    const PlayerCarMetaVask* meta = nullptr;

    // Steering -1 to 1, positive to the left; pedals and the weight of the auto-brake 0 to 1. Nitro is only ever switched on.
    void ApplyInputControl(float steer, float accel, float brake, float handbrake, bool useSteerAssist, bool activateNitro, float autoBrake);
    float GetSmoothSteer() const;                      // for hands and steering wheels, -1 to 1

    void SetUpgradeDesc(const CarBaseDesc& desc) { baseCar->SetBaseDesc(desc); }

    // After a change of the controls, and by itself after a new description.
    void UpdateRezoSettings(const InputControlProfile& profile, bool tractionControl);

    void Awake() override;
    void Update() override;
    void OnSpawn() override;

    // Spare: spare/LaneControl.cpp
    void SetLaneControl(bool enabled);                 // the AI steers to the chosen lane, the pedals stay with the player
    void TryMoveToLeftLane();
    void TryMoveToRightLane();

private:
    void AutoBrake(float& accel, float& brake, float weight) const;
    bool IsSliding() const;

    Fresh<SteeringSmoother> m_steeringSmoother;
    bool m_usedDeviceTilt = false;
    Subscription m_newDesc;
    Fresh<std::shared_ptr<LaneControl>> m_laneControl;
};
