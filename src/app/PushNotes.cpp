/*
 * Decides which reminders reach the player and when. MakePushNotes builds one object of each note
 * type, and whoever holds the list calls UpdateState on them. That method reads a service or
 * table, works out the seconds left and passes them, mostly through RemindIn, to
 * PushNotificationsManager. Two of the types also listen to events: one records the special races
 * driven, the other keeps the subscription to the server's topics in step with the timed event.
 * The ids from PushNotificationIds tell the reminders apart.
 */
#include "app/PushNotes.h"
#include "core/Service.h"
#include "data/records/StoryRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/fuel/FuelService.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Random.h"
#include "foundation/Texts.h"
#include "persistence/LocalNotificationsSaveData.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "store/SalesSaveData.h"
#include "store/SpecialOffers.h"
#include "timedevents/TimedEventManager.h"
#include <fmt/format.h>

// The hash of car, part and level is added to 100000, so upgrade ids lie above the fixed ones,
// which end at 303, as long as the hash is not negative.
int PushNotificationIds::MakeCarUpgradeId(int carId, UpgradeName kind, int level)
{
    return CAR_UPGRADE_BASE_ID + HashedUpgrade::MakeUpgradeHash(carId, kind, level);
}

namespace
{
// The message fills the notification's title line, which is all that some desktops show. What is due already is not told.
void RemindIn(double seconds, int id, const std::string& message, const std::string& title = {})
{
    // Rounded up, so 0.2 seconds becomes 1 and not 0. The cap of 1e9 keeps the cast to int64_t
    // defined even for an infinite wait, and a NaN fails the comparison and sends nothing.
    if (seconds > 0)
        PushNotificationsManager::SendNotification(id, message, title, int64_t(std::ceil(std::min(seconds, 1e9))));
}

struct RefuelPushNote : EmptyPushNote
{
    void UpdateState() override
    {
        // A full tank or free fuel leaves nothing to wait for. The service's own time goes out as
        // it is, without the check and the cap of RemindIn.
        if (const FuelService& fuel = Service<FuelService>(); !fuel.isFuelFull() && !fuel.isFreeFuel())
            PushNotificationsManager::SendNotification(PushNotificationIds::REFUEL, LocDB::Get("#locnot_refuel_message"), {},
                                                       fuel.remainingTimeToRestoreFuelToMax());
    }
};

struct UpgradesPushNotes : EmptyPushNote
{
    void UpdateState() override
    {
        // Of the player's own cars, also while he is in a timed event.
        IUpgradeService& own = Service<UpgradeService>().main;
        own.ForEachPurchasedCars([&own](const PlayerCarMetaVask& car)
        {
            // Each part being fitted has its own id, so two parts of one car bring two reminders.
            // A part whose time has run out is dropped by RemindIn.
            for (const auto& part : own.GetCarPrefs(car.id()).upgrades.GetAllUpgrades(CarUpgradeState::InProcess, UpgradeName::None))
                RemindIn(UpgradeService::GetEstimateTime(part),
                         PushNotificationIds::MakeCarUpgradeId(car.id(), part.upgradeName, part.upgradeLevel),
                         FormatText(LocDB::Get("#locnot_upgrade_message"), UpgradeUtils::GetUpgradeName(part.upgradeName),
                                    part.upgradeLevel, car.name));
        });
    }
};

struct CashFreeAdsAvailablePushNote : EmptyPushNote    // when the last of the videos is to be had again
{
    void UpdateState() override
    {
        // The longest wait wins: with 120, 0 and 900 seconds left the reminder comes after 900. If
        // no reward item is waiting this stays 0, and RemindIn sends nothing.
        int64_t estimate = 0;
        for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
            if (item.IsRewardItem())
                estimate = std::max(estimate, item.GetTimeoutLeft());
        // A player who has not watched such a video yet is not reminded of them.
        if (Record<IapStoreSaveData>().cashForFreeHasBeenWatched)
            RemindIn(double(estimate), PushNotificationIds::CASH_FOR_FREE, LocDB::Get("#locnot_ads_available_message"),
                     LocDB::Get("#locnot_ads_available_title"));
    }
};

class SpecialRacesAvailablePushNote : public EmptyPushNote             // schedules nothing; once enabled, it keeps what was driven
{
    void SetEnabled(bool on) override
    {
        // The old subscription ends first in either case, so enabling twice does not record a race
        // twice, and disabling needs nothing more.
        m_raceStarted.End();
        if (on)
            m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([](auto&)
            {
                // The handler reads the static race context at the moment of the event, so that
                // has to be filled in before RaceStartedEvent is sent.
                if (RaceContextData::IsLastRaceSpecial())
                    Record<LocalNotificationsSaveData>().AddPlayedRaceType(RaceContextData::lastRaceType);
            });
    }

    Subscription m_raceStarted;
};

struct TimedPushNotes : EmptyPushNote                  // "come back", after so long
{
    void UpdateState() override
    {
        // Times come from the table in minutes: 1440 gives 86400 seconds. The row's own id is
        // used, so it must not meet one of the ids in PushNotificationIds.
        for (const PushNoteMetaVask& note : BaseModel::QueryAll<PushNoteMetaVask>())
            if (note.IsValidTimeTriggeredLocalNote())
                RemindIn(note.timeMinutes * 60.0, note.id(), note.SafeGetMessageString());
    }
};

struct ContainerFreeAvailablePushNote : EmptyPushNote
{
    void UpdateState() override
    {
        // Each container gets its own reminder, with an id from 200 to 299: store item 42 gives
        // 242. One that can be had now has no time left and is skipped.
        for (const StoreItemMetaVask& item : BaseModel::QueryAll<StoreItemMetaVask>())
            if (item.itemType == StoreItemType::Containers)
                RemindIn(double(item.GetTimeoutLeft()), PushNotificationIds::MakeContainerFreeId(item.id()),
                         LocDB::Get("#locnot_container_available_message"));
    }
};

class TimedEventsPushNotes : public EmptyPushNote      // also keeps the topic on which the server pushes about events
{
    using State = TimedEventEventState;

    // The server has to use the same topic names, so changing the text of a state changes what the
    // game subscribes to.
    static std::string TopicOf(State state) { return "te_current_" + ToLower(ToString(state)); }

    static void FollowEvent(const TimedEventUpdatedEvent& update)
    {
        // Either pointer may be null, and both cases count as no event, which has the topic
        // te_none.
        const TimedEvent* event = update.eventFullData ? update.eventFullData->eventData.get() : nullptr;
        const std::string topic = event ? TopicOf(event->GetState()) : "te_none";
        std::vector<std::string> all{"te_none"};
        // Relies on the values of State running from 0 without a gap.
        for (int state = 0; state < EnumCount<State>; ++state)
            all.push_back(TopicOf(State(state)));
        // Nothing here remembers the former topic, so all the others are left. That also clears a
        // subscription which an earlier run of the game may have left behind.
        for (const std::string& other : all)
            if (other != topic)
                PushNotificationsManager::Unsubscribe(other, true);
        PushNotificationsManager::Subscribe(topic, true);
    }

    void UpdateState() override
    {
        using Ids = PushNotificationIds;
        // A waiting event brings one reminder, of its start. A running one brings those of its
        // end, the next day and the tickets. With no event, or one in another state, nothing is
        // sent.
        const TimedEventPtr event = TimedEventManager::currentEventData();
        const TimedEventTime& clock = Service<TimedEventManager>().timeManager;
        if (event && event->IsState(State::WAITING))
            RemindIn(clock.waitingTimeLeft(), Ids::TIMED_EVENT_START, LocDB::Get("#locnot_te_auto_start_message"));
        if (!event || !event->IsState(State::AUTO_STARTED, State::STARTED))
            return;
        RemindIn(clock.eventTimeLeft(), Ids::TIMED_EVENT_END, LocDB::Get("#locnot_te_end_message"));
        // The current day may have no entry, and then this reminder alone is left out.
        if (const TimedEventDay* day = event->FindDay(event->currentDay))
            RemindIn(double(day->lockedTimeLeft), Ids::TIMED_EVENT_DAY_UNLOCKED, LocDB::Get("#locnot_te_new_day_message"));
        // Drawn anew at each update, so the words may change while the id, and with it the
        // reminder meant, stays the same.
        const std::string cheer = LocDB::Get(fmt::format("#locnot_te_tickets_full_{}_message", m_random.Next(1, 5)));
        RemindIn(double(Service<TimedEventTicketsService>().remainingTimeToRestoreFuelToMax()), Ids::TIMED_EVENT_TICKETS_FULL,
                 LocDB::Get("#locnot_te_tickets_full_message") + " " + cheer);
    }

    RandomSequence m_random;
    // Begins with the object itself and not with SetEnabled, so the topic follows the event from
    // then on.
    Subscription m_eventUpdated = GlobalEventSystem<TimedEventUpdatedEvent>::Subscribe([](auto& update) { FollowEvent(update); });
};

struct SpecialOfferPushNote : EmptyPushNote
{
    void UpdateState() override
    {
        if (!PurchaseService::IsStoreOk())
            return;
        const int soonest = GlobalParams::instance().pushNotes.instantSpecOffersNotesDelaySec;
        // An offer due sooner than the tuned delay is moved back to it: with a delay of 600, an
        // estimate of 0 becomes 600 and one of 3600 stays. So an offer that is due at once is
        // still told if the delay is above zero.
        for (const SpecialOfferEstimate& offer : SpecialOffersPredictor::PredictFutureOffers())
            RemindIn(std::max(soonest, offer.estimate), PushNotificationIds::MakeSpecialOfferId(offer.item->id()),
                     FormatText(LocDB::Get("#locnot_special_offer_ext_message"), offer.GetPushNotifyName()),
                     LocDB::Get("#locnot_special_offer_title"));
    }
};

template<class... Note>
PushNotes OneOfEach()
{
    // Pushed one by one, from left to right, because unique_ptrs cannot be copied out of an
    // initializer list.
    PushNotes notes;
    (notes.push_back(std::make_unique<Note>()), ...);
    return notes;
}
}

// A new note type has to be named in this list, or it is never made. StartGame gives this function
// to PushNotificationsManager as makeNotes.
PushNotes MakePushNotes()
{
    return OneOfEach<RefuelPushNote, UpgradesPushNotes, CashFreeAdsAvailablePushNote, SpecialRacesAvailablePushNote, TimedPushNotes,
                     ContainerFreeAvailablePushNote, TimedEventsPushNotes, SpecialOfferPushNote>();
}
