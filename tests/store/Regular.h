/*
 * Adds to Shopper the moves of a longer career: stages won, purchases settled at once, days let
 * pass. Both Win helpers refresh the offers after the wins, so IsOnOffer can be asked straight
 * away.
 */
#pragma once
// A customer who has come some way, and pays without being asked twice.
#include "campaign/screens/MapSamples.h"
#include "core/TimeTracker.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "store/Shopper.h"

struct Regular : Shopper
{
    static constexpr int64_t hour = TimeTracker::TIME_HOUR, day = TimeTracker::TIME_DAY;

    using Shopper::Shopper;

    static void WinStages(int count)
    {
        WinSampleStages(count);
        SpecialOffersManager::RefreshOffers();
    }
    static void WinChapters(int count, int stagesOfNext = 0)
    {
        WinSampleChapters(count, stagesOfNext);
        SpecialOffersManager::RefreshOffers();
    }

    static bool IsOnOffer(const std::string& product) { return SpecialOffersManager::IsOfferAvailable(Product(product)); }

    void Pay(const std::string& product)
    {
        PlatformServices::answers().purchase = {};
        // What an earlier purchase left in heard would end the wait below at once.
        heard.clear();
        Buy({&Product(product)});
        REQUIRE(RunUntil([this] { return !heard.empty(); }, 5));
        // Exactly one success event, then one callback; a repeat or a failure makes the string
        // differ.
        REQUIRE(heard == "S+");
        Run(0.2f);
    }

    void Pass(int64_t seconds)
    {
        Later(double(seconds));
        Run(2.5f);
    }
};
