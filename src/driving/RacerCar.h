#pragma once
// A car that races: the player's, a rival's, also a police car. It starts with the race, has nitro and may be chased.
#include "driving/BaseCar.h"
#include "driving/CarPerks.h"
#include "driving/nitro/CarNitro.h"

class IRubberBanding;
class RacingLineCarTarget;
struct RivalData;
struct RivalsBehaviourModelMeta;

class RacerCar : public Component
{
public:
    Signal<> StartIntroEvent, StartRaceEvent;
    Ref<BaseCar> baseCar;
    Ref<CarNitro> nitro;
    Ref<CarPerks> perks;
    bool raceStarted = false;

    void StartIntro();                                 // rolls to the start at a fixed speed
    void StartRace();                                  // and now its own driver takes over
    void SetStartSpeed(float speedMPS) { m_startSpeedMPS = speedMPS; }

    void AddCop(CopCar& cop) { m_cops.AddOnce(&cop); }
    void RemoveCop(CopCar& cop) { m_cops.Remove(&cop); }
    int copsCount() const { return int(m_cops.size()); }   // who chase it

    // Its engine, gears, weight and kind of tyres; the own wheels stay where they are.
    void CopyBasePowerFrom(const RacerCar& other);
    void SetPopExhaustEnable(bool enable);             // back-fire

    void Awake() override;

private:
    void ForceStartSpeed();

    float m_startSpeedMPS = 80 / 3.6f;
    Fresh<FastList<CopCar*>> m_cops;
    Subscription m_newDesc, m_intro;
};

// A rival: driven by the AI, kept near the player by its rubber banding.
class RivalCar : public Component, public ISpawned
{
public:
    Ref<BaseCar> baseCar;
    Ref<RacerCar> racerCar;
    const RivalData* rivalData = nullptr;              // its place on the stage's grid
    float haste = 0;                                   // 0 to 1: how late, and how hard, it brakes for traffic

    void SetCopyRatio(float ratio) { m_copyRatio = std::max(ratio, 0.1f); }        // of the engine power it was given
    void InitBehaviourModel(const RivalsBehaviourModelMeta* model, int ratingDelta);
    void SetRubberBandingActive(bool active) { m_rubberBandingActive = active; }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { m_update.End(); }
    void OnSpawn() override;

    // Spare
    float copyRatio() const { return m_copyRatio; }

private:
    void ApplyCopyRatio();

    float m_copyRatio = 1;
    bool m_rubberBandingActive = true;
    Fresh<std::shared_ptr<IRubberBanding>> m_rubberBanding;
    Fresh<std::shared_ptr<RacingLineCarTarget>> m_racingLineTarget;
    Subscription m_update;
};
