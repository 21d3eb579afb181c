/*
 * Reports how a cop behaves; without a behaviour machine the answer is Normal.
 */
#include "driving/CopCar.h"
#include "driving/ai/CopBehaviour.h"

CopBehaviourType CopCar::behaviourType() const
{
    return m_behaviourMachine ? m_behaviourMachine->behaviourType : CopBehaviourType::Normal;
}
