#pragma once
// A police car. It drives in the traffic until a racer is near, then it gets stronger and chases him.
#include "driving/RacerCar.h"

namespace CopBehaviour { class Machine; }
enum class CopBehaviourType : int;

class CopCar : public Component, public ISpawned
{
public:
    Signal<CopCar&> OnPursuitStateChagnedEvent;
    Ref<BaseCar> baseCar;
    Ref<RacerCar> racerCar;

    bool pursuitActive() const { return m_pursuitActive; }
    void SetBehaviourType(CopBehaviourType type);
    bool powerupActive() const { return racerCar->perks->GetPerkActive(CarPerks::Perk::CopPowerUp); }
    void SetPowerupActive(bool active);
    float DistanceTo(const RacerCar& racer) const;     // metres along the road

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnSpawn() override;

    // Spare
    CopBehaviourType behaviourType() const;            // Normal before the spawn

private:
    void UpdateChase();
    RacerCar* GetTarget();
    void UpdateTarget();
    RacerCar* GetBestTarget(RacerCar* best, RacerCar* candidate, bool fewerCopsFirst, float nearer) const;
    void ReleaseTarget();
    void SetPursuitState(bool active, bool force, bool fireEvents);

    bool m_pursuitActive = false;
    Ref<RacerCar> m_target;
    float m_updateTargetTime = 0;                      // seconds for which a new target is kept at least
    double m_updateTargetLast = 0;
    Fresh<std::shared_ptr<CopBehaviour::Machine>> m_behaviourMachine;
    Subscription m_update;
};
