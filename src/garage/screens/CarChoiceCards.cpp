/*
 * Fills two kinds of car card and handles their clicks. The garage's tile shows whether a car is
 * owned, offered or locked, and passes its click on. The card before a race also weighs the car
 * against the stage, redraws itself when a car is bought or its own is upgraded, and turns a click
 * into a choice or an offer to get the car. Both keep plain pointers to the car's data, which must
 * outlive them.
 */
#include "garage/screens/CarChoiceCards.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/rules/StageRules.h"
#include "data/texts/LocDB.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/cars/CarDeals.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "flow/Flow.h"
#include "foundation/SafeCall.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "guidance/screens/GarageNotifiers.h"
#include "persistence/Persistence.h"
#include "race/RivalSelection.h"
#include "store/Store.h"

DESCRIBE(CarTileCard, STORED_AS("CarTileCard"));
TEMPLATE_COMPONENT(CarTileCard);
HANDLERS(CarTileCard, HANDLER(OnClick));
DESCRIBE(RaceCarChoiceCard, STORED_AS("RaceCarChoiceCard"));
TEMPLATE_COMPONENT(RaceCarChoiceCard);
HANDLERS(RaceCarChoiceCard, HANDLER(OnClick));

// The garage's tile

static bool CanPayForAnUpgrade(int carId)
{
    UpgradeService& upgrades = Service<UpgradeService>();
    // One affordable kind is enough. Each is priced at the level after the installed one, so with
    // level 2 fitted the cost of level 3 counts. The limit is tested first, so no price is asked
    // beyond the last level.
    return std::ranges::any_of(upgrades.main.currentlyAvailableUpgrades(), [&](UpgradeName kind)
    {
        const int level = upgrades.GetInstalledUpgradeLevel(carId, kind);
        return level < UpgradeService::MAX_UPGRADE_LEVEL && !upgrades.HasUpgradeInProcess(carId, kind)
            && MoneyManager::main().totalSoft() >= upgrades.GetUpgradeCost(kind, level + 1, carId);
    });
}

int CarChoiceCard::carId() const
{
    return m_linkedCarMeta ? m_linkedCarMeta->id() : -1;
}

void CarChoiceCard::LinkToCar(const PlayerCarMetaVask& car)
{
    m_linkedCarMeta = &car;
    // A hard-coded car counts as owned without ever being bought.
    const bool isOwned = car.isHardCodedCar || car.IsPurchased(), isAvailable = CarSelection::IsCarAvailable(car.id());
    CarCard& card = *Get<CarCard>();
    card.Set(car.name, std::to_string(Service<UpgradeService>().GetOveralCarRating(car.id())));
    ShowCarPicture(card.picture(), car.id());
    if (isOwned)
        card.ShowOwned();
    else if (isAvailable)
        card.ShowPlain();
    else
        card.ShowLocked(FormatText("{0} {1}", LocDB::Get("#ui_gLevel"), car.level));
    m_costPanel->object().SetActive(!isOwned);
    m_costPanel->Link(car, false);
    m_deliveryPanel->LinkToCar(car);
    // The badges are optional in the layout, and are looked for among inactive children too.
    if (auto* badges = object().GetInChildren<CarTileCardNotifier>(true))
        badges->SetCarId(car.id());
    m_upgradeBadge->SetActive(isOwned && CanPayForAnUpgrade(car.id()));
    // Never shown together with the upgrade badge: that one needs an owned car, this one a car
    // that is on offer but not yet owned.
    m_newBadge->SetActive(!isOwned && isAvailable && !Record<PlayerCarsSaveData>().IsCarSeen(car.id()));
}

void CarTileCard::OnClick()
{
    // LinkToCar must have run before a click can arrive, since the event hands the car over by
    // reference.
    SafeCall([this] { CarClickEvent.Raise(*m_linkedCarMeta); });
}

// The card before a race

int RaceCarChoiceCard::carId() const
{
    return m_carMeta ? m_carMeta->id() : -1;
}

void RaceCarChoiceCard::Link(const PlayerCarMetaVask& car, std::shared_ptr<const StageMetaWrapper> race,
                             const RaceChainMetaVask* raceChain)
{
    // These three are stored first because UpdateCard reads them. The race must not be null, but
    // the chain may be, and then no chain locks apply.
    m_carMeta = &car;
    m_stageWrapper = std::move(race);
    m_raceChain = raceChain;
    ShowCarPicture(Get<CarCard>()->picture(), car.id(), m_stageWrapper->policeVisual());
    m_carPurchased = GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe([this](auto&) { UpdateCard(); });
    // Upgrades are filtered by car. Purchases are not, so buying any car redraws the card.
    m_upgradeInstalled = Service<UpgradeService>().UpgradeInstalledEvent.Subscribe([this](int upgradedCarId, UpgradeName, int)
    {
        if (upgradedCarId == carId())
            UpdateCard();
    });
    UpdateCard();
}

void RaceCarChoiceCard::OnDisable()
{
    // A disabled card no longer follows purchases or upgrades. Only another Link subscribes it
    // again.
    m_upgradeInstalled.End();
    m_carPurchased.End();
}

void RaceCarChoiceCard::UpdateCard()
{
    const PlayerCarMetaVask& car = *m_carMeta;
    // A car lent by the stage can be picked without being owned, and its price is hidden as well.
    m_carAvailableForSelection = car.isHardCodedCar || car.IsPurchased() || m_stageWrapper->lentCarId() == car.id();

    const int rating = Service<UpgradeService>().GetOveralCarRating(car.id());
    CarCard& card = *Get<CarCard>();
    card.Set(car.name, std::to_string(rating));
    ShowDifficulty(rating);
    // The chain's limits are tested before ownership, so an owned car above the permitted class is
    // drawn as locked. The class text wins when both limits apply.
    if (m_raceChain && m_raceChain->IsLockedByMaxClass(car))
        card.ShowLocked(LocDB::Get("#ui_car_class_locked_description"));
    else if (m_raceChain && m_raceChain->IsLockedByPermittedCars(car.id()))
        card.ShowLocked(LocDB::Get("#ui_car_not_permitted_description"));
    else if (car.IsPurchased())
        card.ShowOwned();
    else                                               // lent or for sale, at any level
        card.ShowPlain();
    m_costPanel->object().SetActive(!m_carAvailableForSelection);
    m_costPanel->Link(car, RaceContextData::IsFreeRide());
}

void RaceCarChoiceCard::ShowDifficulty(int carRating)
{
    const RaceType type = m_stageWrapper->raceType();
    const int stageRating = GetValidRequiredRating(&m_stageWrapper->GetMeta(), type);
    const bool countsRating = stageRating > 0 && !RatingUtility::IsRatingIgnoredForRaceType(type);     // the league wants none
    // Only stages with violators fix the kind of comparison; -1 stands for all others.
    const int fixed = m_stageWrapper->withViolators() ? int(m_stageWrapper->ratingComparasionViewType()) : -1;
    const StageDifficultyMeta* difficulty = countsRating ? GetDifficulty(carRating, stageRating, fixed) : nullptr;
    // Both texts go together: without a difficulty, the card shows neither the ratings nor the
    // name.
    m_rating->object().SetActive(difficulty);
    m_difficultyName->object().SetActive(difficulty);
    if (!difficulty)
        return;
    m_rating->SetText(FormatText("{0}/{1}", carRating, stageRating));
    m_difficultyName->SetText("<sprite name=\"star\"> " + difficulty->GetLocDifficulty());
    // A quarter of the way to white: a channel at 0.2 becomes 0.4.
    m_difficultyName->SetColor(Lerp(difficulty->color, Color{1, 1, 1, 1}, 0.25f));     // lighter, on the dark card
}

void RaceCarChoiceCard::OnClick()
{
    if (!m_carMeta)
        return;
    if (m_carAvailableForSelection)
    {
        // Marked before the event, so a listener that clears the cards' selection has the last
        // word.
        SetSelection(true);
        SelectEvent.Raise(*m_carMeta);
    }
    else if (CarDrawingsAndPartsUtils::IsForDrawings(carId()))
        CarDeals::TryGetCar(ContextOwner::current(), carId(), true);
    else if (m_carMeta->GetHardOrSoftCost() >= 1)
        OfferForCash();
    else if (const StoreItemMetaVask* offer = SpecialOffersManager::FindSpecialStoreItemByCar(carId()))
        SpecialOffersManager::ShowInShop(*offer, ShopEnteredReasonType::CarBuying);
}

void RaceCarChoiceCard::OfferForCash()
{
    // The dialog may outlast the card, so its handlers hold a Ref and test it before use. The
    // car's pointer is captured separately, because the purchase needs it even when the card is
    // gone.
    const Ref<RaceCarChoiceCard> card = *this;
    const auto buy = [card, car = m_carMeta]
    {
        // The purchase comes first in the condition and so is tried in any case. Only the event
        // depends on the card, and a bought car is thereby selected at once.
        if (CarDeals::BuyCarConfirm(car->id()) && card)
            card->SelectEvent.Raise(*car);
    };
    UIModalBuyForCashContext& dialog = UIModalBuyForCashContext::Show(m_carMeta->IsHardCashOnly() ? CostType::Gold : CostType::Soft,
        m_carMeta->GetHardOrSoftCost(), *ContextOwner::current(), "#no_car", "#buy_car_first", "#ui_buy", "#ui_cancel", buy);
    // Elsewhere the dialog keeps its cancel button and offers no way to the garage.
    if (!IsOnWorldMap())
        return;
    dialog.SetCancelButtonActive(false);
    dialog.ShowOtherButton(LocDB::Get("#ui_wmToGarageCaption"), [card]
    {
        if (card)
            card->GoToGarage();
    });
}

void RaceCarChoiceCard::GoToGarage()
{
    // Set before the garage opens, so that it shows only the cars that this chain permits. An
    // empty list means no such limit and leaves the garage's list alone. GarageState::OnExit lifts
    // the restriction.
    if (m_raceChain && !m_raceChain->onlyCarIds.empty())
        CarServiceManager::SetOverrideGarageCarList(m_raceChain->onlyCarIds);
    GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(RaceContextData::lastStageId(), RaceContextData::lastCampaignId, true);
    WorldMapRootState::OpenGarageCarViewSubState(carId());
}
