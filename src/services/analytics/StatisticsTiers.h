/*
 * Reads a figure of the player from Statistics or Economy and turns it into the text of its tier.
 * Nothing is kept here, so each call tells the state at that moment. The functions without
 * arguments fit AnalyticsFact::read, and RezoAnalyticsIDs.h stores pointers to them for LogEvent
 * to call on sending.
 */
#pragma once
// The player's statistics, and what he has at present, as tiers.
#include "economy/Economy.h"
#include "services/Statistics.h"
#include "services/analytics/TierUtils.h"

// The private base lets the functions use the converters by their short names without offering
// them to users of this struct.
struct StatisticsTiers : private TierUtils
{
    using Text = std::string;

    static Text launchesToFirstPurchaseAsTier() { return ConvertCommon(Statistics::saves().launchesToFirstPurchase); }
    static Text launchesToFirstCarUnlockAsTier() { return ConvertCommon(Statistics::saves().launchesToFirstCarUnlock); }
    static Text launchesToFirstCustomizationAsTier() { return ConvertCommon(Statistics::saves().launchesToFirstCustomization); }
    static Text launchesToFirstUpgradeAsTier() { return ConvertCommon(Statistics::saves().launchesToFirstUpgrade); }
    // Days have their own, finer groups: day 9 gives "8-9".
    static Text daysSinceFirstLaunchAsTier() { return ConvertDays(Statistics::daysSinceFirstLaunch()); }

    static Text totalRacesPlayedAsTier() { return ConvertCommon(Statistics::saves().totalRacesPlayed); }
    static Text totalRacesFinishedAsTier() { return ConvertCommon(Statistics::saves().totalRacesFinished); }
    static Text totalRacesWonAsTier() { return ConvertCommon(Statistics::saves().totalRacesWon); }
    static Text totalCompletedStagesAsTier() { return ConvertCommon(Statistics::saves().totalStagesCompleted); }
    // The cast cuts off the fraction, as the tiers of seconds are whole numbers: 75.9 becomes 75
    // and gives "74-75".
    static Text lastRaceTimeAsTier() { return ConvertSeconds(int(Statistics::lastRaceTime())); }
    // Stays a float. The tiers begin at 1, so a shorter distance gives the empty text.
    static Text GetDistanceAsTier(float distance) { return ConvertDistance(distance); }

    static Text GetNumberOfStageTriesAsTier(int id) { return ConvertCommon(Statistics::GetNumberOfStageTries(id)); }
    static Text GetNumberOfStageSuccessfulTriesAsTier(int id) { return ConvertCommon(Statistics::GetNumberOfStageSuccessfulTries(id)); }
    static Text GetNumberOfStageFailedTriesAsTier(int id) { return ConvertCommon(Statistics::GetNumberOfStageFailedTries(id)); }
    static Text GetNumberOfStageLeftTriesAsTier(int id) { return ConvertCommon(Statistics::GetNumberOfStageLeftTries(id)); }
    // A ratio of 0.5 gives "0.5-1".
    static Text GetStageWinLossRatioAsTier(int id) { return ConvertWinLossRatio(Statistics::GetStageWinLossRatio(id)); }

    // The tiers widen as amounts grow: 7 gives "7-7", but 2500 gives "2000-2999".
    static Text softAsTier() { return ConvertCommon(Economy::totalSoft()); }
    static Text hardAsTier() { return ConvertCommon(Economy::totalHard()); }
    static Text currentPlayerLevelAsTier() { return ConvertCommon(Economy::playerLevel()); }
    static Text numberOfUnlockedCarsAsTier() { return ConvertCommon(Economy::ownedCarsCount()); }
    static Text numberOfPurchasesSuccessfulAsTier() { return ConvertCommon(Statistics::saves().GetNumberOfPurchasesSuccessful()); }
    static Text GetNumberOfPurchaseAsTier(Statistics::NumberOfPurchasesType type, const std::string& storeItemId)
    {
        return ConvertCommon(Statistics::GetNumberOfPurchase(type, storeItemId));
    }

    // Spare
    static Text launchesAsTier() { return ConvertCommon(Statistics::saves().launches); }
};
