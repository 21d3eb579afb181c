#pragma once
// The present for who plays from one application store: once for each profile, when the lessons are over.
#include "data/records/EconomyRecords.h"
#include "engine/Object.h"

class GameStorePrivilegesManager : public Component
{
public:
    static constexpr GameStoreType StoreType = GameStoreType::GooglePlay;      // for which this build is made

    static void TryGivePrivileges();

private:
    void Start() override;
    Task GiveSoon();

    Subscription m_tutorialsCompleted;
};
