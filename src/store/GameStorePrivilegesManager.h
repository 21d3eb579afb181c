#pragma once
// The present for who plays from one application store: once for each profile, when the lessons are over.
#include "engine/Object.h"

class GameStorePrivilegesManager : public Component
{
public:
    static void TryGivePrivileges();

private:
    void Start() override;
    Task GiveSoon();

    Subscription m_tutorialsCompleted;
};
