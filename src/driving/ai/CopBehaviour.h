#pragma once
// How a police car goes after a racer: it draws level with him, swings into his side, moves off, and comes again.
// Its AI agent asks it where to drive. Distances are metres along and across the road.
#include "data/records/StageRecords.h"
#include "driving/ai/RezoAICarAgent.h"

class CopCar;
class RacerCar;

namespace CopBehaviour
{
enum class State : uint8_t { None, Pursuit, Attack, Retreat };

class Machine : public IExternalTargetInputProvider
{
public:
    explicit Machine(CopCar& cop) : m_cop(cop) {}

    CopBehaviourType behaviourType = CopBehaviourType::Agressive;

    void SetRacer(RacerCar* racer);                    // another one begins the pursuit anew; null: nobody to chase
    void Update();                                     // once a frame
    State state() const { return m_state; }
    bool InAttack() const { return m_racer && (m_state == State::Attack || m_state == State::Retreat); }   // it keeps its target

    bool HasTargetInput() override { return bool(m_racer); }
    RezoAIApi::CarTargetInput GetTargetInput() override;

private:
    void ChangeState(State state);
    void EnterPursuit();
    void EnterAttack();
    void UpdatePursuit();
    void UpdateAttack();

    // Between the bumpers in so many seconds. The first is above 0 when the police car is wholly ahead, the second when behind.
    float GetRacerToCopDistance(float predT) const;
    float GetCopToRacerDistance(float predT) const;
    float GetDeltaX() const;                           // above 0: the police car is right of the racer
    bool IsCopInZone(float copToRacerDistanceMax, float racerToCopDistanceMax, float xIntervalMax) const;
    bool IsInAttackZone() const;
    bool IsNeedBrake() const;
    void AimAt(RezoAIApi::CarTargetInput& input, bool besideRacer) const;

    CopCar& m_cop;
    Ref<RacerCar> m_racer;
    State m_state = State::None;
    float m_targetIntervalX = 0;                       // the gap to keep when they are side by side
    float m_desiredRacerToCopDistance = 0;

    // Pursuit
    float m_attackChance = 0;                          // 0 to 1, drawn each time the wait is over
    float m_timeToAttack = 0, m_timeToAttackCounter = 0;       // seconds in the attack zone
    bool m_firstAttack = false;                        // which needs no wait
    bool m_powerupStored = false;

    // Attack
    float m_targetXSign = 1;                           // the side of the racer to which it pushes
    float m_impactTimer = 0;                           // seconds for which it goes on pushing, from the first contact
    bool m_impactTimerStarted = false;
    Subscription m_collision;
};
}
