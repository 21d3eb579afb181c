// The shop and its cards for `tools/playtest screens`.
#include "core/Service.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "garage/screens/GarageSamples.h"
#include "persistence/Persistence.h"
#include "store/SalesSaveData.h"
#include "store/screens/ShopCardKinds.h"
#include "store/screens/UIShopScreenContext.h"

static Task VisitSampleShop(ScreenSample&, StoreItemType tab)
{
    MakeSamplePlayer();
    co_await Until([] { return PurchaseService::IsStoreOk(); });
    UIShopContext::Show(tab, ShopEnteredReasonType::None);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Coins)
{
    return VisitSampleShop(sample, StoreItemType::Soft);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Gold)
{
    return VisitSampleShop(sample, StoreItemType::Hard);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, Fuel)
{
    Service<Inventory>().Add(InventoryUtils::Create(InventoryIDs::FUEL, 4));
    return VisitSampleShop(sample, StoreItemType::Fuel);
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, FreeCoins)
{
    ShopManager::OnBoughtItem({ShopManager::GetDueFreeCashItem()});
    return VisitSampleShop(sample, StoreItemType::Reward);
}

// Whatever is on offer to the sample player, these are shown.
SCREEN_SAMPLE_TASK(UIShopScreenContext, Offers)
{
    if (const AnyJob painting = CarResourceProvider::Prepare("Bandit", *LoadCarShape("Bandit")))       // for its picture
        painting.Wait();
    Service<SaveDataProxy>().Get<IapStoreSaveData>().SetPossableTransaction("racing.mechanic_3", false);
    co_await VisitSampleShop(sample, StoreItemType::Special);
    SceneObject& row = *sample.Screens().Get<UIShopScreenContext>()->object().Find("pages/offers/content");
    for (const char* product : {"racing.mechanic_pack", "racing.offer_car_3"})
    {
        const StoreItemMetaVask& offer = *PurchaseService::FindStoreItem(product);
        offer.StartTimeOutTimer();
        SceneObject& card = NewWidget("shopOfferCard", row, product);
        card.SetSiblingIndex(0);
        card.Get<ShopItemCard>()->FastInit(offer);
    }
}

SCREEN_SAMPLE_TASK(UIShopScreenContext, NoOffers)
{
    ShopManager::OnBoughtItem({PurchaseService::FindStoreItem("racing.mechanic_3")});
    return VisitSampleShop(sample, StoreItemType::Special);
}
