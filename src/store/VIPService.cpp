// The stack of VIP levels, its one timer, and the gifts.
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "engine/Log.h"
#include "guidance/Guidance.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/Statistics.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include "store/StoreNotifications.h"
#include "store/VIPStateSaveData.h"
#include <ranges>

// The TimeTracker's VIP timer counts for a level just in this case: a permanent level or an empty
// stack has none.
static bool IsVIPTimed()
{
    // The level is tested first, since it reads 0 while there is no save proxy and so keeps the
    // second call from touching the record.
    return VIPService::currentVIPLevel() > 0 && !VIPService::isCurrentVIPPermanent();
}

// Raises 0 seconds for a permanent level as well as for no level; listeners tell the two apart by
// isCurrentVIPPermanent.
static void NotifyVIPDurationChanged()
{
    GlobalEventSystem<VIPDurationChangedEvent>::Raise({VIPService::remainingVIPTime()});
}

// What the player has

int VIPService::currentVIPLevel()
{
    return DependencyInjector::Resolve<SaveDataProxy>() ? Record<VIPStateSaveData>().currentVIPLevel() : 0;
}

bool VIPService::isCurrentVIPPermanent()
{
    const VIPLevelState* current = Record<VIPStateSaveData>().currentVIPState();
    return current && current->isPermanent;
}

// The stack rises by level, so the first permanent entry from its end is the highest. With 1 and 2
// permanent under a timed 3 the result is 2.
int VIPService::GetLastPermanentLevel()
{
    for (const VIPLevelState& state : Record<VIPStateSaveData>().vipStatuses | std::views::reverse)
        if (state.isPermanent)
            return state.level;
    return 0;
}

int64_t VIPService::remainingVIPTime()
{
    return IsVIPTimed() ? Service<TimeTracker>().GetTimeLeft(TimerNames::VIP) : 0;
}

// Without a level there is no value at all, which differs from a level whose boost is 0.
std::optional<int> VIPService::currentSoftIncomeBoost()
{
    const VIPLevelsMetaVask* level = GetCurrentVIPLevelFromDB();
    return level ? std::optional(level->softIncomeBoost) : std::nullopt;
}

// The boost is a percentage of totalValue. lrint rounds to the nearest whole, by default a half to
// the even one: 25 percent of 250 is 62.5 and gives 62.
int VIPService::GetCurrentCashWinBonus(int totalValue)
{
    return int(std::lrint(float(currentSoftIncomeBoost().value_or(0)) / 100 * float(totalValue)));
}

// The tables

const VIPLevelsMetaVask* VIPService::GetVIPLevelFromDB(int level)
{
    return level > 0 ? BaseModel::GetById<VIPLevelsMetaVask>(level) : nullptr;
}

// Rows with no shop item of their own have to stay out of the search, hence the test for an id
// above 0.
const VIPDeliveryMetaVask* VIPService::GetVIPDeliveryFromDB(const StoreItemMetaVask& item)
{
    return BaseModel::Get<VIPDeliveryMetaVask>([&item](const auto& row) { return row.shopItemId > 0 && row.shopItemId == item.id(); });
}

// Here price holds the count that earns the gift, and the match is exact: with a row for 5, the
// fifth win finds it and the sixth does not.
const VIPDeliveryMetaVask* VIPService::GetVIPDeliveryFromDBByReason(VIPReasonForAdding reason, int price)
{
    return BaseModel::Get<VIPDeliveryMetaVask>([=](const auto& row) { return row.reason == reason && row.price == price; });
}

// Days and seconds add up, so a row may fill either column or both.
int64_t VIPService::GetDeliveryDurationInSeconds(const VIPDeliveryMetaVask& delivery)
{
    return delivery.durationSeconds + delivery.durationDays * TimeTracker::TIME_DAY;
}

const char* VIPService::GelLocIDForVIPLevel(int level)
{
    return level == 1 ? "#vipLevelName_Bronze" : level == 2 ? "#vipLevelName_Silver" : level == 3 ? "#vipLevelName_Gold" : "";
}

// The postfix joins the key before the lookup, so it picks another text and is not added to the
// translated name.
std::string VIPService::GetVIPLevelName(const VIPLevelsMetaVask* level, const std::string& postfix)
{
    return level ? LocDB::Get(GelLocIDForVIPLevel(level->id()) + postfix) : "none";
}

// Levels come and go

void VIPService::Awake()
{
    m_savedVipLevel = currentVIPLevel();
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Start(); });
    m_purchased = GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe([this](const PurchaseSuccessfulEvent& purchase)
    {
        // The count must be exactly 1 when this event arrives, so later purchases bring no gift.
        if (purchase.info.storeItem->costType != CostType::RealMoney || GetRealMoneyPurchasesCount() != 1)
            return;
        AddGiftVIP(GetVIPDeliveryFromDBByReason(VIPReasonForAdding::FirstRealBuy, 1), RaceType::Race);
    });
}

// Also for a profile from the server: a lower level in it has not ended, it is only another player's.
void VIPService::Start()
{
    // Makes the old and the new level equal, so NotifyLevelChanged raises its event but announces
    // no end of VIP.
    m_savedVipLevel = currentVIPLevel();
    NotifyLevelChanged();
    NotifyVIPDurationChanged();
    // Start runs again for each profile from the server; without this a second CheckTimer loop
    // would join the first.
    StopTasks();
    CheckTimer();
}

Task VIPService::CheckTimer()
{
    for (;;)
    {
        co_await RealSeconds(updatePeriod);
        // A permanent level also has 0 seconds remaining, so without the first test it would be
        // removed here. One pass takes off one level; the one beneath gets its turn at the next.
        if (IsVIPTimed() && remainingVIPTime() < 1)
            RemoveCurrentVIPLevel();
    }
}

void VIPService::NotifyLevelChanged()
{
    // Stores the new level while fetching the old, so a change is reported once. This must run
    // after the record has changed.
    const int level = currentVIPLevel(), before = std::exchange(Service<VIPService>().m_savedVipLevel, level);
    GlobalEventSystem<VIPLevelChangedEvent>::Raise({GetVIPLevelFromDB(level), GetVIPLevelFromDB(before)});
    if (level < before)
        GameNotifyManager::Add<GameEvent_VIPEnd>(before);
}

// A higher level goes on top of the stack, the same level gets more time, and a lower one either
// waits beneath or, if allowUpgradeCurrentLevelByLowLevel is set, gives its time to the current
// level.
void VIPService::AddVIPLevel(int level, bool isPermanent, int64_t duration, bool allowUpgradeCurrentLevelByLowLevel)
{
    if (!GetVIPLevelFromDB(level))
        return LogError("Not found VIP level: " + std::to_string(level));
    VIPStateSaveData& record = Record<VIPStateSaveData>();
    TimeTracker& timers = Service<TimeTracker>();
    const int before = record.currentVIPLevel();
    if (level < before && !allowUpgradeCurrentLevelByLowLevel)
    {
        // The time is banked in the lower level's entry. The current level and its timer stay as
        // they are, so no event is raised.
        record.GetOrCreateVIPLevel(level).AddTimeDuration(isPermanent, duration);
        record.Save();
        return;
    }

    // Has to be read before the push below, after which the current level is the new one.
    const int64_t left = remainingVIPTime();
    // Only one timer exists, so the covered level's whole and remaining time move into its entry
    // before the push. IsVIPTimed also rules out an empty stack, where currentVIPState is null.
    if (level > before && IsVIPTimed())
        record.currentVIPState()->SaveTimer(timers.GetTimeSetupDuration(TimerNames::VIP), left);
    if (level > before)
        record.AddVIPLevel(level);
    // The current entry is the granted level only if that level is not lower; a lower gift must
    // not make the higher level permanent.
    if (level >= before && isPermanent)
        record.currentVIPState()->SetPermanent(true);
    // With 3600 seconds left on level 2, a day (86400) more of level 2 sets 90000, while a day of
    // level 3 sets 86400, as the 3600 are kept in the entry of level 2.
    if (isCurrentVIPPermanent())
        timers.RemoveTimer(TimerNames::VIP);
    else
        timers.SetupTimer(TimerNames::VIP, level > before ? duration : duration + left);
    record.Save();

    if (level > before)
        NotifyLevelChanged();
    NotifyVIPDurationChanged();
}

void VIPService::RemoveCurrentVIPLevel()
{
    VIPStateSaveData& record = Record<VIPStateSaveData>();
    TimeTracker& timers = Service<TimeTracker>();
    if (record.vipStatuses.empty())
        return;
    // Popped before the tests below, so that IsVIPTimed and currentVIPState speak of the uncovered
    // level.
    record.vipStatuses.pop_back();
    timers.RemoveTimer(TimerNames::VIP);
    if (IsVIPTimed())
    {
        const VIPLevelState& uncovered = *record.currentVIPState();
        // Restores the level where it was covered. With 100 seconds in whole and 40 left, the
        // timer is set to 100 and its start shifted by 40 - 100 = -60, which leaves 40.
        timers.SetupTimer(TimerNames::VIP, uncovered.savedTimerDuration);
        timers.ShiftTimerStart(TimerNames::VIP, uncovered.savedTimerEstimate - uncovered.savedTimerDuration);
    }
    record.Save();
    NotifyLevelChanged();
    NotifyVIPDurationChanged();
}

// Returns false if the item has no delivery row or its level is not in the table; nothing has
// changed then.
bool VIPService::OnPurchaseVIP(const StoreItemMetaVask& item)
{
    const VIPDeliveryMetaVask* delivery = GetVIPDeliveryFromDB(item);
    const VIPLevelsMetaVask* level = delivery ? GetVIPLevelFromDB(delivery->level) : nullptr;
    if (!level)
        return false;
    // False, so a bought lower level is kept for later under the current one instead of
    // lengthening it.
    AddVIPLevel(level->id(), delivery->permanent, GetDeliveryDurationInSeconds(*delivery), false);
    GlobalEventSystem<VIPBoughtEvent>::Raise({level, delivery, VIPBoughtType::Real});
    return true;
}

// Gifts

void VIPService::AddGiftVIP(const VIPDeliveryMetaVask* delivery, RaceType specialRaceType)
{
    const VIPLevelsMetaVask* level = delivery ? GetVIPLevelFromDB(delivery->level) : nullptr;
    // A gift is dropped if a permanent level already equals or exceeds it; a higher one still goes
    // on top.
    if (!level || !Service<SalesService>().interrupts || (isCurrentVIPPermanent() && currentVIPLevel() >= level->id()))
        return;
    // Unlike a purchase, a gift of a lower level lengthens the current timed level.
    AddVIPLevel(level->id(), delivery->permanent, GetDeliveryDurationInSeconds(*delivery), true);
    GlobalEventSystem<VIPBonusEvent>::Raise({level, delivery, specialRaceType});
    StoreWindows::ShowVIPGift(*delivery, specialRaceType);
}

void VIPService::OnChapterComplete(int chapterId)
{
    // Shifts the id to a count: chapter 0 looks for a row with price 1.
    AddGiftVIP(GetVIPDeliveryFromDBByReason(VIPReasonForAdding::ChaptersComplete, chapterId + 1), RaceType::Race);
}

void VIPService::OnSpecialRaceWin(RaceType type)
{
    using enum VIPReasonForAdding;
    const StageStats wins = Statistics::stageSaves().GetSpecialRaceStatistics(type);
    // The two counts are looked up apart, so one win can bring both gifts.
    AddGiftVIP(GetVIPDeliveryFromDBByReason(WinsSpecRacesNoBoosters, wins.Get(StageStatsType::WinsNoBoosters)), type);
    AddGiftVIP(GetVIPDeliveryFromDBByReason(WinsSpecRacesFirstAttempt, wins.Get(StageStatsType::WinsFirstAttempt)), type);
}
