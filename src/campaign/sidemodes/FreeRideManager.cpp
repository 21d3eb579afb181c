/*
 * Keeps the list of free ride roads with their purchase state, and runs the duels and statistics
 * that belong to them. The list is filled once from the tables, while what the player owns is read
 * again from his saved record and the shop whenever a server profile is applied. Purchases and
 * statistics go through the same cycle: copy a road's prefs, change the copy, set it back in the
 * record. A duel uses one difficulty row from the check through the bet to the prize, so that row
 * must not be drawn again while a duel is on.
 */
#include "campaign/Campaign.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/RewardManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/money/MoneyManager.h"
#include "engine/Random.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/Analytics.h"
#include "store/Store.h"

void FreeRideManager::Awake()
{
    // The rows are kept by address, and nothing here adds to the list later, so pointers to its
    // elements stay good.
    for (const FreeRideMetaVask& road : BaseModel::QueryAll<FreeRideMetaVask>())
        m_infos.push_back({.order = road.id(), .stringId = road.stringId, .raceMeta = &road});
    m_profileReplaced = GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { Load(); });
    Load();
}

void FreeRideManager::Load()
{
    const auto isHis = [](const StoreItemMetaVask& item)
    {
        return item.itemType == StoreItemType::FreeRideTrackSetings && ShopManager::IsAlreadyBought(item);
    };
    m_isTrackSettingsAvailable = BaseModel::Get<StoreItemMetaVask>(isHis) != nullptr;
    // The flag is overwritten and not merged, so a new profile can also take a purchase away.
    for (FreeRideInfo& info : m_infos)
        info.isPurchased = GetPrefs(info.order).isPurchased;
}

// The roads

const std::vector<FreeRideInfo>& FreeRideManager::GetFreeRideInfos()
{
    return Service<FreeRideManager>().m_infos;
}

const FreeRideInfo* FreeRideManager::GetFreeRideInfo(int order)
{
    const auto found = std::ranges::find(GetFreeRideInfos(), order, &FreeRideInfo::order);
    return found == GetFreeRideInfos().end() ? nullptr : &*found;
}

bool FreeRideManager::IsLocked(int order)
{
    const FreeRideInfo* info = GetFreeRideInfo(order);
    const bool wasDriven = GetPrefs(order).distance != 0;              // when it was free
    // One of three things opens a known road: it costs nothing, it was bought, or some distance
    // was driven on it. An order without a road counts as locked.
    return !info || (info->raceMeta->costType != CostType::Free && !info->isPurchased && !wasDriven);
}

std::shared_ptr<StageMetaWrapper> FreeRideManager::CreateRace(const FreeRideInfo& road)
{
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(road.raceMeta->stageId);
    if (!stage)
        return nullptr;
    auto race = std::make_shared<StageMetaWrapper>(*stage, RaceType::FreeRide);
    // The race keeps the address and not a copy, so the road passed in must outlive it, as an
    // element of the manager's list does.
    race->freeRideInfo = &road;
    return race;
}

// Records the purchase and takes no payment; that is up to the caller. False means that there was
// no road or that it was his already.
bool FreeRideManager::Purchase(const FreeRideInfo* info)
{
    if (!info || info->isPurchased)
        return false;
    FreeRidePrefs prefs = GetPrefs(info->order);
    prefs.isPurchased = true;
    Record<FreeRideSaveData>().SetPrefs(prefs);
    // The caller's pointer is const, so the list's own element is found by its order. The other
    // elements keep their flag, since false is or-ed into them.
    for (FreeRideInfo& own : Service<FreeRideManager>().m_infos)
        own.isPurchased |= own.order == prefs.order;
    return true;
}

bool FreeRideManager::Purchase(const std::string& storeItemId)
{
    // Matches roads sold for real money and stops at the first with this id, so a road that is
    // already owned gives false.
    for (const FreeRideInfo& info : GetFreeRideInfos())
        if (info.raceMeta->costType == CostType::RealMoney && info.raceMeta->storeItemId == storeItemId)
            return Purchase(&info);
    return false;
}

const StoreItemMetaVask* FreeRideManager::GetTrackSettingsStoreItem()
{
    return BaseModel::Get<StoreItemMetaVask>([](const auto& item) { return item.itemType == StoreItemType::FreeRideTrackSetings; });
}

bool FreeRideManager::PurchaseTrackSettings(const std::string& storeItemId)
{
    const StoreItemMetaVask* settings = GetTrackSettingsStoreItem();
    return Service<FreeRideManager>().m_isTrackSettingsAvailable = settings && settings->storeItemId == storeItemId;
}

bool FreeRideManager::isTrackSettingsAvailable()
{
    return Service<FreeRideManager>().m_isTrackSettingsAvailable;
}

// Duels

const FreeRideRivalsDifficultyMeta* FreeRideManager::RandomizeDifficultyMeta()
{
    std::vector<const FreeRideRivalsDifficultyMeta*> rows;
    for (const FreeRideRivalsDifficultyMeta& row : BaseModel::QueryAll<FreeRideRivalsDifficultyMeta>())
        if (ChapterManager::IsStoryIn(row.chapterId))
            rows.push_back(&row);
    // The row is stored as the current one, replacing the last; with no row for the story so far
    // it becomes null.
    return Service<FreeRideManager>().m_difficulty = rows.empty() ? nullptr : rows[size_t(Random::RangeInt(0, int(rows.size())))];
}

const FreeRideRivalsDifficultyMeta* FreeRideManager::GetCurrentDifficultyMeta()
{
    const FreeRideManager* self = DependencyInjector::Resolve<FreeRideManager>();
    if (!self)
        return nullptr;
    // Drawn at the first question and then kept, so the bet that is checked, taken and paid out
    // comes from one row. While none is found, each question tries again.
    return self->m_difficulty ? self->m_difficulty : RandomizeDifficultyMeta();
}

bool FreeRideManager::IsDuelPossible()
{
    const FreeRideRivalsDifficultyMeta* duel = GetCurrentDifficultyMeta();
    const FuelService& fuel = Service<FuelService>();
    // Free fuel lifts the fuel condition alone; the bet must still be covered.
    return duel && MoneyManager::main().totalSoft() >= duel->BetAmount &&
           (fuel.isFreeFuel() || fuel.currentFuel() >= GlobalParams::instance().fuelParams.fuelForFreeRideDuel);
}

// Checks nothing itself: without a difficulty row it would dereference null, so IsDuelPossible()
// has to be true first.
void FreeRideManager::StartDuel()
{
    MoneyManager::main().SubSoft(GetCurrentDifficultyMeta()->BetAmount);
    Service<FuelService>().ChangeFuel(-GlobalParams::instance().fuelParams.fuelForFreeRideDuel);
    Service<SaveDataProxy>().WriteSoon();              // a ride has no end of its own, at which a race is written
}

void FreeRideManager::GiveReward(bool isWin)
{
    if (!isWin)
        return;
    DropReward reward;
    // The bet was taken at the start, so the prize includes it: a bet of 100 with a multiplier of
    // 2 pays 200, a gain of 100. A loser gets nothing back.
    reward.SetCoins(GetCurrentDifficultyMeta()->BetMultiplier * GetCurrentDifficultyMeta()->BetAmount);
    RewardManager::AddReward(reward);
}

// Statistics

const FreeRidePrefs& FreeRideManager::GetPrefs(int order)
{
    return Record<FreeRideSaveData>().GetOrCreatePrefs(order);
}

void FreeRideManager::AddRaceDuelStatistics(bool isWin, int order)
{
    FreeRidePrefs prefs = GetPrefs(order);
    prefs.totalWins += isWin;
    // With a current and best streak of 3, a win makes both 4; a defeat then sets the current one
    // to 0 and leaves the best at 4.
    prefs.currentWinStreak = isWin ? prefs.currentWinStreak + 1 : 0;
    prefs.bestWinStreak = std::max(prefs.bestWinStreak, prefs.currentWinStreak);
    Record<FreeRideSaveData>().SetPrefs(prefs);
    Service<SaveDataProxy>().WriteSoon();              // with what he has won
}

void FreeRideManager::AddRaceTotalStatistics(float distance, int order, float maxSpeed)
{
    FreeRidePrefs prefs = GetPrefs(order);
    // A distance other than 0 also keeps the road open in IsLocked(), even if it costs something
    // later.
    prefs.distance += distance;
    prefs.maxSpeed = std::max(prefs.maxSpeed, maxSpeed);
    Record<FreeRideSaveData>().SetPrefs(prefs);
    // Reports the sum of all rides on this road, not the length of this one.
    RezoAnalyticsEventHandler::OnFreeRideEnd(prefs.distance);
}
