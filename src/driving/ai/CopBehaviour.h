#pragma once
// How a police car goes after a racer. Its AI agent asks it where to drive.
#include "data/records/StageRecords.h"
#include "driving/ai/RezoAICarAgent.h"

class CopCar;
class RacerCar;

namespace CopBehaviour
{
class Machine : public IExternalTargetInputProvider
{
public:
    explicit Machine(CopCar& cop) {}

    CopBehaviourType behaviourType = CopBehaviourType::Agressive;

    void SetRacer(RacerCar* racer) {}                  // null: nobody to chase
    void Update() {}
    bool InAttack() const { return false; }            // then it keeps its target
    bool HasTargetInput() override { return false; }
    RezoAIApi::CarTargetInput GetTargetInput() override { return {}; }
};
}
