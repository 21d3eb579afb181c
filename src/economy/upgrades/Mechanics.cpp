// Each part that is under way keeps one mechanic busy. They work in the main garage, whichever game space is on.
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarMechanicSaveData.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "persistence/Persistence.h"
#include "store/Store.h"

// Looks up the job in the main garage by car and kind. The part must be in process there and its
// remaining time must not be below 0.
bool CarMechanicData::DoesMechanicHaveTimer() const
{
    const CarServiceUpgradeInfo* step = Service<UpgradeService>().main.GetCarPrefs(carId).upgrades.GetUpgradeInProcess(upgradeName);
    return step && UpgradeService::GetEstimateTime(*step) >= 0;
}

bool CarMechanicData::isFree() const
{
    // -1 marks an empty slot. A slot that still names a job also counts as free once the job no
    // longer runs, even before Free has been called on it.
    return carId == -1 || upgradeLevel == -1 || !DoesMechanicHaveTimer();
}

CarMechanicSaveData& UpgradeService::Mechanics()
{
    return Record<CarMechanicSaveData>();
}

const std::vector<CarMechanicMetaVask>& UpgradeService::allMechanics()
{
    return BaseModel::QueryAll<CarMechanicMetaVask>();
}

// Has to run before ownership is asked, since IsOwnedMechanic reads meta. Rows without a slot get
// one. Slots without a row are kept, with a null meta, so what they have stored is not lost.
void UpgradeService::PrepareMechanicsSaveData()
{
    std::vector<CarMechanicData>& slots = Mechanics().m_mechanics;
    for (const CarMechanicMetaVask& row : allMechanics())
        if (std::ranges::count(slots, row.id(), &CarMechanicData::id) == 0)
            slots.push_back({.id = row.id()});
    for (CarMechanicData& slot : slots)
        slot.meta = BaseModel::GetById<CarMechanicMetaVask>(slot.id);
}

bool UpgradeService::IsOwnedMechanic(const CarMechanicData* slot)
{
    if (slot && !slot->meta)                           // this server's table has none of that id; at home he is there again
        return false;
    // Whoever has once worked for free stays owned, even if the table now asks a price for him.
    if (slot && slot->hasWorkedForFree)
        return true;
    // A null slot is treated as Free and counts as owned through the default case, so the cases
    // that read slot are not reached with null.
    switch (slot ? slot->meta->costType : CostType::Free)
    {
    case CostType::RealMoney: return slot->isPurchased;
    case CostType::VIP: return VIPService::currentVIPLevel() >= slot->meta->costValue;
    case CostType::Subscription: return SubscriptionManager::advantages().isFreeMechanics;
    default: return true;
    }
}

bool UpgradeService::IsMechanicOwned(int mechanicId)
{
    return IsOwnedMechanic(Mechanics().FindMechanic(mechanicId));
}

// Mechanics who are not owned at the moment, for instance after a subscription has ended, appear
// in neither number.
MechanicsUsage UpgradeService::GetMechanicsUsageInfo()
{
    MechanicsUsage usage;
    for (const CarMechanicData& slot : Mechanics().m_mechanics)
        if (IsOwnedMechanic(&slot))
            ++(slot.isFree() ? usage.free : usage.used);
    return usage;
}

void UpgradeService::SendMechanicsCountChangedEvent()
{
    const MechanicsUsage usage = GetMechanicsUsageInfo();
    GlobalEventSystem<MechanicsCountChangedEvent>::Raise({usage.free, usage.total()});
}

bool UpgradeService::TryUseMechanic(int carId, UpgradeName kind, int level)
{
    // The first owned and idle mechanic in slot order gets the job. False means that nobody was
    // free and no slot has changed.
    for (CarMechanicData& slot : Mechanics().m_mechanics)
        if (IsOwnedMechanic(&slot) && slot.isFree())
        {
            slot.Use(carId, kind, level);
            // Remembers free work, which IsOwnedMechanic honours later. The |= keeps a mark that
            // was set earlier.
            slot.hasWorkedForFree |= slot.meta->costType == CostType::Free;
            return true;
        }
    return false;
}

// It saves also when nobody is freed: the last idle mechanic may just have got his work.
MechanicsUsage UpgradeService::CheckMechanics()
{
    // Ownership is tested first, so prefs are asked for owned cars alone. The booked level is
    // compared too: a mechanic booked for level 2 is freed when the step has moved on to 3, as
    // level 2 then reads as Installed.
    for (CarMechanicData& slot : Mechanics().m_mechanics)
        if (!main.IsCarPurchased(slot.carId) ||
            main.GetCarPrefs(slot.carId).upgrades.GetUpgradeState(slot.upgradeName, slot.upgradeLevel) != CarUpgradeState::InProcess)
            slot.Free();
    Mechanics().Save();
    return GetMechanicsUsageInfo();
}

void UpgradeService::TryFreeMechanics()
{
    // The slots are brought up to date first, so that the event carries the new numbers.
    CheckMechanics();
    SendMechanicsCountChangedEvent();
}

// Takes the mechanics off a car whatever the state of its parts. Listeners get one event for the
// whole car, and none if nobody worked on it.
void UpgradeService::FreeAllMechanicsByCar(int carId)
{
    bool freed = false;
    for (CarMechanicData& slot : Mechanics().m_mechanics)
        if (slot.carId == carId)
        {
            slot.Free();
            freed = true;
        }
    Mechanics().Save();
    if (freed)
        SendMechanicsCountChangedEvent();
}

std::optional<CarServiceUpgradeInfo> UpgradeService::FindMechanicUpgrade(int mechanicId)
{
    const CarMechanicData* slot = Mechanics().FindMechanic(mechanicId);
    if (!slot || slot->carId == -1)
        return {};
    // This is the present step of the kind, which may be further on than the level the mechanic
    // was booked for. An unknown mechanic or one without a car gives an empty result.
    return main.GetCarPrefs(slot->carId).upgrades.GetCurrentUpgrade(slot->upgradeName);
}

const CarMechanicMetaVask* UpgradeService::FindMechanicFromStoreItem(const StoreItemMetaVask& storeItem)
{
    // The iterators of two calls are compared, which needs allMechanics to return a reference to
    // the same list each time.
    const auto row = std::ranges::find(allMechanics(), storeItem.id(), &CarMechanicMetaVask::shopItemId);
    return row == allMechanics().end() ? nullptr : &*row;
}

bool UpgradeService::TryPurchaseMechanic(const StoreItemMetaVask& storeItem)
{
    const CarMechanicMetaVask* row = FindMechanicFromStoreItem(storeItem);
    // False tells the caller that the item does not sell a mechanic; nothing has changed then.
    if (!row)
        return false;
    // The purchase is recorded before the event, whose numbers depend on who is owned.
    Mechanics().SetPurchased(row->id());
    SendMechanicsCountChangedEvent();
    return true;
}
