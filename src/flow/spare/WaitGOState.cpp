/*
 * Remembers an object, pushes a state, and pops it in the first update after the object is gone.
 */
#include "flow/spare/WaitGOState.h"

void WaitGOState::PushWaiting(SceneObject& target)
{
    m_targetGO = target;
    States::Push<WaitGOState>();
}

void WaitGOState::OnUpdate()
{
    if (!m_targetGO)
        States::Pop();
}
