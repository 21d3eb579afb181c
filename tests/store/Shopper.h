#pragma once
// A customer of the shop, who keeps count of how his purchases end.
#include "economy/Customer.h"
#include "economy/fuel/FuelService.h"
#include "flow/GameUI.h"
#include "services/PlatformServices.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include "store/StoreEvents.h"

struct Shopper : Customer
{
    std::string heard;                                 // "+" and "-" for the callbacks, "S" and "F" for the events
    Subscription succeeded = GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe([this](auto&) { heard += "S"; });
    Subscription failed = GlobalEventSystem<PurchaseFailedEvent>::Subscribe([this](auto&) { heard += "F"; });

    explicit Shopper(DriverOptions options = {.autopilot = true}) : Customer(std::move(options))
    {
        Run(1);                                        // the store opens, and a video loads
    }

    static const StoreItemMetaVask& Product(const std::string& name) { return *PurchaseService::FindStoreItem("racing." + name); }
    static FuelService& fuel() { return Service<FuelService>(); }

    void Buy(PurchaseableStoreItem unit, bool showsDialog = false, bool isFree = false)
    {
        unit.shownGold = unit.GoldPrice();
        ShopManager::Buy(unit, [this](auto&) { heard += "+"; }, [this](auto&) { heard += "-"; }, showsDialog, isFree);
    }

    void OpenShop(StoreItemType tab)
    {
        UIShopContext::Show(tab, ShopEnteredReasonType::None);
        Run(0.6f);
    }

    void WatchToTheEnd()
    {
        REQUIRE(RunUntil([] { return Shown("skipAdvert"); }, 2));
        REQUIRE(RunUntil([] { return !Shown("skipAdvert"); }, 6));
        Run(0.2f);
    }
};
