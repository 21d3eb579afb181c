/*
 * Turns news of the shop into windows and banners that wait in the notification queue. StartShow
 * builds the window and passes it to SetTargetView, whose result tells the caller whether it
 * worked. The subscription reward also moves money: it gathers days while it waits and pays them
 * when it is shown. Banners keep their own kind from queueing twice, and the VIP notice listens
 * for a level change that makes it pointless.
 */
#include "store/StoreNotifications.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "economy/Amounts.h"
#include "economy/money/MoneyManager.h"
#include "engine/PlainJson.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "guidance/Guidance.h"
#include "store/SpecialOffers.h"
#include "store/StoreEvents.h"
#include <fmt/format.h>

// Restored purchases

std::optional<GameEventSaveData> GameEvent_ShowPurchaseConfirm::GetSaveData() const
{
    GameEventSaveData block = SaveAs();
    // The list of products does not fit the numbers that SaveAs takes, so it travels as JSON text,
    // which Restore reads back.
    block.stringData1 = ToPlainJson(m_restoreList);
    return block;
}

std::shared_ptr<GameNotifyEvent> GameEvent_ShowPurchaseConfirm::Restore(const GameEventSaveData& block)
{
    std::vector<std::string> products;
    // Text that cannot be parsed gives null instead of an event with an empty list.
    return FromPlainJson(block.stringData1.value_or(""), products) ? std::make_shared<GameEvent_ShowPurchaseConfirm>(products) : nullptr;
}

bool GameEvent_ShowPurchaseConfirm::StartShow(ContextOwner&)
{
    constexpr int mostNames = 10;                      // fit into the window
    int soft = 0, gold = 0, others = 0;
    std::string names;
    for (const std::string& id : m_restoreList)
    {
        const StoreItemMetaVask* item = PurchaseService::FindStoreItem(id);
        // A product that the tables do not know is left out of both the sums and the names.
        if (!item)
            continue;
        soft = AddAmounts(soft, item->moneyBonus);
        gold = AddAmounts(gold, item->itemType == StoreItemType::TimedEvent ? 0 : item->goldBonus);        // its name says enough
        // Plain coins and gold are covered by the sums, so only other items are counted. The count
        // goes on after the tenth name: 13 such items give ten names and "+3".
        if (item->itemType != StoreItemType::Soft && item->itemType != StoreItemType::Hard && ++others <= mostNames)
            names += LocDB::Get(item->name) + "\n";
    }
    if (others > mostNames)
        names += fmt::format("+{}\n", others - mostNames);
    // An amount of 0 gives no line at all.
    const auto line = [](int amount, const char* icon) { return amount > 0 ? fmt::format("{} {}\n", FormatCash(amount), icon) : ""; };
    const std::string message = LocDB::Get("#ui_purchase_restore_restored") + "\n" + line(soft, UIUtils::SOFT_TAG) +
                                line(gold, UIUtils::GOLD_TAG) + names;
    return SetTargetView(UIModalWindowContext::ShowPreformattedMessage("#ui_purchase_restore_check", message, "#ui_ok"));
}

bool GameEvent_PurchaseRefunded::StartShow(ContextOwner&)
{
    const StoreItemMetaVask* item = BaseModel::GetById<StoreItemMetaVask>(m_storeItemId);
    // The item may be missing from the tables, and then a general title stands in for its name.
    return SetTargetView(UIModalWindowContext::Show(item ? item->name : "#ui_warning", "#shop_delivery_refused", "#ui_ok"));
}

// The subscription's reward

static void PaySubscriptionReward(int soft, int hard)
{
    MoneyManager::main().AddSoft(soft);
    MoneyManager::main().AddHard(hard);
}

std::string GameEvent_SubscriptionReward::ToString() const
{
    return fmt::format("GameEvent_SubscriptionReward: soft: {}, hard: {}", m_soft, m_hard);
}

void GameEvent_SubscriptionReward::Add(int soft, int hard)
{
    m_soft = AddAmounts(m_soft, soft);
    m_hard = AddAmounts(m_hard, hard);
    // On screen, StartShow has already paid the earlier sum, so only the new part is paid: with
    // 100 shown and 50 added, 50 is paid and the window says 150. While it waits nothing is paid,
    // and the larger sum is saved for StartShow.
    if (GameNotifyManager::currentEvent() == this)
        PaySubscriptionReward(soft, hard);
    else
        GameNotifyManager::Save();
    if (ContextOwner* screens = ContextOwner::current())
        SetTargetView(StoreWindows::ShowSubscriptionReward(*screens, m_soft, m_hard));
}

bool GameEvent_SubscriptionReward::StartShow(ContextOwner& screens)
{
    // Pays the whole sum, with the days that Add gathered during the wait.
    PaySubscriptionReward(m_soft, m_hard);
    return SetTargetView(StoreWindows::ShowSubscriptionReward(screens, m_soft, m_hard));
}

// The end of VIP

GameEvent_VIPEnd::GameEvent_VIPEnd(int levelEnded) : m_levelEnded(ClampAmount(levelEnded))
{
    // The handler captures this, so the subscription must not outlive the event; Release ends it.
    m_levelChanged = GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](const VIPLevelChangedEvent& change)
    {
        // A null newLevel means no VIP and changes nothing here. If level 3 ended, a new level 3
        // or 4 withdraws the notice, while level 2 leaves it.
        if (change.newLevel && change.newLevel->id() >= m_levelEnded)
            DieQuietly();
    });
}

int GameEvent_VIPEnd::GetPriority() const
{
    // The ends of different levels get different priorities: level 3 gives VIP - 3.
    return EventPriority::VIP - m_levelEnded;
}

bool GameEvent_VIPEnd::StartShow(ContextOwner&)
{
    const std::string key = VIPService::GelLocIDForVIPLevel(m_levelEnded);
    // Without a text for the level it returns false before any window is opened.
    return !key.empty() && SetTargetView(UIModalWindowContext::ShowFormat("#ui_warning", "#vipEnded", "#ui_ok", {}, LocDB::Get(key)));
}

// Banners

GameEvent_Subscription::GameEvent_Subscription(const StoreItemMetaVask* storeItem)
    : m_storeItem(storeItem), m_priority(SubscriptionManager::GetEventPriority())
{
}

std::string GameEvent_Subscription::ToString() const
{
    return "GameEvent_Subscription: " + m_storeItem->name;
}

bool GameEvent_Subscription::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    // Two banners are the same only if they point to the same item, so different plans can wait
    // side by side.
    return !FindFirstInQueue<GameEvent_Subscription>(queue, [this](const auto& other) { return other.m_storeItem == m_storeItem; });
}

bool GameEvent_Subscription::StartShow(ContextOwner& screens)
{
    return SetTargetView(StoreWindows::ShowBanner(screens, *m_storeItem));
}

std::string GameEvent_SpecialOffer::ToString() const
{
    return "GameEvent_SpecialOffer Group: " + m_groupInfo->ToString();
}

bool GameEvent_SpecialOffer::IsNeedAddToQueue(const Queue& queue, Queue&) const
{
    return !FindFirstInQueue<GameEvent_SpecialOffer>(queue, [this](const auto& other) { return other.m_groupInfo == m_groupInfo; });
}

bool GameEvent_SpecialOffer::IsCanShowNow(const Place& place)
{
    return m_delay.HasHeld(place.IsOnMap());
}

bool GameEvent_SpecialOffer::StartShow(ContextOwner& screens)
{
    // Asked again at this moment, because the offer may have ended while the banner waited in the
    // queue.
    return SpecialOffersManager::IsOfferAvailable(*m_groupInfo) && SetTargetView(StoreWindows::ShowBanner(screens, *m_groupInfo));
}

void GameEvent_SpecialOffer::Release()
{
    SpecialOffersManager::RestartGroupTimer(*m_groupInfo);
}
