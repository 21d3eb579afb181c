/*
 * Questions the offers directly, without opening the shop. Three items form a group, which is
 * asked for its active item first at the start and again when some of its offers have run out.
 */
#include "store/Regular.h"
#include "store/spare/SpecialOffers.h"

TEST_CASE_FIXTURE(Regular, "an offer is asked for by itself: by its conditions, its time and its rivals")
{
    const StoreItemMetaVask &kit = Product("offer_body_kit"), &purse = Product("offer_purse"), &crew = Product("mechanic_pack");
    const auto offerOf = [](const StoreItemMetaVask& item) { return SpecialOffersManager::GetAssociatedOfferMeta(item); };
    const SpecialOfferGroupInfo group{.offerItems = {offerOf(purse), offerOf(crew), offerOf(kit)},
                                      .storeItems = {&purse, &crew, &kit}};
    CHECK(group.GetActiveStoreItem(3) == nullptr);
    CHECK(group.GetActiveStoreItem(4) == &kit);
    // Both the kit and the crew could be had here, and the crew stands earlier in the group.
    CHECK(group.GetActiveStoreItem(5) == &crew);

    ReachLevel(5);
    Later(13 * hour);
    CHECK(IsTimerOfferAndTimeNotOver(crew.id()));
    CHECK(!IsTimerOfferAndTimeNotOver(kit.id()));
    CHECK(!IsTimerOfferAndTimeNotOver(purse.id()));
    CHECK(group.GetActiveStoreItem(4) == nullptr);

    // Items of its own group don't bar the kit, while the VIP offer does.
    CHECK(CheckSingletonOfferAvailabilityConditions(*offerOf(kit), {kit.id(), purse.id(), crew.id()}));
    CHECK(!CheckSingletonOfferAvailabilityConditions(*offerOf(kit), {Product("offer_vip").id()}));
}
