/*
 * Logs the name of the topmost context's object, or "null" when there is no owner or no context.
 */
#include "flow/NavigationHistoryManager.h"
#include "engine/Log.h"

void NavigationHistoryManager::LogTop(bool excludeNonUserBased) const
{
    const BaseContext* top = contextOwner() ? contextOwner()->GetTopContextItem(excludeNonUserBased) : nullptr;
    LogInfo(top ? top->object().name : "null");
}
