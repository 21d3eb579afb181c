#pragma once
#include "flow/States.h"

// Holds whatever is going on for as long as an object exists.
class WaitGOState : public BaseState
{
public:
    void PushWaiting(SceneObject& target);
    void OnUpdate() override;

private:
    Ref<SceneObject> m_targetGO;
};
