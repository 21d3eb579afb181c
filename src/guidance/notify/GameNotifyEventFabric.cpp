/*
 * Turns a saved block back into a live notification by comparing its type string with known names
 * and handing the block's integers to the matching constructor. GameNotifyManager calls it for
 * each block that it loads, and skips those that come back null.
 */
#include "guidance/notify/GameNotifyEventFabric.h"
#include "engine/Log.h"
#include "guidance/Guidance.h"
#include "store/StoreNotifications.h"

std::shared_ptr<GameNotifyEvent> GameNotifyEventFabric::Create(const GameEventSaveData& block)
{
    const std::string& type = block.eventType;
    // These strings are part of the save format: if one is renamed here, blocks stored under the
    // old name end up in the log and are not restored.
    if (type == "GameEvent_LevelUp")
        return std::make_shared<GameEvent_LevelUp>(block.intData1);
    if (type == "GameEvent_ChapterComplete")
        return std::make_shared<GameEvent_ChapterComplete>(block.intData1, block.intData2);
    if (type == "GameEvent_ShowRaceChainWindow")
        return std::make_shared<GameEvent_ShowRaceChainWindow>(block.intData1, block.intData2);
    if (type == "GameEvent_PurchaseRefunded")
        return std::make_shared<GameEvent_PurchaseRefunded>(block.intData1);
    if (type == "GameEvent_ShowPurchaseConfirm")
        return GameEvent_ShowPurchaseConfirm::Restore(block);
    if (type == "GameEvent_SubscriptionReward")
        return std::make_shared<GameEvent_SubscriptionReward>(block.intData1, block.intData2);
    if (type == "GameEvent_VIPEnd")
        return std::make_shared<GameEvent_VIPEnd>(block.intData1);
    if (type == "GameEvent_WhatsNew")
        return std::make_shared<GameEvent_WhatsNew>();
    if (type == "GameEvent_GameStoryHint")
        return GameStoryManager::RestoreHintEvent(block);

    // Returned ahead of the check below, so these two are dropped without an error in the log.
    if (type == "GameEvent_MultiplayerLeagueUp" || type == "GameEvent_MultiplayerSeasonReward")
        return nullptr;                                // they only tell of what has been paid

    constexpr std::string_view ofTimedEvents[] = {     // their server tells anew what is due
        "GameEvent_TimedEventEnterBanner", "GameEvent_TimedEventOpenDay", "GameEvent_TimedEventDayComplete", "GameEvent_TimedEventComplete",
    };
    // The timed event names pass this check and end quietly in null; only a name found nowhere in
    // this function is logged.
    if (std::ranges::count(ofTimedEvents, type) == 0)
        LogError("Unsupported GameNotifySaveData event type: " + type);
    return nullptr;
}
