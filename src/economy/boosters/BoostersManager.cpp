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
#include "store/Store.h"

static std::vector<BoosterType> TypesOfBoosters(const BoostersManager::Boosters& boosters)
{
    return Map(boosters, [](const BoosterMetaVask* booster) { return booster->type; });
}

void BoostersManager::Awake()
{
    m_stateEntered = States::EnterToNewStateEvent.Subscribe([this](BaseState& state)
    {
        if (!state.belongsToWorldMap)
            return;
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
    const auto first = [](BoosterType type) { return BaseModel::Get<BoosterMetaVask>([type](auto& row) { return row.type == type; }); };
    const auto isNitro = [](const BoosterMetaVask& row) { return IsNitroRecovery(row.type); };
    const auto lastNitro = BaseModel::FilteredAggregate<BoosterMetaVask>(isNitro, [](auto*, auto* later) { return later; });
    const auto [second, third] = Info(stageType).boosters;
    return {first(BoosterType::RPM), second == BoosterType::None ? BaseModel::Get<BoosterMetaVask>(isNitro) : first(second),
            third == BoosterType::None ? lastNitro : first(third)};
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
    if (const BoosterRefusal refusal = CheckBuy(booster); refusal != BoosterRefusal::None)
        return refusal;
    MoneyManager::main().SubHard(booster.goldCost);
    m_payments[&booster] = BoosterPayment::GoldCost;
    SelectBooster(booster, true);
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
    if (!isFreeBoosters())
        Service<Inventory>().SpendBooster(booster.type, 1);
    m_payments[&booster] = isFreeBoosters() ? BoosterPayment::FreeSubscription : BoosterPayment::FreeInventory;
    SelectBooster(booster, true);
    return BoosterRefusal::None;
}

void BoostersManager::Cancel(const BoosterMetaVask& booster)
{
    const BoosterPayment payment = m_payments[&booster];
    if (payment == BoosterPayment::GoldCost)
        MoneyManager::main().AddHard(booster.goldCost);
    else if (payment == BoosterPayment::FreeInventory)
        Service<Inventory>().AddBooster(booster.type, 1);
    SelectBooster(booster, false);
}

void BoostersManager::ReturnAllSelectedBoosters()
{
    while (!m_selected.empty())
        Cancel(*m_selected.back());
}

void BoostersManager::SelectBooster(const BoosterMetaVask& booster, bool isSelected)
{
    if (isSelected)
        AddOnce(m_selected, &booster);
    else
    {
        std::erase(m_selected, &booster);
        m_payments.erase(&booster);
    }
    SelectionChangedEvent.Raise();
}

bool BoostersManager::IsBoosterPresentAsCurrent(const BoosterMetaVask& booster) const
{
    return std::ranges::count(m_selected, &booster) > 0;
}

bool BoostersManager::IsBoosterPresentAsCurrent(BoosterType type) const
{
    return std::ranges::any_of(m_selected, [type](const BoosterMetaVask* booster)
    {
        return booster->type == type || (IsNitroRecovery(type) && IsNitroRecovery(booster->type));
    });
}

std::vector<BoosterType> BoostersManager::GetCurrentSelectedBoostersTypes() const
{
    return TypesOfBoosters(m_selected);
}

void BoostersManager::ClearSelectedBoosters()
{
    m_selected.clear();
    m_payments.clear();
    SelectionChangedEvent.Raise();
}

// In the race

void BoostersManager::SwitchSelectedBoostersToActive()
{
    if (BoostersManager* manager = DependencyInjector::Resolve<BoostersManager>())
    {
        manager->m_active = manager->m_selected;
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
    return found == active.end() ? nullptr : *found;
}

std::vector<BoosterType> BoostersManager::GetCurrentActiveBoostersTypes()
{
    return TypesOfBoosters(activeBoosters());
}
