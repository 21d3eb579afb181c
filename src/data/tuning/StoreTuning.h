/*
 * Keeps the settings of the store as plain data in three groups, with no code to check or combine
 * them. Times come in seconds or days depending on the field, so the unit has to be looked up
 * before a value is changed.
 */
#pragma once
// The groups of GlobalParams that tune offers, sales and the subscription.
#include <string>

struct StoreTuning
{
    struct SpecialOffersParams
    {
        // 420 seconds are 7 minutes, and the 900 of the next field are 15.
        int categoryProgressRestartTimerSeconds = 420;
        int categoryBasicRestartTimerSeconds = 900;
        int categorySecondRestartTimerCrossPromo = 10000;                        // seconds
        int bannerFullscreenShowMinStageId = 500003;
        int timedOfferReturnGlobalTimerDays = 2;
        float buttonBannerShowTime = 5;                // seconds
        float buttonBannerPreShowDelay = 15;
        float buttonBannerShowWaitingTime = 900;
        float buttonBannerPreShowDelayRandomRange = 10;
    };

    struct SalesParams
    {
        int carPartsPackOfferTime = 86400;             // seconds
        // At 55 a pack worth 100 would sell for 45.
        int carPartsPackDiscountPercent = 55;
        // The three bands follow each other without overlap, both ends included: rating 100
        // belongs to pack 3 and 101 to pack 4. Ratings below 25 or above 250 lie in none of them.
        int carPartsPack3RatingMin = 25;
        int carPartsPack3RatingMax = 100;
        int carPartsPack4RatingMin = 101;
        int carPartsPack4RatingMax = 170;
        int carPartsPack5RatingMin = 171;
        int carPartsPack5RatingMax = 250;
    };

    struct SubscriptionParams
    {
        bool showBannerOnFirstLaunch = true;
        int rewardMaxDays = 30;
        int rewardStepSeconds = 86400;                 // not read
        int showCloseButtonAfterSeconds = 5;
        int freeTrialDays = 3;
        int advantageSoft = 35000;                     // coins a day
        int advantageHard = 10;                        // gold a day
        int advantageUpgradesTimeMultiplier = 10;
        int advantageMechanics = 5;
        // Separate from the flag advantageTimedEventTickets below; changing one leaves the other
        // as it is.
        int advantageTimedEventTicketsCount = 7;
        bool advantageFuel = true;
        bool advantageBoosters = true;
        bool advantageNoAds = true;
        bool advantageTimedEventTickets = true;
        bool advantageFreeRideTrackSettings = true;
        std::string storeIOS = "iTunes";
        std::string storeAndroid = "Google";
    };

    SpecialOffersParams specOffers;
    SalesParams salesParams;
    SubscriptionParams subscription;
};
