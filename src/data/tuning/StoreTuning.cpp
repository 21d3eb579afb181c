/*
 * Describes the settings of offers, sales and the subscription, and then StoreTuning as the holder
 * of all three. The outer names specOffers and salesParams are those of the members, not of their
 * types.
 */
#include "data/tuning/StoreTuning.h"
#include "engine/Describe.h"

DESCRIBE(StoreTuning::SpecialOffersParams, FIELD(categoryProgressRestartTimerSeconds), FIELD(categoryBasicRestartTimerSeconds),
         FIELD(categorySecondRestartTimerCrossPromo), FIELD(bannerFullscreenShowMinStageId),
         FIELD(timedOfferReturnGlobalTimerDays), FIELD(buttonBannerShowTime), FIELD(buttonBannerPreShowDelay),
         FIELD(buttonBannerShowWaitingTime), FIELD(buttonBannerPreShowDelayRandomRange));
// The two ends of a rating band are separate fields, so moving the border between two packs means
// changing the maximum of one and the minimum of the next.
DESCRIBE(StoreTuning::SalesParams, FIELD(carPartsPackOfferTime), FIELD(carPartsPackDiscountPercent),
         FIELD(carPartsPack3RatingMin), FIELD(carPartsPack3RatingMax), FIELD(carPartsPack4RatingMin),
         FIELD(carPartsPack4RatingMax), FIELD(carPartsPack5RatingMin), FIELD(carPartsPack5RatingMax));
// Numbers, flags and store names stand side by side here, each described under its own name.
DESCRIBE(StoreTuning::SubscriptionParams, FIELD(showBannerOnFirstLaunch), FIELD(rewardMaxDays), FIELD(rewardStepSeconds),
         FIELD(showCloseButtonAfterSeconds), FIELD(freeTrialDays), FIELD(advantageSoft), FIELD(advantageHard),
         FIELD(advantageUpgradesTimeMultiplier), FIELD(advantageMechanics), FIELD(advantageTimedEventTicketsCount),
         FIELD(advantageFuel), FIELD(advantageBoosters), FIELD(advantageNoAds), FIELD(advantageTimedEventTickets),
         FIELD(advantageFreeRideTrackSettings), FIELD(storeIOS), FIELD(storeAndroid));
DESCRIBE(StoreTuning, FIELD(specOffers), FIELD(salesParams), FIELD(subscription));
