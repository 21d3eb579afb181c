/*
 * Boils stored records down to a few numbers and lists that tell how far a player has come, and
 * compares two such results to find which to keep and what would be lost. Extract fills them; a
 * record that is missing leaves its part at the default. One group of comparisons looks at growth
 * in experience, cars and VIP, the other goes through the table of possessions row by row.
 * IsRicherThan joins both: growth decides first, and the weighed losses only where growth gives no
 * clear answer.
 */
#include "account/ProgressEssence.h"
#include "campaign/Campaign.h"
#include "campaign/SideModesSaveData.h"
#include "carmodel/looks/CarCustomizationSaveData.h"
#include "core/DependencyInjector.h"
#include "core/TimeTracker.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarMechanicSaveData.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/fuel/FuelStateSaveData.h"
#include "economy/items/InventorySaveData.h"
#include "economy/money/MoneySaveData.h"
#include "economy/player/ExperienceSaveData.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Hash.h"
#include "engine/Log.h"
#include "foundation/Numbers.h"
#include "foundation/RecordJson.h"
#include "persistence/SaveDataManager.h"
#include "persistence/TimeTrackerSaveData.h"
#include "services/StatisticsSaveData.h"
#include "store/SalesSaveData.h"
#include "store/VIPStateSaveData.h"
#include <numeric>
#include <variant>

// Lets the description below treat CountsById as a map. It has to stand before the first use of
// that type there.
template<> struct ContainerType<CountsById> { static constexpr const Type& type = mapType<CountsById>; };
DESCRIBE(ProgressEssence, FIELD(level), FIELD(xp), FIELD(gold), FIELD(money), FIELD(cars), FIELD(carsRaiting), FIELD(vipLevel),
         FIELD(lastingVIPLevel), FIELD(vipDays), FIELD(ownCars), FIELD(parts), FIELD(stagesWon), FIELD(items), FIELD(purchases));

namespace
{
// Widened to 64 bits, so the subtraction can't overflow before ClampAmount brings it back to int.
int Missing(int had, int kept) { return ClampAmount(int64_t(had) - kept); }
// Goes by what was had: an id that is not kept counts as 0, and one that only the kept side has is
// not looked at. Had {a:2, b:1} and kept {a:1, c:9} give 1 + 1 = 2.
int Missing(const CountsById& had, const CountsById& kept)
{
    int missing = 0;
    for (const auto& [id, count] : had)
        missing = AddAmounts(missing, Missing(count, kept.contains(id) ? kept.at(id) : 0));
    return missing;
}

// One row of what can be lost. It points to a member, either a number or a list of counts, and
// Lost picks the fitting Missing for it.
struct Possession
{
    using Kind = std::variant<int ProgressEssence::*, CountsById ProgressEssence::*>;

    Kind kind;
    int few;                                           // less than that nobody would miss
    const char* text;

    int Lost(const ProgressEssence& had, const ProgressEssence& kept) const
    {
        // Days that run out are no loss if the kept profile has a lasting level at least as high
        // as the one they were for.
        if (kind == Kind(&ProgressEssence::vipDays) && kept.lastingVIPLevel >= had.vipLevel)
            return 0;                                  // he has VIP for good
        return std::visit([&](auto member) { return Missing(had.*member, kept.*member); }, kind);
    }
};

// A field counts in LossAgainst, HasMoreThan, HasAllOf and TextOfLoss only if it has a row here.
// The number is the row's threshold, and also the least divisor in LossAgainst, so it must stay
// above 0.
constexpr Possession possessions[] = {
    {&ProgressEssence::level,     5,       "#sync_lost_levels"},     {&ProgressEssence::xp,    2'000, "#sync_lost_xp"},
    {&ProgressEssence::money,     200'000, "#sync_lost_coins"},      {&ProgressEssence::gold,  50,    "#sync_lost_gold"},
    {&ProgressEssence::ownCars,   1,       "#ui_sync_compare_cars"}, {&ProgressEssence::parts, 1,     "#sync_lost_parts"},
    {&ProgressEssence::stagesWon, 1,       "#sync_compare_wins"},    {&ProgressEssence::items, 10,    "#sync_compare_items"},
    {&ProgressEssence::vipLevel,  1,       "#sync_lost_vip"},        {&ProgressEssence::purchases, 1,  "#sync_lost_purchases"},
    {&ProgressEssence::vipDays,   2,       "#sync_lost_vip_days"},   {&ProgressEssence::lastingVIPLevel, 1, "#sync_lost_lasting_vip"},
};
}

int CountsById::Count() const
{
    return std::accumulate(begin(), end(), 0, [](int sum, const auto& entry) { return AddAmounts(sum, entry.second); });
}

// Null if there is no record of that name or it is of another type, so callers have to check.
template<class T>
static const T* RecordAmong(const SaveRecords& records)
{
    const auto* record = records.Find(TypeOf<T>()->name);
    return record ? dynamic_cast<const T*>(record->get()) : nullptr;
}

// Of a record that nobody has said anything about: nothing while it is as a new player has it.
static std::string KeyOfWhole(const SaveDataBase& record)
{
    // By the real type of the record, not its base, or the fields of the derived one would be left
    // out.
    const Type& type = *FindType(typeid(record));
    const auto write = [&type](const void* fields) { return JSON::Write(fields, type); };
    const std::unique_ptr<void, void (*)(void*)> fresh(type.create(), type.destroy);
    // The cast to void gives the start of the whole object, from which the described fields are
    // reached; the base may lie elsewhere in it.
    const std::string text = write(dynamic_cast<const void*>(&record));
    // The hash makes the key change with the content. If two profiles differ in such a record,
    // each lacks what the other has.
    return text == write(fresh.get()) ? "" : fmt::format("{} {}", type.name, TextHash(text));
}

// Beside cars and their parts. What comes with a car is not bought.
static CountsById PurchasesAmong(const SaveRecords& records)
{
    CountsById purchases;
    if (const auto* mechanics = RecordAmong<CarMechanicSaveData>(records))
        for (const CarMechanicData& mechanic : mechanics->m_mechanics)
            if (mechanic.isPurchased)
                purchases[fmt::format("mechanic {}", mechanic.id)] = 1;
    if (const auto* races = RecordAmong<FreeRaceSaveData>(records))
        for (const auto& [id, race] : races->savedData)
            if (race.isPurchased)
                purchases[fmt::format("free race {}", id)] = 1;
    if (const auto* rides = RecordAmong<FreeRideSaveData>(records))
        for (const auto& [id, ride] : rides->savedData)
            if (ride.isPurchased)
                purchases[fmt::format("free ride {}", id)] = 1;
    // Counts only what goes beyond the standard tank, so a smaller extension in the other profile
    // shows as a partial loss.
    if (const auto* tank = RecordAmong<FuelStateSaveData>(records); tank && tank->maxFuel > FuelStateSaveData::savedStandard)
        purchases["tank"] = tank->maxFuel - FuelStateSaveData::savedStandard;
    // However many such items were bought, they make one entry.
    if (const auto* offers = RecordAmong<IapStoreSaveData>(records))
        for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
            if (item.itemType == StoreItemType::FreeRideTrackSetings && offers->IsOneTimeOfferBought(item.storeItemId))
                purchases["track settings"] = 1;
    if (const auto* looks = RecordAmong<CarCustomizationSaveData>(records))
        for (const auto& [carId, saved] : looks->savedCarCustomizationData)
        {
            // Works on a copy, since DataFromString has to fill the lists of owned things before
            // they are read, and the record must stay as it is.
            CarVisualSettings look = saved;
            look.DataFromString();
            for (const int kit : look.ownedBodyKits)
                purchases[fmt::format("kit {} of {}", kit, carId)] = 1;
            for (const BodyPartHolder& part : look.ownedBodyParts)
                purchases[fmt::format("body part {} of {}", part.id, carId)] = 1;
            for (const int rim : look.ownedWheels)
                purchases[fmt::format("rim {} of {}", rim, carId)] = 1;
            // The defaults are taken out after everything was added. Erasing a key that isn't
            // there does nothing, so it doesn't matter whether a default was listed as owned.
            for (const int kit : CarCustomizationSaveData::GetDefaultBodyKits(carId))
                purchases.erase(fmt::format("kit {} of {}", kit, carId));
            for (const BodyPartHolder& part : CarCustomizationSaveData::GetDefaultBodyParts(carId))
                purchases.erase(fmt::format("body part {} of {}", part.id, carId));
            for (const int rim : CarCustomizationSaveData::GetDefaultWheelParts(carId))
                purchases.erase(fmt::format("rim {} of {}", rim, carId));
        }
    // The number of payments is kept, not just 1: two payments here against one there leave one
    // missing.
    if (const auto* statistics = RecordAmong<StatisticsSaveData>(records))
        for (const auto& [product, count] : statistics->purchasesRealSuccessful)       // for real money
            purchases["paid " + product] = count;
    // Records whose loss is declared otherwise are passed over. A new kind of record nobody has
    // declared is thus still noticed when it differs from a fresh one.
    for (const auto& [name, record] : records)
        if (SaveDataManager::WhatIfLost(name) == IfLost::Unknown)
            if (const std::string key = KeyOfWhole(*record); !key.empty())
                purchases[key] = 1;
    return purchases;
}

// Of the current level, whose time runs. That of the levels below it waits.
static int64_t VipSecondsAmong(const SaveRecords& records)
{
    const auto* timers = RecordAmong<TimeTrackerSaveData>(records);
    const TimeTrackerInfoNode* timer = timers ? timers->estimatedTimes.Find(TimerNames::VIP) : nullptr;
    // No timer means no time left. Extract clamps the result, so a timer that has run past its end
    // doesn't take time from other levels.
    return timer ? timer->duration - TimeTracker::GetElapsedTime(*timers, *timer) : 0;
}

// An exception anywhere in the body, also within PurchasesAmong, drops the half-filled result and
// returns nothing. Callers must tell that from the progress of a new player.
std::optional<ProgressEssence> ProgressEssence::Extract(const SaveRecords& records)
try
{
    ProgressEssence progress;
    if (const auto* experience = RecordAmong<ExperienceSaveData>(records))
    {
        progress.xp = experience->exp;
        progress.level = PlayerManager::GetCurrentLevel(experience->exp);
    }
    if (const auto* wallet = RecordAmong<MoneySaveData>(records))
    {
        progress.money = wallet->money;
        progress.gold = wallet->gold;
    }
    if (const auto* cars = RecordAmong<PlayerCarsSaveData>(records))
    {
        progress.cars = cars->GetNumberOfPurchasedCars();
        for (const auto& [carId, car] : cars->GetCarsData())
            if (car.isPurchased)
            {
                progress.ownCars[std::to_string(carId)] = 1;
                for (const UpgradeName kind : availableUpgradeNames)
                {
                    const CarServiceUpgradeInfo step = car.upgrades.GetCurrentUpgrade(kind);
                    const bool isPaid = step.upgradeState >= CarUpgradeState::InProcess;           // a mechanic has begun
                    // A step counts once its state has reached InProcess. At level 3 that gives 3;
                    // before it, 2, as the third isn't paid for yet.
                    progress.parts[fmt::format("{} {}", carId, int(kind))] = step.upgradeLevel - !isPaid;
                }
            }
        // Without the service the rating stays at its default, so results taken with and without
        // it shouldn't be compared.
        if (UpgradeService* upgrades = DependencyInjector::Resolve<UpgradeService>())
            progress.carsRaiting = upgrades->GetOverallOwnedCarsRatingFromSave(*cars);
    }
    if (const auto* vip = RecordAmong<VIPStateSaveData>(records))
    {
        int64_t seconds = 0;
        for (const VIPLevelState& state : vip->vipStatuses)
        {
            // The last entry is the current level, and its time comes from the running timer; the
            // others keep theirs in savedTimerEstimate. Clamping each one keeps a negative or huge
            // value from spoiling the sum.
            const bool isCurrent = &state == &vip->vipStatuses.back();
            const int64_t left = std::clamp<int64_t>(isCurrent ? VipSecondsAmong(records) : state.savedTimerEstimate, 0, INT32_MAX);
            seconds += left;
            progress.lastingVIPLevel = std::max(progress.lastingVIPLevel, state.isPermanent ? state.level : 0);
            // A level counts only while it lasts for good or has time left. A permanent level 1
            // and a level 3 with 0 seconds give vipLevel 1.
            progress.vipLevel = std::max(progress.vipLevel, state.isPermanent || left > 0 ? state.level : 0);
        }
        // Whole days over all levels together; the rest is dropped.
        progress.vipDays = ClampAmount(seconds / TimeTracker::TIME_DAY);
    }
    if (const auto* stages = RecordAmong<StageStatisticsSaveData>(records))
        for (const auto& [stageId, counts] : stages->stageStats)
            if (counts.Get(StageStatsType::TriesSuccess) > 0 && !CampaignsIds::IsSpecialRaceStageId(stageId))      // those come anew
                progress.stagesWon[std::to_string(stageId)] = 1;
    if (const auto* inventory = RecordAmong<InventorySaveData>(records))
        for (const InventoryItemPtr& item : inventory->items)
            if (item)
                progress.items[item->stringId] = AddAmounts(progress.items[item->stringId], item->count);
    progress.purchases = PurchasesAmong(records);
    return progress;
}
catch (const std::exception& error)
{
    LogWarning(fmt::format("Cannot extract profile Essence: {}", error.what()));
    return std::nullopt;
}

// Equal values pass, so each result has grown from itself. One lower value of the four is enough
// to fail.
bool ProgressEssence::IsLinearGrowFrom(const ProgressEssence& other) const
{
    return xp >= other.xp && level >= other.level && cars >= other.cars && carsRaiting >= other.carsRaiting;
}

// True if this one is ahead in anything, so it can hold both ways: 500 xp with 2 cars against 300
// xp with 3 cars. It is no order to sort by.
bool ProgressEssence::operator>(const ProgressEssence& other) const
{
    return !other.IsLinearGrowFrom(*this) || vipLevel > other.vipLevel || lastingVIPLevel > other.lastingVIPLevel;
}

// One car is allowed, as a reset leaves the first one. Coins, gold and items are not looked at, so
// they alone don't make a profile count as played.
bool ProgressEssence::IsNew() const
{
    return xp == 0 && lastingVIPLevel == 0 && ownCars.size() < 2 && stagesWon.empty() && purchases.empty();
}

// For most rows a single one more is enough, even one coin. Items need 10 and VIP days 2, so 9
// more items say nothing.
bool ProgressEssence::HasMoreThan(const ProgressEssence& other) const
{
    return !IsNew() && std::ranges::any_of(possessions, [&](const Possession& possession)
    {
        // VIP runs out by itself, so two differ by hours. And the same level may have brought other things on each computer.
        const bool fewAreNone = possession.kind == Possession::Kind(&ProgressEssence::vipDays) ||
                                possession.kind == Possession::Kind(&ProgressEssence::items);
        return possession.Lost(*this, other) >= (fewAreNone ? possession.few : 1);
    });
}

// Looks at the lists and the lasting VIP level, not at amounts such as coins or xp, which may be
// lower. Up to 9 missing items are let pass, but not one missing car, part, stage or purchase.
bool ProgressEssence::HasAllOf(const ProgressEssence& other) const
{
    return lastingVIPLevel >= other.lastingVIPLevel && std::ranges::none_of(possessions, [&](const Possession& possession)
    {
        return std::holds_alternative<CountsById ProgressEssence::*>(possession.kind) && possession.Lost(other, *this) >= possession.few;
    });
}

float ProgressEssence::LossAgainst(const ProgressEssence& kept) const
{
    float loss = 0;
    // Each row adds the lost share of all he had, but the divisor is never below the row's
    // threshold, so small holdings weigh little. Of 100 gold with 40 kept, 60 / 100 = 0.6 is lost;
    // of 10 with none kept, 10 / 50 = 0.2.
    for (const Possession& possession : possessions)
        loss += float(possession.Lost(*this, kept)) / float(std::max(possession.Lost(*this, {}), possession.few));
    return loss;
}

// Playing brings what operator> looks at. Where neither is ahead, or each in something, all that he has decides.
bool ProgressEssence::IsRicherThan(const ProgressEssence& other) const
{
    const bool isAhead = *this > other;
    // If exactly one side is ahead, that side wins. Otherwise the one whose loss against the other
    // weighs more is richer. With equal losses the answer is false both ways, so callers need a
    // choice of their own for a tie.
    return isAhead != (other > *this) ? isAhead : LossAgainst(other) > other.LossAgainst(*this);
}

std::string ProgressEssence::TextOfLoss(const ProgressEssence& kept) const
{
    std::vector<std::string> losses;
    // Names each loss that isn't 0, however small, so there may be text where HasMoreThan says no.
    // It is empty if nothing is lost.
    for (const Possession& possession : possessions)
        if (const int lost = possession.Lost(*this, kept))
            losses.push_back(FormatText(LocDB::Get(possession.text), FormatCash(lost)));
    return fmt::format("{}", fmt::join(losses, ", "));
}

// Results that differ only in parts, stages, items or purchases read the same here.
std::string ProgressEssence::ToString() const
{
    return fmt::format("Level:{} XP:{} Gold:{} Money:{} Cars:{} CarsRaiting:{} VIPLevel:{}", level, xp, gold, money, cars, carsRaiting,
                       vipLevel);
}
