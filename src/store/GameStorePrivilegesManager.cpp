/*
 * Gives the present of the application store once the tutorials are complete: at once if they
 * already are, else on their event. Both ways pass through GiveSoon, and a mark in the profile
 * keeps a second call from giving it again.
 */
#include "store/GameStorePrivilegesManager.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarServiceManager.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/GeneralSaveData.h"
#include "persistence/Persistence.h"
#include "services/Constants.h"

void GameStorePrivilegesManager::Start()
{
    if (TutorialHelper::IsFullyCompleted())
        GiveSoon();
    else
        m_tutorialsCompleted = GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([this](auto&) { GiveSoon(); });
}

Task GameStorePrivilegesManager::GiveSoon()
{
    m_tutorialsCompleted.End();
    co_await Frames(5);
    TryGivePrivileges();
}

void GameStorePrivilegesManager::TryGivePrivileges()
{
    auto& record = Record<GeneralSaveData>();
    if (record.storePrivilegesObtained)
        return;
    // The first row whose store matches decides.
    if (const auto* present = BaseModel::Get<GameStorePrivilegesMetaVask>([](auto& row) { return Constants::IsGameStore(row.store); }))
    {
        for (const int carId : present->cars)
            CarServiceManager::TrySetCarPurchased(carId, true);
        RewardManager::AddReward(present->reward);
    }
    // Set even when no row matched, so a profile without a present is not looked at again.
    record.SetStorePrivilegesState(true);
}
