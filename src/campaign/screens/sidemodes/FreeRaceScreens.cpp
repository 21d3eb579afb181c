/*
 * Shows the free races as cards and lets the player start or buy one. The list is filled from
 * FreeRaceManager, and a clicked card is found again by its index there. The answer of CheckBuy
 * decides both the colour of a locked card's price and what a click does. While the list is
 * active, a purchase or new data from the server fills it again.
 */
#include "campaign/screens/sidemodes/FreeRaceScreens.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/LocDB.h"
#include "economy/screens/NotEnoughMoney.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "engine/Template.h"
#include "flow/ScreenSample.h"
#include "persistence/PersistenceEvents.h"
#include "store/StoreEvents.h"

DESCRIBE_ENUM(FreeRaceCoverIconType, None, First, Second);
DESCRIBE(FreeRaceCardImage, FIELD(iconType));
TEMPLATE_COMPONENT(FreeRaceCardImage);
DESCRIBE(FreeRaceCardPanel, BASE(Component));
TEMPLATE_COMPONENT(FreeRaceCardPanel);
HANDLERS(UIFreeCampaignsContext, HANDLER(OnClick));

// A card

SpriteRef FreeRaceUIUtils::GetIcon(FreeRaceCoverIconType type, const std::string& stringId)
{
    if (type == FreeRaceCoverIconType::None)
        return nullptr;
    // The first kind depends on the race, the second is the same road for all of them. None has
    // given null above, and FreeRaceCardImage::Set then switches the image off.
    return type == FreeRaceCoverIconType::First ? ResourcesUtils::GetChapterFone(stringId) : ResourcesUtils::LoadSprite("Art/Map/free_road");
}

void FreeRaceCardImage::Set(const std::string& stringId)
{
    Image& image = *Get<Image>();
    image.sprite = FreeRaceUIUtils::GetIcon(iconType, stringId);
    image.SetEnabled(image.sprite != nullptr);
}

void FreeRaceCardPanel::Set(const FreeRaceInfo& race)
{
    m_nameText->SetText(race.GetName());
    m_distanceText->SetText(race.finishDistanceAsString() + " " + FreeRaceInfo::DistanceUnit());
    m_progressText->SetText(FormatText(LocDB::Get("#ui_stage_checkpoints_progress"), race.progressValue, race.progressMax()));
    m_progress->Set(race.progressRatio());
    if (m_coverImage)
        m_coverImage->Set(race.stringId());
    if (!m_secondCoverImage)
        return;
    m_secondCoverImage->Set(race.stringId());
    m_secondCoverImage->SetLocked(race.IsLocked());
}

void FreeCampaignCardTemplate::Link(const FreeRaceInfo& race)
{
    m_best->SetActive(!race.IsLocked());
    m_locked->SetActive(race.IsLocked());
    Get<FreeRaceCardPanel>()->Set(race);
    if (!race.IsLocked())
        return;
    const FreeRaceRefusal refusal = FreeRaceManager::CheckBuy(race);
    m_lockedCostPanel->Set(race.raceMeta.costType, race.raceMeta.costValue, race.raceMeta.storeItemId);
    // OnlyInStore is coloured as available, just like None, because such a price is not a matter
    // of the player's money in the game.
    m_lockedCostPanel->UseAvailabilityColors(refusal == FreeRaceRefusal::None || refusal == FreeRaceRefusal::OnlyInStore);
}

// The list

bool MapScreens::ShowFreeRaces(ContextOwner& screens)
{
    // The answer tells whether the list is up, so it is also true when the list was up before the
    // call. With neither the map nor the list active, nothing opens and it is false.
    if (screens.IsActive<UIMapContext>())
        screens.SubstitutePush<UIMapContext, UIFreeCampaignsContext>();
    return screens.IsActive<UIFreeCampaignsContext>();
}

void UIFreeCampaignsContext::OnActivate()
{
    m_subscriptions += GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe([this](auto&) { ShowRaces(); });
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&) { ShowRaces(); });
    ShowRaces();
}

void UIFreeCampaignsContext::ShowRaces()
{
    m_races->Fill<FreeCampaignCardTemplate>(FreeRaceManager::GetFreeRaceInfos(), [](auto& card, auto* race) { card.Link(*race); });
}

void UIFreeCampaignsContext::OnClick(int index)
{
    // The index counts in the order in which ShowRaces fills the cards. The dialog's callback
    // keeps a reference to the race, so the entry must live until the player has answered.
    const FreeRaceInfo& race = *FreeRaceManager::GetFreeRaceInfos().at(size_t(index));
    const auto isItsProduct = [&](const StoreItemMetaVask& item)
    {
        return item.itemType == StoreItemType::FreeRaceStages && item.storeItemId == race.raceMeta.storeItemId;
    };
    const FreeRaceRefusal refusal = FreeRaceManager::CheckBuy(race);
    // A race that the player cannot pay for still gets the dialog; the shop is offered only after
    // the answer, when Buy refuses. If no store product matches, the click has no effect.
    if (refusal == FreeRaceRefusal::Open)
        race.CreateRaceMetaWrapper()->Select();
    else if (refusal != FreeRaceRefusal::OnlyInStore)
        UIModalBuyForCashContext::Show(race.raceMeta.costType, race.raceMeta.costValue, *owner, "#ui_free_race_buy_title",
                                       "#ui_free_race_buy_message", "#ui_ok", "#ui_cancel", [this, &race] { OnDialogBuyClick(race); });
    else if (const auto* product = BaseModel::Get<StoreItemMetaVask>(isItsProduct))
        ShopManager::Buy(*product);
}

void UIFreeCampaignsContext::OnDialogBuyClick(const FreeRaceInfo& race)
{
    const FreeRaceRefusal refusal = FreeRaceManager::Buy(race);
    // The cards are filled again whatever Buy has answered, and before the shop is offered.
    ShowRaces();
    if (refusal == FreeRaceRefusal::NotEnoughSoft || refusal == FreeRaceRefusal::NotEnoughHard)
        OfferTheShop(refusal == FreeRaceRefusal::NotEnoughSoft ? StoreItemType::Soft : StoreItemType::Hard, ShopEnteredReasonType::None);
}

SCREEN_SAMPLE(UIFreeCampaignsContext, Races)
{
    FreeRaceManager::SaveResult(1, 3);
    MapScreens::ShowFreeRaces(sample.Screens());
}
