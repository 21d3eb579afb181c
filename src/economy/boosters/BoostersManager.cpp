/*
 * Moves boosters through two lists: the saved selection, paid for before a race, and m_active,
 * kept in memory while it runs. Buy and TakeForFree check, take the payment and then select; each
 * entry remembers how it was paid, so that Cancel and ReturnAllSelectedBoosters can give back
 * exactly that. SwitchSelectedBoostersToActive has to come before ApplyBoostersIfAny, and it ends
 * the chance of a refund, because it empties the saved list.
 */
#include "economy/boosters/BoostersManager.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "driving/PlayerCar.h"
#include "driving/RacerCar.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "flow/States.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"
#include "store/Store.h"

DESCRIBE_ENUM(BoosterPayment, None, GoldCost, FreeInventory, FreeVIP, FreeSubscription);
DESCRIBE(SelectedBooster, STORED_AS("SaveData.SelectedBooster"), FIELD(type), FIELD(payment), FIELD(goldCost));
DESCRIBE(BoostersSaveData, STORED_AS("SaveData.BoostersSaveData"), BASE(SaveDataBase), FIELD(selected));

// Only gold and inventory boosters are given back; the other payments took nothing and fall
// through. The price is the one stored at purchase, so a booster bought for 5 gold returns 5 even
// if the table now says 8.
static void Refund(const SelectedBooster& booster)
{
    if (booster.payment == BoosterPayment::GoldCost)
        MoneyManager::main().AddHard(booster.goldCost);
    else if (booster.payment == BoosterPayment::FreeInventory)
        Service<Inventory>().AddBooster(booster.type, 1);
}

void BoostersManager::Awake()
{
    m_stateEntered = States::EnterToNewStateEvent.Subscribe([this](BaseState& state)
    {
        if (!state.belongsToWorldMap)
            return;
        // Has to come before Reset, which empties the selection without paying anything back.
        ReturnAllSelectedBoosters();                   // paid for, but no race came of it
        Reset();
    });
}

void BoostersManager::Reset()
{
    ClearSelectedBoosters();
    ClearActiveBoosters();
}

// Before the race

std::array<const BoosterMetaVask*, 3> BoostersManager::GetOffer(StageType stageType)
{
    // RPM is on offer for every stage type; only the second and third places depend on it.
    const auto [second, third] = Info(stageType).boosters;
    return {BoosterMetaVask::Of(BoosterType::RPM), BoosterMetaVask::Of(second), BoosterMetaVask::Of(third)};
}

bool BoostersManager::isFreeBoosters()
{
    return SubscriptionManager::advantages().freeBoosters;
}

// VIP brings none: its allowance for a stage is 0.
int BoostersManager::GetFreeCount(const BoosterMetaVask& booster)
{
    const auto held = Service<Inventory>().GetBooster(booster.type);
    return held ? held->count : 0;
}

BoosterRefusal BoostersManager::CheckSlot(const BoosterMetaVask& booster) const
{
    // The exact type is tested first, because the overload by type below also matches the booster
    // itself. With NitroRecovery selected, asking for NitroRecovery gives Selected, and asking for
    // NitroRecovery2 gives SameKindSelected.
    if (IsBoosterPresentAsCurrent(booster))
        return BoosterRefusal::Selected;
    return IsBoosterPresentAsCurrent(booster.type) ? BoosterRefusal::SameKindSelected : BoosterRefusal::None;
}

BoosterRefusal BoostersManager::CheckBuy(const BoosterMetaVask& booster) const
{
    if (const BoosterRefusal refusal = CheckSlot(booster); refusal != BoosterRefusal::None)
        return refusal;
    return MoneyManager::main().IsEnoughHard(booster.goldCost) ? BoosterRefusal::None : BoosterRefusal::NotEnoughHard;
}

BoosterRefusal BoostersManager::Buy(const BoosterMetaVask& booster)
{
    // The check is repeated here, so callers need not run CheckBuy first. On a refusal nothing has
    // been spent or selected.
    if (const BoosterRefusal refusal = CheckBuy(booster); refusal != BoosterRefusal::None)
        return refusal;
    MoneyManager::main().SubHard(booster.goldCost);
    SelectBooster(booster, true, BoosterPayment::GoldCost);
    return BoosterRefusal::None;
}

BoosterRefusal BoostersManager::CheckTakeForFree(const BoosterMetaVask& booster) const
{
    if (const BoosterRefusal refusal = CheckSlot(booster); refusal != BoosterRefusal::None)
        return refusal;
    return isFreeBoosters() || GetFreeCount(booster) > 0 ? BoosterRefusal::None : BoosterRefusal::NoneForFree;
}

BoosterRefusal BoostersManager::TakeForFree(const BoosterMetaVask& booster)
{
    if (const BoosterRefusal refusal = CheckTakeForFree(booster); refusal != BoosterRefusal::None)
        return refusal;
    // A subscription leaves the inventory untouched. The payment recorded below has to agree with
    // this branch, or a later refund would hand out a booster that was never spent.
    if (!isFreeBoosters())
        Service<Inventory>().SpendBooster(booster.type, 1);
    SelectBooster(booster, true, isFreeBoosters() ? BoosterPayment::FreeSubscription : BoosterPayment::FreeInventory);
    return BoosterRefusal::None;
}

void BoostersManager::Cancel(const BoosterMetaVask& booster)
{
    // Copied before SelectBooster erases the entry, since the refund needs its payment and price.
    // If the type was not selected, nothing is refunded.
    const std::vector<SelectedBooster> selected = Record<BoostersSaveData>().selected;
    SelectBooster(booster, false);
    for (const SelectedBooster& each : selected)
        if (each.type == booster.type)
            Refund(each);
}

void BoostersManager::ReturnAllSelectedBoosters()
{
    const std::vector<SelectedBooster> selected = Record<BoostersSaveData>().selected;
    // Emptied and saved before anything is paid back, so a second call, for instance from a
    // listener of SelectionChangedEvent, finds no entries to refund again.
    ClearSelectedBoosters();
    std::ranges::for_each(selected, Refund);
}

void BoostersManager::SelectBooster(const BoosterMetaVask& booster, bool isSelected, BoosterPayment payment)
{
    BoostersSaveData& saved = Record<BoostersSaveData>();
    // Removing the old entry keeps each type in the list at most once. Only the exact type is
    // matched: that the two nitro kinds exclude each other is enforced by CheckSlot, not here.
    std::erase_if(saved.selected, [&booster](const SelectedBooster& each) { return each.type == booster.type; });
    if (isSelected)
        saved.selected.push_back({booster.type, payment, booster.goldCost});
    saved.Save();
    SelectionChangedEvent.Raise();
}

BoostersManager::Boosters BoostersManager::selectedBoosters() const
{
    // Only the returned list loses entries without a table row. They stay in the saved one, where
    // ReturnAllSelectedBoosters can still refund them.
    Boosters boosters = Map(Record<BoostersSaveData>().selected, [](const SelectedBooster& each) { return BoosterMetaVask::Of(each.type); });
    std::erase(boosters, nullptr);                     // of another server's table
    return boosters;
}

bool BoostersManager::IsBoosterPresentAsCurrent(const BoosterMetaVask& booster) const
{
    return std::ranges::count(Record<BoostersSaveData>().selected, booster.type, &SelectedBooster::type) > 0;
}

bool BoostersManager::IsBoosterPresentAsCurrent(BoosterType type) const
{
    return std::ranges::any_of(Record<BoostersSaveData>().selected, [type](const SelectedBooster& booster)
    {
        return booster.type == type || (IsNitroRecovery(type) && IsNitroRecovery(booster.type));
    });
}

std::vector<BoosterType> BoostersManager::GetCurrentSelectedBoostersTypes() const
{
    return Map(Record<BoostersSaveData>().selected, [](const SelectedBooster& booster) { return booster.type; });
}

void BoostersManager::ClearSelectedBoosters()
{
    // Takes the old list and leaves an empty one in a single step. If there was nothing to clear,
    // it neither saves nor raises the event.
    if (std::exchange(Record<BoostersSaveData>().selected, {}).empty())
        return;
    Record<BoostersSaveData>().Save();
    SelectionChangedEvent.Raise();
}

// In the race

void BoostersManager::SwitchSelectedBoostersToActive()
{
    if (BoostersManager* manager = DependencyInjector::Resolve<BoostersManager>())
    {
        // The rows must be read before the selection is cleared, or nothing would become active.
        // The clearing refunds nothing: from here on the boosters count as used.
        manager->m_active = manager->selectedBoosters();
        manager->ClearSelectedBoosters();
    }
}

void BoostersManager::ApplyBoostersIfAny(PlayerCar& player)
{
    for (const BoosterMetaVask* booster : activeBoosters())
    {
        if (IsNitroRecovery(booster->type))
            player.racerCar->nitro->booster = booster->value;
        if (booster->type != BoosterType::RPM)
            continue;
        CarPerks& perks = *player.racerCar->perks;
        // One booster value feeds both parameters, and Apply runs once after both are set.
        for (const CarPerks::Param param : {CarPerks::Param::RevLimiter, CarPerks::Param::Torque})
            perks.SetPerkParamValue(CarPerks::Perk::Booster, param, booster->value);
        perks.Apply(true);
    }
}

BoostersManager::Boosters BoostersManager::activeBoosters()
{
    const BoostersManager* manager = DependencyInjector::Resolve<BoostersManager>();
    return manager ? manager->m_active : Boosters();
}

const BoosterMetaVask* BoostersManager::GetActiveBoosterIfAny(BoosterType type)
{
    const Boosters active = activeBoosters();
    const auto found = std::ranges::find(active, type, &BoosterMetaVask::type);
    // The local list ends here, but its elements point to table rows and not into the list, so the
    // result stays usable.
    return found == active.end() ? nullptr : *found;
}

std::vector<BoosterType> BoostersManager::GetCurrentActiveBoostersTypes()
{
    return Map(activeBoosters(), [](const BoosterMetaVask* booster) { return booster->type; });
}
