#pragma once
#include "engine/Object.h"

// Queues the window that tells what an update has brought, until the player has read it.
class WhatsNewManager : public Component
{
public:
    static bool isActual();
    void InitAfterTutorials();                         // does nothing while it is disabled

private:
    static void UpdateState();

    Subscription m_profileReplaced, m_tutorialsCompleted;
};
