/*
 * Queues the news window when the profile says that the game has been updated and tuning allows
 * it. The check runs once the tutorials are complete and again after server data replaces the
 * profile.
 */
#include "services/WhatsNewManager.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/UserProfileSaveData.h"

bool WhatsNewManager::isActual()
{
    return GlobalParams::instance().general.showWhatsNew && Record<UserProfileSaveData>().gameUpdated;
}

void WhatsNewManager::InitAfterTutorials()
{
    if (!enabled())
        return;
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([](auto&) { UpdateState(); });
    if (TutorialHelper::IsFullyCompleted())
        UpdateState();
    else
        m_tutorialsCompleted = GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe([](auto&) { UpdateState(); });
}

void WhatsNewManager::UpdateState()
{
    if (!isActual())
        return;
    // Removing the queued one first keeps repeated calls from stacking up windows.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_WhatsNew));
    GameNotifyManager::Add<GameEvent_WhatsNew>();
}
