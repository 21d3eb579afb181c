// Which offers are open, and which of them is next as a banner.
#include "campaign/StageUtils.h"
#include "carmodel/looks/CarCustomization.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/tuning/GlobalParams.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "foundation/Lists.h"
#include "guidance/Guidance.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Career.h"
#include "persistence/PersistenceEvents.h"
#include "persistence/Protocol.h"
#include "race/RaceEvents.h"
#include "services/Statistics.h"
#include "store/SpecialOffers.h"
#include "store/StoreEvents.h"
#include "store/StoreNotifications.h"

namespace
{
using OfferTuning = decltype(GlobalParams::specOffers);

// The categories that come as banners, the preferred one first.
const struct { SpecialOfferCategory category; const char* timer; int OfferTuning::*restSeconds; } bannerCategories[] = {
    {SpecialOfferCategory::Progress,   "special_offers_group_Progress",   &OfferTuning::categoryProgressRestartTimerSeconds},
    {SpecialOfferCategory::Basic,      "special_offers_group_Basic",      &OfferTuning::categoryBasicRestartTimerSeconds},
    {SpecialOfferCategory::CrossPromo, "special_offers_group_CrossPromo", &OfferTuning::categorySecondRestartTimerCrossPromo},
};

// FindStoreItem applies this filter, so an offer that points at an item of another type is treated
// like one whose item does not exist.
bool IsSoldByOffers(const StoreItemMetaVask& item)
{
    using enum StoreItemType;
    return item.itemType == Special || item.itemType == CrossPromo || item.itemType == Subscription || item.itemType == BodyKits;
}

// An offer without conditions holds for every player, since all_of is true for an empty list. A
// stage counts as passed after one successful try.
bool DoOfferConditionsHold(const SpecialOfferMeta& offer, int playerLevel)
{
    const OfferFacts player{.level = playerLevel,
                            .hasSuccessfulPurchases = Statistics::saves().HasSuccessfulPurchases(),
                            .hasPassedStage = [](int stageId) { return Statistics::GetNumberOfStageSuccessfulTries(stageId) > 0; }};
    return std::ranges::all_of(offer.openConditions, [&player](const auto& condition) { return condition.IsSatisfied(player); });
}

// This is not a pure question: for an item that is not owned, IsBlockedByTimeOut may remove a
// timer that ran out long ago. Ownership is asked first, so an owned item keeps its timer.
bool CanOfferBeBought(const StoreItemMetaVask* item)
{
    return !SpecialOffersManager::IsOfferIsAlreadyOwned(*item) && !SpecialOffersManager::IsBlockedByTimeOut(true, *item);
}

// An offer whose item cannot be found counts as not owned and therefore stays in the lists that
// are pruned with this.
bool IsItemOfOfferOwned(const SpecialOfferMeta* offer)
{
    const StoreItemMetaVask* item = SpecialOffersManager::FindStoreItem(offer->shopItemId);
    return item && SpecialOffersManager::IsOfferIsAlreadyOwned(*item);
}
}

// Conditions

bool CheckOfferAvailabilityInitialConditions(const SpecialOfferGroupInfo& group, int playerLevel)
{
    const SpecialOfferMeta* opener = group.GetActiveOfferItem();
    // The conditions come before the items, so a group that is closed to the player never has its
    // old timers removed here. any_of stops at the first item that can be bought, and the items
    // after it are not asked.
    return opener && DoOfferConditionsHold(*opener, playerLevel) && std::ranges::any_of(group.storeItems, CanOfferBeBought);
}

// Its course

void SpecialOffersManager::Awake()
{
    // Two kinds of reaction are wired up. A refresh only sorts the offers again, while a new
    // session also drops the timers of closed offers and the rests of the categories, which suits
    // a replaced profile or the end of the tutorial. Events that come before the groups exist do
    // no harm, as RefreshOffers returns at once until then.
    const auto refresh = [this](auto&&) { RefreshOffers(); };
    const auto begin = [this](auto&) { BeginSession(); };
    m_subscriptions += Service<PlayerManager>().PlayerLevelChangedEvent.Subscribe(refresh);
    m_subscriptions += GlobalEventSystem<PurchasesNowAvailable>::Subscribe(refresh);
    m_subscriptions += GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe(refresh);
    m_subscriptions += GlobalEventSystem<CarSaleEvent>::Subscribe(refresh);
    m_subscriptions += GlobalEventSystem<SubscribeChangeEvent>::Subscribe(refresh);
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe(begin);
    m_subscriptions += GlobalEventSystem<TutorialFullyCompletedEvent>::Subscribe(begin);
    m_subscriptions += GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe([this](auto& purchase) { OnPurchased(*purchase.info.storeItem); });
    m_subscriptions += GlobalEventSystem<StageCompletedEvent>::Subscribe([this](const StageCompletedEvent& stage)
    {
        if (stage.result == StageResultType::Win)
            RefreshOffers();
    });
}

void SpecialOffersManager::Start()
{
    BeginSession();
}

// The generator doubles as the flag: MakeGroups creates it, and nothing here resets it, so the
// groups are built once and then kept.
bool SpecialOffersManager::IsReady()
{
    return Service<SpecialOffersManager>().m_generatorAlways != nullptr;
}

// Offers whose conditions no longer hold lose their timers, and no category rests.
void SpecialOffersManager::BeginSession()
{
    if (!IsReady() && TutorialHelper::IsFullyCompleted())
        MakeGroups();
    const int level = Service<PlayerManager>().GetCurrentLevel();
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
    {
        const StoreItemMetaVask* item = FindStoreItem(offer.shopItemId);
        // Without its old timer the item gets its full time when its conditions hold again. If
        // several offers sell the same item, one whose conditions fail is enough to remove it.
        if (item && item->DoesTimerExist() && !DoOfferConditionsHold(offer, level))
            item->RemoveTimeOutTimer();
    }
    // This has to come before RefreshOffers, which chooses the next banner by these timers.
    for (const auto& banner : bannerCategories)
        if (TimeTracker& timers = Service<TimeTracker>(); timers.HasTimer(banner.timer))
            timers.RemoveTimer(banner.timer);
    RefreshOffers();
}

void SpecialOffersManager::MakeGroups()
{
    m_generatorAlways = std::make_shared<SpecialOfferGenerator>();
    for (const SpecialOfferMeta& offer : BaseModel::QueryAll<SpecialOfferMeta>())
    {
        // Always offers enter the generator before their item is looked up; GetStoreItemsForShop
        // makes that check when one is drawn.
        if (offer.category == SpecialOfferCategory::Always)
            m_generatorAlways->Add(offer);
        const StoreItemMetaVask* item = FindStoreItem(offer.shopItemId);
        if (!item)
            continue;
        const auto known = std::ranges::find(m_groups, offer.group, &SpecialOfferGroupInfo::groupId);
        // Groups stand in the order in which their first offer appears in the table. Two offers of
        // group 5 for the same item make one group with two offers and one store item.
        SpecialOfferGroupInfo& group = known != m_groups.end() ? **known : *m_groups.emplace_back(std::make_shared<SpecialOfferGroupInfo>());
        group.groupId = offer.group;
        // Category and banner flag are overwritten by each further offer, so the last one in the
        // table decides for the whole group.
        group.category = offer.category;
        group.showAsBanner = offer.showAsBanner;
        group.offerItems.push_back(&offer);
        AddOnce(group.storeItems, item);
    }
}

void SpecialOffersManager::OnPurchased(const StoreItemMetaVask& item)
{
    if (item.itemType == StoreItemType::TimedEvent)
        return;
    if (item.IsSpecialOffer())
    {
        // Always groups in this list are the masters from m_groups, so the item stays gone from
        // them after the refresh. The other groups are copies that the refresh replaces, but
        // whoever still holds one sees the item disappear.
        for (const Group& group : m_actualGroups)
            group->RemoveStoreItem(item);
        // The timer goes before the refresh, because SortOutGroups starts one only for items that
        // have none.
        item.RemoveTimeOutTimer();
    }
    RefreshOffers();
}

// A banner that was still waiting is dropped, and its category rests as if it had been shown.
void SpecialOffersManager::RefreshOffers()
{
    if (!IsReady())
        return;
    SpecialOffersManager& self = Service<SpecialOffersManager>();
    // The order matters: clearing first keeps the new banner from being wiped with the old ones,
    // the banner is chosen from the lists just sorted, and listeners are told last so that they
    // find everything finished.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_SpecialOffer));
    self.SortOutGroups();
    // Despite its name this drops only the offers whose items are owned. They are not added back
    // by later refreshes, since only MakeGroups fills the generator.
    self.m_generatorAlways->RemoveAllAndRefresh(IsItemOfOfferOwned);
    SpawnBannerForNextShow();
    self.RefreshedEvent.Raise();
}

// The lists hold the Always groups themselves, and one copy of each other group that is open.
void SpecialOffersManager::SortOutGroups()
{
    m_availableGroupsAll.clear();
    m_actualGroups.clear();
    Group topProgress;
    for (const Group& master : m_groups)
    {
        const bool isAlways = master->category == SpecialOfferCategory::Always;
        if (!isAlways && !CheckOfferAvailabilityInitialConditions(*master, Service<PlayerManager>().GetCurrentLevel()))
            continue;
        // Copying lets the latest Progress group be trimmed below without touching its master,
        // which later refreshes start from again.
        const Group group = isAlways ? master : std::make_shared<SpecialOfferGroupInfo>(*master);
        m_availableGroupsAll.push_back(group);
        if (group->category != SpecialOfferCategory::Progress)
            m_actualGroups.push_back(group);
        else if (!topProgress || group->groupId > topProgress->groupId)
            topProgress = group;
        for (const StoreItemMetaVask* item : group->storeItems)
            if (!isAlways && item->HasTimeout() && !item->DoesTimerExist())
                item->StartTimeOutTimer();
    }
    if (!topProgress)
        return;
    // Once the offers of owned items are gone, GetActiveOfferItem moves on to the next active one.
    // Both lists share this copy, so the trimming shows in each. The group keeps at least one
    // item, because it opened only with one that could be bought.
    std::erase_if(topProgress->offerItems, IsItemOfOfferOwned);
    std::erase_if(topProgress->storeItems, [](const StoreItemMetaVask* item) { return IsOfferIsAlreadyOwned(*item); });
    m_actualGroups.push_back(topProgress);
}

// What is on offer

const std::vector<SpecialOffersManager::Group>& SpecialOffersManager::availableGroupsAll()
{
    return Service<SpecialOffersManager>().m_availableGroupsAll;
}

const std::vector<SpecialOffersManager::Group>& SpecialOffersManager::actualGroups()
{
    return Service<SpecialOffersManager>().m_actualGroups;
}

bool SpecialOffersManager::IsOfferIsAlreadyOwned(const StoreItemMetaVask& item)
{
    if (ShopManager::IsAlreadyBought(item))            // the shop would refuse it, also when its car has been sold since
        return true;
    if (item.IsSubscription())
        return SubscriptionManager::IsSubscribed();
    if (item.IsSpecialOfferCar() && CarServiceManager::IsCarOwned(item.carId))
        return true;
    if (item.IsSpecialOfferMechanic())
    {
        const CarMechanicMetaVask* mechanic = UpgradeService::FindMechanicFromStoreItem(item);
        // A mechanic that cannot be found counts as owned, which keeps the item from being
        // offered.
        return !mechanic || Service<UpgradeService>().IsMechanicOwned(mechanic->id());
    }
    if (!item.IsSpecialOfferBodyKits())
        return false;
    // The first kit speaks for the whole item, so an item of this type must list at least one.
    const auto [carId, kitId] = item.bodyKits.front();
    const std::optional<CarBodyKitItem> kit = CarCustomization::GetBodyKitItem(carId, kitId);
    return kit && CarCustomization::IsItemOwned(carId, *kit);
}

// Some days after its time has run out, an offer may begin anew.
bool SpecialOffersManager::IsBlockedByTimeOut(bool allowRestartTimer, const StoreItemMetaVask& item)
{
    if (!item.IsTimeOver())
        return false;
    // With a return time of 3 days the item stays blocked up to and including the third day after
    // its end. Callers that only want an answer pass false, as the path below removes the timer.
    if (!allowRestartTimer || item.GetTimeSinceEnd() <= GlobalParams::instance().specOffers.timedOfferReturnGlobalTimerDays * TimeTracker::TIME_DAY)
        return true;
    item.RemoveTimeOutTimer();
    return false;
}

bool SpecialOffersManager::IsOfferAvailable(const StoreItemMetaVask& item, bool obsoleteByProgress)
{
    const auto holdsIt = [&item](const Group& group) { return group->ContainsStoreItem(item); };
    // The default searches the longer list, so items of earlier Progress groups count as well.
    // Passing false to IsBlockedByTimeOut leaves the timers as they are.
    return std::ranges::any_of(obsoleteByProgress ? availableGroupsAll() : actualGroups(), holdsIt) &&
           !IsOfferIsAlreadyOwned(item) && !IsBlockedByTimeOut(false, item);
}

bool SpecialOffersManager::IsOfferAvailable(const SpecialOfferGroupInfo& group, bool obsoleteByProgress)
{
    // Groups are compared by address, not by groupId. A copy kept from before a refresh is no
    // longer found, while an Always group is, being the same object each time.
    return std::ranges::count(obsoleteByProgress ? availableGroupsAll() : actualGroups(), &group, &Group::get) > 0;
}

SpecialOffersManager::Items SpecialOffersManager::GetStoreItemsForShop()
{
    Items items;
    // Drawing advances the generator, so a caller that needs a steady list must keep the result
    // instead of asking again.
    if (const SpecialOfferMeta* drawn = IsReady() ? Service<SpecialOffersManager>().m_generatorAlways->GetRandomOffer() : nullptr)
        if (const StoreItemMetaVask* item = FindStoreItem(drawn->shopItemId))
            items.push_back(item);
    for (const Group& group : availableGroupsAll())
        if (group->category == SpecialOfferCategory::Progress)
            for (const StoreItemMetaVask* item : group->storeItems)
                AddOnce(items, item);
    // Higher `sort` values come first, and equal ones keep their order. If the drawn offer has 5
    // and two Progress items have 9 and 5, the 9 leads, then comes the drawn one, then the other
    // 5.
    std::ranges::stable_sort(items, std::greater(), &StoreItemMetaVask::sort);
    return items;
}

// Finding items

const StoreItemMetaVask* SpecialOffersManager::FindStoreItem(int id)
{
    const StoreItemMetaVask* item = BaseModel::GetById<StoreItemMetaVask>(id);
    return item && IsSoldByOffers(*item) ? item : nullptr;
}

const StoreItemMetaVask* SpecialOffersManager::FindSpecialStoreItemByCar(int carId)
{
    return BaseModel::Get<StoreItemMetaVask>([carId](const auto& item) { return item.carId == carId && IsSoldByOffers(item); });
}

const SpecialOfferMeta* SpecialOffersManager::GetAssociatedOfferMeta(const StoreItemMetaVask& item)
{
    // Takes the first offer in the table that sells the item, whether or not its conditions hold.
    return BaseModel::Get<SpecialOfferMeta>([&item](const SpecialOfferMeta& offer) { return offer.shopItemId == item.id(); });
}

SpecialOffersManager::Items SpecialOffersManager::GetStoreItemsInSameGroup(const StoreItemMetaVask& item)
{
    for (const Group& group : availableGroupsAll())
        if (group->groupId != -1 && group->ContainsStoreItem(item))
            return group->storeItems;
    return {};
}

// Banners

SpecialOffersManager::Group SpecialOffersManager::GetFirstReadyGroup()
{
    const bool sellsForMoney = Protocol::GetProtocol().IsInternetReachable() && PurchaseService::IsStoreOk() && !Career::IsAway();
    // The category outweighs the order of the groups: while Progress rests, a ready Basic group
    // comes before any CrossPromo one. Without a working store, groups that hold something for
    // real money are passed over, and others may still come.
    for (const auto& banner : bannerCategories)
        if (Service<TimeTracker>().GetTimeLeft(banner.timer) == 0)
            for (const Group& group : actualGroups())
                if (group->category == banner.category && group->showAsBanner && (sellsForMoney || !group->IsInternetNeeded()))
                    return group;
    return nullptr;
}

void SpecialOffersManager::SpawnBannerForNextShow()
{
    // A negative value lets banners come from the start; with 12, none comes until stage 12 is
    // completed.
    const int firstAfter = GlobalParams::instance().specOffers.bannerFullscreenShowMinStageId;
    if (firstAfter >= 0 && !StageUtils::IsStageCompleted(firstAfter))
        return;
    if (const Group group = GetFirstReadyGroup())
        GameNotifyManager::Add<GameEvent_SpecialOffer>(group);
}

void SpecialOffersManager::RestartGroupTimer(const SpecialOfferGroupInfo& group)
{
    // The rest applies to the whole category, not just to this group, and its length comes from
    // the category's own tuning value. A category without a row in the table, such as Always, is
    // left alone.
    for (const auto& banner : bannerCategories)
        if (banner.category == group.category)
            Service<TimeTracker>().SetupTimer(banner.timer, GlobalParams::instance().specOffers.*banner.restSeconds);
}
