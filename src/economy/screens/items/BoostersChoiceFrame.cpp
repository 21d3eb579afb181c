/*
 * Lets the player choose boosters from three slots before a race. The selection lives in the
 * boosters manager; a slot keeps a state worked out from the manager's answer, and a press acts on
 * that stored state. A press does not redraw its slot: while the frame is enabled it listens for
 * changes of selection, inventory and gold, and updates the slots on each. LinkBoostersInfo has to
 * give the slots their boosters before they show anything.
 */
#include "economy/screens/items/BoostersChoiceFrame.h"
#include "audio/Audio.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/texts/LocDB.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "engine/Template.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "foundation/Numbers.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include <fmt/format.h>

DESCRIBE(BoosterImage, STORED_AS("BoosterImage"));
TEMPLATE_COMPONENT(BoosterImage);
DESCRIBE(BoosterChoiceItem, STORED_AS("BoosterChoiceItem"));
TEMPLATE_COMPONENT(BoosterChoiceItem);
HANDLERS(BoosterChoiceItem, HANDLER(OnPress));
DESCRIBE(BoostersChoiceFrame, STORED_AS("BoostersChoiceFrame"));
TEMPLATE_COMPONENT(BoostersChoiceFrame);

void BoosterImage::SetBoosterImage(BoosterType type)
{
    const BoosterMetaVask* booster = BoosterMetaVask::Of(type);
    Get<Image>()->sprite = ResourcesUtils::GetInventoryItemIcon(booster ? booster->ItemId() : "booster_#");
}

// A slot

void BoosterChoiceItem::LinkToBooster(const BoosterMetaVask* booster, ContextOwner& screens)
{
    // Stored even when null, because UpdateState and the frame's description read it to tell an
    // empty slot.
    m_linkedBooster = booster;
    m_owner = &screens;
    object().SetActive(booster != nullptr);
    if (!booster)
        return;
    m_image->SetBoosterImage(booster->type);
    m_title->SetText(booster->GetName());
    UpdateState();
}

void BoosterChoiceItem::UpdateState()
{
    using enum BoosterItemState;
    // The frame updates its slots as soon as it is enabled, which can be before they are linked.
    if (!m_linkedBooster)
        return;
    const BoosterRefusal refusal = Service<BoostersManager>().CheckBuy(*m_linkedBooster);
    const int freeCount = BoostersManager::GetFreeCount(*m_linkedBooster);
    // Free means that boosters are free for everyone at the moment or that the player holds some
    // of this one. With 2 held and another of its kind selected the slot is InactiveFree: the
    // count shows, the price does not, and the button is off.
    const bool isFree = BoostersManager::isFreeBoosters() || freeCount > 0, isBarred = refusal == BoosterRefusal::SameKindSelected;
    m_state = refusal == BoosterRefusal::Selected ? Installed
              : isBarred                          ? (isFree ? InactiveFree : Inactive)
                                                  : (isFree ? ActiveFree : Active);

    m_installedState->SetActive(m_state == Installed);
    m_freeCountText->object().SetActive(m_state != Installed && isFree);
    m_freeCountText->SetText(BoostersManager::isFreeBoosters() ? LocDB::Get("#boosters_free")
                                                               : FormatText(LocDB::Get("#boosters_held"), freeCount));
    m_price->object().SetActive(m_state != Installed && !isFree);
    m_price->SetText(fmt::format("{} {}", UIUtils::GOLD_TAG, FormatCash(m_linkedBooster->goldCost)));
    UIUtils::SetMoneyColor(*m_price, refusal != BoosterRefusal::NotEnoughHard);
    // Only a slot barred by its own kind goes dead. An installed one must stay pressable to be
    // given back, and one that is too dear must still lead to the shop.
    Get<Button>()->SetInteractable(!isBarred);
}

void BoosterChoiceItem::OnPress()
{
    if (m_state == BoosterItemState::Installed)
        Service<BoostersManager>().Cancel(*m_linkedBooster);
    else
        OnInstallBooster();
}

void BoosterChoiceItem::OnInstallBooster()
{
    BoostersManager& boosters = Service<BoostersManager>();
    // Decides between the two calls: a held or free booster goes through TakeForFree, so no gold
    // is asked for it.
    const bool isFree = m_state == BoosterItemState::ActiveFree;
    const BoosterRefusal refusal = isFree ? boosters.TakeForFree(*m_linkedBooster) : boosters.Buy(*m_linkedBooster);
    if (refusal == BoosterRefusal::None)
    {
        SoundFxManager::PlayUI(SoundFxType::boosterInstallClip);
        // Ends a punch that is still running, so that the new one starts from the resting scale.
        CompleteTweens(m_image->object());
        TweenPunchScale(*m_image, {0.3f, 0.3f, 0}, 0.4f, 2).Unscaled();
    }
    else if (refusal == BoosterRefusal::NotEnoughHard && UIShopContext::IsAvailable())
        UIModalWindowContext::Show({}, "#ui_ask_open_shop_for_gold", "#ui_yes", "#ui_no",
                                   [] { UIShopContext::Show(StoreItemType::Hard, ShopEnteredReasonType::BoosterBuying); }, {}, m_owner)->SuggestOk();
    else if (refusal == BoosterRefusal::NotEnoughHard)
        OfferTheShop(StoreItemType::Hard, ShopEnteredReasonType::BoosterBuying);
}

// The panel

void BoostersChoiceFrame::OnEnable()
{
    // Takes whatever arguments an event brings, so one handler serves events of different
    // signatures.
    const auto update = [this](auto&&...) { UpdateItems(); };
    m_subscriptions += Service<BoostersManager>().SelectionChangedEvent.Subscribe(update);
    m_subscriptions += Service<Inventory>().InventoryChangedEvent.Subscribe(update);
    m_subscriptions += MoneyManager::main().HardChangedEvent.Subscribe(update);
    m_subscriptions += GlobalEventSystem<VIPLevelChangedEvent>::Subscribe([this](auto&) { ReturnAllSelectedBoosters(); });
    UpdateItems();
}

void BoostersChoiceFrame::LinkBoostersInfo(ContextOwner& screens, const StageMetaVask& stage)
{
    const std::array<const BoosterMetaVask*, 3> offer = BoostersManager::GetOffer(stage.stageType);
    BoostersManager& boosters = Service<BoostersManager>();
    for (const BoosterMetaVask* selected : boosters.selectedBoosters())
        if (std::ranges::count(offer, selected) == 0)
            boosters.Cancel(*selected);
    // Linked after the cancelling, since each slot reads the selection as it is drawn. A booster
    // left over from another race could otherwise bar a slot of its kind without being on view
    // itself.
    for (size_t i = 0; i < offer.size(); ++i)
        m_items[i]->LinkToBooster(offer[i], screens);
}

void BoostersChoiceFrame::ReturnAllSelectedBoosters()
{
    Service<BoostersManager>().ReturnAllSelectedBoosters();
}

// Goes by what is selected now, so boosters taken for free count as well, and those given back do
// not.
bool BoostersChoiceFrame::HasPlayerBoughtAnyBoosters() const
{
    return !Service<BoostersManager>().selectedBoosters().empty();
}

void BoostersChoiceFrame::UpdateItems()
{
    for (const Ref<BoosterChoiceItem>& item : m_items)
        item->UpdateState();
}

void BoostersChoiceFrame::Update()
{
    // The focus may be nowhere or on something that is no slot; both end as null and an empty
    // description.
    const BoosterChoiceItem* focused = Focus::Get() ? Focus::Get()->Get<BoosterChoiceItem>() : nullptr;
    const BoosterMetaVask* booster = focused ? focused->linkedBooster() : nullptr;
    // The exchange stores the new booster and returns the old one, so the text is set only when
    // the focus has moved to a different booster, not in every frame.
    if (booster != std::exchange(m_described, booster))
        m_description->SetText(booster ? booster->GetDescription() : "");
}
